#include "output/BlockParts.h"

#include "format/LineWalkers.h"
#include "format/paragraphs/ParagraphStyles.h"

#include <utility>

BlockParts::BlockParts(TextBlockRecord& block)
    : block_(block), line_(Fa_FirstTextLine(&block)), paragraph_(block.paragraphs) {}

std::optional<BlockPart> BlockParts::next() {
    while (line_ && line_->formatFlags & FormatFlag::Written) line_ = Fa_NextTextLine(line_);
    TabSet* table = block_.tabSets && table_ < block_.tabSets->sets.size() ? block_.tabSets->sets[table_] : nullptr;
    if (table && (!line_ || table->firstLine->index <= line_->index)) {
        table_++;
        return BlockPart{table, nullptr, table->firstLine, table->lastLine};
    }
    if (!line_) return std::nullopt;
    PageLine& first = *std::exchange(line_, Fa_NextTextLine(line_)); // no line begins two parts
    while (paragraph_ && paragraph_->references->line->index < first.index) paragraph_ = paragraph_->next;
    const bool startsHere = paragraph_ && paragraph_->line->index <= first.index;
    const BlockEntry* entry = startsHere ? paragraph_ : Fa_GetBlockEntry(first, ParagraphType::LeftAligned);
    return BlockPart{nullptr, entry, entry->line, entry->references->line};
}
