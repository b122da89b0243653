#pragma once

// Walking the ink of a chunk run by run.

#include "imaging/bitmap/ByteRaster.h"
#include "text/SChunk.h"
#include "text/SpanWalk.h"

#include <algorithm>
#include <utility>
#include <vector>

// Calls use(row, first column, last column) for the runs inside the chunk's box, in page positions. A chunk that was
// cut out of touching letters has its ink in its raster, any other in its pieces.
template<class Use> void forEachInkRun(const SChunk& chunk, Use use) {
    const Box& box = chunk.box;
    if (const ByteRaster* raster = chunk.raster) {
        std::vector<int> edges(size_t(raster->width) + 1);
        for (int y = 0; y < raster->height; ++y) {
            const uint8_t* row = raster->row(y);
            size_t count = 0;
            for (int x = 0, width = raster->width, wasInk = 0; x < width; ++x) {
                edges[count] = box.left + x;
                const int isInk = row[x] != 0;
                count += size_t(isInk ^ std::exchange(wasInk, isInk));
            }
            edges[count] = box.left + raster->width;
            for (size_t i = 0; i < count; i += 2) use(box.top + y, edges[i], edges[i + 1] - 1);
        }
        return;
    }
    for (const Comb* comb = chunk.combs; comb; comb = comb->next)
        forEachSpan(*comb->item, [&](const SpanCell& span) {
            const int first = std::max(span.first, box.left), last = std::min(span.last, box.right);
            if (span.row >= box.top && span.row <= box.bottom && first <= last) use(span.row, first, last);
        });
}
