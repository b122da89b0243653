/*
 * Removes specks from a page in place. Unless the settings are strong, a sample from the top of
 * the page must first show enough of them. Both the sample and the full pass segment the pictures
 * from the reduced page and then collect specks by the same steps.
 */
#include "pipeline/SpeckCleaning.h"

#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/ReducedMask.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/runs/RunPainting.h"
#include "pipeline/PictureMask.h"

#include <algorithm>

namespace {

// Small components that the speck element fits into nowhere, without those in pictures. Larger ones are fine print.
Bitmap specksOf(const Bitmap& page, const Bitmap& pictures, const PassSettings& settings) {
    Bitmap thin = copyOf(page);
    // What survives the erosion serves as seed: each component holding a seed leaves the copy
    // whole, so letters don't lose their thin parts.
    takeConnected(eroded(page, *settings.speckElement), thin, FillMode::Connected8);
    if (settings.keepsPictureSpecks && pictures)
        Bm_CombineReducedMask(thin, pictures, settings.shifts.x, settings.shifts.y, RasterCode::AndNot);
    // At 300 dpi a speck measures at most 6 pixels each way.
    const int mostWidth = Eng_Page().xDpi / 50, mostHeight = Eng_Page().yDpi / 50;
    Bitmap specks = blankLike(thin);
    const auto paintSmall = [&](const FoundComponent& found) {
        if (found.width <= mostWidth && found.height <= mostHeight)
            Bm_PaintRunChain(found.runs, specks, thin.margins.left, thin.margins.top, 0, 0);
        return false;
    };
    // The filter does the work by painting while the runs are at hand; the call's result is not
    // used.
    Ccr_CreateFromBitmap(thin, {.connectivity = Connectivity::Eight, .keepsRuns = true, .filter = paintSmall});
    return specks;
}

Bitmap topRows(const Bitmap& image, int rows) {
    return Bm_NewFromRows(image.width, std::min(rows, image.height), {}, image.row(0), image.bytesPerRow);
}

// The top of the page decides.
bool isSpeckled(const Bitmap& page, const ReducedPage& reduced, const PassSettings& settings) {
    constexpr int sampledRows = 512, rowsBelow = 32; // letters that the sample cuts through are seen whole
    constexpr int speckShare = 2000;
    const int rows = std::min(page.height, sampledRows), smallRows = sampledRows >> (settings.shifts.y + 1);
    const Bitmap pictures =
        Pg_SegmentPageMasks(topRows(reduced.dense, smallRows), topRows(reduced.printed, smallRows), settings, true);
    const Bitmap specks = specksOf(topRows(page, rows + rowsBelow), pictures, settings);
    // A mask pixel stands for several page pixels, 16 when both shifts are 2.
    const int64_t pictureArea = pictures ? Bm_CountPixels(pictures) << (settings.shifts.x + settings.shifts.y) : 0;
    // One speck pixel in 2000 outside pictures is enough: 512 for a sample 2000 wide and 512 high
    // without pictures. The extra rows below are not counted.
    return speckShare * Bm_CountPixels(topRows(specks, rows)) >= int64_t(page.width) * rows - pictureArea;
}

} // namespace

bool Pg_CleanSpeckles(Bitmap& page, const ReducedPage& reduced, const PassSettings& settings) {
    if (!settings.speckElement || (!settings.isStrong && !isSpeckled(page, reduced, settings))) return false;
    const Bitmap pictures =
        settings.keepsPictureSpecks ? Pg_SegmentPageMasks(reduced.dense, reduced.printed, settings, true) : Bitmap();
    remove(page, specksOf(page, pictures, settings));
    return true;
}
