/*
 * Checks how the lines of a block are grouped into tables and paragraphs. The fixture recognises a
 * made-up page of six lines, and the tests lay tab sets over ranges of these lines. Tables are
 * described first, then merged or settled, and the result is read from their entries, from the
 * paragraphs or from the page text.
 */
#include "engine/Parameters.h"
#include "format/PageSteps.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "format/tables/BlockTabSets.h"
#include "format/tables/RelationTables.h"
#include "tools/PageSession.h"

#include <algorithm>

namespace {

class BlockRelations : public PageSession {
protected:
    BlockRelations() {
        for (Param param : {Param::WriteConfidence, Param::WriteCharBoxes, Param::WriteWordBoxes})
            Eng_SetParam(param, 0);
        const int zone = addZone(100, 100, 1900, 2900);
        MadeUpWords words;
        // The comma joins two calls into one loop body: each word gets a line of its own, 60 below
        // the last, from 260 down to 560.
        for (const char* word : {"one", "two", "three", "four", "five", "six"})
            words.startLine(zone, row_ += 60), words.addWord(word, 200);
        recognise(words);
        block = Out_PageModel().blocks.first;
        for (PageLine* line = block->lines.first; line; line = line->next) lines.push_back(line);
    }

    // Lines are counted from 0 and both ends belong to the table.
    TabSet setOf(int firstLine, int lastLine) const {
        return {.firstLine = lines[size_t(firstLine)], .lastLine = lines[size_t(lastLine)]};
    }

    TextBlockRecord* block;
    std::vector<PageLine*> lines;

private:
    int row_ = 200;
};

bool sameColumns(const std::vector<ColumnEdges>& a, const std::vector<ColumnEdges>& b) {
    return std::ranges::equal(a, b,
                              [](ColumnEdges x, ColumnEdges y) { return x.left == y.left && x.right == y.right; });
}

}

TEST_F(BlockRelations, EqualTablesBelongTogetherWhenTheyAreNear) {
    TabSet upper = setOf(0, 1), lower = setOf(2, 3);
    const std::vector<ColumnEdges> columns = {{0, 100}, {200, 300}};
    EXPECT_EQ(ScoreRelation({{}, {&upper}, columns}, {{}, {&lower}, columns}), 600);
    EXPECT_EQ(ScoreRelation({{}, {&upper}, columns}, {{}, {}, columns}), 400);
    EXPECT_EQ(ScoreRelation({{}, {&upper}, columns}, {{}, {}, {{400, 500}}}), 100);
}

TEST_F(BlockRelations, WideColumnsAreCutWhereTheOtherTableHasSeveral) {
    const std::vector<ColumnEdges> narrow = {{10, 40}, {60, 100}};
    // The wide column 10 to 100 covers both narrow ones and gives way to them, whichever side is
    // merged into the other. Columns that do not meet are all kept, sorted from left to right.
    ReltRecord a{{}, {}, {{10, 100}}}, b{{}, {}, narrow}, apart{{}, {}, {{0, 5}, {50, 55}}};
    Fa_MergeRelationInto(a, b);
    EXPECT_TRUE(sameColumns(a.columns, narrow));
    Fa_MergeRelationInto(b, {{}, {}, {{10, 100}}});
    EXPECT_TRUE(sameColumns(b.columns, narrow));
    Fa_MergeRelationInto(apart, b);
    EXPECT_TRUE(sameColumns(apart.columns, {{0, 5}, {10, 40}, {50, 55}, {60, 100}}));
}

// Their columns may be aligned in another way.
TEST_F(BlockRelations, RowsThatLackAColumnBelongToThoseBelow) {
    // The upper table has nothing between 95 and 410 and gains the column at 200 from the lower
    // one. Its own third column keeps its edge at 410, though the lower one starts at 400.
    TabSet upper = setOf(0, 1), lower = setOf(2, 4);
    upper.entries = {{.left = 0, .right = 95, .alignment = TabAlignment::Left},
                     {.left = 410, .right = 500, .alignment = TabAlignment::Left}};
    lower.entries = {{.left = 0, .right = 100, .alignment = TabAlignment::Right},
                     {.left = 200, .right = 300, .alignment = TabAlignment::Left},
                     {.left = 400, .right = 500, .alignment = TabAlignment::Right}};
    TabSetArray tables{{}, {&upper, &lower}};
    // The description is made while the upper table still has two columns. It shows three after
    // the tables are absorbed and settled.
    Fa_DescribeTabSets(tables);
    Fa_AbsorbTabSets(tables);
    settleTabDescriptions(tables);
    ASSERT_EQ(upper.entries.size(), 3u);
    EXPECT_EQ(upper.entries[1].left, 200);
    EXPECT_EQ(upper.entries[2].left, 410);
    EXPECT_EQ(upper.description->columnCount, 3);
}

TEST_F(BlockRelations, ATableOfUnalignedColumnsKeepsOne) {
    TabSet table = setOf(0, 2);
    table.entries = {{.left = 0, .right = 100, .alignment = TabAlignment::Decimal},
                     {.left = 200, .right = 300, .alignment = TabAlignment::Decimal}};
    TabSetArray tables{{}, {&table}};
    Fa_DescribeTabSets(tables);
    settleTabDescriptions(tables);
    EXPECT_EQ(table.entries.size(), 1u);
}

TEST_F(BlockRelations, LinesOfATableAreNoParagraphAndLostOnesAre) {
    const auto paragraph = [this](size_t first, size_t last) {
        // The paragraph hangs on its first line, and the reference says where it ends.
        Fa_GetBlockEntry(*lines[first], ParagraphType::LeftAligned)->references->line = lines[last];
    };
    paragraph(0, 3); // runs into the table
    paragraph(4, 4); // inside it
    lines[5]->formatFlags |= FormatFlag::NotText;
    block->tabSets = Fa_NewTabSetArray();
    TabSet table = setOf(2, 4);
    table.entries = {{.left = 0, .right = 1000, .alignment = TabAlignment::Left}};
    block->tabSets->sets = {&table};
    Fa_DescribeTabSets(*block->tabSets);
    FinishBlockRelations(*block);
    EXPECT_EQ(block->paragraphs->references->line, lines[1]);
    EXPECT_EQ(block->paragraphs->next, nullptr);
    const std::string pageText = text(4);
    size_t end = 0;
    for (const char* word : {"one", "two", "three", "four", "five", "six"}) {
        // Searching on from the last find proves the order of the words. The comparison of find
        // and rfind proves that none is written twice, and the last word shows that the line
        // marked NotText is not lost.
        end = pageText.find(word, end);
        EXPECT_NE(end, std::string::npos) << word;
        EXPECT_EQ(pageText.find(word), pageText.rfind(word)) << word;
    }
}
