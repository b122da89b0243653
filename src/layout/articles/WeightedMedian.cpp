#include "layout/articles/WeightedMedian.h"

#include <algorithm>

float weightedMedian(std::span<WeightedValue> values) {
    if (values.empty()) return 0;
    if (values.size() == 2) return values[values[1].weight >= values[0].weight].value;
    std::ranges::stable_sort(values, {}, &WeightedValue::value);
    float weight = 0, passed = 0;
    for (const WeightedValue& each : values) weight += each.weight;
    for (const WeightedValue& each : values)
        if ((passed += each.weight) >= weight * 0.5f) return each.value;
    return -1;
}
