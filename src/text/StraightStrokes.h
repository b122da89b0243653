#pragma once

// Whether the ink along one side of a piece runs straight, as that of a ruled stroke.

#include "text/ChunkProfiles.h"
#include "text/LeastSquares.h"

#include <optional>
#include <vector>

// Where the ink begins and ends at each place along the stroke.
using StrokeProfile = std::vector<InkExtent>;

enum class StrokeSide { Near, Far };

// The places across the stroke, as they change along it.
std::optional<FittedLine> Ln_FitLine(const StrokeProfile&, StrokeSide);

// The usual thickness, when enough places have it and they follow one another.
std::optional<int> Ln_StrokeWidth(const StrokeProfile&);

// The thickness, when the side follows its line within the tolerance nearly everywhere.
std::optional<int> Ln_StraightnessWalk(const StrokeProfile&, StrokeSide, int tolerance);
