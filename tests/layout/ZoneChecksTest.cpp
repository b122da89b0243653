/*
 * Asks adviceForZones about small pages drawn with letters, where equal letters form a block. The
 * first test goes through layouts that may be merged, joined by bands or left alone. The other two
 * ask twice about one page, before and after a small change, so the different answer can only come
 * from that change.
 */
#include "layout/ZoneChecks.h"

#include "layout/BoxPage.h"

#include <gtest/gtest.h>

TEST(ZoneChecks, OnlyPagesWithoutColumnsAreMerged) {
    const std::vector<std::string> oneColumn{"AAAAAAAAAAAAAAAAAAAAAAAAAA", "AAAAAAAAAAAAAAAAAAAAAAAAAA",
                                             "                          ", "BBBBBBBBBBBBBBBBBBBBBBBBBB",
                                             "BBBBBBBBBBBBBBBBBBBBBBBBBB", "                          ",
                                             "CCCCCCCCCCCCC             "};
    // Each copy adds one thing to the single column: a second column beside all rows, even the
    // blank ones, a number beside the first row, or a picture beside the last.
    std::vector<std::string> twoColumns = oneColumn, list = oneColumn, picture = oneColumn;
    for (std::string& row : twoColumns) row += "   XXXXXXXXXXXXXXXXXX";
    list.front() += "   22222";
    picture.back() += "   #####";
    const std::vector<std::string> labels{"1111  AAAAAAAAAAAAAAAAAAAA", "      AAAAAAAAAAAAAAAAAAAA",
                                          "2222  AAAAAAAAAAAAAAAAAAAA", "3333  AAAAAAAAAAAAAAAAAAAA"};
    const std::vector<std::string> sums(2, "AAAAAAAAAAAAAAAA     BBBB");
    const struct {
        const char* name;
        std::vector<std::string> page;
        bool isMarked;
        ZoneAdvice advice;
    } cases[] = {{"one column", oneColumn, false, ZoneAdvice::MergeAll},
                 {"one column, a text light on dark", oneColumn, true, ZoneAdvice::JoinByBands},
                 {"two columns", twoColumns, false, ZoneAdvice::None},
                 {"a number beside", list, false, ZoneAdvice::MergeAll},
                 {"labels beside", labels, false, ZoneAdvice::MergeAll},
                 {"a few sums beside", sums, false, ZoneAdvice::MergeAll},
                 {"a picture", picture, false, ZoneAdvice::None}};
    for (const auto& [name, drawing, isMarked, advice] : cases) {
        BoxPage page = drawnPage(drawing);
        // Every drawing above has a block A, so the mark always lands on a block that was drawn.
        page.blocks['A'].isMarked = isMarked;
        EXPECT_EQ(adviceForZones(page), advice) << name;
    }
}

// One side of the frame has a text of its own, the other a part of the text that goes on below.
TEST(ZoneChecks, ATextAroundAFrameStaysApart) {
    BoxPage page = drawnPage({"AAAAAAAAAAAA              ", "AAAAAAAAAAAA   BBBBBBBBBBB", "AAAAAAAAAAAA   BBBBBBBBBBB",
                              "AAAAAAAAAAAA              ", "AAAAAAAAAAAAAAAAAAAAAAAAAA"});
    EXPECT_EQ(adviceForZones(page), ZoneAdvice::MergeAll);
    const Box& box = page.blocks['B'].box;
    // An upright ruling 20 pixels to the left of B, between the two texts. The reference to the
    // box stays good, as only the rulings are replaced.
    page.rulings = {
        {.id = 1, .isHorizontal = false, .x = box.left - 20, .y = box.top + 95, .length = 250, .thickness = 3}};
    EXPECT_EQ(adviceForZones(page), ZoneAdvice::None);
}

// Read row by row, they would get lost among its lines.
TEST(ZoneChecks, LabelsThatStandBetweenTheLinesOfATextStayApart) {
    BoxPage page =
        drawnPage({"BBB   AAAAAAAAAAAAAAAAAAAA", "BBB   AAAAAAAAAAAAAAAAAAAA", "      AAAAAAAAAAAAAAAAAAAA"});
    EXPECT_EQ(adviceForZones(page), ZoneAdvice::MergeAll);
    constexpr int halfALine = 25;
    Box& labels = page.blocks['B'].box;
    // Both edges move by the same amount, so the labels keep their height and merely slip between
    // the lines of A.
    labels.top += halfALine;
    labels.bottom += halfALine;
    EXPECT_EQ(adviceForZones(page), ZoneAdvice::None);
}
