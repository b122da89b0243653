#include "text/ChunkRaster.h"

#include "engine/Memory.h"
#include "imaging/bitmap/RasterShaping.h"
#include "imaging/rects/BoxSize.h"
#include "text/SChunk.h"
#include "text/SpanWalk.h"

#include <algorithm>

namespace {

RecordPool<ByteRaster> rasters;

constexpr int lastLabel = 255;

ByteRaster rasterFor(const Box& box) { return blankRaster(Box_Width(box), Box_Height(box)); }

}

int Blob_RegisterPools() {
    rasters.create("raster", Lifetime::Page | Lifetime::Recognition, 40);
    return 0;
}

bool Blob_NewRaster(ByteRaster*& place, int width, int height) {
    if (place) return false;
    place = rasters.take();
    *place = blankRaster(width, height);
    return true;
}

void Blob_FreeRaster(ByteRaster*& place) {
    rasters.give(place);
    place = nullptr;
}

void Blob_RenderSChunk(SChunk& chunk, ByteRaster& raster) {
    raster = rasterFor(chunk.box);
    chunk.ink = 0;
    int label = 0;
    for (const Comb* comb = chunk.combs; comb; comb = comb->next) {
        label = std::min(label + 1, lastLabel);
        chunk.ink += Blob_PaintSpanChain(*comb->item, chunk.box, uint8_t(label), raster);
    }
}

int Blob_PaintSpanChain(const ScanFragment& fragment, const Box& box, uint8_t label, ByteRaster& raster) {
    int painted = 0;
    forEachSpan(fragment, [&](const SpanCell& span) {
        const int row = span.row - box.top;
        const int first = std::max(span.first - box.left, 0), last = std::min(span.last - box.left, raster.width - 1);
        if (row < 0 || row >= raster.height || first > last) return;
        std::fill(raster.row(row) + first, raster.row(row) + last + 1, label);
        painted += last - first + 1;
    });
    return painted;
}

void Blob_RenderItems(const Box& box, const ScanFragment* fragment, ByteRaster& raster) {
    raster = rasterFor(box);
    for (int label = 1; fragment && label <= lastLabel; fragment = fragment->next, ++label)
        Blob_PaintSpanChain(*fragment, box, uint8_t(label), raster);
}

void Blob_RenderItems(const Box& box, std::span<ScanFragment* const> fragments, ByteRaster& raster) {
    raster = rasterFor(box);
    for (size_t i = 0; i < std::min<size_t>(fragments.size(), lastLabel); ++i)
        if (!(fragments[i]->flags & FragFlag::Stray)) Blob_PaintSpanChain(*fragments[i], box, uint8_t(i + 1), raster);
}

const ByteRaster& rasterOf(SChunk& chunk, ByteRaster& scratch) {
    if (chunk.raster) return *chunk.raster;
    Blob_RenderSChunk(chunk, scratch);
    return scratch;
}
