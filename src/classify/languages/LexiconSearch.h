#pragma once

#include "classify/languages/Lexicons.h"
#include "text/Visit.h"

#include <cstdint>
#include <vector>

struct Guess;
struct SChunk;

// Finds the readings of a word's chunks, one for each, that spell a word of a lexicon at the smallest cost: how far
// they lie below the best readings, and how odd the word looks.

struct SearchedWord {
    std::vector<SChunk*> chunks; // each with a reading
    int readingsPerChunk;        // of each, so many from the best on are tried
    int secondPart = -1;         // the chunk that starts a second part with its own capital
    uint32_t wantedCategories = 0;
};

struct FoundWord {
    std::vector<Guess*> readings;
    uint32_t categories = 0, flags = 0 /*LexFlag*/, signature = 0;
    int cost = 0, penalty = 0, length = 0;

    bool isFound() const { return categories != 0; }
};

FoundWord Lex_SearchWordInSet(const SearchedWord& word, const LexiconSet& set, Visit);

// Steps through the characters of a reading; false, with the cursor unchanged, when no word goes on like this.
bool Lex_StepName(const uint8_t* name, LexCursor& cursor);
