#pragma once

// The product behind the character networks.

#include "imaging/LibraryState.h"

inline constexpr int weightsAtOnce = 16;

// A row of weights takes so many bytes; those behind the last column may hold anything.
constexpr int Ip_WeightRowBytes(int columns) { return (columns + weightsAtOnce - 1) / weightsAtOnce * weightsAtOnce; }

// sums[r] = the sum of weights[r][c] * input[c].
int Ip_MatVec(const int8_t* weights, const int16_t* input, int32_t* sums, int rows, int columns);
