#pragma once

// What the best readings of a word's chunks say.

#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/Words.h"

#include <string>
#include <string_view>

inline bool isOneOf(std::string_view characters, uint8_t code) {
    return code && characters.find(char(code)) != std::string_view::npos;
}

inline std::string textOf(const WordChunk& word) {
    std::string text;
    for (const SChunk& chunk : chunksOf(word))
        if (chunk.guesses) text += nameOf(*chunk.guesses);
    return text;
}

inline uint8_t lastCharacter(const Guess* guess) {
    return guess && guess->name[0] ? uint8_t(nameOf(*guess).back()) : uint8_t(0);
}
inline uint8_t lastCharacter(const SChunk* chunk) { return chunk ? lastCharacter(chunk->guesses) : uint8_t(0); }

inline bool isCharacterOf(const SChunk& chunk, uint32_t look) {
    return chunk.guesses && isOneCharacter(*chunk.guesses) && Lang_CharHasAttr(chunk.guesses->name[0], look);
}

inline SChunk* lastChunk(const WordChunk& word) {
    SChunk* chunk = word.schunks;
    while (chunk && chunk->next) chunk = chunk->next;
    return chunk;
}

template<class Test> int countChunks(const WordChunk& word, Test test) {
    int count = 0;
    for (const SChunk& chunk : chunksOf(word)) count += test(chunk);
    return count;
}

// Most letters of the word lean to the right.
inline bool isSlanted(const WordChunk& word) {
    const int slanted =
        countChunks(word, [](const SChunk& chunk) { return chunk.guesses && chunk.guesses->codePair.slant == 1; });
    return slanted > countChunks(word, [](const SChunk&) { return true; }) / 2;
}
