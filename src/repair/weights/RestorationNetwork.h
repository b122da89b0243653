#pragma once

// Sees the ink of a square around a pixel, row by row, and gives that of the pixel's quarters: upper left, upper right,
// lower left, lower right. 256 stands for 1.

#include <array>
#include <cstddef>
#include <cstdint>

template<int Reach, int Hidden> struct RestorationNetwork {
    static constexpr int reach = Reach, side = 2 * reach + 1, hidden = Hidden;
    using Row = std::array<int16_t, size_t(hidden)>; // a weight for each hidden unit

    Row hiddenBiases;
    std::array<Row, size_t(side* side)> hiddenWeights;
    std::array<int32_t, 4> quarterBiases;
    std::array<Row, 4> quarterWeights;
};
