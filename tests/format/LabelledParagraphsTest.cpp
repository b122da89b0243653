/*
 * Checks when text at the left of a paragraph is taken as its label and when the same shape is a
 * table instead. Blocks are drawn as lines of text, and labelsOf lists where paragraphs start and
 * at which column the text behind the label begins; tables are seen by the block's tab sets.
 */
#include "LinesOfText.h"
#include "format/FormatRecords.h"
#include "format/LineWalkers.h"

namespace {

// For each paragraph its first line, and where the text behind its label begins
using Labels = std::vector<std::pair<int, int>>;
// Stands for a paragraph without a label; it is no column of text, since the left edge is column
// 0.
constexpr int none = -1;

class LabelledParagraphs : public LinesOfText {
protected:
    static Labels labelsOf(const TextBlockRecord& block) {
        Labels labels;
        for (const BlockEntry* entry = block.paragraphs; entry; entry = entry->next) {
            // The gap between label and text hangs on the first line of the paragraph and is null
            // where no label was found.
            const WhiteMarkup* gap = entry->line->referenceGap;
            labels.emplace_back(entry->line->index, gap ? columnAt(block, gap->gapRight) : none);
        }
        return labels;
    }
};

}

TEST_F(LabelledParagraphs, ShortOnesJoinTheList) {
    const TextBlockRecord& block = blockOf({
        "who came:  the teacher and the student of that town and",
        "           all others from the village near the river",
        "           who had heard of it",
        "",
        "who left:  nobody in the house",
        "",
        "who knew:  the teacher had known of it for a year and a",
        "           day but had not said a word to anyone there",
    });
    EXPECT_EQ(labelsOf(block), (Labels{{0, 11}, {3, 11}, {4, 11}}));
}

// The line with 10 stands alone between two longer items. It must become an item with text at 8
// like them, and no tab set may arise from it.
TEST_F(LabelledParagraphs, ALoneItemBetweenOthersIsNoTable) {
    const TextBlockRecord& block = blockOf({
        "8       the teacher and the student of that town and of",
        "        all others from the village near the river",
        "        who had heard of it",
        "",
        "10      was in the house",
        "",
        "11      the teacher had known of it for a year and a day",
        "        but had not said a word to anyone there",
    });
    EXPECT_FALSE(block.tabSets);
    EXPECT_EQ(labelsOf(block), (Labels{{0, 8}, {3, 8}, {4, 8}}));
}

// Names and prices form the one tab set wanted; the list above must not add a second one.
TEST_F(LabelledParagraphs, PricesBelowAListAreATable) {
    const TextBlockRecord& block = blockOf({
        "Bread     is what the teacher and the student had and",
        "          what all others in the village wanted",
        "Coal      had come by the river for a year and a day",
        "          but nobody had said a word to anyone there",
        "",
        "Bread     12.50",
        "Coal       8.25",
        "Meat      14.75",
        "Milk       3.10",
    });
    ASSERT_TRUE(block.tabSets);
    EXPECT_EQ(block.tabSets->sets.size(), 1u);
}

// Unlike the items of a list, no field runs on to a second line at the inner edge.
TEST_F(LabelledParagraphs, FieldsOfAFormAreATable) {
    const TextBlockRecord& block = blockOf({
        "Date:       the day after the last one of the winter",
        "From:       a teacher who had been there for a year",
        "Subject:    what the village wanted from the student",
    });
    ASSERT_TRUE(block.tabSets);
    EXPECT_EQ(block.tabSets->sets.size(), 1u);
}

// The page has more paragraphs whose lines all begin at one edge.
TEST_F(LabelledParagraphs, ANoteInACellIsLikeTheTextAroundIt) {
    const std::vector<std::string> text = {"Some towns had no teacher there in the whole year, and",
                                           "one had two of them."};
    // Lays out ordinary text three times before the cell, so that its plain left edge is already
    // familiar. The two blanks behind "Note:" then make no label, and both lines are one
    // paragraph.
    for (int i = 0; i < 3; i++) blockOf(text);
    const TextBlockRecord& cell =
        blockOf({"Note:  na means not available, or the teacher was not", "in the house."}, BlockIs::Cell);
    EXPECT_EQ(labelsOf(cell), (Labels{{0, none}}));
}
