/*
 * Lays out blocks of made-up words as zones and counts the blocks that remain after joining. The
 * tests first call add for each block, which makes a zone and notes its words. Then
 * blocksAfterJoining emits the records and runs the joining step alone, while blocksAfterAnalysis
 * runs the whole layout analysis. Both work on the one page model of the process, so a test that
 * goes through several cases has to clear it in between.
 */
#include "layout/zones/ZoneJoining.h"

#include "control/EngineApi.h"
#include "layout/LayoutPasses.h"
#include "layout/page/PageModelAccess.h"
#include "output/records/PageRecords.h"
#include "output/records/WordSupply.h"
#include "pagetext/PageTextModel.h"
#include "tools/PageSession.h"

#include <sstream>

namespace {

struct Block {
    int left, top;
    std::vector<std::string> lines;
};

// Lines are 50 pixels apart, letters 20.
class ZoneJoining : public PageSession {
protected:
    // The zone fits the text exactly: "tea" and "coffee" at 100, 200 give a zone up to 100 + 6 *
    // 20 = 220 and down to 200 + 2 * 50 = 300.
    void add(const Block& block) {
        size_t longest = 0;
        for (const std::string& line : block.lines) longest = std::max(longest, line.size());
        const int zone =
            addZone(block.left, block.top, block.left + int(longest) * 20, block.top + 50 * int(block.lines.size()));
        for (size_t i = 0; i < block.lines.size(); ++i) {
            words_.startLine(zone, block.top + 50 * int(i) + 40);
            for (size_t start = 0; start < block.lines[i].size();) {
                // Past the last blank, find gives npos, which the minimum turns into the end of
                // the line.
                const size_t end = std::min(block.lines[i].find(' ', start), block.lines[i].size());
                // Blanks in a row give empty pieces, which are skipped but still counted. In "tea
                // 1.20" the sum starts at letter 9, so 180 pixels from the left of the block.
                if (end > start)
                    words_.addWord(block.lines[i].substr(start, end - start), block.left + int(start) * 20);
                start = end + 1;
            }
        }
    }
    // The page is opened again to be counted, after the analysis has worked on the model.
    size_t blocksAfterAnalysis() {
        emitPageRecords(words_);
        La_RunLayoutAnalysis(*pageModelAccess(Out_PageModel()), {}, &Out_PageModel());
        return pageModelAccess(Out_PageModel())->Blocks().size();
    }
    size_t blocksAfterJoining() {
        emitPageRecords(words_);
        const std::unique_ptr<PageAccessTable> page = pageModelAccess(Out_PageModel());
        Zone_BuildJoinTable(*page, Out_PageModel());
        return page->Blocks().size();
    }

    MadeUpWords words_;
};

} // namespace

TEST_F(ZoneJoining, TheColumnsOfAListBecomeOneBlock) {
    add({100, 200, {"tea", "coffee", "milk", "water"}});
    add({500, 200, {"1.20", "2.50", "0.90", "0.10"}});
    add({900, 200, {"cup", "pot", "glass", "jug"}});
    EXPECT_EQ(blocksAfterJoining(), 1u);
}

TEST_F(ZoneJoining, AListGoesOnBelowInTheSameColumns) {
    // Four lines from 200 end at 400, so the second group begins one line's height further down.
    for (const int top : {200, 450}) {
        add({100, top, {"tea", "coffee", "milk", "water"}});
        add({500, top, {"1.20", "2.50", "0.90", "0.10"}});
    }
    EXPECT_EQ(blocksAfterJoining(), 1u);
}

TEST_F(ZoneJoining, PiecesOfTablesJoin) {
    const std::vector<std::string> names{"tea", "coffee", "milk", "water"}, sums{"1.20", "2.50", "0.90", "0.10"};
    // The units start at letter 15, which is 300 pixels in. In a block at 100 they stand at 400,
    // just where the cases have them as a block of their own.
    const std::vector<std::string> namesAndUnits{"tea            cup", "coffee         pot", "milk           jug",
                                                 "water          jug"};
    const struct {
        const char* name;
        std::vector<Block> blocks;
        size_t left;
    } cases[] = {{"a label and a sum", {{100, 200, {"tea"}}, {500, 200, {"1.20"}}}, 1},
                 {"two lines of text", {{100, 200, {"a cup of tea"}}, {500, 200, {"for one or two"}}}, 2},
                 {"one within the other", {{100, 200, {"tea      1.20", "milk     0.90"}}, {220, 210, {"a"}}}, 2},
                 {"a column more below",
                  {{100, 200, names}, {700, 200, sums}, {100, 450, names}, {400, 450, names}, {700, 450, sums}},
                  1},
                 {"a column that falls into two below",
                  {{100, 200, namesAndUnits}, {700, 200, sums}, {100, 450, names}, {400, 450, names}, {700, 450, sums}},
                  1},
                 {"two columns that are one below",
                  {{100, 200, names}, {400, 200, names}, {700, 200, sums}, {100, 450, namesAndUnits}, {700, 450, sums}},
                  1}};
    for (const auto& [name, blocks, left] : cases) {
        for (const Block& block : blocks) add(block);
        EXPECT_EQ(blocksAfterJoining(), left) << name;
        // All cases share one fixture. Without this the blocks of one case would be counted in the
        // next.
        D_DeleteRegions(allRegions);
        Out_ResetPageModel();
        Out_ResetPageEmitter();
        words_ = {};
    }
}

TEST_F(ZoneJoining, RunningTextStaysApart) {
    const std::vector<std::string> paragraph{"it was so late on a day",  "in May that no one of us",
                                             "had a wish to go on, yet", "we did, as the rain was",
                                             "at our heels and we knew", "of an inn."};
    // The longest line has 24 letters, so the left text ends at 580, well before the right one.
    // The third begins 20 pixels below the six lines of the first, and must stay apart from it
    // too.
    add({100, 200, paragraph});
    add({700, 200, paragraph});
    add({100, 520, paragraph});
    EXPECT_EQ(blocksAfterJoining(), 3u);
}

TEST_F(ZoneJoining, ListsJoinBeforeAPageIsAnalysed) {
    // Thirty lines in each column are enough for the whole analysis to join them; the four lines
    // of the next test are not.
    add({100, 100, std::vector<std::string>(30, "tea")});
    add({500, 100, std::vector<std::string>(30, "1.20")});
    add({900, 100, std::vector<std::string>(30, "cup")});
    EXPECT_EQ(blocksAfterAnalysis(), 1u);
}

TEST_F(ZoneJoining, AShortListStaysAsItWasFound) {
    add({100, 200, {"tea", "coffee", "milk", "water"}});
    add({500, 200, {"1.20", "2.50", "0.90", "0.10"}});
    EXPECT_EQ(blocksAfterAnalysis(), 2u);
}
