#pragma once

// The blocks of a page in reading order, the cells of a table behind each other.

#include "pagetext/PageTextModel.h"

#include <algorithm>
#include <span>
#include <vector>

using Blocks = std::span<TextBlockRecord* const>;

inline std::vector<TextBlockRecord*> blocksOf(const PageContext& page) {
    std::vector<TextBlockRecord*> blocks;
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next) blocks.push_back(block);
    return blocks;
}

// Takes the first block away, with those behind it that belong to it.
template<class Test> Blocks takeGroup(Blocks& blocks, Test belongs) {
    const auto end = std::ranges::find_if_not(
        blocks.begin() + 1, blocks.end(), [&](const TextBlockRecord* block) { return belongs(*blocks[0], *block); });
    const Blocks group = blocks.first(size_t(end - blocks.begin()));
    blocks = blocks.subspan(group.size());
    return group;
}

// A block, or all cells of a table
inline Blocks takeTable(Blocks& blocks) {
    return takeGroup(blocks, [](const TextBlockRecord& first, const TextBlockRecord& block) {
        return first.zoneRecord && first.zoneRecord == block.zoneRecord;
    });
}
