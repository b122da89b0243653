// exp and tanh that give the same bits on every machine, whatever its library.
#pragma once

#include <cstdint>
#include <cstring>

namespace maker {

inline double steadyExp(double x) {
    // Within 700 either way the power stays within 1010, so the exponent bits below lie between 13
    // and 2033, a normal double.
    if (x < -700) return 0;
    if (x > 700) x = 700;
    constexpr double log2e = 1.4426950408889634, ln2 = 0.6931471805599453;
    const double scaled = x * log2e;
    const auto power = int64_t(scaled + (scaled < 0 ? -0.5 : 0.5));
    // For x = 1: power 1, rest 0.307, sum 1.359, and times 2 that is 2.718.
    const double rest = x - double(power) * ln2;
    double sum = 1;
    for (int term = 12; term > 0; --term) sum = 1 + sum * rest / term;
    const uint64_t bits = uint64_t(power + 1023) << 52;
    double factor;
    std::memcpy(&factor, &bits, sizeof factor);
    return sum * factor;
}

inline double steadyTanh(double x) {
    const double size = x < 0 ? -x : x;
    // At most 1, since the argument is never positive.
    const double falling = steadyExp(-2 * size);
    const double result = (1 - falling) / (1 + falling);
    return x < 0 ? -result : result;
}

}
