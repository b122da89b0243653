// Small networks with whole-number weights, so that every processor gives the same answer.
#pragma once

#include "classify/networks/Network.h"

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

inline constexpr int activationSteps = 512;
inline constexpr int highestActivation = 499;

// An S-shaped curve through 0, from -highestActivation to highestActivation. Flat from activationSteps - 1 on.
int activation(int sum);

// Leaves the network's answers in its `results`, one for each output. 0, or -100 when it takes another number of inputs
// or its layers do not fit together.
int Nn_Evaluate(std::span<const int16_t> input, Network& network);

// A network of two layers with all weights 0 and scales 1.
Network Nn_CreateNetwork(int inputs, int hidden, int outputs);

// A layer with all weights 0 and scale 1.
NetLayer blankLayer(int inputs, int outputs);

// Weights stand by output, then by input.
NetLayer layerOf(int scale, std::span<const int8_t> biases, std::span<const int8_t> weights);

// The bytes that a text stands for: each character from '0' on for six bits of their sequence, and none below. Worked
// out by the compiler, as a program that reads a few words would feel it.
template<const std::string_view& text>
inline constexpr auto bytesOf = [] {
    constexpr size_t digits = [] {
        size_t count = 0;
        for (const char digit : text) count += digit >= '0';
        return count;
    }();
    std::array<int8_t, digits * 6 / 8> bytes{};
    size_t written = 0;
    uint32_t bits = 0;
    int waiting = 0;
    for (const char digit : text) {
        if (digit < '0') continue;
        bits = bits << 6 | uint32_t(digit - '0');
        waiting += 6;
        if (waiting < 8) continue;
        waiting -= 8;
        bytes[written++] = int8_t(bits >> waiting);
    }
    return bytes;
}();
