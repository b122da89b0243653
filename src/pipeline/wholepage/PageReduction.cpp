#include "pipeline/wholepage/PageReduction.h"

#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/scaling/Scaling.h"

namespace {

Bitmap reducedToLarge(const Bitmap& page, const ReductionShifts& shifts) {
    Bitmap large = Pg_CreateLevelBitmap(2);
    const int columns = shifts.x - 1, rows = shifts.y - 1;
    if (columns == 3)
        Bm_ThreshReduce8(page, large, 1, 1, 1);
    else if (columns == 2)
        Bm_ThreshReduce4(page, large, 1, 1);
    else if (columns == 1 && rows == 1)
        Bm_ThreshReduce2(page, large, 1);
    else if (columns == 1)
        Bm_CopyWords(halvedColumns(page, RasterCode::Or), large);
    else if (rows == 1)
        Bm_ReduceRows2(page, large, RasterCode::Or);
    else
        Bm_CopyWords(page, large);
    return large;
}

Bitmap reducedToSmall(const Bitmap& large, int level1, int level2) {
    Bitmap small = Pg_CreateLevelBitmap(0);
    Bm_ThreshReduce4(large, small, level1, level2);
    return small;
}

bool isCoarse(const PassSettings& settings) { return settings.shifts.x == 1 || settings.shifts.y == 1; }

ReducedPage reduced(const PassSettings& settings) {
    ReducedPage page{.large = reducedToLarge(Eng_PageImage(), settings.shifts)};
    if (isCoarse(settings)) {
        page.printed = reducedToSmall(page.large, 1, 3);
        page.dense = reducedToSmall(page.large, 2, 4);
    } else {
        page.printed = reducedToSmall(page.large, 2, settings.shifts.x == 2 ? 4 : 3);
        page.dense = reducedToSmall(page.large, 4, 4);
    }
    return page;
}

} // namespace

ReducedPage Pg_ReducePage(const PassSettings& settings) {
    ReducedPage page = reduced(settings);
    if (!Pg_CleanSpeckles(Eng_PageImage(), page, settings)) return page;
    if (!isCoarse(settings) && !settings.keepsPictureSpecks) return reduced(settings);
    page.large = reducedToLarge(Eng_PageImage(), settings.shifts);
    return page;
}
