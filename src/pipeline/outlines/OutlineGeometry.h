#pragma once

// Geometry of outlines made of upright and level edges. They run clockwise as seen on the page, so that the region lies
// to the right of every edge; edges take turns in their direction. Outlines of rectangles have no corners here.

#include "engine/RegionObject.h"
#include "imaging/rects/RowRange.h"

#include <cstdint>

int64_t Pg_PolygonArea(const Outline&);
int64_t Pg_BoxOverlapArea(const Outline&, const Outline&); // boxes that share a single column overlap by nothing
void Pg_OutlineBox(Outline&);                              // fits the box to the corners

// On the border counts as inside, except next to a corner that points inward.
bool Pg_PointInOutline(Point, const Outline&);
bool Pg_OutlineInside(const Outline& inner, const Outline& outer); // by the corners of the inner one

void Pg_CleanOutline(Outline&); // drops corners on straight edges

// From the highest to the lowest corner in a column. 32767 and 0 when there is none.
RowRange Pg_OutlineEdgeExtents(const Outline&, int column);

// To the nearest side of the outline that faces the point; 32767 when none does.
int Pg_DistanceToOutline(Point, const Outline&, bool toTheRight);

// The outline around both. One of them counts with its box alone: the one of less height, or of less width. Where the
// two do not meet, that box is extended to the other outline.
Outline Pg_MergeOutlines(const Outline&, const Outline&, bool comparesWidths);

// Closes bays whose mouths are at most so wide, or so high when they open sideways.
Outline Pg_RefitOutline(const Outline&, int widestMouth, int highestMouth);
