#pragma once

// The page's label map: which object owns each cell of the reduced page.

#include "imaging/bitmap/PixelPlane.h"
#include "imaging/rects/Box.h"

struct PageImageDescriptor {
    PixelPlane plane; // Label cells, border 1; empty after it was freed early
    int width = 0, height = 0;
    int xShift = 0, yShift = 0; // a cell covers 2^xShift x 2^yShift pixels of the page
    Box zoneBounds;             // in cells, of all zones found in a pass
};

// Nothing for a size below 1 or a negative shift.
std::optional<PageImageDescriptor> Bm_CreateImageDescriptor(int width, int height, int xShift, int yShift);
// Ready for a new pass: no labels, empty bounds, every cell (border included) at the value. Makes a freed plane again.
void Bm_ResetImageDescriptor(PageImageDescriptor& descriptor, int value);
void Bm_FreePlaneOfDescriptor(PageImageDescriptor& descriptor);
