/*
 * Keeps the label map and converts sizes and boxes between the page and the reduced levels.
 * Pg_InitPageDescriptor must run before the conversions, since they read the shifts and sizes
 * stored in the map, and again whenever the page changes its size or resolution.
 */
#include "pipeline/wholepage/PageLevels.h"

#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/ResolutionClass.h"
#include "imaging/ImageStatus.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "pipeline/PipelineHooks.h"

namespace {

PageImageDescriptor labelMap;

// A width of 2550 becomes 2560, which the shifts divide without a remainder.
int roundedUp(int length) { return (length + 31) / 32 * 32; }
int scaled(int value, int shift) { return shift < 0 ? value >> -shift : value << shift; }

} // namespace

ReductionShifts Pg_GetReductionShifts() {
    const ResolutionClass resolution = Eng_PageResolution();
    return {resolution.xShift + 1, resolution.yShift + 1};
}

int Pg_InitPageDescriptor() {
    // Also deletes the internal objects. If there is no memory for the new map, it stays empty.
    Pg_ReleasePageDescriptor();
    const ReductionShifts shifts = Pg_GetReductionShifts();
    auto created = Bm_CreateImageDescriptor(roundedUp(Eng_Page().width) >> shifts.x,
                                            roundedUp(Eng_Page().height) >> shifts.y, shifts.x, shifts.y);
    if (!created) return ImageStatus::NoMemory;
    labelMap = std::move(*created);
    return 0;
}

void Pg_ReleasePageDescriptor() {
    labelMap = {};
    Obj_DeleteClass(Select::Internal);
}

PageImageDescriptor& Pg_LabelMap() { return labelMap; }

// With an xShift of 2, level 1 gives 2, level 2 gives 1 and level 0 gives 3.
int Pg_ScaleLevelX(int level) { return labelMap.xShift - level + 1; }
int Pg_ScaleLevelY(int level) { return labelMap.yShift - level + 1; }

Placement atLevel(int level, Point origin) {
    return {origin.x, origin.y, -Pg_ScaleLevelX(level), -Pg_ScaleLevelY(level)};
}

Box Pg_BoxAtLevel(const Box& box, int level) {
    const int across = Pg_ScaleLevelX(level), down = Pg_ScaleLevelY(level);
    return {
        .left = box.left >> across, .top = box.top >> down, .right = box.right >> across, .bottom = box.bottom >> down};
}

Box Pg_BoxOnPage(const Box& box, int level) {
    const int x = Pg_ScaleLevelX(level), y = Pg_ScaleLevelY(level);
    // The last row and column belong to the box, hence the added and subtracted 1. At a shift of
    // 2, page columns 5 to 10 are cells 1 to 2, and these come back as columns 4 to 11.
    return {.left = box.left << x,
            .top = box.top << y,
            .right = ((box.right + 1) << x) - 1,
            .bottom = ((box.bottom + 1) << y) - 1};
}

int Pg_ScaledPageWidth(int level) { return scaled(labelMap.width, level - 1); }
int Pg_ScaledPageHeight(int level) { return scaled(labelMap.height, level - 1); }
Bitmap Pg_CreateLevelBitmap(int level) { return Bm_Create(Pg_ScaledPageWidth(level), Pg_ScaledPageHeight(level)); }
