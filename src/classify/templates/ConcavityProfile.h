// How deep the bays of a letter are, seen from a line stretched round it.
#pragma once

#include "imaging/bitmap/ByteRaster.h"

#include <array>

inline constexpr int profileBins = 18;

// Two walks of nine bins each: from the top right corner down and round to the bottom left, and from there on back to
// the start. Depths are relative to the letter's size; the raster is at least two pixels wide and high.
std::array<float, profileBins> Cls_EdgeProfiles(const ByteRaster& raster);
