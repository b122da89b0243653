/*
 * Rates how well a trial's lines stand in its columns and answers the questions the search asks
 * before it adds a line. Fa_ScoreTabSet walks the context lines and collects white, misplaced
 * distances and points in one ScoreSum, from which it works out the score at the end. Lines of the
 * context outside the set earn no points, but their white counts as uncovered. The columns must
 * have their alignment and score before that, and they are read as ordered from left to right.
 */
#include "format/CharacterWidths.h"
#include "format/LinePositions.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/tables/SpanAlignment.h"
#include "format/tables/TabSetSearch.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int pointsOfLine = 15;

bool isInside(const PageLine& line, const TabSet& set) {
    return set.firstLine->index <= line.index && line.index <= set.lastLine->index;
}

SpanCursor textIn(const TabEntry& entry, PageLine& line) {
    SpanCursor cursor;
    Fa_LineSpanCursor(entry, line, cursor);
    return cursor;
}

bool hasTextIn(const TabEntry& entry, PageLine& line) { return !isEmpty(textIn(entry, line)); }

// A centred line counts when it looks like a row of the table.
bool looksLikeRow(const PageLine& line, const TabSet& set) {
    // A centred line is more likely a heading, so it needs attached gaps and more than a quarter
    // of the set's width.
    return !Fa_IsCentredLine(line) || (line.attachedItems && (line.right - line.left) * 4 > set.right - set.left);
}

struct ScoreSum {
    int64_t white, uncovered; // tenths of a millimetre
    int points, coveredGaps;
    bool hasFirstRow;

    // A misplaced distance enters both sums, so it raises the uncovered share as white outside the
    // columns would.
    void addMisplaced(int distance) {
        white += distance;
        uncovered += distance;
    }
};

void addOuterEdges(ScoreSum& sum, PageLine& line, const TabSet& set) {
    const TabEntry &first = set.entries.front(), &last = set.entries.back();
    // Only the aligned side of an outer column should meet the set's edge. The ragged side is not
    // measured.
    if (first.alignment == TabAlignment::Left)
        if (const SpanCursor text = textIn(first, line); !isEmpty(text))
            sum.addMisplaced(std::max(text.left - set.left, 0));
    if (last.alignment == TabAlignment::Right)
        if (const SpanCursor text = textIn(last, line); !isEmpty(text))
            sum.addMisplaced(std::max(set.right - text.right, 0));
}

void addNumbers(ScoreSum& sum, PageLine& line, const TabSet& set) {
    for (const TabEntry& entry : set.entries) {
        if (entry.alignment != TabAlignment::Decimal) continue;
        const SpanCursor text = textIn(entry, line);
        if (isEmpty(text)) continue;
        const DecimalPlace place = Fa_DecimalPosition(text);
        // Text without a decimal place is measured by its right edge, as a whole number would be.
        const int position = place.isNumeric || place.isPositioned ? place.position : text.right;
        sum.addMisplaced(std::abs(position - entry.decimal));
        // More than two words in a column of numbers look like a sentence and cost as much as a
        // row earns.
        if (!place.isNumeric && isInside(line, set) && Fa_CountWordsOverlapping(line, text.left, text.right) > 2)
            sum.points -= pointsOfLine;
    }
}

void takeOffMissedStops(ScoreSum& sum, PageLine& line, const TabSet& set) {
    for (const TabEntry& entry : set.entries) {
        if (entry.alignment != TabAlignment::Right && entry.alignment != TabAlignment::Decimal) continue;
        const SpanCursor text = textIn(entry, line);
        // A negative result means that no tab stop follows the gap in front of the text.
        if (!isEmpty(text) && Fa_NextTabStop(text.startGap, line, &set) < 0) sum.points -= pointsOfLine;
    }
}

void addGaps(ScoreSum& sum, const PageLine& line, const TabSet& set) {
    constexpr uint32_t counted = GapFlag::TokenAfter | GapFlag::TokenBefore | GapFlag::Wide;
    for (const WhiteMarkup* gap = line.attachedItems; gap; gap = gap->nextAttached) {
        if (!(gap->gapFlags & counted)) continue;
        const int width = gap->gapRight - gap->gapLeft, covered = Fa_GapCoverage(*gap, set);
        sum.white += width;
        // Coverage is 0 for lines outside the set, so all their counted white lands in uncovered.
        sum.uncovered += width - covered;
        sum.coveredGaps += covered > 0;
    }
}

// Small shares and scores are chance.
int fromThree(int64_t value) { return value < 3 ? 0 : int(value); }

} // namespace

int Fa_ScoreTabSet(const TabSetTrial& trial, ScoreRule rule) {
    const TabSet& set = trial.set;
    const int count = int(set.entries.size());
    if (count < 2) return 0;
    ScoreSum sum{};
    for (PageLine* line = trial.contextFirst; line && line->index <= trial.contextLast->index;
         line = Fa_NextLine(line)) {
        if (isInside(*line, set)) {
            if (looksLikeRow(*line, set)) {
                // The first row with text in the first column earns nothing, as one row alone does
                // not show a table.
                const bool isFirstRow = !sum.hasFirstRow && hasTextIn(set.entries.front(), *line);
                sum.hasFirstRow |= isFirstRow;
                if (!isFirstRow) sum.points += pointsOfLine;
            }
            if (rule == ScoreRule::EveryTabStop) takeOffMissedStops(sum, *line, set);
        }
        addOuterEdges(sum, *line, set);
        addNumbers(sum, *line, set);
        addGaps(sum, *line, set);
    }
    // Without white between two columns there is nothing that holds them apart, however many
    // points the lines have.
    if (sum.coveredGaps == 0) return 0;
    int misalignment = 0;
    for (const TabEntry& entry : set.entries) misalignment += entry.score;
    const int64_t percentUncovered = (sum.uncovered * 100 + sum.white / 2) / std::max<int64_t>(sum.white, 1);
    // Four rows give 45 points. With 10 of 100 units uncovered and column scores of 6 over three
    // columns, the share is 10 and the mean 2, which is dropped as chance: 200 + 45 - 10 = 235.
    // Points below zero count as none.
    return 200 + std::max(sum.points, 0) - fromThree(percentUncovered) - fromThree((misalignment + count / 2) / count);
}

int Fa_GapCoverage(const WhiteMarkup& gap, const TabSet& set) {
    if (!isInside(*gap.line, set)) return 0;
    int width = gap.gapRight - gap.gapLeft;
    // Finds the first column that ends to the right of the gap; the gap should lie in front of it.
    auto behind = std::ranges::find_if(set.entries, [&](const TabEntry& entry) { return entry.right > gap.gapRight; });
    if (behind != set.entries.end()) {
        if (behind->left < gap.gapLeft) return 0; // white inside a column
        // Left-aligned text should start at the column's edge, so white beyond it is not covered.
        // A gap from 100 to 160 before such a column at 150 keeps 50; if a right-aligned column in
        // front ends at 105, it keeps 45.
        if (behind->alignment == TabAlignment::Left) width -= std::max(gap.gapRight - behind->left, 0);
    }
    while (behind != set.entries.begin()) {
        --behind;
        if (behind->left > gap.gapLeft) continue;
        if (behind->alignment == TabAlignment::Right) width -= std::max(behind->right - gap.gapLeft, 0);
        break;
    }
    return width;
}

bool Fa_LineJoinsNext(const TabSet& set) {
    PageLine &line = *set.firstLine, *above = Fa_PrevLine(&line);
    const PageLine* below = Fa_NextLine(&line);
    if (set.entries.empty() || !below) return false;
    if (!above) return true;
    const int toBelow = below->baseline - line.baseline, toAbove = line.baseline - above->baseline;
    // The line below may be further away than the one above by half a line's height.
    if (toBelow - toAbove <= Fa_FromQuarters(2, Fa_Font(line.formatFont).lineHeight)) return true;
    for (size_t i = 1; i < set.entries.size(); i++)
        if (hasTextIn(set.entries[i], line) && hasTextIn(set.entries[i], *above)) return true;
    const int character = Fa_QuartersToDistance(4, line.formatFont);
    // With wider spacing below, indents decide: the line must not be indented by more than a
    // character against the line above, if that has text in the first column, nor against the one
    // below.
    if (hasTextIn(set.entries.front(), *above) && line.left - above->left > character) return false;
    return line.left - below->left <= character;
}

bool Fa_LineFitsTabSet(const PageLine& line, const TabSet& set) {
    // The margin in front of the line is its first white, so a line that starts in a later column
    // can still fit.
    int whiteLeft = std::min(set.left, line.left), whiteRight = line.left;
    const WhiteMarkup* gap = line.markup.first;
    for (size_t i = 1; i < set.entries.size(); i++) {
        const int left = set.entries[i - 1].right, right = set.entries[i].left;
        // White that reaches past this boundary is kept for it, so one wide gap can serve several
        // boundaries. The gap never moves back, as the boundaries go from left to right.
        if (whiteRight < left) {
            while (gap && gap->gapRight < left) gap = gap->next;
            if (!gap && line.right > set.right) return false;
            whiteLeft = gap ? gap->gapLeft : line.right;
            // Behind the last gap, the white runs from the line's end to the edge of the set.
            whiteRight = gap ? gap->gapRight : set.right;
        }
        const int limit = std::max(Fa_QuartersToDistance(8, line.formatFont), (right - left) / 10);
        // One edge near its boundary is enough, since ragged text leaves the other one open. The
        // limit is two characters or a tenth of the white between the columns, whichever is more.
        if (std::abs(left - whiteLeft) > limit && std::abs(right - whiteRight) > limit) return false;
    }
    return true;
}
