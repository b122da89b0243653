/*
 * Checks how level strokes are gathered on a page and parted from the letters that touch them.
 * Rules come either straight through Ln_AddRule or out of a made-up fragment through
 * Ln_ScanRegionForRules, and both ways end in the list that Ln_HorizontalStrokes and
 * Ln_CountHorizontalStrokes show. The fixture starts a blank page before each of these tests; the
 * walk along a stroke profile needs none.
 */
#include "engine/RuleLists.h"
#include "engine/Memory.h"
#include "fragments/RunScanner.h"
#include "fragments/ScanFragmentPool.h"
#include "fragments/SpanCell.h"
#include "fragments/SpanStore.h"
#include "lines/LineReader.h"
#include "text/StraightStrokes.h"
#include "text/StrokeRemoval.h"

#include <algorithm>

namespace {

class RuleLists : public LineReader {
protected:
    void SetUp() override {
        LineReader::SetUp();
        // One bit per pixel: 2000 columns fill 250 bytes, and 1000 such rows make 250000.
        startPage({.width = 2000, .height = 1000, .bytesPerRow = 250, .rows = std::vector<uint8_t>(250000)});
    }
};

RuleSegment* level(int x1, int y1, int x2, int y2) {
    RuleSegment* rule = Mem_New<RuleSegment>();
    *rule = {.x1 = x1, .y1 = y1, .x2 = x2, .y2 = y2, .thickness = 3};
    return rule;
}

// A stroke from column 200 to 699 with letters 20 wide that stand on it or hang from it.
ScanFragment* strokeThroughLetters(const std::vector<int>& standing, const std::vector<int>& hanging) {
    constexpr int top = 400, thickness = 4;
    ScanFragment* fragment =
        newScanFragment({.left = 200, .top = top - 30, .right = 699, .bottom = top + thickness + 29}, 0, 0);
    const auto add = [&](int row, int first, int last) {
        SpanCell* cell = spanPool().take();
        *cell = {nullptr, nullptr, row, first, last};
        appendCell(*fragment, cell);
    };
    for (int row = top - 30; row < top; ++row)
        for (int left : standing) add(row, left, left + 19);
    for (int row = top; row < top + thickness; ++row) add(row, 200, 699);
    for (int row = top + thickness; row < top + thickness + 30; ++row)
        for (int left : hanging) add(row, left, left + 19);
    return fragment;
}

}

TEST(StraightStrokes, TailsOfLargeLettersDoNotBendThem) {
    StrokeProfile stroke(700, {400, 404});
    // A fifth of the 700 places, 500 to 639, reach to 480 as if tails hung there.
    for (int place = 500; place < 640; ++place) stroke[place].max = 480;
    EXPECT_EQ(Ln_StraightnessWalk(stroke, StrokeSide::Far, 7), 4);
}

TEST_F(RuleLists, PiecesOfOneStrokeBecomeOne) {
    Ln_AddRule(level(100, 500, 400, 502));
    Ln_AddRule(level(410, 503, 800, 505)); // goes on where the first ends
    // The first two leave columns 401 to 409 open and differ by one row there, 502 against 503;
    // this one covers the gap.
    Ln_AddRule(level(300, 504, 900, 505)); // runs along both
    EXPECT_EQ(Ln_CountHorizontalStrokes(), 1);
    const RuleSegment& rule = *Ln_HorizontalStrokes();
    EXPECT_EQ(std::min(rule.x1, rule.x2), 100);
    EXPECT_EQ(std::max(rule.x1, rule.x2), 900);
    Ln_AddRule(level(100, 600, 400, 600));
    EXPECT_EQ(Ln_CountHorizontalStrokes(), 2);
}

TEST_F(RuleLists, LettersAreFreedFromTheirUnderline) {
    ScanFragment* pieces = nullptr;
    ASSERT_TRUE(Ln_ScanRegionForRules(strokeThroughLetters({220, 260, 300}, {260, 500}), StrokeCourse::Level, pieces));
    EXPECT_EQ(Ln_CountHorizontalStrokes(), 1);
    EXPECT_NEAR(Ln_HorizontalStrokes()->y1, 401, 2);
    int count = 0;
    while (ScanFragment* piece = pieces) {
        pieces = piece->next;
        EXPECT_EQ(piece->box.right - piece->box.left + 1, 20);
        // Letters were made 30 rows high, so up to two rows may go with the stroke.
        EXPECT_GE(piece->box.bottom - piece->box.top + 1, 28);
        Frag_DestroyFragment(piece);
        ++count;
    }
    // Three letters stand and two hang. Those at column 260 lie above and below the stroke and
    // count as two pieces.
    EXPECT_EQ(count, 5);
    // With the pieces destroyed, every cell must be back in the pool, those of the stroke
    // included.
    EXPECT_EQ(spanPool().freeCells(), Ln_SpanCellCount());
}

TEST_F(RuleLists, AShortSolidBarIsAStroke) {
    // 120 * 12 is the whole area of the box: columns 200 to 319 by rows 400 to 411, both ends
    // included.
    ScanFragment* bar = newScanFragment({.left = 200, .top = 400, .right = 319, .bottom = 411}, 120 * 12, 0);
    for (int row = 400; row <= 411; ++row) {
        SpanCell* cell = spanPool().take();
        *cell = {nullptr, nullptr, row, 200, 319};
        appendCell(*bar, cell);
    }
    ScanFragment* pieces = nullptr;
    EXPECT_TRUE(Ln_ScanRegionForRules(bar, StrokeCourse::Level, pieces));
    EXPECT_FALSE(pieces);
}
