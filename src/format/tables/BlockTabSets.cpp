/*
 * Finds the tables of a block from top to bottom, describes their layout and settles which
 * description each one uses. Sets get a description before they are stored, because storing
 * already reads the row distance from it. The stored sets are then related to each other and
 * verified, and at the end new descriptions give way to kept equal ones. The entries of a set
 * match the columns of its description by index, so whatever removes one has to remove the other.
 */
#include "format/tables/BlockTabSets.h"

#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LineWalkers.h"
#include "format/tables/RelationTables.h"
#include "format/tables/TabSetSearch.h"
#include "format/tables/TabSetVerification.h"
#include "format/tables/TabSetsAlike.h"
#include "format/tables/TabStyles.h"
#include "pagetext/FontTable.h"

#include <algorithm>

namespace {

// The last line must follow the first in the block: the walk ends there and uses each next line
// without a test for null. One line gives no sample.
void Fa_SampleRowSpacing(const TabSet& set, TpdRecord& description) {
    const int height = Fa_Font(description.font).lineHeight;
    for (const PageLine* line = set.firstLine; line != set.lastLine;) {
        const PageLine* next = Fa_NextLine(line);
        const int distance = next->baseline - line->baseline;
        // Baselines that nearly agree count as a full line height: at a height of 200, a step of
        // 30 is below 50 and enters as 200.
        Fa_AddTabSample(distance < height / 4 ? height : distance, description);
        line = next;
    }
}

void describe(TabSet& set) {
    TpdRecord& description = *newTabDescription();
    description.uses = 1;
    description.font = set.firstLine->formatFont;
    description.columnCount = int(set.entries.size());
    for (int i = 0; i < description.columnCount; i++) {
        const TabEntry& entry = set.entries[size_t(i)];
        TpdColumn& column = *(description.columns[size_t(i)] = Fa_NewTpdCol());
        column.type = entry.alignment;
        column.left = entry.left;
        column.right = entry.right;
        std::ranges::copy(entry.leader, column.leader);
        if (alignedPosition(entry) != unset) Fa_NewTabSample(alignedPosition(entry), description, i, entry.alignment);
    }
    Fa_SampleRowSpacing(set, description);
    set.description = &description;
}

bool hasDistantRows(const TpdRecord& description) {
    // That is two and a half: at a line height of 200, rows are distant from a mean step of 500
    // on.
    constexpr int distant = 10; // quarters of a line height
    return description.rowDistance &&
           Fa_RoundedMean(*description.rowDistance) >= Fa_FromQuarters(distant, Fa_Font(description.font).lineHeight);
}

// Rows that stand far apart may be unlike each other: each becomes a table. False: there is no room for more.
bool storeRows(const TabSet& set, TabSetArray& array) {
    for (PageLine* line = set.firstLine; line && line->index <= set.lastLine->index; line = Fa_NextLine(line)) {
        TabSet row = set;
        row.firstLine = row.lastLine = line;
        row.isConfirmed = true;
        describe(row);
        if (!Fa_StoreTabSet(row, array)) return false;
    }
    return true;
}

// The sets stay in the order of lines, so the last one stored is the lowest.
void Fa_StoreTabSets(const TabSetArray& found, TextBlockRecord& block) {
    if (!block.tabSets) block.tabSets = Fa_NewTabSetArray();
    for (const TabSet* set : found.sets) {
        const bool hasRoom = hasDistantRows(*set->description) ? storeRows(*set, *block.tabSets)
                                                               : Fa_StoreTabSet(*set, *block.tabSets) != nullptr;
        if (!hasRoom) return;
    }
}

// The last set may go on behind the region when it is a single line; then the next search starts there.
PageLine* takeUnfinishedSet(TabSetArray& found) {
    // A region's only set stays: held back, it would leave nothing to store, and the search would
    // go on behind its line.
    if (found.sets.size() < 2) return nullptr;
    const TabSet& last = *found.sets.back();
    if (last.firstLine != last.lastLine) return nullptr;
    found.sets.pop_back();
    return last.firstLine;
}

void findTabSets(TextBlockRecord& block) {
    PageLine* highest = Fa_FirstLine(&block);
    GapRegion region{.firstLine = highest};
    const auto hasRoom = [&block] { return !block.tabSets || block.tabSets->sets.size() < mostTabSets; };
    while (region.firstLine && hasRoom() && Fa_FindGapRegion(*highest, region, LineSpacing::Even)) {
        PageLine* behind = Fa_NextLine(region.lastLine);
        TabSetArray found{};
        Fa_BuildRegionTabSets(region, found);
        PageLine* unfinished = takeUnfinishedSet(found);
        // The order counts: the set held back is out before the rest is judged, and storing reads
        // the row distance from the descriptions.
        keepTables(found);
        Fa_DescribeTabSets(found);
        if (!found.sets.empty()) Fa_StoreTabSets(found, block);
        highest = found.sets.empty() ? behind : Fa_NextLine(found.sets.back()->lastLine);
        const bool isFree = unfinished && highest && unfinished->index >= highest->index; // no other set has its line
        region = {.firstLine = isFree ? unfinished : behind};
    }
}

} // namespace

void Fa_BlockTabSetPass(TextBlockRecord& block) {
    findTabSets(block);
    if (!block.tabSets) return;
    relateTabSets(*block.tabSets);
    Fa_VerifyTabSets(*block.tabSets);
    // After this pass a block has either no array or one that holds sets, so a test of the pointer
    // is enough.
    if (block.tabSets->sets.empty())
        block.tabSets = nullptr;
    else
        settleTabDescriptions(*block.tabSets);
}

void relateTabSets(TabSetArray& array) {
    Fa_HarmoniseMiddleSets(array);
    Fa_AbsorbTabSets(array);
    Fa_MergeRelations(array);
    Fa_UnifyRelationTabSets(array);
}

void Fa_DescribeTabSets(TabSetArray& array) {
    for (TabSet* set : array.sets)
        if (!set->description) describe(*set);
}

void Fa_RedescribeTabSet(TabSet& set, std::vector<TabEntry> entries) {
    // The old description has to be left while the set still points to it, as describe() puts a
    // new one in its place.
    leaveTabDescription(set);
    set.entries = std::move(entries);
    set.isConfirmed = true;
    describe(set);
}

namespace {

// A kept description that may stand for the set's own one. Tables that belong together prefer to share theirs.
TpdRecord* Fa_FindEqualTpdInRelations(const TpdRecord& description, const ReltRecord* table) {
    const ReltRecord* known = table ? documentRelationOf(*table) : nullptr;
    for (const ReltRecord* relation : {table, known}) {
        if (!relation) continue;
        for (TpdRecord* other : relation->descriptions)
            if (other->isKept && Fa_TpdMatchSameFont(*other, description)) return other;
    }
    // Past the table's own relations, a match may come from elsewhere. It is refused if it belongs
    // to another document relation than the table does, since sharing it would tie the two
    // together.
    TpdRecord* equal = Fa_FindMatchingTpd(description);
    const ReltRecord* other = equal && known ? documentRelationOf(*equal) : nullptr;
    return other && other != known ? nullptr : equal;
}

void replaceDescription(ReltRecord& table, TpdRecord& old, TpdRecord& with) {
    // With the list [old, with], erasing first leaves [with] in the end; replacing alone would
    // list it twice.
    std::erase(table.descriptions, &with);
    std::ranges::replace(table.descriptions, &old, &with);
}

void Fa_ResolveTabDescriptions(TabSetArray& array) {
    for (TabSet* set : array.sets) {
        TpdRecord& own = *set->description;
        if (own.isKept) continue;
        ReltRecord* table = Fa_FindRelationOfTpd(array.relations, own);
        TpdRecord* equal = Fa_FindEqualTpdInRelations(own, table);
        if (!equal) {
            Fa_KeepTpd(own);
            continue;
        }
        set->description = equal;
        if (table) replaceDescription(*table, own, *equal);
        Fa_MergeTpdAndFree(own, *equal);
        if (table) Fa_SplitRelation(*table);
        if (ReltRecord* known = documentRelationOf(*equal)) Fa_SplitRelation(*known);
    }
}

// A table keeps one, which holds its rows.
void Fa_DropEmptyColumns(TabSetArray& array) {
    for (const TabSet* set : array.sets) {
        TpdRecord& description = *set->description;
        // From right to left, so that a removal does not move columns that are still to be looked
        // at.
        for (int i = description.columnCount - 1; i >= 0 && description.columnCount > 1; i--) {
            if (description.columns[size_t(i)]->position) continue;
            std::shift_left(description.columns.begin() + i, description.columns.end(), 1);
            description.columns.back() = nullptr;
            description.columnCount--;
            // Each set that shares the description loses the same entry, or its entries would no
            // longer match the columns by index.
            for (TabSet* sharing : array.sets)
                if (sharing->description == &description) sharing->entries.erase(sharing->entries.begin() + i);
        }
    }
}

} // namespace

void settleTabDescriptions(TabSetArray& array) {
    Fa_ResolveTabDescriptions(array);
    Fa_DropEmptyColumns(array);
}

namespace {

bool isInOneColumn(const PageLine& line, const TabSet& set) {
    return std::ranges::any_of(set.entries, [&](const TabEntry& column) {
        const TabEntry* next = &column == &set.entries.back() ? nullptr : &column + 1;
        const int character = Fa_QuartersToDistance(4, line.formatFont);
        // With characters of 50 and columns at 100 to 200 and 400 to 500, a line from 60 to 440 is
        // in the first one, whose room ends at 450; a line from 100 to 460 is in neither.
        return line.left > column.left - character && line.right < (next ? next->left : column.right) + character;
    });
}

} // namespace

void takeLinesBetweenRows(TextBlockRecord& block) {
    if (!block.tabSets) return;
    const std::vector<TabSet*>& sets = block.tabSets->sets;
    constexpr int most = 3;
    for (size_t i = 0; i + 1 < sets.size(); i++) {
        TabSet &above = *sets[i], &below = *sets[i + 1];
        // A step of 1 means that no line stands between the sets, and a smaller one that they
        // overlap. Three lines between them make a step of 4, which is the most allowed.
        const int step = below.firstLine->index - above.lastLine->index; // sets may overlap
        if (step < 1 || step > most + 1 || !haveSameColumns(above, below)) continue;
        std::vector<PageLine*> lines;
        for (PageLine* line = Fa_NextLine(above.lastLine); line != below.firstLine; line = Fa_NextLine(line))
            lines.push_back(line);
        // All or nothing: a single line that runs across columns leaves the whole group outside
        // the table.
        if (!std::ranges::all_of(lines, [&](const PageLine* line) { return isInOneColumn(*line, above); })) continue;
        for (PageLine* line : lines) {
            line->formatFlags |= FormatFlag::NotText;
            above.lastLine = line;
        }
    }
}
