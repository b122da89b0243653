/*
 * Keeps a chunk's readings in a singly linked list by falling score. A new reading first pulls out
 * those of the same name whose votes do not oppose its own, raises them and puts them back where
 * they now belong; only without such a match does it enter the list itself. Inserting relies on an
 * ordered list, so the entry points restore the order first. The records come from one pool, which
 * must be registered before the first is taken.
 */
#include "text/ReadingList.h"

#include "engine/Memory.h"
#include "text/ActiveChars.h"
#include "text/Ranges.h"

#include <algorithm>
#include <cstring>

namespace {

RecordPool<Guess> guesses;

constexpr int highestScore = 1000;
// A raised 2 is another reading than a 2, and so is an m that is an r and an n.
constexpr uint32_t tellingMarks = Mark::Raised | Mark::Lowered | Mark::TakesNext;

// A vote of 0 makes the product 0, so an undecided side opposes nothing.
bool isOpposed(int a, int b) { return a * b < 0; }

bool Lex_MergePair(CodePair& pair, CodePair other) {
    // Both votes are checked before either is written, so a refused pair stays as it was.
    if (isOpposed(pair.serif, other.serif) || isOpposed(pair.slant, other.slant)) return false;
    if (other.serif) pair.serif = other.serif;
    if (other.slant) pair.slant = other.slant;
    return true;
}

// New evidence adds up as if it were independent; evidence of a known kind counts only when it is stronger.
void Lex_MergeScore(Guess& guess, int score, uint32_t bits) {
    // All the bits must be known for the stronger score to win; bits of 0 count as known. For 600
    // and 500, known evidence leaves 600, while new evidence gives 600 + 500 - 300 = 800. Scores
    // up to 1000 cannot add up to more than 1000.
    if ((guess.evidence & bits) == bits)
        guess.score = std::max(guess.score, score);
    else
        guess.score = guess.score + score - guess.score * score / highestScore;
    guess.evidence |= bits;
    guess.marks &= ~Mark::Penalised;
}

// Takes the readings that a new one strengthens out of the list and strengthens them.
Guess* Lex_TakeSameNameGuesses(SChunk& chunk, const char* name, CodePair pair, int score, uint32_t bits,
                               uint32_t marks) {
    Guess* taken = nullptr;
    for (Guess** link = &chunk.guesses; Guess* guess = *link;) {
        // The exclusive or leaves the marks in which the two differ; differences outside
        // tellingMarks do not keep them apart.
        const bool isSame = !std::strcmp(readingText(*guess), name) && !((guess->marks ^ marks) & tellingMarks);
        if (!isSame || !Lex_MergePair(guess->codePair, pair)) {
            link = &guess->next;
            continue;
        }
        Lex_MergeScore(*guess, score, bits);
        *link = guess->next;
        // The link already points at the successor, so it does not advance here. The taken chain
        // comes out in reverse order.
        guess->next = taken;
        taken = guess;
    }
    return taken;
}

bool isSorted(const SChunk& chunk) {
    for (const Guess* guess = chunk.guesses; guess && guess->next; guess = guess->next)
        if (guess->next->score > guess->score) return false;
    return true;
}

void keepSorted(SChunk& chunk) {
    if (!isSorted(chunk)) Sc_SortGuesses(&chunk);
}

// Passes equal scores, so a newcomer stands behind them; the stable order of Sc_SortGuesses rests
// on this.
void insertSorted(SChunk& chunk, Guess* guess) {
    Guess** link = &chunk.guesses;
    while (*link && (*link)->score >= guess->score) link = &(*link)->next;
    guess->next = *link;
    *link = guess;
}

}

int Lex_RegisterGuessPool() {
    guesses.create("guess", Lifetime::Page | Lifetime::Recognition, 80);
    return 0;
}

Guess* Lex_AllocGuess() { return guesses.take(); }
void Lex_FreeGuess(Guess* guess) { guesses.give(guess); }

void Lex_SetGuessName(Guess* guess, const char* name) {
    const size_t length = std::min(std::strlen(name), sizeof guess->name - 1);
    std::memcpy(guess->name, name, length);
    guess->name[length] = 0;
}

void Lex_SetGuessCode(Guess* guess, int code) {
    guess->name[0] = uint8_t(code);
    guess->name[1] = 0;
}

int Lex_SetGuessScore(Guess* guess, int score, uint32_t bits) {
    guess->evidence |= bits;
    return guess->score = score;
}

Guess* Lex_InsertGuess(SChunk* chunk, const char* name, const CodePair* pair, int score, uint32_t bits,
                       uint32_t marks) {
    const int code = uint8_t(name[0]);
    const bool isSingle = name[0] && !name[1];
    if (isSingle && !Lang_CharIsEnabled(code)) return nullptr;
    // Several pieces speak for a character that has several.
    const bool hasPieces = chunk->combs && chunk->combs->next;
    // An eighth more: 800 becomes 900, while 950 stops at 1000.
    if (hasPieces && isSingle && Lang_CharHasAttr(code, Look::Stacked))
        score = std::min(score + score / 8, highestScore);

    Guess* guess = Lex_AllocGuess();
    Lex_SetGuessName(guess, name);
    if (pair) guess->codePair = *pair;
    guess->score = score;
    guess->evidence = bits;
    guess->marks = marks;
    return Lex_InsertGuessRecord(chunk, guess);
}

Guess* Lex_InsertGuessRecord(SChunk* chunk, Guess* guess) {
    keepSorted(*chunk);
    Guess* strengthened = Lex_TakeSameNameGuesses(*chunk, readingText(*guess), guess->codePair, guess->score,
                                                  guess->evidence, guess->marks);
    if (strengthened) {
        // The record handed in is gone after a merge, so the caller must go on with the returned
        // one.
        Lex_FreeGuess(guess);
        // Several readings may match, for instance when their votes oppose each other and the new
        // one has none. All of them go back into the list, and the last one taken is returned.
        guess = strengthened;
    } else {
        guess->next = nullptr;
    }
    Lex_InsertGuessChain(chunk, guess);
    return guess;
}

void Lex_InsertGuessChain(SChunk* chunk, Guess* chain) {
    keepSorted(*chunk);
    while (Guess* guess = chain) {
        // Read before insertSorted overwrites the link.
        chain = guess->next;
        insertSorted(*chunk, guess);
    }
}

Guess* Lex_FindGuessByName(const SChunk* chunk, const char* name) {
    for (Guess& reading : readingsOf(*chunk))
        if (nameOf(reading) == name) return &reading;
    return nullptr;
}

Guess* findReadingThatStarts(const SChunk& chunk, uint32_t charFlags) {
    for (Guess& reading : readingsOf(chunk))
        if (startsWith(reading, charFlags)) return &reading;
    return nullptr;
}

bool isClearlyNot(const Guess& best, const Guess& other) {
    constexpr int clear = 650, clearLead = 200;
    const auto differ = [&](uint32_t one, uint32_t two) { return startsWith(best, one) && startsWith(other, two); };
    // A capital at 700 is clear of a digit at 500, but not of one at 501; below 650 no lead is
    // enough.
    return (differ(Char::Capital, Char::Digit) || differ(Char::Digit, Char::Capital)) &&
           best.score >= std::max(clear, other.score + clearLead);
}

void Lex_DropFlaggedGuesses(SChunk* chunk, uint32_t marks) {
    for (Guess* cursor = nullptr; Sc_NextGuess(chunk, cursor);)
        if (cursor->marks & marks) Sc_DeleteGuess(chunk, cursor);
}

Guess* Sc_NextGuess(const SChunk* chunk, Guess*& cursor) { return cursor = cursor ? cursor->next : chunk->guesses; }

// The cursor steps back to the reading before, or to null if the first was taken out, and
// Sc_NextGuess then moves on to the successor.
void Sc_UnlinkGuess(SChunk* chunk, Guess*& cursor) { cursor = Sc_DetachGuess(chunk, cursor); }

void Sc_DeleteGuess(SChunk* chunk, Guess*& cursor) {
    Guess* guess = cursor;
    Sc_UnlinkGuess(chunk, cursor);
    Lex_FreeGuess(guess);
}

Guess* Sc_DetachGuess(SChunk* chunk, Guess* guess) {
    Guess* previous = nullptr;
    // The reading must be in this chunk's list, because the search ends only when it is met.
    for (Guess* other = chunk->guesses; other != guess; other = other->next) previous = other;
    (previous ? previous->next : chunk->guesses) = guess->next;
    guess->next = nullptr;
    return previous;
}

void Sc_FreeGuesses(SChunk* chunk) {
    while (Guess* guess = chunk->guesses) {
        chunk->guesses = guess->next;
        Lex_FreeGuess(guess);
    }
}

void Sc_SortGuesses(SChunk* chunk) {
    Guess* chain = chunk->guesses;
    chunk->guesses = nullptr;
    while (Guess* guess = chain) {
        chain = guess->next;
        insertSorted(*chunk, guess);
    }
}

void Sc_PromoteToFront(SChunk* chunk, Guess* guess, uint32_t bits) {
    Lex_SetGuessScore(guess, highestScore, bits);
    Sc_DetachGuess(chunk, guess);
    // Linked in by hand, since insertSorted would put it behind others that already have the
    // highest score.
    guess->next = chunk->guesses;
    chunk->guesses = guess;
}

int Sc_PromoteGuess(SChunk* chunk, Guess* favoured, Guess* rival, int code) {
    // Nothing changes without a rival, when the favoured reading already scores at least as much,
    // or when the character to be added is not enabled.
    if (!rival || (favoured ? rival->score <= favoured->score : !Lang_CharIsEnabled(code))) return bestScore(*chunk);
    const int score = rival->score;
    // The favoured reading gets the rival's old score and the rival keeps four fifths: a rival at
    // 750 falls to 600. That is why the score is saved first.
    Lex_SetGuessScore(rival, score * 80 / 100);
    if (favoured) {
        Lex_SetGuessScore(favoured, score);
        Sc_SortGuesses(chunk);
    } else {
        const char name[] = {char(code), 0};
        // Needs no sort of its own, as inserting first puts the lowered rival in its place.
        Lex_InsertGuess(chunk, name, nullptr, score);
    }
    return bestScore(*chunk);
}

void Sc_DropTrailingGuesses(int margin, SChunk* chunk) {
    if (!chunk->guesses) return;
    auto wearsRound = [](const Guess& guess) { return guess.name[0] == 'c' || guess.name[0] == 'e'; };
    // With a best score of 900 and a margin of 200, a reading at 700 stays and one at 699 goes.
    const int lowest = chunk->guesses->score - margin;
    const bool keepsRound = wearsRound(*chunk->guesses);
    // Starts behind the best reading, which therefore survives even a negative margin.
    for (Guess* cursor = chunk->guesses; Sc_NextGuess(chunk, cursor);)
        if (cursor->score < lowest && !(keepsRound && wearsRound(*cursor))) Sc_DeleteGuess(chunk, cursor);
}
