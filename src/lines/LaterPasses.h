#pragma once

// Passes of the word table and steps around it that improve words and lines.

#include "text/TextLine.h"
#include "text/WordChunk.h"

struct TurnVote;

void Wd_PassWordCorrections(WordChunk*& word, int mode);
void Wd_PassOrientationVote(WordChunk*& word, int mode);
TurnVote Wd_StartOrientationVote();
void Font_WordFontPass(WordChunk*& word, int mode);

// Decides whether the word's readings can be trusted. True: the word is finished.
bool Wd_PassReRead(WordChunk*& word, int mode);

// Puts the marks of a finished line right.
void Ln_PunctuationPass(TextLine&);
void Font_RecheckWord(WordChunk*);
