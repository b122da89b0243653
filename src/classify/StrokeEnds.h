#pragma once

#include <optional>

struct SChunk;

// Whether an end of an upright stroke sticks out beyond its middle; a faint serif does so half as far as the largest.
enum class StrokeEnd { Plain, Serif, Faint };

struct StrokeEnds {
    StrokeEnd topLeft, topRight, bottomLeft, bottomRight;
    bool operator==(const StrokeEnds&) const = default;
};

// None: it is no straight stroke.
std::optional<StrokeEnds> strokeEnds(const SChunk&);
