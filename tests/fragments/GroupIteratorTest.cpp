/*
 * Runs the iterator that turns the regions of a page into lines, and checks the steps it reports
 * and the ink it delivers. The regions come from a given list of zone handles; delivered lines
 * wait in a list of raw lines, which inkOfWaitingLines empties and adds up. The pools and the span
 * block have to be set up before a RecognitionRun starts.
 */
#include "lines/flow/GroupIterator.h"
#include "fragments/PageForTest.h"
#include "fragments/PageLimitSetup.h"
#include "fragments/RunScanner.h"
#include "fragments/SpanStore.h"
#include "lines/flow/Lines.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/flow/WordFeed.h"
#include "text/Words.h"

#include <gtest/gtest.h>

namespace {

// Gives the handles in order and then 0, however often it is asked.
struct GivenRegions final : ObjectSource {
    std::vector<int> handles;
    size_t position = 0;
    explicit GivenRegions(std::vector<int> all) : handles(std::move(all)) {}
    int next() override { return position < handles.size() ? handles[position++] : 0; }
};

// Three words of five letters in each line.
void addLines(PageForTest& page, int top, int count) {
    for (int line = 0; line < count; ++line)
        for (int letter = 0; letter < 15; ++letter) {
            // Letters are 30 apart with 40 more after five: letter 4 starts at 220, letter 5 at
            // 290.
            const int left = 100 + letter * 30 + letter / 5 * 40;
            page.fill({.left = left, .top = top + line * 60, .right = left + 19, .bottom = top + line * 60 + 29});
        }
}

// Takes the lines off the list and frees them, so a second call would find none.
int inkOfWaitingLines() {
    int ink = 0;
    while (TextLine* line = Ln_FirstRawLine()) {
        for (WordChunk* word = line->firstWord; word; word = word->next)
            for (const ScanFragment* letter = word->fragments; letter; letter = letter->next) ink += letter->ink;
        Ln_UnlinkRawLine(line);
        Ln_FreeLineWithWords(line);
    }
    return ink;
}

class GroupIteration : public testing::Test {
protected:
    void SetUp() override {
        Frag_CreatePools();
        Ln_RegisterPools();
        Wc_RegisterPool();
        Ln_GroupingPageLimits(300, 300);
    }
    void TearDown() override { Ln_ResetSpanPool(); }

    // Built before SetUp runs, so the engine's memory exists when the pools are created.
    PageForTest page{1000, 1000, 300};
};

TEST_F(GroupIteration, DeliversRegionAfterRegion) {
    Ln_AllocSpanBlock(10000, 100);
    addLines(page, 100, 2);
    addLines(page, 600, 2);
    GivenRegions regions({page.addZone({.left = 50, .top = 50, .right = 900, .bottom = 300}),
                          page.addZone({.left = 50, .top = 350, .right = 900, .bottom = 500}),
                          page.addZone({.left = 50, .top = 550, .right = 900, .bottom = 900})});
    RecognitionRun run(regions);
    using enum Supply;
    std::vector<Supply> steps;
    do steps.push_back(Grp_IterNext(run.candidates));
    while (steps.back() != PageEnd);
    // The second region is blank and gives its end without a line.
    EXPECT_EQ(steps,
              (std::vector{Delivered, Delivered, RegionEnd, RegionEnd, Delivered, Delivered, RegionEnd, PageEnd}));
    EXPECT_EQ(inkOfWaitingLines(), 4 * 15 * 20 * 30);
    // Holds only because the lines were freed above and gave back their cells.
    EXPECT_EQ(spanPool().freeCells(), Ln_SpanCellCount());
}

TEST_F(GroupIteration, DeliversLinesThatNeedMoreCellsThanUsual) {
    // One line has 15 letters of 30 rows, 450 runs, against the 100 asked for here.
    Ln_AllocSpanBlock(100, 10);
    addLines(page, 100, 1);
    GivenRegions regions({page.addZone()});
    RecognitionRun run(regions);
    EXPECT_EQ(Grp_IterNext(run.candidates), Supply::Delivered);
    EXPECT_EQ(inkOfWaitingLines(), 15 * 20 * 30);
}

}
