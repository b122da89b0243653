/*
 * Merges blocks that continue each other down a column, and narrows the columns of a set to their
 * text. Both passes walk the page's chain of blocks, where a block that starts a column set holds
 * the columns' spans for itself and for those behind it, up to the next such block.
 */
#include "format/PageSteps.h"
#include "pagetext/PageTextModel.h"
#include "pagetext/TextBlockJoin.h"

#include <algorithm>

namespace {

bool isInColumn(const TextBlockRecord& block) {
    const bool isText = block.layout.kind == LayoutKind::Text || block.layout.kind == LayoutKind::Headline;
    return isText && !(block.layout.flags & (LayoutFlag::Cell | LayoutFlag::Text));
}

bool followsInColumn(const TextBlockRecord& block, const TextBlockRecord& next, int columnWidth) {
    // The width that both take together, so a block that is shifted sideways is kept out: a column
    // of 600 allows 780.
    const int width = std::max(block.text.right, next.text.right) - std::min(block.text.left, next.text.left);
    return !startsColumnSet(next) && isInColumn(block) && isInColumn(next) &&
           block.layout.columnIndex == next.layout.columnIndex && block.text.bottom < next.text.top &&
           width <= columnWidth * 130 / 100;
}

// Of the blocks that stand in one of the set's columns
ColumnSpan Fa_ColumnExtent(const TextBlockRecord& head, int column) {
    // Starts inverted, so a column without blocks keeps first above last and the caller leaves it
    // alone.
    ColumnSpan extent{32767, -1};
    for (const TextBlockRecord* block = &head; block && (block == &head || !startsColumnSet(*block));
         block = block->next) {
        if (block->layout.columnIndex != column || block->layout.kind == LayoutKind::CaptionOrInset) continue;
        extent.first = std::min(extent.first, block->text.left);
        extent.last = std::max(extent.last, block->text.right);
    }
    return extent;
}

} // namespace

void Fa_JoinColumnBlocks(PageContext& page) {
    int columnWidth = 0;
    for (TextBlockRecord* block = page.blocks.first; block;) {
        const LayoutValues& layout = block->layout;
        // The width then holds for the blocks behind, until another set starts.
        if (startsColumnSet(*block) && size_t(layout.columnIndex) < layout.points.size()) {
            const ColumnSpan& column = layout.points[size_t(layout.columnIndex)];
            columnWidth = column.last - column.first;
        }
        const bool isJoined = block->next && followsInColumn(*block, *block->next, columnWidth) &&
                              Zone_JoinTextBlocks(page, block->objectId, block->next->objectId);
        // After a join the same block is tried with its new neighbour, so a whole run can become
        // one.
        if (!isJoined) block = block->next;
    }
}

void Fa_UpdateColumnBounds(PageContext& page) {
    for (TextBlockRecord* head = page.blocks.first; head; head = head->next) {
        if (!startsColumnSet(*head) || !isInColumn(*head)) continue;
        for (size_t i = 0; i < head->layout.points.size(); i++) {
            ColumnSpan& column = head->layout.points[i];
            const ColumnSpan extent = Fa_ColumnExtent(*head, int(i));
            // This only narrows: a column from 100 to 500 takes 120 to 480, but stays unchanged
            // for 90 to 480.
            if (extent.first <= extent.last && column.first <= extent.first && extent.last <= column.last)
                column = extent;
        }
    }
}
