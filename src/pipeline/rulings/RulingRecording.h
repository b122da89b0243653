#pragma once

// Rulings with their places and thicknesses on the page.

#include "pipeline/rulings/RulingMasks.h"

// Makes the page's lists of rulings from the masks, a ruling for each component. Returns how many components there are.
int Pg_RecordRulings(const RulingMasks&, const ReductionShifts&);

// Takes hatching, and parts that run the other way, out of both masks and gives them back. The image is the large one.
Bitmap takeCrossings(RulingMasks&, const Bitmap& large);
