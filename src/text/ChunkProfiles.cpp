#include "text/ChunkProfiles.h"

#include "imaging/rects/BoxSize.h"
#include "text/ChunkRuns.h"

#include <algorithm>

namespace {

void widen(InkExtent& extent, int first, int last) {
    extent.min = std::min(extent.min, first);
    extent.max = std::max(extent.max, last);
}

}

std::vector<InkExtent> Blob_ColumnExtremes(const SChunk& chunk) {
    std::vector<InkExtent> extents(Box_Width(chunk.box));
    forEachInkRun(chunk, [&](int row, int first, int last) {
        for (int column = first; column <= last; ++column) widen(extents[column - chunk.box.left], row, row);
    });
    return extents;
}

std::vector<InkExtent> Blob_RowExtremes(const SChunk& chunk) {
    std::vector<InkExtent> extents(Box_Height(chunk.box));
    forEachInkRun(chunk, [&](int row, int first, int last) { widen(extents[row - chunk.box.top], first, last); });
    return extents;
}
