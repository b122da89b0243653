#include "imaging/runs/RunExtraction.h"

#include "host/WideOperations.h"
#include "imaging/BitPlaces.h"
#include "imaging/PixelWords.h"

#include <algorithm>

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

// Every pixel that differs from its left neighbour is an edge: the first of a run, or the one behind it.
void appendRuns(const uint8_t* row, int firstColumn, int lastColumn, int offset, uint64_t inversion, RowRuns& runs) {
    if (firstColumn > lastColumn) return;
    constexpr int edgesAtOnce = 1024;
    int edges[edgesAtOnce + pixelsPerWord], *end = edges;
    const auto takeEdges = [&] {
        const size_t before = runs.size(), count = size_t(end - edges) / 2;
        runs.resize(before + count);
        for (size_t i = 0; i < count; ++i) runs[before + i] = {edges[2 * i], edges[2 * i + 1] - 1};
        end = std::copy(edges + 2 * count, end, edges);
    };
    uint64_t previous = 0; // the last pixel of the word before, in the lowest bit
    const int firstWordPixel = firstColumn / pixelsPerWord * pixelsPerWord;
    for (int pixel = firstWordPixel; pixel <= lastColumn; pixel += pixelsPerWord) {
        uint64_t word = wordAt(row, pixel, lastColumn) ^ inversion;
        if (pixel == firstWordPixel) word &= ~uint64_t(0) >> (firstColumn - pixel);
        if (lastColumn - pixel < pixelsPerWord - 1) word &= firstPixels(lastColumn - pixel + 1);
        const uint64_t changes = word ^ (word >> 1 | previous << 63);
        previous = word & 1;
        if (!changes) continue;
        for (int place = 0; place < pixelsPerWord; place += 8)
            end = BitPlaces<int, BitOrder::FromTop>::append(uint8_t(changes >> (56 - place)), pixel + place + offset,
                                                            end);
        if (end - edges >= edgesAtOnce) takeEdges();
    }
    if (previous) *end++ = lastColumn + 1 + offset;
    if (end != edges) takeEdges();
}

} // namespace

void Ip_AllRuns2(const uint8_t* row, int firstColumn, int lastColumn, int offset, RowRuns& runs) {
    hostara::inFastestForm([&] { appendRuns(row, firstColumn, lastColumn, offset, 0, runs); });
}

void appendBlankRuns(const uint8_t* row, int firstColumn, int lastColumn, int offset, RowRuns& runs) {
    hostara::inFastestForm([&] { appendRuns(row, firstColumn, lastColumn, offset, ~uint64_t(0), runs); });
}
