#include "imaging/rects/BoxSize.h"
#include "lines/fonts/FontSteps.h"
#include "lines/fonts/FontStore.h"
#include "lines/fonts/StrokeEndWidths.h"
#include "lines/fonts/StyleCounts.h"
#include "lines/fonts/WordMeasures.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {

// Bits of a character's metric word: what its strokes tell.
namespace Tells {
enum {
    StemSlope = 0x1,
    Drift = 0x2, // top and bottom are centred on the letter
    LeftEdge = 0x4,
    RightEdge = 0x8,
    UpperEnds = 0x10,
    LowerEnds = 0x20,
    CurledEnds = 0x40, // of slanted print
    WidestEndOnly = 0x80
};
}

constexpr int pixel = 1024;

struct LetterHeights {
    int cap, x;
};

class GlyphAnalysis {
public:
    explicit GlyphAnalysis(LetterHeights heights) : heights(heights) {}

    Counts stems{}, edges{}, drifts{};
    EndWidths ends{};

    // No metrics: several letters in one piece of ink.
    void add(const GlyphRuns& glyph, std::optional<uint32_t> metrics) {
        constexpr uint32_t ofSeveralLetters = Tells::StemSlope | Tells::UpperEnds | Tells::LowerEnds;
        if (2 * glyph.height < heights.cap || 5 * glyph.height >= 6 * heights.cap || glyph.runs.empty()) return;
        const uint32_t tells = metrics.value_or(ofSeveralLetters);
        if (tells & (Tells::UpperEnds | Tells::LowerEnds)) {
            const std::vector<GlyphStroke> strokes = Font_TraceStrokes(glyph);
            if (strokes.empty()) return;
            if (metrics || !isBetweenHeights(glyph.height)) Font_StrokeHistograms(strokes, glyph.height, tells);
        }
        if (tells & (Tells::LeftEdge | Tells::RightEdge)) Font_EdgeSlant(glyph, tells);
        if (tells & Tells::Drift)
            if (const std::optional<int> drift = Font_RunDrift(glyph)) addSlope(drifts, *drift, 1);
    }

private:
    LetterHeights heights;

    // Neither small letters alone nor with a tall one among them.
    bool isBetweenHeights(int height) const {
        const int above = heights.cap - heights.x;
        return height > heights.x + above / 3 && (height - heights.x) * 128 < above * 109;
    }

    void Font_StrokeHistograms(std::span<const GlyphStroke>, int height, uint32_t tells);
    void countEnds(std::span<const EndWidth> widths, End, uint32_t tells);
    void Font_EdgeSlant(const GlyphRuns&, uint32_t tells);
};

struct StrokeShape {
    int slope, width; // in 1/1024 pixels
    bool isStraight;
};

// Nothing for a stroke that is bent or lies.
std::optional<StrokeShape> shapeOf(const GlyphStroke& stroke) {
    constexpr int bent = 2 * pixel + 1, wavy = pixel / 2 + 1, lying = pixel + 1;
    std::vector<int> edge(stroke.runs.size() - (stroke.runs.size() % 2 == 0));
    for (size_t i = 0; i < edge.size(); ++i) edge[i] = stroke.runs[i].first;
    const EdgeLine leftLine = Font_LineFit(edge);
    for (size_t i = 0; i < edge.size(); ++i) edge[i] = stroke.runs[i].last + 1;
    const EdgeLine rightLine = Font_LineFit(edge);
    const int deviation = std::max(leftLine.deviation, rightLine.deviation),
              slope = (leftLine.slope + rightLine.slope) / 2;
    if (deviation >= bent || std::abs(slope) >= lying) return {};
    return StrokeShape{slope, rightLine.mean - leftLine.mean, deviation < wavy};
}

bool isTallEnough(const GlyphStroke& stroke, int letterHeight) {
    int left = stroke.runs.front().first, right = stroke.runs.front().last;
    for (const GlyphRun& run : stroke.runs) {
        left = std::min(left, run.first);
        right = std::max(right, run.last);
    }
    return 5 * stroke.rows() >= letterHeight && right - left + 1 <= 2 * stroke.rows();
}

void GlyphAnalysis::Font_StrokeHistograms(std::span<const GlyphStroke> strokes, int height, uint32_t tells) {
    EndMeasure ends(strokes, height);
    std::vector<EndWidth> upper, lower;
    int rows = 0, slopes = 0;
    for (size_t i = 0; i < strokes.size(); ++i) {
        if (!isTallEnough(strokes[i], height)) continue;
        const std::optional<StrokeShape> shape = shapeOf(strokes[i]);
        if (!shape) continue;
        if (shape->isStraight && tells & Tells::StemSlope) {
            rows += strokes[i].rows();
            slopes += strokes[i].rows() * shape->slope;
        }
        const int width = (shape->width + pixel / 2) / pixel;
        if (tells & Tells::LowerEnds)
            if (const auto end = ends.Font_SerifWidths(int(i), End::Lower, width)) lower.push_back(*end);
        if (tells & Tells::UpperEnds)
            if (const auto end = ends.Font_SerifWidths(int(i), End::Upper, width)) upper.push_back(*end);
    }
    countEnds(upper, End::Upper, tells);
    countEnds(lower, End::Lower, tells);
    if (rows) addSlope(stems, slopes / rows, rows);
}

void GlyphAnalysis::countEnds(std::span<const EndWidth> widths, End end, uint32_t tells) {
    const auto count = [&](Counts& counts, int EndWidth::*which) {
        const auto add = [&](int width) {
            if (width > 0) ++counts[size_t(std::min(width, int(counts.size()) - 1))];
        };
        if (widths.empty()) return;
        if (tells & Tells::WidestEndOnly)
            add(std::ranges::max(widths, {}, which).*which);
        else
            for (const EndWidth& width : widths) add(width.*which);
    };
    count(end == End::Upper ? ends.upper : ends.lower, &EndWidth::single);
    count(end == End::Upper ? ends.upperWithBranch : ends.lowerWithBranch, &EndWidth::withBranch);
    if (end == End::Lower && tells & Tells::CurledEnds) count(ends.lowerCurled, &EndWidth::single);
}

// Calls use(stretch) for every stretch of an outline without a jump.
template<class Use> void forEachStretch(std::span<const int> outline, Use use) {
    constexpr int jump = 3;
    for (size_t first = 0, end; first < outline.size(); first = end) {
        for (end = first + 1; end < outline.size() && std::abs(outline[end] - outline[end - 1]) < jump;) ++end;
        use(outline.subspan(first, end - first));
    }
}

void GlyphAnalysis::Font_EdgeSlant(const GlyphRuns& glyph, uint32_t tells) {
    const int margin = heights.x / 4;
    std::vector<int> left, right;
    left.reserve(size_t(glyph.height));
    right.reserve(size_t(glyph.height));
    int lastRow = -1;
    for (const GlyphRun& run : glyph.runs) {
        if (run.row < margin || run.row >= glyph.height - margin) continue;
        if (run.row != lastRow) left.push_back(run.first), right.push_back(run.last);
        right.back() = run.last;
        lastRow = run.row;
    }
    int64_t length = 0, weighted = 0;
    const auto addStretch = [&](std::span<const int> stretch) {
        constexpr int straight = 3 * pixel / 4 + 1;
        if (int(stretch.size()) <= margin) return;
        const size_t end = size_t(margin) / 4;
        stretch = stretch.subspan(end, stretch.size() - 2 * end);
        if (stretch.size() % 2 == 0) stretch = stretch.first(stretch.size() - 1);
        if (stretch.size() < 5) return;
        const EdgeLine line = Font_LineFit(stretch);
        if (line.deviation >= straight) return;
        length += int64_t(stretch.size());
        weighted += int64_t(stretch.size()) * line.slope;
    };
    if (tells & Tells::LeftEdge) forEachStretch(left, addStretch);
    if (tells & Tells::RightEdge) forEachStretch(right, addStretch);
    if (length) addSlope(edges, int(weighted / length), int(length));
}

FontVotes votesFor(int8_t verdict) {
    return verdict > 0 ? FontVotes{1, 0, 1} : verdict < 0 ? FontVotes{0, 1, 1} : FontVotes{};
}

void addWeight(const SChunk& chunk, FontRecord& measured) {
    addSample(measured.weight, int64_t(chunk.strokeWidth) * pixel);
}

void Font_StyleFromReading(const SChunk& chunk, FontRecord& measured) {
    const Guess& reading = *chunk.guesses;
    addVotes(measured.italic, votesFor(reading.codePair.slant));
    addVotes(measured.serif, votesFor(reading.codePair.serif));
    if (isMeasurable(reading.name[0])) addWeight(chunk, measured);
}

bool isStyleKnown(const Guess& reading) { return reading.codePair.serif && reading.codePair.slant; }

// A word of which no height is known only has what its readings say.
void measureReadings(const WordChunk& word, FontRecord& measured) {
    for (const SChunk& chunk : chunksOf(word)) {
        const Guess* reading = scoredReading(chunk, Readings::Scored);
        if (!reading || !isMeasurable(reading->name[0])) continue;
        if (isStyleKnown(*reading))
            Font_StyleFromReading(chunk, measured);
        else
            addWeight(chunk, measured);
    }
}

// The readings have a say beside the slopes: an upright s drifts, too, and worn stems lean. Most print is upright, so a
// bare majority of slanted ones says nothing.
Verdict slantOf(const GlyphAnalysis& glyphs, const FontVotes& readings) {
    const bool isBare = readings.yes > readings.no && readings.yes <= 2 * readings.no;
    int balance = isBare ? 0 : majority(readings);
    for (const Counts* slopes : {&glyphs.stems, &glyphs.edges, &glyphs.drifts}) {
        const Verdict verdict = Font_SlantFromHistogram(*slopes);
        balance += (verdict == Verdict::Yes) - (verdict == Verdict::No);
    }
    return balance > 0 ? Verdict::Yes : balance < 0 ? Verdict::No : Verdict::Undecided;
}

FontVotes votesOf(int letters, Verdict verdict) {
    return {verdict == Verdict::Yes ? letters : 0, verdict == Verdict::No ? letters : 0, letters};
}

LetterHeights heightsOf(const FontRecord& measured, int halvings) {
    LetterHeights heights{measured.capHeight.mean >> halvings, measured.xHeight.mean >> halvings};
    if (!heights.x) heights.x = 7 * heights.cap / 10;
    if (!heights.cap) heights.cap = 15 * heights.x / 10;
    return heights;
}

} // namespace

void Font_MeasureGlyphs(const WordChunk& word, const WordCensus& census, FontRecord& measured) {
    constexpr int fewestRows = 10, widestStroke = 35 * pixel;
    const int halvings = halvingsFor(census.tallestChunk);
    const LetterHeights heights = heightsOf(measured, halvings);
    if (!heights.cap) return measureReadings(word, measured);

    GlyphAnalysis glyphs(heights);
    FontVotes slantedReadings{};
    int known = 0, analysed = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        const Guess* reading = usableReading(chunk, Readings::Scored);
        if (!reading) continue;
        if (isStyleKnown(*reading) || (!chunk.combs && !chunk.raster)) {
            Font_StyleFromReading(chunk, measured);
            ++known;
            continue;
        }
        addWeight(chunk, measured);
        std::optional<uint32_t> metrics;
        if (Lex_IsSingleChar(reading)) {
            addVotes(slantedReadings, votesFor(reading->codePair.slant));
            metrics = Lang_CharMetricWord(reading->name[0]);
            if (!*metrics) continue;
        }
        if (Box_Height(chunk.box) < fewestRows) continue;
        glyphs.add(Font_RunProfile(chunk, halvings), metrics);
        ++analysed;
    }
    if (!analysed) return;

    const int letters = census.cleanChunks - known;
    const Verdict isSlanted = slantOf(glyphs, slantedReadings);
    addVotes(measured.italic, votesOf(letters, isSlanted));
    const int strokeWidth = measured.weight.mean >> halvings;
    addVotes(measured.serif, votesOf(letters, strokeWidth > widestStroke
                                                  ? Verdict::Undecided
                                                  : Font_ClassFromHistograms(glyphs.ends, strokeWidth, isSlanted)));
}
