#pragma once

#include <algorithm>
#include <cstddef>
#include <functional>
#include <utility>
#include <vector>

// The upper one of the two in the middle. There must be a value.
inline int medianOf(std::vector<int> values) {
    const auto middle = values.begin() + ptrdiff_t(values.size() / 2);
    std::ranges::nth_element(values, middle);
    return *middle;
}

// Of what a function or member gives for each item
template<class Items, class Measure> int medianOf(const Items& items, Measure measure) {
    std::vector<int> values;
    for (const auto& item : items) values.push_back(std::invoke(measure, item));
    return medianOf(std::move(values));
}
