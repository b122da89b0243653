#include "classify/templates/MatchQuery.h"

#include "classify/templates/EightWords.h"
#include "classify/templates/PaddedInk.h"
#include "classify/templates/RasterNormaliser.h"
#include "engine/PageGeometry.h"
#include "imaging/bitmap/RasterShaping.h"
#include "imaging/rects/BoxSize.h"
#include "text/ChunkRaster.h"
#include "text/ChunkRuns.h"
#include "text/SChunk.h"

#include <algorithm>

namespace {

int evenHeight(int height) {
    const PageGeometry& page = Eng_Page();
    if (page.xDpi <= 0 || page.yDpi <= 0) return height;
    return (height * page.xDpi + page.yDpi / 2) / page.yDpi;
}

// False: no character is that wide or that high.
bool measure(int width, int height, MatchQuery& query) {
    constexpr int widestDash = 50; // for its height: long dashes of thin print
    query.width = width;
    query.height = evenHeight(height);
    if (query.height < 1 || query.height > 16 * query.width || query.width > widestDash * query.height) return false;
    query.aspect = std::min(query.width * 128 / query.height, 255);
    return true;
}

// Blank pixels between two of ink become ink: light print tears thin strokes. False: there are none.
bool closeGaps(const ByteRaster& raster, ByteRaster& closed) {
    const PaddedInk ink(raster);
    std::vector<uint8_t> row(size_t(ink.rowLength));
    SixteenCells gaps{};
    closed = blankRaster(raster.width, raster.height);
    for (int y = 0; y < ink.height; ++y) {
        for (int x = 0; x < ink.width; x += PaddedInk::cellsAtOnce) {
            const uint8_t* cells = ink.row(y) + x;
            const SixteenCells across = PaddedInk::at(cells - 1) & PaddedInk::at(cells + 1);
            const SixteenCells down = PaddedInk::at(cells - ink.rowLength) & PaddedInk::at(cells + ink.rowLength);
            const SixteenCells now = PaddedInk::at(cells), filled = now | across | down;
            PaddedInk::put(&row[size_t(x)], filled);
            gaps |= filled ^ now;
        }
        std::copy_n(row.begin(), ink.width, closed.row(y));
    }
    return hasAny(gaps);
}

// As the ink is, which needs no raster.
std::optional<ShapePattern> patternOfPieces(SChunk& chunk) {
    const Box box = chunk.box;
    PatternOfRuns runs(Box_Width(box), Box_Height(box));
    forEachInkRun(chunk,
                  [&](int row, int first, int last) { runs.add(row - box.top, first - box.left, last - box.left); });
    chunk.ink = runs.ink();
    return runs.pattern();
}

}

std::optional<MatchQuery> Tm_BuildQuery(SChunk& chunk, bool straighten, GapClosing gapClosing) {
    constexpr int narrowAspect = 49;
    MatchQuery query{};
    query.hasPieces = chunk.pieces > 1 || (chunk.combs && chunk.combs->next);
    if (!chunk.raster && !straighten && gapClosing == GapClosing::Off) {
        const std::optional<ShapePattern> pattern = patternOfPieces(chunk);
        if (!pattern || !measure(Box_Width(chunk.box), Box_Height(chunk.box), query)) return std::nullopt;
        query.pattern = *pattern;
        return query;
    }

    ByteRaster scratch, changed;
    const ByteRaster* raster = &rasterOf(chunk, scratch);
    if (!measure(raster->width, raster->height, query)) return std::nullopt;
    if (gapClosing == GapClosing::On) {
        if (!closeGaps(*raster, changed)) return std::nullopt;
        raster = &changed;
    }
    if (straighten && query.aspect < narrowAspect) {
        if (raster != &changed) changed = *raster;
        Blob_NormaliseRaster(changed);
        raster = &changed;
        if (!measure(raster->width, raster->height, query)) return std::nullopt;
    }

    ByteRaster scaled = blankRaster(patternSide, patternSide);
    if (!Rn_Scale(*raster, scaled)) return std::nullopt;
    query.pattern = patternOf(scaled);
    return query;
}
