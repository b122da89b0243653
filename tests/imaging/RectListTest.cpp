#include "imaging/rects/RectList.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace {

using Pixels = std::multiset<std::pair<int, int>>; // row, column

Pixels pixelsOf(const RectList& rects) {
    Pixels pixels;
    for (const Rect& rect : rects)
        for (int y = rect.top; y <= rect.bottom; y++)
            for (int x = rect.left; x <= rect.right; x++) pixels.insert({y, x});
    return pixels;
}

std::set<std::pair<int, int>> distinct(const Pixels& pixels) { return {pixels.begin(), pixels.end()}; }

Rect randomRect(std::mt19937& random, int extent, int size) {
    const int left = int(random() % extent), top = int(random() % extent);
    return {left, top, left + int(random() % size), top + int(random() % size)};
}

std::vector<std::array<int, 4>> sides(const RectList& rects) {
    std::vector<std::array<int, 4>> result;
    for (const Rect& rect : rects) result.push_back({rect.left, rect.top, rect.right, rect.bottom});
    return result;
}

// Pieces of one rectangle never overlap: each pixel that is left comes once.
TEST(RectList, SubtractionLeavesTheOtherPixelsOnce) {
    std::mt19937 random(5);
    for (int trial = 0; trial < 3000; trial++) {
        const RectList a{randomRect(random, 6, 6)}, b{randomRect(random, 6, 6), randomRect(random, 6, 6)};
        const auto removed = distinct(pixelsOf(b));
        Pixels expected;
        for (const auto& pixel : pixelsOf(a))
            if (!removed.count(pixel)) expected.insert(pixel);
        RectList rest = a;
        EXPECT_EQ(expected.size() != pixelsOf(a).size(), Rect_SubtractInPlace(rest, b));
        ASSERT_EQ(expected, pixelsOf(rest));
        EXPECT_TRUE(Rect_AllValid(rest));
    }
}

TEST(RectList, CutsFallWhereTheOverlapAsksForThem) {
    const RectList whole{{0, 0, 9, 9}};
    using Sides = std::vector<std::array<int, 4>>;
    EXPECT_EQ((Sides{{0, 0, 9, 1}, {0, 2, 1, 5}, {6, 2, 9, 5}, {0, 6, 9, 9}}),
              sides(Rect_Subtract(whole, {{2, 2, 5, 5}})));
    EXPECT_EQ((Sides{{0, 0, 1, 9}, {2, 6, 5, 9}, {6, 0, 9, 9}}), sides(Rect_Subtract(whole, {{2, -1, 5, 5}})));
    EXPECT_EQ((Sides{{0, 0, 1, 9}, {2, 6, 9, 9}}), sides(Rect_Subtract(whole, {{2, 0, 9, 5}})));
    EXPECT_EQ((Sides{{6, 0, 9, 5}, {0, 6, 9, 9}}), sides(Rect_Subtract(whole, {{0, 0, 5, 5}})));
}

TEST(RectList, ClosingFillsGapsBetweenButNotBeyond) {
    const RectList pair{{0, 0, 9, 9}, {12, 0, 21, 9}};
    EXPECT_EQ(distinct(pixelsOf({{0, 0, 21, 9}})), distinct(pixelsOf(Rect_Close(pair, 2, 0))));
    EXPECT_EQ(distinct(pixelsOf(pair)), distinct(pixelsOf(Rect_Close(pair, 0, 2))));
    EXPECT_TRUE(Rect_Close({}, 2, 2).empty());
}

TEST(RectList, GroupsHangTogetherByTouching) {
    const RectList corners{{5, 5, 9, 9}, {0, 0, 4, 4}};
    EXPECT_TRUE(Rect_SplitConnected(corners).empty());
    EXPECT_FALSE(isSplit(corners));
    // The last one joins the first only through the one between them, which starts lower than it.
    const RectList three{{0, 0, 3, 9}, {30, 20, 40, 25}, {4, 8, 12, 8}, {13, 2, 14, 9}};
    const auto groups = Rect_SplitConnected(three);
    ASSERT_EQ(2u, groups.size());
    EXPECT_EQ(3u, groups[0].size());
    EXPECT_TRUE(isSplit(three));
    EXPECT_FALSE(isSplit({}));
}

TEST(RectList, ListsTouchWhenAnyTwoRectanglesDo) {
    std::mt19937 random(6);
    int touching = 0;
    for (int trial = 0; trial < 2000; trial++) {
        RectList a, b;
        for (int i = 0; i < 3; i++) {
            a.push_back(randomRect(random, 30, 6));
            b.push_back(randomRect(random, 30, 6));
        }
        bool expected = false;
        for (const Rect& x : a)
            for (const Rect& y : b) expected |= Rect_Touches(x, y);
        EXPECT_EQ(expected, Rect_ListsTouch(a, b));
        touching += expected;
    }
    EXPECT_GT(touching, 200);
    EXPECT_LT(touching, 1800);
}

TEST(RectList, ClippingDropsWhatLiesOutside) {
    RectList rects{{0, 0, 4, 4}, {20, 20, 30, 30}, {3, 3, 9, 9}};
    Rect_ClipAll(rects, {2, 2, 8, 10});
    EXPECT_EQ((std::vector<std::array<int, 4>>{{2, 2, 4, 4}, {3, 3, 8, 9}}), sides(rects));
}

}
