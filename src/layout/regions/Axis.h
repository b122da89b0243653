#pragma once

// A direction of the page, for what is done alike across it and down it.

#include "imaging/rects/Box.h"

#include <algorithm>

struct Axis {
    int Box::*low;
    int Box::*high;

    bool operator==(const Axis&) const = default;
    int length(const Box& box) const { return box.*high - box.*low; }
    int shared(const Box& a, const Box& b) const { // below 0 when they lie apart
        return std::min(a.*high, b.*high) - std::max(a.*low, b.*low);
    }
};
inline constexpr Axis across{&Box::left, &Box::right}, down{&Box::top, &Box::bottom};
