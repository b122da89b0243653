#pragma once

// Makes letters and digits of a word agree: "1O5" is a number, "l0ve" is none.

struct SChunk;
struct WordChunk;

// Whether the chunk stands higher or lower than the other: its class says nothing of that one's.
bool isShiftedAgainst(const SChunk& chunk, const SChunk& other);

void harmoniseClasses(WordChunk&);
int Wd_DigitRuns(WordChunk&);
void Wd_ApostropheLetters(WordChunk&);
