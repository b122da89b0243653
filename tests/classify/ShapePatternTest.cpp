/*
 * Checks how a raster is scaled to a pattern of twelve by twelve pixels and how such patterns are
 * compared, largely by holding quick ways against plain ones. Random rasters go through Rn_Scale
 * and are measured against exact area coverage, and PatternOfRuns must give the same pattern as
 * scaling and packing do. What PatternStore and PatternGroups find is held against patternDistance
 * called pair by pair. Fixed seeds make a failing round come back on the next run.
 */
#include "classify/RasterText.h"
#include "classify/templates/PatternGroups.h"
#include "classify/templates/RasterNormaliser.h"
#include "classify/templates/WidePatterns.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <utility>

namespace {

ByteRaster randomRaster(std::mt19937& random, int width, int height, int inkPercent) {
    ByteRaster raster = blankRaster(width, height);
    // Ink gets values from 1 to 255, never 0, so the code under test has to take each nonzero
    // value as ink.
    for (uint8_t& pixel : raster.pixels) pixel = int(random() % 100) < inkPercent ? uint8_t(1 + random() % 255) : 0;
    return raster;
}

// The share of a target pixel's area that is ink, straight from its definition.
double coverage(const ByteRaster& source, const ByteRaster& target, int row, int column) {
    // A target pixel may span a fraction of a source pixel: five columns scaled to twelve make
    // cells 0.4167 wide, so one source pixel counts in part for several cells.
    const double cellWidth = double(source.width) / target.width, cellHeight = double(source.height) / target.height;
    auto overlap = [](double a, double aEnd, double b, double bEnd) {
        return std::max(0.0, std::min(aEnd, bEnd) - std::max(a, b));
    };
    double ink = 0;
    for (int y = 0; y < source.height; ++y)
        for (int x = 0; x < source.width; ++x)
            if (source.row(y)[x])
                ink += overlap(y, y + 1, row * cellHeight, (row + 1) * cellHeight) *
                       overlap(x, x + 1, column * cellWidth, (column + 1) * cellWidth);
    return ink / (cellWidth * cellHeight);
}

}

TEST(RasterNormaliser, InkIsWhereEnoughOfTheAreaIs) {
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        const ByteRaster source = randomRaster(random, 1 + random() % 60, 1 + random() % 60, 5 + random() % 95);
        ByteRaster target = blankRaster(12, 12);
        if (!Rn_Scale(source, target)) continue;
        // Whatever the threshold is, no blank pixel covers more ink than an ink pixel does.
        double mostBlank = 0, leastInk = 2;
        for (int y = 0; y < 12; ++y)
            for (int x = 0; x < 12; ++x) {
                const double covered = coverage(source, target, y, x);
                if (target.row(y)[x])
                    leastInk = std::min(leastInk, covered);
                else
                    mostBlank = std::max(mostBlank, covered);
            }
        // The starting values, 0 and 2, let a target that is all ink or all blank pass, since
        // coverage stays between 0 and 1. The 1e-9 takes up rounding in the sums.
        EXPECT_LE(mostBlank, leastInk + 1e-9);
    }
}

TEST(RasterNormaliser, ThresholdFollowsBlacknessAndHeight) {
    // Half covered target pixels: at 50 % ink the short source asks for 45 %, the tall one for 50 %; 25 % falls short.
    for (int height : {48, 52}) {
        // Four source columns go to two target columns, so the inked columns 0 and 1 fill the left
        // cells whole and the right cells get nothing; both heights have to give the same text.
        ByteRaster source = blankRaster(4, height), target = blankRaster(2, 2);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < 2; ++x) source.row(y)[x] = 1;
        ASSERT_TRUE(Rn_Scale(source, target));
        EXPECT_EQ(textOf(target), (std::vector<std::string>{"#.", "#."}));
    }
    ByteRaster blank = blankRaster(5, 5), target = drawn({"#.", ".#"});
    EXPECT_FALSE(Rn_Scale(blank, target));
    EXPECT_EQ(textOf(target), (std::vector<std::string>{"#.", ".#"}));
    // A headline's letter has more ink than sixteen bits count.
    ByteRaster headline = blankRaster(600, 600), corners = blankRaster(2, 2);
    // Two blocks of 300 by 300 lie on the diagonal, 90000 pixels each, so the sum for a single
    // target pixel already passes 65535.
    for (int y = 0; y < 600; ++y) std::fill_n(headline.row(y) + (y < 300 ? 0 : 300), 300, uint8_t(1));
    ASSERT_TRUE(Rn_Scale(headline, corners));
    EXPECT_EQ(textOf(corners), (std::vector<std::string>{"#.", ".#"}));
    // Next to no ink in a tall source does not make everything black.
    ByteRaster speck = blankRaster(1, 50), column = blankRaster(1, 5);
    // Each target pixel covers ten source rows. The speck is a tenth of the first cell, which has
    // to be enough, while the cells with no ink stay blank.
    speck.pixels[0] = 1;
    ASSERT_TRUE(Rn_Scale(speck, column));
    EXPECT_EQ(textOf(column), (std::vector<std::string>{"#", ".", ".", ".", "."}));
}

TEST(RasterNormaliser, MakesTheSamePatternOfRuns) {
    std::mt19937 random(2);
    for (int round = 0; round < 300; ++round) {
        const int largest = round % 10 ? 60 : 700;
        // Zero percent is possible here, so blank sources are compared too, and then both ways
        // have to come out as nullopt.
        const ByteRaster source = randomRaster(random, 1 + random() % largest, 1 + random() % largest, random() % 100);
        PatternOfRuns runs(source.width, source.height);
        for (int y = 0; y < source.height; ++y)
            for (int x = 0; x < source.width; ++x)
                if (source.row(y)[x]) runs.add(y, x, x);
        ByteRaster scaled = blankRaster(patternSide, patternSide);
        // The condition runs before either branch, so scaled is filled by the time patternOf reads
        // it.
        EXPECT_EQ(runs.pattern(), Rn_Scale(source, scaled) ? std::optional(patternOf(scaled)) : std::nullopt);
    }
}

TEST(ShapePattern, TouchingDifferencesWeighMore) {
    auto distanceOf = [](uint16_t tile) {
        ShapePattern pattern;
        pattern.tiles[4] = tile;
        return patternDistance(pattern, {});
    };
    // One for each differing pixel and one more for each pair that touches across or down: a full
    // tile has 16 pixels, 12 pairs across and 12 down, which makes 40.
    EXPECT_EQ(distanceOf(0xFFFF), 40);
    EXPECT_EQ(distanceOf(0x0011), 3);
    EXPECT_EQ(distanceOf(0x0018), 2); // the end of one row and the start of the next do not touch
    EXPECT_EQ(distanceOf(0x0C00), 3);

    ByteRaster raster = blankRaster(12, 12);
    // Tiles are four by four pixels, counted row by row, with the top left pixel in the highest
    // bit. Row 5, column 6 is row 1, column 2 of tile 4, its seventh pixel, so bit 15 - 6 = 9 is
    // set: 0x0200.
    raster.row(0)[0] = raster.row(5)[6] = raster.row(11)[11] = 7;
    const ShapePattern pattern = patternOf(raster);
    EXPECT_EQ(pattern.tiles[0], 0x8000);
    EXPECT_EQ(pattern.tiles[4], 0x0200);
    EXPECT_EQ(pattern.tiles[8], 0x0001);
    EXPECT_EQ(inkOf(pattern), 3);
}

// With the wide operations of this processor, and as one without them has it.
class EitherProcessor : public testing::TestWithParam<bool> {
#if defined(__x86_64__)
    // Runs while the fixture is built, before the test's body. The parameter can switch wide
    // operations off but never on. The flag outlives the test, hence the old value is kept for
    // TearDown.
    const bool hadWideOperations = std::exchange(hasWideOperations, hasWideOperations&& GetParam());
    void TearDown() override { hasWideOperations = hadWideOperations; }
#endif
};
INSTANTIATE_TEST_SUITE_P(Patterns, EitherProcessor, testing::Bool());

TEST_P(EitherProcessor, StoreGivesTheSameDistances) {
    std::mt19937 random(2);
    std::vector<ShapePattern> patterns(100);
    PatternStore store;
    for (ShapePattern& pattern : patterns) {
        for (uint16_t& tile : pattern.tiles) tile = uint16_t(random());
        store.add(pattern);
    }
    // The empty pattern makes 101, a prime number, so the last block is only partly filled for
    // block sizes from 2 to 100.
    patterns.push_back({});
    store.add({});
    ShapePattern full;
    full.tiles.fill(0xFFFF);
    for (const ShapePattern& query : {patterns[0], patterns[37], full})
        for (int i = 0; i < store.size(); ++i) {
            uint16_t distances[PatternStore::blockSize];
            store.distances(query, i / PatternStore::blockSize, distances);
            EXPECT_EQ(distances[i % PatternStore::blockSize], patternDistance(query, patterns[i]));
            EXPECT_EQ(store.at(i), patterns[i]);
        }
}

// Whole groups may be passed over, but never one with a pattern that is near.
TEST_P(EitherProcessor, GroupsFindAllNearPatterns) {
    std::mt19937 random(3);
    const auto changed = [&](ShapePattern pattern, int changes) {
        // A pixel may be hit twice and flip back, so changes is an upper limit.
        for (int i = 0; i < changes; ++i) pattern.tiles[random() % patternTiles] ^= uint16_t(1 << random() % 16);
        return pattern;
    };
    PatternStore store;
    ShapePattern letter;
    for (int i = 0; i < 630; ++i) {
        // Members of a group stem from one letter with at most five pixels flipped, and each group
        // starts a new letter, so there are groups far from a query to pass over.
        if (i % PatternGroups::groupSize == 0) letter = changed({}, 70);
        store.add(changed(letter, 5));
    }
    constexpr int blockSize = PatternStore::blockSize, slack = 8;
    // Rounded up to whole blocks, so places past the last pattern get allowances as well and can
    // turn up as finds.
    PatternStore::AllAllowances allowances(size_t(store.size() + blockSize - 1) / blockSize);
    for (PatternStore::Allowances& some : allowances)
        for (uint16_t& allowance : some.values) allowance = uint16_t(random() % 40);
    std::vector<int> oddStretches;
    // Only odd stretches are searched, and the plain search below picks them by the same rule.
    for (int stretch = 1; stretch * PatternGroups::stretch < store.size(); stretch += 2)
        oddStretches.push_back(stretch);
    const PatternGroups groups(store, allowances, oddStretches);

    size_t compared = 0;
    for (int i = 0; i < store.size(); ++i) {
        const ShapePattern query = changed(store.at(i), 5);
        std::vector<int> near;
        for (int one = 0; one < store.size(); ++one)
            if (one / PatternGroups::stretch % 2 &&
                patternDistance(query, store.at(one)) <
                    allowances[size_t(one / blockSize)].values[one % blockSize] + slack)
                near.push_back(one);
        const std::vector<uint16_t> nearGroups = groups.near(query, slack);
        compared += nearGroups.size();
        std::vector<int> found;
        for (const NearPattern& one : store.findNear(query, allowances, slack, nearGroups)) {
            if (one.index >= store.size()) continue; // the last block has room for more
            found.push_back(one.index);
            EXPECT_EQ(one.distance, patternDistance(query, store.at(one.index)));
        }
        // near was filled in rising order of index, so findNear has to return its finds in that
        // order too.
        EXPECT_EQ(found, near);
    }
    // Looking at every group for every query would take 630 * 630 / groupSize comparisons; fewer
    // than an eighth of them may be left.
    EXPECT_LT(compared, size_t(store.size() * store.size() / PatternGroups::groupSize / 8));
}
