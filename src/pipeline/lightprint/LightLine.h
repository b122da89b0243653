#pragma once

// A single line of light print on a dark ground: a heading, a price, the number of a step.

#include "imaging/bitmap/Bitmap.h"
#include "pipeline/wholepage/PageLevels.h"

// Its letters, at the page's own scale. None: the light on the ground is something else, or nothing. The ground is a
// mask at the middle scale that covers this part of the page; rulings may hang on it.
Bitmap lightLineOn(const Bitmap& page, const Bitmap& ground, const ReductionShifts&);
