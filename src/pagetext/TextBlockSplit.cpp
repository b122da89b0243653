/*
 * Divides a text block after a line or at a column, and builds new blocks from words of existing
 * ones. Both ways deal parts of lines out to BlockText collectors, which fill a block only later.
 * For a division, split refuses while nothing has changed if a side is empty, then makes room in
 * the reading order and links the new block right behind the old one. ZoneBlocks gathers over
 * several calls of take and touches the page only in appendToPage.
 */
#include "pagetext/TextBlockSplit.h"

#include "pagetext/BlockText.h"
#include "pagetext/PageModelChains.h"

#include <algorithm>
#include <set>
#include <utility>

namespace {

// Makes room in the reading order behind a place.
void moveOrderBehind(PageContext& page, int place) {
    // The comparison adds 1 or 0: behind place 3, a 4 becomes 5 and a 3 stays, so that 4 is free.
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next)
        block->zoneSequence += block->zoneSequence > place;
    for (ZoneEntry& entry : page.zoneEntries) entry.order += entry.order > place;
}

int lastPlace(const PageContext& page) {
    int last = 0;
    for (const TextBlockRecord* block = page.blocks.first; block; block = block->next)
        last = std::max(last, block->zoneSequence);
    for (const ZoneEntry& entry : page.zoneEntries) last = std::max(last, entry.order);
    return last;
}

// The two gaps bound the part; null stands for the start or the end of the line.
LinePart whole(const PageLine& line) { return {&line, nullptr, nullptr}; }

// Lines that are written in place of a word go with it.
void shareInsertedLines(TextBlockRecord& block, TextBlockRecord& rest) {
    std::set<int> moved;
    for (const PageLine* line = rest.lines.first; line; line = line->next) {
        // The line carries the sequence of its first word, each gap that of the word behind it.
        moved.insert(line->sequence);
        for (const WhiteMarkup* gap = line->markup.first; gap; gap = gap->next) moved.insert(gap->sequence);
    }
    const Chain<PageLine> inserted = std::exchange(block.insertedLines, {});
    for (PageLine *line = inserted.first, *next; line; line = next) {
        next = std::exchange(line->next, nullptr);
        TextBlockRecord& owner = moved.contains(line->sequence) ? rest : block;
        line->block = &owner;
        link(owner.insertedLines, *line);
    }
}

std::optional<int> split(PageContext& page, TextBlockRecord& block, BlockText& before, BlockText& behind) {
    if (before.isEmpty() || behind.isEmpty()) return {};
    // Taken before giveTo changes the block, as both halves get the same room.
    const LineRoom room = roomAround(block);
    moveOrderBehind(page, block.zoneSequence);
    TextBlockRecord& rest = page.blockStore.emplace_back(block);
    rest.objectId = lowestFreeNumber(page);
    rest.zoneSequence = block.zoneSequence + 1;
    // The copy would otherwise share this chain with the old block.
    rest.insertedLines = {};
    before.giveTo(block, room);
    behind.giveTo(rest, room);
    shareInsertedLines(block, rest);
    block.changeMarks |= BlockChange::LinesChanged;
    rest.changeMarks |= BlockChange::LinesChanged;
    // The new block already has the old next from the copy.
    block.next = &rest;
    if (page.blocks.last == &block) page.blocks.last = &rest;
    return rest.objectId;
}

} // namespace

std::optional<int> splitAfterLine(PageContext& page, int number, int lastLine) {
    TextBlockRecord* block = findBlock(page, number);
    if (!block) return {};
    BlockText before(page), behind(page);
    for (const PageLine* line = block->lines.first; line; line = line->next)
        (line->index <= lastLine ? before : behind).add(whole(*line));
    return split(page, *block, before, behind);
}

std::optional<int> splitAtColumn(PageContext& page, int number, int x) {
    TextBlockRecord* block = findBlock(page, number);
    if (!block) return {};
    BlockText before(page), behind(page);
    for (const PageLine* line = block->lines.first; line; line = line->next) {
        // Stops at the first gap that ends at x or beyond, so a word that x runs through stays on
        // the left: with gaps ending at 120 and 200 and x at 180, the cut is the second.
        const WhiteMarkup* cut = line->markup.first;
        while (cut && cut->gapRight < x) cut = cut->next;
        const LinePart left{line, nullptr, cut}, right{line, cut, nullptr};
        if (line->left >= x)
            behind.add(whole(*line));
        else if (!cut || right.isEmpty())
            before.add(whole(*line));
        else {
            if (!left.isEmpty()) before.add(left);
            behind.add(right);
        }
    }
    return split(page, *block, before, behind);
}

bool ZoneBlocks::take(int number, int zone, int firstWord, int lastWord) {
    if (findBlock(page_, zone)) return false;
    const TextBlockRecord* block = findBlock(page_, number);
    const auto isWanted = [&](int sequence) { return firstWord <= sequence && sequence <= lastWord; };
    bool hasTaken = false;
    for (const PageLine* line = block ? block->lines.first : nullptr; line; line = line->next) {
        const WhiteMarkup *before = nullptr, *after = line->markup.first;
        if (!isWanted(line->sequence)) {
            // Finds the gap before the first wanted word. Of words 7, 8, 9, 10 with 8 to 9 wanted,
            // the part lies between the gaps of 8 and 10. Only one unbroken run is taken from a
            // line.
            for (before = after; before && !isWanted(before->sequence);) before = before->next;
            if (!before) continue;
            after = before->next;
        }
        while (after && isWanted(after->sequence)) after = after->next;
        const LinePart words{line, before, after};
        if (words.isEmpty()) continue;
        // The first take for a zone fixes its room; later ones only add lines.
        blocks_.try_emplace(zone, page_, roomAround(*block)).first->second.text.add(words);
        hasTaken = true;
    }
    return hasTaken;
}

void ZoneBlocks::appendToPage() {
    for (auto& [zone, made] : blocks_) {
        TextBlockRecord& block = page_.blockStore.emplace_back();
        block.objectId = zone;
        // Asked anew for each block, after the one before is linked: with 10 as the last place,
        // zones 4 and 7 get 11 and 12.
        block.zoneSequence = lastPlace(page_) + 1;
        made.text.giveTo(block, made.room);
        link(page_.blocks, block);
    }
    blocks_.clear();
}
