/*
 * Turns each set found by the search into the tables that remain once running text is taken out. A
 * set is first cut into runs of rows; each run then loses its empty columns, has columns joined
 * that part mere words, and gets new bounds and alignments. Runs left with fewer than two columns
 * are dropped, and the rest replace the old list.
 */
#include "format/tables/SpanAlignment.h"
#include "format/tables/TabSetColumns.h"
#include "format/tables/TabSetLines.h"
#include "format/tables/TabSetSearch.h"

namespace {

// Lines of a paragraph may happen to have blanks where the table has its columns. Its last line may hold a few words.
std::vector<TabSet> withoutRunningText(const TabSet& found) {
    std::vector<TabSet> tables;
    bool isInTable = false, isBehindText = false;
    forLinesOf(found, [&](PageLine& line) {
        // A line with one filled column is text just while it follows text. After a row it stays
        // in the table, where it may be a row with empty cells.
        const bool isText =
            isRunningText(line, found) || (isBehindText && !isInTable && columnsWithText(line, found) == 1);
        if (!isText && !isInTable) {
            tables.push_back(found);
            tables.back().firstLine = &line;
        }
        if (!isText) tables.back().lastLine = &line;
        isInTable = !isText;
        isBehindText = isText;
    });
    return tables;
}

// Whether the words beside the boundary belong together, as day and month do
bool partsOnlyWords(const TabSet& set, size_t boundary) {
    const int left = set.entries[boundary].right, right = set.entries[boundary + 1].left;
    int blanks = 0, wideGaps = 0;
    forLinesOf(set, [&](const PageLine& line) {
        const WhiteMarkup* gap = Fa_FirstGapEndingAfter(line, left);
        if (gap && gap->gapLeft < right) (isBlank(*gap) ? blanks : wideGaps)++;
    });
    // Five blanks outweigh one wide gap, four do not. Without any gap at the boundary the columns
    // stay apart.
    return blanks > 4 * wideGaps;
}

void joinWords(TabSet& set) {
    // Going from the right, an erased column does not shift those still to be looked at, and a
    // joined one is tested again with its left neighbour.
    for (size_t i = set.entries.size() - 1; i > 0; i--) {
        if (!partsOnlyWords(set, i - 1)) continue;
        set.entries[i - 1].right = set.entries[i].right;
        set.entries.erase(set.entries.begin() + ptrdiff_t(i));
    }
}

void dropEmptyColumns(TabSet& set) {
    std::erase_if(set.entries, [&set](const TabEntry& column) {
        bool isEmpty = true;
        forLinesOf(set, [&](const PageLine& line) { isEmpty = isEmpty && !textIn(column, line).words; });
        return isEmpty;
    });
}

bool becomesTable(TabSet& set) {
    dropEmptyColumns(set);
    // joinWords subtracts one from the number of columns, so an empty set must not get there.
    if (set.entries.size() < 2) return false;
    joinWords(set);
    const int lastIndex = set.lastLine->index;
    set.left = Fa_ColumnLeftBound(*set.firstLine, lastIndex);
    set.right = Fa_ColumnRightBound(*set.firstLine, lastIndex);
    // The alignments came from the longer set and the narrower columns, so they are chosen again
    // after the joining.
    for (TabEntry& entry : set.entries) Fa_ChooseAlignment(entry, *set.firstLine, lastIndex);
    return set.entries.size() > 1;
}

} // namespace

void keepTables(TabSetArray& found) {
    TabSetArray tables{};
    for (const TabSet* set : found.sets)
        for (TabSet& table : withoutRunningText(*set))
            if (becomesTable(table)) Fa_StoreTabSet(table, tables);
    found.sets = std::move(tables.sets);
}
