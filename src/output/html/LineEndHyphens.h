#pragma once

// Whether a word that a line divides keeps its hyphen where the text flows.

#include "pagetext/PageTextModel.h"

enum class LineEndHyphen {
    None,
    Vanishes, // "begin-" and "ning"
    Stays,    // "long-" and "term"
    IsAlone   // "on-" and "and off-line"
};

// What the next line begins with helps to tell. Null: it isn't known.
LineEndHyphen lineEndHyphen(const PageLine&, const PageLine* next);

// How a text writes a word elsewhere tells, too. Pages come before their lines are asked about.
void learnWords(const PageContext&);
