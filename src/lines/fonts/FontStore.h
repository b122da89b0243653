#pragma once

// Fonts grow by what is measured of their words.

#include "lines/fonts/FontRecords.h"

struct WordChunk;

// Words get fonts from this number on; number 1 is for those outside the text.
inline constexpr int firstTextFont = 2;

void addSample(FontStat&, int64_t value);
void addVotes(FontVotes&, FontVotes);
// -1, 0 or 1, for what most votes say.
int majority(const FontVotes&);
// How thick its strokes are, without the half pixel by which ink runs, so that thin and thick ones compare.
int strokeWidth(const FontRecord&); // in 1024ths of a pixel; 0: not known

FontRecord& Font_NewRecord(int number);
int Font_NextFreeSlot();
// Adds what was measured of the word to the font, which is made where there is none, and to the word's line.
void Font_AddWordEvidence(const WordChunk&, int number, const FontRecord& measured);

// Null where there is none. Whoever changes a font through it says so with fontsChanged.
FontRecord* fontAt(int number);
void fontsChanged();

// Derives every font's size, width, style, face and base font from what was measured.
void prepareFonts();
