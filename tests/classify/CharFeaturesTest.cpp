/*
 * Checks the 91 numbers that Cls_ComputeCharFeatures measures on a letter, and how
 * Cls_TrimCharRaster takes an accent off. The first 72 are eight outline directions for each of
 * nine zones, number 72 is the length of the outline, and 73 to 81 and 82 to 90 are the bays met
 * on two walks.
 */
#include "classify/templates/CharFeatures.h"
#include "classify/RasterText.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>

namespace {

// The last index is included, hence the + 1.
int sumOf(const CharFeatureVector& features, int first, int last) {
    return std::accumulate(features.begin() + first, features.begin() + last + 1, 0);
}

}

TEST(CharFeatures, SquareHasStraightSidesAndNoBays) {
    // The outline has 4 * 11 = 44 pixels, and 51 * 44 / 24 is 93.5, so feature 72 is rounded to
    // 94.
    ByteRaster square = blankRaster(12, 12);
    std::fill(square.pixels.begin(), square.pixels.end(), 255);
    CharFeatureVector features;
    ASSERT_TRUE(Cls_ComputeCharFeatures(square, features));
    EXPECT_EQ(sumOf(features, 73, 90), 0);
    // The middle zone has no outline, and each middle of a side but one direction.
    EXPECT_EQ(sumOf(features, 4 * 8, 4 * 8 + 7), 0);
    // In a grid of three by three these zones lie between the corners, with zone 4 in the middle.
    for (int zone : {1, 3, 5, 7})
        EXPECT_EQ(std::count_if(&features[zone * 8], &features[zone * 8] + 8, [](uint8_t f) { return f > 0; }), 1)
            << zone;
    // 44 outline pixels round a height of 12.
    EXPECT_EQ(features[72], int(51 * 44 / 24.0 + 0.5));
}

TEST(CharFeatures, BaysShowOnTheirSide) {
    // c is open to the right: its bay lies on the first walk. Turned round, it lies on the second.
    const std::vector<std::string> c = {"..######..", ".########.", "###....###", "##......##",
                                        "##........", "##........", "##........", "##........",
                                        "##......##", "###....###", ".########.", "..######.."};
    std::vector<std::string> turned = c;
    for (std::string& row : turned) std::reverse(row.begin(), row.end());
    CharFeatureVector open, other;
    ASSERT_TRUE(Cls_ComputeCharFeatures(drawn(c), open));
    ASSERT_TRUE(Cls_ComputeCharFeatures(drawn(turned), other));
    // The factor leaves room for small bays on the closed side, but the open side must clearly
    // prevail.
    EXPECT_GT(sumOf(open, 73, 81), 5 * sumOf(open, 82, 90));
    EXPECT_GT(sumOf(other, 82, 90), 5 * sumOf(other, 73, 81));
}

TEST(CharFeatures, NothingToMeasure) {
    CharFeatureVector features;
    ByteRaster speck = blankRaster(9, 9);
    speck.row(4)[4] = 1;
    EXPECT_FALSE(Cls_ComputeCharFeatures(speck, features));
    // The vector was not initialised, so the zeros show that it is cleared even when there is
    // nothing to measure.
    EXPECT_EQ(sumOf(features, 0, 90), 0);
    EXPECT_FALSE(Cls_ComputeCharFeatures(blankRaster(9, 9), features));
    // More outlines than any letter has.
    ByteRaster dots = blankRaster(60, 60);
    // Five rows of five squares, 6 pixels wide and 10 apart, so that no two touch and there are 25
    // outlines.
    for (int i = 0; i < 25; ++i)
        for (int y = 0; y < 6; ++y)
            for (int x = 0; x < 6; ++x) dots.row(i / 5 * 10 + y)[i % 5 * 10 + x] = 1;
    EXPECT_FALSE(Cls_ComputeCharFeatures(dots, features));
}

TEST(CharFeatures, EveryShapeOfRasterIsSafe) {
    CharFeatureVector features;
    for (int width : {1, 2, 3, 5, 40})
        for (int height : {1, 2, 3, 7, 50})
            for (int pattern = 1; pattern < 5; ++pattern) {
                ByteRaster raster = blankRaster(width, height);
                // Pattern 1 fills the raster, 3 keeps every third pixel, and 2 and 4 both keep
                // every second. The results are not looked at; the calls only have to come back.
                for (size_t i = 0; i < raster.pixels.size(); ++i) raster.pixels[i] = i * i % pattern == 0;
                Cls_ComputeCharFeatures(raster, features);
                Cls_TrimCharRaster(raster);
            }
    ByteRaster rule = blankRaster(1001, 1); // a thousand times as wide as high gets padded
    std::fill(rule.pixels.begin(), rule.pixels.end(), 1);
    EXPECT_TRUE(Cls_ComputeCharFeatures(rule, features));
}

TEST(CharFeatures, NeckSeparatesAccentFromLetter) {
    const std::vector<std::string> stem(14, "..##..");
    std::vector<std::string> i = {"..##..", "..##..", "..##..", "......", "......"};
    i.insert(i.end(), stem.begin(), stem.end());
    // Two empty rows part the dot from the stem, and the dot comes back cropped to its two
    // columns.
    const std::optional<ByteRaster> dot = Cls_TrimCharRaster(drawn(i));
    ASSERT_TRUE(dot);
    EXPECT_EQ(textOf(*dot), (std::vector<std::string>{"##", "##", "##"}));

    // An accent that touches: the neck is the narrow row.
    std::vector<std::string> touching = {"...####", "..####.", "...##..", "...#...", "######.", "######."};
    touching.resize(14, "######.");
    const std::optional<ByteRaster> accent = Cls_TrimCharRaster(drawn(touching));
    ASSERT_TRUE(accent);
    // Three rows lie above the neck, which may itself go with either part.
    EXPECT_LE(accent->height, 4);
    EXPECT_GE(accent->height, 3);

    // A stem of even width has no neck, so there is nothing to take off.
    EXPECT_FALSE(Cls_TrimCharRaster(drawn(stem)));
}
