#pragma once

#include <cstdint>
#include <optional>
#include <vector>

// How likely a spelling looks as a word: capitals, digits and signs in the right places.

struct WordText {
    std::vector<uint8_t> characters;
    int secondPart = 0; // where a second part with a capital of its own starts ("DeWitt"); 0: nowhere
};

struct WordShape {
    uint32_t flags = 0; // LexFlag
    int length = 0;     // without marks before and behind
    int surplusCapitals = 0;
    uint8_t first = 0;
    uint32_t signature = 0; // of the letters, whatever their case
};
WordShape shapeOfWord(const WordText& text, uint32_t categories, uint32_t wantedCategories);

// What the shape costs in reading points; nothing: not acceptable as a word of these categories.
std::optional<int> Lex_WordPenalty(const WordShape& shape, uint32_t categories);
