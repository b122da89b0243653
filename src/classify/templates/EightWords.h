#pragma once

// Eight 16-bit words at a time, on any processor.

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>

using EightWords = uint16_t __attribute__((vector_size(16)));

// The words of all rows, taken as one sequence, are dealt out in turn: the first row gets the first word, the next row
// the next one, and so on. For eight rows, that turns rows into columns. `rows` may be 4 or 8.
template<size_t rows> void dealOut(std::array<EightWords, rows>& words) {
    static_assert(rows == 4 || rows == 8);
    for (int round = 0; round < 3; ++round) {
        const std::array<EightWords, rows> before = words;
        for (size_t i = 0; i < rows / 2; ++i) {
            const EightWords &upper = before[i], &lower = before[i + rows / 2];
            words[2 * i] = __builtin_shufflevector(upper, lower, 0, 8, 1, 9, 2, 10, 3, 11);
            words[2 * i + 1] = __builtin_shufflevector(upper, lower, 4, 12, 5, 13, 6, 14, 7, 15);
        }
    }
}

// Whether one of them is not 0. Takes sixteen bytes, too.
template<class Vector> bool hasAny(Vector vector) {
    const auto halves = std::bit_cast<std::array<uint64_t, 2>>(vector);
    return halves[0] | halves[1];
}
