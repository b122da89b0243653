#pragma once

// Where ink lies that is no text: pictures, drawings, large letters. Pieces that belong together make one place.

#include "imaging/rects/Box.h"

#include <vector>

struct ScanFragment;

using FragmentRow = std::vector<ScanFragment*>; // by left edge

class InkSetAside {
public:
    // Takes the fragments over; only their places are kept.
    void Ln_AddToSegmentList(const FragmentRow&);
    // Whether the fragments, taken together, lie at or in such ink.
    bool Ln_IsNearSegment(const FragmentRow&) const;

private:
    void Ln_MergeIntoSegmentList(Box);

    std::vector<Box> places; // the latest one last
};

Box boxOf(const FragmentRow&);
