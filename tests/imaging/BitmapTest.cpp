/*
 * Checks bitmap creation, views, measures, tiles and raster operations, and also pixel planes and
 * fixed-point angles. Most bitmap tests draw random images, read them into a PixelGrid before the
 * call, and compare the result with a grid that gridOf computes pixel by pixel from a rule. The
 * grid has to be read first because many of the calls change their image in place. Where ink could
 * spill past the image, marginsAreBlank or a count over the whole frame catches it, which a
 * comparison of pixels alone would miss.
 */
#include "RandomImages.h"

#include "imaging/PixelWords.h"
#include "imaging/bitmap/PixelPlane.h"
#include "imaging/bitmap/RasterOperations.h"
#include "imaging/bitmap/RectangleRasterOperation.h"
#include "imaging/scaling/FixedPointTrigonometry.h"

// A refused request yields a bitmap that tests false, be it for its margins, an empty size or
// missing memory.
TEST(Bitmap, CreatorsRefuseImpossibleFrames) {
    uint8_t byte[64] = {};
    EXPECT_FALSE(Bm_Create(10, 10, {32, 32, 16, 32}));
    EXPECT_FALSE(Bm_Create(0, 10, {0, 0, 0, 0}));
    EXPECT_FALSE(Bm_NewView(10, 10, {}, nullptr));
    EXPECT_FALSE(Bm_NewView(10, 0, {0, 0, 0, 0}, byte));
    EXPECT_EQ(Bm_CreateForBox(Box{}).frameRows, 64);
    // Both the width of 70000 and the count of 140000 exceed 16 bits, so neither may be narrowed
    // on the way.
    Bitmap wide = Bm_Create(70000, 2);
    Bm_SetAll(wide);
    EXPECT_EQ(Bm_CountPixels(wide), 140000);
}

// The first row is counted from the top of the frame, which here has 32 margin rows, 1000 image
// rows and 32 more margin rows, 1064 in all. A margin survives in the band only as a full 32 rows:
// starting at 16 leaves half a margin, which becomes part of the image, so the height is 100.
TEST(Bitmap, BandViewsKeepWholeBlocksOfTheMargins) {
    Bitmap page = Bm_Create(100, 1000);
    struct {
        int first, rows, top, bottom, height;
    } cases[] = {
        {0, 100, 32, 0, 68}, {16, 100, 0, 0, 100}, {964, 100, 0, 32, 68}, {0, 16, 0, 0, 16}, {0, 1064, 32, 32, 1000}};
    for (auto& [first, rows, top, bottom, height] : cases) {
        Bitmap band = Bm_NewBandView(page, first, rows);
        EXPECT_EQ(band.margins.top, top) << first;
        EXPECT_EQ(band.margins.bottom, bottom) << first;
        EXPECT_EQ(band.height, height) << first;
    }
    // Rows 1000 to 1064 would need 1065 frame rows, one more than there are.
    EXPECT_FALSE(Bm_NewBandView(page, 1000, 65));
}

TEST(Bitmap, PartsAreCutOutInWholeBytes) {
    RandomImages images;
    for (int round = 0; round < 300; ++round) {
        TestBitmap source = images.any(1 + images.upTo(199), 1 + images.upTo(20));
        PixelGrid whole(source.bitmap);
        int x = images.upTo(whole.width - 1), y = images.upTo(whole.height - 1);
        int w = 1 + images.upTo(whole.width), h = 1 + images.upTo(whole.height);
        Bitmap part = Bm_NewFromRegion(source.bitmap, x, y, w, h, {});
        // The cut is widened to byte borders on both sides: x = 13 with w = 6 covers 13 to 18, so
        // the part starts at 8 and is 16 wide.
        int left = x / 8 * 8, width = (x + w - 1) / 8 * 8 + 8 - left;
        ASSERT_EQ(PixelGrid(part), gridOf(width, h, [&](int px, int py) { return whole(left + px, y + py); }));
        ASSERT_TRUE(marginsAreBlank(part));
    }
}

TEST(Bitmap, MeasuresMatchPixels) {
    RandomImages images;
    for (int width = 1; width <= 200; ++width) {
        TestBitmap image = images.any(width, 1 + images.upTo(20));
        // Clears some images so that the blank case is met too; random ink would seldom produce
        // it.
        if (images.upTo(3) == 0) Bm_Clear(image.bitmap);
        PixelGrid grid(image.bitmap);
        Box bounds;
        std::vector<int> columns(width), rows(grid.height);
        int count = 0;
        for (int y = 0; y < grid.height; ++y)
            for (int x = 0; x < width; ++x)
                if (grid(x, y)) {
                    // This works because a default Box is empty, with edges that the first pixel
                    // replaces through min and max. The bottom needs no max, since y only grows.
                    bounds = {.left = std::min(bounds.left, x),
                              .top = std::min(bounds.top, y),
                              .right = std::max(bounds.right, x),
                              .bottom = y};
                    ++count, ++columns[x], ++rows[y];
                }
        // For a blank image Bm_InkBounds reports -1 on all four edges, not the default empty Box.
        if (count == 0) bounds = {.left = -1, .top = -1, .right = -1, .bottom = -1};
        Box found = Bm_InkBounds(image.bitmap), all{.left = 0, .top = 0, .right = width - 1, .bottom = grid.height - 1};
        ASSERT_EQ(Bm_CountPixels(image.bitmap), count);
        ASSERT_EQ(std::tie(found.left, found.top, found.right, found.bottom),
                  std::tie(bounds.left, bounds.top, bounds.right, bounds.bottom));
        ASSERT_EQ(Bm_IsEmpty(image.bitmap), count == 0);
        ASSERT_EQ(Bm_ColumnPixelCounts(image.bitmap, all), columns);
        ASSERT_EQ(Bm_RowPixelCounts(image.bitmap, all), rows);
    }
}

TEST(Bitmap, MarginsAndSpansChangeNothingElse) {
    RandomImages images;
    for (int width = 1; width <= 100; ++width) {
        TestBitmap made = images.any(width, 1 + images.upTo(20));
        Bitmap& image = made.bitmap;
        const PixelGrid before(image);
        const int frameColumns = image.bytesPerRow * 8;
        // Counts ink over the whole frame in raw coordinates, including margins and the padding at
        // the row ends, so a stray bit anywhere shows up.
        const auto inkInFrame = [&] {
            int ink = 0;
            for (int y = 0; y < image.frameRows; ++y)
                for (int x = 0; x < frameColumns; ++x) ink += Bm_TestBitRaw(image, x, y);
            return ink;
        };
        const int imageInk = inkInFrame();
        Bm_SetMargins(image, true);
        // Every frame pixel outside the image must now be ink: the image keeps its own, and the
        // frame area less width times height is added.
        ASSERT_EQ(inkInFrame(), imageInk + frameColumns * image.frameRows - width * image.height) << width;
        ASSERT_EQ(PixelGrid(image), before);
        Bm_SetMargins(image, false);
        ASSERT_EQ(inkInFrame(), imageInk);
        ASSERT_EQ(PixelGrid(image), before);

        Bm_Clear(image);
        // Columns are frame columns here, so the span may start or end in a margin; last is never
        // below first.
        const int first = images.upTo(frameColumns - 1), last = first + images.upTo(frameColumns - 1 - first);
        Bm_SetSpanRaw(image, first, last, image.frameRows - 1);
        // The count and the two end pixels checked below together rule out a span that is shifted
        // or has the wrong length.
        ASSERT_EQ(inkInFrame(), last - first + 1);
        ASSERT_TRUE(Bm_TestBitRaw(image, first, image.frameRows - 1));
        ASSERT_TRUE(Bm_TestBitRaw(image, last, image.frameRows - 1));
    }
}

TEST(Bitmap, TilesLieAtMultiplesOf32Pixels) {
    RandomImages images;
    for (int width = 1; width <= 100; ++width) {
        TestBitmap tile = images.any(width, 40), large = images.any(150, 90), taken = images.any(width, 40);
        const PixelGrid piece(tile.bitmap), before(large.bitmap);
        // With 40 rows and up to 100 columns, a tile can be larger than the 32-pixel step and can
        // stick out of the large image: row 2 starts at 64 and would end at 103, but the image
        // stops at 89. Only the common part may be written.
        const int column = images.upTo(3), row = images.upTo(2), x = 32 * column, y = 32 * row;
        Bm_PutTile(tile.bitmap, large.bitmap, column, row);
        const PixelGrid after(large.bitmap);
        ASSERT_EQ(after, gridOf(150, 90, [&](int px, int py) {
                      const bool isInTile = px >= x && px < x + width && py >= y && py < y + 40;
                      return isInTile ? piece(px - x, py - y) : before(px, py);
                  }));
        // Cleared first so that pixels the call leaves alone, where the tile reaches past the
        // large image, are known to be blank.
        Bm_Clear(taken.bitmap);
        Bm_GetTile(large.bitmap, taken.bitmap, column, row);
        ASSERT_EQ(PixelGrid(taken.bitmap), gridOf(width, 40, [&](int px, int py) { return after(x + px, y + py); }));
        ASSERT_TRUE(marginsAreBlank(large.bitmap) && marginsAreBlank(taken.bitmap));
    }
}

TEST(Bitmap, RowEndsAreClearedUpToTheWord) {
    for (const int depth : {1, 2, 4, 8})
        for (int width = 1; width <= 70; ++width) {
            // Each row gets one word more than it needs. Five pixels of 4 bits use 20 bits, so a
            // row has 64: bits 0 to 19 stay, 20 to 31 are cleared, and 32 to 63 must stay set
            // because clearing stops at the word's end.
            const int rowBits = (width * depth + 31) / 32 * 32 + 32;
            std::vector<uint8_t> rows(size_t(rowBits) / 8 * 2, 0xFF);
            EXPECT_EQ(Ip_MaskRowEnds({rows.data(), rowBits / 8, width, 2}, depth), IpResult::Done);
            for (int x = 0; x < 2 * rowBits; ++x) {
                const int column = x % rowBits;
                ASSERT_EQ(Bm_TestBit(rows.data(), x), column < width * depth || column >= rowBits - 32)
                    << width << " pixels of " << depth << " bits, bit " << x;
            }
        }
    EXPECT_EQ(Ip_MaskRowEnds({}, 16), IpResult::BadArgument);
}

TEST(RasterOperation, CombinesTheCommonPart) {
    auto expected = [](RasterCode code, bool s, bool d) {
        switch (code) {
        case RasterCode::Copy: return s;
        case RasterCode::Or: return s || d;
        case RasterCode::And: return s && d;
        case RasterCode::Not: return !s;
        case RasterCode::OrNot: return d || !s;
        case RasterCode::AndNot: return d && !s;
        // Any code not named above is expected to act as exclusive or.
        default: return s != d;
        }
    };
    RandomImages images;
    for (int code = 1; code <= 7; ++code)
        for (int width = 1; width <= 200; ++width) {
            TestBitmap source = images.any(1 + images.upTo(199), 1 + images.upTo(9));
            // About half of the targets share the source's width, so rows of equal length are met
            // as often as unequal ones.
            TestBitmap target = images.any(images.upTo(1) ? source.bitmap.width : width, 1 + images.upTo(9));
            PixelGrid s(source.bitmap), d(target.bitmap);
            Bm_RasterOp(source.bitmap, target.bitmap, RasterCode(code));
            ASSERT_EQ(PixelGrid(target.bitmap),
                      gridOf(d.width, d.height,
                             [&](int x, int y) {
                                 // Both images are aligned at their upper left corners; target
                                 // pixels beyond the source keep their value.
                                 bool isCommon = x < s.width && y < s.height;
                                 return isCommon ? expected(RasterCode(code), s(x, y), d(x, y)) : d(x, y);
                             }))
                << code;
            ASSERT_TRUE(marginsAreBlank(target.bitmap));
        }
}

TEST(RasterOperation, RectanglesAreClippedToBothImages) {
    RandomImages images;
    for (int round = 0; round < 4000; ++round) {
        TestBitmap source = images.any(1 + images.upTo(199), 1 + images.upTo(9));
        TestBitmap target = images.any(1 + images.upTo(199), 1 + images.upTo(9));
        // Positions run from half a size before the image to one and a half sizes along it, so
        // parts overlap the edges or miss the image entirely.
        auto position = [&](int size) { return images.upTo(2 * size) - size / 2; };
        PixelGrid s(source.bitmap), d(target.bitmap);
        int x = position(s.width), y = position(s.height), toX = position(d.width), toY = position(d.height);
        // The code is a truth table of four bits, kept one place up. The result for source s and
        // target d is bit 1 + 2s + d, so 24, with bits 3 and 4 set, copies the source. Width and
        // height may be 0.
        int w = images.upTo(250), h = images.upTo(12), code = images.upTo(15) * 2;
        const Box part{.left = x, .top = y, .right = x + w - 1, .bottom = y + h - 1};
        int touched = 0;
        PixelGrid wanted = gridOf(d.width, d.height, [&](int px, int py) {
            // Clipping one image shifts the start in the other: with x = -3 and toX = 5, source
            // column 0 lands in target column 8.
            int i = px - toX, j = py - toY, sx = x + i, sy = y + j;
            if (i < 0 || j < 0 || i >= w || j >= h || sx < 0 || sy < 0 || sx >= s.width || sy >= s.height)
                return d(px, py);
            ++touched;
            return bool(code >> (1 + 2 * s(sx, sy) + d(px, py)) & 1);
        });
        // touched is filled while the wanted grid is built, so that grid must come first. It
        // counts pixels reached, even unchanged ones; if there are none, the call must return -1.
        ASSERT_EQ(Bm_LibRasterOp(source.bitmap, part, target.bitmap, {toX, toY}, code), touched ? 0 : -1);
        ASSERT_EQ(PixelGrid(target.bitmap), wanted) << "code " << code;
        ASSERT_TRUE(marginsAreBlank(target.bitmap));
    }
}

TEST(RasterOperation, MovesPartsWithinOneImage) {
    RandomImages images;
    for (int round = 0; round < 300; ++round) {
        TestBitmap image = images.any(100, 20);
        PixelGrid before(image.bitmap);
        // Offsets differ by at most 40 columns and 9 rows, less than the 50 by 10 part, so source
        // and destination always overlap. The result must look as if the part had been read
        // completely before any of it was written.
        int x = images.upTo(40), y = images.upTo(9), toX = images.upTo(40), toY = images.upTo(9);
        Bm_CopyRect(image.bitmap, {.left = x, .top = y, .right = x + 49, .bottom = y + 9}, image.bitmap, {toX, toY});
        ASSERT_EQ(PixelGrid(image.bitmap), gridOf(100, 20, [&](int px, int py) {
                      bool isInside = px >= toX && px < toX + 50 && py >= toY && py < toY + 10;
                      return isInside ? before(px - toX + x, py - toY + y) : before(px, py);
                  }));
    }
}

TEST(RasterOperation, ConstantSourcesAndDepths) {
    uint8_t rows[8] = {0x12, 0x34, 0x56, 0x78, 0x12, 0x34, 0x56, 0x78};
    ImageRows nibbles{rows, 4, 8, 2};
    // At 4 bits per pixel the first pixel is the high half of a byte, so pixels 1 and 2 are the
    // digits 2 and 3 of 0x1234, and both become F.
    EXPECT_EQ(Ip_RasterOp(Ip_State(), {nibbles, {.left = 1, .top = 0, .right = 2, .bottom = 0}}, RasterFunction::Set,
                          nullptr, {}, 4),
              0);
    EXPECT_EQ(loadPixels32(rows), 0x1FF45678u);
    // The box is clipped to the 8 by 2 image, which leaves only column 7. Its last digit, 8 in
    // both rows, becomes 0.
    EXPECT_EQ(Ip_RasterOp(Ip_State(), {nibbles, {.left = 7, .top = 0, .right = 11, .bottom = 4}},
                          RasterFunction::Copy | 1, nullptr, {}, 4),
              0);
    EXPECT_EQ(rows[3] << 8 | rows[7], 0x7070);
    // With InkAsSource and no source image, the pixel gets all its bits set: 0x12 becomes 0xF2.
    EXPECT_EQ(Ip_RasterOp(Ip_State(), {nibbles, {.left = 0, .top = 1, .right = 0, .bottom = 1}},
                          RasterFunction::Copy | RasterFunction::InkAsSource, nullptr, {}, 4),
              0);
    EXPECT_EQ(rows[4], 0xF2);
    EXPECT_EQ(Ip_RasterOp(Ip_State(), {nibbles, {.left = 0, .top = 0, .right = 0, .bottom = 0}}, 0, nullptr, {}, 3), 8);
}

TEST(PixelPlane, BorderAndPaddingAreFilledAlone) {
    auto plane = Bm_CreatePixelPlane(3, 3, 1, CellKind::Label, 4);
    ASSERT_TRUE(plane);
    // Three cells and a border cell on each side make five, and the row is lengthened to 8.
    EXPECT_EQ(plane->cellsPerRow, 8);
    Bm_FillPlaneBorder(*plane, 7);
    for (int y = -1; y <= 3; ++y)
        for (int x = -1; x < 7; ++x) {
            bool isInside = x >= 0 && x < 3 && y >= 0 && y < 3;
            EXPECT_EQ(plane->wordRow(y)[x], isInside ? 0 : 7) << x << ", " << y;
        }
    EXPECT_FALSE(Bm_CreatePixelPlane(3, 0, 1, CellKind::Byte));
    EXPECT_FALSE(Bm_CreatePixelPlane(3, 3, 1, CellKind(4)));
}

// Angles count 8192 to the quarter turn, and a sine of 1 is about 32768. The expected values are
// the exact integers returned, so the peaks stand at 32769 and -32769, and 24576 gives -32767. Any
// change to the approximation shows up here.
TEST(FixedPoint, SineAndArctangent) {
    int value;
    for (auto [angle, sine] : {std::pair{0, 0},
                               {4096, 23171},
                               {8192, 32769},
                               {-8192, -32769},
                               {16384, 0},
                               {24576, -32767},
                               {32768, 0},
                               {1000, 6245}}) {
        EXPECT_EQ(Ip_FxpSin(angle, value), 0);
        EXPECT_EQ(value, sine) << angle;
    }
    struct {
        int x, y, angle;
    } points[] = {{1, 1, 4096},     {0, 5, 8192},      {-5, 0, 16384}, {0, -3, -8192},
                  {-1, -1, -12288}, {1000, 577, 2729}, {3, 0, 0}};
    for (auto& [x, y, angle] : points) {
        // Takes x before y, the reverse of std::atan2. Angles below the x axis are negative: (-1,
        // -1) gives -12288, three eighths of a turn backwards.
        EXPECT_EQ(Ip_FxpAtan2(x, y, value), 0);
        EXPECT_EQ(value, angle) << x << ", " << y;
    }
    // A full turn of 32768 was accepted above; one step more returns 2.
    EXPECT_EQ(Ip_FxpSin(32769, value), 2);
    EXPECT_EQ(Ip_FxpAtan2(32768, 0, value), 2);
    // The last point had left 0 in value, so it was written despite a refusal. Callers have to
    // check the return code and cannot rely on value staying as it was.
    EXPECT_EQ(value, 32769);
    EXPECT_EQ(Ip_FxpAtan2(0, 0, value), 2);
    EXPECT_EQ(value, 0);
}
