#pragma once

// Reading words: every word goes through a table of passes until it is finished.

#include "lines/Supply.h"
#include "text/WordChunk.h"

// A pass may replace the word, or end it: then it is null. It never frees lines. The mode is a Visit.
using WordPass = void (*)(WordChunk*& word, int mode);

// Runs when all bits of `needs` are set and none of `skips`; `clears` are taken off afterwards.
struct WordPassRecord {
    WordPass pass;
    uint32_t needs, skips, clears;
};
inline constexpr int wordPassCount = 8;
WordPassRecord* Wd_PassTable();

// The next finished word, or why there is none. Delivered without a word: call again.
Supply Wd_WordByWordPass(WordChunk*& word);

int Wd_InitPassState();
void Wd_ResetPassState();
void Wd_SetRoundLimit();
