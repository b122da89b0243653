#pragma once

// Turning what a pass found into the objects of the page.

#include "pipeline/PassImages.h"

#include <cstdint>

// Replaces the zones by the regions found, and analyses the layout unless the flags say otherwise. 0, or a failure
// after which the zones are those of before.
int makeRegions(PassImages&, uint32_t passFlags);

// Measures the regions that are there, and analyses their layout.
void measureRegions(const Bitmap& large);
