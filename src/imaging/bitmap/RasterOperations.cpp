#include "imaging/bitmap/RasterOperations.h"

#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/RectangleRasterOperation.h"

#include <algorithm>

namespace {

template<class Combine> void combineImages(const Bitmap& source, Bitmap& destination, Combine combine) {
    int width = std::min(source.width, destination.width), height = std::min(source.height, destination.height);
    int wholeBytes = width / 8;
    uint8_t lastByteMask = 0xFF << (8 - width % 8);
    for (int y = 0; y < height; ++y) {
        const uint8_t* from = source.row(y);
        uint8_t* to = destination.row(y);
        for (int i = 0; i < wholeBytes; ++i) to[i] = combine(from[i], to[i]);
        if (width % 8 == 0) continue;
        uint8_t combined = combine(from[wholeBytes], to[wholeBytes]);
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

int Bm_LibRasterOp(const Bitmap& source, int x, int y, int w, int h, Bitmap& destination, int toX, int toY, int code) {
    int cutLeft = std::max({-x, -toX, 0}), cutTop = std::max({-y, -toY, 0});
    int width = std::min({w, source.width - x, destination.width - toX}) - cutLeft;
    int height = std::min({h, source.height - y, destination.height - toY}) - cutTop;
    if (width <= 0 || height <= 0) return -1;
    ImageRows from = imageRows(source);
    Ip_RasterOp(Ip_State(), imageRows(destination), toX + cutLeft, toY + cutTop, width, height, code, &from,
                x + cutLeft, y + cutTop);
    return 0;
}

int Bm_CopyRect(const Bitmap& source, int x, int y, int w, int h, Bitmap& destination, int toX, int toY) {
    return Bm_LibRasterOp(source, x, y, w, h, destination, toX, toY, RasterFunction::Copy);
}
