/*
 * Gives the sets of a relation one common list of columns. Each relation is parted into runs of
 * sets that form one table; their entries are merged from the top set down, then checked against
 * the lines of every set. Only if both succeed are the sets described anew, single lines between
 * them taken in as rows, and the relation's columns rebuilt. A failure before that leaves the sets
 * as they were.
 */
#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LineWalkers.h"
#include "format/tables/BlockTabSets.h"
#include "format/tables/RelationTables.h"
#include "format/tables/SpanAlignment.h"
#include "format/tables/TabSetSearch.h"
#include "format/tables/TabSetVerification.h"
#include "format/tables/TabSetsAlike.h"

#include <algorithm>

namespace {

using Entries = std::vector<TabEntry>;

// Ends the last column where the next one starts. False: its text would be cut.
bool endBefore(int next, Entries& entries) {
    if (entries.empty() || entries.back().right <= next) return true;
    TabEntry& last = entries.back();
    // Right-aligned text stands at the edge that would be cut, a decimal column must keep its
    // point, and no column may shrink to nothing. A left-aligned column 10 to 80 may end at 60, a
    // right-aligned one may not.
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
        const FuzzyAverage* position = b.description->columns[j]->position;
        // Where the column of b has no position there is no place to compare, so alignment and
        // leader decide.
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
            // Less than or just one character apart, yet not alike: they are neither one column
            // nor two, so the whole merge fails.
            return {};
        }
    }
    const size_t count = merged.size();
    // One side must gain a column. Three and two columns that give three pass; three and three
    // that give three don't.
    return count > std::min(a.size(), b.entries.size()) && count <= mostTabColumns ? merged : Entries{};
}

// From the highest to the lowest
using Sets = std::vector<TabSet*>;

bool Fa_MergeRelationSets(const Sets& sets, Entries& entries) {
    for (const TabSet* set : sets) {
        if (Fa_TestTwoColumnSet(*set) == TwoColumns::LabelledParagraph) return false;
        entries = set == sets.front() ? set->entries : Fa_MergeTabEntries(entries, *set);
        if (entries.empty()) return false;
    }
    return true;
}

// Whether the lines stand in these columns; columns end where their neighbours start.
bool Fa_CheckSetAgainst(PageLine& first, int lastIndex, Entries& entries) {
    constexpr int worstScore = 25;
    for (size_t i = 0; i < entries.size(); i++) {
        TabEntry& entry = entries[i];
        // The left neighbour was already adjusted in this loop, so its new right edge is the
        // limit.
        const int from = i ? entries[i - 1].right : entry.left;
        const int to = i + 1 < entries.size() ? entries[i + 1].left : entry.right;
        // Left-aligned columns give way on the right, right-aligned ones on the left. Others have
        // text on both sides of their position and must fit as they are.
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

// The entries are narrowed in place, so each set is scored with what the sets before it left.
bool Fa_CheckMergedSet(const Sets& sets, Entries& entries) {
    return std::ranges::all_of(
        sets, [&](const TabSet* set) { return Fa_CheckSetAgainst(*set->firstLine, set->lastLine->index, entries); });
}

// A single line between two sets of the table becomes a row of it.
void takeLinesBetween(const Sets& sets, const Entries& entries, ReltRecord& table, TabSetArray& array) {
    for (size_t i = 0; i + 1 < sets.size(); i++) {
        PageLine* between = Fa_NextLine(sets[i]->lastLine);
        // Exactly one line must lie between the two sets; with two or more the gap is left alone.
        if (!between || Fa_NextLine(between) != sets[i + 1]->firstLine) continue;
        const bool isOfOther = std::ranges::any_of(array.sets, [&](const TabSet* other) {
            return other->firstLine->index <= between->index && between->index <= other->lastLine->index;
        });
        // Starts as a copy of the upper set, but must not go on with its description. The row also
        // has its own entries, so narrowing them for this line doesn't touch the common ones.
        TabSet row = *sets[i];
        row.firstLine = row.lastLine = between;
        row.description = nullptr;
        row.entries = entries;
        if (isOfOther || !Fa_CheckSetAgainst(*between, between->index, row.entries)) continue;
        Fa_RedescribeTabSet(row, row.entries);
        TabSet* stored = Fa_StoreTabSet(row, array);
        if (!stored) return;
        ReltRecord related{{stored->description}, {stored}, {}};
        // The new relation has no columns yet; they are built from its description before it is
        // merged into the table.
        Fa_SplitRelation(related);
        Fa_MergeRelationInto(table, related);
    }
}

void Fa_ApplyMergedSet(const Sets& sets, const Entries& entries, ReltRecord& table, TabSetArray& array) {
    // A full relation is left untouched, because its new descriptions and rows might find no room.
    if (table.descriptions.size() >= mostRelatedDescriptions || table.sets.size() >= mostRelatedSets) return;
    for (TabSet* set : sets) {
        // Must come before the set is described anew, as set->description may then be another one.
        std::erase(table.descriptions, set->description);
        Fa_RedescribeTabSet(*set, entries);
        table.descriptions.push_back(set->description);
    }
    takeLinesBetween(sets, entries, table, array);
    Fa_SplitRelation(table);
}

// A table has its columns to itself, however like those of a table further down they are.
std::vector<Sets> setsOfOneTable(const ReltRecord& related) {
    // Works on a copy, so rows added to the relation later don't disturb the groups. Each set is
    // compared only with the last one of the newest group.
    Sets sets = related.sets;
    std::ranges::sort(sets, {}, [](const TabSet* set) { return set->firstLine->index; });
    std::vector<Sets> tables;
    for (TabSet* set : sets) {
        if (tables.empty() || !areRowsOfOneTable(*tables.back().back(), *set)) tables.emplace_back();
        tables.back().push_back(set);
    }
    return tables;
}

} // namespace

void Fa_UnifyRelationTabSets(TabSetArray& array) {
    for (ReltRecord& related : array.relations) {
        for (const Sets& sets : setsOfOneTable(related)) {
            Entries entries;
            if (sets.size() > 1 && Fa_MergeRelationSets(sets, entries) && Fa_CheckMergedSet(sets, entries))
                Fa_ApplyMergedSet(sets, entries, related, array);
        }
    }
}
