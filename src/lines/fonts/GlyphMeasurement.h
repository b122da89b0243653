#pragma once

// Looks at the ink of a word's letters for slant, serifs and boldness, as far as their readings don't tell.

#include "lines/fonts/FontRecord.h"

struct WordChunk;

struct WordCensus {
    int letters = 0;      // in readings that stand on the line
    int cleanChunks = 0;  // which have such a reading
    int tallestChunk = 0; // rows
};

// Adds its votes and stroke widths to what was measured of the word's heights before.
void Font_MeasureGlyphs(const WordChunk&, const WordCensus&, FontRecord& measured);
