#pragma once

// Reads a strip as a whole. Unlike all other judges of ink it needs no cuts between letters, and knows which letters
// usually follow each other. knowledge/training/lines makes it.

#include "classify/strips/LineNetworkPlan.h"

#include <array>
#include <vector>

// How much speaks for each class: one more is e times as likely.
using FrameAnswer = std::array<float, lineClasses>;

// An answer for each frame of the strip.
std::vector<FrameAnswer> Nn_ReadStrip(const LineStrip&, LineScript);
