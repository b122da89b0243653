#pragma once

#include "classify/templates/ShapePattern.h"
#include "classify/templates/UnsetVector.h"

#include <cstddef>
#include <cstdint>
#include <vector>

struct NearPattern {
    uint16_t index, distance;
};

// Many patterns, kept so that one can be compared with all of them quickly.
class PatternStore {
public:
    static constexpr int blockSize = 16; // patterns that are compared at once

    // Those that are new are then to be set.
    void resize(int patterns) {
        count = patterns;
        const size_t before = blocks.size();
        blocks.resize((size_t(patterns) + blockSize - 1) / blockSize);
        if (blocks.size() > before) blocks.back() = {};
    }
    void set(unsigned place, const ShapePattern& pattern) {
        Block& block = blocks[place / blockSize];
        for (int tile = 0; tile < patternTiles; ++tile) block.tiles[tile][place % blockSize] = pattern.tiles[tile];
    }
    void add(const ShapePattern& pattern) {
        resize(count + 1);
        set(unsigned(count - 1), pattern);
    }
    int size() const { return count; }
    ShapePattern at(int index) const;

    // The distances of patterns block * blockSize and on; those past the end mean nothing.
    void distances(const ShapePattern& pattern, int block, uint16_t (&out)[blockSize]) const;
    // Quicker: whether any of them lies nearer than its allowance and the slack together. Only then `out` is written.
    bool hasNear(const ShapePattern& pattern, int block, const uint16_t (&allowances)[blockSize], int slack,
                 uint16_t (&out)[blockSize]) const;
    // The patterns in some groups that lie nearer than their allowance and the slack together, in the order of the
    // groups. The allowances are those of all blocks.
    static constexpr int groupSize = 4; // patterns that stand side by side; the first group starts at the first one
    struct Allowances {
        uint16_t values[blockSize];
    };
    using AllAllowances = UnsetVector<Allowances>;
    std::vector<NearPattern> findNear(const ShapePattern& pattern, const AllAllowances& allowances, int slack,
                                      std::vector<uint16_t> groups) const;

    struct alignas(32) Block {
        uint16_t tiles[patternTiles][blockSize];
    };

    const Block& block(size_t index) const { return blocks[index]; }
    Block& block(size_t index) { return blocks[index]; }

private:
    UnsetVector<Block> blocks;
    int count = 0;
};
