#pragma once

// Puts another text in the place of finished words.

#include "lines/proofreading/FirstReading.h"

struct NewLetter {
    uint8_t code; // in its plain form, or a blank
    int origin;   // see Changes
    int column;   // of its middle
    int confidence;
};

// The words are gone afterwards, and others stand in their line. Letters that stay keep their chunks and their forms.
void Wd_RewriteWords(Words, const FirstReading&, const std::vector<NewLetter>&, const Passage&);
