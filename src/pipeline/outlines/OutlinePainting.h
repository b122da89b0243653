#pragma once

// Rectangles and outlines as pixels. Positions are placed on the target as imaging/Placement.h says; what falls outside
// is left out.

#include "imaging/PageImageDescriptor.h"
#include "imaging/bitmap/Bitmap.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/Box.h"

#include <functional>
#include <span>

struct Outline;

// Rectangles that end before they start cover nothing.
void Pg_PaintRectList(const RectList&, Bitmap&, int x0, int y0, int columnShift, int rowShift);
void Pg_PaintComponentBoxes(std::span<const CcrComponent* const>, Bitmap&, int x0, int y0, int columnShift,
                            int rowShift);

// Where an outline goes: it is divided by 2^shift, then the origin is taken off.
struct OutlineTarget {
    int width, height;
    int columnShift, rowShift;
    int x0 = 0, y0 = 0;
};
using SpanPainter = std::function<void(int first, int last, int row)>;

// Hands over the spans of the closed polygon, its border included; pixels may come twice.
void Pg_FillPolygon(std::span<const Point> corners, const OutlineTarget&, const SpanPainter&);

void Pg_FillOutlinePolygon(const Outline&, Bitmap&, int columnShift, int rowShift, int x0, int y0);
void Pg_PaintOutlineLabel(const Outline&, PageImageDescriptor&, int label);
