#pragma once

struct WordChunk;

// Joins a mark that stands before a Greek vowel with it. True: the word has changed.
bool Wd_GreekAccents(WordChunk&);
// Capitals inside a word have no accents.
void Wd_GreekCapitals(WordChunk&);
