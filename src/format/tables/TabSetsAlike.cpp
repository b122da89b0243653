#include "format/tables/TabSetsAlike.h"

#include "format/FuzzyAverages.h"
#include "format/tables/SpanAlignment.h"
#include "format/tables/TabSetLines.h"

#include <algorithm>

namespace {

using Entries = std::vector<TabEntry>;

const TpdColumn& columnOf(const TabSet& set, size_t index) { return *set.description->columns[index]; }

bool standAlike(const TpdColumn& a, const TpdColumn& b) {
    return a.type == b.type && AreItemsFontCompatible(a.position, b.position);
}

} // namespace

int alignedPosition(const TabEntry& entry) {
    switch (entry.alignment) {
    case TabAlignment::Right: return entry.right;
    case TabAlignment::Decimal: return entry.decimal;
    default: return entry.left;
    }
}

bool areRowsOfOneTable(const TabSet& a, const TabSet& b) {
    const bool isFirst = a.firstLine->index < b.firstLine->index;
    const TabSet &above = isFirst ? a : b, &below = isFirst ? b : a;
    const PageLine* next = Fa_NextLine(above.lastLine);
    return next == below.firstLine || (next && Fa_NextLine(next) == below.firstLine && !isRunningText(*next, above) &&
                                       !isRunningText(*next, below));
}

bool haveSameColumns(const TabSet& above, const TabSet& below) {
    return std::ranges::equal(above.entries, below.entries, [](const TabEntry& a, const TabEntry& b) {
        return a.left < b.right && b.left < a.right;
    });
}

bool continuesTable(const TabSet& above, const TabSet& below) {
    return Fa_NextLine(above.lastLine) == below.firstLine && haveSameColumns(above, below);
}

// --- a set between two others

namespace {

std::vector<size_t> Fa_CompareNeighbourSets(const TabSet& above, const TabSet& set, const TabSet& below) {
    const size_t count = set.entries.size();
    if (count < 3 || above.entries.size() != count || below.entries.size() != count) return {};
    std::vector<size_t> unlike;
    size_t agreeing = 0;
    for (size_t i = 0; i < count; i++) {
        const TpdColumn &column = columnOf(set, i), &before = columnOf(above, i), &after = columnOf(below, i);
        agreeing += size_t(standAlike(column, after)) + size_t(standAlike(column, before));
        if (standAlike(before, after) && before.type != column.type) unlike.push_back(i);
    }
    return agreeing < count ? std::vector<size_t>{} : unlike;
}

} // namespace

void Fa_HarmoniseMiddleSets(TabSetArray& array) {
    constexpr int mostLoss = 30;
    for (size_t i = 1; i + 1 < array.sets.size(); i++) {
        TabSet& set = *array.sets[i];
        const TabSet& above = *array.sets[i - 1];
        for (const size_t index : Fa_CompareNeighbourSets(above, set, *array.sets[i + 1])) {
            TabEntry trial = set.entries[index];
            Fa_ScoreAlignment(trial, *set.firstLine, above.entries[index].alignment, set.lastLine->index);
            if (trial.score >= set.entries[index].score + mostLoss || alignedPosition(trial) == unset) continue;
            TpdColumn& column = *set.description->columns[index];
            set.entries[index].alignment = column.type = trial.alignment;
            set.entries[index].decimal = trial.decimal;
            Fa_DropSlot(column.position, set.description->isKept);
            Fa_NewTabSample(alignedPosition(trial), *set.description, int(index), trial.alignment);
        }
    }
}

// --- a set with fewer columns

namespace {

bool entriesMeet(const TabEntry& a, const TabEntry& b) { return a.right >= b.left && a.left <= b.right; }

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
    if (wide.columnCount <= narrow.columnCount || wide.columnCount > narrow.columnCount + mostAdded) return false;
    if (!followEachOther(a, b) &&
        (wide.font != narrow.font || !AreItemsFontCompatible(wide.rowDistance, narrow.rowDistance)))
        return false;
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
        if (!column.position) continue;
        const auto holds = [&](size_t place) {
            const TpdColumn& wanted = columnOf(a, place);
            return entriesMeet(a.entries[place], b.entries[i]) && (mayDiffer || standAlike(wanted, column)) &&
                   std::ranges::equal(wanted.leader, column.leader);
        };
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
    empty->type = column.type;
    empty->left = column.left;
    empty->right = column.right;
    std::ranges::copy(column.leader, empty->leader);
    return empty;
}

void Fa_AbsorbColumns(const TabSet& a, TabSet& b, const std::vector<size_t>& places) {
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
