// Small networks with whole-number weights, so that every processor gives the same answer.
#pragma once

#include "classify/networks/Network.h"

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

// Both as text: each character from '0' on stands for six bits of the bytes' sequence, and what lies below is passed
// over. Weights stand by output, then by input.
NetLayer layerOf(int scale, std::string_view biases, std::string_view weights);
