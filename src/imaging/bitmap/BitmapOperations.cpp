/*
 * Clears, fills, measures and copies bitmaps that hold one bit for each pixel and have a frame of
 * margins around the image. bitmap.row(y) starts at the image's first column, while the Raw
 * functions count from bitmap.data, the corner of the frame, and so reach the margins too.
 * Bm_FirstInkRow serves both Bm_IsEmpty and Bm_InkBounds. Tiles and whole images go through
 * Bm_CopyRect and Bm_RasterOp.
 */
#include "imaging/bitmap/BitmapOperations.h"

#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/RasterOperations.h"

#include <algorithm>
#include <bit>

namespace {

constexpr int tileStep = 32; // columns and rows

// The image's ink columns joined over some rows.
std::vector<uint64_t> joinedRows(const Bitmap& bitmap, int first, int last) {
    std::vector<uint64_t> joined(wordsForPixels(bitmap.width)), row(joined.size());
    for (int y = first; y <= last; ++y) {
        loadRow(bitmap.row(y), bitmap.width, row.data());
        // A bit stays set once any of the rows has ink in its column, so Bm_InkBounds finds both
        // sides in a single joined row.
        for (size_t i = 0; i < row.size(); ++i) joined[i] |= row[i];
    }
    return joined;
}

bool rowHasInk(const Bitmap& bitmap, int y) {
    int column = 0;
    return Bm_NextSetBit(bitmap.row(y), column, bitmap.width) >= 0;
}

}

void Bm_Clear(Bitmap& bitmap) { std::memset(bitmap.data, 0, size_t(bitmap.frameRows) * bitmap.bytesPerRow); }

void Bm_SetAll(Bitmap& bitmap) {
    Bm_Clear(bitmap);
    for (int y = 0; y < bitmap.height; ++y) Bm_SetBitRange(bitmap.row(y), 0, bitmap.width - 1);
}

void Bm_SetMargins(Bitmap& bitmap, bool ink) {
    int value = ink ? 0xFF : 0, leftBytes = bitmap.margins.left / 8;
    // Counted from the image's first column: rows of 12 bytes with a left margin of 32 pixels give
    // (12 - 4) * 8 - 1 = 63. The range from the width to there covers the right margin and the
    // bits that fill up the row.
    int lastColumn = (bitmap.bytesPerRow - leftBytes) * 8 - 1;
    auto changeRange = ink ? Bm_SetBitRange : Bm_ClearBitRange;
    size_t aboveImage = size_t(bitmap.margins.top) * bitmap.bytesPerRow;
    size_t throughImage = aboveImage + size_t(bitmap.height) * bitmap.bytesPerRow;
    std::memset(bitmap.data, value, aboveImage);
    for (int y = 0; y < bitmap.height; ++y) {
        std::memset(bitmap.row(y) - leftBytes, value, leftBytes);
        changeRange(bitmap.row(y), bitmap.width, lastColumn);
    }
    std::memset(bitmap.data + throughImage, value, size_t(bitmap.frameRows) * bitmap.bytesPerRow - throughImage);
}

bool Bm_IsEmpty(const Bitmap& bitmap) { return Bm_FirstInkRow(bitmap) < 0; }

int64_t Bm_CountPixels(const Bitmap& bitmap) {
    int64_t count = 0;
    for (int y = 0; y < bitmap.height; ++y) count += countInk(bitmap.row(y), bitmap.width);
    return count;
}

void Bm_SetBitRaw(Bitmap& bitmap, int x, int y, bool ink) {
    auto changeRange = ink ? Bm_SetBitRange : Bm_ClearBitRange;
    changeRange(bitmap.data + ptrdiff_t(y) * bitmap.bytesPerRow, x, x);
}

void Bm_SetSpanRaw(Bitmap& bitmap, int first, int last, int y) {
    Bm_SetBitRange(bitmap.data + ptrdiff_t(y) * bitmap.bytesPerRow, first, last);
}

Box Bm_InkBounds(const Bitmap& bitmap) {
    int top = Bm_FirstInkRow(bitmap);
    if (top < 0) return {.left = -1, .top = -1, .right = -1, .bottom = -1};
    // Row top has ink, so the search upwards stops there at the latest. For the same reason the
    // two word searches below end at a word that is not 0.
    int bottom = bitmap.height - 1;
    while (!rowHasInk(bitmap, bottom)) --bottom;
    std::vector<uint64_t> columns = joinedRows(bitmap, top, bottom);
    size_t first = 0, last = columns.size() - 1;
    while (columns[first] == 0) ++first;
    while (columns[last] == 0) --last;
    // The leftmost pixel is the highest bit of a word. With 64 pixels to a word, ink in column 70
    // alone has 6 zeros before it and 57 behind it in word 1: left is 64 + 6 and right is 128 - 1
    // - 57, both 70.
    int left = int(first) * pixelsPerWord + std::countl_zero(columns[first]);
    int right = int(last + 1) * pixelsPerWord - 1 - std::countr_zero(columns[last]);
    return {.left = left, .top = top, .right = right, .bottom = bottom};
}

int Bm_FirstInkRow(const Bitmap& bitmap) {
    for (int y = 0; y < bitmap.height; ++y)
        if (rowHasInk(bitmap, y)) return y;
    return -1;
}

std::vector<int> Bm_RowPixelCounts(const Bitmap& bitmap, const Box& area) {
    std::vector<int> counts;
    for (int y = area.top; y <= area.bottom; ++y) counts.push_back(inkInRange(bitmap.row(y), area.left, area.right));
    return counts;
}

std::vector<int> Bm_ColumnPixelCounts(const Bitmap& bitmap, const Box& area) {
    std::vector<int> counts(std::max(area.right - area.left + 1, 0));
    for (int y = area.top; y <= area.bottom; ++y)
        forEachRun(bitmap.row(y), area.right + 1, [&](int first, int last) {
            // Runs are sought from column 0, so one may begin before the area: with left = 10, the
            // run 7 to 12 counts in places 0 to 2. A run that ends before the area adds nothing.
            for (int x = std::max(first, area.left); x <= last; ++x) ++counts[x - area.left];
        });
    return counts;
}

void Bm_ClipToBitmap(int& x, int& y, int& w, int& h, const Bitmap& bitmap) {
    x = std::max(x, 0);
    y = std::max(y, 0);
    // Uses the corner already moved. In an image 100 wide, x = -5 with w = 10 becomes x = 0 and
    // still w = 10, while x = 120 stays and gets w = 0.
    w = std::max(std::min(w, bitmap.width - x), 0);
    h = std::max(std::min(h, bitmap.height - y), 0);
}

void Bm_PutTile(const Bitmap& tile, Bitmap& large, int wordColumn, int tileRow) {
    Bm_CopyRect(tile, wholeOf(tile), large, {wordColumn * tileStep, tileRow * tileStep});
}

void Bm_GetTile(const Bitmap& large, Bitmap& tile, int wordColumn, int tileRow) {
    const int x = wordColumn * tileStep, y = tileRow * tileStep;
    Bm_CopyRect(large, {.left = x, .top = y, .right = x + tile.width - 1, .bottom = y + tile.height - 1}, tile, {0, 0});
}

void Bm_CopyWords(const Bitmap& source, Bitmap& destination) { Bm_RasterOp(source, destination, RasterCode::Copy); }

void Bm_ClearWordsOf(const Bitmap& source, Bitmap& destination) {
    Bm_RasterOp(source, destination, RasterCode::AndNot);
}
