#include "lines/flow/LineLook.h"

#include <gtest/gtest.h>

#include <random>

// On worn typewriters every letter strikes a little high or low.
TEST(LineLook, JumpingLettersAreNoNoise) {
    constexpr int size = 24;
    const auto isNoise = [](int jump) {
        std::minstd_rand random;
        std::vector<Box> pieces;
        for (int i = 0; i < 40; ++i) {
            const int bottom = 500 + int(random() % unsigned(jump));
            pieces.push_back({.left = 30 * i, .top = bottom - size + 1, .right = 30 * i + size, .bottom = bottom});
        }
        return looksLikeNoise(pieces);
    };
    EXPECT_FALSE(isNoise(1));
    EXPECT_FALSE(isNoise(9));
    EXPECT_TRUE(isNoise(40));
}
