// The measured form of a letter that the networks read, and the part of a letter above its neck, where accents are.
#pragma once

#include "imaging/bitmap/ByteRaster.h"

#include <array>
#include <cstdint>
#include <optional>

inline constexpr int featureCount = 91;
using CharFeatureVector = std::array<uint8_t, featureCount>;

// Bytes 0 to 71 count the directions of the outlines in nine zones, byte 72 is the length of the outlines, the others
// say how deep the letter's bays are, walking round it. False, with all 0, when the raster has no usable outline.
bool Cls_ComputeCharFeatures(const ByteRaster& raster, CharFeatureVector& features);

// The part above the letter's upper neck, cut to its ink: a dot, an accent. Empty when the letter has no neck.
std::optional<ByteRaster> Cls_TrimCharRaster(const ByteRaster& raster);
