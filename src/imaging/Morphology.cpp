#include "imaging/Morphology.h"

#include "imaging/BitmapCreation.h"
#include "imaging/BitmapOperations.h"
#include "imaging/RasterOperations.h"
#include "ipshared/RowLines.h"

#include <algorithm>

namespace {

enum Cell : uint8_t { any, ink, blank };

// A dilation looks at the neighbours that the element would reach from the other side.
Strel mirrored(const Strel& element) {
    Strel result = element;
    result.originX = element.width - 1 - element.originX;
    result.originY = element.height - 1 - element.originY;
    std::reverse(result.cells.begin(), result.cells.end());
    return result;
}

// Makes every row from the source rows under the element. Rows are written only when no later one needs them any more,
// so source and destination may be the same.
template<class Load, class Make>
void forEachRowUnder(const Strel& element, const ImageRows& source, int rowCount, Load load, Make make) {
    int rowsBelow = element.height - 1 - element.originY;
    auto loadOrClear = [&](int y) { load(y, y >= 0 && y < source.height); };
    for (int y = -element.originY; y < rowsBelow; ++y) loadOrClear(y);
    for (int y = 0; y < rowCount; ++y) {
        loadOrClear(y + rowsBelow);
        make(y);
    }
}

// The element's rows are all alike, so each row is joined with its neighbours first, and then the rows. These go in
// blocks as high as the element: every position takes the rest of one block, joined from below beforehand, and the
// beginning of the next one, so that high elements cost no more than low ones.
template<class Combine>
void joinRectangle(const ImageRows& source, const ImageRows& destination, const Strel& element, Combine combine) {
    ShiftedRowWindow rows(Ip_State(), source.width, element.height, 0);
    LineRow line(Ip_State(), source.width);
    IpBuffer<uint64_t> nextBlock(Ip_State(), wordsForPixels(source.width));
    LineReach reach{element.originX, element.width - 1 - element.originX};
    auto load = [&](int y, bool exists) {
        if (!exists) return rows.clear(y);
        if (element.width == 1) return rows.load(source.first + y * source.bytesPerRow, y);
        line.load(source.first + y * source.bytesPerRow);
        line.join(reach, combine);
        std::copy_n(line.words(), nextBlock.size(), rows.row(y));
    };
    const int wordCount = int(nextBlock.size());
    forEachRowUnder(element, source, destination.height, load, [&](int y) {
        int first = y - element.originY, last = first + element.height - 1, rowInBlock = y % element.height;
        if (rowInBlock == 0)
            for (int row = last - 1; row >= first; --row)
                combineShifted(rows.row(row), rows.row(row + 1), wordCount, 0, combine);
        else if (rowInBlock == 1)
            std::copy_n(rows.row(last), wordCount, nextBlock.begin());
        else
            combineShifted(nextBlock.data(), rows.row(last), wordCount, 0, combine);
        uint64_t* joined = rows.row(first);
        if (rowInBlock != 0) combineShifted(joined, nextBlock.data(), wordCount, 0, combine);
        storeRow(joined, destination.width, destination.first + y * destination.bytesPerRow);
    });
}

// Any pattern, cell by cell. Combine is told whether the cell wants ink.
template<class Combine>
void joinPattern(const ImageRows& source, const ImageRows& destination, const Strel& element, uint64_t start,
                 Combine combine) {
    ShiftedRowWindow rows(Ip_State(), source.width, element.height, element.width);
    IpBuffer<uint64_t> result(Ip_State(), wordsForPixels(source.width));
    auto load = [&](int y, bool exists) {
        if (exists)
            rows.load(source.first + y * source.bytesPerRow, y);
        else
            rows.clear(y);
    };
    forEachRowUnder(element, source, destination.height, load, [&](int y) {
        std::fill(result.begin(), result.end(), start);
        for (int i = 0; i < int(element.cells.size()); ++i) {
            const uint64_t* row = rows.row(y - element.originY + i / element.width);
            int shift = i % element.width - element.originX;
            if (element.cells[i] != any)
                combine(result.data(), row, int(result.size()), shift, element.cells[i] == ink);
        }
        storeRow(result.data(), destination.width, destination.first + y * destination.bytesPerRow);
    });
}

bool isFastRectangle(const Strel& element) { return element.isRectangle && element.width <= LineRow::longestLine; }

void erode(const ImageRows& source, const ImageRows& destination, const Strel& element) {
    if (isFastRectangle(element)) return joinRectangle(source, destination, element, bothInk);
    joinPattern(source, destination, element, ~uint64_t(0),
                [](uint64_t* result, const uint64_t* row, int wordCount, int shift, bool wantsInk) {
                    if (wantsInk)
                        combineShifted(result, row, wordCount, shift, bothInk);
                    else
                        combineShifted(result, row, wordCount, shift, [](uint64_t a, uint64_t b) { return a & ~b; });
                });
}

void dilate(const ImageRows& source, const ImageRows& destination, const Strel& element) {
    Strel reached = mirrored(element);
    if (isFastRectangle(element)) return joinRectangle(source, destination, reached, anyInk);
    joinPattern(source, destination, reached, 0,
                [](uint64_t* result, const uint64_t* row, int wordCount, int shift, bool wantsInk) {
                    if (wantsInk) combineShifted(result, row, wordCount, shift, anyInk);
                });
}

bool isUsable(const Strel& element) {
    return element.width > 0 && element.height > 0 && element.cells.size() == size_t(element.width) * element.height;
}

using RowOperation = void (*)(const ImageRows&, const ImageRows&, const Strel&);

// Where the images differ in size, the part that both have is made; the rest of the destination becomes blank.
int apply(RowOperation operation, const Bitmap& source, Bitmap& destination, const Strel& element) {
    if (!isUsable(element)) return -1;
    ImageRows from = imageRows(source), to = imageRows(destination);
    if (from.width != to.width || from.height != to.height) Bm_Clear(destination);
    to.width = std::min(from.width, to.width);
    to.height = std::min(from.height, to.height);
    operation(from, to, element);
    return 0;
}

}

int Bm_ErodeStrel(const Bitmap& source, Bitmap& destination, const Strel& element) {
    return apply(erode, source, destination, element);
}

int Bm_DilateStrel(const Bitmap& source, Bitmap& destination, const Strel& element) {
    return apply(dilate, source, destination, element);
}

int Bm_Open(const Bitmap& source, Bitmap& destination, const Strel& element) {
    Bitmap eroded = Bm_Clone(source, false);
    int result = Bm_ErodeStrel(source, eroded, element);
    return result != 0 ? result : Bm_DilateStrel(eroded, destination, element);
}

// The dilation needs room around the image, or ink that it pushes out would be missing when the erosion comes back.
int Bm_Close(const Bitmap& source, Bitmap& destination, const Strel& element) {
    if (!isUsable(element)) return -1;
    int aside = (element.width + 31) / 32 * 32, above = element.height;
    Bitmap roomy = Bm_Create(source.width + 2 * aside, source.height + 2 * above, {0, 0, 0, 0});
    Bm_CopyRect(source, 0, 0, source.width, source.height, roomy, aside, above);
    dilate(imageRows(roomy), imageRows(roomy), element);
    erode(imageRows(roomy), imageRows(roomy), element);
    Bm_CopyRect(roomy, aside, above, source.width, source.height, destination, 0, 0);
    return 0;
}
