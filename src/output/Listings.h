#pragma once

// Programs and other typed lines that their writer ended. They keep the places of their letters: white tells how deep a
// line is set in, and parts no columns.

#include "format/LineWalkers.h"

#include <vector>

struct Listing {
    std::vector<PageLine*> lines; // none: there is no listing
    double left = 0, pitch = 0;   // of its places, in tenths of a millimetre as its block counts them

    explicit operator bool() const { return !lines.empty(); }
    std::vector<int> placesOf(const PageLine&) const; // of the first letter of each word, from 0
};

Listing listingFrom(PageLine& first);

// Reading gave its quotation marks the forms of the language, which no program has.
void straightenMarks(const Listing&);
