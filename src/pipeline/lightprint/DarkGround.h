#pragma once

// Light print on dark ground. The dark areas of the page are kept in a reduced image, at the middle scale, for as long
// as the page is read.

#include "imaging/bitmap/Bitmap.h"

const Bitmap& Pg_GetReducedPageImage(); // false: there is none
// Adds the ground of the marked objects, from the page's ink at the middle scale, or of the areas of a mask. -1 without
// the reduced image.
int Pg_BuildObjectMaskImage(const Bitmap& ink);
int Pg_FilterReducedImage(const Bitmap& areas);
