#pragma once

struct WordChunk;

// The fewest rows that a letter of the word has; without a word, of any text at the page's resolution. Tiny print, or
// an image of another resolution than was said, is known by its line.
int lowestLetter(const WordChunk* word);
