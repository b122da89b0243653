/*
 * Checks the bitmap, run and component functions by comparing them with slow per-pixel models or
 * with small drawings whose answers can be read off by eye. Random images come from generators
 * with fixed seeds, so each test repeats its sequence on the next run. A TestImage becomes a
 * Bitmap through bitmapOf, the library call works on that bitmap, and drawing turns the result
 * back into text rows for comparison. Each test builds its own images, so the order of the tests
 * does not matter.
 */
#include "imaging/bitmap/BitmapMeasures.h"

#include "RandomImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ReducedMask.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/RectMerging.h"
#include "imaging/runs/RunListOperations.h"
#include "imaging/runs/RunPainting.h"
#include "imaging/runs/RunTagging.h"
#include "imaging/runs/RunWidthSelection.h"

#include <gtest/gtest.h>

#include <map>

namespace {

// Pixels are set one at a time as spans from x to x, both ends included, so the helper depends on
// very little of the library it helps to test.
Bitmap bitmapOf(const TestImage& image) {
    Bitmap bitmap = Bm_Create(image.width, image.height, {1, 2, 32, 0});
    for (int y = 0; y < image.height; y++)
        for (int x = 0; x < image.width; x++)
            if (image.at(x, y)) Bm_SetBitRange(bitmap.row(y), x, x);
    return bitmap;
}

// Gives one string per row, with '#' for a set pixel, in the notation the drawn() calls use.
// Comparing whole vectors also checks the width and height, and a failure prints as a readable
// picture.
std::vector<std::string> drawing(const Bitmap& bitmap) {
    std::vector<std::string> rows(bitmap.height, std::string(bitmap.width, '.'));
    for (int y = 0; y < bitmap.height; y++)
        for (int x = 0; x < bitmap.width; x++)
            if (Bm_TestPixel(bitmap, x, y)) rows[y][x] = '#';
    return rows;
}

TEST(BitCounts, AgreeWithPixelsInEveryRange) {
    std::mt19937 random(7);
    for (int trial = 0; trial < 3000; trial++) {
        TestImage image = randomImage(random, 1 + random() % 200, 2, 0.5);
        // The width may be 0: with 10 columns and x = 7 it runs from 0 to 3. Zero makes the box
        // end at 6, left of its start, and the count must then be 0.
        const int x = random() % image.width, width = random() % (image.width - x + 1);
        int expected = 0;
        for (int i = x; i < x + width; i++) expected += image.at(i, 0) + image.at(i, 1);
        const Box part{.left = x, .top = 0, .right = x + width - 1, .bottom = 1};
        ASSERT_EQ(expected, Ip_CountBits({image.rows(), part})) << image.width << " " << x << " " << width;
    }
    uint8_t bytes[8] = {0x81, 0x81, 0x81, 0x81, 0xFF};
    // At 8 bits per pixel, columns 1 to 3 are bytes 1 to 3, and each 0x81 has two set bits, giving
    // 6. Including byte 0 would add 2, and including the 0xFF would add 8.
    EXPECT_EQ(6, Ip_CountBits({{bytes, 8, 8, 1}, {.left = 1, .top = 0, .right = 3, .bottom = 0}}, 8));
}

// Measures rows when the step goes down the rows, else columns.
std::vector<uint32_t> countedRuns(const TestImage& image, const Box& area, size_t size, bool vertical,
                                  const RunHistogramOptions& options) {
    // Bucket i stands for runs of length i, so five buckets record lengths 1 to 4 and bucket 0
    // stays empty.
    std::vector<uint32_t> histogram(size);
    // Despite its name, lines is the index of the last line, inclusive, as the box edges are.
    const int lines = vertical ? area.right : area.bottom, firstLine = vertical ? area.left : area.top;
    const int first = vertical ? area.top : area.left, last = vertical ? area.bottom : area.right;
    for (int line = firstLine; line <= lines; line++) {
        // Rows are skipped one by one, columns in whole bytes. With a first column of 5 and step
        // 2, columns 5 to 7 are measured, 8 to 15 skipped and 16 to 23 measured.
        if ((vertical ? line / 8 - firstLine / 8 : line - firstLine) % options.step) continue;
        const auto at = [&](int i) { return vertical ? image.at(line, i) : image.at(i, line); };
        for (int start = first, next; start <= last; start = next) {
            for (next = start + 1; next <= last && at(next) == at(start);) next++;
            // A run touching either end of the area counts as cut, even if its colour really
            // changes there. In 110011 only the middle 00 is uncut.
            const bool isCut = start == first || next > last;
            if ((isCut && !options.countsCutRuns) || (options.colour != RunColour::Both && options.colour != at(start)))
                continue;
            size_t length = next - start;
            // Taken before the length is capped, so pixels are counted in full: with five buckets,
            // a run of 7 that is gathered adds 7 to bucket 4, or 1 when runs are counted. Without
            // gathering it is dropped.
            const int amount = options.countsPixels ? next - start : 1;
            if (length >= size && options.gathersLongRuns) length = size - 1;
            if (length < size) histogram[length] += amount;
        }
    }
    return histogram;
}

TEST(RunHistograms, AgreeWithPixelsForEveryOption) {
    std::mt19937 random(8);
    for (int trial = 0; trial < 3000; trial++) {
        TestImage image = randomImage(random, 1 + random() % 150, 1 + random() % 20, 0.6);
        const int x = random() % image.width, y = random() % image.height;
        const int width = 1 + random() % (image.width - x), height = 1 + random() % (image.height - y);
        RunHistogramOptions options{int(random() % 3), 1 + int(random() % 3)};
        // Cut runs are asked for only with a single colour, because combining them with Both is
        // refused, as the last check of this test shows.
        options.countsCutRuns = options.colour != RunColour::Both && random() % 2;
        options.gathersLongRuns = random() % 2;
        options.countsPixels = random() % 2;
        const Box area{.left = x, .top = y, .right = x + width - 1, .bottom = y + height - 1};
        // Few buckets against images up to 150 pixels wide make overlong runs common, so both ways
        // of treating them get exercised.
        std::vector<uint32_t> rows(5), columns(5);
        Ip_RunHistogram({image.rows(), area}, rows, options);
        Ip_RunHistogram2({image.rows(), area}, columns, options);
        ASSERT_EQ(countedRuns(image, area, 5, false, options), rows);
        ASSERT_EQ(countedRuns(image, area, 5, true, options), columns);
    }
    TestImage image(5, 5);
    std::vector<uint32_t> histogram(3);
    EXPECT_EQ(IpResult::BadArgument, Ip_RunHistogram(image.rows(), histogram, {RunColour::Both, 1, true}));
}

// Every second of 1001 columns is set, which makes 501 one-pixel runs per row and 100200 in 200
// rows, beyond the 65535 a 16-bit counter can hold.
TEST(BitmapMeasures, RunListsHoldMoreRunsThanSixteenBitsCount) {
    const Bitmap bitmap = Bm_Create(1001, 200);
    for (int y = 0; y < 200; y++)
        for (int x = 0; x < 1001; x += 2) Bm_SetBitRange(bitmap.row(y), x, x);
    RunList list;
    EXPECT_EQ(0, Bm_ToRunList(bitmap, list));
    EXPECT_EQ(100200u, list.runs.size());
    // The filled list is reused on purpose: converting a blank bitmap must reset the row count to
    // 0, although the bitmap has three rows.
    Bm_ToRunList(Bm_Create(40, 3), list);
    EXPECT_EQ(0, list.rowCount);
}

// The limit itself is dropped too. With 2, the pairs at the right vanish and the run of three
// stays; with 3, the left column of three vanishes and the columns of four stay.
TEST(BitmapMeasures, ShortRunsGo) {
    const Bitmap bitmap = bitmapOf(drawn({"###.##", "#...##", "#...##", "....##"}));
    EXPECT_EQ((std::vector<std::string>{"###...", "......", "......", "......"}),
              drawing(Bm_DropShortRunsH(bitmap, 2)));
    EXPECT_EQ((std::vector<std::string>{"....##", "....##", "....##", "....##"}),
              drawing(Bm_DropShortRunsV(bitmap, 3)));
}

TEST(RunTagging, GivesEachPixelItsRunLength) {
    TestImage image(301, 3);
    for (int x = 0; x < 300; x++) image.set(x, 1);
    image.set(7, 0);
    PixelPlane plane = *Bm_CreatePixelPlane(301, 3, 2, CellKind::Byte);
    Run_TagRunsH(bitmapOf(image), plane);
    // The run of 300 does not fit a byte cell and is held at 255, while the blank pixel at 300
    // stays 0.
    EXPECT_EQ((std::array{1, 255, 255, 0}), (std::array<int, 4>{plane.byteRow(0)[7], plane.byteRow(1)[0],
                                                                plane.byteRow(1)[299], plane.byteRow(1)[300]}));
    // The same plane is used again, so old tags must be overwritten: the cell at column 7 of row 1
    // goes from 255 to 2.
    Run_TagRunsV(bitmapOf(image), plane);
    EXPECT_EQ((std::array{2, 2, 1, 0}),
              (std::array<int, 4>{plane.byteRow(0)[7], plane.byteRow(1)[7], plane.byteRow(1)[8], plane.byteRow(2)[7]}));
}

TEST(BitmapMeasures, ComponentsAreChosenByTheirRunsInTheMask) {
    const Bitmap source = bitmapOf(drawn({"##.##", "##.##"}));
    // The mask is twice the source's size each way, so the left block lies over runs of four and
    // the right block over runs of one.
    const Bitmap mask = bitmapOf(drawn({"####..#.#.", "####..#.#.", "####..#.#.", "####..#.#."}));
    EXPECT_EQ((std::vector<std::string>{"##...", "##..."}),
              drawing(Bm_SelectComponentsByRunWidth(source, mask, {400, 10, 1, 10})));
    EXPECT_EQ((std::vector<std::string>{".....", "....."}),
              drawing(Bm_SelectComponentsByRunWidth(source, mask, {100, 10, 1, 1})));
    EXPECT_EQ((std::vector<std::string>{"##.##", "##.##"}),
              drawing(Bm_SelectComponentsByRunWidth(source, mask, {100, 3, 1, 2})));
}

TEST(BitmapMeasures, ReducedMasksWorkInBlocks) {
    std::mt19937 random(9);
    for (int trial = 0; trial < 300; trial++) {
        const TestImage image = randomImage(random, 1 + random() % 90, 1 + random() % 20, 0.5);
        const TestImage mask = randomImage(random, 1 + random() % 40, 1 + random() % 8, 0.3);
        const int k = random() % 4, m = random() % 3;
        const std::map<RasterCode, bool (*)(bool, bool)> codes{
            {RasterCode::And, [](bool a, bool b) { return a && b; }},
            {RasterCode::AndNot, [](bool a, bool b) { return a && !b; }},
            {RasterCode::Xor, [](bool a, bool b) { return a != b; }}};
        for (const auto& [code, combined] : codes) {
            // The call changes its bitmap in place, so every code starts from a fresh copy.
            Bitmap bitmap = bitmapOf(image);
            Bm_CombineReducedMask(bitmap, bitmapOf(mask), k, m, code);
            for (int y = 0; y < image.height; y++)
                for (int x = 0; x < image.width; x++) {
                    // One mask pixel governs a block of 2^k by 2^m image pixels: with k = 2 and m
                    // = 1, pixel (13, 5) looks at mask pixel (3, 2). Pixels beyond the mask must
                    // keep their value under every code, And included.
                    const bool isReached = (x >> k) < mask.width && (y >> m) < mask.height;
                    ASSERT_EQ(isReached ? combined(image.at(x, y), mask.at(x >> k, y >> m)) : image.at(x, y),
                              Bm_TestPixel(bitmap, x, y));
                }
        }
    }
}

TEST(BitmapMeasures, RectanglesMergeOverBlankGroundOnly) {
    // The rectangles are taken by value, so merging leaves the shared pair intact for the next
    // case.
    const auto merged = [](RectList rects, const char* row, int minWidth) {
        Bitmap occupancy = bitmapOf(drawn({row, row}));
        Bm_MergeRectsOverBlank(rects, minWidth, 1, occupancy, 1, 0);
        return std::pair(rects.size(), drawing(occupancy)[0]);
    };
    // One occupancy column stands for two pixels, while rows match one to one: x from 12 to 15 is
    // columns 6 and 7.
    const RectList pair{{.left = 0, .top = 0, .right = 3, .bottom = 1},
                        {.left = 12, .top = 0, .right = 15, .bottom = 1}};
    // Merging also fills the gap in the occupancy bitmap. In the next case the single mark in
    // column 3 blocks it, and nothing is changed.
    EXPECT_EQ(std::pair(size_t(1), std::string("########..")), merged(pair, "##....##..", 9));
    EXPECT_EQ(std::pair(size_t(2), std::string("##.#..##..")), merged(pair, "##.#..##..", 9));
    EXPECT_EQ(std::pair(size_t(2), std::string("##....##..")), merged(pair, "##....##..", 3)); // both are large
    // Both are wider than 3 yet merge, since x up to 6 ends in column 3 and x from 8 starts in
    // column 4, leaving no column between them.
    EXPECT_EQ(std::pair(size_t(1), std::string("#######...")),
              merged({{.left = 0, .top = 0, .right = 6, .bottom = 1}, {.left = 8, .top = 0, .right = 13, .bottom = 1}},
                     "#######...", 3));
}

TEST(RunPainting, PlacesScalesAndCountsRuns) {
    std::mt19937 random(10);
    for (int trial = 0; trial < 1000; trial++) {
        const TestImage source = randomImage(random, 1 + random() % 50, 1 + random() % 12, 0.5);
        RunList list;
        Bm_ToRunList(bitmapOf(source), list);
        // A blank source gives a list without rows, which leaves nothing to paint.
        if (!list.rowCount) continue;
        list.firstRow = int(random() % 12) - 4;
        const int k = int(random() % 5) - 2, t = int(random() % 5) - 2;
        const int x0 = int(random() % 40) - 10, y0 = int(random() % 20) - 5;
        // Shifting right rounds toward minus infinity, which matters for rows above zero: -3
        // shifted by -1 gives -2, not -1.
        const auto scaled = [](int position, int shift) { return shift < 0 ? position >> -shift : position << shift; };
        TestImage expected(64, 16);
        for (int y = 0; y < source.height; y++)
            for (int x = 0; x < source.width; x++)
                for (int i = 0; i < 16 && source.at(x, y); i++) {
                    // Sixteen turns of i cover a block of up to 4 by 4 target pixels, with i % 4
                    // walking the columns and i / 4 the rows. With k = 2, x = 3 fills columns 12
                    // to 15. When shrinking, all turns hit one pixel.
                    const int column = k > 0 ? scaled(x, k) + i % (1 << k) : scaled(x, k);
                    const int row =
                        t > 0 ? scaled(y + list.firstRow, t) + i / 4 % (1 << t) : scaled(y + list.firstRow, t);
                    if (column - x0 >= 0 && column - x0 < 64 && row - y0 >= 0 && row - y0 < 16)
                        expected.set(column - x0, row - y0);
                }
        Bitmap target = Bm_Create(64, 16, {0, 0, 0, 0});
        // Counted before painting, the blank target must give 0, which shows that the count
        // depends on the target's ink and not on the runs alone.
        EXPECT_EQ(0, Pg_CountObjectRunPixels(&list, target, x0, y0, k, t));
        EXPECT_EQ(0, Pg_PaintObjectRuns(&list, target, x0, y0, k, t));
        ASSERT_EQ(drawing(bitmapOf(expected)), drawing(target));
        // When shrinking, several source pixels can land on one target pixel, so the two counts
        // are compared only where each target pixel has a single source pixel.
        if (k >= 0 && t >= 0) {
            EXPECT_EQ(Ip_CountBits(imageRows(target)), Pg_CountObjectRunPixels(&list, target, x0, y0, k, t));
        }
    }
}

TEST(ComponentRecords, AreFoundWithinARegion) {
    const Bitmap bitmap = bitmapOf(drawn({"###..##.", "#.#..##.", "###.....", "......##"}));
    const CcrObject whole = Ccr_CreateFromBitmap(bitmap, {.keepsRuns = true});
    ASSERT_EQ(3u, whole.components.size());
    // The ring comes second although it begins leftmost in the top row, so components are not
    // ordered by their upper left corner.
    const CcrComponent& ring = whole.components[1];
    EXPECT_EQ((std::array{0, 0, 3, 3, 8}),
              (std::array{ring.left, ring.top, ring.width, ring.height, int(ring.pixels)}));
    Bitmap copy = Bm_Create(8, 4);
    EXPECT_EQ(0, Ccr_PaintComponent(ring, copy, PaintAt::Corner));
    EXPECT_EQ("#.#.....", drawing(copy)[1]);

    const Bitmap mask = bitmapOf(drawn({"##..", "##.."}));
    // The mask is at half scale, so its 2 by 2 ink opens columns 0 to 3 and rows 0 to 3. The blank
    // pixels there are the hole at (1, 1) and a corner of 3 + 4 = 7.
    const CcrObject parts = Ccr_CreateForBitmap(bitmap, mask, {1, 1, 0, 0}, {.ofGaps = true});
    ASSERT_EQ(2u, parts.components.size()); // the hole, and the corner beside the ring
    EXPECT_EQ(1, parts.components[0].left);
    EXPECT_EQ(1, parts.components[0].top);
    EXPECT_EQ(7, parts.components[1].pixels);
    // These components were made without keepsRuns, so painting one must fail.
    EXPECT_EQ(-1, Ccr_PaintComponent(parts.components[0], copy, PaintAt::Corner));

    const auto isWide = [](const FoundComponent& found) { return found.width == 2; };
    const CcrObject filtered = Ccr_CreateFromBitmap(bitmap, {.filter = isWide});
    ASSERT_EQ(2u, filtered.components.size());
    // The ids follow the filtered list: with the ring gone, the last component has id 1.
    EXPECT_EQ(1, filtered.components[1].id);
}

}
