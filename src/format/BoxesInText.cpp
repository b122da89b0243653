#include "format/LineWalkers.h"
#include "format/PageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "pagetext/FontTable.h"
#include "text/ActiveChars.h"
#include "text/CharTable.h"

#include <algorithm>
#include <cstdlib>

namespace {

// They share some height, and the box does not stand beside the whole block.
bool reachesInto(const Box& box, const Box& text) {
    const bool startsInside = text.top < box.top && box.top < text.bottom;
    const bool endsInside = text.top < box.bottom && box.bottom < text.bottom;
    return startsInside || endsInside;
}

// One edge of the lines, and the mark of those that a box moves there
struct Side {
    int PageLine::*edge;
    uint32_t lineFlag, blockState;
};
constexpr Side leftSide{&PageLine::left, FormatFlag::BesideLeft, BlockState::LeftBox},
    rightSide{&PageLine::right, FormatFlag::BesideRight, BlockState::RightBox};

// The lines beside the box, and those around them that keep their edge.
void markLinesBeside(TextBlockRecord& block, const Box& box, const Side& side) {
    constexpr int sameEdge = 80, whiteBelow = 130; // at most, with a last line that the box still keeps short
    PageLine *first = nullptr, *last = nullptr;
    const auto keepsAway = [&](const PageLine& line) { return line.left > box.right || line.right < box.left; };
    const auto isBeside = [&](const PageLine& line) {
        if (line.baseline <= box.top || !keepsAway(line)) return false;
        const PageLine* next = Fa_NextLine(&line);
        const bool isLastBeside = first && next && !keepsAway(*next) && line.baseline < box.bottom + whiteBelow &&
                                  !Lang_CharHasFlags(lastCharacter(line), Char::EndsSentence);
        return line.baseline < box.bottom || isLastBeside;
    };
    const auto markWhileStraight = [&](PageLine* line, PageLine* (*next)(const PageLine*)) {
        for (PageLine* other = next(line); other && std::abs(other->*side.edge - line->*side.edge) < sameEdge;
             line = other, other = next(other))
            other->formatFlags |= side.lineFlag;
    };
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        if (!isBeside(*line)) continue;
        line->formatFlags |= side.lineFlag;
        if (!first) first = line;
        last = line;
    }
    if (!first) return;
    block.state |= side.blockState;
    markWhileStraight(first, Fa_PrevLine);
    markWhileStraight(last, Fa_NextLine);
}

void Fa_TestEdgeIntrusion(TextBlockRecord& block, const Box& box) {
    if (!reachesInto(box, block.text)) return;
    constexpr int margin = 40; // a picture in the column begins where its lines do, or nearly
    const auto covers = [&box](int edge) { return box.left < edge && edge < box.right; };
    if (covers(block.text.left + margin))
        markLinesBeside(block, box, leftSide);
    else if (covers(block.text.right - margin))
        markLinesBeside(block, box, rightSide);
}

// A box that takes about the width of the block
void Fa_MarkInterruption(TextBlockRecord& block, const Box& box) {
    constexpr int mostBeside = 400;
    const Box& text = block.text;
    const bool parts = box.top > text.top && box.bottom < text.bottom && box.right > text.right - mostBeside &&
                       box.left < text.left + mostBeside && box.left < text.right && box.right > text.left;
    if (!parts) return;
    PageLine* line = Fa_FirstLine(&block);
    for (PageLine* next; (next = Fa_NextLine(line)); line = next) {
        const auto isBetween = [&](int row) { return line->baseline < row && row < next->baseline; };
        if (!isBetween(box.top) && !isBetween(box.bottom)) continue;
        line->formatFlags |= FormatFlag::AboveBox;
        next->formatFlags |= FormatFlag::BelowBox;
        line->interruptHeight = next->interruptHeight = box.bottom - box.top;
        block.state |= BlockState::Interrupted;
    }
}

// The white around a capital may keep the line below it away, too.
bool standsUnderLineBeside(const PageLine& line) {
    constexpr int sameEdge = 10;
    return line.prev->formatFlags & FormatFlag::BesideLeft && std::abs(line.left - line.prev->left) < sameEdge;
}

void Fa_MarkLinesBesideBox(TextBlockRecord& block) {
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        if (!line->lineBox) continue;
        LineBox& capital = *line->lineBox;
        capital.linesBeside = 1;
        for (PageLine* beside = Fa_NextLine(line); beside; beside = Fa_NextLine(beside)) {
            const int middle = beside->baseline - Fa_Font(beside->formatFont).lineHeight / 3;
            // The box may hold the rest of the capital's word, too.
            if (beside->left < centreColumn(capital.box)) break;
            if (middle > capital.box.bottom && !standsUnderLineBeside(*beside)) break;
            beside->formatFlags |= FormatFlag::BesideLeft;
            capital.linesBeside++;
        }
    }
}

} // namespace

void Fa_MarkIntrusions(PageContext& page) {
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next) {
        if (!Fa_FirstLine(block)) continue;
        const auto test = [block](const Box& box) {
            Fa_TestEdgeIntrusion(*block, box);
            Fa_MarkInterruption(*block, box);
        };
        for (const ZoneEntry& region : page.zoneEntries) test(region.box);
        for (const TextBlockRecord* other = page.blocks.first; other; other = other->next)
            if (other != block) test(other->text);
        Fa_MarkLinesBesideBox(*block);
    }
}

// Indents stay: the leftmost line of those that follow each other stands at the edge.
void moveLinesBesideBoxes(TextBlockRecord& block) {
    const auto isBeside = [](const PageLine* line) { return line && line->formatFlags & FormatFlag::BesideLeft; };
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        if (!isBeside(line)) continue;
        int edge = line->textLeft;
        const PageLine* end = line;
        for (; isBeside(end); end = Fa_NextLine(end)) edge = std::min(edge, end->textLeft);
        for (;; line = Fa_NextLine(line)) {
            line->left = line->textLeft - edge;
            if (Fa_NextLine(line) == end) break;
        }
    }
}
