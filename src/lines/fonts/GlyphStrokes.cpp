#include "lines/fonts/GlyphStrokes.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <utility>

namespace {

constexpr size_t mostStrokes = 98, mostRunsInRow = 99;
constexpr int largestStep = 3; // columns that an end moves from row to row

bool overlap(const GlyphRun& a, const GlyphRun& b) { return a.first <= b.last && b.first <= a.last; }

// A run of the row that was read last.
struct OpenRun {
    GlyphRun run;
    int stroke;
};

class Tracer {
public:
    std::vector<GlyphStroke> strokes;

    explicit Tracer(int height) : height(height) {
        constexpr size_t usual = 8;
        strokes.reserve(usual);
        above.reserve(usual);
        next.reserve(usual);
    }

    // False: too many.
    bool addRow(std::span<const GlyphRun> row) {
        if (row.size() > mostRunsInRow) return false;
        if (!above.empty() && above.front().run.row + 1 != row.front().row) above.clear();
        next.clear();
        for (const GlyphRun& run : row) next.push_back({run, strokeFor(run, row)});
        above.swap(next);
        return strokes.size() <= mostStrokes;
    }

private:
    int height;
    std::vector<OpenRun> above, next;
    std::vector<const OpenRun*> touching; // the run at hand

    int strokeFor(const GlyphRun& run, std::span<const GlyphRun> row) {
        touching.clear();
        for (const OpenRun& open : above)
            if (overlap(open.run, run)) touching.push_back(&open);
        if (touching.size() == 1 && continues(*touching[0], run, row)) {
            strokes[size_t(touching[0]->stroke)].runs.push_back(run);
            return touching[0]->stroke;
        }
        const int number = int(strokes.size());
        GlyphStroke& stroke = strokes.emplace_back();
        stroke.runs.reserve(size_t(height));
        stroke.runs.push_back(run);
        for (const OpenRun* open : touching) {
            note(stroke.above, open->stroke);
            note(strokes[size_t(open->stroke)].below, number);
        }
        return number;
    }

    static bool continues(const OpenRun& open, const GlyphRun& run, std::span<const GlyphRun> row) {
        return std::ranges::count_if(row, [&](const GlyphRun& other) { return overlap(open.run, other); }) == 1 &&
               std::abs(open.run.first - run.first) <= largestStep && std::abs(open.run.last - run.last) <= largestStep;
    }

    static void note(Touching& touching, int stroke) {
        if (touching.count++ == 0) touching.first = stroke;
        touching.last = stroke;
    }
};

} // namespace

std::vector<GlyphStroke> Font_TraceStrokes(const GlyphRuns& glyph) {
    Tracer tracer(glyph.height);
    const std::span<const GlyphRun> runs = glyph.runs;
    for (size_t first = 0, end; first < runs.size(); first = end) {
        for (end = first; end < runs.size() && runs[end].row == runs[first].row;) ++end;
        if (!tracer.addRow(runs.subspan(first, end - first))) return {};
    }
    return std::move(tracer.strokes);
}

EdgeLine Font_LineFit(std::span<const int> values) {
    const int64_t count = int64_t(values.size()), spread = count * (count * count - 1) / 12;
    int64_t sum = 0, moment = 0; // the moment is twice its size: places are half rows from the middle
    for (int64_t i = 0; i < count; ++i) {
        sum += values[size_t(i)];
        moment += (2 * i - (count - 1)) * values[size_t(i)];
    }
    EdgeLine line{noSlope, int(sum * 1024 / count), 0};
    if (spread == 0) return line;
    line.slope = int(moment * 512 / spread);
    int64_t deviations = 0;
    for (int64_t i = 0; i < count; ++i)
        deviations += std::abs(values[size_t(i)] * 1024 - line.mean - (2 * i - (count - 1)) * line.slope / 2);
    line.deviation = int(deviations / count);
    return line;
}
