#pragma once

// The first look at a page's tilt: the lower edges of its text.

#include "imaging/bitmap/Bitmap.h"

#include <optional>

// A tilt in rows of descent for every 1024 pixels to the right.
inline constexpr int slopeUnit = 1024;

// Follows edges until they add up to effort pages' widths. Nothing when the page has less than that.
std::optional<int> slopeOfEdges(const ImageRows& page, int effort);
