/*
 * Checks how byte rasters are cropped, pasted, shortened and set upright, on small pictures drawn
 * as strings and read back with textOf. The functions change the raster they are given, so each
 * test looks at the same object afterwards.
 */
#include "classify/RasterText.h"
#include "classify/templates/ZoneDensities.h"

#include <gtest/gtest.h>

using Rows = std::vector<std::string>;

TEST(ByteRaster, CropsToItsInk) {
    ByteRaster raster = drawn({"......", "..#...", "....#.", "......"});
    int top = -1, left = -1;
    ASSERT_TRUE(Blob_CropRaster(raster, top, left));
    EXPECT_EQ(textOf(raster), (Rows{"#..", "..#"}));
    EXPECT_EQ(top, 1);
    EXPECT_EQ(left, 2);
    ByteRaster blank = blankRaster(4, 3);
    EXPECT_FALSE(Blob_CropRaster(blank, top, left));
    EXPECT_EQ(blank.width, 4);
}

TEST(ByteRaster, PastesOverTheEdges) {
    const ByteRaster source = drawn({"###", "#.#", "###"});
    ByteRaster target = blankRaster(4, 3);
    // The offsets are column and row. One step up and to the left leaves only the lower right four
    // pixels of the source inside the target.
    Blob_PasteRaster(source, target, -1, -1);
    EXPECT_EQ(textOf(target), (Rows{".#..", "##..", "...."}));
    Blob_PasteRaster(source, target, 3, 1);
    EXPECT_EQ(textOf(target), (Rows{".#..", "##.#", "...#"}));
    // Column 4 is just past the right edge, and three rows up puts the whole source above the top,
    // so nothing may change.
    Blob_PasteRaster(source, target, 4, 0);
    Blob_PasteRaster(source, target, 0, -3);
    EXPECT_EQ(textOf(target), (Rows{".#..", "##.#", "...#"}));
}

TEST(ByteRaster, NormalisingKeepsFourRowsInTenAndStraightens) {
    ByteRaster upright = blankRaster(9, 30);
    for (int y = 0; y < 30; ++y) upright.row(y)[4] = uint8_t(y + 1);
    Blob_NormaliseRaster(upright);
    ASSERT_EQ(upright.height, 12);
    EXPECT_EQ(upright.width, 9);
    // Row i comes from row 5 * i / 2: rows 0, 2, 5, 7 and 10 are kept, which hold one more than
    // their number.
    const int kept[] = {1, 3, 6, 8, 11};
    for (int i = 0; i < 5; ++i) EXPECT_EQ(upright.row(i)[4], kept[i]);

    // The stroke goes one column to the left in ten rows.
    ByteRaster slanted = blankRaster(16, 20);
    for (int y = 0; y < 20; ++y) slanted.row(y)[y < 10 ? 5 : 4] = 1;
    Blob_NormaliseRaster(slanted);
    ASSERT_EQ(slanted.width, 15);
    EXPECT_TRUE(slanted.row(0)[4]);
    EXPECT_TRUE(slanted.row(slanted.height - 1)[4]);
}

// Only what leans alike on both sides is slanted print.
TEST(ByteRaster, ALeaningLetterIsSetUpright) {
    Rows leaning, wedge;
    for (size_t y = 0; y < 16; ++y) {
        // The left edge moves from 4 to 1, one column every four rows. In the wedge the right edge
        // stays put.
        const size_t left = 4 - y / 4;
        leaning.push_back(std::string(left, '.') + "##..##" + std::string(4 - left, '.'));
        wedge.push_back(std::string(left, '.') + std::string(10 - left, '#'));
    }
    for (const auto& [rows, upright] : {std::pair(leaning, Rows(16, "##..##")), {wedge, wedge}}) {
        ByteRaster letter = drawn(rows);
        Cls_Deslant(letter);
        EXPECT_EQ(textOf(letter), upright);
    }
}
