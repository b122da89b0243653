#pragma once

// Asks an outside partner for doubtful words, and fits the answer onto the word's chunks.

#include "text/WordChunk.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

struct SearchedCharacter {
    int chunk; // from 1 on; 0: belongs to the chunk of the character before it
    uint8_t code;
    int score; // in per cent
    bool isUncertain;
};
using WordString = std::vector<SearchedCharacter>;

inline constexpr uint8_t unreadCharacter = 2;

// Answers with the word's characters, or with nothing when it knows no better.
using SearchPartner = std::function<std::optional<std::string>(const WordString&)>;
void Wd_SetSearchPartner(SearchPartner); // an empty one: nobody answers

// Nothing for a word of more than 100 chunks.
std::optional<WordString> Wd_BuildWordString(const WordChunk&);

// Asks once. True: the word has the answer's characters now. It must still have all its readings.
bool Wd_SearchWord(WordChunk&);

// Chunks that the answer reads as one character are joined. False: it doesn't fit, and the word stays as it is.
bool Wd_ApplySearchAnswer(WordChunk&, const std::string& answer);
