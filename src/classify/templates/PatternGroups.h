#pragma once

#include "classify/templates/PatternStore.h"

// What few patterns that stand side by side have in common. Most of them are so unlike a picture that this tells it,
// and need not be compared.
class PatternGroups {
public:
    static constexpr int groupSize = 4; // patterns

    PatternGroups() = default;
    // Of some blocks of the store. The allowances are those of all.
    PatternGroups(const PatternStore&, const std::vector<PatternStore::Allowances>&, std::vector<int> blocks);
    // Blocks where a pattern may lie nearer than its allowance and the slack together.
    std::vector<int> blocksNear(const ShapePattern&, int slack) const;

    static constexpr int groupsAtOnce = 16, groupsInBlock = PatternStore::blockSize / groupSize,
                         blocksAtOnce = groupsAtOnce / groupsInBlock, noBlock = -1;
    struct alignas(32) Groups {
        uint16_t ink[patternTiles][groupsAtOnce];   // that all patterns of a group have
        uint16_t alike[patternTiles][groupsAtOnce]; // pixels that are the same in all of them
        uint16_t allowances[groupsAtOnce];          // the largest of each group
    };

private:
    std::vector<int> blocks;    // ends in noBlock up to a multiple of blocksAtOnce
    std::vector<Groups> groups; // of blocksAtOnce blocks each
};
