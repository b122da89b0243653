#pragma once

// Light print on dark ground. The dark areas of the page are kept in a reduced image, at the middle scale, for as long
// as the page is read.

#include "imaging/bitmap/Bitmap.h"

const Bitmap& Pg_GetReducedPageImage(); // false: there is none
// Adds the ground of the marked objects, from the page's ink at the middle scale, or the areas of a mask, if there is a
// reduced image.
void Pg_BuildObjectMaskImage(const Bitmap& ink);
void Pg_FilterReducedImage(const Bitmap& areas);

Bitmap darkGroundOf(const Bitmap& ink); // the light letters are holes in it, or are filled
