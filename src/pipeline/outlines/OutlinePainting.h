#pragma once

// Rectangles and outlines as pixels. Positions are placed on the target as imaging/Placement.h says; what falls outside
// is left out.

#include "imaging/PageImageDescriptor.h"
#include "imaging/Placement.h"
#include "imaging/bitmap/Bitmap.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/Box.h"

#include <functional>
#include <span>

struct Outline;

// Rectangles that end before they start cover nothing.
void Pg_PaintRectList(const RectList&, Bitmap&, const Placement& = {});
void Pg_PaintComponentBoxes(std::span<const CcrComponent* const>, Bitmap&, const Placement&);

// Polygons are never enlarged.
void Pg_FillOutlinePolygon(const Outline&, Bitmap&, const Placement& = {});
void Pg_PaintOutlineLabel(const Outline&, PageImageDescriptor&, int label);

// Hands over the spans of the closed polygon on a target of this size, its border included; pixels may come twice.
using SpanPainter = std::function<void(int first, int last, int row)>;
void Pg_FillPolygon(std::span<const Point> corners, int width, int height, const Placement&, const SpanPainter&);
