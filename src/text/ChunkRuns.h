#pragma once

// Walking the ink of a chunk run by run.

#include "imaging/bitmap/ByteRaster.h"
#include "text/SChunk.h"
#include "text/SpanWalk.h"

#include <algorithm>

// Calls use(row, first column, last column) for the runs inside the chunk's box, in page positions. A chunk that was
// cut out of touching letters has its ink in its raster, any other in its pieces.
template<class Use> void forEachInkRun(const SChunk& chunk, Use use) {
    const Box& box = chunk.box;
    if (const ByteRaster* raster = chunk.raster) {
        for (int y = 0; y < raster->height; ++y) {
            const uint8_t *row = raster->row(y), *end = row + raster->width;
            const auto isInk = [](uint8_t pixel) { return pixel != 0; };
            for (const uint8_t* first = std::find_if(row, end, isInk); first != end;) {
                const uint8_t* after = std::find(first, end, uint8_t(0));
                use(box.top + y, box.left + int(first - row), box.left + int(after - row) - 1);
                first = std::find_if(after, end, isInk);
            }
        }
        return;
    }
    for (const Comb* comb = chunk.combs; comb; comb = comb->next)
        forEachSpan(*comb->item, [&](const SpanCell& span) {
            const int first = std::max(span.first, box.left), last = std::min(span.last, box.right);
            if (span.row >= box.top && span.row <= box.bottom && first <= last) use(span.row, first, last);
        });
}
