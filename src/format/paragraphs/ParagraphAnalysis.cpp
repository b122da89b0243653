/*
 * Cuts a block into paragraphs in two passes, the second with what the first has found out about
 * the block. Fa_BuildParagraphs works through lists that grow as it goes: findEnd moves a
 * reference down line by line, feeds its description with measures and asks for an entry at the
 * text line behind. Where the end is in doubt, it splits off a second reference that goes on.
 * Fa_ParagraphStep then settles undecided modes, has a segmentation chosen and lets paragraphs
 * share descriptions. Later steps build on the flags and averages of earlier ones, so their order
 * matters.
 */
#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LinePositions.h"
#include "format/LineWalkers.h"
#include "format/paragraphs/ParagraphSteps.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "format/tables/BlockTabSets.h"
#include "format/tables/GapMarks.h"
#include "pagetext/FontTable.h"

#include <algorithm>

namespace {

constexpr int mostPossibleEnds = 64; // of one paragraph

struct RightEdges {
    int lineCount, spread;
};

// Of the lines before the last one, which may be short. It counts when it is the longest.
RightEdges rightEdgesOf(const PpdRef& reference) {
    const PageLine* line = reference.entry->line;
    int least = line->right, most = line->right, count = 0;
    // With right edges at 500, 502 and 300 the last line is dropped, which gives a count of 1 and
    // a spread of 2. The first line is measured but not counted.
    while (line != reference.line) {
        const PageLine* next = Fa_NextLine(line);
        if (next == reference.line && next->right < line->right) break;
        line = next;
        least = std::min(least, line->right);
        most = std::max(most, line->right);
        count++;
    }
    return {count, most - least};
}

// The block's alignClass is asked first, then how widely the right edges vary. One right edge is
// guessed from the lines alone just where the block has no class. Too few lines leave the mode
// undecided, for Fa_PropagateModes to fill in.
int Fa_GuessMode(const PpdRef& reference) {
    const PpdRecord& paragraph = *reference.description;
    const int alignClass = reference.line->block->alignClass;
    if (alignClass == AlignClass::OneRightEdge) return ParagraphMode::OneRightEdge;
    const auto quarters = [&](int count) { return Fa_QuartersToDistance(count, paragraph.font); };
    const FuzzyAverage* edge = paragraph.slots[Measure::RightEdge];
    if (edge && edge->max - edge->min > quarters(16)) return ParagraphMode::Ragged;
    const auto [lineCount, spread] = rightEdgesOf(reference);
    if (lineCount > 0 && spread > quarters(6)) return ParagraphMode::Ragged;
    if (alignClass != unset) return ParagraphMode::Undecided;
    const int enough = Fa_Font(paragraph.font).pitch == variablePitch ? 3 : 5;
    return lineCount < enough || spread > quarters(3) ? int(ParagraphMode::Undecided)
                                                      : int(ParagraphMode::OneRightEdge);
}

int countReferences(const BlockEntry& entry) {
    int count = 0;
    for (const PpdRef* reference = entry.references; reference; reference = reference->next) count++;
    return count;
}

// The paragraph may end here, or go on: another reference does.
void Fa_SplitPpdRef(PpdRef& reference) {
    PpdRef* other = Fa_NewPpdRef();
    *other = reference;
    // A copy, as samples from the lines that follow must not reach the description of the
    // paragraph that may end here.
    other->description = copiedDescription(*reference.description);
    other->isDone = false;
    other->voteOfOneRightEdge = other->voteOfRagged = ParagraphVote::GoesOn;
    // The new reference has already taken over the old next, so it slips in right behind this one
    // and Fa_BuildParagraphs comes to it next.
    reference.next = other;
    Fa_AdvancePpdRef(*other);
}

// Fa_AdvancePpdRef samples the right of a line when leaving it, so that of the last line is still
// missing. It is added here if it lies beyond the least edge known; a shorter line says nothing of
// the margin.
void noteLastRightEdge(const PpdRef& reference) {
    PpdRecord& paragraph = *reference.description;
    const int right = reference.line->right;
    const auto isBeyond = [&](int slot) {
        return paragraph.slots[size_t(slot)] && right > paragraph.slots[size_t(slot)]->min;
    };
    if (isBeyond(Measure::RightGutter)) Fa_AddGutterSample(right, right, paragraph);
    if (isBeyond(Measure::RightEdge)) Fa_AddDescriptionSample(right, paragraph, Measure::RightEdge);
}

// Moves down to where the paragraph ends, for sure or perhaps.
void findEnd(PpdRef& reference) {
    for (;;) {
        PpdRecord& paragraph = *reference.description;
        // Tried again at each line while undecided, as more lines may settle it.
        if (paragraph.mode == ParagraphMode::Undecided)
            if (const int mode = Fa_GuessMode(reference); mode != ParagraphMode::Undecided)
                Fa_SetPpdMode(paragraph, mode);
        VoteBlockRules(reference);
        const int ifOneRightEdge = Fa_ParagraphEdge(reference, ParagraphMode::OneRightEdge),
                  ifRagged = Fa_ParagraphEdge(reference, ParagraphMode::Ragged);
        const bool areAgreed = ifOneRightEdge == ifRagged;
        const PageLine* next = Fa_NextTextLine(reference.line);
        const bool mayGoOn = next && !next->referenceGap;
        reference.isOpen = !areAgreed || ifRagged != ParagraphVote::Ends;
        if (areAgreed && ifRagged == ParagraphVote::GoesOn && mayGoOn) {
            Fa_AdvancePpdRef(reference);
            continue;
        }
        // Each split adds a reference with its own description, so their number is bounded: the
        // one that reaches the bound has to end.
        if (!mayGoOn || countReferences(*reference.entry) >= mostPossibleEnds)
            reference.voteOfOneRightEdge = reference.voteOfRagged = ParagraphVote::Ends;
        else if (reference.isOpen)
            Fa_SplitPpdRef(reference);
        break;
    }
    reference.isDone = true;
    if (PageLine* next = Fa_NextTextLine(reference.line))
        Fa_GetBlockEntry(*next, ParagraphType::LeftAligned, reference.entry);
    noteLastRightEdge(reference);
}

void Fa_BuildParagraphs(TextBlockRecord& block) {
    // Does not free an earlier list; AnalyseBlockFormat does that before its second call.
    block.paragraphs = nullptr;
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line))
        line->formatFlags &= ~uint32_t(FormatFlag::Centred);
    if (PageLine* first = Fa_FirstTextLine(&block)) Fa_GetBlockEntry(*first, ParagraphType::LeftAligned);
    // Both next pointers are read after findEnd, which may just have added the entry or reference
    // they lead to.
    for (const BlockEntry* entry = block.paragraphs; entry; entry = entry->next)
        for (PpdRef* reference = entry->references; reference; reference = reference->next) findEnd(*reference);
}

// Paragraphs that are too short to tell are like those behind them, or like all others.
void Fa_PropagateModes(TextBlockRecord& block) {
    const auto setMode = [](const BlockEntry* entry, const BlockEntry* end, int mode) {
        for (; entry != end; entry = entry->next)
            for (const PpdRef* reference = entry->references; reference; reference = reference->next)
                if (reference->description->mode == ParagraphMode::Undecided)
                    Fa_SetPpdMode(*reference->description, mode);
    };
    const BlockEntry* undecided = block.paragraphs;
    int onlyMode = ParagraphMode::Undecided;
    bool isMixed = false;
    for (const BlockEntry* entry = block.paragraphs; entry; entry = entry->next) {
        for (const PpdRef* reference = entry->references; reference; reference = reference->next) {
            const int mode = reference->description->mode;
            // A mode counts just where the paragraph ends for sure under it.
            if (mode == ParagraphMode::Undecided || Fa_ParagraphEdge(*reference, mode) != ParagraphVote::Ends) continue;
            isMixed |= onlyMode != ParagraphMode::Undecided && onlyMode != mode;
            onlyMode = mode;
            // Two undecided entries before a ragged one both become ragged. Entries further down
            // wait for the next decided one.
            setMode(undecided, entry->next, mode);
            undecided = entry->next;
        }
    }
    // The tail has no decided paragraph behind it and takes the block's mode if there was just
    // one.
    if (onlyMode != ParagraphMode::Undecided && !isMixed) setMode(undecided, nullptr, onlyMode);
}

void Fa_ParagraphStep(TextBlockRecord& block) {
    Fa_PropagateModes(block);
    Fa_ChooseSegmentation(block);
    constexpr int rounds = 3; // lines that are not centred yet speak against those that begin near them
    for (int round = 0; round < rounds; round++) {
        Fa_SampleReferenceGaps(block);
        Fa_CentredLinesPass(block);
    }
    Fa_BlockAlignment(block);
    Fa_SampleReferenceGaps(block);
    // Has to come before Fa_CheckTabSets, which looks for equal descriptions among those kept.
    Fa_ShareParagraphStyles(block);
    Fa_CheckTabSets(block);
}

} // namespace

// Needs a line below. The measures at the right come from the line left behind, which is now known
// not to be the last; the left edge comes from the new one. An undecided mode collects both gutter
// and right edge, a decided one just its own.
void Fa_AdvancePpdRef(PpdRef& reference) {
    const PageLine& line = *reference.line;
    PageLine* next = Fa_NextLine(&line);
    PpdRecord& paragraph = *reference.description;
    reference.line = next;
    reference.isOpen = true;
    // White that makes room for a box would spoil the distance between lines.
    const bool isParted = next->formatFlags & FormatFlag::BelowBox || line.formatFlags & FormatFlag::AboveBox;
    if (!isParted) Fa_AddDescriptionSample(next->baseline - line.baseline, paragraph, Measure::LineDistance);
    if (paragraph.type != ParagraphType::LeftAligned) return;
    Fa_AddDescriptionSample(next->left, paragraph, Measure::OtherLeft);
    if (paragraph.mode != ParagraphMode::OneRightEdge)
        Fa_AddGutterSample(line.right, Fa_NextLineFitEnd(line), paragraph);
    if (paragraph.mode != ParagraphMode::Ragged) Fa_AddDescriptionSample(line.right, paragraph, Measure::RightEdge);
    const PageLine* behind = Fa_NextLine(next);
    paragraph.toSecondLine = behind ? behind->baseline - next->baseline : unset;
}

void AnalyseBlockFormat(TextBlockRecord& block) {
    if (!Fa_FirstLine(&block)) return;
    const int kind = block.layout.kind;
    if (kind != LayoutKind::TimeStamp && (kind < LayoutKind::Header || kind > LayoutKind::LastFooter))
        Fa_MarkGapsAndColumns(block);
    Fa_MarkHangingIndents(block);
    Fa_MarkLineGroups(block);
    Fa_DecideLineGroups(block);
    if (!block.zoneRecord) Fa_BlockTabSetPass(block); // a cell holds no table
    Fa_BuildParagraphs(block);
    if (!block.paragraphs) return;
    Fa_ParagraphStep(block);
    // Once more, with what is known of the whole block now
    measureParagraphs(block);
    for (BlockEntry* entry = block.paragraphs; entry;) entry = Fa_FreePpdRefList(*entry);
    takeLinesBetweenRows(block);
    Fa_MarkVerse(block);
    Fa_BuildParagraphs(block);
    Fa_ParagraphStep(block);
}
