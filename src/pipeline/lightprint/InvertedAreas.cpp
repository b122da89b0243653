#include "pipeline/lightprint/InvertedAreas.h"

#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/RectangleRasterOperation.h"
#include "imaging/bitmap/ReducedMask.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunListOperations.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/lightprint/DarkGround.h"
#include "pipeline/lightprint/InverseSearch.h"
#include "pipeline/lightprint/LightLine.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/regions/RegionObjects.h"
#include "pipeline/rulings/RulingMasks.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageImageChanges.h"

namespace {

constexpr int widestRuling = 10;

// The part of the zone that is light on dark: all of it or nothing
Bitmap invertedPart(int handle, const Bitmap& areas, const Bitmap& ink) {
    Bitmap zone = blankLike(ink);
    Pg_PaintObject(zone, handle);
    const Bitmap zoneInk = common(zone, ink);
    const Bitmap ground = darkGroundOf(zoneInk);
    const int64_t all = Bm_CountPixels(ground), found = Bm_CountPixels(common(ground, areas));
    if (100 * found <= 90 * all) return {};
    if (1000 * found >= 999 * all) return common(zone, areas);

    Bitmap part = connectedTo(areas, common(withoutHoles(ground), zone), FillMode::Connected8);
    const Bitmap rest = opened(without(zoneInk, part), fixedElement(FixedElement::Block3x2));
    return Bm_IsEmpty(rest) ? std::move(part) : Bitmap();
}

void claimZone(int handle, const Bitmap& part, const ReductionShifts& shifts) {
    Obj_SetAttr(handle, ObjectAttribute::Mark, ObjectMark::Inverted);
    RunList runs;
    Bm_ToRunList(part, runs);
    if (Obj_At(handle)->outlineForm == OutlineForm::Rectangles) {
        setOutline(handle, Run_NewRectList(runs, shifts.x, shifts.y, 0, 0));
    } else {
        Run_ScaleColumns(runs, shifts.x, 0, 0);
        Obj_At(handle)->runSet = std::make_shared<RunList>(std::move(runs));
    }
}

void Pg_ClaimInverseZones(Bitmap& areas, const Bitmap& ink, const PassSettings& settings) {
    Pg_BuildObjectLabelMap();
    for (const int handle : Obj_Handles(Select::Zone)) {
        if (!Pg_IsMarked2Zone(handle)) continue;
        const Box box = Pg_BoxAtLevel(Obj_At(handle)->outline.box, 1);
        const int64_t found = Bm_CountPixels(partOf(areas, box)), all = Bm_CountPixels(partOf(ink, box));
        if (found == 0 || 10 * found < 8 * all) continue;
        if (const Bitmap part = invertedPart(handle, areas, ink)) {
            claimZone(handle, part, settings.shifts);
            remove(areas, part);
        } else {
            Obj_SetAttr(handle, ObjectAttribute::Mark, ObjectMark::Plain);
        }
    }
    Pg_EnableObjectRunSets();
    Pg_NormaliseObjectTypes(TypeStep::AfterRegions);
}

void invertOnPage(const Bitmap& areas, const ReductionShifts& shifts) {
    const Bitmap inner = eroded(areas, fixedElement(FixedElement::Square3));
    Pg_XorMaskIntoPageImage(inner, shifts.x, shifts.y);
    Bm_CombineReducedMask(Eng_PageImage(), without(areas, inner), shifts.x, shifts.y, RasterCode::AndNot);
}

// Light letters are holes in the dark ground, or their tails touch its edge. Other white that runs out of it, or is as
// high as it, is between cells.
Bitmap lightLetters(const Bitmap& page, const Bitmap& ground, const ReductionShifts& shifts) {
    constexpr int widestTail = 20;
    Bitmap letters = without(withoutHoles(page), page);
    const Bitmap open = without(withoutHoles(joinedH(page, widestTail)), united(page, letters));
    const int usual = heightOfWords(letters);
    add(letters, chosenPieces(open, [=](const FoundComponent& piece) {
            return piece.height >= usual && 3 * piece.width > piece.height && piece.width < 3 * piece.height;
        }));
    Bm_CombineReducedMask(letters, ground, shifts.x, shifts.y, RasterCode::And);
    const int height = Box_Height(Bm_InkBounds(ground)) << shifts.y;
    remove(letters, Bm_DropShortRunsV(letters, 2 * height / 3));
    return letters;
}

// The mask of a ground is coarse, and covers dark letters that stand close to it. The ink within light ones is ground.
Bitmap darkLettersBeside(const Bitmap& lightOnes, const Bitmap& page) {
    const int usual = heightOfWords(lightOnes);
    const auto isLetter = [=](const FoundComponent& piece) { // or its point, but no dot of a screen, nor a short bar
        return 8 * piece.height > usual && 2 * piece.height <= 3 * usual && piece.width <= 3 * usual;
    };
    return without(chosenPieces(page, isLetter), withoutHoles(lightOnes));
}

// Light print that belongs to the print around it becomes dark on white, and is taken from the areas. The letters are
// found on the page under a ground at the middle scale.
bool turnPrint(Bitmap& areas, const std::vector<Box>& boxes, const ReductionShifts& shifts,
               Bitmap (*lettersOn)(const Bitmap& page, const Bitmap& ground, const ReductionShifts&)) {
    bool hasTurned = false;
    for (const Box& box : boxes) {
        const Box place = Pg_BoxOnPage(box, 1);
        const Bitmap ground = partOf(areas, box);
        Bitmap page = partOf(Eng_PageImage(), place);
        const Bitmap letters = lettersOn(page, ground, shifts);
        if (!letters) continue;
        const Bitmap beside = darkLettersBeside(letters, page);
        Bm_CombineReducedMask(page, ground, shifts.x, shifts.y, RasterCode::AndNot);
        add(page, letters);
        add(page, beside);
        Bm_CopyRect(page, wholeOf(page), Eng_PageImage(), {place.left, place.top});
        Bm_LibRasterOp(ground, wholeOf(ground), areas, {box.left, box.top}, RasterFunction::AndNot);
        hasTurned = true;
    }
    return hasTurned;
}

// Without the white between the ground and dark letters beside it
Bitmap lettersOnGround(const Bitmap& letters, const Bitmap& page) {
    return chosenPieces(letters, [&](const FoundComponent& piece) {
        const Box box = boxOf(piece);
        const auto isDark = [&](int row) {
            return row >= 0 && row < page.height && 2 * inkInRange(page.row(row), box.left, box.right) > Box_Width(box);
        };
        return isDark(box.top - 1) || isDark(box.bottom + 1);
    });
}

// In columns it is the head of a table, or a row of it, and may hang together with the first column.
Bitmap lettersInColumns(const Bitmap& page, const Bitmap& ground, const ReductionShifts& shifts) {
    const Bitmap letters = lightLetters(page, ground, shifts);
    const bool hasColumns = !whiteIn(letters, wholeOf(letters), heightOfWords(letters)).empty();
    return hasColumns ? lettersOnGround(letters, page) : Bitmap();
}

// The number of a step is too short for a region of its own.
Bitmap lettersOfNumber(const Bitmap& page, const Bitmap& ground, const ReductionShifts& shifts) {
    Bitmap letters = lightLineOn(page, ground, shifts);
    const Box box = letters ? Bm_InkBounds(letters) : Box{};
    return Box_Width(box) <= 2 * Box_Height(box) ? std::move(letters) : Bitmap();
}

bool turnTablesAndNumbers(Bitmap& areas, const ReductionShifts& shifts) {
    const std::vector<Box> tables = piecesOf(dilatedV(dilatedH(areas, widestRuling), widestRuling));
    const bool hasTables = turnPrint(areas, tables, shifts, lettersInColumns);
    return turnPrint(areas, piecesOf(areas), shifts, lettersOfNumber) || hasTables;
}

} // namespace

Bitmap Pg_HalfScaleAnalysis(ReducedPage& page, const Bitmap& ink, const PassSettings& settings) {
    const bool hasZones = !Obj_Handles(Select::Zone).empty();
    const Bitmap zones = hasZones ? Pg_PaintObjectsWhere(Pg_IsMarked2Zone) : Bitmap();
    Bitmap areas = Pg_FindInverseAreas(page.large, ink, zones, settings);
    if (!areas) return areas;
    if (!hasZones && turnTablesAndNumbers(areas, settings.shifts)) page = Pg_ReducePage(settings);
    const Bitmap small = halved(areas);
    remove(page.printed, small);
    remove(page.dense, small);
    remove(page.large, doubled(areas));
    return areas;
}

void Pg_PaintPageAndMask(Bitmap& areas, const Bitmap& ink, const PassSettings& settings) {
    Pg_ClaimInverseZones(areas, ink, settings);
    invertOnPage(areas, settings.shifts);
}
