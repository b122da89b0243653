#include "lines/fonts/GlyphRuns.h"

#include "imaging/bitmap/ByteRaster.h"
#include "imaging/rects/BoxSize.h"
#include "text/SChunk.h"
#include "text/SpanWalk.h"

#include <algorithm>
#include <bit>
#include <span>
#include <utility>

namespace {

class RunCollector {
public:
    RunCollector(const Box& box, int halvings) : box(box), halvings(halvings) {
        glyph.height = ((Box_Height(box) - 1) >> halvings) + 1;
        glyph.runs.reserve(3 * size_t(glyph.height));
    }

    void add(int row, int first, int last) {
        row -= box.top;
        if (row < 0 || row > box.bottom - box.top || row & ((1 << halvings) - 1)) return;
        first = std::max(first, box.left) - box.left;
        last = std::min(last, box.right) - box.left;
        if (first <= last) glyph.runs.push_back({row >> halvings, first >> halvings, last >> halvings});
    }

    GlyphRuns glyph;

private:
    const Box& box;
    int halvings;
};

const ScanFragment* tallestPiece(const SChunk& chunk) {
    const ScanFragment* tallest = nullptr;
    for (const Comb* comb = chunk.combs; comb; comb = comb->next)
        if (!tallest || Box_Height(comb->item->box) > Box_Height(tallest->box)) tallest = comb->item;
    return tallest;
}

void addRaster(const ByteRaster& raster, const Box& box, RunCollector& collector) {
    for (int y = 0; y < raster.height; ++y) {
        const uint8_t* row = raster.row(y);
        for (int x = 0; x < raster.width; ++x) {
            if (!row[x]) continue;
            const int first = x;
            while (x + 1 < raster.width && row[x + 1]) ++x;
            collector.add(box.top + y, box.left + first, box.left + x);
        }
    }
}

} // namespace

int halvingsFor(int tallestLetter) {
    constexpr int mostRows = 100;
    return std::bit_width(unsigned(std::max(tallestLetter - 1, 0) / mostRows));
}

GlyphRuns Font_RunProfile(const SChunk& chunk, int halvings) {
    RunCollector collector(chunk.box, halvings);
    if (const ScanFragment* piece = tallestPiece(chunk))
        forEachSpan(*piece, [&](const SpanCell& span) { collector.add(span.row, span.first, span.last); });
    else if (chunk.raster)
        addRaster(*chunk.raster, chunk.box, collector);
    return std::move(collector.glyph);
}

std::optional<int> Font_RunDrift(const GlyphRuns& glyph) {
    constexpr size_t endRuns = 3;
    const std::span<const GlyphRun> runs = glyph.runs;
    if (runs.empty() || runs.front().row == runs.back().row) return {};
    const auto twiceCentre = [](std::span<const GlyphRun> some) {
        return std::ranges::min(some, {}, &GlyphRun::first).first + std::ranges::max(some, {}, &GlyphRun::last).last;
    };
    const size_t count = std::min(endRuns, runs.size());
    const int shift = twiceCentre(runs.last(count)) - twiceCentre(runs.first(count));
    return shift * 1024 / (2 * (runs.back().row - runs.front().row));
}
