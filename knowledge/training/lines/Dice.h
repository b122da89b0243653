// Random choices, as the makers of lines say them.
#pragma once

#include "RandomNumbers.h"

#include <cmath>
#include <iterator>

namespace maker {

struct Dice : RandomNumbers {
    using RandomNumbers::RandomNumbers;

    bool percent(double chance) { return between(0, 100) < chance; }
    float from(double low, double high) { return float(between(low, high)); }
    float around(double deviation) { return float(normal() * deviation); }
    // As often half as twice, when `most` is 2.
    float factor(double most) { return float(std::pow(most, between(-1, 1))); }
    // Mostly near 0.
    float upTo(double most) { return from(0, most) * from(0, 1); }
    template<class Range> const auto& oneOf(const Range& range) { return range[size_t(below(int(std::size(range))))]; }
};

}
