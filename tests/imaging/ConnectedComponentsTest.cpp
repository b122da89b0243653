/*
 * Checks the connected component search and the run readers against slow answers taken pixel by
 * pixel, and against small drawings worked out by hand. Random images go through a flood fill on
 * one side and the run-based search on the other, and both end as sets of pixel sets, so the order
 * of discovery plays no part in that comparison. Components reach the tests through callbacks that
 * return 0 to go on and another number to stop. Cursors hand out one row per call, so the tests
 * must ask for rows in step with the rows they expect.
 */
#include "imaging/components/ConnectedComponents.h"

#include "RandomImage.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/runs/RunListOperations.h"
#include "imaging/runs/RunSupplies.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <tuple>

namespace {

using Pixels = std::set<std::pair<int, int>>; // row, column

// Starts a fill from every pixel with an explicit stack. A start that is blank or already taken
// yields no pixels and so adds no component, which lets each component enter the result once, from
// its first pixel in reading order.
std::set<Pixels> floodFilled(const TestImage& image, int connectivity) {
    std::set<Pixels> components;
    TestImage seen(image.width, image.height);
    for (int top = 0; top < image.height; top++)
        for (int left = 0; left < image.width; left++) {
            Pixels pixels;
            std::vector<std::pair<int, int>> open{{top, left}};
            while (!open.empty()) {
                const auto [y, x] = open.back();
                open.pop_back();
                // Neighbours are pushed without a range check. TestImage::at answers false outside
                // the image, so this line also drops them before set, which checks nothing, could
                // write beyond the block.
                if (!image.at(x, y) || seen.at(x, y)) continue;
                seen.set(x, y);
                pixels.insert({y, x});
                for (int dy = -1; dy <= 1; dy++)
                    for (int dx = -1; dx <= 1; dx++)
                        if (connectivity == Connectivity::Eight || !dx || !dy) open.push_back({y + dy, x + dx});
            }
            if (!pixels.empty()) components.insert(pixels);
        }
    return components;
}

// Also checks the order of the runs and that box and counts tell the same as they do.
Pixels pixelsOf(const FoundComponent& found) {
    // The checks here are EXPECT rather than ASSERT because ASSERT returns without a value and
    // cannot stand in a function that returns one. The component must have at least one run, as
    // the box check reads the first and last element of the set.
    Pixels pixels;
    int runs = 0, left = INT_MAX, right = -1;
    for (const IpRun* run = found.runs; run; run = run->next, runs++) {
        for (int x = run->first; x <= run->last; x++) pixels.insert({run->row, x});
        left = std::min(left, run->first);
        right = std::max(right, run->last);
        if (run->next) {
            // The list runs backwards: the last run of the component comes first, and row and
            // first column fall strictly from one run to the next.
            EXPECT_GT(std::pair(run->row, run->first), std::pair(run->next->row, run->next->first));
        }
    }
    EXPECT_EQ(runs, found.runCount);
    // A set drops repeated pixels, so overlapping runs would make its size fall short of the
    // reported count.
    EXPECT_EQ(int64_t(pixels.size()), found.pixels);
    EXPECT_EQ(
        std::tuple(found.left, found.top, found.width, found.height),
        std::tuple(left, pixels.begin()->first, right - left + 1, pixels.rbegin()->first - pixels.begin()->first + 1));
    // The set is ordered by row and then column, so its first element is the topmost pixel, the
    // leftmost one of that row. This need not lie in the leftmost column of the box.
    EXPECT_EQ(std::pair(found.seedRow, found.seedColumn), *pixels.begin());
    return pixels;
}

struct Recorded {
    std::vector<FoundComponent> components;
    int result, code;
};

// Collects what the box search reports and keeps its result beside it. The callback returns 0 each
// time, so it never ends the search early.
Recorded boxesOf(TestImage& image, int connectivity, int minWidth = 1, int minHeight = 1) {
    Recorded recorded;
    const auto keep = [&](const FoundComponent& found) {
        recorded.components.push_back(found);
        return 0;
    };
    recorded.result = Ip_BoundBoxes1(image.rows(), {connectivity, minWidth, minHeight}, keep, recorded.code);
    return recorded;
}

TEST(ConnectedComponents, AgreeWithFloodFill) {
    std::mt19937 random(1);
    // Takes every width up to 70 and then steps of 13, ending exactly at 200. Heights follow from
    // the width and stay between 1 and 23.
    for (int width = 1; width <= 200; width += width < 70 ? 1 : 13)
        for (const double density : {0.2, 0.5, 0.65, 0.95})
            for (const int connectivity : {Connectivity::Four, Connectivity::Eight}) {
                TestImage image = randomImage(random, width, 1 + width % 23, density);
                std::set<Pixels> found;
                int code;
                const auto keep = [&](const FoundComponent& component) {
                    found.insert(pixelsOf(component));
                    return 0;
                };
                ASSERT_EQ(0, Ip_CcRuns1(image.rows(), {connectivity}, keep, code));
                ASSERT_EQ(floodFilled(image, connectivity), found) << width << " " << density << " " << connectivity;
                // The box search must find as many components as the run search did for the same
                // image.
                ASSERT_EQ(found.size(), boxesOf(image, connectivity).components.size());
            }
}

// Their runs are given up while others still grow.
TEST(ConnectedComponents, RaggedOnesAreLeftOut) {
    constexpr int mostRuns = 12;
    std::mt19937 random(2);
    for (const double density : {0.3, 0.5, 0.6}) {
        TestImage image = randomImage(random, 300, 100, density);
        std::set<Pixels> others, found;
        int code;
        const auto choose = [&](const FoundComponent& component) {
            // The limit is inclusive: a component of 12 runs belongs to the expected set, one of
            // 13 does not. This first search has no limit set, so the filter is applied here,
            // while the second search below has to apply it by itself.
            if (component.runCount <= mostRuns) others.insert(pixelsOf(component));
            return 0;
        };
        const auto keep = [&](const FoundComponent& component) {
            found.insert(pixelsOf(component));
            return 0;
        };
        ASSERT_EQ(0, Ip_CcRuns1(image.rows(), {Connectivity::Four}, choose, code));
        ASSERT_EQ(0, Ip_CcRuns1(image.rows(), {.connectivity = Connectivity::Four, .mostRuns = mostRuns}, keep, code));
        EXPECT_EQ(others, found) << density;
    }
}

TEST(ConnectedComponents, ReportOnceInOrderOfTheirEnd) {
    TestImage image = drawn({
        "#.#..##..#", //
        "#.#......#", //
        "###.##.#.#", //
    });
    const auto found = boxesOf(image, Connectivity::Four).components;
    ASSERT_EQ(5u, found.size());
    // The bar at column 5 ends in the top row and comes first, although the shape at column 0
    // began before it. That shape has two arms, at columns 0 and 2, which meet only in the last
    // row and must still give one report. The four that reach the last row follow from left to
    // right, so column 9 comes last though it starts in the top row.
    const int columns[] = {5, 0, 4, 7, 9};
    for (int i = 0; i < 5; i++) {
        EXPECT_EQ(columns[i], found[i].left);
        EXPECT_EQ(columns[i], found[i].seedColumn);
        // The box search reports no run list, so callbacks must not walk it there.
        EXPECT_EQ(nullptr, found[i].runs);
    }
}

TEST(ConnectedComponents, SmallOnesAreNotReportedAndCallbacksStop) {
    TestImage image = drawn({"#.###.#", "#.....#", "#.###.."});
    // The drawing has four components, as width by height: 1 by 3, 3 by 1, 1 by 2 and 3 by 1. A
    // least width of 3 leaves two of them, a least height of 3 leaves one.
    EXPECT_EQ(2u, boxesOf(image, Connectivity::Four, 3, 1).components.size());
    EXPECT_EQ(1u, boxesOf(image, Connectivity::Four, 1, 3).components.size());
    // Connectivity must be one of the two named values; 2 is neither and gives an error instead of
    // a search.
    EXPECT_EQ(IpResult::BadArgument, boxesOf(image, 2).result);

    IpCcContext context;
    int supplyCode, reportCode, reports = 0;
    // Lets the first report pass and stops at the second with 77, which must come back unchanged
    // in reportCode.
    const auto refuse = [&](const FoundComponent&) { return ++reports == 2 ? 77 : 0; };
    // Each row gets the same two runs, so three rows make two separate columns of ink and
    // therefore two reports.
    const auto supply = [&](RowRuns& runs) {
        runs.push_back({0, 1});
        runs.push_back({5, 6});
        return 0;
    };
    EXPECT_EQ(IpResult::StoppedByCallback,
              Ip_CcRuns2(context, 0, 3, {Connectivity::Four}, supply, supplyCode, refuse, reportCode));
    EXPECT_EQ(77, reportCode);
    const auto fail = [](RowRuns&) { return 5; };
    EXPECT_EQ(IpResult::StoppedByCallback,
              Ip_BoundBoxes2(context, 0, 3, {Connectivity::Four}, fail, supplyCode, refuse, reportCode));
    EXPECT_EQ(5, supplyCode);
    // Still 2 after the second call: a supply that fails on its first row leads to no report. That
    // call also reuses the context which the refused report had stopped.
    EXPECT_EQ(2, reports);
}

// What a stopped extraction left behind must not show in the next one, nor one that a report starts.
TEST(ConnectedComponents, ContextsServeNestedAndLaterExtractions) {
    IpCcContext context;
    int supplyCode, reportCode, inner = 0, outer = 0;
    const auto supply = [](RowRuns& runs) {
        runs = {{0, 1}, {5, 6}};
        return 0;
    };
    const auto countInner = [&](const FoundComponent& found) {
        inner++;
        // Two rows of a run two pixels wide make 4 pixels. Any other size, such as one with rows
        // left over from the outer search, stops the inner search and lowers the count checked at
        // the end.
        return pixelsOf(found).size() == 4 ? 0 : 1;
    };
    const auto countOuter = [&](const FoundComponent& found) {
        outer++;
        int code;
        // Starts a search on the very context whose report is being handled.
        Ip_CcRuns2(context, 7, 2, {Connectivity::Four}, supply, code, countInner, code);
        // Read after the inner search on purpose: the outer component's run list must still be
        // whole, with 3 rows of 2 pixels.
        EXPECT_EQ(6u, pixelsOf(found).size());
        // Stops on odd counts. The first pass ends at its first report; the second goes on after
        // report 2 and stops at report 3. That makes 3 outer reports, each with 2 inner ones,
        // hence 6.
        return outer % 2;
    };
    for (int i = 0; i < 2; i++)
        Ip_CcRuns2(context, 0, 3, {Connectivity::Four}, supply, supplyCode, countOuter, reportCode);
    EXPECT_EQ(3, outer);
    EXPECT_EQ(6, inner);
}

// Turns spans into standard pairs, which compare by value and which gtest can print when a check
// fails.
std::vector<std::pair<int, int>> pairs(const RowRuns& runs) {
    std::vector<std::pair<int, int>> result;
    for (const ColumnSpan& run : runs) result.push_back({run.first, run.last});
    return result;
}

TEST(RunExtraction, AgreesWithPixelsInEveryRange) {
    std::mt19937 random(2);
    for (int width = 1; width <= 200; width += 1 + width / 40) {
        TestImage image = randomImage(random, width, 1, width % 3 ? 0.5 : 0.95);
        for (int trial = 0; trial < 40; trial++) {
            // Both ends are inclusive and lie inside the image, with first <= last, so the range
            // holds at least one pixel.
            const int first = int(random() % width), last = first + int(random() % (width - first));
            RowRuns expected[2], ink, blank;
            for (int x = first; x <= last; x++) {
                RowRuns& runs = expected[image.at(x, 0)];
                // A run starts afresh at first even when the pixel before it has the same colour.
                // Ink in columns 4 to 9 read from column 5 gives 8 to 12, once the offset of 3 is
                // added.
                if (x > first && image.at(x, 0) == image.at(x - 1, 0))
                    runs.back().last++;
                else
                    runs.push_back({x + 3, x + 3});
            }
            Ip_AllRuns2(image.bytes.data(), first, last, 3, ink);
            appendBlankRuns(image.bytes.data(), first, last, 3, blank);
            ASSERT_EQ(pairs(expected[1]), pairs(ink)) << width << " " << first << " " << last;
            ASSERT_EQ(pairs(expected[0]), pairs(blank)) << width << " " << first << " " << last;
            const auto oneByOne = [&](auto next, auto runEnd) {
                RowRuns runs;
                // The loop has no step of its own. It relies on next to set x to the start of a
                // run and on runEnd to carry x past it, which is why start is saved in between.
                // The limit here is exclusive, hence last + 1, while the calls above take last
                // itself.
                for (int x = first; next(image.bytes.data(), x, last + 1) >= 0;) {
                    const int start = x;
                    runs.push_back({start + 3, runEnd(image.bytes.data(), x, last + 1) + 3});
                }
                return pairs(runs);
            };
            ASSERT_EQ(pairs(ink), oneByOne(Bm_NextSetBit, Bm_SetRunEnd)) << width << " " << first << " " << last;
            ASSERT_EQ(pairs(blank), oneByOne(Bm_NextClearBit, Bm_ClearRunEnd)) << width << " " << first << " " << last;
        }
    }
}

// A region may reach beyond the image on every side, at every scale.
TEST(RunSupplies, GiveInkAndGapsInsideTheRegion) {
    std::mt19937 random(3);
    for (int trial = 0; trial < 200; trial++) {
        TestImage image = randomImage(random, 1 + random() % 90, 1 + random() % 20, 0.5);
        TestImage mask = randomImage(random, 1 + random() % 40, 1 + random() % 12, 0.6);
        const int columnShift = random() % 3, rowShift = random() % 3;
        const int columnOffset = int(random() % 9) - 4, rowOffset = int(random() % 9) - 4;
        // The region starts at its own row 2. The runs of row i lie between rowIndex[i] and
        // rowIndex[i + 1], so the index opens with 0 and gains the running total after each row.
        RunList region{mask.height, 2, {}, {0}};
        for (int y = 0; y < mask.height; y++) {
            Ip_AllRuns2(mask.bytes.data() + y * mask.bytesPerRow, 0, mask.width - 1, 0, region.runs);
            region.rowIndex.push_back(int(region.runs.size()));
        }
        BitRowCursor ink = Run_InitBitRowCursor(image.rows(), region, columnShift, rowShift, columnOffset, rowOffset);
        // Each call moves a cursor on by one row, so ink and gaps need a cursor each to stay on
        // the same row.
        BitRowCursor gaps = ink;
        // The start may be negative. With a row offset of -4 and a shift of 2 it is -8, and -8 >>
        // 2 is -2, which leads back to mask row 0.
        for (int y = (2 + rowOffset) * (1 << rowShift), end = y + (mask.height << rowShift); y < end; y++) {
            std::vector<int> expected(image.width), found(image.width);
            for (int x = 0; x < image.width; x++)
                if (y >= 0 && y < image.height &&
                    mask.at((x >> columnShift) - columnOffset, (y >> rowShift) - rowOffset - 2))
                    expected[x] = image.at(x, y) ? 1 : 2;
            RowRuns inkRuns, gapRuns;
            Run_NextBitRowRuns(ink, inkRuns);
            Run_NextBitRowGaps(gaps, gapRuns);
            for (const ColumnSpan& run : inkRuns) std::fill(&found[run.first], &found[run.last] + 1, 1);
            for (const ColumnSpan& run : gapRuns) std::fill(&found[run.first], &found[run.last] + 1, 2);
            ASSERT_EQ(expected, found) << y;
        }
    }
}

TEST(RunSupplies, WindowsAreCutAtTheImage) {
    TestImage image = drawn({"##.#", "####"});
    WindowCursor cursor = Run_InitSpanCursor(image.rows(), {.left = 1, .top = -1, .right = 9, .bottom = 2}, 10);
    RowRuns above, first, second, below;
    Run_NextSpanRuns(cursor, above);
    Run_NextSpanRuns(cursor, first);
    // The second image row is all ink, so it must give no gaps. The window goes on past the last
    // column, 3, and that part must not count as a gap either.
    Run_NextSpanGaps(cursor, second);
    Run_NextSpanRuns(cursor, below);
    // From column 1 on, the first row has ink at 1 and 3, and the 10 given to the cursor is added
    // to both.
    EXPECT_EQ((std::vector<std::pair<int, int>>{{11, 11}, {13, 13}}), pairs(first));
    EXPECT_TRUE(above.empty() && second.empty() && below.empty());
}

TEST(RunSupplies, LabelledRunsComeRowByRow) {
    DkRunGraph graph;
    graph.runs = {{}, {1, 2, 0, 0, 0, 0, 7}, {4, 5, 0, 0, 0, 0, 8}, {}, {3, 9, 0, 0, 0, 0, 7}};
    // Each row points at the entry before its first run, so the empty entries 0 and 3 are
    // placeholders. Row 3 owns entries 1 and 2, row 5 owns entry 4.
    graph.rows = {{3, 2, &graph.runs[0]}, {5, 1, &graph.runs[3]}};
    ListCursor cursor = Run_InitListCursor(graph, 7);
    RowRuns rows[4];
    for (RowRuns& runs : rows) Run_NextListRuns(cursor, runs);
    // Label 7 picks the run 1 to 2 and passes over 4 to 5, which is labelled 8. Row 4 is not in
    // the graph and still takes its turn as an empty row, so 3 to 9 comes third.
    EXPECT_EQ((std::vector<std::pair<int, int>>{{1, 2}}), pairs(rows[0]));
    EXPECT_EQ((std::vector<std::pair<int, int>>{{3, 9}}), pairs(rows[2]));
    EXPECT_TRUE(rows[1].empty() && rows[3].empty());
}

TEST(RunSupplies, HistogramsCountRunsAndGaps) {
    TestImage image = drawn({"##.###..####.#"});
    const RunList region{1, 0, {{0, 13}}, {0, 1}};
    BitRowCursor cursor = Run_InitBitRowCursor(image.rows(), region, 0, 0, 0, 0);
    RunHistogram lengths{std::vector<uint32_t>(4)}, gaps{std::vector<uint32_t>(6)};
    uint32_t rowSums[2] = {};
    Run_RowRunHistograms(cursor, 5, rowSums, lengths, &gaps, 2, 4);
    // The runs are 2, 3, 4 and 1 pixels long. There are only four slots, so the run of 4 is
    // counted in the last one together with the run of 3.
    EXPECT_EQ((std::vector<uint32_t>{0, 1, 1, 2}), lengths.counts);
    EXPECT_EQ((std::vector<uint32_t>{1, 0, 0, 1, 1, 0}), gaps.counts);
    // This equals each slot number times its count: 1 + 2 + 3 * 2.
    EXPECT_EQ(9u, rowSums[1]);
}

}
