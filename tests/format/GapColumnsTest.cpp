/*
 * Checks how the gaps between words are marked and how gaps that lie under one another become
 * columns of white. The texts are drawn as lines of characters by LinesOfText, and the results are
 * turned back into character columns, so that the expected numbers can be counted off in the
 * strings. Marks come first and regions are found from them, which is why a test that alters a
 * ruling or a font afterwards has the gaps marked again.
 */
#include "LinesOfText.h"
#include "format/LineWalkers.h"
#include "format/tables/GapMarks.h"
#include "format/tables/TabSetColumns.h"
#include "pagetext/FontTable.h"

namespace {

class WhiteColumns : public LinesOfText {
protected:
    std::vector<uint32_t> marksOf(const std::string& text) {
        TextBlockRecord& block = blockOf({text});
        Fa_MarkGaps(block);
        std::vector<uint32_t> marks;
        for (const WhiteMarkup* gap = block.lines.first->markup.first; gap; gap = gap->next)
            marks.push_back(gap->gapFlags);
        return marks;
    }

    // "2-7: 10..16 20..22": the lines of each region, and its columns of white between columns of text
    static std::vector<std::string> regionsOf(TextBlockRecord& block) {
        Fa_MarkGapsAndColumns(block);
        std::vector<std::string> regions;
        GapRegion region{.firstLine = Fa_FirstLine(&block)};
        // One region serves the whole walk: its firstLine says where to search and is then
        // overwritten with the line where white was found.
        while (region.firstLine && Fa_FindGapRegion(*region.firstLine, region, LineSpacing::Even)) {
            std::string text =
                std::to_string(region.firstLine->index) + "-" + std::to_string(region.lastLine->index) + ":";
            for (const GapColumn& column : region.closedColumns)
                text += " " + std::to_string(columnAt(block, column.left)) + ".." +
                        std::to_string(columnAt(block, column.right));
            regions.push_back(text);
            // Goes on behind the region just found; otherwise the next search would begin at the
            // same lines again. No line left ends the loop.
            region.firstLine = Fa_NextLine(region.lastLine);
        }
        return regions;
    }
};

}

// One set of flags is expected for each gap, from left to right. Single blanks in a list such as
// 1, 2, 3 stay without flags although digits stand beside them, while the dollar sign counts as a
// number, so both its neighbours in "for $ 5 each" are marked.
TEST_F(WhiteColumns, GapsSayWhatStandsBesideThem) {
    using namespace GapFlag;
    const std::pair<const char*, std::vector<uint32_t>> lines[] = {
        {"Umbrella       yard     12  7.50",
         {Wide | Tab, Wide | NumberAfter, Wide | NumberBefore | NumberAfter | TokenAfter}},
        {"1.  Wash", {AfterLabel | NumberBefore | TokenBefore | Wide}},
        {"in 1, 2, 3 rows", {0, 0, 0, 0}},
        {"hello school", {0}},
        {"for $ 5 each", {NumberAfter, NumberBefore | NumberAfter, NumberBefore}},
    };
    for (const auto& [text, marks] : lines) EXPECT_EQ(marksOf(text), marks) << text;
}

TEST_F(WhiteColumns, RulingsPartWords) {
    TextBlockRecord& block = blockOf({"one two three"});
    const WhiteMarkup& second = *block.lines.first->markup.last;
    // Gaps are measured from the block's origin and rulings from the page's, so the origin is
    // added to reach the middle of the second gap. blockOf has already analysed the block, so only
    // the call below takes the ruling into account.
    Out_PageModel().rulings.push_back({.x = block.originX + (second.gapLeft + second.gapRight) / 2,
                                       .y = block.originY + block.lines.first->baseline,
                                       .length = 200});
    Fa_MarkGaps(block);
    EXPECT_EQ(block.lines.first->markup.first->gapFlags, 0u);
    // A single blank becomes Wide as well once a ruling stands in it.
    EXPECT_EQ(second.gapFlags, uint32_t(GapFlag::Ruled | GapFlag::Wide));
}

// The column is the blank at 5 in the first line. The wide gap of the second line, the short "hi"
// and the word that runs across it are not counted, so the count is 1 up to the fourth line and 2
// when "hello there" joins.
TEST_F(WhiteColumns, OnlyMereBlanksSpeakAgainstThem) {
    TextBlockRecord& block = blockOf({"hello school", "hello      school", "hi", "helloschool too", "hello there"});
    Fa_MarkGaps(block);
    PageLine& first = *Fa_FirstLine(&block);
    const GapColumn column{.spanLeft = first.markup.first->gapLeft, .spanRight = first.markup.first->gapRight};
    EXPECT_EQ(Fa_CountUnflaggedGapLines(first, column, first.index + 3), 1);
    EXPECT_EQ(Fa_CountUnflaggedGapLines(first, column, first.index + 4), 2);
}

TEST_F(WhiteColumns, RunThroughTables) {
    const std::vector<std::string> none;
    EXPECT_EQ(regionsOf(blockOf({"Text of many words that has", "no columns whatever, only", "words."})), none);
    EXPECT_EQ(regionsOf(blockOf({
                  "Here are the things and what they cost, for all who care.",
                  "Thing        Place      Price",
                  "Umbrella     yard        7.50",
                  "Long handle  cellar     12.25",
                  "             kitchen     0.99",
                  "Salt         kitchen",
                  "And here the text of many words goes on, without a table.",
              })),
              std::vector<std::string>{"1-5: 11..13 20..24"});
}

// Single blanks that happen to stand under one another after the line numbers make no column; just
// the five blanks before GOTO do, from 2 to 7.
TEST_F(WhiteColumns, RunThroughNoBlanksOfTypedPrint) {
    isTyped = true;
    EXPECT_EQ(regionsOf(blockOf({"10 LET A = 5", "20     GOTO 40", "30 FOR I = 1", "40 FOR K = 2", "50 IF X > 3"})),
              std::vector<std::string>{"1-1: 2..7"});
}

TEST_F(WhiteColumns, RunBetweenTypedNumbersOneBlankApart) {
    isTyped = true;
    EXPECT_EQ(regionsOf(blockOf({"1,040 1,120", "1,310 1,275", "2,180 2,410", "3,055 3,190"})),
              std::vector<std::string>{"0-3: 5..6"});
}

// Empty lines get no index, so the second group is 2-4. Its gaps would cut the wide column of the
// first group, and each group keeps its own columns.
TEST_F(WhiteColumns, EndWhereLinesOfOtherDistanceHaveTheirOwn) {
    EXPECT_EQ(regionsOf(blockOf(
                  {"ab      cdefgh", "ab      cdefgh", "", "", "ab  cd  ef  gh", "ab  cd  ef  gh", "ab  cd  ef  gh"})),
              (std::vector<std::string>{"0-1: 2..8", "2-4: 2..4 6..8 10..12"}));
}

TEST_F(WhiteColumns, EndBelowTitles) {
    TextBlockRecord& block = blockOf(
        {"              Invoice", "", "Invoice No.   6576", "Date          March", "Customer      Ruth Underhill"});
    const int large = 2;
    // A copy of font 1 in which only the size differs, so the size alone sets the title apart. The
    // title begins at 14, right above the second column, and would fit the region otherwise.
    Out_FontTable()[large] = Out_FontTable()[1];
    Out_FontTable()[large].pointSize = 20;
    Fa_FirstLine(&block)->formatFont = large;
    EXPECT_EQ(regionsOf(block), std::vector<std::string>{"1-3: 11..14"});
}
