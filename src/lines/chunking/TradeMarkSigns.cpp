/*
 * Joins a T and an M that stand small and raised behind a letter or digit into one trade mark
 * sign. Both must close the word or be followed by a sign, and one sign is read in a word at most.
 */
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/ChunkingSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/Signs.h"

#include <algorithm>

namespace {

bool mayRead(const SChunk& chunk, const char* letter) { return Lex_FindGuessByName(&chunk, letter); }

// Small, and well above the foot of the letter before.
bool isRaisedBehind(const SChunk& letter, const SChunk& chunk) {
    const int height = Box_Height(chunk.box);
    // The part that rises above the letter is not counted in its height: behind a letter 30 high,
    // a chunk 25 high passes if 3 rows stick out, as 100 <= 90 + 12.
    return 4 * height <= 3 * Box_Height(letter.box) + 4 * std::max(letter.box.top - chunk.box.top, 0) &&
           2 * (letter.box.bottom - chunk.box.bottom) >= height;
}

bool endsInTradeMark(const SChunk& letter) {
    const SChunk *t = letter.next, *m = t ? t->next : nullptr;
    if (!m || !letter.guesses || !startsWith(*letter.guesses, Char::Letter | Char::Digit)) return false;
    const bool isLast = !m->next || beginsWith(m->next, Char::Sign);
    return isLast && mayRead(*t, "T") && mayRead(*m, "M") && isRaisedBehind(letter, *t) && isRaisedBehind(letter, *m);
}

}

void Wd_ReadTradeMarkSign(WordChunk& word) {
    constexpr int score = 900;
    const char sign[] = {char(Sign::TradeMark), 0};
    if (!Lang_CharIsEnabled(Sign::TradeMark)) return;
    for (SChunk& letter : chunksOf(word)) {
        if (!endsInTradeMark(letter)) continue;
        // The two chunks are merged first, so that the sign becomes the only reading of both.
        Sc_MergeRun(letter.next, 2);
        Sc_FreeGuesses(letter.next);
        Lex_InsertGuess(letter.next, sign, nullptr, score);
        return;
    }
}
