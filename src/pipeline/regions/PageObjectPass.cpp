/*
 * Turns the masks of what a pass found into regions of the page, with the label map as shared
 * state: a cell holds the handle of the region that owns it, openLabel while it is free, or 0.
 * openPage takes old zones and excluded areas as limits and deletes them. Masks are then
 * registered, regions hidden by later ones go, the rest are merged and their outlines filled. Text
 * of other kinds follows. At the end closed places are cleared, rulings become zones, and the map
 * is split into runs that are kept with the objects.
 */
#include "engine/ObjectTable.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/pictures/KeptPictures.h"
#include "pipeline/regions/MergingSteps.h"
#include "pipeline/regions/ObjectArea.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/regions/RegionObjects.h"
#include "pipeline/regions/RegionSearch.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>

namespace {

bool isRuling(int objectClass) {
    return objectClass == Select::HorizontalRuling || objectClass == Select::VerticalRuling;
}

// Zones of before say where regions may be, excluded areas where not. Both go; without zones the whole page is open.
// Gives the areas of time stamps, which are no part of other regions, and what is closed to all of them.
Bitmap openPage(PageImageDescriptor& map, Bitmap& closed) {
    Bitmap open = Pg_CreateLevelBitmap(1), stamps = Pg_CreateLevelBitmap(1);
    closed = Pg_CreateLevelBitmap(1);
    bool hasZones = false;
    for (const int handle : Obj_Handles(Select::ByStacking)) {
        const RegionObject& object = *Obj_At(handle);
        const int kind = object.objectClass;
        if (kind != Select::Zone && kind != Select::Excluded && !isRuling(kind)) continue;
        const bool isExcluded = kind == Select::Excluded, isStamp = !isExcluded && object.type == ObjectType::TimeStamp;
        hasZones |= !isExcluded && !isStamp;
        Pg_PaintObject(isExcluded ? closed : open, handle);
        if (isStamp) Pg_PaintObject(stamps, handle);
        Obj_Delete(handle);
    }
    // Whatever lies outside the old zones is closed as well.
    if (hasZones) add(closed, inverted(open));
    Bm_ResetImageDescriptor(map, openLabel);
    Pg_WriteMaskLabel(united(closed, stamps), map, 0);
    return stamps;
}

// Holds the mask by reference, so an entry must not outlive the bitmap it was made from.
struct FoundRegions {
    const Bitmap& mask;
    Places places;
    RegionKind kind;
};

// Masks are registered in the order given, so later ones can cover earlier ones. Missing and empty
// masks are passed over; the first result other than 0 stops the rest and goes back to the caller.
int registerEach(std::initializer_list<FoundRegions> all, PageImageDescriptor& map) {
    for (const auto& [mask, places, kind] : all) {
        if (!mask || Bm_IsEmpty(mask)) continue;
        if (const int result = Pg_RegisterTracedRegions(mask, map, places, kind)) return result;
    }
    return 0;
}

int Pg_RegisterMaskRegions(const PassImages& images, PageImageDescriptor& map) {
    const Bitmap plainText = images.headlines ? without(images.text, images.headlines) : Bitmap();
    return registerEach({{images.rulings.horizontal, Places::Open, {Select::HorizontalRuling}},
                         {images.rulings.vertical, Places::Open, {Select::VerticalRuling}},
                         {images.pictures, Places::All, {Select::Picture}},
                         {plainText, Places::Open, {Select::Zone}},
                         {images.headlines, Places::Open, {Select::Zone, ObjectType::Headline}}},
                        map);
}

// What was looked for apart from the other text
int registerOtherText(const PassImages& images, const Bitmap& stamps, PageImageDescriptor& map) {
    return registerEach({{stamps, Places::All, {Select::Zone, ObjectType::TimeStamp}},
                         {images.lineNumbers, Places::All, {Select::Zone}},
                         {images.inverted, Places::All, {Select::Zone, ObjectType::Plain, ObjectMark::Inverted}},
                         {images.solidText, Places::All, {Select::Zone, ObjectType::ClassMaskZone}}},
                        map);
}

// Regions that later ones cover wholly
void Pg_DropUnlabelledObjects(const PageImageDescriptor& map) {
    // One place for each handle and one for 0; a larger cell value would index past the end.
    std::vector<bool> isLabelled(highestHandle + 1);
    for (int y = 0; y < map.height; y++)
        for (int x = 0; x < map.width; x++) isLabelled[map.plane.wordRow(y)[x]] = true;
    for (const int handle : Obj_Handles(Select::Any)) {
        const RegionObject& object = *Obj_At(handle);
        const bool stays = object.objectClass == Select::Excluded || object.objectClass == Select::Internal;
        if (!stays && object.outlineForm != OutlineForm::Rectangles && !isLabelled[handle]) Obj_Delete(handle);
    }
}

// What lies free within the outlines of text belongs to it: the white between its parts, and specks there.
void fillOutlines(PageImageDescriptor& map) {
    std::vector<int> zones = largestFirst(Obj_Handles(Select::Zone));
    // Smallest first: filling takes free cells alone, so where outlines overlap, the smaller zone
    // gets the white and the larger one cannot take it back.
    std::ranges::reverse(zones);
    for (const int zone : zones)
        Pg_FillPolygon(outlineOf(zone).corners, map.width, map.height, {0, 0, -map.xShift, -map.yShift},
                       [&](int first, int last, int row) {
                           uint16_t* cells = map.plane.wordRow(row);
                           std::replace(cells + first, cells + last + 1, uint16_t(0), uint16_t(zone));
                       });
}

void makeRulingsZones() {
    for (const int ruling : Obj_Handles({Select::HorizontalRuling, Select::VerticalRuling})) {
        // Read before the class changes, since afterwards the direction is told by the type;
        // Pg_NormaliseObjectTypes finds these objects by it.
        const bool isLevel = Obj_At(ruling)->objectClass == Select::HorizontalRuling;
        Obj_SetAttr(ruling, ObjectAttribute::Type, isLevel ? ObjectType::HorizontalRuling : ObjectType::VerticalRuling);
        Obj_SetAttr(ruling, ObjectAttribute::Class, Select::Zone);
    }
}

} // namespace

int Pg_PageObjectPass(PassImages& images, bool isStrong) {
    PageImageDescriptor& map = Pg_LabelMap();
    Pg_ParkNonTextRegions();
    // openPage deletes the zones of the stamps, so their areas are kept here until
    // registerOtherText makes new ones.
    const Bitmap stamps = openPage(map, images.closed);
    if (const int result = Pg_RegisterMaskRegions(images, map)) return result;
    // Has to come before the next step, which uses cell values as indexes, and before
    // fillOutlines, which fills cells of 0.
    Bm_ReplacePlaneValue(map.plane, openLabel, 0);
    Pg_DropUnlabelledObjects(map);
    Pg_ClearJunctions(map);
    if (!images.isOneBlock) mergeRegions(images, map, isStrong);
    fillOutlines(map);
    if (const int result = registerOtherText(images, stamps, map)) return result;
    // Light print was looked for in closed places, too, and outlines of text reach across them.
    Pg_WriteMaskLabel(without(images.closed, images.pictures), map, 0);
    // Comes after merging and filling, which tell rulings from zones by their class.
    makeRulingsZones();
    labelParkedRegions(map);
    // The map loses its cells here, so all labels have to be in it by now.
    Pg_LabelMapToRunSets(map);
    Pg_EnableObjectRunSets();
    Pg_CutNonTextFromObjects();
    return 0;
}
