#pragma once

// Which text goes on below which.

#include "layout/LA.h"

struct Obstacles {
    bool text = false, pictures = false;
    bool rulings = false;    // those that are part of no box and lie in none
    bool boxRulings = false; // the sides of boxes that are too tall for a frame
};

// b lies below a and shares enough of its width, also after the obstacles between them are taken off. With space: as
// wide as both may grow.
bool isBelowNeighbour(const LARgn& a, const LARgn& b, bool withSpace = false);
bool isBelowNeighbour(LA&, const LARgn& a, const LARgn& b, bool withSpace, Obstacles);

// Texts that go on below each other, whatever their bands. They hold until regions move, are joined or change type.
struct NeighbourPair {
    LATextRgn *above, *below;
};
std::vector<NeighbourPair> findNeighbourPairs(LA&);

void buildNeighbourLists(LA&); // links.above and links.below, of pairs within a band

// What stands close above or below.
bool isFlatBelow(const LARgn& a, const LARgn& b); // a line or two close below a, as captions are
bool hasNeighbourBelow(LA&, const LATextRgn&);
bool hasNeighbourAbove(LA&, const LATextRgn&);
void markAboveAndBelow(LA&);
