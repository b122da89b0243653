#include "lines/finishing/ReadingDecisions.h"

#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"

#include <utility>

namespace {

void freeAll(Guess* guess) {
    while (guess) Lex_FreeGuess(std::exchange(guess, guess->next));
}

// The reading that says "not read", unless a reading before it is well known.
Guess* findUnread(const SChunk& chunk, uint32_t wellKnown) {
    for (Guess& guess : readingsOf(chunk)) {
        if (isUnread(guess)) return &guess;
        if (guess.evidence & wellKnown) return nullptr;
    }
    return nullptr;
}

bool isUnreadable(const WordChunk& word) {
    if (word.passFlags & Pass::InLexicon) return false;
    const bool isInside = word.prev && word.next;
    const uint32_t wellKnown = Evidence::WellKnown | (isInside ? int(Evidence::Store) : 0);
    for (const SChunk& chunk : chunksOf(word)) {
        if (!findUnread(chunk, wellKnown)) return false;
    }
    return true;
}

void keepOnly(SChunk& chunk, Guess* kept) {
    for (Guess* guess = chunk.guesses; guess;) {
        Guess* next = guess->next;
        if (guess != kept) Lex_FreeGuess(guess);
        guess = next;
    }
    kept->next = nullptr;
    chunk.guesses = kept;
}

} // namespace

bool Wd_KeepOneReading(WordChunk* word) {
    const bool unreadable = isUnreadable(*word);
    bool allUnread = true;
    for (SChunk& chunk : chunksOf(*word)) {
        if (unreadable)
            keepOnly(chunk, findUnread(chunk, 0));
        else if (chunk.guesses)
            keepOnly(chunk, chunk.guesses);
        allUnread = allUnread && chunk.guesses && isUnread(*chunk.guesses);
    }
    return allUnread;
}

void Wd_CollapseUnreadWord(WordChunk* word) {
    if (!(word->lexiconFlags & LexFlag::NotSearched)) return;
    int chunks = 0, withoutReading = 0, marks = 0;
    for (const SChunk& chunk : chunksOf(*word)) {
        ++chunks;
        if (!chunk.guesses)
            ++withoutReading;
        else if (chunk.guesses->name[0] == '.' || chunk.guesses->name[0] == ',')
            ++marks;
    }
    if (withoutReading <= 1 || (withoutReading <= 4 && chunks / 2 >= marks + withoutReading)) return;
    SChunk* first = word->schunks;
    if (first->next) Sc_DestroyChain(std::exchange(first->next, nullptr));
    freeAll(std::exchange(first->guesses, nullptr));
}
