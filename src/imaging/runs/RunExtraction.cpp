#include "imaging/runs/RunExtraction.h"

#include "imaging/PixelWords.h"

#include <algorithm>
#include <bit>

namespace {

// Touches no byte beyond the last column: a host's rows may end there, and the image with them.
uint64_t wordAt(const uint8_t* row, int firstPixel, int lastColumn) {
    const uint8_t* place = row + firstPixel / 8;
    const int pixels = lastColumn - firstPixel + 1;
    if (pixels > pixelsPerWord - 8) return loadPixels64(place);
    uint8_t bytes[8] = {};
    std::copy_n(place, bytesForPixels(pixels), bytes);
    return loadPixels64(bytes);
}

// Every pixel that differs from its left neighbour starts or ends a run.
void appendRuns(const uint8_t* row, int firstColumn, int lastColumn, int offset, uint64_t inversion, RowRuns& runs) {
    if (firstColumn > lastColumn) return;
    uint64_t previous = 0; // the last pixel of the word before, in the lowest bit
    int start = 0;
    bool isOpen = false;
    const int firstWordPixel = firstColumn / pixelsPerWord * pixelsPerWord;
    for (int pixel = firstWordPixel; pixel <= lastColumn; pixel += pixelsPerWord) {
        uint64_t word = wordAt(row, pixel, lastColumn) ^ inversion;
        if (pixel == firstWordPixel) word &= ~uint64_t(0) >> (firstColumn - pixel);
        if (lastColumn - pixel < pixelsPerWord - 1) word &= firstPixels(lastColumn - pixel + 1);
        uint64_t changes = word ^ (word >> 1 | previous << 63);
        previous = word & 1;
        while (changes) {
            const int place = std::countl_zero(changes);
            changes &= ~(uint64_t(1) << 63 >> place);
            if (isOpen)
                runs.push_back({start + offset, pixel + place - 1 + offset});
            else
                start = pixel + place;
            isOpen = !isOpen;
        }
    }
    if (isOpen) runs.push_back({start + offset, lastColumn + offset});
}

} // namespace

void Ip_AllRuns2(const uint8_t* row, int firstColumn, int lastColumn, int offset, RowRuns& runs) {
    appendRuns(row, firstColumn, lastColumn, offset, 0, runs);
}

void appendBlankRuns(const uint8_t* row, int firstColumn, int lastColumn, int offset, RowRuns& runs) {
    appendRuns(row, firstColumn, lastColumn, offset, ~uint64_t(0), runs);
}
