#pragma once

// What some words were read as, letter by letter, and what it takes to make another text of that.

#include "lines/proofreading/FrameChances.h"
#include "lines/proofreading/Passage.h"
#include "text/SChunk.h"

// Nearly any digits are a number to the lexicons.
inline bool isKnownWord(const WordChunk& word) {
    return (word.passFlags & (Pass::InLexicon | Pass::Numeric)) == Pass::InLexicon;
}

// Whether the page has no ink there: a point may have been taken for dirt, as in "5.2".
bool isBlank(const Box& white);

struct FirstLetter {
    WordChunk* word;
    SChunk* chunk;           // none for a blank
    float firmness;          // what it costs to read something else here
    float ofBlankBefore = 0; // and to read a new blank before it
};

struct Changes {
    float cost;
    std::vector<int> origins; // for each character of the other text: the first letter that it stands for, or -1
};

struct FirstReading {
    std::string text; // in plain forms, with `unread` for what the network would never say
    std::vector<FirstLetter> letters;
    bool isBeyondNetwork = false; // a letter or a clear sign that it has never seen

    static constexpr char unread = '\1';

    // The words have their confidences.
    FirstReading(Words, const LineAlphabet&);
    // The cheapest ones.
    Changes changesTo(std::string_view other) const;
};
