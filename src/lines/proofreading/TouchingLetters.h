#pragma once

// Letters that touch may look like one or like others, and then a known word like another: "modern" and "modem", "all"
// and "ah", "require" and "requite".

#include "text/WordChunk.h"

// Whether the word becomes another known one when some ink is taken for other letters.
bool hidesKnownWord(const WordChunk&);
