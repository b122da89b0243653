#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

// The upper one of the two in the middle. There must be a value.
inline int medianOf(std::vector<int> values) {
    const auto middle = values.begin() + ptrdiff_t(values.size() / 2);
    std::ranges::nth_element(values, middle);
    return *middle;
}
