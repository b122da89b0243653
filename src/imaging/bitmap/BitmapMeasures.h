#pragma once

// The runs of ink of a whole bitmap.

#include "imaging/bitmap/Bitmap.h"
#include "imaging/runs/RunHistograms.h"
#include "imaging/runs/RunList.h"

#include <cstdint>
#include <span>

// The image's ink; an empty list without ink, else first row 0 and all rows. Always 0.
int Bm_ToRunList(const Bitmap&, RunList&);

// Adds the run lengths of the whole image: horizontal and vertical ones. -8 for options that exclude each other, else
// 0.
int Bm_RunHistogram(const Bitmap&, std::span<uint32_t> histogram, const RunHistogramOptions& = {});
int Bm_RunHistogram2(const Bitmap&, std::span<uint32_t> histogram, const RunHistogramOptions& = {});

// Only the horizontal (vertical) runs of more than so many pixels.
Bitmap Bm_DropShortRunsH(const Bitmap& source, int length);
Bitmap Bm_DropShortRunsV(const Bitmap& source, int length);
