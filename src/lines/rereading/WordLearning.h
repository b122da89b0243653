#pragma once

// What the line and the letter store learn from words that were read.

#include "lines/learning/LetterLearning.h"

#include <optional>

struct WordChunk;

// Adds the word's letters to the line's estimate and, with a proof, to the learnt letters.
void Wd_ApplyCharUpdates(WordChunk&, std::optional<KnownBy>, bool addsNeighbours = true);
// Learns only the letters of which the classifier was sure by itself.
void Wd_LearnConfidentChunks(WordChunk&);
