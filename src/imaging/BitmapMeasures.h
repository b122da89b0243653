#pragma once

// Questions about a whole bitmap, and the operations that decide by the answers.

#include "imaging/Bitmap.h"
#include "imaging/RasterOperations.h"
#include "imaging/Rect.h"
#include "imaging/RunList.h"
#include "ipshared/ConnectedComponents.h"
#include "ipshared/RunHistograms.h"

#include <cstdint>
#include <span>

// The image's ink; an empty list without ink, else first row 0 and all rows. Always 0.
int Bm_ToRunList(const Bitmap&, RunList&);

// Adds the run lengths of the whole image: horizontal and vertical ones. -8 for options that exclude each other, else
// 0.
int Bm_RunHistogram(const Bitmap&, std::span<uint32_t> histogram, const RunHistogramOptions& = {});
int Bm_RunHistogram2(const Bitmap&, std::span<uint32_t> histogram, const RunHistogramOptions& = {});

// Quarter turns with the source's margins: 1 clockwise, 2 counter-clockwise.
Bitmap Bm_RotateOrtho1(const Bitmap& source);
Bitmap Bm_RotateOrtho2(const Bitmap& source);

// Only the horizontal (vertical) runs of more than so many pixels.
Bitmap Bm_DropShortRunsH(const Bitmap& source, int length);
Bitmap Bm_DropShortRunsV(const Bitmap& source, int length);

struct RunWidthSelection {
    int smallestMean; // in hundredths of a pixel of the mask
    int longestRun;   // longer ones count as this long
    int minHeight, maxWidth;
    int connectivity = Connectivity::Four;
};

// The components of the source whose ink in the mask, which has twice its resolution, has long enough horizontal runs.
// The mean weighs each run with its length.
Bitmap Bm_SelectComponentsByRunWidth(const Bitmap& source, const Bitmap& mask, const RunWidthSelection&);

// Combines the bitmap with a mask each of whose pixels stands for 2^columnShift x 2^rowShift of its own. The code is
// And, AndNot or Xor. What the mask does not reach stays.
void Bm_CombineReducedMask(Bitmap&, const Bitmap& mask, int columnShift, int rowShift, RasterCode);

// Whether a rectangle, reduced by 2^shift, covers ink.
bool Bm_AnyInkInRects(const RectList&, const Bitmap&, int columnShift, int rowShift);

// Joins rectangles of a list where only blank ground lies between: all of them when they fill most of their bounds,
// else neighbours in the list of which one is smaller than the two minimum sizes. The reduced occupancy bitmap holds
// the ink of everything on the page, the rectangles included, and is brought up to date. False for fewer than two
// rectangles.
bool Bm_MergeRectsOverBlank(RectList&, int minWidth, int minHeight, Bitmap& occupancy, int columnShift, int rowShift);
