/*
 * Makes whole regions out of the pieces that a pass found, by running a fixed table of steps over
 * one shared state. mergeRegions first refits the outlines of zones and rulings and then builds
 * the state, so that merger, frames and gutters start from refitted outlines. A step works on what
 * the steps before it left, so the order of the table matters. The label map takes no part in the
 * steps; it is handed over once, after the last one.
 */
#include "pipeline/regions/MergingSteps.h"

#include "engine/PageGeometry.h"
#include "pipeline/PassImages.h"
#include "pipeline/outlines/OutlineGeometry.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/rulings/ClosedFrames.h"
#include "pipeline/tables/ColumnGutters.h"

namespace {

// What the steps share
struct Merging {
    const PassImages& images;
    const bool isStrong;
    RegionMerger regions{images.page.large};

    // What must stay apart
    const ClosedFrames frames{images.rulings, images.captionSides};
    // Built from regions, so it has to stay declared below it: members are initialised in the
    // order of their declaration.
    const ColumnGutters gutters{images, regions};
};

void refitOutlines(std::initializer_list<int> classes) {
    for (const int handle : Obj_Handles(classes)) {
        // Rectangles stay as they are; other outlines are refitted with limits of half an inch,
        // 150 pixels at 300 dpi.
        if (Obj_At(handle)->outlineForm == OutlineForm::Rectangles) continue;
        const Outline fitted = Pg_RefitOutline(Obj_At(handle)->outline, Eng_Page().xDpi / 2, Eng_Page().yDpi / 2);
        Obj_SetAttrs(handle, {}, &fitted);
    }
}

// run is a plain function pointer, so the lambdas in the table cannot capture; what a step needs
// has to be in Merging.
struct MergingStep {
    const char* name;
    void (*run)(Merging&);
};

constexpr MergingStep steps[] = {
    {"pictures that touch", [](Merging& on) { Pg_MergeNonTextRegions(on.regions); }},
    {"parts of pictures", [](Merging& on) { Pg_AbsorbIntoNonText(on.regions, on.images); }},
    {"outlines of pictures", [](Merging&) { refitOutlines({Select::Picture}); }},
    {"borders", [](Merging& on) { dropBorders(on.regions, on.images.page.large); }},
    {"grids", [](Merging& on) { joinGrids(on.regions, on.frames); }},
    {"ruled frames", [](Merging& on) { Zone_BuildRuledFrames(on.regions); }},
    {"lines between rulings", [](Merging& on) { Zone_JoinBetweenRulings(on.regions, on.gutters); }},
    {"regions within others", [](Merging& on) { Pg_MergeContainedRegions(on.regions, on.frames); }},
    {"text on rulings",
     [](Merging& on) {
         if (!on.isStrong) Pg_MergeVerticalNeighbours(on.regions);
     }},
    {"numbers of items", [](Merging& on) { joinItemNumbers(on.regions, on.gutters); }},
    {"small zones", [](Merging& on) { Pg_MergeSmallZones(on.regions, on.images, on.gutters, on.isStrong); }},
    {"regions within others", [](Merging& on) { Pg_MergeContainedRegions(on.regions, on.frames); }},
    {"headlines", [](Merging& on) { joinHeadlines(on.regions, on.gutters); }},
    {"cut paragraphs", [](Merging& on) { joinCutParagraphs(on.regions, on.gutters); }},
    {"lines to write on", [](Merging& on) { joinLinesToWriteOn(on.regions, on.gutters); }},
    {"leaders", [](Merging& on) { joinAlongLeaders(on.regions, on.images, on.gutters); }},
    {"rows", [](Merging& on) { joinRows(on.regions, on.images, on.frames, on.gutters); }},
    {"width of frames", [](Merging& on) { widenToFrames(on.frames); }},
};

} // namespace

void mergeRegions(const PassImages& images, PageImageDescriptor& map, bool isStrong) {
    refitOutlines({Select::Zone, Select::HorizontalRuling, Select::VerticalRuling});
    Merging merging{images, isStrong};
    for (const MergingStep& step : steps) {
        merging.regions.startStep(step.name);
        step.run(merging);
    }
    merging.regions.relabel(map);
}

MergeWatch& Pg_MergeWatch() {
    // One watch for the whole program, built at the first call. An empty std::function throws when
    // called, so test it first.
    static MergeWatch watch;
    return watch;
}
