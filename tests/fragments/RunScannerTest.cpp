/*
 * Feeds runs of ink to the scanner that joins them into fragments, and checks what comes out and
 * with which end code. RunsForTest plays the supply, with runs taken from an image or listed by
 * hand; the fixture's next drains the scanner up to an end and keeps the figures of the fragments.
 * Cells go from the pool through the supply into fragments and back when these are destroyed, and
 * TearDown checks that none is left out.
 */
#include "fragments/RunScanner.h"
#include "engine/Memory.h"
#include "engine/MemoryPools.h"
#include "fragments/MemoryForTest.h"
#include "fragments/SpanStore.h"
#include "imaging/RandomImage.h"
#include "imaging/components/ConnectedComponents.h"

#include <gtest/gtest.h>

#include <array>

namespace {

// Both ends belong to the run: 0 to 9 are ten pixels.
struct InkRun {
    int row, first, last, region = 1;
};

struct RunsForTest final : SpanSupply {
    std::vector<InkRun> runs;
    std::vector<size_t> pauses; // before these runs the supply has nothing
    size_t position = 0;
    int endCode = ScanEnd::UsedUp, calls = 0;

    explicit RunsForTest(std::vector<InkRun> all) : runs(std::move(all)) {}
    explicit RunsForTest(const TestImage& image) {
        // A run starts at ink with none to its left. At the edges this asks for columns -1 and
        // width, which have to read as blank.
        for (int y = 0; y < image.height; ++y)
            for (int x = 0; x < image.width; ++x)
                if (image.at(x, y) && !image.at(x - 1, y)) runs.push_back({y, x, endOfRun(image, x, y)});
    }

    // Returns 0 along with a cell taken from the pool, which is then the scanner's to give back.
    // With another code, cell and region are left as they were.
    int next(SpanCell*& cell, int& region) override {
        ++calls;
        // A pause is removed once reported, so the next call goes on with the same run. The list
        // has to be in ascending order, as only its front is looked at.
        if (!pauses.empty() && pauses.front() == position) {
            pauses.erase(pauses.begin());
            return ScanEnd::BatchEnd;
        }
        // Repeated for as long as the scanner keeps asking.
        if (position == runs.size()) return endCode;
        const InkRun& run = runs[position++];
        cell = spanPool().take();
        cell->row = run.row;
        cell->first = run.first;
        cell->last = run.last;
        region = run.region;
        return 0;
    }

    static int endOfRun(const TestImage& image, int x, int y) {
        while (image.at(x + 1, y)) ++x;
        return x;
    }
};

// Copies of the figures, since the fragment itself is destroyed at once. box leaves out loops and
// flags, so that it can be compared with the components of an image.
struct Found {
    int top, bottom, left, right, ink, loops;
    uint32_t flags;
    auto box() const { return std::array{top, bottom, left, right, ink}; }
};

class RunScanner : public testing::Test {
protected:
    void SetUp() override {
        Frag_CreatePools();
        Ln_AllocSpanBlock(10000, 100);
        Frag_SetJoinGap(200);
        Frag_SetFetchRetries(100);
        Frag_InitScanState(scan, Connectivity::Four);
        // With 0 even a lone pixel comes out as a fragment. The value is set after the state is
        // initialised.
        scan.longestIsolatedRun = 0;
    }

    // The open fragments are freed first, as they still hold cells; the pool is reset last, as its
    // free cells are counted before that.
    void TearDown() override {
        Frag_FreeFrontList(scan);
        EXPECT_EQ(scan.openInk, 0);
        EXPECT_EQ(spanPool().freeCells(), Ln_SpanCellCount());
        EXPECT_EQ(Mem_LiveCountOfKind(Lifetime::Page), 0);
        Ln_ResetSpanPool();
    }

    // The fragments up to the next end.
    std::vector<Found> next(SpanSupply& supply) {
        std::vector<Found> all;
        ScanFragment* fragment = nullptr;
        // The code stays in a member, so a test can ask why the scan stopped.
        while ((endCode = Frag_ScanNext(fragment, scan, supply)) == 0) {
            const Box& box = fragment->box;
            all.push_back({box.top, box.bottom, box.left, box.right, fragment->ink, fragment->loops, fragment->flags});
            expectCellsInOrder(*fragment);
            Frag_DestroyFragment(fragment);
        }
        return all;
    }

    // Cells must come row by row from the top of the box, without a gap, and from left to right
    // without overlap within a row. Their lengths must add up to the ink.
    static void expectCellsInOrder(const ScanFragment& fragment) {
        int row = fragment.box.top, right = -1, ink = 0;
        for (const SpanCell* cell = fragment.firstCell; cell; cell = cell->next) {
            ink += cell->last - cell->first + 1;
            if (cell->row == row)
                EXPECT_GT(cell->first, right);
            else
                EXPECT_EQ(cell->row, ++row);
            right = cell->last;
        }
        EXPECT_EQ(row, fragment.box.bottom);
        EXPECT_EQ(ink, fragment.ink);
    }

    MemoryForTest memory;
    FragmentScanState scan{};
    int endCode = 0;
};

// Compares the scanner with the component finder on 200 random images, with 20 to 70 percent ink
// and both connectivities in turn. The two report in different orders, so the results are sorted
// first.
TEST_F(RunScanner, FindsTheComponentsOfTheImage) {
    std::mt19937 random(7);
    for (int round = 0; round < 200; ++round) {
        TestImage image = randomImage(random, 1 + random() % 60, 1 + random() % 40, 0.2 + 0.1 * (round % 6));
        const int connectivity = round % 2;
        std::vector<std::array<int, 5>> expected, boxes;
        int code = 0;
        IpCcContext context;
        Ip_CcRuns1(
            image.rows(), {connectivity},
            [&](const FoundComponent& found) {
                // Height and width become the last row and column: top 3 and height 4 give a
                // bottom of 6.
                expected.push_back({found.top, found.top + found.height - 1, found.left, found.left + found.width - 1,
                                    int(found.pixels)});
                return 0;
            },
            code);
        Frag_InitScanState(scan, connectivity);
        Frag_SetScanPair(0, 0, scan);
        scan.longestIsolatedRun = 0;
        RunsForTest supply(image);
        for (const Found& found : next(supply)) boxes.push_back(found.box());
        std::sort(expected.begin(), expected.end());
        std::sort(boxes.begin(), boxes.end());
        ASSERT_EQ(boxes, expected) << "round " << round;
    }
}

TEST_F(RunScanner, CountsHoles) {
    const struct {
        std::vector<const char*> rows;
        int holes;
    } shapes[] = {
        {{"######", "#    #", "#    #", "#    #", "######"}, 1},
        {{"#####", "#   #", "#   #", "#   #", "#####", "#   #", "#   #", "#   #", "#####"}, 2},
        {{"#######", "#     #", "#     #", "#######"}, 0}, // too low
        {{"#     #", "#     #", "#     #", "#     #", "#######"}, 0},
        {{"#######", "#     #", "#  #  #", "#  #  #", "#     #", "#######"}, 1}, // around a speck
    };
    for (const auto& shape : shapes) {
        RunsForTest supply(drawn(shape.rows));
        const auto found = next(supply);
        ASSERT_FALSE(found.empty());
        // The speck in the last shape is complete before the ring around it, so the ring is the
        // last fragment found.
        EXPECT_EQ(found.back().loops, shape.holes) << shape.rows[1];
    }
}

TEST_F(RunScanner, CutsWhatGrowsTooTall) {
    std::vector<InkRun> runs;
    for (int row = 0; row < 500; ++row) runs.push_back({row, 10, 14});
    RunsForTest supply(runs);
    const auto found = next(supply);
    ASSERT_EQ(found.size(), 3u);
    for (int i = 0; i < 3; ++i) {
        // The pieces cover rows 0 to 199, 200 to 399 and 400 to 499, and the last one is marked as
        // cut too.
        EXPECT_EQ(found[i].top, 200 * i);
        EXPECT_EQ(found[i].bottom, std::min(200 * i + 199, 499));
        EXPECT_TRUE(found[i].flags & FragFlag::Cut);
    }
}

TEST_F(RunScanner, KeepsFragmentsOpenBetweenBatches) {
    RunsForTest supply({{0, 0, 9}, {1, 0, 2}, {1, 6, 9}, {2, 0, 9}});
    // Before the third run, in the middle of row 1. The fragment must survive this and get all its
    // ink: 10 + 3 + 4 + 10 = 27.
    supply.pauses = {2};
    EXPECT_TRUE(next(supply).empty());
    EXPECT_EQ(endCode, ScanEnd::BatchEnd);
    EXPECT_EQ(Frag_MinPosInGroup(scan), 0);
    const auto found = next(supply);
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].ink, 27);
}

TEST_F(RunScanner, EndsFragmentsWithTheirRegion) {
    // The third run shares row 6 with the second but belongs to region 2, so it ends the first
    // fragment.
    RunsForTest supply({{5, 0, 9, 1}, {6, 0, 9, 1}, {6, 20, 29, 2}, {7, 20, 29, 2}});
    EXPECT_EQ(next(supply).size(), 1u);
    EXPECT_EQ(endCode, ScanEnd::RegionChange);
    EXPECT_EQ(next(supply).size(), 1u);
    EXPECT_EQ(endCode, ScanEnd::UsedUp);
}

TEST_F(RunScanner, AsksAgainAFewTimes) {
    RunsForTest supply({{0, 0, 9}, {1, 0, 9}});
    supply.endCode = ScanEnd::AskAgain;
    EXPECT_EQ(next(supply).size(), 1u);
    EXPECT_EQ(endCode, ScanEnd::AskAgain);
    // Two calls bring runs and a hundred more bring nothing, as many as SetUp allows.
    EXPECT_EQ(supply.calls, 2 + 100);
}

TEST_F(RunScanner, DropsSpecks) {
    scan.longestIsolatedRun = 1;
    // A lone pixel and a block of two by two are dropped.
    RunsForTest supply({{0, 5, 5}, {0, 20, 21}, {1, 20, 21}, {5, 30, 32}});
    const auto found = next(supply);
    ASSERT_EQ(found.size(), 1u); // three pixels in a row
    EXPECT_EQ(found[0].left, 30);
}

}
