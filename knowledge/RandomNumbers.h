// Numbers that look random and are the same on every run.
#pragma once

#include <cstdint>

namespace maker {

class RandomNumbers {
public:
    explicit RandomNumbers(uint64_t seed) : state(seed) {}

    uint64_t next() {
        uint64_t mixed = state += step;
        mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9;
        mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EB;
        return mixed ^ (mixed >> 31);
    }
    int below(int bound) { return int((next() >> 32) * uint64_t(bound) >> 32); }
    double between(double low, double high) { return low + (high - low) * double(next() >> 11) * 0x1p-53; }
    // Near enough to a normal distribution around 0 with deviation 1.
    double normal() { return (between(-1, 1) + between(-1, 1) + between(-1, 1)); }
    static constexpr double beyondNormal = 3.001; // none is so far off
    // As if so many had been asked for.
    void skipNormals(int count) { state += 3 * step * uint64_t(count); }

private:
    static constexpr uint64_t step = 0x9E3779B97F4A7C15;
    uint64_t state;
};

}
