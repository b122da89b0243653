/*
 * Measures how far the white in a set of lines stands between its columns rather than elsewhere.
 * Fa_TabSetWhiteScore adds up weighted areas of the white over each boundary between neighbouring
 * entries and relates them to the white of all lines. Fa_CountBoundaryWhite only counts places and
 * weighs nothing.
 */
#include "format/CharacterWidths.h"
#include "format/tables/TabSetColumns.h"
#include "format/tables/TabSetLines.h"
#include "format/tables/TabSetVerification.h"

#include <algorithm>

namespace {

int widthOf(const WhiteMarkup& gap) { return gap.gapRight - gap.gapLeft; }

// White counts the more the further left it stands, as it parts the more text.
int64_t areaOf(const WhiteMarkup& gap, const TabSet& set) { return int64_t(widthOf(gap)) * (set.right - gap.gapLeft); }
// The indent counts like a gap that begins at the left edge of the set; a line that starts further
// left has none.
int64_t areaBefore(const PageLine& line, const TabSet& set) {
    return int64_t(set.right - set.left) * std::max(line.left - set.left, 0);
}

int64_t allWhite(const TabSet& set) {
    int64_t white = 0;
    forLinesOf(set, [&](const PageLine& line) {
        white += areaBefore(line, set);
        for (const WhiteMarkup* gap = line.markup.first; gap; gap = gap->next) white += areaOf(*gap, set);
    });
    return white;
}

bool partsNumbers(const WhiteMarkup& gap) {
    return gap.gapFlags & (GapFlag::NumberBefore | GapFlag::TokenBefore) &&
           gap.gapFlags & (GapFlag::NumberAfter | GapFlag::TokenAfter);
}

struct Boundary {
    int left, right;
};

// The gap must cover the whole boundary; one that overlaps it in part does not count. Null when
// there is none.
const WhiteMarkup* gapOver(Boundary boundary, const PageLine& line) {
    const WhiteMarkup* gap = line.attachedItems;
    while (gap && (gap->gapLeft > boundary.left || gap->gapRight < boundary.right)) gap = gap->nextAttached;
    return gap;
}

struct BoundaryWhite {
    int64_t area;
    int lines;
};

BoundaryWhite whiteOf(Boundary boundary, const TabSet& set) {
    constexpr int leastWidth = 4, wide = 12; // quarters of a character
    BoundaryWhite white{};
    forLinesOf(set, [&](const PageLine& line) {
        const int font = line.formatFont;
        // The width is judged in the font of the line, so one boundary may count in some lines and
        // not in others.
        if (Fa_ScaleToUnit(boundary.right - boundary.left, font) < leastWidth) return;
        if (const WhiteMarkup* gap = gapOver(boundary, line)) {
            // White between numbers in evenly spaced lines counts four times here but once in
            // allWhite, so the score can pass 100.
            white.area += areaOf(*gap, set) * (partsNumbers(*gap) && Fa_EvenLineSpacing(line) ? 4 : 1);
            // A narrower gap still adds its area, but the line is counted only from three
            // characters on.
            white.lines += Fa_ScaleToUnit(widthOf(*gap), font) >= wide;
        } else if (boundary.left > set.left && line.left >= boundary.right) {
            // A line that starts behind the boundary has no gap there; its indent stands in for
            // one.
            white.area += areaBefore(line, set);
            white.lines++;
        }
    });
    return white;
}

bool separates(Boundary boundary, const TabSet& set) {
    const GapColumn column{.firstLine = set.firstLine,
                           .lastLine = set.lastLine,
                           .left = boundary.left,
                           .right = boundary.right,
                           .spanLeft = boundary.left,
                           .spanRight = boundary.right,
                           .tabFirstLine = set.firstLine,
                           .tabLastLine = set.lastLine};
    return Fa_ColumnGapVerdict({&column, 1}, 0, *set.firstLine, set.lastLine->index) == ColumnVerdict::Separates;
}

} // namespace

TabSetWhite Fa_TabSetWhiteScore(const TabSet& set) {
    const int64_t all = allWhite(set);
    // Keeps the division below from a zero divisor when the lines have no white.
    if (all <= 0) return {};
    int64_t parting = 0;
    int mostLines = 0;
    bool isSeparated = false;
    for (size_t i = 0; i + 1 < set.entries.size(); i++) {
        const Boundary boundary{set.entries[i].right, set.entries[i + 1].left};
        // Columns that touch or overlap leave no boundary to measure.
        if (boundary.right <= boundary.left) continue;
        const BoundaryWhite white = whiteOf(boundary, set);
        parting += white.area;
        mostLines = std::max(mostLines, white.lines);
        isSeparated = isSeparated || separates(boundary, set);
    }
    // The score is halved unless at least one boundary is judged to separate: 300 of 1000 gives
    // 30, or 15 without such a boundary.
    return {parting * 100 / all / (isSeparated ? 1 : 2), mostLines};
}

int Fa_CountBoundaryWhite(const TabSet& set) {
    int count = 0;
    const std::vector<TabEntry>& entries = set.entries;
    forLinesOf(set, [&](const PageLine& line) {
        // A line that ends before the last column, or starts behind the first, has white there
        // without any gap. The entries must not be empty.
        count += line.right < entries.back().left;
        count += line.left > entries.front().right;
        for (const WhiteMarkup* gap = line.attachedItems; gap; gap = gap->nextAttached) {
            const auto next =
                std::ranges::find_if(entries, [&](const TabEntry& entry) { return entry.left > gap->gapLeft; });
            if (next == entries.end()) break;
            // Counts a gap that reaches beyond the end of the column before it. With columns 0..40
            // and 60..100, a gap 38..62 has the second as next and counts, as 62 > 40.
            count += next != entries.begin() && gap->gapRight > next[-1].right;
        }
    });
    return count;
}
