#include "classify/ChunkProfiles.h"

#include "classify/SChunk.h"
#include "classify/SpanWalk.h"
#include "imaging/BoxSize.h"

#include <algorithm>

namespace {

void widen(InkExtent& extent, int first, int last) {
    extent.min = std::min(extent.min, first);
    extent.max = std::max(extent.max, last);
}

// Calls use(row, first column, last column) for the part of each run that lies in the chunk's box.
template<class Use> void forEachSpanInBox(const SChunk& chunk, Use use) {
    const Box& box = chunk.box;
    for (const Comb* comb = chunk.combs; comb; comb = comb->next)
        forEachSpan(*comb->item, [&](const SpanCell& span) {
            const int first = std::max(span.first, box.left), last = std::min(span.last, box.right);
            if (span.row >= box.top && span.row <= box.bottom && first <= last) use(span.row, first, last);
        });
}

}

std::vector<InkExtent> Blob_ColumnExtremes(const SChunk& chunk) {
    std::vector<InkExtent> extents(Box_Width(chunk.box));
    forEachSpanInBox(chunk, [&](int row, int first, int last) {
        for (int column = first; column <= last; ++column) widen(extents[column - chunk.box.left], row, row);
    });
    return extents;
}

std::vector<InkExtent> Blob_RowExtremes(const SChunk& chunk) {
    std::vector<InkExtent> extents(Box_Height(chunk.box));
    forEachSpanInBox(chunk, [&](int row, int first, int last) { widen(extents[row - chunk.box.top], first, last); });
    return extents;
}
