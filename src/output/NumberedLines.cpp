/*
 * Recognises a block of line numbers and groups it with the text that it numbers. areNumbers
 * judges a block by its characters alone. takeNumberedLines asks this of the first block, then
 * decides on others by where they stand, remembering the last long text it accepted.
 */
#include "output/NumberedLines.h"

#include "format/LineSpans.h"
#include "format/LineWalkers.h"

#include <algorithm>

bool areNumbers(const TextBlockRecord& block) {
    constexpr int fewest = 10, mostDigits = 3;
    int lines = 0, digits = 0, characters = 0;
    for (const PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        const std::span<const PageChar> number = charsOf(*line);
        // One gap within a line or a fourth character rules out the whole block.
        if (line->markup.first || number.size() > mostDigits) return false;
        lines++;
        characters += int(number.size());
        digits += int(std::ranges::count_if(
            number, [](const PageChar& character) { return character.code >= '0' && character.code <= '9'; }));
    }
    // A quarter may be misread: of 20 characters, 15 digits are enough.
    return lines >= fewest && 4 * digits >= 3 * characters;
}

namespace {

int firstBaseline(const TextBlockRecord& block) { return baselineOnPage(*Fa_FirstLine(&block)); }
int lastBaseline(const TextBlockRecord& block) { return baselineOnPage(*Fa_LastLine(&block)); }

bool standsBeside(const TextBlockRecord& numbers, const TextBlockRecord& text) {
    // A text without lines fails here first, before its baselines are asked for.
    return Fa_FirstLine(&text) && text.originX + lineExtent(text).left > numbers.originX + lineExtent(numbers).right &&
           firstBaseline(text) <= lastBaseline(numbers) && lastBaseline(text) >= firstBaseline(numbers);
}

bool isColumn(const TextBlockRecord& text) {
    constexpr int fewestLines = 16; // more than the parties to a case take beside its number
    int lines = 0;
    for (const PageLine* line = Fa_FirstLine(&text); line; line = Fa_NextLine(line)) lines++;
    return lines >= fewestLines;
}

} // namespace

Blocks takeNumberedLines(Blocks& blocks) {
    // The list must not be empty.
    if (!areNumbers(*blocks[0])) return {};
    const TextBlockRecord* column = nullptr; // the next one has no rows with it
    return takeGroup(blocks, [&](const TextBlockRecord& numbers, const TextBlockRecord& text) {
        if (!standsBeside(numbers, text)) return !column && areNumbers(text); // of the page below, in one text with it
        // Text to the right of the accepted column, with rows in common, is a second column and
        // stays out.
        if (column && standsBeside(*column, text)) return false;
        // Shorter blocks are accepted without being remembered, so other text may still follow
        // beside them.
        if (isColumn(text)) column = &text;
        return true;
    });
}
