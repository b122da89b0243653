#include "control/EngineApi.h"
#include "format/LineWalkers.h"
#include "output/PageRecords.h"
#include "pagetext/PageTextModel.h"
#include "tools/PageSession.h"

namespace {

constexpr int tenths(int pixels) { return (pixels * 254 + 150) / 300; }

class TextFrames : public PageSession {
protected:
    void addLines(int zone, int firstRow, const std::vector<int>& lefts, int right) {
        for (size_t i = 0; i < lefts.size(); i++) {
            words.startLine(zone, firstRow + 60 * int(i));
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
    EXPECT_EQ(leftsOf(block), (std::vector<int>{0, 0, 0, 0, tenths(150), 0, 0, tenths(150)}));
    EXPECT_EQ(block.lines.first->next->next->next->textLeft, tenths(600));
}
