/*
 * Works out how a paragraph's part of a block is aligned and how deep its lines are set in.
 * placeOf asks for the alignment first: the place within the block is judged before the one on the
 * page, and words in the margin leave only the left. Text at the left then gets its depths, which
 * are snapped to the edge and to each other and may be moved behind a label. Positions count from
 * the block's origin, so those of other blocks are shifted before they are compared.
 */
#include "output/html/ParagraphPlace.h"

#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace {

template<class Test> bool everyLine(const PageLine* line, const PageLine& last, Test test) {
    for (; line && line->index <= last.index; line = Fa_NextLine(line))
        if (!test(*line)) return false;
    return true;
}

// The text of the page, as the block counts positions
LineExtent pageExtent(const TextBlockRecord& block) {
    LineExtent page = lineExtent(block);
    for (const TextBlockRecord* other = Out_PageModel().blocks.first; other; other = other->next) {
        if (!Fa_FirstLine(other)) continue;
        // With origins at 500 and 200 the shift is 300, and the other block's 10 is 310 here.
        const int shift = other->originX - block.originX;
        page = {std::min(page.left, lineExtent(*other).left + shift),
                std::max(page.right, lineExtent(*other).right + shift)};
    }
    return page;
}

bool startAlike(const PageLine& first, const PageLine& last) {
    // A single line has nothing to be compared with, and the answer for it is false.
    const PageLine* second = &first == &last ? nullptr : Fa_NextLine(&first);
    // With just two lines the first has to be the model, or the last would be compared with
    // itself.
    const PageLine& model = second && second != &last ? *second : first; // a first line may be set in
    return second && everyLine(second, last, [&](const PageLine& line) {
               return std::abs(line.left - model.left) < quarters(4, line);
           });
}

bool endsAtRight(const PageLine& line, LineExtent frame) {
    return frame.right - line.right < std::max(quarters(8, line), (frame.right - frame.left) / 10);
}

bool standsAtRight(const PageLine& line, LineExtent frame) {
    const int width = frame.right - frame.left;
    // In a frame 900 wide a line stands at the right if it begins beyond 600, or beyond 450 when
    // it also ends near the right edge.
    return line.left - frame.left > 2 * width / 3 || (line.left - frame.left > width / 2 && endsAtRight(line, frame));
}

bool endAlike(const PageLine& first, const PageLine& last) {
    return &first != &last && everyLine(&first, last, [&](const PageLine& line) {
        return std::abs(line.right - last.right) < quarters(3, line);
    });
}

TextAlignment alignmentAtRight(const PageLine& first, const PageLine& last, LineExtent frame) {
    const bool areAtEdge = everyLine(&first, last, [&](const PageLine& line) { return endsAtRight(line, frame); });
    // Lines that begin alike but end unevenly are text at the left of a narrow place, so they are
    // set in as a whole. A single line at the edge goes to the right, since startAlike is false
    // for it.
    return areAtEdge && (!startAlike(first, last) || endAlike(first, last)) ? TextAlignment::Right
                                                                            : TextAlignment::SetIn;
}

// The line above or below it begins there, too, and is of another length.
bool startsAsNeighbour(const PageLine& line) {
    return std::ranges::any_of(std::array{Fa_PrevLine(&line), Fa_NextLine(&line)}, [&](const PageLine* other) {
        // A neighbour of about the same length doesn't count, as centred lines of one length begin
        // alike, too.
        return other && std::abs(other->left - line.left) < quarters(3, line) &&
               std::abs(other->right - line.right) > quarters(8, line);
    });
}

bool hasEvenMargins(const PageLine& line, LineExtent frame) {
    return std::abs(line.left - frame.left - (frame.right - line.right)) < quarters(8, line);
}

bool standsInMiddle(const PageLine& line, LineExtent frame) {
    const int least = std::min(quarters(24, line), (frame.right - frame.left) / 8); // large print fills more of it
    return hasEvenMargins(line, frame) && line.left - frame.left > least && !startsAsNeighbour(line);
}

// The lines above the last one may fill the frame.
bool endsInMiddle(const PageLine& first, const PageLine& last, LineExtent frame) {
    return standsInMiddle(last, frame) &&
           everyLine(&first, last, [&](const PageLine& line) { return hasEvenMargins(line, frame); });
}

// Text of the same half of the page begins close below it: some lines, or one at the same edge.
bool headsColumn(const TextBlockRecord& block, LineExtent page) {
    const PageLine &first = *Fa_FirstLine(&block), &last = *Fa_LastLine(&block);
    for (const TextBlockRecord* other = Out_PageModel().blocks.first; other; other = other->next) {
        const PageLine* below = other == &block ? nullptr : Fa_FirstLine(other);
        if (!below) continue;
        const int distance = baselineOnPage(*below) - baselineOnPage(last);
        const int left = other->originX + below->left - block.originX;
        const bool isColumn = Fa_NextLine(below) || std::abs(left - first.left) < quarters(3, first);
        // Baselines grow downwards, so the distance is positive for a block below. It has to begin
        // before the last line ends, or it isn't under it.
        if (isColumn && distance > 0 && distance < 3 * Fa_Font(last.formatFont).lineHeight && left < last.right &&
            left - page.left > (page.right - page.left) / 3)
            return true;
    }
    return false;
}

// A page number, a footer or a sender's address is a small block of its own.
TextAlignment alignmentOnPage(const TextBlockRecord& block) {
    constexpr int mostLines = 6;
    const PageLine &first = *Fa_FirstLine(&block), &last = *Fa_LastLine(&block);
    // Lines that begin alike and end unevenly are plain text at the left. A single line passes
    // this check and is judged by its place on the page.
    if (block.zoneRecord || last.index - first.index >= mostLines ||
        (startAlike(first, last) && !endAlike(first, last)))
        return TextAlignment::Left;
    const LineExtent page = pageExtent(block);
    if (everyLine(&first, last, [&](const PageLine& line) { return standsAtRight(line, page); }))
        return headsColumn(block, page) ? TextAlignment::Left : TextAlignment::Right;
    const bool isCentred = everyLine(&first, last, [&](const PageLine& line) { return standsInMiddle(line, page); });
    return isCentred ? TextAlignment::Centre : TextAlignment::Left;
}

TextAlignment alignmentOf(const BlockPart& part) {
    const PageLine& first = *part.first;
    const auto isWhole = [&](const PageLine& line) { return &line == part.last || !endsInsideWord(line); };
    if (!everyLine(&first, *part.last, isWhole)) return TextAlignment::Left; // only full lines divide their words
    const LineExtent block = lineExtent(*first.block);
    // Outweighs the type Centred below: the line begins within a character of the left edge and
    // leaves more than four characters free at its right.
    const bool startsLeft =
        first.left - block.left < quarters(4, first) && block.right - first.right > quarters(16, first);
    if (part.paragraph->references->description->type == ParagraphType::Centred && !startsLeft)
        return TextAlignment::Centre;
    if (everyLine(&first, *part.last, [&](const PageLine& line) { return standsAtRight(line, block); }))
        return alignmentAtRight(first, *part.last, block);
    if (endsInMiddle(first, *part.last, block)) return TextAlignment::Centre;
    // This looks at the whole block, so parts of one block that get here share the answer.
    return alignmentOnPage(*first.block);
}

// The text behind a label begins where the other lines do.
ParagraphPlace withLabel(const ParagraphPlace& place, const BlockPart& part, int edge) {
    const PageLine& first = *part.first;
    const WhiteMarkup* gap = first.referenceGap;
    if (!gap || gap->leader[0]) return place;
    // A line at 120 whose gap ends at 160, with the edge at 100 and textLeft at 120, goes on at 20
    // + 40 = 60 behind the edge.
    const int behindLabel = first.left - edge + gap->gapRight - first.textLeft;
    // Further lines have to begin about where the text behind the label does, or deeper. A line
    // alone needs a marker that is no initial, or a gap wider than one and a half characters.
    const bool isLabel = &first != part.last ? place.otherLines > behindLabel - quarters(3, first)
                                             : (Fa_LineStartsWithMarker(first) && !startsWithInitial(first)) ||
                                                   gap->gapRight - gap->gapLeft > quarters(6, first);
    return isLabel ? ParagraphPlace{TextAlignment::Left, place.firstLine, behindLabel, gap} : place;
}

} // namespace

ParagraphPlace placeOf(const BlockPart& part, const MarginWords& margin) {
    const PageLine &first = *part.first, *second = &first == part.last ? nullptr : Fa_NextLine(&first);
    const TextAlignment alignment = margin.standsBesideMargin(first) ? TextAlignment::Left : alignmentOf(part);
    const LineExtent block = lineExtent(*first.block);
    if (alignment == TextAlignment::SetIn) return {alignment, first.left - block.left, first.left - block.left};
    if (alignment != TextAlignment::Left) return {alignment};
    // Where margin words come first, the text starts behind them, so the depths are those of the
    // text and not of the words.
    const int firstStart = margin.startOfText(first), otherStart = second ? margin.startOfText(*second) : firstStart;
    // Two lines that both begin in the right half are measured from the leftmost of them, or the
    // way from the block's edge would be taken for an indent.
    const bool isOtherColumn = second && std::min(first.left, second->left) > (block.left + block.right) / 2;
    const int edge = isOtherColumn ? std::min(first.left, second->left) : block.left, slight = quarters(5, first);
    // With slight at 50, a depth of 30 becomes 0, and a first line at 90 joins others at 120.
    const auto snapped = [slight](int depth, int near) { return std::abs(depth - near) < slight ? near : depth; };
    ParagraphPlace place{.firstLine = snapped(firstStart - edge, 0)};
    if (second || margin.standsBesideMargin(first)) {
        place.otherLines = snapped(otherStart - edge, 0);
        // Has to follow the line above, as the first line is drawn to the depth that the others
        // have after snapping.
        place.firstLine = snapped(place.firstLine, place.otherLines);
    } else if (place.firstLine > quarters(40, first)) {
        place.otherLines = place.firstLine; // no first line is set in so far: what wraps stays below it
    }
    // The gap behind margin words must not be taken for one behind a label.
    return margin.gapIn(first) ? place : withLabel(place, part, edge);
}
