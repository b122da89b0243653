#pragma once

// A block as paragraphs and tables, in the order in which they are written.

#include "format/FormatRecords.h"

#include <optional>

struct BlockPart {
    TabSet* table;               // or null:
    const BlockEntry* paragraph; // then its first reference describes it
    PageLine *first, *last;
};

class BlockParts {
public:
    explicit BlockParts(TextBlockRecord&);

    // Starts at the first line that has not been marked as written. Without any the block has ended.
    std::optional<BlockPart> next();

private:
    TextBlockRecord& block_;
    PageLine* line_;
    BlockEntry* paragraph_;
    size_t table_ = 0;
};
