#pragma once

// What can be asked about the ink of one fragment.

#include "fragments/FragmentContainers.h"
#include "fragments/FragmentRecord.h"

#include <cstdint>

const RunList* Frag_GetRuns(const FragmentRecord&); // null: treat as no ink

// Enclosed holes, at most 14. Counted once; holes lower than a hundredth of an inch do not count.
int Frag_GetHoleClass(FragmentRecord&, int yDpi);

struct BoxDistance {
    int64_t nearSquared, farSquared; // to the nearest point of the box, 0 inside; to its farthest corner
};
BoxDistance Rect_NearestEdges(const Box&, int x, int y);

// Squared distance from a point to the ink. It is exact between threshold and limit; outside of them it may be any
// value on the same side.
int64_t Frag_SquaredDistance(const FragmentRecord&, int x, int y, int64_t threshold, int64_t limit);

// Half of the ink is in pieces no higher; 0: there are only dashes.
int Frag_UsualHeight(const OCR::FragmentList&);
