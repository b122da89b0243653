/*
 * Makes tab sets that belong together agree in their columns. A set between two others can take
 * over the alignment they share, a set with fewer columns can take on the empty ones of a wider
 * set, and the sets of a relation can get one merged list of columns. Entry i of a set and column
 * i of its description belong together, so both are changed in step. New alignments and merged
 * columns are tried on copies, scored against the lines, and reach a set only when they hold.
 */
#include "format/TabSetsAlike.h"

#include "format/BlockRelations.h"
#include "format/BlockTabSets.h"
#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LineWalkers.h"
#include "format/SpanAlignment.h"
#include "format/TabSetSearch.h"
#include "format/TabSetVerification.h"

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

bool continuesTable(const TabSet& above, const TabSet& below) {
    // Sets with different numbers of columns are never equal here. Edges that only touch don't
    // overlap: 100 to 200 and 200 to 300 fail.
    return Fa_NextLine(above.lastLine) == below.firstLine &&
           std::ranges::equal(above.entries, below.entries, [](const TabEntry& a, const TabEntry& b) {
               return a.left < b.right && b.left < a.right;
           });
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
        // Each column can agree twice, so three columns give up to 6 and need 3. If one differs
        // from both neighbours and the others agree, that makes 4 and its index is returned; if
        // two differ, 2 is too few and nothing is.
        agreeing += size_t(standAlike(column, after)) + size_t(standAlike(column, before));
        if (standAlike(before, after) && before.type != column.type) unlike.push_back(i);
    }
    return agreeing < count ? std::vector<size_t>{} : unlike;
}

} // namespace

void Fa_HarmoniseMiddleSets(TabSetArray& array) {
    constexpr int mostLoss = 30;
    // Written as i + 1 so that an empty array does not wrap around. A set changed here is the
    // upper neighbour of the next one.
    for (size_t i = 1; i + 1 < array.sets.size(); i++) {
        TabSet& set = *array.sets[i];
        const TabSet& above = *array.sets[i - 1];
        for (const size_t index : Fa_CompareNeighbourSets(above, set, *array.sets[i + 1])) {
            TabEntry trial = set.entries[index];
            Fa_ScoreAlignment(trial, *set.firstLine, above.entries[index].alignment, set.lastLine->index);
            // A higher score is worse: from 10 the new alignment may go up to 39. Without a
            // position there would be nothing to sample.
            if (trial.score >= set.entries[index].score + mostLoss || alignedPosition(trial) == unset) continue;
            TpdColumn& column = *set.description->columns[index];
            set.entries[index].alignment = column.type = trial.alignment;
            set.entries[index].decimal = trial.decimal;
            // The slot held the position under the old alignment, so it is dropped before the new
            // one is sampled.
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

bool mayHoldRowsOf(const TabSet& a, const TabSet& b) {
    const TpdRecord &wide = *a.description, &narrow = *b.description;
    constexpr int mostAdded = 7;
    if (wide.columnCount <= narrow.columnCount || wide.columnCount > narrow.columnCount + mostAdded) return false;
    if (wide.font != narrow.font || !AreItemsFontCompatible(wide.rowDistance, narrow.rowDistance)) return false;
    // The array has a fixed size, so only its first columnCount places are looked at. Each needs a
    // position, which standAlike compares later.
    return std::ranges::all_of(a.description->columns.begin(), a.description->columns.begin() + wide.columnCount,
                               [](const TpdColumn* column) { return column->position != nullptr; }) &&
           std::ranges::none_of(b.entries,
                                [&](const TabEntry& entry) { return reachesIntoNextColumn(entry, a.entries); });
}

constexpr size_t noColumn = mostTabColumns;

// For each column of a the one of b that stands in it. Empty: b does not fit in.
std::vector<size_t> Fa_TabSetFitsInto(const TabSet& a, const TabSet& b) {
    if (!mayHoldRowsOf(a, b)) return {};
    std::vector<size_t> places(a.entries.size(), noColumn);
    size_t next = 0;
    bool isAnyPlaced = false;
    for (size_t i = 0; i < b.entries.size(); i++) {
        const TpdColumn& column = columnOf(b, i);
        if (!column.position) continue;
        const auto holds = [&](size_t place) {
            const TpdColumn& wanted = columnOf(a, place);
            return entriesMeet(a.entries[place], b.entries[i]) && standAlike(wanted, column) &&
                   std::ranges::equal(wanted.leader, column.leader);
        };
        // Places are filled from left to right and not revisited. If the two columns of b fit the
        // second and fourth of a, the result is {noColumn, 0, noColumn, 1}. Column i can't stand
        // before place i, hence the max.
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
    // Both lists are built aside because b's own are read until the loop ends. Slots behind the
    // last column stay null.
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
}

} // namespace

void Fa_AbsorbTabSets(TabSetArray& array) {
    for (const TabSet* a : array.sets) {
        for (TabSet* b : array.sets) {
            if (a == b || b->description->isKept) continue;
            if (const std::vector<size_t> places = Fa_TabSetFitsInto(*a, *b); !places.empty())
                Fa_AbsorbColumns(*a, *b, places);
        }
    }
}

// --- sets that belong together

namespace {

// Ends the last column where the next one starts. False: its text would be cut.
bool endBefore(int next, Entries& entries) {
    if (entries.empty() || entries.back().right <= next) return true;
    TabEntry& last = entries.back();
    // A left-aligned column from 100 to 260 is cut to 240 when the next one starts there. A
    // right-aligned one has its text at the end that is cut, and a decimal one loses its point if
    // that lies beyond. The entry is cut even when the answer is false, so the caller has to drop
    // the list.
    const bool cutsText = (last.alignment == TabAlignment::Right) ||
                          (last.alignment == TabAlignment::Decimal && next < last.decimal) || next <= last.left;
    last.right = next;
    return !cutsText;
}

// Empty: they don't go together, or nothing is gained.
Entries Fa_MergeTabEntries(const Entries& a, const TabSet& b) {
    Entries merged;
    size_t i = 0, j = 0;
    const int character = Fa_QuartersToDistance(4, b.description->font);
    while (i < a.size() || j < b.entries.size()) {
        const TabEntry *one = i < a.size() ? &a[i] : nullptr, *other = j < b.entries.size() ? &b.entries[j] : nullptr;
        const int next = one && other ? std::min(one->left, other->left) : one ? one->left : other->left;
        if (!endBefore(next, merged)) return {};
        if (!one || !other) {
            merged.push_back(one ? *one : *other);
            (one ? i : j)++;
            continue;
        }
        const int place = alignedPosition(*one), otherPlace = alignedPosition(*other);
        const FuzzyAverage* position = columnOf(b, j).position;
        if (one->alignment == other->alignment && std::ranges::equal(one->leader, other->leader) &&
            (!position || Fa_NearRange(place, *position))) {
            TabEntry both = *other;
            both.left = next;
            both.right = std::max(one->right, other->right);
            merged.push_back(both);
            i++;
            j++;
        } else if (place < otherPlace - character) {
            merged.push_back(*one);
            i++;
        } else if (otherPlace < place - character) {
            merged.push_back(*other);
            j++;
        } else {
            // With a character of 10, positions 300 and 306 that did not match end the merge,
            // while 300 and 320 become two columns.
            return {};
        }
    }
    const size_t count = merged.size();
    // Two sets of three columns have to give at least four; a set of two inside one of three
    // passes, as 3 > 2.
    return count > std::min(a.size(), b.entries.size()) && count <= mostTabColumns ? merged : Entries{};
}

bool Fa_MergeRelationSets(const ReltRecord& table, Entries& entries) {
    for (const TabSet* set : table.sets) {
        if (Fa_TestTwoColumnSet(*set) == TwoColumns::LabelledParagraph) return false;
        // The first set supplies the start and each later one is merged into what came out so far;
        // one failure ends it for the whole relation.
        entries = set == table.sets.front() ? set->entries : Fa_MergeTabEntries(entries, *set);
        if (entries.empty()) return false;
    }
    return true;
}

// Whether the lines stand in these columns; columns end where their neighbours start.
bool Fa_CheckSetAgainst(PageLine& first, int lastIndex, Entries& entries) {
    constexpr int worstScore = 25;
    for (size_t i = 0; i < entries.size(); i++) {
        TabEntry& entry = entries[i];
        // Left-aligned columns give way at their right edge and right-aligned ones at their left;
        // the others can't yield and fail on overlap. The previous entry is already trimmed here,
        // the next one is not yet.
        const int from = i ? entries[i - 1].right : entry.left;
        const int to = i + 1 < entries.size() ? entries[i + 1].left : entry.right;
        if (entry.alignment == TabAlignment::Left)
            entry.right = std::min(entry.right, to);
        else if (entry.alignment == TabAlignment::Right)
            entry.left = std::max(entry.left, from);
        else if (entry.right > to || entry.left < from)
            return false;
        Fa_ScoreAlignment(entry, first, entry.alignment, lastIndex);
        const int position = alignedPosition(entry);
        if (entry.score > worstScore || (position != unset && (position < entry.left || position > entry.right)))
            return false;
    }
    return true;
}

bool Fa_CheckMergedSet(const ReltRecord& table, Entries& entries) {
    return std::ranges::all_of(table.sets, [&](const TabSet* set) {
        // The entries are trimmed and scored in place, so each set is checked against what the
        // sets before it left.
        return Fa_CheckSetAgainst(*set->firstLine, set->lastLine->index, entries);
    });
}

// A single line between two sets of the table becomes a row of it.
void takeLinesBetween(ReltRecord& table, const Entries& entries, TabSetArray& array) {
    // A copy, because merging a row into the table can change its own list while this loop runs.
    std::vector<TabSet*> sets = table.sets;
    std::ranges::sort(sets, {}, [](const TabSet* set) { return set->firstLine->index; });
    for (size_t i = 0; i + 1 < sets.size(); i++) {
        PageLine* between = Fa_NextLine(sets[i]->lastLine);
        if (!between || Fa_NextLine(between) != sets[i + 1]->firstLine) continue;
        const bool isOfOther = std::ranges::any_of(array.sets, [&](const TabSet* other) {
            return other->firstLine->index <= between->index && between->index <= other->lastLine->index;
        });
        TabSet row = *sets[i];
        row.firstLine = row.lastLine = between;
        // Cleared so that the row does not share the description of the set it was copied from.
        row.description = nullptr;
        // The row gets its own copy of the columns, so that a failed check leaves those of the
        // table as they were.
        row.entries = entries;
        if (isOfOther || !Fa_CheckSetAgainst(*between, between->index, row.entries)) continue;
        Fa_RedescribeTabSet(row, row.entries);
        TabSet* stored = Fa_StoreTabSet(row, array);
        if (!stored) return;
        ReltRecord related{{stored->description}, {stored}, {}};
        Fa_SplitRelation(related);
        Fa_MergeRelationInto(table, related);
    }
}

void Fa_ApplyMergedSet(ReltRecord& table, const Entries& entries, TabSetArray& array) {
    // Tested before anything is changed, so a full table keeps its sets as they are.
    if (table.descriptions.size() >= mostRelatedDescriptions || table.sets.size() >= mostRelatedSets) return;
    table.descriptions.clear();
    for (TabSet* set : table.sets) {
        Fa_RedescribeTabSet(*set, entries);
        table.descriptions.push_back(set->description);
    }
    takeLinesBetween(table, entries, array);
    Fa_SplitRelation(table);
}

} // namespace

void Fa_UnifyRelationTabSets(TabSetArray& array) {
    for (ReltRecord& table : array.relations) {
        Entries entries;
        if (table.sets.size() > 1 && Fa_MergeRelationSets(table, entries) && Fa_CheckMergedSet(table, entries))
            Fa_ApplyMergedSet(table, entries, array);
    }
}
