#pragma once

#include "imaging/bitmap/Bitmap.h"
#include "imaging/rects/Box.h"

#include <vector>

struct ReductionShifts;

bool isInk(const Bitmap&, Point pixel); // which may lie outside

// The outer corners of the region that hangs together at the start by its sides, clockwise, in page pixels. The start
// is the leftmost pixel of the region's top row. A pixel stands for 2^shift pixels of the page.
std::vector<Point> tracedCorners(const Bitmap&, Point start, const ReductionShifts&);
