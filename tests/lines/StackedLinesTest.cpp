/*
 * Checks which pieces of a line belong to an upper or a lower row beside text that runs across
 * both. The tests set the page limits, lay out boxes in the order of their left edges and read
 * back one RowOfStack per piece, or an empty result where nothing is stacked.
 */
#include "lines/cutting/StackedLines.h"

#include "fragments/PageLimitSetup.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

constexpr int pitch = 24;

void addLetters(std::vector<Box>& pieces, int count, int left, int top, int height) {
    for (int i = 0; i < count; ++i, left += pitch)
        pieces.push_back({.left = left, .top = top, .right = left + pitch - 5, .bottom = top + height - 1});
}

}

TEST(StackedLines, ArePartedFromWhatStandsBesideThem) {
    Ln_GroupingPageLimits(300, 300);
    constexpr int letters = 8;
    std::vector<Box> pieces;
    addLetters(pieces, letters, 100, 100, 30);
    addLetters(pieces, letters, 110, 150, 30);
    // Mixes the two rows into one sequence from left to right. The letters from column 400 on lie
    // right of them all, so they can be added afterwards.
    std::ranges::stable_sort(pieces, {}, &Box::left);
    addLetters(pieces, letters, 400, 125, 30);
    const std::vector<RowOfStack> rows = Ln_FindStackedLines(pieces);
    ASSERT_EQ(rows.size(), pieces.size());
    for (size_t i = 0; i < pieces.size(); ++i) {
        const int top = pieces[i].top;
        EXPECT_EQ(rows[i], top == 100 ? RowOfStack::Upper : top == 150 ? RowOfStack::Lower : RowOfStack::Across) << i;
    }
}

TEST(StackedLines, BrokenLettersAndAccentsAreNone) {
    Ln_GroupingPageLimits(300, 300);
    // Only 3 or 5 white rows part the halves: an upper part 18 high ends at row 117 and the lower
    // one begins at 121.
    const struct { int height, gap; } upperParts[] = {{18, 3}, {12, 5}};
    for (const auto& [height, gap] : upperParts) {
        std::vector<Box> pieces;
        addLetters(pieces, 12, 100, 100, height);
        addLetters(pieces, 12, 100, 100 + height + gap, 18);
        std::ranges::stable_sort(pieces, {}, &Box::left);
        EXPECT_TRUE(Ln_FindStackedLines(pieces).empty()) << height;
    }
}

TEST(StackedLines, CellsHalfALineOutOfStepArePartedToo) {
    Ln_GroupingPageLimits(300, 300);
    constexpr int letters = 8, height = 20;
    const auto rowsBesideText = [](int left, std::vector<int> tops) {
        std::vector<Box> pieces;
        for (const int top : tops) addLetters(pieces, 1, left, top, height);
        addLetters(pieces, letters, 370, 100, height);
        std::vector<RowOfStack> rows = Ln_FindStackedLines(pieces);
        // Keeps the answers for the cells alone. The smaller size is taken because resize would
        // otherwise pad an empty result.
        rows.resize(std::min(rows.size(), tops.size()));
        return rows;
    };
    using Rows = std::vector<RowOfStack>;
    EXPECT_EQ(rowsBesideText(100, {120}), Rows{RowOfStack::Across});
    EXPECT_EQ(rowsBesideText(100, {80, 120}), (Rows{RowOfStack::Upper, RowOfStack::Lower}));
    EXPECT_EQ(rowsBesideText(100, {92}), Rows{}) << "a raised mark";
    // This cell ends at column 349 and leaves 20 columns before the text, against 250 for a cell
    // at 100.
    EXPECT_EQ(rowsBesideText(330, {120}), Rows{}) << "close by, so no cell";
}
