/*
 * Fills a mask from seeds and fills holes, both by way of propagate. The seed fill chooses the
 * kind of spread by mode and then passes the result and the mask to Bm_ClearWordsOf. Hole filling
 * turns the question round: it spreads from the image border through the blank, and whatever blank
 * is not reached becomes ink.
 */
#include "imaging/bitmap/SeedFill.h"

#include "imaging/ImageStatus.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/Propagation.h"
#include "imaging/bitmap/RasterOperations.h"

namespace {

bool sameSize(const Bitmap& a, const Bitmap& b) { return a.width == b.width && a.height == b.height; }

}

int Bm_SeedFill(const Bitmap& seed, Bitmap& mask, Bitmap& destination, int mode, int passes) {
    if (!sameSize(seed, mask) || !sameSize(mask, destination)) return ImageStatus::SizesDiffer;
    if (mode < FillMode::Connected4 || mode > FillMode::HorizontalRuns || passes < 1) return ImageStatus::BadArgument;
    constexpr Spread spreads[] = {Spread::Connected4, Spread::Connected8, Spread::Vertical, Spread::Horizontal};
    // The order of the table follows the mode numbers: mode 5 takes entry 2, Vertical.
    Spread spread = spreads[mode - FillMode::Connected4];
    bool isComponentFill = mode == FillMode::Connected4 || mode == FillMode::Connected8;
    // The result can go straight to the destination only if it replaces the old content and does
    // not share the mask's pixels. Otherwise it is built in an image of its own and added with Or,
    // after the mask has been dealt with.
    if (isComponentFill && destination.data != mask.data) {
        propagate(Ip_State(), imageRows(seed), imageRows(mask), imageRows(destination), spread);
        Bm_ClearWordsOf(destination, mask);
        return 0;
    }
    Bitmap filled = Bm_Clone(mask, false);
    propagate(Ip_State(), imageRows(seed), imageRows(mask), imageRows(filled), spread);
    Bm_ClearWordsOf(filled, mask);
    Bm_RasterOp(filled, destination, RasterCode::Or);
    return 0;
}

int Bm_SeedFillFrom(const Bitmap& source, Bitmap& destination, int mode) {
    if (!sameSize(source, destination)) return ImageStatus::SizesDiffer;
    if (mode != FillMode::Connected4 && mode != FillMode::Connected8) return ImageStatus::BadArgument;
    Bitmap border = Bm_Clone(source, false);
    Bm_SetBorderPixels(border);
    // The destination now has ink where the source is blank and serves as the mask. Border seeds
    // on source ink drop out, since propagate keeps only seeds on the mask.
    Bm_RasterOp(source, destination, RasterCode::Not);
    // Four ink pixels around a blank one, touching only at corners, enclose it in mode 4. In mode
    // 3 the blank escapes diagonally and stays blank.
    Spread spread = mode == FillMode::Connected4 ? Spread::Connected8 : Spread::Connected4;
    propagate(Ip_State(), imageRows(border), imageRows(destination), imageRows(destination), spread);
    // Inverting the blank that was reached leaves the source's ink together with its holes.
    Bm_RasterOp(destination, destination, RasterCode::Not);
    return 0;
}

void Bm_SetBorderPixels(Bitmap& bitmap) {
    // An empty image has no last row or column, and right would be -1.
    if (bitmap.width == 0 || bitmap.height == 0) return;
    int right = bitmap.width - 1;
    for (int y = 0; y < bitmap.height; ++y) {
        Bm_SetBitRange(bitmap.row(y), 0, 0);
        Bm_SetBitRange(bitmap.row(y), right, right);
    }
    Bm_SetBitRange(bitmap.row(0), 0, right);
    Bm_SetBitRange(bitmap.row(bitmap.height - 1), 0, right);
}
