#pragma once

// Pictures and other areas that are no text.

#include "pipeline/PassSettings.h"
#include "pipeline/rulings/RulingMasks.h"

// Finds the areas that hold a core of solid ink, from two small images of the page. Nothing when there is no core; else
// the areas at the middle scale, with rounded or plain corners.
Bitmap Pg_SegmentPageMasks(const Bitmap& dense, const Bitmap& printed, const PassSettings&, bool fillsCorners);

// Rulings that lie wholly in pictures or close to them become parts of the pictures.
void Pg_RefineMaskPair(Bitmap& pictures, RulingMasks&);

// Closes gaps within pictures, but not across rulings, text (none on a pass that finds no regions) and long white
// ground.
void Pg_MaskPairStep(Bitmap& pictures, const RulingMasks&, const Bitmap& text, const PassSettings&);

// On a pass that finds regions: dense print joins the pictures that it belongs to.
void Pg_CombineReducedMasks(Bitmap& pictures, const Bitmap& large);
