/*
 * Turns distances between lines into numbers of line ends. linePitch estimates a block's usual
 * spacing, which the caller then passes to lineEndsBetween; that in turn asks standsApart whether
 * a paragraph is followed by white.
 */
#include "output/PageUnits.h"

#include "format/LineWalkers.h"
#include "output/PagePrinting.h"
#include "output/WordPlaces.h"
#include "pagetext/FontTable.h"

#include <algorithm>

namespace {

int fromBelow(std::vector<int>& values, int part) {
    if (values.empty()) return 0;
    // Picks the value at (size - 1) / part in ascending order: of 9 values, part 4 takes index 2,
    // the third smallest. The caller's vector is reordered.
    const auto place = values.begin() + ptrdiff_t(values.size() - 1) / part;
    std::ranges::nth_element(values, place);
    return *place;
}

}

int lowerMedian(std::vector<int>& values) { return fromBelow(values, 2); }

int linePitch(const TextBlockRecord& block) {
    std::vector<int> distances, heights;
    for (const PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        heights.push_back(Fa_Font(line->formatFont).lineHeight);
        const PageLine* next = Fa_NextLine(line);
        // Lines side by side do not overlap across, so their distance says nothing about the
        // pitch.
        const bool isBelow = next && next->left < line->right && line->left < next->right;
        if (isBelow) distances.push_back(next->baseline - line->baseline);
    }
    const int height = std::max(lowerMedian(heights), 1);
    const int pitch = fromBelow(distances, 4); // more of them may lie between paragraphs and in tables
    return distances.size() < 2 || pitch < height / 2 ? height : pitch;
}

int lineEnds(int distance, int lineHeight) {
    // Rounds to the nearest number of lines: at height 40, a distance of 50 gives 70 / 40, so 1.
    const int count = (distance + lineHeight / 2) / lineHeight;
    if (count == 0) return 1;
    return count < 0 || count > mostLineEnds ? mostLineEnds : count; // a line above this one is far away too
}

bool standsApart(const PageLine& line, const PageLine& above, int pitch) {
    const double distance = baselineOfWords(line) - baselineOfWords(above);
    const int height = std::min(Fa_Font(above.formatFont).lineHeight, Fa_Font(line.formatFont).lineHeight);
    // White begins above 1.2 times the pitch, which counts as at least 0.9 of the smaller line
    // height.
    return distance <= 0 || 5 * distance > 6 * pointsOf(std::max(pitch, 9 * height / 10));
}

int lineEndsBetween(const PageLine& line, const PageLine& next, int pitch) {
    // The added eighth favours the larger count: at pitch 40, a distance of 56 becomes 61 and
    // gives 2 instead of 1.
    const int ends = lineEnds(next.baseline - line.baseline + pitch / 8, pitch);
    const bool isOfParagraph = line.block->paragraphs && !(line.formatFlags & FormatFlag::NotText);
    if (ends == mostLineEnds || !isOfParagraph) return ends;
    return line.formatFlags & FormatFlag::EndsParagraph && standsApart(next, line, pitch) ? 2 : 1;
}

int Ps_LineFeedCount(const PageLine& line) {
    const PageLine* next = Fa_NextLine(&line);
    return next ? lineEnds(next->baseline - line.baseline, Fa_Font(line.formatFont).lineHeight) : 0;
}
