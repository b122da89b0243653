// The search for cuts against every path there is.

#include "lines/segmentation/CutPaths.h"

#include "lines/segmentation/Lattice.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <random>

namespace {

// A step looks at pixels up to two columns to either side, so paths keep that far from the edges.
// The page is small because every path is tried.
constexpr int border = 2, rows = 6, columns = 10;

// What a step costs, told pixel by pixel.
int stepCost(const ByteRaster& ink, int y, int from, int to) {
    const auto isInk = [&](int row, int x) { return ink.row(row)[x] != 0; };
    const auto byDirection = [=](int fromLeft, int straight, int fromRight) {
        return from < to ? fromLeft : from > to ? fromRight : straight;
    };
    if (isInk(y, to)) return byDirection(15, 10, 14) + (isInk(y - 1, from) ? 0 : 30);
    // A slanting step between two inked pixels that touch only at their corners costs 7 more.
    const bool cutsCorner = from != to && isInk(y - 1, to) && !isInk(y - 1, from) && isInk(y, from);
    const int left = isInk(y, to - 1)   ? 1
                     : isInk(y, to - 2) ? 2
                                        : 0,
              right = isInk(y, to + 1)   ? 1
                      : isInk(y, to + 2) ? 2
                                         : 0;
    const int bonus = !left && !right ? 0 : !left || !right ? 1 : left == 1 ? (right == 1 ? 6 : 3) : right == 1 ? 4 : 2;
    return byDirection(4, 0, 3) + (cutsCorner ? 7 : 0) - bonus;
}

// The cheapest way from the top row to this pixel, found by trying up to three pixels in the row
// above each time. Starting in ink costs 30.
int cheapest(const ByteRaster& ink, int y, int column) {
    if (y == 0) return ink.row(0)[column] ? 30 : 0;
    int best = INT_MAX;
    for (int from = std::max(column - 1, border); from <= std::min(column + 1, columns - border - 1); ++from)
        best = std::min(best, cheapest(ink, y - 1, from) + stepCost(ink, y, from, column));
    return best;
}

}

TEST(CutPaths, NoPathIsCheaper) {
    std::mt19937 random(1);
    for (int page = 0; page < 200; ++page) {
        WordChunk word{};
        Lattice lattice{.word = word, .visit = Visit::Again};
        lattice.ink = {columns, rows, std::vector<uint8_t>(columns * rows)};
        // Two pixels in five are inked on average.
        for (uint8_t& pixel : lattice.ink.pixels) pixel = random() % 5 < 2;

        int expected = INT_MAX;
        for (int x = border; x < columns - border; ++x)
            expected = std::min(expected, cheapest(lattice.ink, rows - 1, x));
        CutPaths paths(lattice, {rows, 0, columns - 1, border, 100});
        const std::optional<CutPaths::Path> path = paths.Wc_TakeCutPath(3);
        ASSERT_TRUE(path);
        EXPECT_EQ(path->cost, expected) << page;
        // The cost is added up again from the columns of the path. Otherwise a right cost with a
        // wrong path would pass.
        int cost = lattice.ink.row(0)[path->columns[0]] ? 30 : 0;
        for (int y = 1; y < rows; ++y) cost += stepCost(lattice.ink, y, path->columns[y - 1], path->columns[y]);
        EXPECT_EQ(cost, expected) << page;
    }
}
