/*
 * Turns a stop or comma, followed by a point that stands above it, into one colon or semicolon
 * chunk, for slanted print in which the upper point has become a chunk of its own.
 */
#include "lines/punctuation/FinishedChunks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"

namespace {

bool isRaisedPoint(const SChunk& chunk) {
    const int code = firstCharacter(&chunk);
    return code == Sign::MiddleDot || code == Sign::Bullet || code == '.';
}

// Above the mark, and no farther to the right than slanted print leans.
bool isOver(const Box& point, const Box& mark) {
    const int rise = mark.top - point.bottom;
    // With a rise of 6, the point may begin up to 3 columns beyond the mark's right edge.
    return rise > 0 && 2 * (point.left - mark.right) <= rise;
}

} // namespace

void Ln_MakeSlantedColons(WordChunk& word) {
    for (SChunk& mark : chunksOf(word)) {
        const int code = firstCharacter(&mark);
        if ((code != '.' && code != ',') || !mark.next || !isRaisedPoint(*mark.next)) continue;
        if (!isOver(mark.next->box, mark.box)) continue;
        absorbNext(mark);
        Lex_SetGuessCode(mark.guesses, code == '.' ? ':' : ';');
    }
}
