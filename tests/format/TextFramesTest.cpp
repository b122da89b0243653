/*
 * Checks how recognised lines are placed within their text block: from which edge they are
 * measured, what a picture or box nearby changes, and how blocks are joined. Words are laid out in
 * pixels, while the page model holds scaled values, so expected positions go through tenths. Zones
 * must exist before lines are added to them, and the model is read only after recognise. The tests
 * look at the first block, which belongs to the zone added first, even where another one stands
 * higher.
 */
#include "control/EngineApi.h"
#include "engine/LayoutRecord.h"
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "format/FormatRecords.h"
#include "format/LineWalkers.h"
#include "output/records/PageRecords.h"
#include "pagetext/PageTextModel.h"
#include "text/ActiveChars.h"
#include "text/CharTable.h"
#include "tools/PageSession.h"

namespace {

// Scales by 254/300. Adding 150, half the divisor, rounds to the nearest: 100 gives 84.67 and so
// 85.
constexpr int tenths(int pixels) { return (pixels * 254 + 150) / 300; }

class TextFrames : public PageSession {
protected:
    void addLines(int zone, int firstRow, const std::vector<int>& lefts, int right) {
        for (size_t i = 0; i < lefts.size(); i++) {
            words.startLine(zone, firstRow + 60 * int(i));
            // A word is added only if its 98 pixels fit before right, so lines may end earlier.
            // From 150 with a limit of 900, the last word starts at 750.
            for (int left = lefts[i]; left + 98 <= right; left += 120) words.addWord("words", left);
        }
    }

    static std::vector<int> leftsOf(const TextBlockRecord& block) {
        std::vector<int> lefts;
        for (const PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) lefts.push_back(line->left);
        return lefts;
    }

    MadeUpWords words;
};

}

TEST_F(TextFrames, LinesCountFromTheLeftmostOne) {
    addLines(addZone(150, 100, 1900, 900), 200, {450, 300, 600}, 1800);
    recognise(words);
    const TextBlockRecord& block = *Out_PageModel().blocks.first;
    const std::vector<int> lefts{tenths(150), 0, tenths(300)};
    EXPECT_EQ(leftsOf(block), lefts);
    EXPECT_EQ(block.originX, tenths(300));
    // Preparing the text must not shift the lines a second time.
    EXPECT_EQ(D_PreparePageText(), 0);
    EXPECT_EQ(leftsOf(block), lefts);
}

// A picture that the lines run round moves them, but it indents no paragraph.
TEST_F(TextFrames, LinesBesideAPictureStandAtTheEdge) {
    const int zone = addZone(150, 100, 1900, 2000), inset = addZone(150, 330, 740, 560);
    addLines(zone, 200, {150, 150, 150, 750, 900, 750, 150, 300}, 1800);
    addLines(inset, 370, {150, 150, 150, 150}, 730);
    recognise(words);
    const TextBlockRecord& block = *Out_PageModel().blocks.first;
    // Beside the picture, 750 counts as the edge: the line at 900 is indented by 150, the others
    // by nothing. textLeft still holds the full distance, 750 - 150 = 600.
    EXPECT_EQ(leftsOf(block), (std::vector<int>{0, 0, 0, 0, tenths(150), 0, 0, tenths(150)}));
    EXPECT_EQ(block.lines.first->next->next->next->textLeft, tenths(600));
}

// As the sum of a bill stands below its items
TEST_F(TextFrames, LinesBelowABoxKeepTheirPlace) {
    const int zone = addZone(150, 400, 1900, 1000), items = addZone(150, 100, 740, 390);
    addLines(items, 200, {150, 150, 150}, 730);
    addLines(zone, 420, {1500, 150, 150}, 1800);
    recognise(words);
    EXPECT_EQ(leftsOf(*Out_PageModel().blocks.first), (std::vector<int>{tenths(1350), 0, 0}));
}

// They are short, and the next word would have room on the whole width.
TEST_F(TextFrames, LinesBesideAPictureAtTheRightEndNoParagraph) {
    activeChars['w'].flags = Char::Small;
    const int zone = addZone(150, 100, 1900, 2000), inset = addZone(1100, 330, 1900, 1035);
    addLines(zone, 200, {150, 150, 150}, 1850);
    int row = 320;
    for (const int right : {1000, 1000, 900, 1000, 1000, 900, 1000, 1000, 900, 1000, 1000})
        addLines(zone, row += 60, {150}, right);
    addLines(zone, row + 60, {150, 150}, 1850);
    addLines(inset, 370, std::vector<int>(12, 1100), 1890);
    recognise(words);
    const BlockEntry* paragraphs = Out_PageModel().blocks.first->paragraphs;
    // Reset before the ASSERT, which leaves the test when it fails and would skip the cleanup.
    activeChars['w'] = {};
    ASSERT_TRUE(paragraphs);
    EXPECT_FALSE(paragraphs->next);
}

TEST_F(TextFrames, BlocksOfAColumnBecomeOneWhenWished) {
    const int upper = addZone(150, 100, 950, 500), lower = addZone(150, 600, 950, 900),
              beside = addZone(1050, 100, 1900, 900);
    for (const int zone : {upper, lower, beside}) {
        Obj_At(zone)->layout = std::make_shared<LayoutRecord>();
        // The comparison gives column 1 to the zone beside and 0 to the other two.
        Obj_At(zone)->layout->values.columnIndex = zone == beside;
    }
    LayoutValues& head = Obj_At(upper)->layout->values;
    head.flags = LayoutFlag::OrderStart;
    head.pointCount = 2;
    head.points = {{tenths(100), tenths(1000)}, {tenths(1010), tenths(1950)}};
    addLines(upper, 200, {150, 150}, 900);
    addLines(lower, 700, {150, 150}, 900);
    addLines(beside, 200, {1050, 1050}, 1900);
    Eng_SetParam(Param::JoinBlocks, 1);
    recognise(words);
    const TextBlockRecord& joined = *Out_PageModel().blocks.first;
    // Index 3 means four lines, two from each zone of the left column.
    EXPECT_EQ(joined.lines.last->index, 3);
    EXPECT_EQ(joined.next->objectId, beside);
    EXPECT_EQ(joined.layout.points[0].first, tenths(150));
}
