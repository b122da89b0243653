/*
 * Checks the rectangle list operations against brute force: small rectangles are expanded into
 * pixels and the result is compared with what plain set arithmetic on pixels gives. Random cases
 * come from generators with fixed seeds, so a failure repeats on the next run. Hand-worked cases
 * pin what pixels can't show, such as where cuts fall and in which order the pieces come. Box
 * edges are inclusive on all four sides throughout.
 */
#include "imaging/rects/RectList.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace {

using Pixels = std::multiset<std::pair<int, int>>; // row, column

// A multiset keeps a pixel as often as rectangles cover it, so overlapping pieces make a
// comparison fail instead of going unnoticed.
Pixels pixelsOf(const RectList& rects) {
    Pixels pixels;
    for (const Box& rect : rects)
        for (int y = rect.top; y <= rect.bottom; y++)
            for (int x = rect.left; x <= rect.right; x++) pixels.insert({y, x});
    return pixels;
}

// Drops the repeat counts, for comparisons where overlap between rectangles is allowed.
std::set<std::pair<int, int>> distinct(const Pixels& pixels) { return {pixels.begin(), pixels.end()}; }

// Left and top lie in 0 to extent - 1, and each side is 1 to size pixels long because the far edge
// is inclusive. With 6 and 6, coordinates reach 10 at most and a rectangle is never empty.
Box randomRect(std::mt19937& random, int extent, int size) {
    const int left = int(random() % extent), top = int(random() % extent);
    return {.left = left, .top = top, .right = left + int(random() % size), .bottom = top + int(random() % size)};
}

std::vector<std::array<int, 4>> sides(const RectList& rects) {
    std::vector<std::array<int, 4>> result;
    for (const Box& rect : rects) result.push_back({rect.left, rect.top, rect.right, rect.bottom});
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
        // The result tells whether anything was taken away, so it has to be false when the
        // rectangles of b miss a entirely.
        EXPECT_EQ(expected.size() != pixelsOf(a).size(), Rect_SubtractInPlace(rest, b));
        ASSERT_EQ(expected, pixelsOf(rest));
        // Taking the rectangles of b one by one must give the same pieces in the same order, not
        // only the same pixels.
        RectList bySingleOnes = a;
        for (const Box& rect : b) Rect_SubtractRect(bySingleOnes, rect);
        EXPECT_EQ(sides(rest), sides(bySingleOnes));
        EXPECT_TRUE(Rect_AllValid(rest));
    }
}

TEST(RectList, CutsFallWhereTheOverlapAsksForThem) {
    const RectList whole{{.left = 0, .top = 0, .right = 9, .bottom = 9}};
    using Sides = std::vector<std::array<int, 4>>;
    // A hole inside gives full-width strips above and below, with the left and right pieces
    // between them.
    EXPECT_EQ((Sides{{0, 0, 9, 1}, {0, 2, 1, 5}, {6, 2, 9, 5}, {0, 6, 9, 9}}),
              sides(Rect_Subtract(whole, {{.left = 2, .top = 2, .right = 5, .bottom = 5}})));
    // When the hole reaches the top, the side pieces run the full height and only the part under
    // the hole, rows 6 to 9, is separate.
    EXPECT_EQ((Sides{{0, 0, 1, 9}, {2, 6, 5, 9}, {6, 0, 9, 9}}),
              sides(Rect_Subtract(whole, {{.left = 2, .top = -1, .right = 5, .bottom = 5}})));
    EXPECT_EQ((Sides{{0, 0, 1, 9}, {2, 6, 9, 9}}),
              sides(Rect_Subtract(whole, {{.left = 2, .top = 0, .right = 9, .bottom = 5}})));
    // In the top left corner it is the bottom strip that keeps the full width, so the right piece
    // stops at row 5.
    EXPECT_EQ((Sides{{6, 0, 9, 5}, {0, 6, 9, 9}}),
              sides(Rect_Subtract(whole, {{.left = 0, .top = 0, .right = 5, .bottom = 5}})));
}

TEST(RectList, ClosingFillsGapsBetweenButNotBeyond) {
    const RectList pair{{.left = 0, .top = 0, .right = 9, .bottom = 9},
                        {.left = 12, .top = 0, .right = 21, .bottom = 9}};
    // The gap is columns 10 and 11, so a horizontal reach of 2 just fills it, while a vertical
    // reach of 2 changes nothing.
    EXPECT_EQ(distinct(pixelsOf({{.left = 0, .top = 0, .right = 21, .bottom = 9}})),
              distinct(pixelsOf(Rect_Close(pair, 2, 0))));
    EXPECT_EQ(distinct(pixelsOf(pair)), distinct(pixelsOf(Rect_Close(pair, 0, 2))));
    EXPECT_TRUE(Rect_Close({}, 2, 2).empty());
}

TEST(RectList, GroupsHangTogetherByTouching) {
    const RectList corners{{.left = 5, .top = 5, .right = 9, .bottom = 9},
                           {.left = 0, .top = 0, .right = 4, .bottom = 4}};
    // Pixels (4, 4) and (5, 5) meet only at a corner, which counts as touching. A list that hangs
    // together gives an empty result, not one group.
    EXPECT_TRUE(Rect_SplitConnected(corners).empty());
    EXPECT_FALSE(isSplit(corners));
    // The last one joins the first only through the one between them, which starts lower than it.
    const RectList three{{.left = 0, .top = 0, .right = 3, .bottom = 9},
                         {.left = 30, .top = 20, .right = 40, .bottom = 25},
                         {.left = 4, .top = 8, .right = 12, .bottom = 8},
                         {.left = 13, .top = 2, .right = 14, .bottom = 9}};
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
        for (const Box& x : a)
            for (const Box& y : b) expected |= Rect_Touches(x, y);
        EXPECT_EQ(expected, Rect_ListsTouch(a, b));
        touching += expected;
    }
    // Both outcomes must occur often, or the comparison above would prove little.
    EXPECT_GT(touching, 200);
    EXPECT_LT(touching, 1800);
}

TEST(RectList, ClippingDropsWhatLiesOutside) {
    RectList rects{{.left = 0, .top = 0, .right = 4, .bottom = 4},
                   {.left = 20, .top = 20, .right = 30, .bottom = 30},
                   {.left = 3, .top = 3, .right = 9, .bottom = 9}};
    Rect_ClipAll(rects, {.left = 2, .top = 2, .right = 8, .bottom = 10});
    // The first is cut at the top left and the third only on the right, from 9 to 8; the second
    // vanishes and the order stays.
    EXPECT_EQ((std::vector<std::array<int, 4>>{{2, 2, 4, 4}, {3, 3, 8, 9}}), sides(rects));
}

}
