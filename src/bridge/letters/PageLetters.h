#pragma once

// What a host gets of a page that the engine has read: its letters.

#include "bridge/PagePreparation.h"
#include "host/WordChecker.h"

// Adds the letters of the page that the engine holds, at their places on the original, and marks the words that
// `words` knows (null: all). Goes by std::ref into PageReading::takeText, which then needs no memory.
struct LetterTaker {
    hostara::LetterContainer& letters;
    hostara::Page* original;
    hostara::WordChecker* words;

    bool operator()(hostara::Page& prepared, const PagePreparation&) const;
};
