#include "classify/templates/MatchQuery.h"

#include "classify/templates/RasterNormaliser.h"
#include "engine/PageGeometry.h"
#include "imaging/bitmap/RasterShaping.h"
#include "text/ChunkRaster.h"
#include "text/SChunk.h"

#include <algorithm>

namespace {

int evenHeight(int height) {
    const PageGeometry& page = Eng_Page();
    if (page.xDpi <= 0 || page.yDpi <= 0) return height;
    return (height * page.xDpi + page.yDpi / 2) / page.yDpi;
}

// False: no character is that wide or that high.
bool measure(const ByteRaster& raster, MatchQuery& query) {
    query.width = raster.width;
    query.height = evenHeight(raster.height);
    if (query.height < 1 || query.height > 16 * query.width || query.width > 18 * query.height) return false;
    query.aspect = std::min(query.width * 128 / query.height, 255);
    return true;
}

// Blank pixels between two of ink become ink: light print tears thin strokes. False: there are none.
bool closeGaps(const ByteRaster& raster, ByteRaster& closed) {
    closed = raster;
    bool hasGaps = false;
    for (int y = 0; y < raster.height; ++y) {
        const uint8_t* row = raster.row(y);
        for (int x = 0; x < raster.width; ++x) {
            if (row[x]) continue;
            const bool across = x > 0 && x + 1 < raster.width && row[x - 1] && row[x + 1];
            const bool down = y > 0 && y + 1 < raster.height && row[x - raster.width] && row[x + raster.width];
            if (!across && !down) continue;
            closed.row(y)[x] = 1;
            hasGaps = true;
        }
    }
    return hasGaps;
}

}

std::optional<MatchQuery> Tm_BuildQuery(SChunk& chunk, bool straighten, GapClosing gapClosing) {
    constexpr int narrowAspect = 49;
    ByteRaster scratch;
    const ByteRaster* raster = &rasterOf(chunk, scratch);

    MatchQuery query{};
    query.hasPieces = chunk.pieces > 1 || (chunk.combs && chunk.combs->next);
    if (!measure(*raster, query)) return std::nullopt;
    ByteRaster changed;
    if (gapClosing == GapClosing::On) {
        if (!closeGaps(*raster, changed)) return std::nullopt;
        raster = &changed;
    }
    if (straighten && query.aspect < narrowAspect) {
        if (raster != &changed) changed = *raster;
        Blob_NormaliseRaster(changed);
        raster = &changed;
        if (!measure(*raster, query)) return std::nullopt;
    }

    ByteRaster scaled = blankRaster(patternSide, patternSide);
    if (!Rn_Scale(*raster, scaled)) return std::nullopt;
    query.pattern = patternOf(scaled);
    return query;
}
