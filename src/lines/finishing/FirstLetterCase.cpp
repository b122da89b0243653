/*
 * Decides whether the first letter of a word is a capital or a small one where both have the same
 * shape, by how far it rises above the low letters behind it. readCaseOfFirst skips leading signs,
 * collects those letters and compares the medians of their height and bottom with the first
 * letter, measured without its accent. If the evidence is thin or the height lies between the two
 * cases, the reading stays.
 */
#include "lines/finishing/ReadingDecisions.h"

#include "classify/DottedStem.h"
#include "classify/languages/CharTables.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "lines/corrections/ChunkReadings.h"
#include "text/ChunkRuns.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace {

// The stroke of ø reaches beyond the lines.
bool isStruckO(int code) { return code == 0xF8 && Lang_CodePage() == WindowsPage::Western; }

bool isLowLetter(const SChunk* chunk) {
    return beginsWith(chunk, Char::Small) && !isStruckO(firstCharacter(chunk)) &&
           Lang_CharShapeClass(firstCharacter(chunk), Shape::Top | Shape::Bottom) == (Shape::TopX | Shape::OnBase);
}

// The first row of the letter below its accent. None where the two have run together.
std::optional<int> topOfBody(const SChunk& chunk) {
    const int height = Box_Height(chunk.box);
    if (!Lang_CharHasAttr(firstCharacter(&chunk), Look::Stacked)) return chunk.box.top;
    std::vector<bool> hasInk(size_t(height), false);
    forEachInkRun(chunk, [&](int row, int, int) { hasInk[size_t(row - chunk.box.top)] = true; });
    // Searches upwards from the middle for the gap below the accent. In a box 40 rows high that
    // starts at row 100, an empty row 9 makes the body start at row 110.
    for (int row = height / 2; row > 0; --row)
        if (!hasInk[size_t(row)]) return chunk.box.top + row + 1;
    return std::nullopt;
}

// Also í and π, whose pictures are learnt apart.
bool looksAsOtherCase(int code) {
    constexpr int smallPi = 0xF0;
    const int small = Lang_CharHasFlags(code, Char::Capital) ? Lang_OtherCaseChar(code) : code;
    if (Lang_CodePage() == WindowsPage::Greek) return small == smallPi; // θ, φ and ψ are tall themselves
    if (isStruckO(small)) return false;
    const int base = Lang_CharLookAlikeKey(small);
    return Lang_CaseTwin(code) || (base && base != small && (base == 'i' || Lang_CaseTwin(base)));
}

}

void readCaseOfFirst(WordChunk& word) {
    constexpr size_t fewest = 2, enough = 5;
    SChunk* first = word.schunks;
    while (beginsWith(first, Char::Sign)) first = first->next;
    if (!beginsWith(first, Char::Letter) || !isOneCharacter(*first->guesses)) return;
    const int code = firstCharacter(first), other = Lang_OtherCaseChar(code);
    if (code == 'j' && lacksDot(*first) && Lex_FindGuessByName(first, "J")) Lex_SetGuessCode(first->guesses, 'J');
    if (!looksAsOtherCase(code) || !Lang_CharIsEnabled(other) || isSlanted(word)) return;

    std::vector<const SChunk*> low;
    for (const SChunk* chunk = first->next; chunk && low.size() < enough; chunk = chunk->next)
        if (isLowLetter(chunk)) low.push_back(chunk);
    const std::optional<int> top = topOfBody(*first);
    // Two low letters are the least that count, and five are enough.
    if (low.size() < fewest || !top) return;
    const int xHeight = medianOf(low, [](const SChunk* one) { return Box_Height(one->box); });
    const int base = medianOf(low, [](const SChunk* one) { return one->box.bottom; });
    // Rows count downwards, and both ends belong to the letter, hence the 1. Taking the higher of
    // the two bottoms keeps a tail, as of p, from passing for height.
    const int excess = std::min(base, first->box.bottom) - *top + 1 - xHeight;
    // With an x-height of 24, an excess of 4 or more is tall and one from -2 to 2 is low; 3
    // decides nothing. A letter from row 71 to a base at 100 has 100 - 71 + 1 - 24 = 6 and is
    // tall.
    const bool isTall = 6 * excess >= xHeight, isLow = 12 * std::abs(excess) <= xHeight;
    const bool isCapital = Lang_CharHasFlags(code, Char::Capital);
    // A reading that already fits is settled as well, not just one that changes.
    if (isTall || isLow) settleAs(*first, isCapital == isTall ? code : other);
}
