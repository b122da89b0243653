#pragma once

// Finds a line's baseline from the feet of its letters.

#include "imaging/rects/Box.h"

#include <array>
#include <cstdint>
#include <optional>

class BaselineFit {
public:
    // A letter that stands on the baseline: its left edge and bottom row, in pixels.
    void add(Point foot);
    void clear() { count_ = 0; }

    // The baseline at a column. None without samples; the mean of few.
    std::optional<int> at(int column) const;

private:
    struct Sums {
        int64_t x, y, xy, xx;
        int count;
    };
    Sums sums() const;

    static constexpr int mostSamples = 199;
    std::array<Point, mostSamples> samples_; // from the first letter
    Point origin_;
    int count_ = 0;
};
