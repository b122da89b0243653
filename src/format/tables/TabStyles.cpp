/*
 * Manages descriptions of tables, which belong either to one page or to the chain of kept ones. A
 * description of the page can be looked up among the kept, then merged into its match or kept
 * itself. The isKept flag decides how its averages are dropped, and the use count tells when the
 * last set has left a kept one.
 */
#include "format/tables/TabStyles.h"

#include "format/DescriptionChain.h"
#include "format/FuzzyAverages.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "pagetext/PageTextModel.h"

#include <algorithm>

namespace {

DescriptionChain<TpdRecord> kept{};

// An unset type agrees with any other, but leader and position must still match.
bool columnsMatch(const TpdColumn& a, const TpdColumn& b) {
    const bool typesAgree = a.type == b.type || a.type == unset || b.type == unset;
    return typesAgree && std::ranges::equal(a.leader, b.leader) && AreItemsFontCompatible(a.position, b.position);
}

// Takes the pointer by reference because a column that is missing, or has no position yet, is
// replaced by a new one. In a column that exists only the left end can widen.
void mergeColumn(TpdColumn& from, TpdColumn*& into) {
    if (into && into->position) {
        into->left = std::min(into->left, from.left);
    } else {
        into = Fa_NewTpdCol();
        into->type = from.type;
        std::ranges::copy(from.leader, into->leader);
        into->left = from.left;
        into->right = from.right;
    }
    mergeAverages(from.position, into->position);
}

} // namespace

// The id comes from counting the page model's counter down, while kept tables get theirs from
// nextKeptId.
TpdRecord* newTabDescription() {
    TpdRecord* table = Fa_NewTpd();
    table->id = --Out_PageModel().paragraphCounter;
    return table;
}

void Fa_ClearTpdSlots(TpdRecord& table) {
    Fa_DropSlot(table.rowDistance, table.isKept);
    for (TpdColumn*& column : table.columns) {
        if (column) Fa_DropSlot(column->position, table.isKept);
        column = nullptr;
    }
}

// The count is compared first, as it says how many column pointers may be dereferenced; those must
// not be null in either table.
bool Fa_TpdMatch(const TpdRecord& a, const TpdRecord& b) {
    return a.columnCount == b.columnCount && AreItemsFontCompatible(a.rowDistance, b.rowDistance) &&
           std::equal(a.columns.begin(), a.columns.begin() + a.columnCount, b.columns.begin(),
                      [](const TpdColumn* one, const TpdColumn* other) { return columnsMatch(*one, *other); });
}

bool Fa_TpdMatchSameFont(const TpdRecord& a, const TpdRecord& b) { return a.font == b.font && Fa_TpdMatch(a, b); }

// Merging moves a table to the front, so of several matches the one used last is found.
TpdRecord* Fa_FindMatchingTpd(const TpdRecord& wanted) {
    TpdRecord* table = kept.first;
    while (table && !Fa_TpdMatchSameFont(*table, wanted)) table = table->next;
    return table;
}

void Fa_MergeTpd(TpdRecord& from, TpdRecord& into) {
    mergeAverages(from.rowDistance, into.rowDistance);
    for (size_t i = 0; i < from.columns.size(); i++)
        if (from.columns[i] && from.columns[i]->position) mergeColumn(*from.columns[i], into.columns[i]);
    // A left end that has moved out must not leave its neighbour overlapping: with right at 50 and
    // the next column now starting at 45, right becomes 45.
    for (size_t i = 0; i + 1 < into.columns.size() && into.columns[i] && into.columns[i + 1]; i++)
        into.columns[i]->right = std::min(into.columns[i]->right, into.columns[i + 1]->left);
    into.uses += from.uses;
    kept.moveToFront(into);
}

// from is not taken out of the chain, so it must not be a kept one.
void Fa_MergeTpdAndFree(TpdRecord& from, TpdRecord& into) {
    Fa_MergeTpd(from, into);
    Fa_FreeTpd(from);
}

void Fa_KeepTpd(TpdRecord& table) {
    keepAverage(table.rowDistance);
    for (TpdColumn* column : table.columns)
        if (column) keepAverage(column->position);
    // Set once the averages are kept, because Fa_ClearTpdSlots passes this flag on for every slot
    // it drops.
    table.isKept = true;
    table.id = nextKeptId();
    kept.putInFront(table);
}

void keepKnownTpd(TpdRecord& table) {
    table.isKept = true;
    useKeptId(table.id);
    kept.putInFront(table);
}

TpdRecord* keptTable(int id) {
    TpdRecord* table = kept.first;
    while (table && table->id != id) table = table->next;
    return table;
}

// Leaves the chain before its slots are cleared, so no search meets a table without columns.
void Fa_UnchainTpd(TpdRecord& table) {
    kept.remove(table);
    Fa_FreeTpd(table);
}

void Fa_FreeTpd(TpdRecord& table) { Fa_ClearTpdSlots(table); }
void Fa_FreeTpdList() { kept = {}; }

void Fa_FreeTpdRef(TabSet& set) {
    if (set.description && !set.description->isKept) Fa_FreeTpd(*set.description);
}

void leaveTabDescription(TabSet& set) {
    Fa_FreeTpdRef(set);
    // A page's own description was freed just above; a kept one loses a use and goes with the
    // last. Clearing the pointer afterwards keeps a later call from freeing it again.
    if (set.description && set.description->isKept && --set.description->uses <= 0) Fa_UnchainTpd(*set.description);
    set.description = nullptr;
}

// The use count of a kept description is not lowered here; that takes leaveTabDescription
// beforehand, as in dissolve.
void Fa_RemoveTabSet(TabSetArray* array, int index) {
    if (!array) return;
    Fa_FreeTpdRef(*array->sets[size_t(index)]);
    array->sets.erase(array->sets.begin() + index);
}
