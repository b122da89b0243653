/*
 * Reduces the page image to level 2, where any ink counts, and from there to two masks at level 0,
 * of which dense asks for more ink than printed. Specks are looked for with the help of these
 * reductions, so cleaning comes second and the outdated ones are then made again.
 */
#include "pipeline/wholepage/PageReduction.h"

#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/scaling/Scaling.h"

Bitmap reducedToLarge(const Bitmap& page, const ReductionShifts& shifts, InkOfFour least) {
    Bitmap large = Pg_CreateLevelBitmap(2);
    // The shifts lead to level 1, and level 2 is twice as large: a shift of 3 leaves two halvings,
    // that is, a reduction by 4.
    const int columns = shifts.x - 1, rows = shifts.y - 1;
    // Halving in one direction joins only two pixels, so a threshold of 4 asks for both and a
    // lower one for either.
    const RasterCode ofTwo = least.last == 4 ? RasterCode::And : RasterCode::Or;
    if (columns == 3)
        Bm_ThreshReduce8(page, large, least.first, least.next, least.last);
    else if (columns == 2)
        Bm_ThreshReduce4(page, large, least.next, least.last);
    else if (columns == 1 && rows == 1)
        Bm_ThreshReduce2(page, large, least.last);
    else if (columns == 1)
        Bm_CopyWords(halvedColumns(page, ofTwo), large); // the latter has whole blocks of rows
    else if (rows == 1)
        Bm_ReduceRows2(page, large, ofTwo);
    else
        Bm_CopyWords(page, large);
    return large;
}

namespace {

constexpr InkOfFour anyInk{1, 1, 1};

Bitmap reducedToSmall(const Bitmap& large, int level1, int level2) {
    Bitmap small = Pg_CreateLevelBitmap(0);
    Bm_ThreshReduce4(large, small, level1, level2);
    return small;
}

// In at least one direction, level 2 is then as fine as the page.
bool isCoarse(const PassSettings& settings) { return settings.shifts.x == 1 || settings.shifts.y == 1; }

ReducedPage reduced(const PassSettings& settings) {
    ReducedPage page{.large = reducedToLarge(Eng_PageImage(), settings.shifts, anyInk)};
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
    // Otherwise only the large image is made again, and printed and dense stay as they are after
    // the call of Pg_CleanSpeckles.
    if (!isCoarse(settings) && !settings.keepsPictureSpecks) return reduced(settings);
    page.large = reducedToLarge(Eng_PageImage(), settings.shifts, anyInk);
    return page;
}
