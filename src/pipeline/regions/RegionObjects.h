#pragma once

// Turning what a pass found into the objects of the page.

#include "pipeline/PassImages.h"

#include <cstdint>
#include <functional>

// Replaces the zones by the regions found, and analyses the layout unless the flags say otherwise. 0, or a failure
// after which the zones are those of before.
int makeRegions(PassImages&, uint32_t passFlags);

// Sees the masks of every pass that finds regions, before these are made. For programs that show how a page is read.
std::function<void(const PassImages&)>& Pg_PassWatch();

// Measures the regions that are there, and analyses their layout.
void measureRegions(const Bitmap& large);
