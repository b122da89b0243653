/*
 * Finds table rows among lines that were taken for text, in three ways. joinTableBeside stretches
 * an existing set of the block over a short line next to it, by moving the set's first or last
 * line. Fa_TryTabLayout cuts a single line of numbers at its gaps and keeps the result if a
 * relation matches it. searchTable builds the sets of a gap region afresh, starting at the
 * paragraph's line. The last two hand back a new set and leave it to the caller to place it.
 */
#include "format/tables/RowsNearTables.h"

#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "format/tables/RelationTables.h"
#include "format/tables/SpanAlignment.h"
#include "format/tables/TabSetColumns.h"
#include "format/tables/TabSetLines.h"
#include "format/tables/TabSetSearch.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <cstdlib>

namespace {

// The middles may differ by less than a quarter of the block's width: with a width of 400, the
// line's middle has to lie less than 100 from 200.
bool Fa_LineCentredInBlock(const BlockEntry& entry) {
    if (entry.references->description->type != ParagraphType::Centred) return false;
    const PageLine& line = *entry.line;
    const int width = line.block->text.right - line.block->text.left;
    return std::abs(width / 2 - (line.left + line.right) / 2) * 4 < width;
}

// Leaves out gaps at the first and last character, so each gap has text on both sides and n gaps
// part n + 1 cells.
std::vector<const WhiteMarkup*> gapsInside(const PageLine& line) {
    std::vector<const WhiteMarkup*> gaps;
    for (const WhiteMarkup* gap = line.attachedItems; gap; gap = gap->nextAttached)
        if (gap->charIndex > line.firstChar && gap->charIndex < line.lastChar) gaps.push_back(gap);
    return gaps;
}

// 0 unless most cells are numbers
size_t Fa_CountTabGaps(const PageLine& line) {
    const std::vector<const WhiteMarkup*> gaps = gapsInside(line);
    const auto beforeNumber = [](const WhiteMarkup* gap) { return gap->gapFlags & GapFlag::NumberAfter; };
    // The first cell has no gap before it that could carry the flag, so the line's own flag counts
    // for it.
    const size_t numbers =
        size_t(std::ranges::count_if(gaps, beforeNumber)) + bool(line.formatFlags & FormatFlag::NumberFirst);
    // Three gaps make four cells: two numbers give 4 > 4 and fail, three give 6 > 4 and pass.
    return numbers * 2 > gaps.size() + 1 ? gaps.size() : 0;
}

TabSet setOfLine(PageLine& line) {
    TabSet set{.firstLine = &line, .lastLine = &line};
    set.left = Fa_ColumnLeftBound(line, line.index);
    set.right = Fa_ColumnRightBound(line, line.index);
    return set;
}

// The two must be neighbours as well as close; the limit is measured in line heights of the lower
// line's font.
bool standsUnder(const PageLine* upper, const PageLine* lower, int lineHeights = 2) {
    return upper && lower && Fa_NextLine(upper) == lower &&
           lower->baseline - upper->baseline <= lineHeights * Fa_Font(lower->formatFont).lineHeight;
}

// The sum of a column may have an empty line above it. It is as long as the last number, unlike most page numbers.
bool isSumUnder(const TabSet& set, PageLine& line) {
    constexpr int farthest = 3;
    // One column that fits is enough.
    return standsUnder(set.lastLine, &line, farthest) && std::ranges::any_of(set.entries, [&](const TabEntry& column) {
               SpanCursor last{}, sum{};
               Fa_LineSpanCursor(column, *set.lastLine, last);
               Fa_LineSpanCursor(column, line, sum);
               if (isEmpty(last) || isEmpty(sum) || sum.left > last.left + quarters(2, line)) return false;
               const DecimalPlace above = Fa_DecimalPosition(last), below = Fa_DecimalPosition(sum);
               return above.isNumeric && below.isNumeric &&
                      std::abs(above.position - below.position) < quarters(4, line);
           });
}

// The lowest row may have an entry in the first column alone. The text below the table stands further away.
bool isLowestEntry(const PageLine& line, const TabSet& set) {
    // Reads the second entry, so the caller must first make sure that the set has two.
    return standsUnder(set.lastLine, &line) && set.firstLine != set.lastLine && Fa_EvenLineSpacing(*set.lastLine) &&
           line.right < set.entries[1].left && (!Fa_NextLine(&line) || !Fa_EvenLineSpacing(line));
}

// A line of a few words right above or below a table
bool joinAsCell(PageLine& line) {
    const TabSetArray* array = line.block->tabSets;
    if (!array) return false;
    for (TabSet* set : array->sets) {
        const bool isAbove = standsUnder(&line, set->firstLine),
                   isBelow = standsUnder(set->lastLine, &line) || isSumUnder(*set, line);
        if (!isAbove && !isBelow) continue;
        if (set->entries.size() < 2 || line.left >= set->right) continue;
        // A line above the set cannot be its lowest entry, so it has to begin right of the first
        // column.
        if (line.left <= set->entries[0].right && !isLowestEntry(line, *set)) continue;
        (isAbove ? set->firstLine : set->lastLine) = &line;
        // The entries keep their edges; just the set as a whole grows.
        set->right = std::max(set->right, line.right);
        line.formatFlags |= FormatFlag::NotText;
        return true;
    }
    return false;
}

} // namespace

std::optional<TabSet> Fa_TryTabLayout(PageLine& line) {
    const size_t count = Fa_CountTabGaps(line);
    // One gap fewer than entries, so a count equal to the limit would already make one column too
    // many.
    if (count == 0 || count >= mostTabColumns) return std::nullopt;
    TabSet set = setOfLine(line);
    set.entries = {{.left = set.left, .right = set.right}};
    // Each gap ends the last entry and opens the next up to the set's right. Bounds 0 to 100 with
    // a gap from 40 to 50 give 0 to 40 and 50 to 100. Flags and leader go to the entry after the
    // gap.
    for (const WhiteMarkup* gap : gapsInside(line)) {
        set.entries.back().right = gap->gapLeft;
        set.entries.push_back({.left = gap->gapRight,
                               .right = set.right,
                               .gapFlags = gap->gapFlags,
                               .leader = {gap->leader[0], gap->leader[1]}});
    }
    for (TabEntry& entry : set.entries) Fa_ChooseAlignment(entry, line, line.index);
    return Fa_MatchRelation(set) ? std::optional(set) : std::nullopt;
}

bool joinTableBeside(const BlockEntry& entry) {
    PageLine& line = *entry.line;
    constexpr int fewWords = 4;
    const bool mayBeEntry = entry.references->line == &line && !(line.formatFlags & FormatFlag::Labelled) &&
                            Fa_CountWordsOverlapping(line, line.left, line.right) < fewWords &&
                            !Fa_LineCentredInBlock(entry);
    return mayBeEntry && joinAsCell(line);
}

std::optional<TabSet> searchTable(const BlockEntry& entry, int& linesToSearch) {
    // Zero still allows a search, and the last region may take the count below it.
    if (linesToSearch < 0) return std::nullopt;
    GapRegion region{.firstLine = entry.line};
    if (!Fa_FindGapRegion(*entry.line, region, LineSpacing::Even) || region.firstLine != entry.line)
        return std::nullopt;
    linesToSearch -= region.lastLine->index - entry.line->index + 1;
    TabSetArray found{};
    Fa_BuildRegionTabSets(region, found);
    // A label with the text after it already looks like two columns, so a labelled paragraph needs
    // a third.
    const bool hasLabel = entry.references->description->slots[Measure::AfterLabel];
    if (found.sets.size() != 1 || found.sets[0]->firstLine != entry.line ||
        found.sets[0]->entries.size() < (hasLabel ? 3u : 2u))
        return std::nullopt;
    return *found.sets[0];
}
