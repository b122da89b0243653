#pragma once

// Printed lines, as masks at the middle scale.

#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/Box.h"
#include "pipeline/PassSettings.h"

struct RulingMasks {
    Bitmap horizontal, vertical;
    Bitmap ink; // of both, as far as the page has it: the masks run on over gaps
};

// The components that pass the filter
Bitmap chosenPieces(const Bitmap&, const ComponentFilter&);

// Long straight ink, with the parts of the page's ink that carry it. The image is the large one.
// Only a search for regions needs them without the letters beside them.
RulingMasks Pg_MaskReductionStep(const Bitmap& large, const PassSettings&, bool findsRegions);

// Keeps the vertical rulings that stand in white ground, meet a horizontal one, or are tall and thin on the page
// itself, and adds the short sides of cells. Gives the rectangles of the ink that they all consist of.
RectList Pg_ConfirmVerticalRulings(RulingMasks&, const Bitmap& large, const PassSettings&);

// Takes lines of letters that pass for rulings off the mask of level ones, and those that strike out text: they belong
// to their words.
void takeTextOffRulings(Bitmap& horizontal, const ReductionShifts&);
