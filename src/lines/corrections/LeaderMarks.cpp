/*
 * Finds words that are pieces of a row of equal marks and gives all their chunks the same reading.
 * The row is measured inside the word first, and a neighbour that can continue it counts as one
 * more mark. Only a row that is long enough goes on to be settled, which sets flags that the
 * neighbours' own checks look at in turn.
 */
#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"
#include "lines/corrections/JoiningSteps.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace {

constexpr std::string_view marks = ".*-=+~";
constexpr int shortestRun = 3;

bool isMark(const Guess* guess) { return guess && isOneOf(marks, guess->name[0]); }

bool areAlike(const SChunk& mark, const SChunk& next) {
    const int slack = pageLimits().smallestTextHeight / 4 + 1;
    const int width = Box_Width(mark.box), nextWidth = Box_Width(next.box);
    // Widths of 9 and 13 still match if slack allows 4, since half of 9 - 1 is 4. Very narrow
    // marks must agree almost exactly.
    return !(next.combs && next.combs->next) && std::abs(next.box.top - mark.box.top) <= slack &&
           std::abs(next.box.bottom - mark.box.bottom) <= slack &&
           std::abs(width - nextWidth) <= std::min((std::min(width, nextWidth) - 1) / 2, slack);
}

// 0: something else stands among the marks.
int lengthOfRun(const WordChunk& word) {
    const SChunk* mark = word.schunks;
    while (mark && !(isMark(mark->guesses) && mark->next && isMark(mark->next->guesses))) mark = mark->next;
    int length = 1;
    // The last mark is also compared with the chunk behind it, whatever that reads: a tall letter
    // there makes the result 0, while one of the mark's size adds to the length.
    for (; mark && mark->next && isMark(mark->guesses); mark = mark->next, ++length)
        if (!areAlike(*mark, *mark->next)) return 0;
    return length;
}

// The mark that half of the word's chunks read, or 0.
char commonMark(const WordChunk& word) {
    const int chunks = Wc_CountSChunks(&word);
    if (chunks < shortestRun) return 0;
    for (const char mark : marks) {
        const int count = countChunks(word, [&](const SChunk& chunk) { return firstCharacter(&chunk) == mark; });
        // The half is rounded down, so 2 of 5 are enough. On a tie the mark that comes first in
        // the list wins.
        if (count >= chunks / 2) return mark;
    }
    return 0;
}

void readAs(SChunk& chunk, char mark) {
    Guess* reading = Lex_AllocGuess();
    reading->score = bestScore(chunk);
    Lex_SetGuessCode(reading, mark);
    // The new reading goes in front with the best score so far; the old ones stay behind it.
    reading->next = chunk.guesses;
    chunk.guesses = reading;
}

void Wd_MakeLeaderWord(WordChunk& word) {
    const auto isLeader = [](const WordChunk* neighbour) {
        return neighbour && neighbour->wordFlags & (Word::Leader | Word::LeaderFilled);
    };
    // Cleared first, so that the flag reflects this call and not an earlier one.
    word.wordFlags &= ~Word::LeaderFilled;
    if (!(word.wordFlags & Word::BesideText) && !isLeader(word.prev) && !isLeader(word.next)) return;
    const char mark = commonMark(word);
    if (!mark) return;
    word.passFlags |= Pass::Settled | Pass::InLexicon;
    word.wordFlags |= Word::LeaderFilled;
    for (SChunk& chunk : chunksOf(word))
        if (firstCharacter(&chunk) != mark) readAs(chunk, mark);
}

} // namespace

bool Wd_LeaderRunInNeighbour(const WordChunk& word, WordSide side, const WordChunk* neighbour) {
    if (!neighbour || !word.schunks || !neighbour->schunks) return false;
    const SChunk& own = side == WordSide::Left ? *word.schunks : *lastChunk(word);
    const SChunk& other = side == WordSide::Left ? *lastChunk(*neighbour) : *neighbour->schunks;
    const auto [lower, taller] = std::minmax({Box_Height(own.box), Box_Height(other.box)});
    // Marks under half the smallest text height may differ freely. Taller ones may not: 8 against
    // 10 fails, 9 against 10 passes.
    if (taller >= pageLimits().smallestTextHeight / 2 && taller >= lower + taller / 4) return false;
    for (const Guess& guess : readingsOf(other))
        if (isMark(&guess)) return true;
    return false;
}

bool Wd_FindLeaderRun(WordChunk& word) {
    if (!(word.wordFlags & (Word::BesideText | Word::TextSized)) || !word.schunks) return false;
    int length = lengthOfRun(word);
    if (length == 0) return false;
    // Neighbours on both sides still add only one, so a word needs two marks of its own to reach
    // the shortest run.
    if (Wd_LeaderRunInNeighbour(word, WordSide::Left, word.prev) ||
        Wd_LeaderRunInNeighbour(word, WordSide::Right, word.next))
        ++length;
    if (length < shortestRun) return false;
    Wd_MakeLeaderWord(word);
    // True also where Wd_MakeLeaderWord left the readings alone, for want of text, a leader beside
    // it or a common mark.
    return true;
}
