#pragma once

// Two letters that touch may look like one, and then a known word like another: "modern" and "modem", "all" and "ah".

#include "text/WordChunk.h"

// Whether the word becomes another known one when one of its letters is taken for two.
bool hidesKnownWord(const WordChunk&);
