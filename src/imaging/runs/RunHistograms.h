#pragma once

// How many runs of each length an image has.

#include "imaging/LibraryState.h"
#include "imaging/bitmap/Bitmap.h"

#include <cstdint>
#include <span>

namespace RunColour {
enum { Blank = 0, Ink = 1, Both = 2 };
}

struct RunHistogramOptions {
    int colour = RunColour::Ink;
    int step = 1;                 // every so many rows, or byte columns (8 pixels) for vertical runs
    bool countsCutRuns = false;   // runs that reach an end of the part count with what lies inside, else not at all
    bool gathersLongRuns = false; // lengths beyond the histogram count in its last entry, else not at all
    bool countsPixels = false;    // each run counts with its length
};

// Adds the horizontal runs of the part to the histogram: entry i counts length i. The part must lie in the
// image. BadArgument for an unknown colour, a step below 1, and cut runs of both colours.
int Ip_RunHistogram(const ImagePart&, std::span<uint32_t> histogram, const RunHistogramOptions&);

// The same for vertical runs.
int Ip_RunHistogram2(const ImagePart&, std::span<uint32_t> histogram, const RunHistogramOptions&);
