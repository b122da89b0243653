/*
 * Checks reductions, enlargements, quarter and half turns, grey scaling and a matrix product
 * against slow references that compute each output value on its own. Most bitmap tests run over
 * widths from 1 upwards, so that rows ending at every position within a byte or word occur.
 * Results are written into images that already hold something, which shows up pixels an operation
 * forgets to clear. The remaining cases pin result codes and small examples worked by hand.
 */
#include "RandomImages.h"

#include "imaging/bitmap/PixelPlane.h"
#include "imaging/scaling/BitmapTurning.h"
#include "imaging/scaling/GreyReduction.h"
#include "imaging/scaling/MatrixVectorProduct.h"
#include "imaging/scaling/QuarterTurn.h"
#include "imaging/scaling/RowSubsampling.h"
#include "imaging/scaling/Scaling.h"

namespace {

// Reference for one halving: an output pixel is ink when at least level of its four source pixels
// are. Levels outside 1 to 3 ask for all four, so three ink pixels pass at level 3 but not at 0 or
// 5. For a source one pixel wide it reads column 1, so PixelGrid has to accept coordinates past
// the edge.
PixelGrid halved(const PixelGrid& image, int width, int height, int level) {
    return gridOf(width, height, [&](int x, int y) {
        int ink = image(2 * x, 2 * y) + image(2 * x + 1, 2 * y) + image(2 * x, 2 * y + 1) + image(2 * x + 1, 2 * y + 1);
        return ink >= (level >= 1 && level <= 3 ? level : 4);
    });
}

// Runs an operation into an image of (nearly) the wanted scale that already holds something else.
void compareScaled(int across, int down, const std::function<int(const Bitmap&, Bitmap&)>& operation,
                   const std::function<PixelGrid(const PixelGrid&, int, int)>& reference) {
    RandomImages images;
    for (int width = 1; width <= 200; ++width) {
        int height = 1 + images.upTo(40);
        // A positive factor multiplies and a negative one divides, rounding down but never below
        // 1: with -4, a size of 7 gives 1, and so does 3.
        auto scaled = [](int size, int factor) { return std::max(factor > 0 ? size * factor : size / -factor, 1); };
        TestBitmap source = images.any(width, height), result = images.any(scaled(width, across), scaled(height, down));
        ASSERT_EQ(operation(source.bitmap, result.bitmap), 0);
        // The reference is told the size of the result itself, because that may differ a little
        // from the size asked for.
        ASSERT_EQ(PixelGrid(result.bitmap),
                  reference(PixelGrid(source.bitmap), result.bitmap.width, result.bitmap.height))
            << PixelGrid(source.bitmap);
        ASSERT_TRUE(marginsAreBlank(result.bitmap));
    }
}

}

TEST(Scaling, ThresholdReductionsMatchPixels) {
    // Levels 0 and 5 lie outside the useful range on purpose and must act like 4.
    for (int level = 0; level <= 5; ++level) {
        compareScaled(
            -2, -2, [=](auto& from, auto& to) { return Bm_ThreshReduce2(from, to, level); },
            [=](auto& image, int w, int h) { return halved(image, w, h, level); });
        // Reducing by 4 equals two halvings, with level for the first and 1 for the second. At
        // level 4, a block of 4 by 4 is ink when at least one of its quarters is full.
        compareScaled(
            -4, -4, [=](auto& from, auto& to) { return Bm_ThreshReduce4(from, to, level, 1); },
            [=](auto& image, int w, int h) { return halved(halved(image, 2 * w, 2 * h, level), w, h, 1); });
    }
    compareScaled(
        -16, -16, [](auto& from, auto& to) { return Bm_ThreshReduce16(from, to, 1, 2, 1, 3); },
        [](auto& image, int w, int h) {
            // The four levels apply from the finest halving to the coarsest. Each step is sized
            // from the final width and height, so no step drops pixels that the next one needs.
            PixelGrid half = halved(image, 8 * w, 8 * h, 1), quarter = halved(half, 4 * w, 4 * h, 2);
            return halved(halved(quarter, 2 * w, 2 * h, 1), w, h, 3);
        });
}

TEST(Scaling, ExpansionsRepeatPixels) {
    using Expand = int (*)(const Bitmap&, Bitmap&);
    for (auto [factor, expand] :
         {std::pair<int, Expand>{2, Bm_Expand2}, {4, Bm_Expand4}, {8, Bm_Expand8}, {16, Bm_Expand16}})
        compareScaled(factor, factor, expand, [factor = factor](auto& image, int w, int h) {
            // Integer division leads every output pixel back to its source: with factor 4, columns
            // 4 to 7 all read column 1.
            return gridOf(w, h, [&](int x, int y) { return image(x / factor, y / factor); });
        });
}

TEST(Scaling, RowsAndColumnsAreHalvedAndDoubled) {
    for (RasterCode code : {RasterCode::Or, RasterCode::And}) {
        auto joined = [code](bool a, bool b) { return code == RasterCode::Or ? a || b : a && b; };
        compareScaled(
            -2, 1, [=](auto& from, auto& to) { return Bm_ReduceColumns2(from, to, code); },
            [=](auto& image, int w, int h) {
                // A source of 5 columns is asked for 2, so its last column has no part in the
                // result.
                return gridOf(w, h, [&](int x, int y) { return joined(image(2 * x, y), image(2 * x + 1, y)); });
            });
        compareScaled(
            1, -2, [=](auto& from, auto& to) { return Bm_ReduceRows2(from, to, code); },
            [=](auto& image, int w, int h) {
                return gridOf(w, h, [&](int x, int y) { return joined(image(x, 2 * y), image(x, 2 * y + 1)); });
            });
    }
    compareScaled(2, 1, Bm_ExpandColumns2, [](auto& image, int w, int h) {
        return gridOf(w, h, [&](int x, int y) { return image(x / 2, y); });
    });
    compareScaled(1, 2, Bm_ExpandRows2, [](auto& image, int w, int h) {
        return gridOf(w, h, [&](int x, int y) { return image(x, y / 2); });
    });
    const uint8_t bytes[] = {0x00, 0x35, 0xFF, 0x81};
    uint8_t doubled[8];
    Bm_SpreadBits2(bytes, doubled, 4);
    // Every bit appears twice in a row, so output bit n equals input bit n / 2; 0x35 spreads into
    // 0x0F and 0x33.
    for (int bit = 0; bit < 64; ++bit) EXPECT_EQ(Bm_TestBit(doubled, bit), Bm_TestBit(bytes, bit / 2)) << bit;
    Bitmap narrow = Bm_Create(33, 10), wide = Bm_Create(65, 10), lower = Bm_Create(33, 11);
    // Halving rows needs equal widths and halving columns needs equal heights, otherwise the
    // answer is -3. The last call has matching heights, so what it refuses is the raster code.
    EXPECT_EQ(Bm_ReduceRows2(narrow, wide, RasterCode::Or), -3);
    EXPECT_EQ(Bm_ReduceColumns2(narrow, lower, RasterCode::Or), -3);
    EXPECT_EQ(Bm_ReduceColumns2(narrow, wide, RasterCode::Copy), -8);
}

TEST(Scaling, SubsamplingJoinsNeighboursInTheirRow) {
    RandomImages images;
    for (int factor : {2, 4, 8, 16, 32})
        for (int width = 1; width <= 200; ++width) {
            // The width is rounded up here, unlike in the reductions above: 33 columns by 32 give
            // 2, and the last output pixel stands for a single source column.
            int narrowed = (width + factor - 1) / factor;
            TestBitmap source = images.any(width, 3), result = images.any(narrowed, 3);
            // The Ip_ functions take the target before the source, the reverse of the Bm_
            // functions.
            Ip_Subsample2(Ip_State(), imageRows(result.bitmap), imageRows(source.bitmap), factor);
            PixelGrid image(source.bitmap);
            ASSERT_EQ(PixelGrid(result.bitmap), gridOf(narrowed, 3,
                                                       [&](int x, int y) {
                                                           for (int i = 0; i < factor; ++i)
                                                               if (image(x * factor + i, y)) return true;
                                                           return false;
                                                       }))
                << factor;
        }
}

TEST(QuarterTurn, TurnsBothWaysAtEveryDepth) {
    RandomImages images;
    for (int width = 1; width <= 200; ++width) {
        int height = 1 + images.upTo(70);
        TestBitmap source = images.any(width, height), right = images.any(height, width),
                   left = images.any(height, width);
        PixelGrid image(source.bitmap);
        Ip_RotateOrtho1(Ip_State(), imageRows(right.bitmap), imageRows(source.bitmap));
        Ip_RotateOrtho2(Ip_State(), imageRows(left.bitmap), imageRows(source.bitmap));
        // The bottom left source pixel lands at the top left, which is a clockwise turn. In the
        // other direction the top right pixel lands there.
        ASSERT_EQ(PixelGrid(right.bitmap),
                  gridOf(height, width, [&](int x, int y) { return image(y, height - 1 - x); }));
        ASSERT_EQ(PixelGrid(left.bitmap), gridOf(height, width, [&](int x, int y) { return image(width - 1 - y, x); }));
        ASSERT_TRUE(marginsAreBlank(right.bitmap) && marginsAreBlank(left.bitmap));
        ASSERT_EQ(PixelGrid(Bm_RotateHalf(source.bitmap)),
                  gridOf(width, height, [&](int x, int y) { return image(width - 1 - x, height - 1 - y); }));
    }
    for (int depth : {2, 4, 8}) {
        uint8_t row[2] = {0x1B, 0xE4}, turned[16] = {}, back[2] = {};
        // The two bytes hold 8, 4 or 2 pixels in one row. Turned upright, each pixel gets a row
        // and a byte of its own.
        int width = 16 / depth;
        ImageRows flat{row, 2, width, 1}, upright{turned, 1, 1, width}, again{back, 2, width, 1};
        EXPECT_EQ(Ip_RotateOrtho1(Ip_State(), upright, flat, depth), 0);
        // The first pixel must sit in the top bits with the rest of the byte zero: 0x1B gives 0x00
        // at depth 2, 0x10 at depth 4 and 0x1B at depth 8.
        EXPECT_EQ(turned[0], (row[0] & 0xFF << (8 - depth)) & 0xFF);
        EXPECT_EQ(Ip_RotateOrtho2(Ip_State(), again, upright, depth), 0);
        EXPECT_EQ(back[0] << 8 | back[1], 0x1BE4);
    }
    EXPECT_EQ(Ip_RotateOrtho1(Ip_State(), {}, {}, 16), 8);
}

TEST(GreyReduction, ComparesScaledPlanes) {
    // The copy needs cells of its own, as both planes are filled with different values afterwards.
    PixelPlane a = *Bm_CreatePixelPlane(2, 1, 4, CellKind::Byte, 4), b = a;
    Bitmap greater = Bm_Create(2, 1);
    a.byteRow(0)[0] = 8, a.byteRow(0)[1] = 7;
    b.byteRow(0)[0] = b.byteRow(0)[1] = 10;
    Run_CompareGrey(a, b, 10, 8, greater); // 10 x 8 / 10 rounds down to 7
    // Only the pixel holding 8 is set, not the one holding 7, and the leftmost pixel is the top
    // bit.
    EXPECT_EQ(greater.row(0)[0], 0x80);
    EXPECT_EQ(Ip_CompareGrey({}, 0, {}, 0, {}), 2);
}

TEST(GreyReduction, CountsTheWhiteOfEachBlock) {
    RandomImages images;
    using Scale = int (*)(const ImageRows&, const ImageRows&);
    for (auto [side, scale] : {std::pair<int, Scale>{2, Ip_ScaleGrey42}, {4, Ip_ScaleGrey44}, {8, Ip_ScaleGrey48}})
        for (int width = 1; width <= 100; ++width) {
            TestBitmap source = images.any(width, 17);
            PixelGrid image(source.bitmap);
            int columns = (width + side - 1) / side, rows = (17 + side - 1) / side;
            // Two grey pixels share a byte, so an odd number of columns leaves half a byte unused
            // per row. The buffer starts at full white, so darker blocks must really be written.
            std::vector<uint8_t> grey((columns + 1) / 2 * rows, 0xFF);
            scale({grey.data(), (columns + 1) / 2, columns, rows}, imageRows(source.bitmap));
            for (int i = 0; i < columns * rows; ++i) {
                int x = i % columns, y = i / columns, white = 0;
                for (int j = 0; j < side * side; ++j) white += !image(x * side + j % side, y * side + j / side);
                // Even columns are in the upper half of the byte, odd ones in the lower.
                int found = grey[y * ((columns + 1) / 2) + x / 2] >> (x % 2 ? 0 : 4) & 15;
                // The share of white is scaled to 0 to 15 and rounded down: three white pixels of
                // four give 45 / 4 = 11.
                ASSERT_EQ(found, 15 * white / (side * side)) << width;
            }
        }
}

TEST(MatrixVectorProduct, AddsUpRowsOfAnyLength) {
    constexpr int rows = 7, longest = 40;
    std::mt19937 random(5);
    for (int columns = 1; columns <= longest; ++columns) {
        // Rows of weights may be longer than the columns in use. The padding is filled with random
        // weights too, and these must not reach the sums.
        const int rowBytes = Ip_WeightRowBytes(columns);
        std::vector<int8_t> weights(size_t(rows * rowBytes));
        std::vector<int16_t> input(static_cast<size_t>(columns));
        for (int8_t& weight : weights) weight = int8_t(random());
        // Values run from -1024 to 1023, so even 40 products of 128 * 1024 add up to about 5.2
        // million, well within 32 bits.
        for (int16_t& value : input) value = int16_t(random() % 2048 - 1024);
        std::vector<int32_t> sums(rows), expected(rows);
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column)
                expected[size_t(row)] += weights[size_t(row * rowBytes + column)] * input[size_t(column)];
        Ip_MatVec(weights.data(), input.data(), sums.data(), rows, columns);
        EXPECT_EQ(sums, expected) << columns;
    }
}
