// In indexes, dictionaries and plays the first lines of paragraphs stand out to the left.

#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/paragraphs/ParagraphSteps.h"

#include <algorithm>

bool standsOut(const PageLine& line) { return line.left < lineExtent(*line.block).left + quarters(3, line); }

// A line that stands out comes behind the short end of a paragraph; one that is set in, often behind a full line.
void Fa_MarkHangingIndents(TextBlockRecord& block) {
    constexpr int fewest = 3;
    const int end = lineExtent(block).right;
    int outBehindShort = 0, outBehindFull = 0, inBehindShort = 0, inBehindFull = 0;
    bool isProse = false, wasOutBehindFull = false;
    const PageLine* line = Fa_FirstTextLine(&block);
    for (const PageLine* next; line && (next = Fa_NextTextLine(line)); line = next) {
        const bool isFull = Fa_NextLineFitEnd(*line) > end, isOut = standsOut(*next);
        outBehindShort += isOut && !isFull;
        outBehindFull += isOut && isFull;
        inBehindShort += !isOut && !isFull;
        inBehindFull += !isOut && isFull;
        isProse |= wasOutBehindFull && isOut && isFull;
        wasOutBehindFull = isOut && isFull;
    }
    const bool hangs = !isProse && inBehindFull >= std::max(fewest, inBehindShort) &&
                       outBehindShort >= std::max(fewest, 2 * outBehindFull);
    block.state = hangs ? block.state | BlockState::Hangs : block.state & ~uint32_t(BlockState::Hangs);
}
