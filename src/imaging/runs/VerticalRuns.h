#pragma once

// Runs down the columns of an image, found from the rows: a run starts or ends where a row differs from the one above.

#include "imaging/PixelWords.h"
#include "imaging/bitmap/Bitmap.h"

#include <bit>
#include <vector>

struct VerticalRun {
    int column, firstRow, lastRow;
    bool isInk;
};

inline std::vector<uint64_t> allColumns(int width) {
    std::vector<uint64_t> mask(wordsForPixels(width), ~uint64_t(0));
    if (!mask.empty()) mask.back() = lastWordMask(width);
    return mask;
}

// Hands over every run of ink and of blank pixels within the rows, by the row where it ends. By then its rows are not
// read any more and may be changed. Only columns whose bit is set in the mask count; it has wordsForPixels(width)
// words.
template<class Use>
void forEachVerticalRun(const ImageRows& image, const std::vector<uint64_t>& columnMask, int firstRow, int lastRow,
                        Use&& use) {
    if (firstRow > lastRow) return;
    const size_t words = columnMask.size();
    std::vector<uint64_t> above(words), row(words);
    std::vector<int> starts(words * pixelsPerWord, firstRow);
    const auto endRuns = [&](uint64_t columns, size_t word, int nextRow) {
        for (; columns; columns &= ~(uint64_t(1) << 63 >> std::countl_zero(columns))) {
            const int place = std::countl_zero(columns), column = int(word) * pixelsPerWord + place;
            use(VerticalRun{column, starts[column], nextRow - 1, bool(above[word] >> (63 - place) & 1)});
            starts[column] = nextRow;
        }
    };
    loadRow(image.first + firstRow * image.bytesPerRow, image.width, above.data());
    for (int y = firstRow + 1; y <= lastRow; y++) {
        loadRow(image.first + y * image.bytesPerRow, image.width, row.data());
        for (size_t i = 0; i < words; i++) endRuns((above[i] ^ row[i]) & columnMask[i], i, y);
        above.swap(row);
    }
    for (size_t i = 0; i < words; i++) endRuns(columnMask[i], i, lastRow + 1);
}
