#pragma once

#include "classify/templates/PatternStore.h"

// What few patterns that stand side by side have in common. Most of them are so unlike a picture that this tells it,
// and need not be compared.
class PatternGroups {
public:
    static constexpr int groupSize = PatternStore::groupSize, groupsAtOnce = 16;
    static constexpr int stretch = groupSize * groupsAtOnce; // patterns that are described together

    PatternGroups() = default;
    // Of some stretches of the store, by their numbers. The allowances are those of all patterns.
    PatternGroups(const PatternStore&, const PatternStore::AllAllowances&, std::vector<int> stretches);
    // Groups where a pattern may lie nearer than its allowance and the slack together.
    std::vector<uint16_t> near(const ShapePattern&, int slack) const;

    // Pixels stand in squares: each four bits of a tile are two by two pixels, of which more touch than in a row.
    struct alignas(32) Groups {
        uint16_t ink[patternTiles][groupsAtOnce];   // that all patterns of a group have
        uint16_t alike[patternTiles][groupsAtOnce]; // pixels that are the same in all of them
        uint16_t allowances[groupsAtOnce];          // the largest of each group
    };

private:
    int groupsInStore = 0;
    std::vector<int> stretches;
    std::vector<Groups> groups; // of each stretch
};
