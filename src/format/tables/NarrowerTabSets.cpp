/*
 * Widens sets with fewer columns to the layout of a wider set of the same table. For each ordered
 * pair, Fa_TabSetFitsInto maps the narrow set's columns to places in the wide one, and
 * Fa_AbsorbColumns rebuilds the narrow set from that map. Sets change in place, so one that was
 * widened can later serve as the wide one.
 */
#include "format/FuzzyAverages.h"
#include "format/LineWalkers.h"
#include "format/tables/BlockTabSets.h"
#include "format/tables/TabSetsAlike.h"

#include <algorithm>

namespace {

using Entries = std::vector<TabEntry>;

bool entriesMeet(const TabEntry& a, const TabEntry& b) { return a.right >= b.left && a.left <= b.right; }

// True if the entry overlaps two neighbouring columns. With columns 0 to 50 and 60 to 100, an
// entry 40 to 70 does, one 20 to 55 doesn't.
bool reachesIntoNextColumn(const TabEntry& entry, const Entries& columns) {
    for (size_t i = 0; i + 1 < columns.size(); i++)
        if (entry.left < columns[i].right && entry.right > columns[i + 1].left) return true;
    return false;
}

bool followEachOther(const TabSet& a, const TabSet& b) {
    return Fa_NextLine(a.lastLine) == b.firstLine || Fa_NextLine(b.lastLine) == a.firstLine;
}

bool mayHoldRowsOf(const TabSet& a, const TabSet& b) {
    const TpdRecord &wide = *a.description, &narrow = *b.description;
    constexpr int mostAdded = 7;
    // A wide set of 10 columns takes narrow ones of 3 to 9.
    if (wide.columnCount <= narrow.columnCount || wide.columnCount > narrow.columnCount + mostAdded) return false;
    if (!followEachOther(a, b) &&
        (wide.font != narrow.font || !AreItemsFontCompatible(wide.rowDistance, narrow.rowDistance)))
        return false;
    // The array of columns has a fixed size, so only the first columnCount elements may be looked
    // at.
    return std::ranges::all_of(a.description->columns.begin(), a.description->columns.begin() + wide.columnCount,
                               [](const TpdColumn* column) { return column->position != nullptr; }) &&
           std::ranges::none_of(b.entries,
                                [&](const TabEntry& entry) { return reachesIntoNextColumn(entry, a.entries); });
}

constexpr size_t noColumn = mostTabColumns;

// For each column of a the one of b that stands in it. Empty: b does not fit in. Where nothing stands between the two,
// a few rows that happen to be aligned in another way are no other table.
std::vector<size_t> Fa_TabSetFitsInto(const TabSet& a, const TabSet& b) {
    if (!mayHoldRowsOf(a, b)) return {};
    std::vector<size_t> places(a.entries.size(), noColumn);
    const bool mayDiffer = followEachOther(a, b);
    size_t next = 0;
    bool isAnyPlaced = false;
    for (size_t i = 0; i < b.entries.size(); i++) {
        const TpdColumn& column = columnOf(b, i);
        // A column without a position gets no place, and doesn't make the fit fail either.
        if (!column.position) continue;
        const auto holds = [&](size_t place) {
            const TpdColumn& wanted = columnOf(a, place);
            return entriesMeet(a.entries[place], b.entries[i]) && (mayDiffer || standAlike(wanted, column)) &&
                   std::ranges::equal(wanted.leader, column.leader);
        };
        // The search never goes back, which keeps the columns in order. If the two columns of b
        // stand in the first and third of four, places becomes 0, noColumn, 1, noColumn.
        next = std::max(next, i);
        while (next < places.size() && !holds(next)) next++;
        if (next >= places.size()) return {};
        places[next++] = i;
        isAnyPlaced = true;
    }
    return isAnyPlaced ? places : std::vector<size_t>{};
}

TpdColumn* emptyColumnLike(const TpdColumn& column) {
    TpdColumn* empty = Fa_NewTpdCol();
    // The position is not copied; Fa_AbsorbColumns enters one where the entry has an aligned
    // position.
    empty->type = column.type;
    empty->left = column.left;
    empty->right = column.right;
    std::ranges::copy(column.leader, empty->leader);
    return empty;
}

void Fa_AbsorbColumns(const TabSet& a, TabSet& b, const std::vector<size_t>& places) {
    // Both lists are built aside because the old ones of b are still read through places. Slots
    // behind the last column stay null.
    Entries entries;
    std::array<TpdColumn*, mostTabColumns> columns{};
    for (size_t i = 0; i < places.size(); i++) {
        const bool isEmpty = places[i] == noColumn;
        entries.push_back(isEmpty ? a.entries[i] : b.entries[places[i]]);
        columns[i] = isEmpty ? emptyColumnLike(columnOf(a, i)) : b.description->columns[places[i]];
    }
    b.entries = std::move(entries);
    b.description->columns = columns;
    b.description->columnCount = int(places.size());
    // Runs after the new columns are in the description, since each sample is entered by its new
    // index.
    for (size_t i = 0; i < places.size(); i++)
        if (places[i] == noColumn && alignedPosition(b.entries[i]) != unset)
            Fa_NewTabSample(alignedPosition(b.entries[i]), *b.description, int(i), b.entries[i].alignment);
}

} // namespace

void Fa_AbsorbTabSets(TabSetArray& array) {
    for (const TabSet* a : array.sets) {
        for (TabSet* b : array.sets) {
            if (a == b || b->description->isKept || !areRowsOfOneTable(*a, *b)) continue;
            if (const std::vector<size_t> places = Fa_TabSetFitsInto(*a, *b); !places.empty())
                Fa_AbsorbColumns(*a, *b, places);
        }
    }
}
