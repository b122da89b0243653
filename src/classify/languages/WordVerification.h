#pragma once

// Asks the active lexicons whether the readings of a word spell something, and may put the found spelling on top.

#include "text/Visit.h"

#include <cstdint>

struct WordChunk;

// Writes Pass::InLexicon and its companions and the lexicon members of the word. The later the visit, the more doubtful
// spellings are accepted. With apply the found readings move to the top of their chunks.
void Lex_VerifyWord(WordChunk* word, Visit, bool apply);
// The lexicon's step of the word pass table.
void Lex_PassWordCheck(WordChunk*& word, Visit);
// The pass flags that the word would get; the word itself stays as it is. Answers 0 and leaves the outputs, each of
// which may be null, when no lexicon is loaded.
uint32_t Lex_CheckWordCopy(const WordChunk* word, Visit, int* result = nullptr, uint32_t* flags = nullptr,
                           uint32_t* value = nullptr);
void Lex_CheckAnew(WordChunk&); // at the last visit, for words that were parted, joined or read otherwise
// The categories of the word that the best readings spell, in the first lexicon that has it; else 0.
uint32_t Lex_FindWordInLexicons(const WordChunk* word);
