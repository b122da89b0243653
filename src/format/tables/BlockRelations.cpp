#include "format/tables/BlockRelations.h"

#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "format/tables/BlockTabSets.h"
#include "format/tables/SpanAlignment.h"
#include "format/tables/TabSetColumns.h"
#include "format/tables/TabSetLines.h"
#include "format/tables/TabSetSearch.h"
#include "format/tables/TabStyles.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <optional>
#include <utility>

// --- lines that stand in the columns of a table nearby

namespace {

int widthOf(const WhiteMarkup& gap) { return gap.gapRight - gap.gapLeft; }
PpdRef& referenceOf(BlockEntry& entry) { return *entry.references; }

bool Fa_LineCentredInBlock(const BlockEntry& entry) {
    if (entry.references->description->type != ParagraphType::Centred) return false;
    const PageLine& line = *entry.line;
    const int width = line.block->text.right - line.block->text.left;
    return std::abs(width / 2 - (line.left + line.right) / 2) * 4 < width;
}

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
    const size_t numbers =
        size_t(std::ranges::count_if(gaps, beforeNumber)) + bool(line.formatFlags & FormatFlag::NumberFirst);
    return numbers * 2 > gaps.size() + 1 ? gaps.size() : 0;
}

TabSet setOfLine(PageLine& line) {
    TabSet set{.firstLine = &line, .lastLine = &line};
    set.left = Fa_ColumnLeftBound(line, line.index);
    set.right = Fa_ColumnRightBound(line, line.index);
    return set;
}

bool standsUnder(const PageLine* upper, const PageLine* lower) {
    constexpr int near = 8; // quarters of a line height
    return upper && lower && Fa_NextLine(upper) == lower &&
           lower->baseline - upper->baseline <= Fa_FromQuarters(near, Fa_Font(lower->formatFont).lineHeight);
}

// The lowest row may have an entry in the first column alone. The text below the table stands further away.
bool isLowestEntry(const PageLine& line, const TabSet& set) {
    return standsUnder(set.lastLine, &line) && set.firstLine != set.lastLine && Fa_EvenLineSpacing(*set.lastLine) &&
           line.right < set.entries[1].left && (!Fa_NextLine(&line) || !Fa_EvenLineSpacing(line));
}

// A line of a few words right above or below a table
bool joinAsCell(PageLine& line) {
    const TabSetArray* array = line.block->tabSets;
    if (!array) return false;
    for (TabSet* set : array->sets) {
        const bool isAbove = standsUnder(&line, set->firstLine), isBelow = standsUnder(set->lastLine, &line);
        if (!isAbove && !isBelow) continue;
        if (set->entries.size() < 2 || line.left >= set->right) continue;
        if (line.left <= set->entries[0].right && !isLowestEntry(line, *set)) continue;
        (isAbove ? set->firstLine : set->lastLine) = &line;
        set->right = std::max(set->right, line.right);
        line.formatFlags |= FormatFlag::NotText;
        return true;
    }
    return false;
}

// A row of a table nearby
std::optional<TabSet> Fa_TryTabLayout(PageLine& line) {
    const size_t count = Fa_CountTabGaps(line);
    if (count == 0 || count >= mostTabColumns) return std::nullopt;
    TabSet set = setOfLine(line);
    set.entries = {{.left = set.left, .right = set.right}};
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

// Whether the paragraph was an entry of the table beside it
bool joinTableBeside(const BlockEntry& entry) {
    PageLine& line = *entry.line;
    constexpr int fewWords = 4;
    const bool mayBeEntry = entry.references->line == &line && !(line.formatFlags & FormatFlag::Labelled) &&
                            Fa_CountWordsOverlapping(line, line.left, line.right) < fewWords &&
                            !Fa_LineCentredInBlock(entry);
    return mayBeEntry && joinAsCell(line);
}

// A table that begins at the entry and was not found before
std::optional<TabSet> searchTable(const BlockEntry& entry, int& linesToSearch) {
    if (linesToSearch < 0) return std::nullopt;
    GapRegion region{.firstLine = entry.line};
    if (!Fa_FindGapRegion(*entry.line, region, LineSpacing::Even) || region.firstLine != entry.line)
        return std::nullopt;
    linesToSearch -= region.lastLine->index - entry.line->index + 1;
    TabSetArray found{};
    Fa_BuildRegionTabSets(region, found);
    const bool hasLabel = entry.references->description->slots[Measure::AfterLabel];
    if (found.sets.size() != 1 || found.sets[0]->firstLine != entry.line ||
        found.sets[0]->entries.size() < (hasLabel ? 3u : 2u))
        return std::nullopt;
    return *found.sets[0];
}

} // namespace

// --- the pass

namespace {

bool isTable(const PageLine& line) { return line.formatFlags & FormatFlag::NotText; }

bool isCoveredByWhole(const TabSet& set, const TextBlockRecord& block) {
    for (PageLine* line = set.firstLine; line && line->index <= set.lastLine->index; line = Fa_NextLine(line))
        if (isTable(*line)) return false;
    for (const BlockEntry* entry = block.paragraphs; entry; entry = entry->next) {
        const int last = entry->references->line->index;
        if (entry->line->index <= set.lastLine->index && last > set.lastLine->index) return false;
    }
    return true;
}

void Fa_AdoptTabSet(const TabSet& set, TextBlockRecord& block) {
    if (!block.tabSets) block.tabSets = Fa_NewTabSetArray();
    if (!isCoveredByWhole(set, block) || !Fa_StoreTabSet(set, *block.tabSets)) return;
    forLinesOf(set, [](PageLine& line) { line.formatFlags |= FormatFlag::NotText; });
}

// Whether the line's white is between its words rather than columns
bool hasFewWideGaps(const PageLine& line) {
    constexpr int wide = 10, mostOfOne = 5, mostOfAll = 16; // quarters of a character; percent of the line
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
    const PpdRef& reference = *entry.references;
    return entry.line == reference.line && !reference.description->slots[Measure::OtherLeft] &&
           !(entry.line->formatFlags & FormatFlag::Labelled);
}

// A label is one only when the paragraph, or another of its kind, has lines that stand behind it.
void checkLabel(BlockEntry& entry) {
    PageLine& line = *entry.line;
    if (!line.referenceGap || line.referenceGap->gapFlags & GapFlag::Tab) return;
    PpdRecord& paragraph = *referenceOf(entry).description;
    FuzzyAverage*& afterLabel = paragraph.slots[Measure::AfterLabel];
    FuzzyAverage* const label = std::exchange(afterLabel, nullptr);
    PpdRecord* other = keptParagraphs();
    while (other &&
           (other == &paragraph || other->type != ParagraphType::LeftAligned || !other->slots[Measure::OtherLeft] ||
            other->uses <= paragraph.uses || !Fa_PpdMatchSameFont(paragraph, *other)))
        other = other->next;
    afterLabel = label;
    if (other) {
        line.referenceGap = nullptr;
        referenceOf(entry).description = other;
        other->uses++;
        leaveParagraph(paragraph);
        return;
    }
    if (label && label == paragraph.slots[Measure::FirstLeft] && label == paragraph.slots[Measure::OtherLeft])
        Fa_DropSlot(afterLabel, paragraph.isKept);
    if (!afterLabel) line.referenceGap = nullptr;
}

} // namespace

void AnalyseBlockRelations(TextBlockRecord& block) {
    int linesToSearch = 1000; // the lines below an entry are searched again for the next one
    for (BlockEntry* entry = block.paragraphs; entry; entry = entry->next) {
        if (isTable(*entry->line) || joinTableBeside(*entry)) continue;
        if (!isSingleLine(*entry)) {
            checkLabel(*entry);
            continue;
        }
        if (block.tabSets && block.tabSets->sets.size() >= mostTabSets) continue;
        const std::optional<TabSet> table =
            hasFewWideGaps(*entry->line) ? Fa_TryTabLayout(*entry->line) : searchTable(*entry, linesToSearch);
        if (table) Fa_AdoptTabSet(*table, block);
    }
    if (!block.tabSets || block.tabSets->sets.empty()) return;
    Fa_DescribeTabSets(*block.tabSets);
    relateTabSets(*block.tabSets);
    settleTabDescriptions(*block.tabSets);
}

// --- every line once

namespace {

// Paragraphs end where a table begins; what is left behind it is a paragraph of its own.
void cutParagraphsAtTables(TextBlockRecord& block) {
    for (BlockEntry** place = &block.paragraphs; *place;) {
        BlockEntry& entry = **place;
        PpdRef& reference = referenceOf(entry);
        if (isTable(*entry.line)) {
            leaveParagraph(*reference.description);
            *place = entry.next;
            continue;
        }
        PageLine* last = entry.line;
        for (PageLine* line = last; line && line->index <= reference.line->index && !isTable(*line);
             line = Fa_NextLine(line))
            last = line;
        reference.line = last;
        place = &entry.next;
    }
}

void markLinesOfTables(TextBlockRecord& block) {
    for (PageLine* line = block.lines.first; line; line = line->next)
        line->formatFlags &= ~uint32_t(FormatFlag::NotText);
    if (!block.tabSets) return;
    for (const TabSet* set : block.tabSets->sets)
        forLinesOf(*set, [](PageLine& line) { line.formatFlags |= FormatFlag::NotText; });
}

} // namespace

void FinishBlockRelations(TextBlockRecord& block) {
    if (block.tabSets) joinDocument(block.tabSets->relations);
    markLinesOfTables(block);
    cutParagraphsAtTables(block);
}
