#pragma once

// The regions next to a text, and how two texts of a column go together.

#include "layout/articles/RegionGroup.h"

const RegionNeighbours& neighboursOf(LA&, LATextRgn&); // looked for when first asked
void resetAllNeighbours(LA&);                          // after regions were joined

bool areNeighbours(LA&, LATextRgn& a, LATextRgn& b);  // they overlap, or one is the next of the other
bool overlapsForeignNeighbour(LA&, LATextRgn&);       // of another kind or type
bool isMarginSliver(const LATextRgn&, int pageWidth); // narrow, and at the very edge of the page

// Shares are of the narrower, or smaller, of the two.
bool edgesAligned(const LATextRgn& a, const LATextRgn& b, double share); // left or right
bool isCentredWithin(const LATextRgn& a, const LATextRgn& b, double share);
bool isStackedWith(const LATextRgn& a, const LATextRgn& b); // one above the other
bool areInOneRow(const Box& a, const Box& b);               // their rows overlap

struct TwinShares {
    double rows, lines, width;
};
bool areTwins(const LATextRgn& a, const LATextRgn& b, const TwinShares&); // side by side and alike

// Texts side by side, which a column should not hold; pieces of one text line are excused.
bool isSideBySideConflict(LA&, LATextRgn& a, LATextRgn& b);
bool isExcusedPair(LA&, LATextRgn& a, LATextRgn& b);

// No text covers more than so much of the rectangle in both directions. Members of the group don't count, nor what
// overlaps the partner.
bool isFreeOfText(const LA&, const Box&, const TextList& group, const Box* partner = nullptr);

// The members next above and below within their group
struct AboveAndBelow {
    LATextRgn *above, *below;
};
AboveAndBelow nearestAboveBelow(const LARegionGroup&, const LATextRgn&);
