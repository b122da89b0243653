/*
 * Gives a black and white image of a line the treatment that small or broken print may get before
 * it is read. repaired picks one way at most: small print goes through restoredPrint, which may
 * change the size, and thin print gets wider strokes at the same size. Pixels must be 0 or 1,
 * since they are shifted into bits, counted and compared.
 */
#include "Repairs.h"

#include "repair/PageRepair.h"

namespace maker {

namespace {

ByteRaster restored(const ByteRaster& image, bool isFaint) {
    // Rows are padded to whole groups of 8 bytes: 65 pixels take 16.
    hostara::BitImage bits{.width = image.width, .height = image.height, .bytesPerRow = (image.width + 63) / 64 * 8};
    bits.rows.resize(size_t(bits.bytesPerRow * bits.height));
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x)
            bits.rows[size_t(y * bits.bytesPerRow + x / 8)] |= uint8_t(image.row(y)[x] << (7 - x % 8));
    bits = restoredPrint(bits, isFaint, [] { return true; });
    ByteRaster large{bits.width, bits.height, std::vector<uint8_t>(size_t(bits.width * bits.height))};
    for (int y = 0; y < large.height; ++y)
        for (int x = 0; x < large.width; ++x)
            large.row(y)[x] = bits.rows[size_t(y * bits.bytesPerRow + x / 8)] >> (7 - x % 8) & 1;
    return large;
}

// By a square of this side, with or without its corners.
ByteRaster widened(const ByteRaster& image, int side, bool isRounded) {
    // Ink spreads from one pixel before it to side - 2 after it, across and down. The loops read
    // from image, not from wider, or strokes would grow again at each step.
    ByteRaster wider = image;
    for (int down = 0; down < side; ++down)
        for (int across = 0; across < side; ++across) {
            if (isRounded && down % (side - 1) == 0 && across % (side - 1) == 0) continue;
            for (int y = 0; y + side <= image.height; ++y)
                for (int x = 0; x + side <= image.width; ++x)
                    wider.row(y + down)[x + across] |= image.row(y + 1)[x + 1];
        }
    return wider;
}

// Whether its strokes are hardly more than outlines, and there is no dotted ground.
bool isThin(const ByteRaster& image) {
    int ink = 0, edges = 0;
    for (size_t i = 1; i < image.pixels.size(); ++i) {
        ink += image.pixels[i];
        edges += image.pixels[i] > image.pixels[i - 1];
    }
    // Runs of ink average under 2.5 pixels, with less than one run for 18 pixels: 450 ink pixels
    // in 200 runs pass in an image of 4000.
    return 2 * ink < 5 * edges && 18 * edges < int(image.pixels.size());
}

}

ByteRaster repaired(const ByteRaster& image, float capitalHeight, Dice& dice) {
    constexpr float smallPrint = 17, mayBeSmall = 24;
    const bool isWeak = isThin(image) && dice.percent(40);
    // From 17 up to 24, half the images go on to the tests below.
    if (capitalHeight < smallPrint || (capitalHeight < mayBeSmall && dice.percent(50)))
        return restored(image, isWeak && dice.percent(60));
    if (!isWeak) return image;
    return dice.percent(50) ? widened(image, 4, true) : widened(image, 3, dice.percent(50));
}

}
