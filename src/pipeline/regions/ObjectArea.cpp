/*
 * Keeps with the objects the cells of the page that they own, as lists of runs. Outlines are
 * painted as labels into the label map, labelRuns gathers the runs of each label, and
 * Pg_LabelMapToRunSets hands them to the objects and frees the cells. When the engine works with
 * rectangles, the runs become outlines and are dropped again. While areRunSetsEnabled is on,
 * Pg_BuildObjectLabelMap does nothing, so the switch has to be off before it can build the runs
 * anew.
 */
#include "pipeline/regions/ObjectArea.h"

#include "engine/EngineState.h"
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/rects/RectList.h"
#include "imaging/runs/RunListOperations.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/pictures/FixedPageObjects.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/wholepage/PageLevels.h"

#include <map>

namespace {

bool areRunSetsEnabled = true;

// Painting follows the stacking, so a later object takes the cells it shares with earlier ones. An
// excluded area paints 0, which labelRuns passes over, and so takes cells away.
void labelObjects(PageImageDescriptor& map) {
    for (int handle : Obj_Handles(Select::ByStacking)) {
        const RegionObject& object = *Obj_At(handle);
        if (object.objectClass == Select::Internal) continue;
        if (object.objectClass == Select::Zone && object.type == ObjectType::Chained) continue;
        Pg_PaintOutlineLabel(object.outline, map, object.objectClass == Select::Excluded ? 0 : handle);
    }
}

// Rows must come in ascending order. rowIndex holds where the runs of each row begin; resize gives
// skipped rows the present count, which makes them empty. Single runs in rows 5 and 7 give
// firstRow 5 and {0, 1, 1}.
void appendRun(RunList& list, int row, ColumnSpan columns) {
    if (list.rowIndex.empty()) {
        list.firstRow = row;
        list.rowIndex = {0};
    }
    list.rowIndex.resize(row - list.firstRow + 1, int(list.runs.size()));
    list.runs.push_back(columns);
}

// The cells of each label, with the page's columns
std::map<int, RunList> labelRuns(const PageImageDescriptor& map) {
    std::map<int, RunList> lists;
    for (int y = 0; y < map.height; y++) {
        const uint16_t* cells = map.plane.wordRow(y);
        for (int first = 0, next; first < map.width; first = next) {
            for (next = first + 1; next < map.width && cells[next] == cells[first];) next++;
            // Columns are scaled up to the page, rows are not: at xShift 2, cells 3 and 4 become
            // columns 12 to 19.
            if (cells[first]) appendRun(lists[cells[first]], y, {first << map.xShift, (next << map.xShift) - 1});
        }
    }
    for (auto& [label, list] : lists) {
        // Closes the last row, so that a row ends where the next entry begins: {0, 1, 1} becomes
        // {0, 1, 1, 2}.
        list.rowIndex.push_back(int(list.runs.size()));
        list.rowCount = int(list.rowIndex.size()) - 1;
    }
    return lists;
}

// An object without an area goes.
void Pg_RunSetsToOutlines(int rowShift) {
    const Box page = wholeOf(Eng_Page());
    for (const int handle : Obj_Handles({Select::Zone, Select::Picture})) {
        const RegionObject& object = *Obj_At(handle);
        if (object.outlineForm == OutlineForm::Rectangles) continue;
        Outline outline;
        if (object.runSet) outline.rects = Run_NewRectList(*object.runSet, 0, rowShift, 0, 0);
        // Cells scaled up to pixels can reach past the edge of the page.
        Rect_ClipAll(outline.rects, page);
        const AttrEntry form{.id = ObjectAttribute::OutlineForm, .value = OutlineForm::Rectangles};
        if (outline.rects.empty())
            Obj_Delete(handle);
        else
            Obj_SetAttrs(handle, {&form, 1}, &outline);
    }
    Pg_DropRunSets();
}

} // namespace

void Pg_ClearJunctions(PageImageDescriptor& map) {
    const RegionObject* junctions = Obj_At(FixedObject::Junctions);
    if (!junctions || !junctions->runSet) return;
    // Rows of the set are taken as rows of the map, so both need the same row shift.
    for (int y = 0; y < map.height; y++)
        for (const ColumnSpan& run : runsOfRow(*junctions->runSet, y))
            std::fill(map.plane.wordRow(y) + (run.first >> map.xShift),
                      map.plane.wordRow(y) + (run.last >> map.xShift) + 1, 0);
}

void Pg_LabelMapToRunSets(PageImageDescriptor& map) {
    // Objects whose label is nowhere in the map end up without a set.
    Pg_DropRunSets();
    for (auto& [label, list] : labelRuns(map))
        if (RegionObject* object = Obj_At(label)) object->runSet = std::make_shared<RunList>(std::move(list));
    Bm_FreePlaneOfDescriptor(map);
    if (Eng_GetState(State::OutlineForm) == OutlineForm::Rectangles) Pg_RunSetsToOutlines(map.yShift);
}

void Pg_EnableObjectRunSets() { areRunSetsEnabled = true; }
void Pg_ClearZoneFlags() { areRunSetsEnabled = false; }
bool Pg_ObjectRunSetsEnabled() { return areRunSetsEnabled; }
int Pg_GetRunSetRowShift() { return Pg_LabelMap().yShift; }
// Rounded up, so that a last, partly filled row counts: 3301 page rows at shift 2 give 826.
int Pg_RunSetFrameHeight() { return (Eng_Page().height + (1 << Pg_GetRunSetRowShift()) - 1) >> Pg_GetRunSetRowShift(); }

void Pg_DropRunSets() {
    for (int handle : Obj_Handles(Select::Any))
        if (Obj_At(handle)->objectClass != Select::Internal) Obj_At(handle)->runSet = nullptr;
}

bool Pg_UnionRunSets(int a, int b, int united) {
    // The pointers are copied, which keeps both sets alive when united is a or b.
    const auto runsA = Obj_At(a)->runSet, runsB = Obj_At(b)->runSet;
    if (!runsA || !runsB) return false;
    Obj_At(united)->runSet = std::make_shared<RunList>(Run_Union(*runsA, *runsB));
    return true;
}

int Pg_BuildObjectLabelMap() {
    if (areRunSetsEnabled) return 0;
    if (Eng_GetState(State::OutlineForm) == OutlineForm::Rectangles) {
        Pg_DropRunSets();
        return 0;
    }
    PageImageDescriptor& map = Pg_LabelMap();
    Bm_ResetImageDescriptor(map, 0);
    labelObjects(map);
    Pg_ClearJunctions(map);
    Pg_LabelMapToRunSets(map);
    areRunSetsEnabled = true;
    return 0;
}

ObjectArea Pg_GetObjectRunSet(int handle) {
    const RegionObject* object = Obj_At(handle);
    if (!object || object->type == ObjectType::Chained) return {};
    if (object->runSet) return {object->runSet, Pg_GetRunSetRowShift()};
    // Outlines without rectangles give nothing here, so such an object has an area just when a set
    // is kept with it.
    RectList visible = Pg_VisibleOutline(handle);
    Rect_ClipAll(visible, wholeOf(Eng_Page()));
    if (visible.empty()) return {};
    return {std::make_shared<RunList>(Rect_NewRunList(visible)), 0};
}
