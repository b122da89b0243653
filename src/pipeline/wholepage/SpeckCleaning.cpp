#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/ReducedMask.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/runs/RunPainting.h"
#include "pipeline/pictures/PictureMask.h"
#include "pipeline/wholepage/PageReduction.h"

#include <algorithm>

namespace {

// Small components that the speck element fits into nowhere, without those in pictures. Larger ones are fine print.
Bitmap specksOf(const Bitmap& page, const Bitmap& pictures, const PassSettings& settings) {
    Bitmap thin = copyOf(page);
    takeConnected(eroded(page, *settings.speckElement), thin, FillMode::Connected8);
    if (settings.keepsPictureSpecks && pictures)
        Bm_CombineReducedMask(thin, pictures, settings.shifts.x, settings.shifts.y, RasterCode::AndNot);
    if (Bm_IsEmpty(thin)) return thin;
    const int mostWidth = Eng_Page().xDpi / 50, mostHeight = Eng_Page().yDpi / 50;
    Bitmap specks = blankLike(thin);
    const auto paintSmall = [&](const FoundComponent& found) {
        if (found.width <= mostWidth && found.height <= mostHeight) Bm_PaintRunChain(found.runs, specks, 0, 0, 0, 0);
        return false;
    };
    Ccr_CreateFromBitmap(thin, {.connectivity = Connectivity::Eight, .keepsRuns = true, .filter = paintSmall});
    return specks;
}

Bitmap viewOfRows(const Bitmap& image, int first, int end) {
    return Bm_NewBandView(image, image.margins.top + first, std::min(end, image.height) - first);
}

// A large page would need several images of its size. Each band sees enough rows around it to tell a speck from the end
// of something larger. What a band leaves of a speck across its edge is still one for the next band.
void removeSpecksInBands(Bitmap& page, const PassSettings& settings) {
    constexpr int bandRows = 128; // the images of a band stay in the heap, and nearly in the cache
    const int rowsAround = Eng_Page().yDpi / 50 + settings.speckElement->height + 1;
    for (int first = 0; first < page.height; first += bandRows) {
        const int end = std::min(first + bandRows, page.height);
        const int top = std::max(first - rowsAround, 0), bottom = std::min(end + rowsAround, page.height);
        const Bitmap specks = specksOf(viewOfRows(page, top, bottom), Bitmap(), settings);
        Bitmap band = viewOfRows(page, first, end);
        remove(band, viewOfRows(specks, first - top, end - top));
    }
}

// Ink that lies further than a pixel from any square of two by two. All that such a square fits into nowhere is among
// it, so that a clean page is soon known.
int64_t countThinInk(const Bitmap& print) {
    const Bitmap squares = opened(print, fixedElement(FixedElement::Square2));
    return Bm_CountPixels(without(print, dilated(squares, fixedElement(FixedElement::Square3))));
}

// The top of the page decides.
bool isSpeckled(const Bitmap& page, const ReducedPage& reduced, const PassSettings& settings) {
    constexpr int sampledRows = 512, rowsBelow = 32; // letters that the sample cuts through are seen whole
    constexpr int speckShare = 2000;
    const int rows = std::min(page.height, sampledRows), smallRows = sampledRows >> (settings.shifts.y + 1);
    const Bitmap pictures = Pg_SegmentPageMasks(viewOfRows(reduced.dense, 0, smallRows),
                                                viewOfRows(reduced.printed, 0, smallRows), settings, true);
    const int64_t pictureArea = pictures ? Bm_CountPixels(pictures) << (settings.shifts.x + settings.shifts.y) : 0;
    const auto areMany = [&](int64_t ink) { return speckShare * ink >= int64_t(page.width) * rows - pictureArea; };
    if (settings.speckElement == &fixedElement(FixedElement::Square2) &&
        !areMany(countThinInk(viewOfRows(page, 0, rows))))
        return false;
    const Bitmap specks = specksOf(viewOfRows(page, 0, rows + rowsBelow), pictures, settings);
    return areMany(Bm_CountPixels(viewOfRows(specks, 0, rows)));
}

} // namespace

bool Pg_CleanSpeckles(Bitmap& page, const ReducedPage& reduced, const PassSettings& settings) {
    if (!settings.speckElement || (!settings.isStrong && !isSpeckled(page, reduced, settings))) return false;
    if (settings.keepsPictureSpecks)
        remove(page, specksOf(page, Pg_SegmentPageMasks(reduced.dense, reduced.printed, settings, true), settings));
    else
        removeSpecksInBands(page, settings);
    return true;
}
