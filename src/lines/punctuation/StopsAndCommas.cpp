#include "imaging/rects/BoxSize.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <utility>

namespace {

// A slanted comma is as wide as high, too, but leaves more than half of its box white. 0: its ink was not counted.
bool isRound(const SChunk& mark) {
    const int width = Box_Width(mark.box), height = Box_Height(mark.box);
    return 5 * height <= 6 * width && (mark.ink == 0 || 2 * mark.ink >= width * height);
}

} // namespace

void Ln_FindCommas(WordChunk& word) {
    if (word.wordFlags & Word::Leader) return;
    SChunk *third = nullptr, *second = nullptr, *last = nullptr; // from the end
    for (SChunk& chunk : chunksOf(word)) {
        third = std::exchange(second, last);
        last = &chunk;
    }
    if (third && !isReadAs(*third, '.') && isReadAs(*second, '.') && isReadAs(*last, '.') &&
        last->box.bottom > second->box.bottom)
        Lex_SetGuessCode(last->guesses, ',');
}

void Ln_SettleTypewrittenStops(TextLine& line) {
    if (!line.metrics.grid) return;
    for (WordChunk& word : wordsOf(line)) {
        if (word.wordFlags & Word::Leader) continue;
        for (SChunk& mark : chunksOf(word))
            if (isReadAs(mark, ',') && isRound(mark)) Lex_SetGuessCode(mark.guesses, '.');
    }
}
