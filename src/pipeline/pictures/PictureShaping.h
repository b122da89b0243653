#pragma once

// Giving the mask of pictures its final shape, beside the rulings.

#include "pipeline/rulings/RulingMasks.h"

// Rulings that lie wholly in pictures or close to them become parts of the pictures.
void Pg_RefineMaskPair(Bitmap& pictures, RulingMasks&);

// Closes gaps within pictures, but not across rulings, text (none on a pass that finds no regions) and long white
// ground.
void Pg_MaskPairStep(Bitmap& pictures, const RulingMasks&, const Bitmap& text, const PassSettings&);

// On a pass that finds regions: dense print joins the pictures that it belongs to, and leaves the large image.
void Pg_CombineReducedMasks(Bitmap& pictures, Bitmap& large);
