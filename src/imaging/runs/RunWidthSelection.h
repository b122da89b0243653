#pragma once

#include "imaging/bitmap/Bitmap.h"
#include "imaging/components/ConnectedComponents.h"

struct RunWidthSelection {
    int smallestMean; // in hundredths of a pixel of the mask
    int longestRun;   // longer ones count as this long
    int minHeight, maxWidth;
    int connectivity = Connectivity::Four;
};

// The components of the source whose ink in the mask, which has twice its resolution, has long enough horizontal runs.
// The mean weighs each run with its length.
Bitmap Bm_SelectComponentsByRunWidth(const Bitmap& source, const Bitmap& mask, const RunWidthSelection&);
