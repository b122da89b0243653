/*
 * Combines two bitmaps in either of two ways. Bm_RasterOp lays them corner on corner and works
 * byte by byte through a small function for each code. The rectangle operations first clip the
 * part and its place together, then leave the pixels to Ip_RasterOp.
 */
#include "imaging/bitmap/RasterOperations.h"

#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/RectangleRasterOperation.h"

#include <algorithm>

namespace {

template<class Combine> void combineImages(const Bitmap& source, Bitmap& destination, Combine combine) {
    int width = std::min(source.width, destination.width), height = std::min(source.height, destination.height);
    int wholeBytes = width / 8;
    // The leftmost pixel is the top bit. A width of 10 leaves 2 pixels in the last byte, and the
    // mask becomes 0xC0. For whole bytes it would be 0, but is not used.
    uint8_t lastByteMask = 0xFF << (8 - width % 8);
    for (int y = 0; y < height; ++y) {
        const uint8_t* from = source.row(y);
        uint8_t* to = destination.row(y);
        // The functions calculate in int, so ~ also sets bits above the byte; storing into a byte
        // drops them.
        for (int i = 0; i < wholeBytes; ++i) to[i] = combine(from[i], to[i]);
        if (width % 8 == 0) continue;
        uint8_t combined = combine(from[wholeBytes], to[wholeBytes]);
        // Pixels after the width keep the destination's old values.
        to[wholeBytes] = (combined & lastByteMask) | (to[wholeBytes] & ~lastByteMask);
    }
}

}

void Bm_RasterOp(const Bitmap& source, Bitmap& destination, RasterCode code) {
    switch (code) {
    case RasterCode::Copy: return combineImages(source, destination, [](int s, int) { return s; });
    case RasterCode::Or: return combineImages(source, destination, [](int s, int d) { return d | s; });
    case RasterCode::And: return combineImages(source, destination, [](int s, int d) { return d & s; });
    case RasterCode::Not: return combineImages(source, destination, [](int s, int) { return ~s; });
    case RasterCode::OrNot: return combineImages(source, destination, [](int s, int d) { return d | ~s; });
    case RasterCode::AndNot: return combineImages(source, destination, [](int s, int d) { return d & ~s; });
    case RasterCode::Xor: return combineImages(source, destination, [](int s, int d) { return d ^ s; });
    }
}

int Bm_LibRasterOp(const Bitmap& source, const Box& part, Bitmap& destination, Point to, int code) {
    // What is cut off on one side is cut off on the other too, so that pixels stay paired:
    // part.left = -3 and to.x = 2 cut 3 columns, and column 0 of the source goes to column 5.
    const int cutLeft = std::max({-part.left, -to.x, 0}), cutTop = std::max({-part.top, -to.y, 0});
    const Point from{part.left + cutLeft, part.top + cutTop}, start{to.x + cutLeft, to.y + cutTop};
    // All three limits are ends in source columns; the last is the destination's right edge moved
    // over to the source. With the -3 and 2 above, part.right = 9, a source 20 wide and a
    // destination 10 wide, the least is 5: columns 0 to 4 go to 5 to 9.
    const int width = std::min({part.right + 1, source.width, destination.width - to.x + part.left}) - from.x;
    const int height = std::min({part.bottom + 1, source.height, destination.height - to.y + part.top}) - from.y;
    if (width <= 0 || height <= 0) return -1;
    const ImageRows sourceRows = imageRows(source);
    const Box target{.left = start.x, .top = start.y, .right = start.x + width - 1, .bottom = start.y + height - 1};
    Ip_RasterOp(Ip_State(), {imageRows(destination), target}, code, &sourceRows, from);
    return 0;
}

int Bm_CopyRect(const Bitmap& source, const Box& part, Bitmap& destination, Point to) {
    return Bm_LibRasterOp(source, part, destination, to, RasterFunction::Copy);
}
