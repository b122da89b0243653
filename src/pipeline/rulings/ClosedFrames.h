#pragma once

// Rulings that close round print, as round an advertisement or a card. What stands in frames of their own, with white
// between them, is read frame by frame, although its lines may happen to stand in rows. A ruled table is one frame.
// Columns that are read one after the other count as frames, too.

#include "imaging/rects/Box.h"

#include <cstddef>
#include <vector>

struct RulingMasks;

class ClosedFrames {
public:
    ClosedFrames(const RulingMasks&, const std::vector<Box>& columns);

    // The number of the innermost frame around a box, which may stick out a little; count() when there is none.
    size_t around(const Box&) const;
    size_t count() const { return frames.size(); }
    const Box& operator[](size_t frame) const { return frames[frame]; }

    // On the page: rulings that hang together and part cells, also where the outer ones are missing
    const std::vector<Box>& grids() const { return ruledGrids; }

private:
    std::vector<Box> ruledGrids;
    std::vector<Box> frames; // on the page, the smallest first
};
