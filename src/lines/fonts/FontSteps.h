#pragma once

// The steps that give a word its font; WordFontPass.cpp has their order.

#include "lines/fonts/FontRecord.h"

struct WordChunk;

// Looks at the ink of a word's letters for slant, serifs and boldness, as far as their readings don't tell.
struct WordCensus {
    int letters = 0;      // in readings that stand on the line
    int cleanChunks = 0;  // which have such a reading
    int tallestChunk = 0; // rows
};

// Adds its votes and stroke widths to what was measured of the word's heights before.
void Font_MeasureGlyphs(const WordChunk&, const WordCensus&, FontRecord& measured);

// How well what was measured of a word fits a font. Results reach from -200, which is a contradiction, to 200; 0 says
// nothing.
enum class Tolerance { Usual, Wide };

int Font_CompareRecords(const FontRecord& measured, const FontRecord& font, Tolerance);
int Font_CompareSlant(const FontRecord& measured, const FontRecord& font);
int Font_ComparePitch(const FontRecord& measured, const FontRecord& font); // never 0
// serifs: how many more votes speak for serifs than against them.
int Font_CompareClass(const FontRecord& measured, const FontRecord& font, int serifs);
// Bold strokes contradict regular ones. Like strokes speak for a font only in a repair, when most fonts are known.
int Font_CompareWeight(const FontRecord& measured, const FontRecord& font, bool isRepair);

struct WordQuestion {
    const WordChunk& word;
    const FontRecord& measured;
    WordCensus census;
    int neighbourFont; // of the words beside it; 0: none
    int expectedFont;  // that, or the font of the line before; 0: none
    bool isRepair;     // some font must come out
};

// The font that fits the word, which may be a new one; 0: several may.
int Font_ChooseFont(const WordQuestion&);
