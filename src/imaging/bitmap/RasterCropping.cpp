/*
 * Makes blank byte rasters, cuts a raster down to the rectangle around its ink, and pastes the ink
 * of one raster into another. Cropping works within the raster's own buffer and reports the offset
 * it took away; pasting the result at x = left and y = top puts the ink back where it was.
 */
#include "imaging/bitmap/RasterShaping.h"

#include <algorithm>

ByteRaster blankRaster(int width, int height) {
    return {width, height, std::vector<uint8_t>(size_t(width) * size_t(height))};
}

bool Blob_CropRaster(ByteRaster& raster, int& top, int& left) {
    // The width as first column loses against any ink found; a row of -1 means that no ink has
    // been seen yet.
    int first = raster.width, last = -1, firstRow = -1, lastRow = -1;
    for (int y = 0; y < raster.height; ++y) {
        const uint8_t* row = raster.row(y);
        const uint8_t* end = row + raster.width;
        auto isInk = [](uint8_t pixel) { return pixel != 0; };
        const uint8_t* ink = std::find_if(row, end, isInk);
        if (ink == end) continue;
        if (firstRow < 0) firstRow = y;
        lastRow = y;
        first = std::min(first, int(ink - row));
        while (!end[-1]) --end;
        last = std::max(last, int(end - row) - 1);
    }
    if (lastRow < 0) return false;

    top = firstRow;
    left = first;
    const int width = last - first + 1, height = lastRow - firstRow + 1;
    if (width == raster.width && height == raster.height) return true;
    uint8_t* to = raster.pixels.data();
    // The kept pixels close up towards the start of the same buffer. A row's new place never lies
    // after its old one, so nothing is overwritten before it is read. The sizes follow only after
    // the loop, because the rows still lie in the old layout.
    for (int y = firstRow; y <= lastRow; ++y) to = std::copy_n(raster.row(y) + first, width, to);
    raster.width = width;
    raster.height = height;
    raster.pixels.resize(size_t(width) * size_t(height));
    return true;
}

void Blob_PasteRaster(const ByteRaster& source, ByteRaster& target, int x, int y) {
    const int firstRow = std::max(0, -y), rowEnd = std::min(source.height, target.height - y);
    // Source columns that land inside the target: with x = -2, a source 5 wide and a target 10
    // wide, columns 2 to 4 go to 0 to 2.
    const int firstColumn = std::max(0, -x), columnEnd = std::min(source.width, target.width - x);
    for (int row = firstRow; row < rowEnd; ++row) {
        const uint8_t* from = source.row(row);
        uint8_t* to = target.row(y + row) + x;
        for (int column = firstColumn; column < columnEnd; ++column)
            if (from[column]) to[column] = from[column];
    }
}
