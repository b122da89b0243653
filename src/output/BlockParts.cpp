/*
 * Walks down a block and gives out its tables and paragraphs one by one. The caller has to mark
 * the lines of a part as written before it asks for the next: next() moves on by a single line and
 * passes the rest by that mark.
 */
#include "output/BlockParts.h"

#include "format/LineWalkers.h"
#include "format/paragraphs/ParagraphStyles.h"

#include <utility>

BlockParts::BlockParts(TextBlockRecord& block)
    : block_(block), line_(Fa_FirstTextLine(&block)), paragraph_(block.paragraphs) {}

std::optional<BlockPart> BlockParts::next() {
    const auto isWritten = [](const PageLine* line) { return (line->formatFlags & FormatFlag::Written) != 0; };
    while (line_ && isWritten(line_)) line_ = Fa_NextTextLine(line_);
    const size_t tables = block_.tabSets ? block_.tabSets->sets.size() : 0;
    while (table_ < tables && isWritten(block_.tabSets->sets[table_]->firstLine)) table_++;
    TabSet* table = table_ < tables ? block_.tabSets->sets[table_] : nullptr;
    // Where both begin on the same line, the table goes first.
    if (table && (!line_ || table->firstLine->index <= line_->index)) {
        table_++;
        return BlockPart{table, nullptr, table->firstLine, table->lastLine};
    }
    if (!line_) return std::nullopt;
    PageLine& first = *std::exchange(line_, Fa_NextTextLine(line_)); // no line begins two parts
    while (paragraph_ && paragraph_->references->line->index < first.index) paragraph_ = paragraph_->next;
    // False when the next paragraph begins further down: then the line gets a left-aligned entry.
    const bool startsHere = paragraph_ && paragraph_->line->index <= first.index;
    const BlockEntry* entry = startsHere ? paragraph_ : Fa_GetBlockEntry(first, ParagraphType::LeftAligned);
    return BlockPart{nullptr, entry, entry->line, entry->references->line};
}
