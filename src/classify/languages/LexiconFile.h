#pragma once

#include "classify/templates/KnowledgeReader.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

// A lexicon as its file keeps it: lists of letters, each with a list of the letters that may follow. Lists are shared
// through pointers, so equal word endings stand there once, and a lexicon of numbers may run in circles.

struct LexiconLetter {
    uint8_t letter;      // as in the file: a multiple of 4
    uint8_t prefixSteps; // so many prefix letters stand before it
};

struct LexiconFile {
    FileBytes data;
    std::vector<uint32_t> entryRoots;
    std::array<std::optional<LexiconLetter>, 256> letters;

    FileBytes directory; // holds the two index tables
    size_t shortIndexes, longIndexes;
    bool hasTwoByteIndexes, hasFarTrailers;
    // The first byte value of each kind of code; below the long indexes are short ones, from firstLetter on letters.
    int firstShortIndex, firstLongIndex, firstFarPointer, firstLetter;
    uint8_t prefixLetter, denseLetter;

    // Steps taken lately, by a hash of where they start and what they read: the same words are tried again and again.
    struct Step {
        uint32_t from = 0, target = 0; // with the character in the lowest byte; 0: no word goes on with it
    };
    mutable std::vector<Step> lateSteps = std::vector<Step>(1 << 14);

    // Set when a walk finds no end. Such a lexicon answers nothing more.
    mutable bool isDamaged = false;
};

// Null when the file is damaged.
std::unique_ptr<LexiconFile> Lex_ReadBlockFile(KnowledgeReader& reader);

// A place in a lexicon: the letter read last.
struct LexCursor {
    const LexiconFile* file = nullptr;
    uint32_t position = 0;
};

// At the start of the entry's words; false when there is no such entry.
bool Lex_GetEntryCursor(LexCursor& cursor, int entry, const LexiconFile& file);
// To the character that follows; false, with the cursor unchanged, when no word goes on with it.
bool Lex_StepChar(uint8_t code, LexCursor& cursor);
// A bit for each category of the word that ends at the cursor; 0 when none ends there.
uint32_t Lex_WordCategories(LexCursor cursor);

inline bool Lex_StepText(std::string_view text, LexCursor& cursor) {
    return std::ranges::all_of(text, [&](char code) { return Lex_StepChar(uint8_t(code), cursor); });
}
inline bool Lex_IsWord(std::string_view text, LexCursor from) {
    return Lex_StepText(text, from) && Lex_WordCategories(from);
}
