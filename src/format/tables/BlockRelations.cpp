/*
 * Tells tables from labelled paragraphs within a block. Paragraphs of a single line are tried as
 * the start of a table; for the others the gap behind the label is checked and, where it proves
 * nothing, taken away. A table that is adopted goes into the block's tab sets, and its lines no
 * longer count as text. Once all entries are done, the sets are described and related to each
 * other. Paragraphs need their references first, and the check of labels compares with the kept
 * descriptions.
 */
#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/PageSteps.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "format/tables/BlockTabSets.h"
#include "format/tables/RowsNearTables.h"
#include "format/tables/TabSetLines.h"
#include "format/tables/TabSetSearch.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

int widthOf(const WhiteMarkup& gap) { return gap.gapRight - gap.gapLeft; }
bool isCoveredByWhole(const TabSet& set, const TextBlockRecord& block) {
    for (PageLine* line = set.firstLine; line && line->index <= set.lastLine->index; line = Fa_NextLine(line))
        if (isInTable(*line)) return false;
    for (const BlockEntry* entry = block.paragraphs; entry; entry = entry->next) {
        const int last = entry->references->line->index;
        if (entry->line->index <= set.lastLine->index && last > set.lastLine->index) return false;
    }
    return true;
}

void Fa_AdoptTabSet(const TabSet& set, TextBlockRecord& block) {
    // Made before the set is tested, so a block may end up with an array that is empty.
    if (!block.tabSets) block.tabSets = Fa_NewTabSetArray();
    if (!isCoveredByWhole(set, block) || !Fa_StoreTabSet(set, *block.tabSets)) return;
    // Only lines of a set that was really stored lose their place in the text.
    forLinesOf(set, [](PageLine& line) { line.formatFlags |= FormatFlag::NotText; });
}

// Whether the line's white is between its words rather than columns
bool hasFewWideGaps(const PageLine& line) {
    constexpr int wide = 10, mostOfOne = 5, mostOfAll = 16; // quarters of a character; percent of the line
    // The least width of 1 lets a line without any extent pass when it has no wide gap.
    const int width = std::max(line.right - line.left, 1), leastGap = Fa_QuartersToDistance(wide, line.formatFont);
    int sum = 0;
    for (const WhiteMarkup* gap = line.attachedItems; gap; gap = gap->nextAttached) {
        if (widthOf(*gap) <= leastGap) continue;
        sum += widthOf(*gap);
        if (gap != line.referenceGap && widthOf(*gap) * 100 > width * mostOfOne) return false;
    }
    return sum * 100 < width * mostOfAll;
}

bool isSingleLine(const BlockEntry& entry) {
    // OtherLeft may come from longer paragraphs that share the description; then a single line is
    // no candidate for a table.
    const PpdRef& reference = *entry.references;
    return entry.line == reference.line && !reference.description->slots[Measure::OtherLeft] &&
           !(entry.line->formatFlags & FormatFlag::Labelled);
}

// A label is one only when the paragraph, or another of its kind, has lines that stand behind it.
void checkLabel(BlockEntry& entry) {
    PageLine& line = *entry.line;
    if (!line.referenceGap || line.referenceGap->gapFlags & GapFlag::Tab) return;
    PpdRecord& paragraph = *entry.references->description;
    FuzzyAverage*& afterLabel = paragraph.slots[Measure::AfterLabel];
    // Taken out for the search, because a description with a label never matches one without. So
    // only kinds without a label are found, and they must have further lines and more uses.
    FuzzyAverage* const label = std::exchange(afterLabel, nullptr);
    PpdRecord* other = keptParagraphs();
    while (other &&
           (other == &paragraph || other->type != ParagraphType::LeftAligned || !other->slots[Measure::OtherLeft] ||
            other->uses <= paragraph.uses || !Fa_PpdMatchSameFont(paragraph, *other)))
        other = other->next;
    // Put back before the paragraph may be freed, or its average would not be released with it.
    afterLabel = label;
    if (other) {
        line.referenceGap = nullptr;
        // The entry moves to the other description before it leaves its own, which may be gone
        // afterwards.
        entry.references->description = other;
        other->uses++;
        leaveParagraph(paragraph);
        return;
    }
    // One average for all three places means that the text behind the label begins where the lines
    // do, so there is no label.
    if (label && label == paragraph.slots[Measure::FirstLeft] && label == paragraph.slots[Measure::OtherLeft])
        Fa_DropSlot(afterLabel, paragraph.isKept);
    if (!afterLabel) line.referenceGap = nullptr;
}

} // namespace

void AnalyseBlockRelations(TextBlockRecord& block) {
    int linesToSearch = 1000; // the lines below an entry are searched again for the next one
    for (BlockEntry* entry = block.paragraphs; entry; entry = entry->next) {
        if (isInTable(*entry->line) || joinTableBeside(*entry)) continue;
        if (!isSingleLine(*entry)) {
            checkLabel(*entry);
            continue;
        }
        // Goes on rather than stopping, here and at the limit below, because later paragraphs
        // still need their labels checked.
        if (block.zoneRecord) continue; // a cell holds no table
        if (block.tabSets && block.tabSets->sets.size() >= mostTabSets) continue;
        // A line with little wide white is tried by its own layout; only the others start a search
        // through the lines below.
        const std::optional<TabSet> table =
            hasFewWideGaps(*entry->line) ? Fa_TryTabLayout(*entry->line) : searchTable(*entry, linesToSearch);
        if (table) Fa_AdoptTabSet(*table, block);
    }
    if (!block.tabSets || block.tabSets->sets.empty()) return;
    // These steps take all sets of the block together, so they wait until the last entry has been
    // looked at.
    Fa_DescribeTabSets(*block.tabSets);
    relateTabSets(*block.tabSets);
    settleTabDescriptions(*block.tabSets);
}
