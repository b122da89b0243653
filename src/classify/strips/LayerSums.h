#pragma once

// The one heavy step of the line network. All its forms give the same sums.

#include "classify/strips/LineNetworkPlan.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

inline constexpr int framesAtOnce = 8;
using LayerSums = std::array<std::array<int32_t, outputsAtOnce>, framesAtOnce>;

// What one row of a layer sees in some frames that follow each other. No input is above 127.
struct LayerView {
    const uint8_t* first;
    ptrdiff_t frameStep, tapStep;
    int taps, inputsPerTap;
};

// The weights are one block of a layer.
using SumLayer = void (*)(const LayerView&, const int8_t* weights, LayerSums&);

// Those that this processor can run, the fastest first.
std::vector<SumLayer> formsOfSumLayer();
