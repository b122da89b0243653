#include "lines/flow/LineLook.h"
#include "engine/PageImage.h"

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
    Eng_EditPage().isDottedPrint = true;
    EXPECT_FALSE(isNoise(40)) << "parts of letters";
    Eng_EditPage().isDottedPrint = false;
}

// "gypsy"
TEST(LineLook, LettersWithTailsAreNoNoise) {
    std::vector<Box> pieces;
    for (int i = 0; i < 20; ++i)
        pieces.push_back({.left = 30 * i, .top = 500, .right = 30 * i + 24, .bottom = i % 2 ? 524 : 530 + i % 3 * 7});
    EXPECT_FALSE(looksLikeNoise(pieces));
}

// No two strokes beside each other end in the same row.
TEST(LineLook, RowsOfEqualSignsAreNoNoise) {
    std::vector<Box> pieces;
    for (int i = 0; i < 20; ++i)
        for (const int top : {500, 510})
            pieces.push_back({.left = 30 * i, .top = top, .right = 30 * i + 24, .bottom = top + 1});
    EXPECT_FALSE(looksLikeNoise(pieces));
}

TEST(LineLook, FewLargeLettersAmongSpecksAreNoNoise) {
    std::minstd_rand random;
    std::vector<Box> pieces;
    for (int i = 0; i < 40; ++i) {
        const int bottom = 300 + int(random() % 200);
        pieces.push_back({.left = 30 * i, .top = bottom - 7, .right = 30 * i + 7, .bottom = bottom});
    }
    EXPECT_TRUE(looksLikeNoise(pieces));
    for (const int left : {400, 600, 1000}) // "No2"
        pieces.push_back({.left = left, .top = 300, .right = left + 150, .bottom = 500});
    EXPECT_FALSE(looksLikeNoise(pieces));
}
