#pragma once

// Zones in which light print on dark ground is looked for, and the areas found.

#include "pipeline/wholepage/PageReduction.h"

// Looks in the zones that are marked for it. Areas that are found leave the reduced page; without one the result is
// false. The ink is the page at the middle scale.
Bitmap Pg_HalfScaleAnalysis(ReducedPage&, const Bitmap& ink, const PassSettings&);

// Zones that are light on dark as a whole become marked as such, the others lose their marks. Then the areas are
// inverted in the page image.
void Pg_PaintPageAndMask(Bitmap& areas, const Bitmap& ink, const PassSettings&);
