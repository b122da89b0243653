#pragma once

// How well what was measured of a word fits a font. Results reach from -200, which is a contradiction, to 200; 0 says
// nothing.

#include "lines/fonts/FontRecord.h"

enum class Tolerance { Usual, Wide };

int Font_CompareRecords(const FontRecord& measured, const FontRecord& font, Tolerance);
int Font_CompareSlant(const FontRecord& measured, const FontRecord& font);
int Font_ComparePitch(const FontRecord& measured, const FontRecord& font); // never 0
// serifs: how many more votes speak for serifs than against them.
int Font_CompareClass(const FontRecord& measured, const FontRecord& font, int serifs);

struct WeightComparison {
    int letters;   // in the word
    bool isRepair; // few letters are enough
};
int Font_CompareWeight(const FontRecord& measured, const FontRecord& font, WeightComparison);
