#pragma once

// What the network of the Cyrillic check sees of a letter.

#include "imaging/bitmap/ByteRaster.h"

#include <array>
#include <cstdint>

// How black each of nine by nine cells is, 512 for the blackest.
using ZoneDensities = std::array<int16_t, 81>;
ZoneDensities Cls_ZoneDensities(const ByteRaster& letter);

// Sets a letter upright that leans to the right.
void Cls_Deslant(ByteRaster& letter);
