#pragma once

// A small integer network. The shape data holds them.

#include <cstdint>
#include <vector>

struct NetLayer {
    int inputs, outputs, scale, rowBytes /*inputs, rounded up*/;
    std::vector<int8_t> biases, weights;
};

struct Network {
    std::vector<NetLayer> layers;
    std::vector<uint16_t> codes;
    std::vector<int16_t> results;
};
