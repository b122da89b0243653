#pragma once

// How much ink a piece must have to be more than noise, told by the sizes of all pieces around it.

#include <array>
#include <cstdint>

// Pieces of ink by size: class k holds those of 2^k pixels up to twice as many, the last one all larger ones.
struct InkSizes {
    static constexpr int classes = 11;
    std::array<int, classes> counts{};
    std::array<int64_t, classes> ink{};

    void add(int64_t pixels, int pieces);
    void add(const InkSizes&);
};

struct NoiseThreshold {
    bool dropsAll = false;
    int ink = 0; // pieces up to this size go
};

// `hasNeighbours`: the column is one of several, so a single large piece in it may be a picture's edge.
NoiseThreshold Ln_DecideNoiseThreshold(const InkSizes&, bool hasNeighbours, bool isObjectAlone);
