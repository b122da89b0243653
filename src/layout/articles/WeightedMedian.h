#pragma once

#include <span>

struct WeightedValue {
    float value, weight;
};

// The value at which the sorted values reach half of the weight, or -1 when none does; 0 without values. Of two, the
// second unless it weighs less. Sorts the values when there are more.
float weightedMedian(std::span<WeightedValue>);
