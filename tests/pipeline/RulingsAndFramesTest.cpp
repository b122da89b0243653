/*
 * Paints small pages from rulings, dots and print, has them read, and checks which texts, tables,
 * rulings and pictures come out. Most of the drawing is plain arithmetic on a grid, so an expected
 * count or place follows from the numbers at the head of a test. textsOf does the reading: its
 * boxes are checked for number, extent and order, and the rulings and objects that the reading
 * leaves behind are queried after it and, where a loop calls endPage, before that call. Tests
 * about a single merging step listen through Pg_MergeWatch while textsOf runs. Several tests come
 * as pairs of pages that differ in one measure, so that they hold a limit from both sides.
 */
#include "engine/Rulings.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/RegionPage.h"
#include "pipeline/regions/MergingSteps.h"
#include "pipeline/tables/RowsOrTexts.h"
#include "repair/PageRepair.h"

#include <algorithm>

namespace {

// Columns of words and numbers must not be parted, whether the rows have rulings between them or
// only the uprights bound the columns. Both pages have to give a single text.
TEST_F(RegionFinding, ReadsARuledTableAsOne) {
    const std::string rows[][4] = {{"Item", "Quantity", "Price", "Total"},  {"Work gloves", "9", "89.87", "808.83"},
                                   {"Lamp oil", "4", "88.96", "355.84"},    {"Door handle", "9", "47.41", "426.69"},
                                   {"Garden hose", "6", "47.01", "282.06"}, {"Sum", "", "", "1873.42"}};
    constexpr int lefts[] = {200, 1030, 1490, 1810, 2260}, top = 680, pitch = 90;
    // Six rows of 90 put the lower end at 680 + 540 = 1220. It follows from the number of rows, so
    // a row can be added without changing anything else.
    const int bottom = top + pitch * int(std::size(rows));
    for (const bool hasLevelRulings : {true, false}) {
        SCOPED_TRACE(hasLevelRulings);
        BitImage page = blankPage();
        for (const int x : lefts) fill(page, boxAt(x, top, 4, bottom - top));
        // The end is included, so six rows get seven rulings, from 680 to 1220. Without level
        // rulings the condition fails at once and nothing is drawn.
        for (int y = top; hasLevelRulings && y <= bottom; y += pitch)
            fill(page, boxAt(lefts[0], y, lefts[4] - lefts[0], 4));
        // The last row has two empty cells, which are left blank; the table must hold together in
        // spite of that hole.
        for (size_t row = 0; row < std::size(rows); row++)
            for (size_t cell = 0; cell < 4; cell++)
                if (!rows[row][cell].empty())
                    print(page, rows[row][cell], lefts[cell] + 30, top + 22 + pitch * int(row), 10, 1);
        EXPECT_EQ(textsOf(page).size(), 1u);
        endPage();
    }
}

TEST_F(RegionFinding, TakesNoLineOfCloseLettersForARuling) {
    // At 480 dots to the inch, 6 points are 40 pixels and 7 points about 47, so the lines are
    // small in print but not in pixels.
    for (const double points : {6.0, 7.0}) {
        BitImage page = printPage(paragraph, {.font = serifFont, .points = points, .dpi = 480}).image;
        // The resolution noted on the page has to agree with the one it was printed at, or sizes
        // worked out from it would be wrong.
        page.xDpi = page.yDpi = 480;
        // The texts themselves don't matter here. The call is made because the rulings queried
        // next are those of the page just read.
        textsOf(page);
        EXPECT_TRUE(Eng_GetHorizontalRulings().empty()) << points;
        endPage();
    }
}

// In low rows they nearly touch the rulings above and below them.
TEST_F(RegionFinding, TakesNoColumnOfOnesForARuling) {
    constexpr int pitch = 42, rows = 20;
    BitImage page = blankPage();
    for (int row = 0; row <= rows; row++) fill(page, boxAt(300, 800 + pitch * row, 1500, 3));
    for (const int left : {300, 800, 1300, 1800}) fill(page, boxAt(left, 800, 3, pitch * rows));
    for (int row = 0; row < rows; row++) {
        print(page, "Barrels", 320, 798 + pitch * row, 8);
        // Each bar runs from 810 to 837 in a row whose rulings start at 800 and 842. That leaves 7
        // pixels of white above it and 5 below, so twenty bars in line look much like a broken
        // upright in the middle of a column.
        for (const int left : {1050, 1550}) fill(page, boxAt(left, 810 + pitch * row, 5, 27));
    }
    textsOf(page);
    // Only the uprights at 300, 800, 1300 and 1800 count. The two columns of bars at 1050 and 1550
    // would make it six.
    EXPECT_EQ(Eng_GetVerticalRulings().size(), 4u);
}

// Letters of the headings stand where the rulings would go on. One row between two headings is lower than a letter of
// large type.
TEST_F(RegionFinding, EndsRulingsAtHeadingsOverAllColumns) {
    constexpr int lefts[] = {300, 800, 1300, 1800}, pitch = 48, rows = 8;
    // Rows 3 and 5 are headings, which leaves row 4 alone between them as the shortest piece of
    // ruling to be found.
    const auto isHeading = [](int row) { return row == 3 || row == 5; };
    BitImage page = blankPage();
    for (int row = 0; row <= rows; row++) fill(page, boxAt(lefts[0], 800 + pitch * row, 1500, 3));
    for (const int left : lefts)
        for (int row = 0; row < rows; row++) {
            const int top = 800 + pitch * row;
            // The two outer rulings run past the headings without a break; only the inner two are
            // interrupted.
            const bool isOuter = left == lefts[0] || left == lefts[3];
            if (isOuter || !isHeading(row))
                fill(page, boxAt(left, top, 3, pitch));
            else
                fill(page, boxAt(left, top + 13, 4, 27));
            // The last ruling closes the table and has no cell to its right, so nothing is printed
            // there.
            if (left != lefts[3]) print(page, isHeading(row) ? "Barrels of oil and" : "Barrels", left + 20, top + 1, 8);
        }
    textsOf(page);
    // Maps the place of a ruling, in hundreds of pixels, to the heights of its pieces in rows.
    // Dividing by 100 forgives a ruling found a few pixels to the right of where it was drawn.
    std::map<int, std::vector<int>> pieces;
    for (const RulingRecord& ruling : Eng_GetVerticalRulings())
        pieces[ruling.box.left / 100].push_back((ruling.box.bottom - ruling.box.top + pitch / 2) / pitch);
    // The inner rulings fall into rows 0 to 2, row 4, and rows 6 and 7, hence 3, 1, 2. The vectors
    // are compared in order, so the pieces of one column must also come from top to bottom.
    EXPECT_EQ(pieces, (std::map<int, std::vector<int>>{{3, {8}}, {8, {3, 1, 2}}, {13, {3, 1, 2}}, {18, {8}}}));
}

// Word processors leave a hair of white where the rulings of a table meet.
TEST_F(RegionFinding, FindsTheSidesOfLowCellsThatEndShortOfTheirRulings) {
    constexpr int lefts[] = {640, 1010, 1190, 1440, 1830}, top = 600, pitch = 56;
    for (const int hair : {0, 1}) {
        BitImage page = blankPage();
        for (int row = 0; row <= 2; row++) fill(page, boxAt(lefts[0], top + pitch * row, lefts[4] - lefts[0], 2));
        for (const int left : lefts)
            for (int row = 0; row < 2; row++)
                fill(page, boxAt(left, top + pitch * row + 3 + hair, 1, pitch - 4 - 2 * hair));
        for (int row = 0; row < 2; row++)
            for (int cell = 0; cell < 4; cell++)
                print(page, row ? "6028" : "Butter", lefts[cell] + 40, top + 3 + pitch * row);
        textsOf(page);
        // Five and not ten: the two pieces of a side, one in each row, have to be found as one
        // ruling.
        EXPECT_EQ(Eng_GetVerticalRulings().size(), std::size(lefts)) << hair;
        endPage();
    }
}

// It is as large as a signature, with as many strokes.
TEST_F(RegionFinding, FindsTheRulingsOfASmallTable) {
    constexpr int lefts[] = {260, 620, 800, 980, 1150, 1330}, top = 600, pitch = 95, rows = 6;
    BitImage page = blankPage();
    for (int row = 0; row <= rows; row++) fill(page, boxAt(lefts[0], top + pitch * row, lefts[5] - lefts[0], 3));
    for (const int left : lefts) fill(page, boxAt(left, top, 3, pitch * rows));
    for (int row = 0; row < rows; row++)
        for (int cell = 0; cell < 5; cell++)
            print(page, cell ? "1931" : "Upper Weald", lefts[cell] + 8, top + 8 + pitch * row);
    textsOf(page);
    EXPECT_EQ(Eng_GetVerticalRulings().size(), std::size(lefts));
}

// They are as solid as the letters of a headline.
TEST_F(RegionFinding, TakesNoBarsOfAChartForLetters) {
    constexpr int left = 400, top = 600, width = 1100, height = 700, bar = 80;
    BitImage page = blankPage();
    // The base line and the two sides of the frame are drawn along with the top, so the bars stand
    // in a closed box.
    for (const int y : {0, height}) fill(page, boxAt(left, top + y, width, 2));
    for (const int x : {0, width}) fill(page, boxAt(left + x, top, 2, height + 2));
    for (int i = 0; i < 4; i++) {
        // The bars are 200 and 250 high by turns. Their feet stay on the base line at 1300, since
        // the top is reckoned from the height.
        const int rise = 200 + i % 2 * 50;
        fill(page, boxAt(left + 100 + 160 * i, top + height - rise, bar, rise));
    }
    textsOf(page);
    // The two are the sides of the frame. A bar taken for an upright would raise the number.
    EXPECT_EQ(Eng_GetVerticalRulings().size(), 2u);
}

// The stem of an I is as high as a short ruling.
TEST_F(RegionFinding, TakesNoStemOfAHeadlineForARuling) {
    BitImage page = blankPage();
    // The large type is what is tested; the paragraph below it gives the page ordinary letters to
    // compare with.
    print(page, "THE TIMES", 200, 300, 80, 8);
    print(page, paragraph, 220, 1000, 10, 6);
    textsOf(page);
    EXPECT_TRUE(Eng_GetVerticalRulings().empty());
}

TEST_F(RegionFinding, KeepsRuledTablesApart) {
    BitImage page = blankPage();
    // The tables run from 570 to 1023 and from 1270 to 1723, with the same columns. Their uprights
    // are in line, so only the gap and the paragraph at 1080 keep them apart.
    for (const int top : {570, 1270}) {
        for (int row = 0; row < 5; row++) {
            for (int column = 0; column < 3; column++)
                print(page, column ? "08:30" : "Harbour Lane", 300 + 600 * column, top + 25 + 90 * row);
            fill(page, {.left = 270, .top = top + 90 * row, .right = 2073, .bottom = top + 90 * row + 3});
        }
        // The loop over the rows draws the ruling above each of them, so the one that closes the
        // table is drawn here.
        fill(page, {.left = 270, .top = top + 450, .right = 2073, .bottom = top + 453});
        for (int i = 0; i < 4; i++)
            fill(page, {.left = 270 + 600 * i, .top = top, .right = 273 + 600 * i, .bottom = top + 453});
    }
    print(page, paragraph.substr(0, 150), 300, 1080, 10, 6);
    const std::vector<Box> texts = textsOf(page);
    // Has to stop the test, as the lines below read three elements.
    ASSERT_EQ(texts.size(), 3u);
    // With the next line, this makes the order table, paragraph, table, and lets no box reach into
    // the one after it.
    EXPECT_LT(texts[0].bottom, texts[1].top);
    EXPECT_LT(texts[1].bottom, texts[2].top);
}

// The second one stands over an empty place, and the third under two words.
TEST_F(RegionFinding, FindsTheCellsOfADottedTable) {
    constexpr int lefts[] = {270, 700, 860, 1330}, top = 600, pitch = 90;
    BitImage page = blankPage();
    for (int row = 0; row <= 6; row++)
        for (int x = lefts[0]; x < lefts[3]; x += 6) fill(page, boxAt(x, top + pitch * row, 2, 2));
    for (const int x : lefts)
        for (int y = top; y < top + 6 * pitch; y += 6) fill(page, boxAt(x, y, 2, 2));
    for (int row = 0; row < 6; row++) {
        // Two lines stand in the first cell, starting 24 pixels above the single lines of its
        // neighbours, so the lines of a row are not level.
        print(page, "Jacob Finch, pilot\nYoung Berg, gunner", lefts[0] + 12, top + 2 + pitch * row, 9);
        print(page, "Quay " + std::to_string(row), lefts[1] + 12, top + 26 + pitch * row, 9);
        print(page, "Boats, nets and ropes", lefts[2] + 12, top + 26 + pitch * row, 9);
    }
    const std::optional<BitImage> solid = withSolidRulings(page, findLetters(page));
    // An empty result would mean that no dotted rulings were found, and it must not be
    // dereferenced below.
    ASSERT_TRUE(solid);
    EXPECT_EQ(textsOf(*solid).size(), 1u);
    const auto isCell = [](int zone) { return Obj_At(zone)->type == ObjectType::Chained; };
    // Six rows of three columns make 18 cells. The whole table is still one text, so the cells are
    // looked for among the zones.
    EXPECT_EQ(std::ranges::count_if(Obj_Handles(Select::Zone), isCell), 18);
}

// So that none is read with the text beside them, and no table column by column
TEST_F(RegionFinding, JoinsTheEntriesBetweenTwoRulings) {
    constexpr int left = 1280, top = 600, width = 1100;
    const std::vector<std::string> row = {"Eastwick", "1931", "1931"};
    const std::string text =
        "When the evening\ncame, the ships\nlay still by the old\nharbour, and not\none man spoke.";
    const std::string labels = "Barrels of the very best oil\nBales of fine English cloth\n"
                               "Letters from the old harbour\nBarrels of the very best oil\n"
                               "Bales of fine English cloth\nLetters from the old harbour";
    const std::string years = "1931\n1869\n1902\n1877\n1912\n1890";
    const struct {
        const char* name;
        std::vector<std::string> entries;
        // shift moves the lower ruling to the right, out of line with the upper one; uprights is
        // the number of rulings between the two, counted from the left.
        int rows, shift, uprights;
        bool isBesideText, areJoined;
    } cases[] = {{"in line", row, 3, 0, 0, true, true},
                 {"out of line", row, 3, 48, 0, true, false},
                 {"with uprights between them", row, 3, 0, 3, true, true},
                 {"far apart, with uprights", row, 8, 0, 3, false, true},
                 {"long labels, with uprights", {labels, years}, 1, 0, 2, true, true},
                 {"a list", {"Eastwick"}, 3, 0, 0, true, true},
                 {"texts side by side", {text, text}, 1, 0, 0, true, false}};
    for (const auto& [name, entries, rows, shift, uprights, isBesideText, areJoined] : cases) {
        BitImage page = blankPage();
        // Few rows still get 360 pixels between the rulings: three rows need 45 + 255 = 300 and
        // are given 360, while eight rows take 725.
        const int distance = std::max(45 + 85 * rows, 360);
        for (int i = 0; isBesideText && i < 3; i++) print(page, paragraph, 200, 300 + 420 * i);
        for (int i = 0; i < rows; i++)
            for (size_t column = 0; column < entries.size(); column++)
                print(page, entries[column], left + 20 + width / int(entries.size()) * int(column), top + 30 + 85 * i);
        fill(page, boxAt(left, top, width, 3));
        fill(page, boxAt(left + shift, top + distance, width, 3));
        for (int i = 0; i < uprights; i++)
            fill(page, boxAt(left + width / int(entries.size()) * (i + 1) - 40, top, 3, distance));
        bool haveJoined = false;
        Pg_MergeWatch() = [&](std::string_view step, int region, int) {
            // Steps of the same name can report other regions, so only one that reports a level
            // ruling counts. The results add up over all calls, as one page may cause many.
            haveJoined |= step == "ruled frames" && Obj_At(region)->objectClass == Select::HorizontalRuling;
        };
        textsOf(page);
        // The watch holds a reference to haveJoined, which ends with this pass, so it must be
        // taken off before then.
        Pg_MergeWatch() = nullptr;
        EXPECT_EQ(haveJoined, areJoined) << name;
        endPage();
    }
}

// Letters that stand far apart, as in the price below the name of a newspaper, may be several regions.
TEST_F(RegionFinding, JoinsThePiecesOfALineBetweenTwoRulings) {
    const std::string price = "Two pence";
    // A single ruling above the line is the counterpart: without one below, the step must not
    // happen.
    for (const int rulings : {1, 2}) {
        BitImage page = blankPage();
        print(page, paragraph, 200, 1000);
        for (size_t i = 0; i < price.size(); i++)
            if (price[i] != ' ') print(page, price.substr(i, 1), 300 + 50 * int(i), 600);
        // The rulings are at 580 and 670, with the letters at 600 between them.
        for (int i = 0; i < rulings; i++) fill(page, boxAt(200, 580 + 90 * i, 840, 3));
        bool haveJoined = false;
        Pg_MergeWatch() = [&](std::string_view step, int, int) { haveJoined |= step == "lines between rulings"; };
        textsOf(page);
        Pg_MergeWatch() = nullptr;
        EXPECT_EQ(haveJoined, rulings == 2);
        endPage();
    }
}

TEST_F(RegionFinding, JoinsAHeadingWithTheRulingThatItStandsOn) {
    // The heading stays at 400 and the ruling moves from 465 to 515. At the greater distance the
    // two must stay separate.
    for (const int gap : {10, 60}) {
        BitImage page = blankPage();
        print(page, "Boats and Gardens", 300, 400, 14);
        fill(page, boxAt(300, 455 + gap, 400, 4));
        print(page, paragraph, 300, 700);
        bool haveJoined = false;
        Pg_MergeWatch() = [&](std::string_view step, int, int) { haveJoined |= step == "text on rulings"; };
        textsOf(page);
        Pg_MergeWatch() = nullptr;
        EXPECT_EQ(haveJoined, gap == 10) << gap;
        endPage();
    }
}

TEST_F(RegionFinding, MakesNoTableOfTheRulingsInASideColumn) {
    BitImage page = blankPage();
    for (int i = 0; i < 5; i++) print(page, paragraph, 200, 300 + 420 * i, 10, 4.5);
    // The middle ruling is 1000 above the last one, with nothing in between but the two words at
    // 1440. Taken as one table, the three would span 1200 pixels.
    for (const int y : {300, 500, 1500}) fill(page, boxAt(1650, y, 650, 3));
    print(page, "Price in June\nMarket value", 1650, 330);
    print(page, "46.64\n9,803", 2150, 330);
    print(page, "Share", 1650, 1440);
    print(page, "value", 2150, 1440);
    // Texts left of 1600 belong to the main column and may be as high as they like. One in the
    // side column must stay below 300, which a region over all three rulings could not.
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.left < 1600 || text.bottom - text.top < 300) << text.top;
}

TEST_F(RegionFinding, MakesNoTableOfTextsBetweenRulings) {
    // The same three texts stand between two long rulings, first bare and then each in a frame of
    // its own. Neither makes them cells of one table.
    for (const bool haveFrames : {false, true}) {
        BitImage page = blankPage();
        for (const int y : {600, 960}) fill(page, boxAt(200, y, 2004, 4));
        for (const int left : {200, 902, 1604}) {
            print(page, "Harbour\nWhen the evening came, the ships lay still and slept.", left + 30, 650, 10, 1.8);
            if (!haveFrames) continue;
            // The frames reach from 625 to 939 and the rulings stand at 600 and 960, so about 21
            // pixels of white part them and no frame is closed by a long ruling.
            for (const int x : {left, left + 600}) fill(page, boxAt(x, 625, 4, 310));
            for (const int y : {625, 935}) fill(page, boxAt(left, y, 604, 4));
        }
        for (const int left : {300, 1400}) print(page, paragraph, left, 1400);
        // Three texts between the rulings and two paragraphs below them. Tables are counted as
        // well, so a table in place of the three would show.
        EXPECT_EQ(textsAndTablesOf(page).size(), 5u) << haveFrames;
        endPage();
    }
}

// Its lines would be cut where those of the cells end.
TEST_F(RegionFinding, MakesNoTableOfWhatStandsBesideAText) {
    BitImage dusty = blankPage(), stamped = blankPage();
    for (BitImage* page : {&dusty, &stamped}) {
        print(*page, paragraph + " " + paragraph + " " + paragraph, 300, 300, 11, 5.5);
        print(*page, paragraph, 300, 1000, 11, 6.5);
    }
    // The specks wander by up to 6 pixels, as dirt does: y = 320 gives 320 % 7 = 5 and so 2125,
    // the next gives 2126 and the third 2120.
    for (int y = 320; y < 900; y += 57) fill(dusty, boxAt(2120 + y % 7, y, 6, 6));
    // Nine single letters, 63 apart, make a narrow column beside the lines, which could pass for
    // the second column of a table.
    for (int i = 0; i < 9; i++) print(stamped, std::string(1, char('A' + i)), 2100, 300 + 63 * i, 14);
    for (const BitImage& page : {dusty, stamped}) {
        textsOf(page);
        for (const int zone : Obj_Handles(Select::ZonesInOrder)) {
            const RegionObject& object = *Obj_At(zone);
            // Not every zone need have a layout, so the pointer is tested first; a zone without
            // one is no cell and passes.
            EXPECT_FALSE(object.layout && object.layout->values.flags & LayoutFlag::Cell);
        }
    }
}

TEST_F(RegionFinding, LeavesTheRimsOfARulingOutOfTheText) {
    BitImage page = blankPage();
    print(page, paragraph, 200, 300, 10, 4.5);
    for (int i = 0; i < 3; i++) print(page, paragraph, 1650, 300 + 500 * i, 10, 2);
    fill(page, boxAt(1600, 300, 7, 1500));
    // The ruling ends at 1607 and the rims begin at 1608. One column of white keeps them from
    // being part of it, so they have to be dropped on their own account.
    for (int y = 330; y < 1700; y += 170) fill(page, boxAt(1608, y, 7, 60));
    // The rims lie between 1608 and 1615. A text that took one in would reach past 1600 from the
    // left or start before 1630 on the right.
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1600 || text.left > 1630) << text.left;
}

// The head of the table stands close under its ruling, far from the frame.
TEST_F(RegionFinding, ADottedFrameTakesNoTextFromOtherRulings) {
    BitImage page = blankPage();
    // Dots of 3 pixels every 12 make a square of 900 that starts at 1500, about 1100 pixels below
    // the last solid ruling.
    for (int step = 0; step < 900; step += 12)
        for (const int side : {0, 900}) {
            fill(page, boxAt(300 + step, 1500 + side, 3, 3));
            fill(page, boxAt(300 + side, 1500 + step, 3, 3));
        }
    for (const int y : {296, 402}) fill(page, boxAt(300, y, 1200, 2));
    print(page, "Names of the ships\nand their harbours", 320, 300);
    print(page, paragraph, 400, 1600, 10, 2);
    const std::optional<BitImage> solid = withSolidRulings(page, findLetters(page));
    // The first line of the head was printed at 300, so a first text that starts at 348 or lower
    // has lost it. Both value and at throw when there is nothing to return, which fails the test
    // instead of reading what isn't there.
    EXPECT_LT(textsOf(solid.value()).at(0).top, 348);
}

// Its bars are neither rulings nor letters, though some touch the number below them.
TEST_F(RegionFinding, TakesABarCodeForOnePicture) {
    BitImage page = blankPage();
    // Widths repeat after four bars (4, 6, 8, 10) and steps after three (10, 14, 18), so the
    // pattern recurs after twelve. Bar 3 is 10 wide and the next starts 10 further on: those two
    // run together without white.
    for (int i = 0, x = 500; i < 60; x += 10 + i++ % 3 * 4) fill(page, boxAt(x, 790, 4 + i % 4 * 2, 220));
    // The number starts at 1002 while the bars end at 1010, so the two overlap.
    print(page, "4007 4425 9885", 700, 1002);
    print(page, paragraph, 400, 1400, 10, 4);
    // Dividing by 10 allows for a few pixels: the last text has to start between 1400 and 1409,
    // where the paragraph was printed, and so holds nothing of the bars.
    EXPECT_EQ(textsOf(page).back().top / 10, 140);
    EXPECT_EQ(Obj_Handles(Select::Picture).size(), 1u);
}

TEST_F(RegionFinding, KeepsTextInTheCellsOfATable) {
    BitImage page = blankPage();
    for (int i = 0; i < 3; i++)
        for (int k = 0; k < 3; k++) print(page, paragraph, 300 + 600 * i, 600 + 500 * k, 8, 1.8);
    for (int i = 0; i < 4; i++) {
        fill(page, {.left = 270 + 600 * i, .top = 570, .right = 273 + 600 * i, .bottom = 2070});
        fill(page, {.left = 270, .top = 570 + 500 * i, .right = 2073, .bottom = 573 + 500 * i});
    }
    const std::vector<Box> texts = textsOf(page);
    // Texts of neighbouring cells start 600 apart, so one that ran across a ruling would be too
    // wide to count. More than nine are accepted, since a cell may be read as several texts.
    EXPECT_GE(std::ranges::count_if(texts, [](const Box& text) { return text.right - text.left < 600; }), 9);
}

// More white lies between the heads and the texts than the heads are high.
TEST_F(RegionFinding, FindsHighCellsBelowLowHeads) {
    // The first row is 70 high and the other two are 720, with texts that start 180 below their
    // rulings.
    constexpr int rows[] = {570, 640, 1360, 2080}, width = 600;
    BitImage page = blankPage();
    for (const int top : rows) fill(page, boxAt(270, top, 3 * width, 3));
    for (int i = 0; i < 4; i++) fill(page, boxAt(270 + width * i, rows[0], 3, rows[3] - rows[0]));
    for (int i = 0; i < 3; i++) {
        print(page, "Harbour", 300 + width * i, rows[0] + 14);
        for (const int top : {rows[1], rows[2]}) print(page, paragraph, 300 + width * i, top + 180, 8, 1.8);
    }
    // Three heads and six texts, none joined with another.
    EXPECT_EQ(textsOf(page).size(), 9u);
}

TEST_F(RegionFinding, ReadsRuledCardsOneByOne) {
    constexpr int width = 900, height = 650, rows = 4;
    BitImage page = blankPage();
    for (int i = 0; i <= rows; i++) fill(page, boxAt(270, 300 + height * i, 2 * width, 3));
    for (int i = 0; i < 3; i++) fill(page, boxAt(270 + width * i, 300, 3, rows * height));
    for (int i = 0; i < 2 * rows; i++) {
        // Cards are numbered along the rows: the remainder of i chooses the column and i / 2 the
        // row.
        const int left = 500 + width * (i % 2), top = 380 + height * (i / 2);
        print(page, "Whitfield", left - 40, top, 12);
        print(page, "Ashdown\nWest Parade\nRedhill", left, top + 130, 8, 1.5);
    }
    std::vector<int> cards;
    // Works the number of the card back from the box: a text at top 1030 in the right column gives
    // (1030 - 300) / 650 * 2 + 1 = 3. A card may give several texts, as equal numbers in a row
    // still count as sorted.
    for (const Box& text : textsOf(page)) cards.push_back((text.top - 300) / height * 2 + (text.left > 270 + width));
    EXPECT_TRUE(std::ranges::is_sorted(cards)) << testing::PrintToString(cards);
}

// The rims of their rulings hold letters, too.
TEST_F(RegionFinding, KeepsTablesWithCloseRulings) {
    constexpr int rows = 44, height = 54, width = 500;
    BitImage page = blankPage();
    for (int row = 0; row <= rows; row++) fill(page, boxAt(250, 300 + height * row, 3 * width, 2));
    for (int i = 0; i <= 3; i++) fill(page, boxAt(250 + width * i, 300, 2, height * rows));
    for (int i = 0; i < 3 * rows; i++)
        print(page, i % 4 ? "Ashdown" : "Whitfield", 270 + width * (i % 3), 308 + height * (i / 3));
    EXPECT_EQ(textsOf(page).size(), 1u);
}

// Their sides are no higher than large letters.
TEST_F(RegionFinding, ReadsTheBoxesOfAFormOneByOne) {
    BitImage page = blankPage();
    print(page, paragraph, 270, 250, 10, 6);
    constexpr int top = 600, pitch = 96;
    std::vector<Point> places;
    for (int row = 0; row <= 3; row++) fill(page, boxAt(270, top + pitch * row, 1802, 2));
    // The inner sides move from row to row, from 800 and 1500 in the first to 1000 and 1400 in the
    // last, so the boxes form no columns as those of a table would.
    for (int row = 0; row < 3; row++)
        for (const int left : {270, 800 + 100 * row, 1500 - 50 * row, 2070}) {
            fill(page, boxAt(left, top + pitch * row, 2, pitch));
            // The last side closes the row and has no box to its right.
            if (left == 2070) continue;
            print(page, "Name of the vessel", left + 25, top + pitch * row + 6, 7);
            print(page, "Aurora", left + 25, top + pitch * row + 42);
            // A point 100 to the right of the side and halfway down the box; the text of the box
            // must cover it.
            places.push_back({left + 100, top + pitch * row + pitch / 2});
        }
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 1 + places.size());
    // The paragraph comes first, hence i + 1. The index also holds the order: boxes go from left
    // to right and then down.
    for (size_t i = 0; i < places.size(); i++)
        EXPECT_TRUE(Box_Contains(texts[i + 1], boxAt(places[i].x, places[i].y, 1, 1))) << i;
}

// The rulings of each column have heights of their own, those of a table are level in all of them.
TEST_F(RegionFinding, PartsATableFromTheRuledColumnCloseToIt) {
    constexpr int left = 300, right = 1160, width = 820, top = 600, line = 36;
    constexpr double points = 7;
    for (const bool isOneTable : {false, true}) {
        BitImage page = blankPage();
        for (const int above : {top - 40, top - 76, top - 112}) {
            print(page, "Price in 1869: 14.50", left, above, points);
            printBefore(page, "35.00", left + width, above, points);
            printBefore(page, "Master of the harbour: Anne Fisher", right + width, above, points);
        }
        for (int row = 0; row < 18; row++) {
            print(page, "Barrels of oil", left, top + line * row, points);
            for (const int end : {left + 670, left + width}) printBefore(page, "1931", end, top + line * row, points);
        }
        print(page, "They lay still before the old harbour, and nobody spoke of them any more.", right, top, points,
              2.7);
        for (int i = 0; i < 4; i++) {
            // On one page the rulings on the right are level with those on the left, at 596, 812,
            // 1028 and 1244. On the other they have a closer pitch of their own, at 720, 828, 936
            // and 1044.
            const int ruling = top - 4 + 6 * line * i, other = isOneTable ? ruling : top + 120 + 3 * line * i;
            fill(page, boxAt(left, ruling, width, 3));
            fill(page, boxAt(right, other, width, 3));
            print(page, "Boats and gardens\nThey lay still before the old harbour.", right, other + 10, points);
            printBefore(page, "35", right + width, other + 10, points);
        }
        const auto runsAcross = [](const Box& text) {
            // The three lines above the table may be joined across both sides in either case;
            // asking for a bottom below 800 keeps them from deciding the test.
            return text.left < 500 && text.right > 1500 && text.bottom > 800;
        };
        EXPECT_EQ(std::ranges::any_of(textsAndTablesOf(page), runsAcross), isOneTable);
        endPage();
    }
}

// All lines are double-spaced, those of the text as far from the parties as from each other.
TEST_F(RegionFinding, PartsTheSidesOfARuledCaption) {
    BitImage page = blankPage();
    const char* parties[] = {"MARY OKAFOR,", "Plaintiff,", "against", "EDWIN MARSH,", "Defendant."};
    for (int i = 0; i < 5; i++) print(page, parties[i], 300 + i % 2 * 200, 400 + 100 * i);
    for (int i = 0; i < 3; i++) print(page, "Number 104" + std::to_string(i), 1350, 400 + 100 * i);
    // The upright ends at 870 and the level ruling covers 867 to 870 up to 1243, so the two meet
    // in a corner below the left side only.
    fill(page, boxAt(1240, 380, 3, 490));
    fill(page, boxAt(300, 867, 943, 3));
    // Each line takes a window of 75 letters that starts 7 further on, so the lines differ. The
    // last one starts at 133, and substr throws if the paragraph is shorter than that.
    for (size_t i = 0; i < 20; i++) print(page, paragraph.substr(7 * i, 75), 300, 900 + 100 * int(i), 10, 7);
    for (const Box& text : textsOf(page))
        EXPECT_TRUE(text.top > 840 || (text.bottom < 900 && (text.right < 1240 || text.left > 1240))) << text.top;
}

// On the reduced page they run into the rulings above and below them, and into the one beside them.
TEST_F(RegionFinding, NumbersInLowRowsAreNeitherRulingsNorPictures) {
    constexpr int columns[] = {200, 900, 1700, 2200}, rows = 70;
    const auto tableOf = [&](int top, int height) {
        BitImage page = blankPage();
        for (const int x : columns) fill(page, boxAt(x, top, 1, rows * height));
        for (int row = 0; row <= rows; row++) {
            const int y = top + row * height;
            fill(page, boxAt(columns[0], y, columns[3] - columns[0], 1));
            // The last pass only closes the table with a ruling, so 70 rows have 71 rulings.
            if (row == rows) break;
            print(page, row % 2 ? "TOTAL" : "LINDEN, ADA", columns[0] + 8, y - 8, 8, 2, sans);
            // The remainder keeps the amounts between 100 and 899, so all have three digits before
            // the point and the same length: row 1 gives $137.25.
            print(page, "$" + std::to_string(100 + row * 37 % 800) + ".25", columns[3] - 124, y - 8, 8, 2, sans);
        }
        return page;
    };
    for (const int height : {29, 31})
        for (const int top : {400, 403}) {
            const std::vector<Box> texts = textsOf(tableOf(top, height));
            // Tries the middle of every row, 60 pixels before the last upright and so within the
            // number. Which text covers the point doesn't matter, only that no number is lost.
            for (int y = top + height / 2; y < top + rows * height; y += height)
                EXPECT_TRUE(std::ranges::any_of(
                    texts, [&](const Box& text) { return Box_Contains(text, boxAt(columns[3] - 60, y, 1, 1)); }))
                    << top << ' ' << height << ' ' << y;
            EXPECT_TRUE(Obj_Handles(Select::Picture).empty()) << top << ' ' << height;
            endPage();
        }
}

TEST_F(RegionFinding, TellsHatchingFromLowRows) {
    constexpr int left = 300, top = 900, width = 1500, pitch = 24, rows = 60;
    for (const bool hasPrint : {false, true})
        for (const bool hasColumns : {false, true}) {
            BitImage page = blankPage();
            print(page, paragraph, left, 300, 10, 6);
            for (int row = 0; row <= rows; row++) fill(page, boxAt(left, top + row * pitch, width, 1));
            // The step decides how many uprights there are: four when the width is cut in three,
            // otherwise just the two edges.
            for (int x = left; x <= left + width; x += hasColumns ? width / 3 : width)
                fill(page, boxAt(x, top, 1, rows * pitch));
            for (int row = 0; hasPrint && row < rows; row++)
                print(page, "LINDEN, ADA", left + 50, top + row * pitch, 5, 2, sans);
            textsOf(page);
            // Sixty empty rows without columns are taken for a picture. Either print in the rows
            // or uprights between them is enough to make it a table, and then no picture may be
            // found.
            const size_t pictures = hasPrint || hasColumns ? 0 : 1;
            EXPECT_EQ(Obj_Handles(Select::Picture).size(), pictures) << hasPrint << hasColumns;
            endPage();
        }
}

TEST_F(RegionFinding, ReadsTheBoxesOfAChartOneByOne) {
    const struct {
        const char* text;
        int height;
        size_t texts; // low boxes beside each other make rows
    } cases[] = {{"Ada Quill (000131923)\nField Sales Manager\n4/9/1963", 220, 4}, {"Ada Quill (000131923)", 90, 1}};
    for (const auto& [text, height, texts] : cases) {
        SCOPED_TRACE(text);
        BitImage page = blankPage();
        for (int i = 0; i < 4; i++) {
            const Box box = boxAt(300 + i % 2 * 900, 400 + i / 2 * 300, 700, height);
            // The sides are single dots every 4 pixels, and both ends are included so that the
            // corners are closed.
            for (int x = box.left; x <= box.right; x += 4)
                for (const int y : {box.top, box.bottom}) fill(page, boxAt(x, y, 1, 1));
            for (int y = box.top; y <= box.bottom; y += 4)
                for (const int x : {box.left, box.right}) fill(page, boxAt(x, y, 1, 1));
            print(page, text, box.left + 150, box.top + 30);
        }
        // High boxes give four texts. Those only 90 high stand 210 apart from the row below and
        // still give one text for all four.
        EXPECT_EQ(textsOf(page).size(), texts);
        endPage();
    }
}

// Their lines stand in rows, as those of a table do.
TEST_F(RegionFinding, KeepsAdvertisementsInTheirFrames) {
    BitImage page = blankPage();
    for (int column = 0; column < 3; column++)
        for (int row = 0; row < 4; row++) {
            // The columns have pitches of 230, 240 and 250. Frames start level in the first row,
            // but in the fourth they are at 990, 1020 and 1050.
            const int left = 200 + 700 * column, top = 300 + (230 + 10 * column) * row;
            for (const int x : {left, left + 660}) fill(page, boxAt(x, top, 3, 200));
            for (const int y : {top, top + 200}) fill(page, boxAt(left, y, 663, 3));
            // Alternate rows set their lines near the left side or 300 further in, so the lines of
            // one column have no common left edge.
            print(page, "Eastwick Bakery\n12 Station Road\n(401) 555-0992", left + (row % 2 ? 30 : 300), top + 30);
        }
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 12u);
    for (size_t i = 0; i < texts.size(); i++) {
        // The frames are 700 apart, so the middle of a text divided by 700 gives its column. Four
        // texts of a column follow each other before the next column begins.
        EXPECT_EQ((texts[i].left + texts[i].right) / 2 / 700, int(i / 4)) << i;
        // Dividing by the smallest pitch serves for all columns: the last text of the third starts
        // at about 1080, and 780 / 230 is still 3.
        EXPECT_EQ((texts[i].top - 300) / 230, int(i % 4)) << i;
    }
}

// Some of their lines stand in rows by chance.
TEST_F(RegionFinding, ReadsAdvertisementsByColumns) {
    // The left column has a pitch of 290 and the right one of 257, so their lines drift past each
    // other; the three shifts vary which of them happen to be level.
    for (const int shift : {0, 30, 60}) {
        BitImage page = blankPage();
        for (int i = 0; i < 7; i++) {
            print(page, "Little Moor Dairy\nFresh every morning\nWe deliver\n(550) 623-6898", 400 + i % 2 * 100,
                  300 + 290 * i);
            print(page, "Handle Hardware\nNew and used\n217 High Street", 1500 - i % 3 * 100, 300 + shift + 257 * i);
        }
        const std::vector<Box> texts = textsOf(page);
        // Texts of the left column must all come before the others. A single text over both
        // columns would pass this as well, and so the next check asks that the last one lie wholly
        // on the right.
        EXPECT_TRUE(std::ranges::is_partitioned(texts, [](const Box& text) { return text.right < 1200; })) << shift;
        EXPECT_GT(texts.back().left, 1200) << shift;
        endPage();
    }
}

} // namespace
