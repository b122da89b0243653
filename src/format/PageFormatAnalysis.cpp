/*
 * Runs the steps that turn a read page into paragraphs, tabs and columns, in the order in which
 * they depend on each other. Fonts and stray signs are settled first, then the blocks are measured
 * and perhaps joined, and only then is each analysed. The Done flag keeps a block's analysis from
 * being repeated.
 */
#include "format/PageAnalysis.h"

#include "engine/Interaction.h"
#include "engine/Parameters.h"
#include "format/AnalysisPolls.h"
#include "format/PageSteps.h"
#include "format/paragraphs/ParagraphSteps.h"

namespace {

void joinBlocks(PageContext& page) {
    page.pageFlags |= PageFlag::JoinsBlocks;
    Fa_JoinColumnBlocks(page);
    Fa_UpdateColumnBounds(page);
}

void analyseBlock(TextBlockRecord& block) {
    if (block.state & BlockState::Done) return;
    AnalyseBlockFormat(block);
    AnalyseBlockRelations(block);
    FinishBlockRelations(block);
    block.state |= BlockState::Done;
    for (const BlockEntry* entry = block.paragraphs; entry; entry = entry->next)
        entry->references->line->formatFlags |= FormatFlag::EndsParagraph;
}

const PpdRef* lastParagraph(const TextBlockRecord& block) {
    const BlockEntry* entry = block.paragraphs;
    while (entry && entry->next) entry = entry->next;
    return entry ? entry->references : nullptr;
}

// Unless the text reaches down to the foot of the page and its last paragraph has no end there.
bool isLastParagraphClosed(const PageContext& page) {
    constexpr int deepFoot = 762;
    if (!page.blocks.last || page.text.bottom - page.frame.bottom > deepFoot) return true;
    const PpdRef* paragraph = lastParagraph(*page.blocks.last);
    const TabSetArray* tables = page.blocks.last->tabSets;
    // A table whose last line lies below the last paragraph's line ends the text in place of that
    // paragraph.
    const bool endsWithTable =
        paragraph && tables && !tables->sets.empty() && tables->sets.back()->lastLine->index > paragraph->line->index;
    return !paragraph || endsWithTable || paragraph->description->type != ParagraphType::LeftAligned ||
           !paragraph->isOpen;
}

} // namespace

void Fa_AnalysePage(PageContext& page, bool isShort) {
    restartPolls();
    Eng_Interact(Interaction::Progress);
    if (!page.orientation || page.isRelative) return;
    MergeFontChanges(page);
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next) {
        if (!(block->state & BlockState::Done)) styleShortWords(page, *block);
        AssignBlockFont(*block);
        Fa_CleanLines(*block);
    }
    Fa_MeasureTextBlocks(page);
    // Joining needs measured frames and positions that still count from the page, so it stands
    // before PrepareTextBlock, which makes them relative to each block.
    if (Eng_GetParam(Param::JoinBlocks)) joinBlocks(page);
    // A short run ends here: no paragraphs are sought, and paragraphIsClosed stays as it was.
    if (isShort) return;
    PrepareTextBlock(page);
    for (TextBlockRecord* block = page.blocks.first; block && Eng_IsPageTextWanted(); block = block->next)
        analyseBlock(*block);
    page.paragraphIsClosed = isLastParagraphClosed(page);
}
