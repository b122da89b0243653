#include "imaging/rects/BoxSize.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

void Ln_SettleTypewrittenStops(TextLine& line) {
    if (!line.metrics.grid) return;
    for (WordChunk& word : wordsOf(line)) {
        if (word.wordFlags & Word::Leader) continue;
        for (SChunk& mark : chunksOf(word))
            if (isReadAs(mark, ',') && 5 * Box_Height(mark.box) <= 6 * Box_Width(mark.box))
                Lex_SetGuessCode(mark.guesses, '.');
    }
}
