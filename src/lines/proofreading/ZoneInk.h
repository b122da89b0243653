#pragma once

// The ink of a zone as the page image has it, and a little above and below: a zone ends at a level ruling, which may
// run through letters. Light print counts as ink, the paper around its dark bar does not.

#include "imaging/rects/Box.h"
#include "imaging/runs/RunList.h"

#include <cstdint>

struct FragmentSource;

class ZoneInk {
public:
    explicit ZoneInk(int region);

    Box box() const; // around all of it, as far as the level rulings at its ends

    // Rows and columns may lie outside the page; both columns are included.
    int count(int row, int left, int right) const;
    // Sets a byte for each pixel of the zone: 1 for ink, else 0. The first one is that of `left`.
    void copy(int row, int left, int right, uint8_t* bytes) const;

private:
    int region;
    const FragmentSource* source;         // none: the whole page
    int reach;                            // rows above and below the zone
    mutable std::vector<ColumnSpan> runs; // of the last row

    template<class Visit> void overRuns(int row, int left, int right, Visit) const;
    bool isInverted() const;
};
