/*
 * Checks fragments taken from bitmaps: that they hold the right ink, are shared between
 * containers, split at a row, measure distances and count holes. Most tests draw random speckles
 * from a fixed seed, extract the fragments with their runs, and compare the result with a plain
 * count or search over pixels. One test builds a line record by hand to follow its word starts.
 */
#include "fragments/BitmapFragments.h"
#include "fragments/FragmentMeasures.h"
#include "fragments/GroupMetrics.h"
#include "fragments/MemoryForTest.h"
#include "imaging/RandomImage.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/runs/RunListOperations.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

using Pixels = std::vector<bool>;

// The member is built before a test's body runs and destroyed after it, so bitmaps and fragments
// local to the body are gone before the memory is.
class Fragments : public testing::Test {
    MemoryForTest memory;
};

Bitmap speckled(std::mt19937& random, int width, int height) {
    const TestImage image = randomImage(random, width, height, 0.5);
    return Bm_NewFromRows(width, height, {}, image.bytes.data(), image.bytesPerRow);
}

// Row by row, so pixel x, y stands at y * width + x.
Pixels pixelsOf(const Bitmap& bitmap) {
    Pixels pixels;
    for (int y = 0; y < bitmap.height; ++y)
        for (int x = 0; x < bitmap.width; ++x) pixels.push_back(Bm_TestPixel(bitmap, x, y));
    return pixels;
}

// Shows the union of the fragments only: ink held by two of them would look the same as ink held
// by one.
Pixels painted(const OCR::FragmentVector& fragments, int width, int height) {
    Bitmap bitmap = Bm_Create(width, height);
    for (const auto& fragment : fragments) Bm_PaintFragment(*fragment, bitmap);
    return pixelsOf(bitmap);
}

TEST_F(Fragments, HoldAllInkBeneathTheMask) {
    std::mt19937 random(3);
    const Bitmap bitmap = speckled(random, 70, 40);
    OCR::FragmentVector all, masked;
    Bm_ExtractAllFragments(bitmap, all, Connectivity::Four, ScanMode::WithRuns);
    EXPECT_EQ(painted(all, 70, 40), pixelsOf(bitmap));

    // Half the size, reaching over the right and the lower edge.
    const RunList mask = Rect_NewRunList({{.left = 10, .top = 5, .right = 60, .bottom = 30}});
    // The mask's left 10 and top 5 stand for column 20 and row 10 of the bitmap, and its far edges
    // lie beyond 70 by 40. What remains is thus the ink from column 20 and row 10 onwards.
    Bm_ExtractFragments(bitmap, mask, {1, 1, 0, 0}, masked, Connectivity::Eight, ScanMode::WithRuns);
    Pixels expected = pixelsOf(bitmap);
    for (int y = 0; y < 40; ++y)
        for (int x = 0; x < 70; ++x)
            if (x < 20 || y < 10) expected[y * 70 + x] = false;
    EXPECT_EQ(painted(masked, 70, 40), expected);
}

// Both containers point to the same fragments. Releasing the runs through one shows in the other,
// while deleteAll empties only the container it is called on.
TEST_F(Fragments, ContainersShareThem) {
    std::mt19937 random(4);
    const Bitmap bitmap = speckled(random, 30, 20);
    OCR::FragmentVector found;
    OCR::FragmentList listed;
    Bm_ExtractAllFragments(bitmap, found, Connectivity::Eight, ScanMode::WithRuns);
    for (const auto& fragment : found) listed.append(fragment);
    for (OCR::FragmentContainer* container : std::initializer_list<OCR::FragmentContainer*>{&found, &listed})
        EXPECT_EQ(container->getTotalCount(), Bm_CountPixels(bitmap));
    found.releaseRuns();
    EXPECT_EQ(Frag_GetRuns(*listed.front()), nullptr);
    found.deleteAll();
    EXPECT_TRUE(found.isEmpty());
    EXPECT_FALSE(listed.isEmpty());
}

// Words of one, two and one letters; each time another letter leaves the line.
TEST_F(Fragments, WordsStartWithTheirFirstLetterThatIsLeft) {
    // The words start at letters 0, 1 and 3. Without letter 0 its word vanishes, without 1 the
    // start moves on to 2, without 2 nothing changes, and without 3 the last word vanishes.
    const std::vector<int> wordsWithout[] = {{1, 3}, {0, 2, 3}, {0, 1, 3}, {0, 1}};
    for (int leaving = 0; leaving < 4; ++leaving) {
        FragmentGroupRecord line{};
        // The left edge serves as the letter's number, to be read back at the end.
        for (int left = 0; left < 4; ++left)
            line.main.push_back(std::make_shared<FragmentRecord>(FragmentRecord{.box = {.left = left}}));
        for (const int first : {0, 1, 3}) line.wordStarts.push_back(std::next(line.main.begin(), first));
        const auto letter = std::next(line.main.begin(), leaving);
        // Must come before the erase: a word start is an iterator into main, and one that pointed
        // to the erased letter could no longer be used.
        Grp_FixWordStart(line, letter);
        line.main.erase(letter);
        std::vector<int> words;
        for (const auto& start : line.wordStarts) words.push_back((*start)->box.left);
        EXPECT_EQ(words, wordsWithout[leaving]) << leaving;
    }
}

TEST_F(Fragments, SplitIntoPiecesAboveAndBelowARow) {
    std::mt19937 random(4);
    const Bitmap bitmap = speckled(random, 30, 30);
    OCR::FragmentVector all;
    Bm_ExtractAllFragments(bitmap, all, Connectivity::Eight, ScanMode::WithRuns);
    for (const auto& fragment : all) {
        fragment->rowOffset = 7;
        // Rows -5 and 40 lie outside the bitmap's 0 to 29, so there one side stays empty and the
        // other gets all the ink.
        for (int row : {-5, 12, 40}) {
            OCR::FragmentVector upper, lower;
            Frag_SplitAtRow(*fragment, upper, lower, row);
            EXPECT_EQ(upper.getTotalCount() + lower.getTotalCount(), fragment->ink);
            // The row itself belongs to the upper pieces.
            for (const auto& piece : upper) EXPECT_LE(piece->box.bottom, row);
            for (const auto& piece : lower) EXPECT_GT(piece->box.top, row);
            for (const auto& piece : lower) EXPECT_EQ(piece->rowOffset, 7);
        }
    }
}

TEST_F(Fragments, MeasureTheDistanceToTheirInk) {
    std::mt19937 random(5);
    const Bitmap bitmap = speckled(random, 20, 20);
    OCR::FragmentVector all;
    Bm_ExtractAllFragments(bitmap, all, Connectivity::Eight, ScanMode::WithRuns);
    // Both are squares: 4 is a distance of two pixels, 100 one of ten.
    constexpr int threshold = 4, limit = 100;
    for (const auto& fragment : all) {
        for (int i = 0; i < 200; ++i) {
            // From -10 to 29, so points outside the bitmap are tried too.
            const int x = int(random() % 40) - 10, y = int(random() % 40) - 10;
            int64_t nearest = std::numeric_limits<int64_t>::max();
            for (int row = fragment->box.top; row <= fragment->box.bottom; ++row)
                for (const ColumnSpan& run : runsOfRow(fragment->runs, row))
                    for (int column = run.first; column <= run.last; ++column)
                        nearest = std::min<int64_t>(nearest, (column - x) * (column - x) + (row - y) * (row - y));
            const int64_t measured = Frag_SquaredDistance(*fragment, x, y, threshold, limit);
            // Only between the two bounds must the distance be exact. Nearer or farther, it is
            // enough that the result falls on the right side of the bound.
            if (nearest <= threshold)
                EXPECT_LE(measured, threshold);
            else if (nearest > limit)
                EXPECT_GT(measured, limit);
            else
                EXPECT_EQ(measured, nearest);
        }
    }
}

TEST_F(Fragments, HolesAreEnclosedAndHighEnough) {
    constexpr int dpi = 200; // two rows are enough
    // In order: two holes; two joined by a row into one; two that touch at a corner and count as
    // one; a hole of one row, too low; one that leaks out over a corner; and two shapes open at
    // the bottom and at the top.
    const std::pair<std::vector<const char*>, int> shapes[] = {{{"#####", "#.#.#", "#.#.#", "#####"}, 2},
                                                               {{"#####", "#.#.#", "#...#", "#.#.#", "#####"}, 1},
                                                               {{"####", "#.##", "##.#", "####"}, 1},
                                                               {{"###", "#.#", "###"}, 0},
                                                               {{"##.", "#.#", "#.#", "###"}, 0},
                                                               {{"#####", "#.#.#", "#.#.#", "#...#", "#.###"}, 0},
                                                               {{"###.#", "#.#.#", "#.#.#", "#...#", "#####"}, 0}};
    for (const auto& shape : shapes) {
        const TestImage image = drawn(shape.first);
        OCR::FragmentVector all;
        Bm_ExtractAllFragments(Bm_NewFromRows(image.width, image.height, {}, image.bytes.data(), image.bytesPerRow),
                               all, Connectivity::Four, ScanMode::WithRuns);
        // The shapes hang together by their edges, so there is one fragment to look at. The
        // message gives the shape's index, which needs shape to be a reference into the array.
        EXPECT_EQ(Frag_GetHoleClass(*all.front(), dpi), shape.second) << &shape - shapes;
    }
}

}
