#pragma once

// Reading words: every word goes through a table of passes until it is finished.

#include "lines/flow/Supply.h"
#include "text/WordChunk.h"

#include <functional>

// A pass may replace the word, or end it: then it is null. It never frees lines.
using WordPass = void (*)(WordChunk*& word, Visit);

// Runs when all bits of `needs` are set and none of `skips`; `clears` are taken off afterwards.
struct WordPassRecord {
    const char* name;
    WordPass pass;
    uint32_t needs, skips, clears;
};

struct WordStepName {
    const char *stage, *name;
};

// Stands around every step that a word goes through, up to those of its finished line, which show the line's first
// word. It runs the step, with a look at the word before and after, or leaves it out.
using StepObserver = std::function<void(const WordStepName&, WordChunk*& word, const std::function<void()>& run)>;

// Adds to what a run learns of its text: how many characters, how many of them sure.
void countCharacters(const WordChunk&);

// The next finished word, or why there is none. Delivered without a word: call again.
Supply Wd_WordByWordPass(WordChunk*& word);
