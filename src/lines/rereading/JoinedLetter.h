#pragma once

// Two neighbouring chunks of a word as one letter.

#include <memory>

struct SChunk;
struct WordChunk;

struct DestroyChunk {
    void operator()(SChunk*) const;
};
using OwnedChunk = std::unique_ptr<SChunk, DestroyChunk>;

// Whether they may be pieces of one. Ink that was cut has been tried whole already, and no letter falls into two marks.
bool mayBeTorn(const SChunk& left, const SChunk& right);
// The ink of two such pieces, with what it reads as.
OwnedChunk joinedLetter(WordChunk&, const SChunk& left, const SChunk& right);
// Puts the letter where the link leads to its left piece, and ends both pieces.
void replacePieces(SChunk*& link, OwnedChunk letter);
