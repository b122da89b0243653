/*
 * Follows white columns down through the lines of a block and gathers those that hang together in
 * a region. A tracker holds the columns open at the current line; at the next one each narrows to
 * the white it shares there, splits or ends, and new ones open where no open column is. Marked
 * gaps and the white at a line's ends open columns, while plain gaps merely carry them on, so the
 * gaps must be marked beforehand. After the way down, the closed columns are extended upward and
 * sorted, and the region's ends are set from them.
 */
#include "format/tables/GapColumns.h"

#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "format/tables/GapMarks.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace {

using Columns = std::vector<GapColumn>;

// In quarters of a character
constexpr int leastBesideLine = 5, leastInGap = 5, leastAtRuling = 2;

// Lines above and below a region that it is compared with: more would take time by the square of a block's lines.
constexpr int farthest = 60;

// A line keeps in its scratch mark which columns run on through the white beside it: those behind labels or others,
// never both.
enum ServedColumns { LabelsAtLeft = 0x1, OthersAtLeft = 0x2, LabelsAtRight = 0x4, OthersAtRight = 0x8 };

int firstIndexOf(const GapColumn& column) { return column.firstLine->index; }
int lastIndexOf(const GapColumn& column) { return column.lastLine->index; }

bool isBehindLabel(const GapColumn& column) { return column.gapFlags & GapFlag::AfterLabel; }

// The first column to go on beside a line decides for that side: if one behind a label took it,
// others end there, and the other way round.
bool serves(PageLine& line, bool isLabel, int labels, int others) {
    if (line.scratchMark & (isLabel ? others : labels)) return false;
    line.scratchMark |= isLabel ? labels : others;
    return true;
}

bool isWideEnough(const GapColumn& column, const PageLine& line, int least) {
    return Fa_ScaleToUnit(column.right - column.left, line.formatFont) >= least;
}

void continueAtLeft(GapColumn column, PageLine& line, Columns& into) {
    if (column.isEdge || column.left >= line.left) return;
    const bool reachesIntoLine = line.left < column.right;
    column.right = std::min(column.right, line.left);
    // A line that stands clear of the column leaves its white as it is; one that cuts into it has
    // to leave five quarters of a character.
    if (reachesIntoLine && !isWideEnough(column, line, leastBesideLine)) return;
    if (serves(line, isBehindLabel(column), LabelsAtLeft, OthersAtLeft)) into.push_back(column);
}

// "iv" and nothing else
bool isLoneNumeral(const PageLine& line) {
    return !line.markup.first && Fa_TokenClass(charsOf(line)) == Token::Enumerator && Fa_IsRomanNumeral(charsOf(line));
}

void continueAtRight(GapColumn column, PageLine& line, Columns& into) {
    if (column.isEdge || column.right <= line.right) return;
    if (isBehindLabel(column) && !isLoneNumeral(line)) return;
    const bool reachesIntoLine = line.right > column.left;
    column.left = std::max(column.left, line.right);
    if (reachesIntoLine && !isWideEnough(column, line, leastBesideLine)) return;
    if (serves(line, isBehindLabel(column), LabelsAtRight, OthersAtRight)) into.push_back(column);
}

bool mayTake(const GapColumn& column, const WhiteMarkup& gap) {
    if (bool(gap.gapFlags & GapFlag::AfterLabel) != isBehindLabel(column)) return false;
    // White beside a line opens at every short line, so it takes a marked gap to make a column of
    // it.
    if (column.isEdge && !gap.gapFlags) return false;
    const int font = gap.line->formatFont, width = Fa_ScaleToUnit(gap.gapRight - gap.gapLeft, font);
    if (!mayPartColumns(width, gap.gapFlags, font)) return false;
    // A column without a leader accepts any gap and takes on its leader, if there is one; from
    // then on each further gap must have the same.
    return !column.leader[0] || std::ranges::equal(column.leader, gap.leader);
}

void continueInGaps(const GapColumn& column, const PageLine& line, Columns& into) {
    for (const WhiteMarkup* gap = line.markup.first; gap && gap->gapLeft <= column.right; gap = gap->next) {
        if (gap->gapRight < column.left || !mayTake(column, *gap)) continue;
        GapColumn narrowed = column;
        narrowed.left = std::max(column.left, gap->gapLeft);
        narrowed.right = std::min(column.right, gap->gapRight);
        // A gap turns the white beside a line into a real column. Edge white does not run on
        // beside other lines, so a column with isEdge set is one line long.
        narrowed.isEdge = false;
        narrowed.gapFlags |= gap->gapFlags;
        std::ranges::copy(gap->leader, narrowed.leader);
        if (isWideEnough(narrowed, line, gap->gapFlags & GapFlag::Ruled ? leastAtRuling : leastInGap))
            into.push_back(narrowed);
    }
}

// A column may go on in several places.
bool continueColumn(const GapColumn& column, PageLine& line, Columns& into) {
    // White from 100 to 900 that meets a line from 400 to 600 goes on twice, from 100 to 400 and
    // from 600 to 900. Gaps inside the line can add more.
    const size_t before = into.size();
    continueAtLeft(column, line, into);
    continueAtRight(column, line, into);
    continueInGaps(column, line, into);
    return into.size() > before;
}

int baselineStep(const PageLine& upper, const PageLine& lower) { return lower.baseline - upper.baseline; }

// Another run of lines starts here: the next line is nearer than the one above, and the distances go on that way.
bool startsCloserLines(const PageLine& line) {
    // There must be a line above and one below. With baselines at 0, 300, 500 and 800, closer
    // lines start at 300: the step of 200 is shorter than the 300 above it and the 300 behind it.
    const PageLine *above = Fa_PrevLine(&line), *below = Fa_NextLine(&line), *behind = Fa_NextLine(below);
    const int step = baselineStep(line, *below);
    if (step >= baselineStep(*above, line)) return false;
    return Fa_EvenLineSpacing(*below) || (behind && step < baselineStep(*below, *behind));
}

// Large print at another distance than that of the rows below it
bool isTitleAbove(const PageLine& above, const PageLine& line) {
    return 4 * Fa_Font(above.formatFont).pointSize > 5 * Fa_Font(line.formatFont).pointSize &&
           !Fa_EvenLineSpacing(line);
}

struct TrackerOptions {
    LineSpacing spacing;
    bool looksAhead;
    int lastIndex = std::numeric_limits<int>::max();
};

class ColumnTracker {
public:
    ColumnTracker(GapRegion& region, TrackerOptions options) : region_(region), options_(options) {}

    // Follows columns down from a line, until a line has none of them: that line is returned.
    PageLine* follow(PageLine& from);
    void extendUpward(int highestIndex);
    void arrange();

private:
    void close(const GapColumn& column) {
        if (!column.isEdge) region_.closedColumns.push_back(column);
    }
    bool moveTo(PageLine&);
    void openColumn(PageLine&, int left, int right, const WhiteMarkup*);
    void openColumnsOf(PageLine&);
    bool spacingAllows(PageLine&);
    bool betterRegionStartsAt(PageLine&, int leastSteps) const;

    GapRegion& region_;
    TrackerOptions options_;
    Columns open_;
    PageLine* first_ = nullptr;
    bool isBehindSecondLine_ = false;
};

// The first line cannot end the walk, as no column is open yet, so the line returned is below the
// one given. It is null at the end of the block. Columns that are open at the end are closed with
// the last line they reached.
PageLine* ColumnTracker::follow(PageLine& from) {
    first_ = nullptr;
    isBehindSecondLine_ = false;
    PageLine* line = &from;
    for (; line && line->index <= options_.lastIndex; line = Fa_NextLine(line)) {
        const WhiteMarkup* gap = line->markup.first;
        // A line that starts with its own label keeps label columns out of the white at its left:
        // they have to go on in its gap.
        line->scratchMark = gap && gap->gapFlags & GapFlag::AfterLabel ? OthersAtLeft : 0;
        if (!open_.empty() && (!spacingAllows(*line) || !moveTo(*line))) break;
        // Comes after the move, so that columns carried on take precedence over new ones in the
        // same white.
        openColumnsOf(*line);
        if (!first_ && !open_.empty()) first_ = line;
    }
    for (const GapColumn& column : open_) close(column);
    open_.clear();
    return line;
}

bool ColumnTracker::moveTo(PageLine& line) {
    Columns continued;
    for (const GapColumn& column : open_) {
        GapColumn longer = column;
        longer.lastLine = &line;
        if (!continueColumn(longer, line, continued)) close(column);
    }
    open_ = std::move(continued);
    return !open_.empty();
}

void ColumnTracker::openColumn(PageLine& line, int left, int right, const WhiteMarkup* gap) {
    // Columns may touch: white from 100 to 200 and from 200 to 300 can both be open, as the
    // comparisons are strict.
    const auto overlaps = [=](const GapColumn& other) { return other.left < right && left < other.right; };
    if (std::ranges::any_of(open_, overlaps)) return;
    open_.push_back({.firstLine = &line,
                     .lastLine = &line,
                     .left = left,
                     .right = right,
                     .isEdge = !gap,
                     .gapFlags = gap ? gap->gapFlags : 0});
}

void ColumnTracker::openColumnsOf(PageLine& line) {
    const LineExtent block = lineExtent(*line.block);
    if (block.left < line.left) openColumn(line, block.left, line.left, nullptr);
    for (const WhiteMarkup* gap = line.attachedItems; gap; gap = gap->nextAttached)
        if (gap->charIndex > line.firstChar && gap->charIndex <= line.lastChar)
            openColumn(line, gap->gapLeft, gap->gapRight, gap);
    if (line.right < block.right) openColumn(line, line.right, block.right, nullptr);
}

bool ColumnTracker::spacingAllows(PageLine& line) {
    if (options_.spacing == LineSpacing::Any) return true;
    const bool isSecondLine = !std::exchange(isBehindSecondLine_, true);
    const PageLine* above = Fa_PrevLine(&line);
    // An uneven line can be the last of a region but not lie inside it, since the line after it
    // fails here. The first check is exempt: there the distance above belongs to a line outside
    // the columns.
    if (!isSecondLine && !Fa_EvenLineSpacing(*above)) return false;
    if (!Fa_NextLine(&line) || Fa_EvenLineSpacing(line)) return true;
    if (startsCloserLines(line)) return false;
    if (!options_.looksAhead) return true;
    return !betterRegionStartsAt(line, isSecondLine ? 1 : std::max(2, above->index - first_->index));
}

// Of at least as many steps from line to line, with more columns from its top to its bottom.
bool ColumnTracker::betterRegionStartsAt(PageLine& line, int leastSteps) const {
    // The trial ends 60 lines on and cannot have more steps than that. It does not look ahead
    // itself, which keeps trials from nesting.
    if (leastSteps > farthest) return false;
    GapRegion other{};
    ColumnTracker tracker(other, {LineSpacing::Even, false, line.index + farthest});
    tracker.follow(line);
    if (other.closedColumns.empty()) return false;
    tracker.extendUpward(line.index);
    tracker.arrange();
    if (other.firstLine != &line || other.lastLine->index - line.index < leastSteps) return false;
    const auto countSpanning = [](const Columns& columns, const PageLine* first, const PageLine* last) {
        return std::ranges::count_if(
            columns, [=](const GapColumn& column) { return column.firstLine == first && column.lastLine == last; });
    };
    // The open columns still end at the line above, because the move to this line comes after the
    // spacing test.
    return countSpanning(other.closedColumns, other.firstLine, other.lastLine) >
           countSpanning(open_, first_, Fa_PrevLine(&line));
}

// Columns that start below others of the region, or below lines without marked gaps, may go on above.
void ColumnTracker::extendUpward(int highestIndex) {
    // Needs at least one closed column. The one that starts lowest is at the back, and each joins
    // the walk at its own first line. With starts at 3 and 5, the second joins at 5, tries 4 and
    // 3, and from there both try 2.
    Columns waiting = std::exchange(region_.closedColumns, {}), reaching;
    std::ranges::stable_sort(waiting, {}, firstIndexOf);
    const int topIndex = waiting.front().firstLine->index;
    PageLine* line = std::ranges::max(waiting, {}, lastIndexOf).lastLine;
    while (line) {
        while (!waiting.empty() && waiting.back().firstLine == line) {
            reaching.push_back(waiting.back());
            waiting.pop_back();
        }
        PageLine* above = Fa_PrevLine(line);
        if (!above || above->index < highestIndex) break;
        // Below the topmost start the walk goes on even with nothing to extend, since columns
        // higher up still wait to join.
        if (line->index <= topIndex && (reaching.empty() || isTitleAbove(*above, *line))) break;
        Columns continued;
        for (const GapColumn& column : reaching) {
            GapColumn longer = column;
            longer.firstLine = above;
            if (!continueColumn(longer, *above, continued)) close(column);
        }
        reaching = std::move(continued);
        line = above;
    }
    for (const GapColumn& column : reaching) close(column);
}

void ColumnTracker::arrange() {
    Columns& columns = region_.closedColumns;
    std::ranges::stable_sort(columns, {}, &GapColumn::left);
    region_.firstLine = std::ranges::min(columns, {}, firstIndexOf).firstLine;
    region_.lastLine = std::ranges::max(columns, {}, lastIndexOf).lastLine;
}

} // namespace

bool Fa_FindGapRegion(PageLine& highest, GapRegion& region, LineSpacing spacing, bool looksAhead) {
    region.closedColumns.clear();
    ColumnTracker tracker(region, {spacing, looksAhead});
    // Runs with nothing but edge white close no column and are passed over.
    for (PageLine* line = region.firstLine; line && region.closedColumns.empty();) line = tracker.follow(*line);
    if (region.closedColumns.empty()) return false;
    const int topIndex = std::ranges::min(region.closedColumns, {}, firstIndexOf).firstLine->index;
    // At most 60 lines above the topmost column: with that one at 100 and the highest line at 20,
    // the walk ends at 40.
    tracker.extendUpward(std::max(highest.index, topIndex - farthest));
    tracker.arrange();
    return true;
}
