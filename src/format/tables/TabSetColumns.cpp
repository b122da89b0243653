/*
 * Turns the white columns of a gap region into the text columns of a set. Fa_BuildTabEntries
 * copies the region's columns that meet the set's lines, narrows each to the white those lines
 * share, merges overlapping ones, drops the weak, cuts the set's width at the rest and has each
 * piece aligned. The later steps compare spanLeft and spanRight, which measureWhite sets, so it
 * has to come first. Losers are marked as dropped and erased after a pass. The set must already
 * have its lines and its left and right bounds.
 */
#include "format/tables/TabSetColumns.h"

#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/tables/GapMarks.h"
#include "format/tables/SpanAlignment.h"

#include <algorithm>
#include <cstdlib>

namespace {

using Columns = std::vector<GapColumn>;

constexpr int leastWhite = 3; // in quarters of a character

int inQuarters(int distance, const PageLine& line) { return Fa_ScaleToUnit(distance, line.formatFont); }
int widthOf(const GapColumn& column) { return column.spanRight - column.spanLeft; }
// Columns that merely touch do not overlap.
bool overlap(const GapColumn& a, const GapColumn& b) { return a.spanRight > b.spanLeft && a.spanLeft < b.spanRight; }

template<class Visit> void forLines(PageLine& first, int lastIndex, Visit visit) {
    for (PageLine* line = &first; line && line->index <= lastIndex; line = Fa_NextLine(line)) visit(*line);
}

// Narrows the column to the white that the lines have in common, and counts its runs. False: there is none.
bool measureWhite(GapColumn& column, PageLine& first, int lastIndex) {
    const LineExtent block = lineExtent(*first.block);
    // Starts with the block's whole width and cuts it down line by line: marked gaps from 200 to
    // 260 and from 220 to 280 leave 220 to 260.
    int left = block.left, right = block.right, run = 0, markedGaps = 0;
    column.runLength = 0;
    const auto endRun = [&] {
        column.runLength = std::max(column.runLength, run);
        run = 0;
    };
    forLines(first, lastIndex, [&](const PageLine& line) {
        const auto isWide = [&](int from, int to) { return inQuarters(to - from, line) >= leastWhite; };
        // The line begins right of the column's left edge, so the white before it may serve as the
        // column's. Where too little white would remain, the line changes nothing.
        if (column.left < line.left) {
            if (isWide(left, std::min(line.left, column.right))) right = std::min(right, line.left);
        } else if (column.right > line.right) {
            if (isWide(std::max(column.left, line.right), right)) left = std::max(left, line.right);
        } else if (const WhiteMarkup* gap = Fa_GapAtColumn(column, line).gap) {
            const int gapLeft = std::max(gap->gapLeft, left), gapRight = std::min(gap->gapRight, right);
            // A gap that shares too little with the white found so far is passed over instead of
            // spoiling the column.
            if (!isWide(gapLeft, gapRight)) return;
            // A plain blank breaks the run and must not narrow the column, since it may be there
            // by chance.
            if (!gap->gapFlags) return endRun();
            run++;
            markedGaps++;
            left = gapLeft;
            right = gapRight;
        } else {
            endRun();
        }
    });
    column.spanLeft = left;
    column.spanRight = right;
    // White beside the lines does not make a column by itself; at least one marked gap must speak
    // for it.
    return markedGaps > 0 && left <= right;
}

Columns columnsBetween(const GapRegion& region, const TabSet& set) {
    PageLine& first = *set.firstLine;
    const int lastIndex = set.lastLine->index;
    const int left = Fa_ColumnLeftBound(first, lastIndex), right = Fa_ColumnRightBound(first, lastIndex);
    Columns columns;
    // A copy, so that measuring for this set leaves the region's own columns as they were.
    for (GapColumn column : region.closedColumns) {
        if (column.lastLine->index < first.index || column.firstLine->index > lastIndex) continue;
        if (column.right < left || column.left > right || !measureWhite(column, first, lastIndex)) continue;
        column.tabFirstLine = column.firstLine->index < first.index ? &first : column.firstLine;
        column.tabLastLine = column.lastLine->index > lastIndex ? set.lastLine : column.lastLine;
        columns.push_back(column);
    }
    return columns;
}

void eraseDropped(Columns& columns) {
    std::erase_if(columns, [](const GapColumn& column) { return column.isDropped; });
}

// The visitor may mark one of the two as dropped.
template<class Visit> void forPairs(Columns& columns, Visit visit) {
    // Dropped columns stay in place until both loops are through, because the visitor holds
    // references into the vector.
    for (size_t a = 0; a < columns.size(); a++)
        for (size_t b = a + 1; b < columns.size() && !columns[a].isDropped; b++)
            if (!columns[b].isDropped) visit(columns[a], columns[b]);
    eraseDropped(columns);
}

// Two pieces of the same white are one column.
void joinPieces(GapColumn& a, GapColumn& b) {
    // Both must cover the same lines, and the second must begin at most one unit after the first
    // ends: 100 to 120 and 121 to 140 become 100 to 140.
    if (b.spanLeft > a.spanRight + 1 || a.tabFirstLine != b.tabFirstLine || a.tabLastLine != b.tabLastLine) return;
    if (a.spanRight >= b.spanRight || a.spanLeft >= b.spanLeft) return;
    a.spanRight = b.spanRight;
    b.isDropped = true;
}

// The narrower one takes what both have in common, and stands for both.
void narrowToCommonWhite(GapColumn& a, GapColumn& b) {
    if (!overlap(a, b)) return;
    // This line just supplies the font by which distances are scaled.
    const PageLine& line = a.tabFirstLine->index > b.tabLastLine->index ? *b.tabLastLine : *b.tabFirstLine;
    const int left = std::max(a.spanLeft, b.spanLeft), right = std::min(a.spanRight, b.spanRight);
    const int common = inQuarters(right - left, line);
    const auto differ = [&](int one, int other) { return inQuarters(std::abs(one - other), line) > leastWhite; };
    const bool areApart = differ(a.spanRight, b.spanRight) && differ(a.spanLeft, b.spanLeft);
    // Less than three quarters of a character in common is no shared column. Below eight, the two
    // are also kept apart if both their edges differ by more than three.
    if (common < leastWhite || (common < 8 && areApart)) return;
    GapColumn &narrower = widthOf(a) < widthOf(b) ? a : b, &wider = &narrower == &a ? b : a;
    narrower.spanLeft = left;
    narrower.spanRight = right;
    // The wider column is still there after this step and goes in dropWider, so what it knows of
    // runs and lines has to be handed over now.
    narrower.runLength = std::max(narrower.runLength, wider.runLength);
    if (wider.tabFirstLine->index < narrower.tabFirstLine->index) narrower.tabFirstLine = wider.tabFirstLine;
    if (wider.tabLastLine->index > narrower.tabLastLine->index) narrower.tabLastLine = wider.tabLastLine;
}

void dropWider(GapColumn& a, GapColumn& b) {
    // Also settles the pairs that were refused a common white, so that no two of the columns left
    // overlap.
    if (overlap(a, b)) (widthOf(a) > widthOf(b) ? a : b).isDropped = true;
}

void mergeColumns(Columns& columns) {
    // Each step goes over all pairs before the next begins: pieces have to be whole before widths
    // are compared, and narrowed before the wider ones go.
    for (const auto step : {joinPieces, narrowToCommonWhite, dropWider}) forPairs(columns, step);
}

// False means that the column lies in the white before or after the line's text.
bool crossesText(const GapColumn& column, const PageLine& line) {
    return column.spanLeft < line.right && column.spanRight > line.left;
}

struct Proof {
    bool ofFirst, ofSecond;
};

// Where two columns are not the same gap: whether a marked one, or white beside the line, speaks for each.
Proof proofOf(PageLine& first, const GapColumn& a, const GapColumn& b, int lastIndex) {
    Proof proof{};
    for (PageLine* line = &first; line && line->index <= lastIndex && !(proof.ofFirst && proof.ofSecond);
         line = Fa_NextLine(line)) {
        const WhiteMarkup *gapA = Fa_GapAtColumn(a, *line).gap, *gapB = Fa_GapAtColumn(b, *line).gap;
        // Both columns in the same gap, or neither in one: the line does not tell them apart.
        if (gapA == gapB) continue;
        proof.ofFirst |= !crossesText(a, *line) || (gapA && gapA->gapFlags);
        proof.ofSecond |= !crossesText(b, *line) || (gapB && gapB->gapFlags);
    }
    return proof;
}

// Of columns that no line tells apart, or only in favour of one, one goes.
void settleConflicts(Columns& columns, PageLine& first, int lastIndex) {
    for (GapColumn& a : columns) {
        for (GapColumn& b : columns) {
            if (a.isDropped) break;
            if (&a == &b || b.isDropped) continue;
            const Proof proof = proofOf(first, a, b, lastIndex);
            // Each has a line that speaks for it, so both stay.
            if (proof.ofFirst && proof.ofSecond) continue;
            if (proof.ofFirst != proof.ofSecond) {
                (proof.ofFirst ? b : a).isDropped = true;
                break;
            }
            // Nothing speaks for just one of them, so the column with more plain blanks goes; with
            // equal counts it is the left one.
            const int plainA = Fa_CountUnflaggedGapLines(first, a, lastIndex),
                      plainB = Fa_CountUnflaggedGapLines(first, b, lastIndex);
            const bool dropsFirst = plainA > plainB || (plainA == plainB && a.spanLeft < b.spanLeft);
            (dropsFirst ? a : b).isDropped = true;
        }
    }
    eraseDropped(columns);
}

void dropWeakColumns(Columns& columns, PageLine& first, int lastIndex) {
    // Erases at once, so that the verdict on the next column sees just the neighbours that are
    // left. The index stays put after an erasure, as the next column has moved into its place.
    for (size_t i = 0; i < columns.size();) {
        const bool isWeak = inQuarters(widthOf(columns[i]), *columns[i].tabFirstLine) < leastWhite ||
                            Fa_ColumnGapVerdict(columns, i, first, lastIndex) == ColumnVerdict::Drop;
        if (isWeak)
            columns.erase(columns.begin() + ptrdiff_t(i));
        else
            i++;
    }
    settleConflicts(columns, first, lastIndex);
    const auto isWhole = [&](const GapColumn& column) {
        return column.tabFirstLine->index <= first.index && column.tabLastLine->index >= lastIndex;
    };
    // Unless some column runs through all lines of the set, none is kept, and makeEntries leaves
    // the text undivided.
    if (std::ranges::none_of(columns, isWhole)) columns.clear();
}

void makeEntries(const Columns& columns, TabSet& set) {
    const PageLine& line = *set.firstLine;
    const auto widthOfEntry = [&](const TabEntry& entry) { return inQuarters(entry.right - entry.left, line); };
    // One entry is open at any time: a column ends it at its left edge and opens the next at its
    // right edge. A set from 0 to 500 with white at 100 to 120 and 300 to 330 gives 0 to 100, 120
    // to 300 and 330 to 500. This needs the columns from left to right.
    set.entries.assign(1, {.left = set.left});
    for (const GapColumn& column : columns) {
        if (set.entries.size() == mostTabColumns) break;
        if (column.right <= set.left || column.left >= set.right) continue;
        TabEntry& entry = set.entries.back();
        entry.right = column.spanLeft;
        if (entry.left > column.spanLeft) continue;
        // A sliver of text beside narrow white is no column of its own. The entry stays open, and
        // the next column or the set's right edge replaces its right bound.
        if (widthOfEntry(entry) < 5 && inQuarters(column.right - column.left, line) < 7) continue;
        TabEntry next{.left = column.spanRight, .gapFlags = column.gapFlags};
        std::ranges::copy(column.leader, next.leader);
        set.entries.push_back(next);
    }
    set.entries.back().right = set.right;
    // Column white that reaches the set's right edge leaves a last entry with no room for text.
    if (widthOfEntry(set.entries.back()) < 1) set.entries.pop_back();
}

} // namespace

void Fa_BuildTabEntries(GapRegion& region, TabSet& set) {
    PageLine& first = *set.firstLine;
    const int lastIndex = set.lastLine->index;
    Columns columns = columnsBetween(region, set);
    mergeColumns(columns);
    dropWeakColumns(columns, first, lastIndex);
    makeEntries(columns, set);
    // Comes last, because the alignment depends on the final edges of the entry.
    for (TabEntry& entry : set.entries) Fa_ChooseAlignment(entry, first, lastIndex);
}

int Fa_CountUnflaggedGapLines(PageLine& first, const GapColumn& column, int lastIndex) {
    int count = 0;
    forLines(first, lastIndex, [&](const PageLine& line) {
        // White beside the line's text is no blank inside it and does not count.
        if (!crossesText(column, line)) return;
        const WhiteMarkup* gap = line.markup.first;
        while (gap && gap->gapRight < column.spanRight) gap = gap->next;
        // The gap found is the first that reaches the column's right edge; it counts if it covers
        // the column's whole width and is unmarked.
        count += gap && gap->gapLeft <= column.spanLeft && !gap->gapFlags;
    });
    return count;
}

int Fa_ColumnLeftBound(const PageLine& first, int lastIndex) {
    // Starts from the far edge of the first line, so that the first line looked at already lowers
    // it.
    int left = first.right;
    for (const PageLine* line = &first; line && line->index <= lastIndex; line = Fa_NextLine(line)) {
        const WhiteMarkup* gap = line->markup.first;
        // A gap at the line's first character belongs to its start, so the text begins where that
        // gap ends.
        left = std::min(left, gap && gap->charIndex == line->firstChar ? gap->gapRight : line->left);
    }
    return left;
}

int Fa_ColumnRightBound(const PageLine& first, int lastIndex) {
    int right = first.left;
    for (const PageLine* line = &first; line && line->index <= lastIndex; line = Fa_NextLine(line)) {
        const WhiteMarkup* gap = line->markup.last;
        // The mirror image: behind the last character, the text ends where the gap begins.
        right = std::max(right, gap && gap->charIndex > line->lastChar ? gap->gapLeft : line->right);
    }
    return right;
}
