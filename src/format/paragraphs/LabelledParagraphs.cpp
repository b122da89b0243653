/*
 * Turns tab sets of two columns into labelled paragraphs when a kept description already fits
 * them. The lines of a set are first measured into a trial description. If they agree with each
 * other and an equal description is found, they get paragraph entries that share it, the trial is
 * merged into it and the set is dissolved. Left-aligned paragraphs with gaps in their first line
 * but no label are handed on afterwards, so they can also join those just made from a set.
 */
#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LineSpans.h"
#include "format/paragraphs/ParagraphSteps.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "format/tables/TabSetLines.h"
#include "format/tables/TabSetVerification.h"

namespace {

bool hasLabel(const PageLine& line, const TabSet& set) {
    return Fa_CountWordsOverlapping(line, set.entries[0].left, set.entries[0].right) != 0;
}

// Tests before it adds, so a value that is too far off leaves the average as it was. The first
// value for an empty slot is taken without a test.
bool addIfNear(int value, PpdRecord& paragraph, int slot) {
    const FuzzyAverage* known = paragraph.slots[size_t(slot)];
    if (known && !Fa_NearRange(value, *known)) return false;
    Fa_AddDescriptionSample(value, paragraph, slot);
    return true;
}

bool addLine(PageLine& line, const TabSet& set, PpdRecord& paragraph) {
    if (!hasLabel(line, set)) return addIfNear(line.left, paragraph, Measure::OtherLeft);
    // Cells of a table may stand where the text of a list does, but hold less.
    constexpr int fewWords = 4;
    if (textIn(set.entries[1], line).words < fewWords) return false;
    SpanCursor text{};
    Fa_LineSpanCursor(set.entries[1], line, text);
    if (isEmpty(text)) return false;
    const Gutter end{line.right, Fa_NextLineFitEnd(line)};
    const FuzzyAverage* gutter = paragraph.slots[Measure::RightGutter];
    if (gutter && !Fa_GutterNear(end, *gutter)) return false;
    Fa_AddGutterSample(end.low, end.high, paragraph);
    return addIfNear(line.left, paragraph, Measure::FirstLeft) && addIfNear(text.left, paragraph, Measure::AfterLabel);
}

// What the lines would be as paragraphs. False: they differ.
bool describeAsParagraph(const TabSet& set, PpdRecord& paragraph) {
    const TpdRecord& table = *set.description;
    paragraph.font = table.font;
    paragraph.uses = 1;
    if (table.rowDistance)
        Fa_AddDescriptionSample(Fa_RoundedMean(*table.rowDistance), paragraph, Measure::LineDistance);
    Fa_AddDescriptionSample(set.entries[1].right, paragraph, Measure::RightEdge);
    bool areAlike = true;
    // Behind the first line that differs, areAlike stops further samples. The description is then
    // incomplete, and the caller frees it.
    forLinesOf(set, [&](PageLine& line) { areAlike = areAlike && addLine(line, set, paragraph); });
    return areAlike && paragraph.slots[Measure::AfterLabel];
}

// The last gap that begins no further right than the column does. A line whose first gap begins
// beyond that still gets this gap; one without gaps gets null.
WhiteMarkup* gapBefore(const TabEntry& column, const PageLine& line) {
    WhiteMarkup* gap = line.markup.first;
    while (gap && gap->next && gap->next->gapLeft <= column.left) gap = gap->next;
    return gap;
}

// A paragraph that begins above the line but reaches it or goes past it is cut to end right before
// it.
void endParagraphsAbove(const PageLine& line) {
    for (const BlockEntry* entry = line.block->paragraphs; entry && entry->line->index < line.index;
         entry = entry->next)
        if (entry->references->line->index >= line.index) entry->references->line = Fa_PrevLine(&line);
}

// Lines above the first label are a paragraph of their own.
void makeParagraphs(const TabSet& set, PpdRecord& kind) {
    endParagraphsAbove(*set.firstLine);
    PpdRef* reference = nullptr;
    forLinesOf(set, [&](PageLine& line) {
        line.formatFlags &= ~uint32_t(FormatFlag::NotText);
        const bool isLabelled = hasLabel(line, set);
        if (isLabelled || !reference) {
            reference = Fa_GetBlockEntry(line, ParagraphType::LeftAligned)->references;
            reference->isDone = true;
        }
        reference->line = &line;
        if (!isLabelled) return;
        line.referenceGap = gapBefore(set.entries[1], line);
        leaveParagraph(*reference->description);
        reference->description = &kind;
        kind.uses++;
    });
}

bool Fa_TabSetAsParagraph(const TabSet& set) {
    PpdRecord& paragraph = *newDescription(ParagraphType::LeftAligned);
    PpdRecord* equal = describeAsParagraph(set, paragraph) ? Fa_FindEqualPpd(paragraph) : nullptr;
    if (!equal) {
        Fa_FreePpd(paragraph);
        return false;
    }
    Fa_SetPpdMode(paragraph, equal->mode);
    makeParagraphs(set, *equal);
    Fa_MergePpdAndFree(paragraph, *equal);
    return true;
}

} // namespace

void Fa_CheckTabSets(TextBlockRecord& block) {
    if (TabSetArray* array = block.tabSets) {
        // Counts down, as dissolving a set takes it out of the array and would shift those behind
        // it.
        for (size_t i = array->sets.size(); i-- > 0;)
            if (array->sets[i]->entries.size() == 2 && Fa_TabSetAsParagraph(*array->sets[i])) dissolve(*array, i);
        if (array->sets.empty()) block.tabSets = nullptr;
    }
    for (BlockEntry* entry = block.paragraphs; entry; entry = entry->next)
        if (entry->references->description->type == ParagraphType::LeftAligned && entry->line->markup.first &&
            !entry->line->referenceGap)
            Fa_JoinLabelledParagraph(*entry);
}
