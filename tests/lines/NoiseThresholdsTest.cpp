/*
 * Feeds made-up piece sizes into the choice of a noise threshold and checks its bounds.
 */
#include "lines/finder/NoiseThresholds.h"

#include <gtest/gtest.h>

namespace {

struct Pieces {
    int ink, count;
};

NoiseThreshold decide(std::initializer_list<Pieces> all, bool hasNeighbours = false) {
    InkSizes sizes;
    for (const Pieces& pieces : all)
        for (int i = 0; i < pieces.count; ++i) sizes.add(pieces.ink, 1);
    return Ln_DecideNoiseThreshold(sizes, hasNeighbours, false);
}

}

TEST(NoiseThresholds, FollowTheLettersAround) {
    EXPECT_TRUE(decide({{3, 5}}).dropsAll);
    EXPECT_TRUE(decide({{6, 500}}).dropsAll);
    EXPECT_EQ(decide({{400, 50}, {50, 4}}).ink, 0); // clean print keeps its points
    // The threshold must reach the 400 pieces of 12, yet stay short of 50, the size of the points
    // above.
    const int dirty = decide({{400, 50}, {12, 400}}).ink;
    EXPECT_GE(dirty, 12);
    EXPECT_LT(dirty, 50);
    EXPECT_GE(decide({{5000, 1}, {6, 100}}, true).ink, 1000); // the edge of a picture, and dirt
}
