#pragma once

// The zones and pictures of the page as masks at the middle scale, and outlines that are fitted to them.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

struct RegionMasks {
    Bitmap all, narrow; // narrow: without the excluded areas that cover nothing
    std::vector<int> rulingZones;
    RectList closed = {}; // to text
};

// They live as long as this does, however the work on the regions ends.
class RegionMaskScope {
public:
    explicit RegionMaskScope(const Bitmap& closed = {}); // to text
    ~RegionMaskScope();
    RegionMaskScope(const RegionMaskScope&) = delete;
    RegionMaskScope& operator=(const RegionMaskScope&) = delete;
};
RegionMasks& Pg_RegionMasks();

void Pg_SetRegionOutline(int handle, const RectList&); // in the masks too

// Joins the rectangles of every region where only white lies between them, and brings the masks up to date. Where asked
// to, regions that would touch another one by it keep their outlines. -1 when regions are outlined by corners.
int Pg_UpdateRegionOutlines(bool keepsApart);
bool Pg_TouchesOtherRegion(int handle, const RectList&);

// No rectangles of an outline overlap afterwards.
void Pg_SimplifyRegionOutlines();

// Pictures that a caller added to the mask become a part of it and are no regions any more. True when there were any.
bool Pg_PaintType14Regions(Bitmap& pictures);
