#pragma once

// Makes letters and digits of a word agree: "1O5" is a number, "l0ve" is none.

struct SChunk;
struct WordChunk;

void harmoniseClasses(WordChunk&);
int Wd_DigitRuns(WordChunk&);
void Wd_ApostropheLetters(WordChunk&);
