/*
 * Decides whether text runs around a picture by counting the lines beside it, and those above and
 * below that reach past its sides. A side is given only if text stands at just the other one and
 * more than two thirds of the lines in the picture's columns run on over there.
 */
#include "output/html/TextAround.h"

#include "format/LineWalkers.h"
#include "pagetext/FontTable.h"

bool isCaptionOf(const TextBlockRecord& block, const ZoneEntry& picture) {
    const LayoutValues& layout = block.layout;
    return layout.kind == LayoutKind::CaptionOrInset && layout.reference == picture.objectId &&
           !(layout.flags & LayoutFlag::CaptionAbove);
}

std::string_view sideInText(const ZoneEntry& picture, const PageContext& page) {
    constexpr int clearly = 50; // tenths of a millimetre; a column may be a little wider than its picture
    const Box& place = picture.box;
    int atLeft = 0, atRight = 0;                     // lines beside it
    int inItsColumns = 0, fromLeft = 0, toRight = 0; // lines above and below it, and how many of them run on past it
    for (const TextBlockRecord* block = page.blocks.first; block; block = block->next) {
        // A caption below would count among the lines in the picture's columns, and one that
        // doesn't run on past it would tip the balance.
        if (isCaptionOf(*block, picture)) continue;
        for (const PageLine* line = Fa_FirstLine(block); line; line = Fa_NextLine(line)) {
            const int left = block->originX + line->textLeft, right = block->originX + line->right;
            const int middle = baselineOnPage(*line) - Fa_Font(line->formatFont).lineHeight / 4;
            const bool isAtLeft = right <= place.left, isAtRight = left >= place.right;
            if (place.top < middle && middle < place.bottom) {
                // One line across the picture's own columns at its height is enough to rule out
                // both sides.
                if (!isAtLeft && !isAtRight) return {};
                ++(isAtLeft ? atLeft : atRight);
            } else if (!isAtLeft && !isAtRight) {
                ++inItsColumns;
                fromLeft += left < place.left - clearly;
                toRight += right > place.right + clearly;
            }
        }
    }
    // Three of four lines are enough (9 > 8), two of three aren't (6 > 6 fails). Without lines
    // above or below, the test fails as well.
    if (atLeft > 0 && atRight == 0 && 3 * fromLeft > 2 * inItsColumns) return "right";
    return atRight > 0 && atLeft == 0 && 3 * toRight > 2 * inItsColumns ? "left" : "";
}
