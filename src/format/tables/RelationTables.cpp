/*
 * Keeps the relations, groups of tab sets and descriptions that share columns, first for a block
 * and then for the document. Fa_MergeRelations starts with one relation for each new description
 * and joins the best pair until none scores high enough. Afterwards single sets can be matched or
 * removed. In the end joinDocument moves what is left into the document's list, where later blocks
 * find it by description.
 */
#include "format/tables/RelationTables.h"

#include <algorithm>
#include <ranges>

namespace {

// Outlives the blocks and grows with joinDocument until Fa_FreeRelations empties it.
std::list<ReltRecord> documentRelations;

using Columns = std::vector<ColumnEdges>;

Columns columnsOf(const TpdRecord& description) {
    Columns columns;
    for (const TpdColumn* column : description.columns)
        if (column) columns.push_back({column->left, column->right});
    return columns;
}

struct MergedColumns {
    Columns columns;
    bool spans; // a column of one table reaches over several of the other, and was cut
};

// Takes both lists by value because it cuts them while walking. The column that ends first is
// compared with the one that ends later; if the latter reaches past the start of the next short
// column, it is cut there. Merging 0 to 100 with 0 to 40 and 60 to 100 gives 0 to 40 and 60 to
// 100, and sets spans. Merging 0 to 50 with 10 to 60 gives 0 to 60.
MergedColumns Fa_MergeColumns(Columns a, Columns b) {
    MergedColumns merged{};
    size_t i = 0, j = 0;
    const auto write = [&merged](int left, int right) {
        // Columns beyond the limit are dropped without a sign to the caller.
        if (merged.columns.size() < mostRelatedColumns) merged.columns.push_back({left, right});
    };
    while (i < a.size() && j < b.size()) {
        const bool endsFirst = a[i].right < b[j].right;
        Columns &shorter = endsFirst ? a : b, &longer = endsFirst ? b : a;
        size_t &atShorter = endsFirst ? i : j, &atLonger = endsFirst ? j : i;
        const ColumnEdges first = shorter[atShorter++];
        ColumnEdges& rest = longer[atLonger];
        // Columns that only touch are not apart: 0 to 50 and 50 to 90 become one.
        if (first.right < rest.left) {
            write(first.left, first.right);
            continue;
        }
        const int left = std::min(first.left, rest.left);
        if (atShorter < shorter.size() && rest.right > shorter[atShorter].left) {
            write(left, first.right);
            rest.left = shorter[atShorter].left;
            merged.spans = true;
        } else {
            write(left, rest.right);
            atLonger++;
        }
    }
    for (; i < a.size(); i++) write(a[i].left, a[i].right);
    for (; j < b.size(); j++) write(b[j].left, b[j].right);
    return merged;
}

void cutAtDescriptions(ReltRecord& table) {
    for (const TpdRecord* description : std::views::reverse(table.descriptions))
        table.columns = Fa_MergeColumns(std::move(table.columns), columnsOf(*description)).columns;
}

template<class T> void addMissing(std::vector<T>& into, const std::vector<T>& from, size_t most) {
    for (const T& item : from)
        if (into.size() < most && std::ranges::find(into, item) == into.end()) into.push_back(item);
}

bool isOfDocument(const ReltRecord& table) { return documentRelationOf(table) != nullptr; }
bool hasOwnDescription(const ReltRecord& table) {
    return std::ranges::any_of(table.descriptions, [](const TpdRecord* description) { return !description->isKept; });
}

void Fa_MakeRelations(TabSetArray& array) {
    // Going backwards and adding at the front leaves the relations in the order of the sets.
    for (TabSet* set : std::views::reverse(array.sets))
        if (!set->description->isKept && !Fa_FindRelationOfTpd(array.relations, *set->description))
            array.relations.push_front({{set->description}, {set}, columnsOf(*set->description)});
}

// What the document knows was related for good when its description was found.
bool Fa_RelationsCompatible(const ReltRecord& a, const ReltRecord& b) {
    return (hasOwnDescription(a) || hasOwnDescription(b)) && !isOfDocument(a) && !isOfDocument(b);
}

} // namespace

void Fa_MergeRelationInto(ReltRecord& into, const ReltRecord& from, bool splits) {
    MergedColumns merged = Fa_MergeColumns(into.columns, from.columns);
    into.columns = std::move(merged.columns);
    addMissing(into.descriptions, from.descriptions, mostRelatedDescriptions);
    addMissing(into.sets, from.sets, mostRelatedSets);
    // A wide column was cut, so all descriptions are laid over the result again. Those of both
    // tables must be in the list by then.
    if (merged.spans && splits) cutAtDescriptions(into);
}

void Fa_SplitRelation(ReltRecord& table) {
    // Starts from nothing, since merging into the old columns would keep edges of descriptions
    // that have left the table.
    table.columns.clear();
    cutAtDescriptions(table);
    cutAtDescriptions(table); // those that came before a narrower one
}

void Fa_MergeRelations(TabSetArray& array) {
    Fa_MakeRelations(array);
    constexpr int leastScore = 351;
    std::vector<ReltRecord*> tables;
    for (ReltRecord& table : array.relations) tables.push_back(&table);
    const size_t count = tables.size();
    // Only pairs with a below b are filled in and the rest stay 0, so each pair is found once and
    // the earlier relation takes in the later.
    std::vector<int> scores(count * count);
    const auto scorePair = [&](size_t a, size_t b) {
        const bool mayMerge = tables[a] && tables[b] && Fa_RelationsCompatible(*tables[a], *tables[b]);
        scores[a * count + b] = mayMerge ? ScoreRelation(*tables[a], *tables[b]) : 0;
    };
    for (size_t a = 0; a < count; a++)
        for (size_t b = a + 1; b < count; b++) scorePair(a, b);
    // Without relations there would be no maximum to read. Each round removes one relation, so the
    // loop ends.
    while (count) {
        const auto best = std::ranges::max_element(scores);
        if (*best < leastScore) return;
        // With 4 relations, place 6 means that relation 1 takes in relation 2.
        const size_t place = size_t(best - scores.begin()), into = place / count, from = place % count;
        Fa_MergeRelationInto(*tables[into], *tables[from], true);
        // Removing from a list leaves the addresses of the others valid, so the pointers in tables
        // can still be used.
        array.relations.remove_if([&](const ReltRecord& table) { return &table == tables[from]; });
        tables[from] = nullptr;
        for (size_t i = 0; i < count; i++) {
            // The slot of the removed relation is null now, so all its pairs drop to 0. The pairs
            // of the grown one are scored afresh, except with itself.
            scorePair(std::min(i, from), std::max(i, from));
            if (i != into) scorePair(std::min(i, into), std::max(i, into));
        }
    }
}

ReltRecord* Fa_MatchRelation(TabSet& set) {
    TabSetArray* array = set.firstLine->block->tabSets;
    if (!array) return nullptr;
    // A relation that holds only this set is no match and gives null.
    for (ReltRecord& table : array->relations)
        if (std::ranges::find(table.sets, &set) != table.sets.end()) return table.sets.size() > 1 ? &table : nullptr;
    // A set in no relation is scored as a relation of its own, with columns from its entries and
    // no descriptions.
    ReltRecord alone{{}, {&set}, {}};
    for (const TabEntry& entry : set.entries) alone.columns.push_back({entry.left, entry.right});
    ReltRecord* best = nullptr;
    // A match has to score 351, as for merging; of equal scores the first stays.
    int bestScore = 350;
    for (ReltRecord& table : array->relations) {
        const int score = ScoreRelation(alone, table);
        if (score <= bestScore) continue;
        best = &table;
        bestScore = score;
    }
    return best;
}

// Returns the relation that is left, or null if the set was in none or was its last one. The
// columns are not rebuilt here; Fa_SplitRelation does that.
ReltRecord* Fa_RemoveTabSetFromRelation(TabSet& set) {
    TabSetArray* array = set.firstLine->block->tabSets;
    if (!array) return nullptr;
    const auto table = std::ranges::find_if(array->relations, [&](const ReltRecord& candidate) {
        return std::ranges::find(candidate.sets, &set) != candidate.sets.end();
    });
    if (table == array->relations.end()) return nullptr;
    std::erase(table->sets, &set);
    if (table->sets.empty()) {
        array->relations.erase(table);
        return nullptr;
    }
    // The description must stay while another set of the relation uses it.
    const bool isShared =
        std::ranges::any_of(table->sets, [&](const TabSet* other) { return other->description == set.description; });
    if (!isShared) std::erase(table->descriptions, set.description);
    return &*table;
}

ReltRecord* Fa_FindRelationOfTpd(std::list<ReltRecord>& tables, const TpdRecord& description) {
    const auto found = std::ranges::find_if(tables, [&](const ReltRecord& table) {
        return std::ranges::find(table.descriptions, &description) != table.descriptions.end();
    });
    return found == tables.end() ? nullptr : &*found;
}

ReltRecord* documentRelationOf(const TpdRecord& description) {
    return Fa_FindRelationOfTpd(documentRelations, description);
}

ReltRecord* documentRelationOf(const ReltRecord& table) {
    for (const TpdRecord* description : table.descriptions)
        if (ReltRecord* known = description->isKept ? documentRelationOf(*description) : nullptr) return known;
    return nullptr;
}

void joinDocument(std::list<ReltRecord>& tables) {
    while (!tables.empty()) {
        ReltRecord& table = tables.front();
        // Sets belong to the block, so the document's list takes only the descriptions that are
        // kept.
        table.sets.clear();
        std::erase_if(table.descriptions, [](const TpdRecord* description) { return !description->isKept; });
        ReltRecord* known = documentRelationOf(table);
        if (known) Fa_MergeRelationInto(*known, table, true);
        // The relation was merged into a known one or has no description left. Otherwise its node
        // moves over without a copy; either way the block's list gets shorter and ends up empty.
        if (known || table.descriptions.empty())
            tables.pop_front();
        else
            documentRelations.splice(documentRelations.begin(), tables, tables.begin());
    }
}

void Fa_FreeRelations() { documentRelations.clear(); }
