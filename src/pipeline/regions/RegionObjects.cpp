/*
 * Runs a pass from its masks to the finished objects of the page. makeRegions has the regions
 * marked, prepares their types and run sets, excludes margins if asked to, and then shapes the
 * regions and analyses the layout while a RegionMaskScope is alive. The hooks for layout steps and
 * for watching a pass are static objects, shared by all callers.
 */
#include "pipeline/regions/RegionObjects.h"

#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/LayoutSteps.h"
#include "pipeline/PassFlags.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/regions/RegionMasks.h"
#include "pipeline/regions/RegionSearch.h"
#include "pipeline/regions/ZoneParting.h"

namespace {

void thickenMasks(PassImages& images, int length) {
    for (Bitmap* mask : {&images.text, &images.headlines, &images.rulings.horizontal, &images.rulings.vertical,
                         &images.pictures, &images.inverted})
        if (*mask) *mask = dilatedV(dilatedH(*mask, length), length);
}

// Where there are more regions than handles, the masks are thickened until regions grow together.
int Pg_MarkRegionsByLevel(PassImages& images, bool isStrong) {
    constexpr int lengthStep = 3, greatestLength = 15, failure = -800;
    const std::vector<RegionObject> before = Obj_Copies();
    int result = Pg_PageObjectPass(images, isStrong);
    // The lengths are 3, 6, 9, 12 and 15, so there are at most six passes with the first one. The
    // masks are thickened in place and the effect adds up, whereas the objects are put back to
    // their first state each time. Any result other than tooManyRegions ends the loop.
    for (int length = lengthStep; result == tooManyRegions && length <= greatestLength; length += lengthStep) {
        Obj_Restore(before);
        thickenMasks(images, length);
        result = Pg_PageObjectPass(images, isStrong);
    }
    if (!result) return 0;
    Obj_Restore(before);
    return failure;
}

void analyseLayout(uint32_t passFlags) {
    if (passFlags & PassFlag::SkipLayout) return;
    // The zones are checked just when the parameter is 1; otherwise the right side is not called.
    const bool joinsByBands = Eng_GetParam(Param::CheckZones) == 1 && Pg_LayoutSteps().checkZones();
    Pg_LayoutSteps().analysePage(joinsByBands);
}

void excludeMargins() {
    if (!Eng_GetParam(Param::ExcludeMargins)) return;
    // The width is given in hundredths of an inch: 25 at 300 dpi makes 75 pixels, and the columns
    // from 75 to width - 76 are kept.
    const int margin = Eng_GetParam(Param::MarginWidth) * Eng_Page().xDpi / 100;
    Pg_AnalyseRegionGeometry(Eng_Page().skewCorrections, margin, Eng_Page().width - margin - 1);
}

void shapeRegions(PassImages& images, uint32_t passFlags) {
    // The steps below read and repaint the shared masks, so the scope has to last to the end of
    // the function.
    const RegionMaskScope masks(images.closed);
    Pg_MergeTouchingRegions();
    Pg_UpdateRegionOutlines(false);
    Pg_MergeOverlappingRegions();
    Pg_CollectRegionObjects();
    Pg_MeasureFragmentRuns(images.page.large);
    analyseLayout(passFlags);
    Pg_SimplifyRegionOutlines();
    Pg_UpdateRegionOutlines(true);
}

} // namespace

LayoutSteps& Pg_LayoutSteps() {
    static LayoutSteps steps;
    return steps;
}

std::function<void(const PassImages&)>& Pg_PassWatch() {
    static std::function<void(const PassImages&)> watch;
    return watch;
}

int makeRegions(PassImages& images, uint32_t passFlags) {
    if (Pg_PassWatch()) Pg_PassWatch()(images);
    Pg_AddTopBandZone();
    const int result = Pg_MarkRegionsByLevel(images, passFlags & PassFlag::StrongCleaning);
    // A failure does not end the work: the earlier objects have been put back by then, and the
    // steps below run on them before the result is returned.
    Eng_EditPage().hasFoundZones = true;
    Pg_RegisterFoundRegions(images);
    Pg_NormaliseObjectTypes(TypeStep::BeforeRegions);
    Pg_LayoutSteps().runSecondLayout();
    Pg_FreeReducedPageImage();
    Pg_EnableObjectRunSets();
    excludeMargins();
    shapeRegions(images, passFlags);
    Pg_NormaliseObjectTypes(TypeStep::AfterRegions);
    if (!images.isOneBlock) partZones(images);
    return result;
}

void measureRegions(const Bitmap& large) {
    Pg_MeasureFragmentRuns(large);
    const RegionMaskScope masks;
    Pg_LayoutSteps().analysePage(false);
}
