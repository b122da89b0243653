/*
 * Hands made-up line boxes to isRunningText and areWords, which have nothing but the sizes and
 * places of lines to tell prose, words and numbers apart.
 */
#include "pipeline/text/PrintLines.h"

#include <gtest/gtest.h>

namespace {

// Lines are 10 rows high at a pitch of 15 and edges are inclusive: the third one has top 30 and
// bottom 39, and width 115 gives right 114.
std::vector<PrintLine> linesOf(std::initializer_list<int> widths) {
    constexpr int height = 10, pitch = 15;
    std::vector<PrintLine> lines;
    for (const int width : widths) {
        const int top = pitch * int(lines.size());
        lines.push_back({.left = 0, .top = top, .right = width - 1, .bottom = top + height - 1});
    }
    return lines;
}

} // namespace

// In the narrow columns of a newspaper lines are justified; the entries of a table end anywhere.
TEST(PrintLines, JustifiedLinesAreText) {
    EXPECT_TRUE(isRunningText(linesOf({115, 116, 115, 115, 116, 115, 60})));
    EXPECT_TRUE(isRunningText(linesOf({200, 200, 70, 115, 115, 115, 116, 115, 115, 60}))); // around a picture
    EXPECT_FALSE(isRunningText(linesOf({115, 95, 100, 116, 97, 102, 60})));
}

TEST(PrintLines, NumbersBelowAHeadAreNoWords) {
    EXPECT_FALSE(areWords(linesOf({20, 45, 45, 45, 45, 45})));
    EXPECT_FALSE(areWords(linesOf({90, 45, 45, 45, 45, 45})));
    EXPECT_TRUE(areWords(linesOf({45, 30, 58, 40, 45, 62})));
}

TEST(PrintLines, JustifiedLinesAreNoTelephoneNumbers) {
    std::vector<PrintLine> lines = linesOf({110, 110, 110, 110, 110, 110});
    EXPECT_FALSE(areWords(lines));
    // Four of the six get three rows deeper, as descenders would make them; the equal widths stay.
    for (const size_t withTail : {0, 2, 3, 5}) lines[withTail].bottom += 3;
    EXPECT_TRUE(areWords(lines));
}
