#include "lines/chunking/ChunkingSteps.h"
#include "lines/fonts/GlyphRuns.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <cstring>
#include <optional>

namespace {

// Drifts of a stroke's foot, in 1/1024 pixels for each row. Slashes have -225 to -400, upright letters -130 to 180;
// letters of slanted print lean as slashes do. Thick slashes may have -180, but so has an italic 1 behind upright
// letters.
constexpr int leastOfSlash = -200, leastWithinWord = -165, mostOfUpright = -130;

bool isStroke(const Guess& guess) { return isOneCharacter(guess) && std::strchr("/1lI|i", guess.name[0]); }
bool isSlash(const Guess& guess) { return nameOf(guess) == "/"; }

// Letters that look the same in slanted print have no vote.
bool isUpright(const WordChunk& word) {
    int upright = 0, slanted = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        if (!chunk.guesses || isStroke(*chunk.guesses)) continue;
        upright += chunk.guesses->codePair.slant < 0;
        slanted += chunk.guesses->codePair.slant > 0;
    }
    return upright > slanted;
}

template<class Test> void dropReadings(SChunk& chunk, Test test) {
    for (Guess* guess = chunk.guesses; guess;) {
        Guess* next = guess->next;
        if (test(*guess)) {
            Sc_DetachGuess(&chunk, guess);
            Lex_FreeGuess(guess);
        }
        guess = next;
    }
}

void readAsSlash(SChunk& chunk) {
    const int score = chunk.guesses->score;
    Guess* slash = Lex_FindGuessByName(&chunk, "/");
    if (!slash) slash = Lex_InsertGuess(&chunk, "/", nullptr, score); // a rim of its neighbour hides it
    if (!slash) return;
    Sc_PromoteToFront(&chunk, slash);
    Lex_SetGuessScore(slash, score);
    dropReadings(chunk, [](const Guess& guess) { return isStroke(guess) && !isSlash(guess); });
}

} // namespace

void Wd_JudgeStrokesByLean(WordChunk& word) {
    std::optional<bool> upright;
    for (SChunk& chunk : chunksOf(word)) {
        if (!chunk.guesses || !isStroke(*chunk.guesses)) continue;
        const std::optional<int> drift = Font_RunDrift(Font_RunProfile(chunk, 0));
        if (!drift) continue;
        const bool isWithinWord = &chunk != word.schunks && chunk.next;
        if (*drift >= mostOfUpright) {
            const auto readings = readingsOf(chunk);
            if (!std::ranges::all_of(readings, isSlash)) dropReadings(chunk, isSlash);
        } else if (*drift <= (isWithinWord ? leastWithinWord : leastOfSlash)) {
            if (!upright) upright = isUpright(word);
            if (*upright) readAsSlash(chunk);
            // The line network takes many a slash of slanted print for an l.
            if (isWithinWord && isSlash(*chunk.guesses)) chunk.guesses->evidence |= Evidence::Settled;
        }
    }
}
