#pragma once

struct WordChunk;

// Tries other readings on a word that can't be trusted, as far as the lexicon accepts them, and makes letters and
// digits of it consistent.
void Wd_ReReadChecks(WordChunk&);
