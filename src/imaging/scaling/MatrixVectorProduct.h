#pragma once

// The product behind the character networks.

#include "imaging/LibraryState.h"

// sums[r] = the sum of weights[r][c] * input[c]. A row of weights takes columns rounded up to a multiple of 8.
int Ip_MatVec(const int8_t* weights, const int16_t* input, int32_t* sums, int rows, int columns);
