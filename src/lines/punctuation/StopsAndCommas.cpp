#include "imaging/rects/BoxSize.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

namespace {

// A slanted comma is as wide as high, too, but leaves more than half of its box white. 0: its ink was not counted.
bool isRound(const SChunk& mark) {
    const int width = Box_Width(mark.box), height = Box_Height(mark.box);
    return 5 * height <= 6 * width && (mark.ink == 0 || 2 * mark.ink >= width * height);
}

} // namespace

void Ln_SettleTypewrittenStops(TextLine& line) {
    if (!line.metrics.grid) return;
    for (WordChunk& word : wordsOf(line)) {
        if (word.wordFlags & Word::Leader) continue;
        for (SChunk& mark : chunksOf(word))
            if (isReadAs(mark, ',') && isRound(mark)) Lex_SetGuessCode(mark.guesses, '.');
    }
}
