/*
 * Checks run lists, which store an image as inclusive column spans per row, by expanding them into
 * sets of pixels and comparing those with expected sets. Lists are built from test images,
 * rectangles, component chains and span cells, then joined, scaled or turned. The expansion into
 * pixels also checks the structure of the list, so nearly every comparison tests the row index and
 * the spacing of runs as well.
 */
#include "imaging/runs/RunListOperations.h"

#include "RandomImage.h"
#include "fragments/ScanFragment.h"
#include "fragments/SpanCell.h"
#include "fragments/SpanChainRuns.h"
#include "imaging/components/ConnectedComponents.h"

#include <gtest/gtest.h>

#include <set>

namespace {

using Pixels = std::set<std::pair<int, int>>; // row, column

// The row index starts with 0 and gets the running total after each row, so the runs of row i lie
// between entries i and i + 1. An empty row repeats the total before it. The first row only shifts
// the numbering.
RunList runsOf(const TestImage& image, int firstRow) {
    RunList list{image.height, firstRow, {}, {0}};
    for (int y = 0; y < image.height; y++) {
        Ip_AllRuns2(image.bytes.data() + y * image.bytesPerRow, 0, image.width - 1, 0, list.runs);
        list.rowIndex.push_back(int(list.runs.size()));
    }
    return list;
}

Pixels pixelsOf(const RunList& list) {
    Pixels pixels;
    EXPECT_EQ(size_t(list.rowCount ? list.rowCount + 1 : 0), list.rowIndex.size());
    for (int row = list.firstRow; row < list.firstRow + list.rowCount; row++) {
        int previousEnd = -100;
        for (const ColumnSpan& run : runsOfRow(list, row)) {
            // Runs must be sorted with at least one blank column between them: after a run ending
            // at 4, the next may start at 6 but not at 5.
            EXPECT_GT(run.first, previousEnd + 1);
            previousEnd = run.last;
            for (int x = run.first; x <= run.last; x++) pixels.insert({row, x});
        }
    }
    EXPECT_EQ(int64_t(pixels.size()), pixelCount(list));
    return pixels;
}

Pixels pixelsOf(const RectList& rects) {
    Pixels pixels;
    for (const Box& rect : rects)
        for (int y = rect.top; y <= rect.bottom; y++)
            for (int x = rect.left; x <= rect.right; x++) pixels.insert({y, x});
    return pixels;
}

TEST(RunList, SetOperationsAgreeWithPixels) {
    std::mt19937 random(4);
    for (int trial = 0; trial < 200; trial++) {
        const TestImage image = randomImage(random, 1 + random() % 40, 1 + random() % 12, 0.7);
        // List a starts at row 3 and b anywhere from 0 to 23, so their rows may overlap, adjoin or
        // leave a gap that the union has to bridge.
        const RunList a = runsOf(image, 3), b = runsOf(randomImage(random, 30, 6, 0.4), int(random() % 24));
        Pixels both = pixelsOf(a);
        both.merge(pixelsOf(b));
        EXPECT_EQ(both, pixelsOf(Run_Union(a, b)));
        EXPECT_EQ(pixelsOf(a), pixelsOf(Run_Union(a, {})));

        // Columns are moved by 1 and then doubled, rows are multiplied by 4. Pixel (3, 0) thus
        // becomes rows 12 to 15 of columns 2 and 3, which are the eight pixels inserted below.
        const RectList rects = Run_NewRectList(a, 1, 2, 1, 0);
        Pixels scaled;
        for (const auto& [y, x] : pixelsOf(a))
            for (int i = 0; i < 8; i++) scaled.insert({y * 4 + i / 2, (x + 1) * 2 + i % 2});
        EXPECT_EQ(scaled, pixelsOf(rects));
        EXPECT_EQ(scaled, pixelsOf(Rect_NewRunList(rects)));

        RunList turned = a;
        // The turn is about a page 50 wide and 60 high, not about the list's own bounds: pixel (3,
        // 0) goes to (56, 49).
        Run_Rotate180(turned, 50, 60);
        Pixels expected;
        for (const auto& [y, x] : pixelsOf(a)) expected.insert({59 - y, 49 - x});
        EXPECT_EQ(expected, pixelsOf(turned));
    }
}

TEST(RunList, RowsMayHaveThousandsOfRuns) {
    std::mt19937 random(6);
    // A row of 9000 columns can hold up to 4500 separate runs.
    const TestImage image = randomImage(random, 9000, 4, 0.5);
    Pixels ink;
    for (int y = 0; y < image.height; y++)
        for (int x = 0; x < image.width; x++)
            if (image.at(x, y)) ink.insert({y, x});
    EXPECT_EQ(ink, pixelsOf(runsOf(image, 0)));
}

TEST(RunList, RectanglesFollowEqualRuns) {
    const TestImage image = drawn({"##..#", "##..#", "##.##", "...##"});
    const RectList rects = Run_NewRectList(runsOf(image, 0), 0, 0, 0, 0);
    // A rectangle lasts while its run repeats exactly. Column 4 widens to columns 3 and 4 in row
    // 2, which closes one rectangle and opens another.
    ASSERT_EQ(3u, rects.size());
    EXPECT_EQ(1, rects[0].bottom); // the first to end
    EXPECT_EQ(2, rects[1].bottom);
    EXPECT_EQ(3, rects[2].bottom);
}

TEST(RunList, EmptyInputsGiveEmptyLists) {
    EXPECT_EQ(0, Run_Create(0, 5, 1).rowCount);
    EXPECT_EQ(0, Run_Create(3, 0, 1).rowCount);
    EXPECT_EQ(0, Rect_NewRunList({}).rowCount);
    EXPECT_TRUE(Run_NewRectList({}, 0, 0, 0, 0).empty());
    EXPECT_EQ(0, Run_Union({}, {}).rowCount);
}

TEST(RunList, ScaledColumnsCoverWholePixels) {
    RunList list{1, 4, {{1, 2}}, {0, 1}};
    Run_ScaleColumns(list, 2, -1, 3);
    EXPECT_EQ(7, list.firstRow);
    // Each column becomes four: the run 1 to 2 moves to 0 to 1 and then covers 0 to 7, its last
    // column being 1 * 4 + 3. The row moves from 4 to 7.
    EXPECT_EQ(0, list.runs[0].first);
    EXPECT_EQ(7, list.runs[0].last);
}

TEST(RunList, ComponentChainsBecomeTheSamePixels) {
    TestImage image = drawn({".###.", "#..##", "##..#", ".####"});
    int code, components = 0;
    const auto compare = [&](const FoundComponent& found) {
        components++;
        // With diagonal contact all ink forms one ring, so the single component must equal the
        // whole image.
        EXPECT_EQ(pixelsOf(runsOf(image, 0)),
                  pixelsOf(Run_ListFromChain(found.runs, found.height, found.runCount, found.top)));
        return 0;
    };
    Ip_CcRuns1(image.rows(), {Connectivity::Eight}, compare, code);
    EXPECT_EQ(1, components);
}

TEST(RunList, FragmentsReduceInAlignedGroups) {
    SpanCell cells[] = {{nullptr, nullptr, 3, 8, 9},
                        {nullptr, nullptr, 4, 0, 1},
                        {nullptr, nullptr, 4, 4, 9},
                        {nullptr, nullptr, 5, 2, 3},
                        {nullptr, nullptr, 6, 5, 5}};
    for (int i = 0; i < 4; i++) cells[i].next = &cells[i + 1];
    ScanFragment fragment{};
    fragment.firstCell = &cells[0];
    fragment.lastCell = &cells[4];
    // The cells hold 2 + 2 + 6 + 2 + 1 pixels.
    fragment.ink = 13;
    RunList list;
    EXPECT_EQ(13, Run_FromSpanChain(fragment, list, 0, 0));
    EXPECT_EQ((std::vector<int>{0, 1, 3, 4, 5}), list.rowIndex);
    // Halving groups rows by their own numbers, not from the first row: 3 becomes 1, 4 and 5
    // become 2, and 6 becomes 3. In row 2 the spans 0, 2 to 4 and 1 merge into 0 to 4, so 1 + 5 +
    // 1 pixels remain.
    EXPECT_EQ(7, Run_FromSpanChain(fragment, list, 1, 1));
    EXPECT_EQ(1, list.firstRow);
    EXPECT_EQ((Pixels{{1, 4}, {2, 0}, {2, 1}, {2, 2}, {2, 3}, {2, 4}, {3, 2}}), pixelsOf(list));
}

}
