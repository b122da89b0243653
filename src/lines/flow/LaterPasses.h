#pragma once

// Passes of the word table and steps around it that improve words and lines.

#include "text/TextLine.h"
#include "text/WordChunk.h"

struct TurnVote;

void Wd_PassWordCorrections(WordChunk*& word, Visit);
void Wd_PassOrientationVote(WordChunk*& word, Visit);
TurnVote Wd_StartOrientationVote();
void Wd_EndOrientationVote(const TurnVote&); // once all is read
void Font_WordFontPass(WordChunk*& word, Visit);

// Decides whether the word's readings can be trusted. True: the word is finished.
bool Wd_PassReRead(WordChunk*& word, Visit);

// Puts the marks of a finished line right.
void Ln_PunctuationPass(TextLine&);
// Reads its doubtful words again, then the signs that neither reader tells from others.
void Ln_ProofreadingPass(TextLine&);
void Font_RecheckWord(WordChunk*);
