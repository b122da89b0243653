#pragma once

// A stamp ("RECEIVED 12 MAR 1984" in a frame) stands beside a text and is no part of it. While the regions of the page
// are looked for it isn't there; then it becomes one of its own.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

struct Stamp {
    Box box;
    Bitmap ink;
    RectList words; // the area within its frame, which may be round or tilted
};

std::vector<Stamp> takeStamps(Bitmap& page);

// The page has them again. In its upper half they are read before the text that they stand beside, below that after it.
void makeZonesOf(const std::vector<Stamp>&, Bitmap& page);
