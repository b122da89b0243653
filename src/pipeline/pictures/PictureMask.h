#pragma once

// Pictures and other areas that are no text.

#include "pipeline/PassSettings.h"

// Finds the areas that hold a core of solid ink, from two small images of the page. Nothing when there is no core; else
// the areas at the middle scale, with rounded or plain corners.
Bitmap Pg_SegmentPageMasks(const Bitmap& dense, const Bitmap& printed, const PassSettings&, bool fillsCorners);
