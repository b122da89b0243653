/*
 * Checks which print is put together as rows of a table, form or list and which stays apart as
 * texts beside each other. Some tests draw whole pages, let textsOf or textsAndTablesOf search
 * them and compare the number or the extent of the regions. Others build two PrintColumn values by
 * hand and ask oddsOfRows, whose result is above zero for rows and below zero for separate texts.
 * These still load a blank page first, since lengths are judged at the scale of the page that is
 * loaded. Where a test goes through several pages, endPage parts them.
 */
#include "imaging/rects/BoxSize.h"
#include "pipeline/RegionPage.h"
#include "pipeline/regions/MergingSteps.h"
#include "pipeline/tables/Leaders.h"
#include "pipeline/tables/PrintedTables.h"
#include "pipeline/tables/RowsOrTexts.h"

#include <algorithm>
#include <array>
#include <numeric>

namespace {

TEST_F(RegionFinding, KeepsRowsOfTablesWhole) {
    for (const bool isRuled : {false, true}) {
        SCOPED_TRACE(isRuled);
        BitImage page = blankPage();
        const char* columns[] = {"Marrow Island\nUpper Fallow\nEastwick\nHarbour Lane", "1902\n1911\n1820\n1934",
                                 "1,148\n876\n902\n815"};
        for (int i = 0; i < 3; i++) print(page, columns[i], 300 + 600 * i, 600);
        if (isRuled) {
            // The four upright rulings stand 30 pixels before the columns at 300, 900 and 1500,
            // and the last one closes the frame at 2073, where the level ones end.
            for (int i = 0; i < 4; i++)
                fill(page, {.left = 270 + 600 * i, .top = 570, .right = 273 + 600 * i, .bottom = 830});
            for (const int y : {570, 830}) fill(page, {.left = 270, .top = y, .right = 2073, .bottom = y + 3});
        }
        print(page, paragraph, 300, 1200, 10, 6);
        // One for the table and one for the paragraph. A table cut into its columns would give
        // four.
        EXPECT_LE(textsOf(page).size(), 2u);
        endPage();
    }
}

// Some programs print the values higher than what they are for. Not all rows have a value in each column.
TEST_F(RegionFinding, KeepsValuesBetweenLevelRulingsInTheirRows) {
    const char* labels[] = {"Barrels of oil", "Bales of cloth from the north", "Ships", "Letters in the old box"};
    for (const int ruling : {2, 5}) {
        BitImage page = blankPage();
        for (int row = 0; row < 13; row++) {
            const int top = 700 + 90 * row;
            print(page, labels[row % 4], 300, top + 16, 8);
            printBefore(page, std::to_string(331 + 57 * row), 1200, top, 8);
            // The columns that end at 1500 and 1800 are filled in rows 4 to 8 alone, five of
            // thirteen, so white runs down through the rest.
            for (const int column : {1, 2})
                if (row > 3 && row < 9) printBefore(page, std::to_string(17 + 31 * row), 1200 + 300 * column, top, 8);
            // boxAt takes in its last row, so a height of ruling - 1 draws exactly 2 or 5 rows.
            fill(page, boxAt(300, top + 56, 1500, ruling - 1));
        }
        EXPECT_EQ(textsAndTablesOf(page).size(), 1u) << ruling;
        endPage();
    }
}

// Two lists of words may stand in step as these do: colons tell. An address above the labels has none.
TEST_F(RegionFinding, PutsLabelsWithColonsToTheirValues) {
    for (const bool hasColons : {false, true}) {
        BitImage page = blankPage();
        print(page, "Marrow & Sons\nHarbour Lane\nEastwick", 300, 260);
        int top = 600;
        for (const auto& [label, value] : {std::pair("Name", "Weston Harbour and Watch"),
                                           {"Category", "Toll on Goods"},
                                           {"Contact by letter", "Northern quay, old bridge"},
                                           {"Keeper", "Anna Thompson"},
                                           {"Kind of goods", "Barrels and ropes"}}) {
            print(page, label + std::string(hasColons ? ":" : ""), 300, top);
            print(page, value, 860, top);
            top += 56;
        }
        print(page, paragraph, 300, 1200, 10, 6);
        // With colons there are the address, the labels with their values, and the paragraph.
        // Without them labels and values count as two lists, which makes four.
        EXPECT_EQ(textsAndTablesOf(page).size(), hasColons ? 3u : 4u);
        endPage();
    }
}

// Much of a form is white behind them.
TEST_F(RegionFinding, PutsLabelsToShortValues) {
    BitImage page = blankPage();
    // Both lists have seven lines in the same type from the same top, so each label is level with
    // its value.
    print(page, "Name\nCategory\nShips\nKeeper\nKind of goods\nOwner\nOpen", 300, 600);
    print(page, "Weston\nToll on Goods\nNorthern quay\nAnna Thompson\nBarrels\nHarbour Master\nAll day", 800, 600);
    print(page, paragraph, 300, 1200, 10, 6);
    EXPECT_EQ(textsAndTablesOf(page).size(), 2u);
}

// White runs down between the columns of long tables as between texts.
TEST_F(RegionFinding, KeepsLongTablesWhole) {
    struct Column {
        const char* entry;
        int left;
    };
    const struct {
        std::vector<Column> columns;
        bool hasLeaders; // to the first numbers
    } cases[] = {{{{"Marrow Island", 300}, {"289", 1200}, {"78", 1500}, {"12", 1800}}, true},
                 {{{"Thompson", 300}, {"20-27063460-5", 560}, {"09/10/2013", 920}, {"EFFECTIVE", 1202}}, false}};
    for (const auto& [columns, hasLeaders] : cases) {
        BitImage page = blankPage();
        // This gives 49 rows, enough to make long lanes of white between the columns.
        for (int top = 400; top < 3000; top += 54) {
            for (const Column& column : columns) print(page, column.entry, column.left, top);
            for (int x = 600; hasLeaders && x < 1150; x += 25) fill(page, boxAt(x, top + 30, 4, 4));
        }
        // The names stand at 300 and the next column begins at 560 or further right, so a region
        // that begins beyond 500 has lost its names.
        const auto isCutOff = [](const Box& text) { return text.left > 500; };
        EXPECT_TRUE(std::ranges::none_of(textsAndTablesOf(page), isCutOff)) << columns[0].entry;
        endPage();
    }
}

TEST_F(RegionFinding, TakesNoCommasBetweenNumbersForALeader) {
    textsOf(blankPage()); // at the scale of a page
    Bitmap line = Bm_Create(200, 40);
    const auto add = [&](const Box& box) {
        for (int y = box.top; y <= box.bottom; y++) Bm_SetBitRange(line.row(y), box.left, box.right);
    };
    // A digit covers rows 20 to 26 and the comma behind it rows 26 to 27. The commas are small and
    // follow each other evenly at 14 pixels, as the dots of a leader do, but digits stand between
    // them.
    for (int left = 10; left < 180; left += 14) {
        add(boxAt(left, 20, 7, 6));
        add(boxAt(left + 10, 26, 1, 1)); // it ends a little lower
    }
    EXPECT_TRUE(leadersOf(line).empty());
}

TEST_F(RegionFinding, LeavesTheTextAboveATableOutOfItsRows) {
    load(blankPage());
    PrintColumn labels{.lineHeight = 8}, numbers = labels;
    // The 25 lines of text reach to 290 and so over the numbers, which begin at 250. Only the
    // seven labels below them, 60 wide, leave room for a second column. The rows have to be judged
    // by those seven lines although the text is in the same column.
    for (int top = 100; top < 400; top += 12) labels.lines.push_back(boxAt(50, top, 240, 8));
    for (int top = 420; top < 500; top += 12) {
        labels.lines.push_back(boxAt(50, top, 60, 8));
        numbers.lines.push_back(boxAt(250, top, 30, 8));
    }
    // The box is taken from the lines, so all of them have to be there first. The same holds
    // wherever a column is built by hand.
    for (PrintColumn* column : {&labels, &numbers}) column->box = boxAround(column->lines);
    EXPECT_GT(oddsOfRows(labels, numbers, {}), 0);
}

// A heading below begins further left than the labels.
TEST_F(RegionFinding, KeepsLabelsBesideLongEntriesAboveAHeading) {
    load(blankPage());
    PrintColumn labels{.lineHeight = 8}, entries = labels;
    // Six labels stand 36 apart and each has three lines of its entry beside it, 12 apart. The
    // entries therefore run on without a gap, and a short third line is the one sign of where each
    // ends.
    for (int top = 100; top < 300; top += 36) {
        labels.lines.push_back(boxAt(110, top, 60, 8));
        for (const int line : {0, 1, 2}) entries.lines.push_back(boxAt(210, top + 12 * line, line < 2 ? 240 : 60, 8));
    }
    // It begins at 75 and the labels at 110, so the left edge of the column's box is that of the
    // heading.
    labels.lines.push_back(boxAt(75, 360, 90, 8));
    for (PrintColumn* column : {&labels, &entries}) column->box = boxAround(column->lines);
    EXPECT_GT(oddsOfRows(labels, entries, {}), 0);
}

// Such white parts texts, too. Another zone may have taken one of the entries.
TEST_F(RegionFinding, FindsRowsOfNumbersOnBothSidesOfWhite) {
    textsOf(blankPage()); // at the scale of a page
    PrintColumn first{.lineHeight = 9}, second{.lineHeight = 9};
    for (int i = 0; i < 24; i++) {
        first.lines.push_back(boxAt(50, 14 * i, 55, 9));
        // The first line has no partner; the other 23 are level with theirs. Entries are equally
        // long within a column, 55 and 40, and 19 white columns lie between the two.
        if (i > 0) second.lines.push_back(boxAt(125, 14 * i, 40, 9));
    }
    for (PrintColumn* column : {&first, &second}) column->box = boxAround(column->lines);
    EXPECT_GT(oddsOfRows(first, second, {.isWhite = true}), 0);
}

// Names and what they do, as close to each other as the lines of a text, which fills some of its lines. A list that
// goes on in a second column stands as the columns of the page do.
TEST_F(RegionFinding, TellsRowsOfWordsFromTexts) {
    textsOf(blankPage()); // at the scale of a page
    // Takes the widths of four lines, which are repeated three times, and answers for names of 60
    // to 87 pixels beside them. Everything else stays the same, so a changed sign comes from the
    // widths or from areOfPage.
    const auto oddsWith = [](const std::array<int, 4>& widths, bool areOfPage = false) {
        PrintColumn names{.lineHeight = 9}, others = names;
        for (int i = 0; i < 12; i++) {
            names.lines.push_back(boxAt(50, 14 * i, 60 + 9 * (i % 4), 9));
            others.lines.push_back(boxAt(180, 14 * i, widths[size_t(i % 4)], 9));
        }
        for (PrintColumn* column : {&names, &others}) column->box = boxAround(column->lines);
        return oddsOfRows(names, others, {.isEven = true, .areOfPage = areOfPage});
    };
    // With widths of 110, 30, 60 and 160 one line in four fills the column, which is how entries
    // end.
    EXPECT_GT(oddsWith({110, 30, 60, 160}), 0);
    // The same lines are no rows once they are known to stand as columns of the page.
    EXPECT_LT(oddsWith({110, 30, 60, 160}, true), 0);
    // At 155 a second line in four comes close to the longest one of 160, as in a text that fills
    // its lines.
    EXPECT_LT(oddsWith({155, 30, 60, 160}), 0);
}

// Two programmes whose lines are level by chance: times before their entries, which go on set in
TEST_F(RegionFinding, FindsNoRowsWhereBothColumnsAreSetInAlike) {
    textsOf(blankPage()); // at the scale of a page
    const auto oddsWith = [](int indentOfSecond) {
        PrintColumn first{.lineHeight = 10}, second{.lineHeight = 10};
        for (int i = 0; i < 12; i++) {
            // Odd lines are set in by 20 in the first column, and by the given indent in the
            // second. Tops are the same for both, so the lines are level in either case.
            const int top = 18 * i, isFurther = i % 2;
            first.lines.push_back(boxAt(20 * isFurther, top, 70 + 3 * (i % 4), 9));
            second.lines.push_back(boxAt(150 + indentOfSecond * isFurther, top, 68 + 4 * (i % 3), 9));
        }
        for (PrintColumn* column : {&first, &second}) column->box = boxAround(column->lines);
        return oddsOfRows(first, second, {.isEven = true});
    };
    // Where the second column keeps a straight edge, its lines belong to those of the first. Where
    // it is set in by the same 20 at the same lines, both are lists with an order of their own.
    EXPECT_GT(oddsWith(0), 0);
    EXPECT_LT(oddsWith(20), 0);
}

// A heading stands over each, as over the columns of a table, but one text is longer than the other.
TEST_F(RegionFinding, FindsNoRowsInTextsWithHeadings) {
    textsOf(blankPage()); // at the scale of a page
    const auto oddsWith = [](int linesOfSecond) {
        // The headings are level with each other and 22 above the first line, while the lines
        // follow at 14.
        PrintColumn first{.lines = {boxAt(0, 0, 40, 9)}, .lineHeight = 10};
        PrintColumn second{.lines = {boxAt(130, 0, 50, 9)}, .lineHeight = 10};
        for (int i = 0; i < 9; i++) {
            first.lines.push_back(boxAt(0, 22 + 14 * i, 106 - 12 * (i % 4), 9));
            if (i < linesOfSecond) second.lines.push_back(boxAt(130, 22 + 14 * i, 103 - 13 * (i % 3), 9));
        }
        for (PrintColumn* column : {&first, &second}) column->box = boxAround(column->lines);
        return oddsOfRows(first, second, {.isEven = true});
    };
    // With nine lines both columns end at the same height. With six the second has its last line
    // at 92 and the first at 134, so three lines have nothing beside them.
    EXPECT_GT(oddsWith(9), 0);
    EXPECT_LT(oddsWith(6), 0);
}

// Justified lines are as long as each other, as telephone numbers are.
TEST_F(RegionFinding, FindsNoRowsInNarrowTexts) {
    textsOf(blankPage()); // at the scale of a page
    PrintColumn ragged{.lineHeight = 10}, justified{.lineHeight = 10};
    for (int i = 0; i < 12; i++) {
        ragged.lines.push_back(boxAt(0, 14 * i, 106 - 7 * (i % 4), 10));
        // Eleven lines are 106 wide and the last one is 50, as at the end of a paragraph. The
        // lines beside them are 85 to 106 wide, and 23 white columns lie between, so level lines
        // and equal widths both speak for rows here.
        justified.lines.push_back(boxAt(130, 14 * i, i < 11 ? 106 : 50, 10));
    }
    for (PrintColumn* column : {&ragged, &justified}) column->box = boxAround(column->lines);
    EXPECT_LT(oddsOfRows(ragged, justified, {.isEven = true}), 0);
}

// Both columns are wide, and some names go on in a second line.
TEST_F(RegionFinding, FindsRowsOfNamesAndTelephoneNumbers) {
    textsOf(blankPage()); // at the scale of a page
    PrintColumn names{.lineHeight = 10}, numbers{.lineHeight = 10};
    for (int i = 0; i < 12; i++) {
        names.lines.push_back(boxAt(0, 14 * i, 112 - 9 * (i % 4), 10));
        // Two lines of three have a number, eight beside twelve names. The third line stands for
        // the rest of a long name. The numbers are all 100 wide and begin at 230, far behind the
        // longest name, which ends at 112.
        if (i % 3 < 2) numbers.lines.push_back(boxAt(230, 14 * i, 100, 10));
    }
    for (PrintColumn* column : {&names, &numbers}) column->box = boxAround(column->lines);
    EXPECT_GT(oddsOfRows(names, numbers, {}), 0);
}

// Each is as short as a number.
TEST_F(RegionFinding, FindsNoRowInTwoHeadings) {
    textsOf(blankPage()); // at the scale of a page
    // The headings are higher than the lineHeight of 10 given for their columns. They are level
    // and equally wide, but a single pair shows no rows.
    PrintColumn first{.lines = {boxAt(0, 0, 100, 13)}, .lineHeight = 10};
    PrintColumn second{.lines = {boxAt(300, 0, 100, 13)}, .lineHeight = 10};
    for (PrintColumn* column : {&first, &second}) column->box = boxAround(column->lines);
    EXPECT_LT(oddsOfRows(first, second, {.isEven = true}), 0);
}

TEST_F(RegionFinding, FindsNoRowsBesideATextWithASpeckBeforeIt) {
    textsOf(blankPage()); // at the scale of a page
    PrintColumn text{.lineHeight = 9}, numbers{.lineHeight = 9};
    for (int i = 0; i < 40; i++) text.lines.push_back(boxAt(22, 14 * i, 270 - 7 * (i % 4), 9));
    for (int i = 10; i < 16; i++) numbers.lines.push_back(boxAt(400, 14 * i, 16, 9));
    // The speck belongs to the box of the first line, so the whole column seems to begin at 0
    // while 39 lines begin at 22. This has to be done before the box is taken from the lines, or
    // it would not show there.
    text.lines[0].left = 0;
    for (PrintColumn* column : {&text, &numbers}) column->box = boxAround(column->lines);
    EXPECT_LT(oddsOfRows(text, numbers, {.isEven = true}), 0);
}

TEST_F(RegionFinding, PartsTheRowsOfAGroupAtEmptyLines) {
    // The rulings make a head from 600 to 670 and one large field below it down to 1000, in three
    // columns. No ruling parts the two rows that are printed into that field.
    constexpr int lefts[] = {270, 600, 1200, 1800}, tops[] = {600, 670, 1000};
    BitImage page = blankPage();
    for (const int top : tops) fill(page, boxAt(lefts[0], top, lefts[3] - lefts[0] + 3, 3));
    for (const int left : lefts) fill(page, boxAt(left, tops[0], 3, tops[2] - tops[0]));
    for (const int left : {lefts[0], lefts[1], lefts[2]}) print(page, "Heading", left + 20, tops[0] + 14);
    for (const int top : {tops[1] + 14, tops[1] + 190}) {
        print(page, "Red flag", lefts[0] + 20, top);
        print(page, "A storm is near and all\nboats stay in the harbour", lefts[1] + 20, top);
        print(page, "Take in the nets and\nfasten all the ropes", lefts[2] + 20, top);
    }
    textsAndTablesOf(page);
    const auto isCell = [](int zone) {
        const RegionObject& object = *Obj_At(zone);
        return object.layout && object.layout->values.flags & LayoutFlag::Cell;
    };
    // Three heads and two rows of three. If the white between the rows went unnoticed, there would
    // be six cells.
    EXPECT_EQ(std::ranges::count_if(Obj_Handles(Select::Zone), isCell), 9);
}

// The labels stand half way down their texts, below a heading and between paragraphs.
TEST_F(RegionFinding, FindsTheCellsOfATableWithoutRulings) {
    const struct {
        const char *label, *text;
        int lines;
    } rows[] = {{"Harbour", "Open from six in the morning until\nthe last boat has come in", 2},
                {"Toll", "Six shillings", 1},
                {"Watch", "Whoever leaves goods on the quay\nover night pays for it", 2},
                {"Fish", "Sold when the bell has been rung", 1},
                {"Barrels", "Weighed at the gate", 1}};
    BitImage page = blankPage();
    print(page, paragraph, 300, 300, 10, 6);
    print(page, "Eastwick", 300, 600);
    int top = 670;
    for (const auto& [label, text, lines] : rows) {
        // A label beside two lines is moved down by 24, half of the 48 that a line takes, and so
        // is level with neither of them. Beside a single line it stays level.
        print(page, label, 300, top + 24 * (lines - 1));
        print(page, text, 1000, top);
        top += 48 * lines + 22;
    }
    print(page, paragraph, 300, top + 60, 10, 6);
    // The paragraph above, the table and the paragraph below.
    EXPECT_EQ(textsAndTablesOf(page).size(), 3u);
    // Counts cells by the row they begin in. The heading is a row with one cell, and five rows of
    // two follow. A startRow above 5 makes at() throw and so fails the test.
    std::vector<int> cells(6);
    for (const int zone : Obj_Handles(Select::ZonesInOrder))
        if (const RegionObject& object = *Obj_At(zone); object.layout && object.layout->values.flags & LayoutFlag::Cell)
            cells.at(size_t(object.layout->values.startRow))++;
    EXPECT_EQ(cells, (std::vector<int>{1, 2, 2, 2, 2, 2}));
}

TEST_F(RegionFinding, MakesNoColumnOfDustBesideVerses) {
    BitImage page = blankPage();
    print(page, paragraph, 300, 300, 11, 6);
    print(page,
          "The ships lay still,\nAnd nobody spoke\nOf barrels and oil,\nOr the storm at night,\nOr bales of cloth.",
          300, 510, 11);
    // One speck for each verse, 52 apart as the lines are and moved by 3 each time. They are level
    // with the lines as entries of a second column would be.
    for (int line = 0; line < 5; line++) fill(page, boxAt(1100 + 3 * line, 535 + 52 * line, 11, 11));
    print(page, paragraph, 300, 775, 11, 6);
    textsOf(page);
    const auto isCell = [](int zone) { return Obj_At(zone)->type == ObjectType::Chained; };
    EXPECT_TRUE(std::ranges::none_of(Obj_Handles(Select::Zone), isCell));
}

// With a ruling below each row, the first one ends no head of several lines.
TEST_F(RegionFinding, KeepsTheNameOfAGroupAboveItsFirstRow) {
    constexpr int pitch = 58;
    const std::pair<const char*, const char*> rows[] = {
        {"Barrels of oil", "1,204"}, {"Cloth", "871"}, {"Letters", "96"}, {"Ropes and nets", "2,350"}, {"Tar", "448"}};
    BitImage page = blankPage();
    print(page, paragraph, 300, 300, 10, 6);
    int top = 700;
    print(page, "Saved goods", 300, top);
    for (const auto& [name, number] : rows) {
        top += pitch;
        print(page, name, 300, top);
        print(page, number, 1400, top);
        // The ruling lies 3 pixels above where the next row begins. The name of the group has none
        // below it, so it shares the space above the first ruling with the first row.
        fill(page, boxAt(300, top + pitch - 3, 1240, 2));
    }
    textsOf(page);
    const auto isCell = [](int zone) { return Obj_At(zone)->type == ObjectType::Chained; };
    // The name by itself and five rows of two. Joined with the row below, the name would no longer
    // make a cell of its own.
    EXPECT_EQ(std::ranges::count_if(Obj_Handles(Select::Zone), isCell), 11);
}

TEST_F(RegionFinding, KeepsAHeadWithDescendersApartFromTheFirstRow) {
    BitImage page = blankPage();
    print(page, paragraph, 300, 300, 10, 6);
    print(page, "Category\nYeast\nButter\nCarrots\nLemons\nRice\nOlives", 300, 700);
    print(page, "Quantity\n65\n18\n80\n91\n40\n10", 1000, 700);
    print(page, "Price\n75.27\n18.36\n97.12\n33.68\n78.18\n13.93", 1400, 700);
    textsOf(page);
    const auto isCell = [](int zone) { return Obj_At(zone)->type == ObjectType::Chained; };
    // Seven lines in three columns. The tails of the y in two heads reach towards the first row;
    // if that closed the gap, 18 cells would be left.
    EXPECT_EQ(std::ranges::count_if(Obj_Handles(Select::Zone), isCell), 21);
}

TEST_F(RegionFinding, PartsTheRowsOfATableInSmallPrint) {
    BitImage page = blankPage();
    // Set in 12 point, this text is much larger than the table in 5 point. The rows there stand
    // closer than the lines here, and a limit taken from the page as a whole could join them.
    print(page, paragraph + ' ' + paragraph, 300, 300, 12, 6);
    const auto column = [&](const char* text, int left) { print(page, text, left, 1000, 5); };
    column("Yeast\nButter\nCarrots\nLemons\nRice\nOlives", 300);
    column("65\n18\n80\n91\n40\n10", 700);
    column("75.27\n18.36\n97.12\n33.68\n78.18\n13.93", 1000);
    textsOf(page);
    const auto isCell = [](int zone) { return Obj_At(zone)->type == ObjectType::Chained; };
    // Six rows in three columns.
    EXPECT_EQ(std::ranges::count_if(Obj_Handles(Select::Zone), isCell), 18);
}

// There is white between the columns at its sides, too.
TEST_F(RegionFinding, CutsNoHeadingAboveTheMiddleOfATable) {
    BitImage page = blankPage();
    // The lines are given with their white already known, and the outer stretches go far beyond
    // the page, to -999 and 999. The heading covers 120 to 250, while the rows below are white
    // from 100 to 199. The lane between the columns thus runs into the heading.
    std::vector<TableLine> lines{
        {{.left = 120, .top = 0, .right = 250, .bottom = 19}, 19, {{-999, 119}, {251, 999}}, 0}};
    for (int y = 30; y < 120; y += 30) {
        lines.push_back(
            {{.left = 10, .top = y, .right = 299, .bottom = y + 19}, y + 19, {{-999, 9}, {100, 199}, {300, 999}}, 0});
        fill(page, boxAt(10, y, 89, 19));
    }
    load(page);
    const Rulings rulings{.level = blankLike(Eng_PageImage())};
    // One heading and three rows of two cells. The white of the second line serves as the columns;
    // cutting the heading along it would give eight.
    EXPECT_EQ(cellsOf(lines, lines[1].white, rulings, WhiteWidths(Eng_PageImage())).cells.size(), 7u);
}

// The values pass for running text, which goes on below them. Their tails may touch the next line.
TEST_F(RegionFinding, PutsTheLabelsOfAMemoToTheirValues) {
    for (const bool linesTouch : {false, true}) {
        BitImage page = blankPage();
        print(page, "To:\nFrom:\nDate:\nSubject:", 300, 300);
        print(page,
              "The Master of the Harbour\nOwners of ships at Eastwick\nMonday, the first of March\nBarrels saved from "
              "a storm",
              700, 300);
        // Each stroke is 46 rows long and the next begins 52 further down, so it bridges the white
        // between a line and the one below it.
        for (int line = 0; linesTouch && line < 3; line++) fill(page, boxAt(720 + 90 * line, 330 + 52 * line, 3, 45));
        print(page, "1.", 300, 570);
        print(page, paragraph, 700, 570, 10, 2.1);
        // at(0) takes the region with the lowest handle. It has to begin at the labels, which
        // stand at 300, and to reach well into the values, which begin at 700.
        const Box head = textsAndTablesOf(page).at(0);
        EXPECT_TRUE(head.left < 400 && head.right > 1200) << linesTouch;
        endPage();
    }
}

TEST_F(RegionFinding, PutsTermsBeforeTheirParagraphs) {
    BitImage page = blankPage();
    for (const int top : {300, 600}) {
        print(page, "Harbour", 300, top);
        print(page, paragraph, 750, top, 10, 5);
    }
    for (const int left : {300, 1400}) print(page, paragraph, left, 1200); // so that the page is not merged as a whole
    const Box first = textsOf(page).at(0);
    // The term stands at 300, and a paragraph of 5 inches from 750 can reach to 2250. Only a
    // region that holds both passes the two limits.
    EXPECT_TRUE(first.left < 400 && first.right > 2000);
}

// Their fields end below each other, and some have dashes in a row.
TEST_F(RegionFinding, KeepsTheLinesOfAListingWhole) {
    std::string log, files;
    for (int line = 0; line < 45; line++) {
        // All numbers keep their length: days run from 10 to 28, minutes from 59 down to 15 and
        // hours from 10 to 22. In typewriter print the fields therefore end at the same place in
        // every line, and white lanes run down the listing.
        const std::string day = std::to_string(10 + line % 19), minute = std::to_string(59 - line);
        const std::string time = std::to_string(10 + line * 7 % 13) + ":" + minute;
        // The events are 25 to 44 letters long, so the right edge is ragged.
        const std::string event = paragraphFrom(7 * line).substr(0, size_t(25 + line * 11 % 20));
        const std::string name = event.substr(0, event.find(' '));
        log += "1869-03-" + day + " " + time + (line % 3 ? ":07 INFO  [" : ":07 WARN  [") + name + "] " + event + "\n";
        files += std::string("-rw-r--r-- 1 ") + (line % 3 ? "tobias  " : "ada     ") +
                 std::to_string(1251307 + 91733 * line) + " Mar " + day + " " + time + " " + name + ".txt\n";
    }
    for (const std::string& listing : {log, files}) {
        BitImage page = blankPage();
        print(page, listing, 200, 300, 10, 7, typewriter);
        // The lanes between the fields must not part the listing, neither the log nor the files.
        EXPECT_EQ(textsOf(page).size(), 1u) << listing.substr(0, 40);
        endPage();
    }
}

TEST_F(RegionFinding, TellsTextsSideBySideFromRows) {
    const struct {
        std::string left, right;
        int rightStart;
        bool areTwo;
        double leftPoints = 10, rightPoints = 10;
    } cases[] = {{"Susan Anderson\nHarbour Master of Eastwick", "Robert Thompson\nCaptain of the Star", 1400, true},
                 {"Letters and other\nbusiness", paragraph, 700, true},
                 {"Anderson & Sons", "14 Mill Street\nEastwick 81666", 1400, true, 22},
                 {"Invoice", "Anderson & Sons\n14 Mill Street\nEastwick 81666", 1400, true, 20},
                 {paragraph, "see page 12", 2000, true, 10, 7},
                 {"Short title", paragraph, 600, false, 7},
                 {"Work gloves, leather\nLamp oil in tins\nGarden hose", "808.83\n35.84\n282.06", 1400, false},
                 {"Registered owner:\nPort of departure:", "Robert Thompson\nEastwick on the Sound", 700, false}};
    for (const auto& [left, right, rightStart, areTwo, leftPoints, rightPoints] : cases) {
        BitImage page = blankPage();
        for (const int top : {300, 1100}) print(page, paragraph, 200, top, 10, 6.8);
        // The left text may be as wide as leaves 50 pixels before the right one: for 700 that is
        // 1.5 inches or 450 pixels, from 200 to 650.
        print(page, left, 200, 700, leftPoints, (rightStart - 250) / 300.0);
        print(page, right, rightStart, 700, rightPoints, 5);
        const auto holdsBoth = [&](const Box& text) {
            // A thin probe from inside the left text to 50 pixels inside the right one. A region
            // can contain it only if it spans both.
            return Box_Contains(text, boxAt(250, 730, rightStart - 200, 1));
        };
        EXPECT_EQ(std::ranges::none_of(textsOf(page), holdsBoth), areTwo) << left;
        endPage();
    }
}

// They fill the lines as the words of a text do.
TEST_F(RegionFinding, PutsChaptersBeforeTitlesWithLeaders) {
    BitImage page = blankPage();
    for (int i = 0; i < 18; i++) {
        // Titles of 15, 22, 29 and 36 letters follow each other. At about 25 pixels a letter the
        // dots begin at 935 for the shortest and at 1460 for the longest, which leaves 29 dots or
        // just 2.
        const int top = 400 + 50 * i, length = 15 + 7 * (i % 4);
        print(page, "Chapter " + std::to_string(i + 1), 300, top);
        print(page, paragraphFrom(9 * i).substr(0, size_t(length)), 560, top, 10, 5);
        for (int x = 560 + 25 * length; x < 1500; x += 20) fill(page, boxAt(x, top + 30, 5, 5));
        printBefore(page, std::to_string(11 + 7 * i), 1560, top);
    }
    // Every region has to reach from the chapters at 300 to the page numbers, which end at 1560. A
    // lane between chapters and titles that was taken for a gutter would break this.
    for (const Box& text : textsAndTablesOf(page)) EXPECT_TRUE(text.left < 400 && text.right > 1500) << text.left;
}

TEST_F(RegionFinding, LeavesTheTitleBesideTheContentsAlone) {
    BitImage page = blankPage();
    print(page, "Department of the Treasury\nInternal Revenue Service", 200, 400);
    print(page, "Publication 15\nCat. No. 10000W", 200, 585);
    for (int i = 0; i < 18; i++) {
        // The first entry stands at 390 and the title at 400, so some of their lines are nearly
        // level, and the leaders that make rows of the contents come close to the title.
        const int top = 390 + 75 * i, length = 9 + 6 * (i % 4);
        print(page, paragraphFrom(9 * i).substr(0, size_t(length)), 1100, top, 10, 5);
        for (int x = 1100 + 25 * length; x < 2000; x += 25) fill(page, boxAt(x, top + 30, 5, 5));
        print(page, std::to_string(1 + 3 * i), 2040, top);
    }
    print(page, paragraph, 1100, 2000, 10, 3.2);
    // The title begins at 200 and the page numbers at 2040. A region that reaches from one to the
    // other would have read the title as part of the rows.
    for (const Box& text : textsAndTablesOf(page)) EXPECT_FALSE(text.left < 400 && text.right > 1500) << text.top;
}

// Two columns above them keep the page from being one region.
TEST_F(RegionFinding, KeepsTheRowsOfStatementsAndFormsWhole) {
    BitImage statement = blankPage();
    for (const int left : {200, 1300}) print(statement, paragraph + " " + paragraph, left, 300, 10, 3.2);
    print(statement, paragraph, 200, 1100, 10, 6.8);
    // Copied before the rows are printed, so both pages share the two columns and the paragraph
    // and differ below.
    BitImage form = statement;
    for (int row = 0; row < 4; row++) {
        const int top = 1500 + 55 * row;
        print(statement, row % 2 ? "Wages of the crew" : "Harbour dues of the whole year", 200, top);
        print(statement, "1,251", 2100, top);
        // The amount in the middle stands in the first and last row, so the two rows between have
        // a wide stretch of white.
        if (row % 3 == 0) print(statement, "US$ 41,000,00", 1790, top);
    }
    print(form, "Name of the vessel: Morning Star", 200, 1500);
    print(form, "Port of departure: Eastwick Sound", 1400, 1500);
    // One line to write on for each field: from 600 to 1380, and from 1760 to 2260.
    for (const int left : {600, 1760}) fill(form, boxAt(left, 1556, left < 1000 ? 780 : 500, 2));
    for (const BitImage* page : {&statement, &form}) {
        // The probe runs through the first row from 300 to 2000. On the form it crosses both
        // fields, on the statement it goes from the label almost to the sum.
        const auto holdsRow = [](const Box& text) { return Box_Contains(text, boxAt(300, 1530, 1700, 1)); };
        EXPECT_TRUE(std::ranges::any_of(textsOf(*page), holdsRow)) << (page == &form);
        endPage();
    }
}

// Each value stands in a box of its own, below its label.
TEST_F(RegionFinding, KeepsTheFieldsOfAFormInTheirRows) {
    BitImage page = blankPage();
    print(page, paragraph, 200, 300, 10, 6.8);
    for (int i = 0; i < 6; i++) {
        // Three fields in a row and two rows: the fifth, i = 4, stands at 900 and 880. The frames
        // are 674 pixels wide, so 26 white columns part neighbours.
        const int left = 200 + i % 3 * 700, top = 700 + i / 3 * 180;
        print(page, i % 2 ? "Port of departure" : "Name", left + 20, top, 8);
        for (const int x : {left, left + 670}) fill(page, boxAt(x, top + 45, 3, 90));
        for (const int y : {top + 45, top + 135}) fill(page, boxAt(left, y, 673, 3));
        print(page, i % 2 ? "Eastwick" : "Morning Star", left + 20, top + 65);
    }
    // From 250 to 1750 and from 720 to 970 the probe touches all three columns and both rows of
    // fields.
    const auto holdsForm = [](const Box& text) { return Box_Contains(text, boxAt(250, 720, 1500, 250)); };
    EXPECT_TRUE(std::ranges::any_of(textsAndTablesOf(page), holdsForm));
}

// The boxes are so close that they look like one frame.
TEST_F(RegionFinding, PutsFieldsBelowEachOtherToTheirLabels) {
    BitImage page = blankPage();
    print(page, paragraph, 200, 460, 10, 6.8);
    for (int row = 0; row < 9; row++) {
        // A frame covers 86 rows and the next begins 97 below, which leaves 11 white rows between
        // them.
        const int top = 600 + 97 * row, left = 1816;
        print(page, row % 2 ? "Wages of the crew" : "Harbour dues of the whole year", 200, top + 18);
        // Rows 3 and 7 have an empty frame, and their labels still belong to the form.
        if (row % 4 < 3) print(page, std::to_string(1251 + 317 * row), left + 320, top + 18);
        for (const int x : {left, left + 447}) fill(page, boxAt(x, top, 3, 82));
        for (const int y : {top, top + 82}) fill(page, boxAt(left, y, 450, 3));
    }
    print(page, paragraph, 200, 1475, 10, 6.8);
    // It begins in the first row and ends at 1400, within the last, whose frame begins at 1376. To
    // the right it reaches 2180, into the values. A form that was cut anywhere between could not
    // hold it.
    const auto holdsForm = [](const Box& text) { return Box_Contains(text, boxAt(250, 640, 1930, 760)); };
    const std::vector<Box> texts = textsAndTablesOf(page);
    EXPECT_TRUE(std::ranges::any_of(texts, holdsForm));
}

// The first one may go on below the second, with the heading of a group.
TEST_F(RegionFinding, ReadsListsOfPricesOneAfterTheOther) {
    const char* const items[] = {"Rope, 20 fathoms", "Lamp oil", "Tar", "Sailcloth, brown", "Nails", "Barrel of salt"};
    for (const int rowsOfFirst : {6, 10}) {
        BitImage page = blankPage();
        print(page, paragraph, 200, 300, 10, 6.8);
        const auto printEntry = [&](int i, int left, int top) {
            // Adding i / 6 moves the second list on by one item, so that its first entry is "Lamp
            // oil" beside "Rope, 20 fathoms" and no line repeats its neighbour.
            print(page, items[(i + i / 6) % 6], left, top);
            print(page, std::to_string(11 + 7 * i) + ".50", left + 850, top);
        };
        for (int i = 0; i < 12; i++) printEntry(i, 200 + i / 6 * 1080, 700 + i % 6 * 60);
        // The heading takes the place of row 6, at 700 + 6 * 60 = 1060, and the entries go on with
        // row 7. A count of 10 thus means nine entries and a heading.
        if (rowsOfFirst > 6) print(page, "Boats", 200, 1060);
        for (int row = 7; row < rowsOfFirst; row++) printEntry(row, 200, 700 + row * 60);
        // From 1100, behind the start of the first prices at 1050, to 1300, just inside the second
        // list, which begins at 1280.
        const auto holdsBoth = [](const Box& text) { return Box_Contains(text, boxAt(1100, 800, 200, 1)); };
        const std::vector<Box> texts = textsAndTablesOf(page);
        // The paragraph and the two lists. The longer first list stays one region with its
        // heading.
        EXPECT_EQ(texts.size(), 3u) << rowsOfFirst;
        EXPECT_TRUE(std::ranges::none_of(texts, holdsBoth)) << rowsOfFirst;
        endPage();
    }
}

// The first prices are close to the items of a second list, or have a title above them.
TEST_F(RegionFinding, PutsPricesToTheItemsFarBefore) {
    const char* const items[] = {"Rope, 20 fathoms", "Lamp oil", "Tar", "Sailcloth, brown", "Nails", "Barrel of salt"};
    constexpr int columnWidth = 996;
    for (const auto& [title, gutter] : {std::pair("", 70), {"Our prices this year", 110}}) {
        BitImage page = blankPage();
        print(page, title, 1060, 290);
        for (int i = 0; i < 22; i++) {
            // Eleven entries make a column. The second begins at 1266 or 1306, depending on the
            // gutter, while the first prices end at 1196.
            const int left = 200 + i / 11 * (columnWidth + gutter), top = 400 + i % 11 * 48;
            print(page, items[(i + i / 6) % 6], left, top, 9, 2.8, sans);
            // The eighth price of each column is one figure shorter. As the prices are set to end
            // below each other, it begins further right than the others.
            const std::string price = i % 11 == 7 ? "£6.50" : "£" + std::to_string(11 + 4 * i) + ".50";
            printBefore(page, price, left + columnWidth, top, 9, sans);
        }
        // A region that begins between 900 and 1200 would be the first prices without their items.
        // The title begins there as well, but it ends far above 600 and is let through.
        const auto isWithoutItems = [](const Box& text) {
            return text.left > 900 && text.left < 1200 && text.bottom > 600;
        };
        EXPECT_TRUE(std::ranges::none_of(textsAndTablesOf(page), isWithoutItems)) << title;
        endPage();
    }
}

// As in a box of facts: most values have no label of their own.
TEST_F(RegionFinding, JoinsLabelsThatStandFarApartWithAllTheirValues) {
    BitImage page = blankPage();
    const char* values[] = {"4 March 1869", "Eastwick",      "Anne Fisher",  "Ruth Abbott",
                            "Hugh Stone",   "Clara Bennett", "Henry Cooper", "11 May 1931"};
    // Eight values stand 85 apart. The labels below are level with the first and the last, so six
    // values in between have nothing before them.
    for (int i = 0; i < 8; i++) print(page, values[i], 700, 600 + 85 * i);
    print(page, "Born", 300, 600);
    print(page, "Died", 300, 600 + 85 * 7);
    print(page, paragraph, 1400, 600);
    // The facts and the paragraph beside them. If the labels took just the values level with them,
    // the others would be left as regions of their own.
    EXPECT_EQ(textsAndTablesOf(page).size(), 2u);
}

// Their texts make one column. One heading has two lines, as its text has.
TEST_F(RegionFinding, KeepsHeadingsThatStandFarApartWithTheirOwnTexts) {
    BitImage page = blankPage();
    for (const int top : {600, 1120}) {
        print(page, "Ships", 300, top);
        print(page, paragraph, 700, top, 10, 5);
    }
    // Stands between the headings at 600 and 1120 and has two lines beside a text that is made
    // narrow enough, 2.2 inches, to break.
    print(page, "The old\nharbour", 300, 870);
    print(page, "They lay still before the old harbour, and nobody spoke of them any more.", 700, 870, 10, 2.2);
    for (const int left : {300, 1400}) print(page, paragraph, left, 2200); // so that the page is not merged as a whole
    // The headings with their texts make one region, and the two columns at 2200 one each.
    EXPECT_EQ(textsOf(page).size(), 3u);
}

// A figure stands at one place in each fifth line but one, and ends most of these.
TEST_F(RegionFinding, TakesNoFiguresOfAListingForTheMarksOfACaption) {
    BitImage page = blankPage();
    for (int row = 0; row < 21; row++) {
        std::string step = row % 2 ? " GOTO 40" : " PRINT READY";
        // In rows 0, 5, 15 and 20 the figure 1 is the thirteenth character, as in "100 A = A + 1"
        // and "150 FOR I = 1 TO 9". Line numbers keep three digits up to 300, so nothing shifts
        // it. Row 10 is left out, which breaks the even order.
        if (row % 5 == 0 && row != 10) step = row == 5 ? " FOR I = 1 TO 9" : " A = A + 1";
        print(page, std::to_string(100 + 10 * row) + step, 800, 400 + 60 * row, 12, 4, typewriter);
    }
    EXPECT_EQ(textsOf(page).size(), 1u);
}

// The heads of both stand in one of them, which makes it as wide as the other. Columns of an index are alike, too, but
// stand evenly.
TEST_F(RegionFinding, KeepsTypedEntriesBesideTheirDates) {
    // In 8 point typewriter print a letter is 20 pixels wide, so type can count places in letters:
    // column 10 begins at 300 + 10 * 20 = 500.
    constexpr int left = 300, blank = 20;
    const char *crews[] = {"Harbour Watch", "And The Pilots", "End Because Both", "Could Lay"},
               *sums[] = {"683.15", "5,640.63", "7,072.97"};
    BitImage page = blankPage();
    const auto type = [&](const std::string& text, int column, int row) {
        print(page, text, left + blank * column, 600 + 40 * row, 8, 4, typewriter);
    };
    type("Date", 0, -2);
    type("Details", 10, -2);
    for (int row = 0; row < 18; row++) {
        type(std::to_string(10 + row) + "/05/84", 0, row);
        type(crews[row % 4], 10, row);
        // Rows whose number leaves 1 or 3 when divided by 5 have their sum at 42, the others at
        // 54. Neither column is filled all the way down, while the last one at 66 is.
        type(sums[row % 3], row % 5 % 2 ? 42 : 54, row);
        type(sums[(row + 1) % 3], 66, row);
    }
    EXPECT_EQ(textsAndTablesOf(page).size(), 1u);
}

// They stand below each other as the marks of a caption do, and many have nothing behind them.
TEST_F(RegionFinding, LeavesTheColonsOfTimesInTheirLines) {
    const std::string times = "19:33 Marrow Island\n19:35 Eastwick\n20:10 Upper Fallow\n";
    BitImage page = blankPage();
    print(page, "Boat\nFerry\nBoat\nFerry\nBoat\nFerry", 800, 600, 8, 4, typewriter);
    // Every time has its colon as the third character, so at 20 pixels a letter six colons stand
    // below each other near 1040. The three entries are printed twice.
    print(page, times + times, 1000, 600, 8, 4, typewriter);
    // This stands behind the first line alone.
    print(page, "late", 1500, 600, 8, 4, typewriter);
    EXPECT_EQ(textsOf(page).size(), 1u);
}

// Their dots are more than all words together.
TEST_F(RegionFinding, TakesNoLeadersForTheWordsOfAPage) {
    BitImage page = blankPage();
    for (int row = 0; row < 8; row++) {
        print(page, "Chapter", 200, 400 + 60 * row);
        // Each row has 74 dots behind a word of 7 letters, so dots outnumber letters by ten to
        // one.
        for (int x = 420; x < 1900; x += 20) fill(page, boxAt(x, 432 + 60 * row, 5, 5));
    }
    load(page);
    // On the page halved twice a dot of 6 pixels is no more than 2 high. A result of 7 or more has
    // to come from the letters.
    EXPECT_GE(heightOfWords(halved(halved(Eng_PageImage()))), 7);
}

// Each entry is found by itself there.
TEST_F(RegionFinding, JoinsRowsThatStandWideApart) {
    BitImage page = blankPage();
    // The columns are 450 apart and the rows 90, so both leave much white around a number of four
    // digits.
    for (int row = 0; row < 8; row++)
        for (int column = 0; column < 4; column++)
            print(page, std::to_string(1900 + 7 * row + 13 * column), 300 + 450 * column, 400 + 90 * row);
    for (int i = 0; i < 3; i++)
        for (const int left : {300, 1300}) print(page, paragraph, left, 1500 + 300 * i);
    // The table is one region, and the paragraphs below it make two columns.
    EXPECT_EQ(textsOf(page).size(), 3u);
}

// The prices go on into the sums below, which stand beside other words.
TEST_F(RegionFinding, PutsPricesToTheirItems) {
    BitImage page = blankPage();
    // Where the second text is empty, the line goes on with the item above it and no price is
    // printed. Three of eight lines are of this kind.
    const char* rows[][2] = {
        {"2 umbrellas", "14.85"},  {"black", ""}, {"Offer 10.99", "-3.86"}, {"1 lantern", "13.86"}, {"small", ""},
        {"1 box of tea", "15.00"}, {"green", ""}, {"Offer 3.75", "-1.25"}};
    for (int i = 0; i < 8; i++) {
        print(page, rows[i][0], 300, 400 + 50 * i);
        if (*rows[i][1]) print(page, rows[i][1], 1000, 400 + 50 * i);
    }
    print(page,
          "Total of all items sold\nTotal with taxes and fees\nCash that was handed over\nChange that was returned",
          300, 850);
    // These stand at the same left edge as the prices, one blank line further down, so prices and
    // sums look like one long column beside two different texts.
    print(page, "38.60\n38.60\n50.00\n11.40", 1000, 850);
    // Whatever number of regions is found, each has to begin at the words and reach into the
    // numbers at 1000.
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.left < 400 && text.right > 1000) << text.top;
}

// Long names of like length fill their column as running text does.
TEST_F(RegionFinding, PutsNumbersHalfWayDownTheirLabels) {
    const char* labels[] = {"Letters that came\nby the morning boat",
                            "Letters sent",
                            "Parcels",
                            "Parcels that were\nlost",
                            "Stamps",
                            "Journeys"};
    BitImage page = blankPage();
    for (int row = 0; row < 6; row++) {
        const bool isLong = std::strchr(labels[row], '\n');
        // A label of two lines begins 26 pixels higher, about half a line, so its numbers are
        // level with its middle and with neither of its lines.
        print(page, labels[row], 300, 600 + 104 * row + (isLong ? -26 : 0));
        for (int column = 0; column < 4; column++)
            print(page, std::to_string(107 + 31 * row + 57 * column), 1000 + 240 * column, 600 + 104 * row);
    }
    EXPECT_EQ(textsAndTablesOf(page).size(), 1u);
}

// Two of them beside each other would pass for addresses.
TEST_F(RegionFinding, KeepsEntriesOfSeveralLinesInTheirTable) {
    const char* rows[][3] = {
        {"Morning boat", "Arrived", "No letters"},
        {"The mill and the old bakery\nbeside it", "Flooded in the last storm\nbut open", "Closed"},
        {"Ferry", "Repaired in Eastwick", "In service"},
        {"Lighthouse", "Painted", "In service"},
        {"Harbour master and\nhis two sons", "Gone ashore with all papers\nand both keys\nof the hut",
         "Back on Monday"}};
    BitImage page = blankPage();
    // Rows are 150 apart whatever they hold. In the last one, two lines, three lines and one stand
    // beside each other, so only their tops are level.
    for (int row = 0; row < 5; row++)
        for (int column = 0; column < 3; column++) print(page, rows[row][column], 300 + 720 * column, 600 + 150 * row);
    EXPECT_EQ(textsAndTablesOf(page).size(), 1u);
}

TEST_F(RegionFinding, ReadsCardsOneByOne) {
    constexpr int rows = 4, columns = 2, width = 900, height = 650;
    BitImage page = blankPage();
    for (int i = 0; i < rows * columns; i++) {
        // Cards are counted across and then down: i = 5 stands at 1200 and 1600.
        const int left = 300 + width * (i % columns), top = 300 + height * (i / columns);
        print(page, i % 3 ? "Whitfield" : "Ida Barlow", left, top, 14);
        print(page, "Architect", left, top + 90, 7);
        // The address is in 7 point in the left column and in 8 point in the right, so lines of
        // neighbouring cards drift apart.
        print(page, "Ashdown\nWest Parade\nRedhill", left, top + 180, 7 + i % 2, 1.5);
    }
    print(page, paragraph, 300, 300 + rows * height, 10, 6);
    std::vector<int> cards;
    // Turns a place back into the number of its card, allowing 50 pixels of play: top 1600 and
    // left 1200 give 1350 / 650 * 2 + 950 / 900 = 4 + 1 = 5 in whole numbers. The paragraph at
    // 2900 becomes 8.
    for (const Box& text : textsOf(page))
        cards.push_back((text.top - 250) / height * columns + (text.left - 250) / width);
    std::vector<int> inOrder(rows * columns + 1);
    std::iota(inOrder.begin(), inOrder.end(), 0);
    // The regions have to come as 0 to 8. A card in two pieces would repeat its number, and two
    // cards in one region would leave a number out.
    EXPECT_EQ(cards, inOrder);
}

// Whatever was joined with them
TEST_F(RegionFinding, KeepsWhatStandsAboveCards) {
    BitImage page = blankPage();
    print(page, "Northern branch", 300, 150, 10);
    print(page, "Southern branch", 1200, 150, 10);
    for (int i = 0; i < 8; i++)
        print(page, "Ida Barlow\nWest Parade\nRedhill", 300 + 900 * (i % 2), 400 + 300 * (i / 2), 10, 1.5);
    const std::vector<Box> texts = textsOf(page);
    ASSERT_FALSE(texts.empty());
    // The branches stand at 150 and the first cards at 400, so the first region read has to hold
    // one of the branches.
    EXPECT_LT(texts[0].top, 200);
}

// Their heads stand apart from their entries.
TEST_F(RegionFinding, TakesNoTablesForCards) {
    BitImage page = blankPage();
    for (int top = 300; top < 2300; top += 500) {
        print(page, "Northern quay\nOne vote\nfor each boat\nYes\nNo\nSpoilt votes", 300, top);
        print(page, "By letter", 1200, top);
        print(page, "By hand", 1400, top);
        // The numbers begin with the fourth line, "Yes", while their heads are level with the
        // first. Two lines of white lie between them, and name, figures and blank could look like
        // a card of its own. Four such tables follow each other down the page.
        for (int row = 3; row < 6; row++) {
            printBefore(page, std::to_string(10516 + 1037 * row), 1350, top + 50 * row);
            printBefore(page, std::to_string(251 + 37 * row), 1550, top + 50 * row);
            fill(page, boxAt(300, top + 50 * row - 6, 1260, 1));
        }
    }
    // The labels begin at 300 and the heads and numbers beyond 1000, so a region that begins
    // further right than 400 has been torn from its labels.
    for (const Box& text : textsAndTablesOf(page)) EXPECT_LT(text.left, 400) << text.top;
}

// On the reduced page, the lines of such a text touch.
TEST_F(RegionFinding, KeepsRowsWholeBesideDenseTexts) {
    BitImage page = blankPage();
    for (const int top : {300, 2000})
        for (int line = 0; line < 12; line++)
            print(page,
                  "When the evening came, the ships lay still before the harbour, and nobody spoke of it any more.",
                  300, top + 29 * line, 8, 8);
    for (int row = 0; row < 4; row++) {
        const int top = 1000 + 90 * row;
        print(page, "Marrow Island", 300, top);
        print(page, std::to_string(1148 + 97 * row), 1100, top);
        print(page, std::to_string(37 * row + 16), 1700, top);
    }
    // The two dense texts and the four rows between them. The rows have wide white between three
    // short entries and must not fall into columns.
    EXPECT_EQ(textsOf(page).size(), 3u);
}

TEST_F(RegionFinding, ReadsRowsOfTextsAcross) {
    const char* texts[] = {"The roof of the old mill was mended before the winter, and all broken tiles were replaced.",
                           "New nets",
                           "The harbour master asks for a lamp at the end of the quay, as two boats ran into it "
                           "last year. It burns oil.",
                           "Paint for the ferry and the two small boats", "Rope"};
    BitImage page = blankPage();
    for (int row = 0, top = 500; row < 14; row++) {
        // The two sides take the texts in different order: long beside short in the first row, the
        // same short word on both sides in the fifth.
        const std::string left = texts[row % 5], right = texts[(2 * row + 1) % 5];
        print(page, left, 300, top);
        print(page, right, 1200, top);
        print(page, std::to_string(13 + 7 * row) + ".50", 2150, top);
        // The longer side sets the height, at about 45 letters to a line: 100 letters take three
        // lines or 174 pixels with the white below, a single word takes 78.
        top += int(std::max(left.size(), right.size()) / 45 + 1) * 48 + 30;
    }
    // Each region has to hold the text on the left and the price on the right, however many lines
    // stand between.
    for (const Box& text : textsAndTablesOf(page)) EXPECT_TRUE(text.left < 400 && text.right > 2150) << text.top;
}

// Only the rulings tell these options and what they do from two lists.
TEST_F(RegionFinding, ReadsATableWithARuledHeadAcross) {
    for (const bool isRuled : {false, true}) {
        BitImage page = blankPage();
        print(page, "Option\nhelp of all kinds\nversion\nverbose and long\nquiet as can be\ndry without oil", 300, 620);
        print(page,
              "Description\nDisplays the text of the harbour\nPrints the number of the ship\n"
              "Tells of all that is being done\nKeeps all messages below deck\nDoes nothing, but tells what would",
              900, 620);
        // One ruling above the head, one between the head and the first option, and one below the
        // last. The words are the same with and without them.
        for (const int y : {600, 667, 920})
            if (isRuled) fill(page, boxAt(300, y, 1400, 3));
        print(page, paragraph, 300, 1200, 10, 6);
        // It has to hold both columns and to end above 1000. A region that ran on into the
        // paragraph at 1200 does not count as the table.
        const auto isTable = [](const Box& text) { return text.left < 400 && text.right > 1400 && text.bottom < 1000; };
        const std::vector<Box> texts = textsAndTablesOf(page);
        EXPECT_EQ(std::ranges::any_of(texts, isTable), isRuled);
        endPage();
    }
}

TEST_F(RegionFinding, KeepsTheHalvesOfATableTogether) {
    BitImage page = blankPage();
    // The columns are 130 apart but for 230 between the third and the fourth, so the widest white
    // lies inside the table. Values run from 10.4 to 96.4 and thus keep one width.
    for (int row = 0; row < 7; row++)
        for (const int left : {900, 1030, 1160, 1390, 1520, 1650, 1780})
            print(page, std::to_string(10 + (31 * row + left) % 87) + ".4", left, 600 + 44 * row, 9);
    EXPECT_EQ(textsOf(page).size(), 1u);
}

TEST_F(RegionFinding, PutsNumbersToTheNamesFarBeside) {
    BitImage page = blankPage();
    const std::string names = "Marrow Island Harbour and Bridge\nUpper Fallow Gardens and Museum\n"
                              "Eastwick by the Water and Castle\nHarbour Lane Bridge and Station\n";
    // Twelve names, each four repeated three times, level with the twelve years below.
    print(page, names + names + names, 300, 600);
    print(page, "1902\n1911\n1820\n1934\n1902\n1911\n1820\n1934\n1902\n1911\n1820\n1934", 1700, 600);
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 1u);
    // A single region could also mean that the years were lost, so it has to reach beyond their
    // left edge. More than 500 pixels of white may lie before them.
    EXPECT_GT(texts[0].right, 1700);
}

// They are as long as the shorter names, but one as long as the other.
TEST_F(RegionFinding, PutsTelephoneNumbersToTheirNames) {
    BitImage page = blankPage();
    for (int row = 0; row < 12; row++) {
        constexpr std::array names{"Thompson, Margaret", "Weston, Frederick", "Marrow, Elizabeth", "Harbour, Anna"};
        print(page, names[size_t(row) % 4], 300, 600 + 56 * row);
        // The ending runs from 331 to 958 and keeps three digits, so all twelve numbers have the
        // same length, while the names differ.
        print(page, "01632 960" + std::to_string(331 + 57 * row), 900, 600 + 56 * row);
    }
    EXPECT_EQ(textsAndTablesOf(page).size(), 1u);
}

// Without their dots they would be two texts beside each other. Some have faded.
TEST_F(RegionFinding, FollowsRowsOfDots) {
    const std::string plays = "The Harbour in Winter\nA Letter from Marrow Island\nGardens and Bridges",
                      players =
                          "Tobias Venn and Mary Okafor\nBen Marsh and others of the town\nAda Quill and her sister";
    for (const bool hasDots : {false, true}) {
        SCOPED_TRACE(hasDots);
        BitImage page = blankPage();
        print(page, plays, 300, 600);
        print(page, players, 1500, 600);
        // The dots follow at 24, but after the one at 1188 the next is 66 further on. The gap
        // comes about because 900 + 12 * 24 is 1188; another start or step would miss it.
        for (int line = 0; hasDots && line < 3; line++)
            for (int x = 900; x < 1480; x += x == 1188 ? 66 : 24) fill(page, boxAt(x, 628 + 46 * line, 3, 3));
        // With dots the titles and the players are read as rows of one region, without them as two
        // texts.
        EXPECT_EQ(textsOf(page).size(), hasDots ? 1u : 2u);
        endPage();
    }
}

TEST_F(RegionFinding, PutsLinesToWriteOnToTheirText) {
    for (const bool isAtFoot : {true, false}) {
        SCOPED_TRACE(isAtFoot);
        BitImage page = blankPage();
        print(page, "Signature", 300, 600);
        // At 660 the line lies at the foot of the word, which is printed at 600; at 720 it is 60
        // pixels further down and no longer belongs to it.
        fill(page, boxAt(500, isAtFoot ? 660 : 720, 1400, 2));
        print(page, paragraph, 300, 1200, 10, 6);
        // The region has to begin at the word, above 640, and to reach beyond 1800, where nothing
        // but the line can take it.
        const auto holdsBoth = [](const Box& text) { return text.top < 640 && text.left < 330 && text.right > 1800; };
        EXPECT_EQ(std::ranges::any_of(textsOf(page), holdsBoth), isAtFoot);
        endPage();
    }
}

TEST_F(RegionFinding, PutsTheLastLineToWriteOnToItsForm) {
    BitImage page = blankPage();
    print(page, paragraph, 300, 300);
    for (const int top : {800, 890, 980}) {
        print(page, "Street", 300, top);
        print(page, "Number", 1300, top);
        fill(page, boxAt(600, top + 44, 500, 3));
    }
    // The last line to write on covers rows 1024 to 1027. The words beside it begin at 980 and
    // have no tails, so the last region gets down to 1026 only with the line.
    EXPECT_GE(textsOf(page).back().bottom, 1026);
}

// Wide letters make long entries, and pieces of such a table pass for texts beside each other.
TEST_F(RegionFinding, KeepsRowsOfLongNamesWhole) {
    const std::string names = "Martin Fisher\nClara Bennett Russell\nRuth\nHenry Cooper\nMary Ann Hughes\n";
    const struct {
        const char* name;
        int lines;
        std::vector<int> columns;
        size_t texts;
    } cases[] = {{"table", 15, {300, 900, 1700}, 1}, {"index", 15, {300, 950, 1600}, 3}, {"songs", 10, {300, 1400}, 2}};
    // The same names serve all three cases. Columns at 300, 900 and 1700 stand unevenly and make
    // one table; at 300, 950 and 1600 they are 650 apart each time and make three texts, as in an
    // index. Two columns of ten names stay two.
    for (const auto& [name, lines, columns, texts] : cases) {
        SCOPED_TRACE(name);
        BitImage page = blankPage();
        std::string column;
        // Each turn adds five names, so the number of lines has to be a multiple of five.
        for (int i = 0; i < lines; i += 5) column += names;
        for (const int left : columns) print(page, column, left, 600, 11);
        EXPECT_EQ(textsOf(page).size(), texts);
        endPage();
    }
}

// Only rows are read across. What else has short lines beside it is read one after the other.
TEST_F(RegionFinding, KeepsListsApartFromWhatStandsBeside) {
    const std::string names = "Ada Quill\nTobias Venn\nJo Handle\nMary Okafor\nBen Marsh";
    BitImage lists = blankPage(), letter = blankPage(), table = blankPage(), addresses = blankPage(),
             numbered = blankPage();
    // The division by 40 puts the right lists at 32 and the left ones at 7, so their lines are 25
    // pixels out of step.
    for (int i = 0; i < 4; i++)
        for (const int left : {300, 1300}) print(lists, names, left, 600 + 330 * i + left / 40);
    print(letter, names, 200, 600, 8);
    for (int i = 0; i < 5; i++) print(letter, paragraph, 700, 500 + 300 * i, 10, 5);
    print(addresses, "Ada Quill\n12 Station Road\nUpper Fallow 48076", 300, 400);
    print(addresses, "Tobias Venn\n225 Mill Street\nEastwick 81666", 1300, 400);
    print(table, paragraph, 200, 600);
    print(table, "Cash\nLoans\nTotal", 1300, 770);
    print(table, "14,020\n45,866\n59,886", 1900, 770);
    // The numbers 1 to 10 stand 110 pixels before the ten names they belong to. Each list
    // therefore has a narrow lane within it besides the wide one between the lists.
    for (const int left : {300, 1300}) {
        print(numbered, "1.\n2.\n3.\n4.\n5.\n6.\n7.\n8.\n9.\n10.", left, 600);
        print(numbered, names + "\n" + names, left + 110, 600);
    }
    print(numbered, paragraph, 1300, 1400);
    const struct {
        const char* name;
        const BitImage& page;
        int gutter;
    } cases[] = {{"two lists", lists, 1000},
                 {"numbered lists", numbered, 1000},
                 {"two addresses", addresses, 1000},
                 {"names beside a letter", letter, 600},
                 {"table beside text", table, 1200}};
    for (const auto& [name, page, gutter] : cases) {
        SCOPED_TRACE(name);
        // No region may cross the gutter. It does not matter how many there are on either side, so
        // a list may be found in several pieces.
        for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < gutter || text.left > gutter);
        endPage();
    }
}

} // namespace
