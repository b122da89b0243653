/*
 * Finishes a block once its tables are known. The block's relations move into the document's list,
 * the lines of each tab set get the NotText flag, and paragraph entries are dropped or shortened
 * so that none runs into a table.
 */
#include "format/PageSteps.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "format/tables/RelationTables.h"
#include "format/tables/TabSetLines.h"

namespace {

// Paragraphs end where a table begins; what is left behind it is a paragraph of its own.
void cutParagraphsAtTables(TextBlockRecord& block) {
    for (BlockEntry** place = &block.paragraphs; *place;) {
        BlockEntry& entry = **place;
        PpdRef& reference = *entry.references;
        if (isInTable(*entry.line)) {
            // The next entry moves into this slot, so place must not advance.
            leaveParagraph(*reference.description);
            *place = entry.next;
            continue;
        }
        PageLine* last = entry.line;
        for (PageLine* line = last; line && line->index <= reference.line->index && !isInTable(*line);
             line = Fa_NextLine(line))
            last = line;
        reference.line = last;
        place = &entry.next;
    }
}

void markLinesOfTables(TextBlockRecord& block) {
    // Cleared before the test for tab sets, so that a block without tables keeps no flags from an
    // earlier pass.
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
