#pragma once

#include "lines/fonts/GlyphMeasurement.h"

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
