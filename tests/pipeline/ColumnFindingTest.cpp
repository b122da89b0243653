/*
 * Draws pages of columns, lists, tables and rulings and checks which text boxes and white gutters
 * are found on them. A test typically prints at fixed places on a blank page, hands it to a helper
 * such as textsOf or guttersOf, and compares the boxes with limits taken from those same places,
 * so moving a column means moving its limits too. Tests that draw several pages call endPage after
 * each. The Gutters tests need no page: they give hand-made lanes to guttersAmong and runsBetween.
 */
#include "imaging/rects/BoxSize.h"
#include "pipeline/RegionPage.h"
#include "pipeline/tables/RowsOrTexts.h"

#include <algorithm>
#include <sstream>

namespace {

TEST_F(RegionFinding, PartsColumnsButNotParagraphs) {
    BitImage page = blankPage();
    print(page, "Boats and Gardens", 200, 200, 24, 6);
    print(page, paragraph, 200, 500);
    print(page, paragraph, 1250, 523);
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 3u);
    // The checks go by index and so rely on the order of the result: the heading first, then the
    // left column, then the right one.
    EXPECT_LT(texts[0].bottom, 400);
    EXPECT_LT(texts[1].right, 1200);
    EXPECT_GT(texts[2].left, 1200);
}

TEST_F(RegionFinding, PartsColumnsOfAFaxOfAnyHeight) {
    BitImage page = blankPage();
    print(page, paragraph, 200, 500);
    print(page, paragraph, 1250, 523);
    page.xDpi = 200;
    page.yDpi = 100;
    page.height /= 2;
    // Keeps every second row, as the lower yDpi demands: row 100 gets what was row 200. Going
    // downwards works in place, because row 2y is read before the loop comes to overwrite it.
    for (size_t y = 0, row = size_t(page.bytesPerRow); y < size_t(page.height); y++)
        std::copy_n(&page.rows[2 * y * row], row, &page.rows[y * row]);
    // 1025 is 32 * 32 + 1, so rounding up to a multiple of 32 gives 1056, well past the last row.
    page.height = 1025; // the reduced page has more, a multiple of 32
    EXPECT_EQ(textsOf(page).size(), 2u);
}

TEST_F(RegionFinding, PartsColumnsOfWhichOneStandsOnATint) {
    BitImage page = blankPage();
    for (const int left : {260, 1400})
        for (int i = 0; i < 5; i++) print(page, paragraph, left, 350 + 420 * i);
    // The tint has dots of 4 by 4 pixels in steps of 6, so 16 of 36 pixels are ink. It ends at x =
    // 1199 and thus lies under the column at 260, but not under the one at 1400.
    for (int y = 300; y < 2500; y++)
        for (int x = 200; x < 1200; x++)
            if (x % 6 < 4 && y % 6 < 4) fill(page, {.left = x, .top = y, .right = x, .bottom = y});
    EXPECT_EQ(textsOf(page).size(), 2u);
}

// As in newspapers, with what is left of a thin ruling between them
void printThreeColumns(BitImage& page, int gutter) {
    // Each line comes in two parts: the first is printed from the left edge of its column and the
    // last word up against the right edge, so both edges are straight, as in justified print.
    const std::pair<const char*, const char*> lines[] = {{"When the evening came the old", "ships"},
                                                         {"lay still before the harbour and", "no"},
                                                         {"one spoke of the storm that had", "cost"},
                                                         {"them forty barrels, some bales", "and"},
                                                         {"a box of letters. Nobody asked", "what"}};
    constexpr int width = 760;
    for (int i = 0; i < 90; i++) {
        // Piece i goes to column i % 3 and row i / 3, which makes 30 rows from 400 down to 1908.
        // With a gutter of 28 the columns begin at 100, 888 and 1676.
        const int left = 100 + i % 3 * (width + gutter), top = 400 + i / 3 * 52;
        // 7 is no multiple of 3, so the texts shift against each other from row to row and column
        // to column. The remainders 5 and 6 fall back to the first two lines.
        const auto& [line, lastWord] = lines[i % 7 % 5];
        print(page, line, left, top);
        printBefore(page, lastWord, left + width, top);
        // Bits of the ruling stand before the second and third column, in the middle of the
        // gutter, and every fourth piece goes without one, so the ruling is broken. With a gutter
        // of 28, the bits of the first gutter are at x = 874.
        if (i % 3 && i % 4) fill(page, boxAt(left - gutter / 2, top, 1, 40));
    }
}

TEST_F(RegionFinding, PartsColumnsThatStandNoFurtherApartThanWords) {
    BitImage page = blankPage();
    printThreeColumns(page, 28);
    EXPECT_EQ(textsOf(page).size(), 3u);
}

TEST_F(RegionFinding, PartsNarrowColumnsBesideAnInitial) {
    BitImage page = blankPage();
    printThreeColumns(page, 28);
    // The black boxes stand for initials. They begin at x = 888, the left edge of the second
    // column, and level with lines: 608 is 400 + 4 * 52 and 1388 is 400 + 19 * 52. Being 140 high,
    // each reaches over the beginnings of three lines.
    for (const int top : {608, 1388}) fill(page, boxAt(100 + 788, top, 60, 140));
    EXPECT_EQ(textsOf(page).size(), 3u);
}

TEST_F(RegionFinding, TakesNoTallInitialForAPicture) {
    BitImage page = blankPage();
    print(page, "T", 300, 312, 89);
    // The first five lines begin at 580 to leave room for the letter, and the later ones run below
    // it from 300.
    for (int i = 0; i < 14; i++)
        print(page, paragraphFrom(9 * i).substr(0, 80), i < 5 ? 580 : 300, 400 + 60 * i, 10, 6);
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::FindDrawings), Result::Ok);
    EXPECT_TRUE(Obj_Handles(Select::Picture).empty());
}

TEST_F(RegionFinding, KeepsLinesWholeAboveNarrowColumns) {
    BitImage page = blankPage();
    printThreeColumns(page, 40);
    print(page, paragraph.substr(9, 170), 118, 130, 15, 6.6);
    std::vector<Box> texts = textsOf(page);
    // The columns begin at row 400, so what starts above 300 belongs to the wide lines.
    std::erase_if(texts, [](const Box& text) { return text.top > 300; }); // the columns
    // A column is 760 wide, so a piece that had been cut down to one column would stay far below
    // 1500.
    for (const Box& text : texts) EXPECT_GT(Box_Width(text), 1500) << text.top;
}

// Of the column, only the thin ruling stands beside the gutter where the pictures are.
TEST_F(RegionFinding, FindsGuttersBesidePictures) {
    BitImage page = blankPage();
    printThreeColumns(page, 44);
    // The first column ends by x = 860 and the pictures reach to 864, while the ruling stands at
    // 882: 22 before the second column, which begins at 904. Both gutters have to be found all the
    // same.
    EXPECT_EQ(guttersOf(page, {boxAt(100, 450, 765, 500), boxAt(100, 1200, 765, 500)}).size(), 2u);
}

TEST_F(RegionFinding, FollowsGuttersBeyondAMarkToTheLastLine) {
    BitImage page = blankPage();
    printThreeColumns(page, 40);
    // With gutters of 40, the white runs from 860 to 900 and from 1660 to 1700. The marks fill x =
    // 876 to 882 beside the last line but one, which has its top at 1856.
    for (const int gutter : {860, 1660}) fill(page, boxAt(gutter + 16, 1860, 7, 24));
    // The last line has its top at 1908, so a gutter that gets to 1940 has gone past the mark and
    // along that line.
    for (const WhiteLane& gutter : guttersOf(page)) EXPECT_GT(gutter.box.bottom, 1940) << gutter.box.left;
}

// Its lines may end long before the side of the frame.
TEST_F(RegionFinding, SeesTheTextInAFrameBesideAGutter) {
    BitImage page = blankPage();
    for (int i = 0; i < 20; i++) {
        print(page, "The ships of Marrow Island", 300, 400 + 52 * i);
        print(page, paragraphFrom(9 * i).substr(0, 30), 1150, 400 + 52 * i);
    }
    // Of the frame there is just the top and the right side. That side stands at x = 1100, between
    // the two texts, and goes down to 1479, past the last line, which begins at row 1388.
    fill(page, boxAt(280, 380, 820, 2));
    fill(page, boxAt(1100, 380, 2, 1100));
    load(page);
    const Bitmap nothing = blankLike(Eng_PageImage());
    const std::vector<WhiteLane> lanes = findWhiteLanes(Eng_PageImage(), nothing);
    ASSERT_FALSE(lanes.empty());
    EXPECT_GT(lanes[0].fill, 50);
}

TEST_F(RegionFinding, EndsAGutterBelowACaption) {
    BitImage page = blankPage();
    printThreeColumns(page, 40);
    // The caption is printed in two parts, up to 870 and on from 880, so that a blank between
    // words falls into the first gutter, which lies between 860 and 900.
    printBefore(page, "The old man stood at the harbour", 870, 346, 8);
    print(page, "with his barrels of oil", 880, 346, 8);
    // Two conditions are compared: the gutter near 860 has to begin below row 367 and so under the
    // caption, while the one near 1660 has nothing above it and has to begin at or above that row.
    for (const WhiteLane& gutter : guttersOf(page))
        EXPECT_EQ(gutter.box.top > 367, gutter.box.left < 1000) << gutter.box.left;
}

// These are less wide than the white between the columns.
TEST_F(RegionFinding, EndsGuttersAtLinesThatHaveBlanksThere) {
    const struct { int top, firstLetter; } texts[] = {{160, 24}, {205, 168}}; // with white below it, and without
    for (const auto& [top, firstLetter] : texts) {
        BitImage page = blankPage();
        printThreeColumns(page, 40);
        // The letter at which the text starts decides where its blanks fall, so changing the text
        // or the width moves them away from the gutters.
        print(page, (paragraphFrom(firstLetter) + paragraph).substr(0, 330), 100, top, 10, 7.7);
        const std::vector<WhiteLane> gutters = guttersOf(page);
        EXPECT_EQ(gutters.size(), 2u);
        // For the two cases these limits are rows 310 and 355, while the columns begin at 400. A
        // gutter that ran up through the blanks of the wide lines would begin higher.
        for (const WhiteLane& gutter : gutters) EXPECT_GT(gutter.box.top, top + 150);
        endPage();
    }
}

// Their blanks stand below each other, between words of which the upper or lower half alone has little ink.
TEST_F(RegionFinding, FindsNoGutterInLinesThatBeginAlike) {
    const char* places[] = {"Marrow Island", "Upper Fallow", "Eastwick", "Harbour Lane and the old town", "Wexley"};
    for (const auto& [start, count] : {std::pair("FARM Treasures of ", 20), {"Annals of the ", 30}}) {
        std::string lines;
        // The lines share their first words, so those blanks line up from top to bottom. The five
        // places differ in length and make the right edge ragged.
        for (int i = 0; i < count; i++) lines += std::string(start) + places[i % 5] + "\n";
        for (const int points : {9, 10, 12}) {
            BitImage page = blankPage();
            print(page, lines, 300, 400, points, 6);
            EXPECT_TRUE(guttersOf(page).empty()) << start << points;
            endPage();
        }
    }
}

TEST_F(RegionFinding, FindsNoGutterBehindTheNumbersOfChapters) {
    BitImage page = blankPage();
    for (int i = 0; i < 24; i++) {
        print(page, "Chapter " + std::to_string(i + 1), 300, 400 + 60 * i);
        // The white between number and title is as straight as a gutter, but the titles go through
        // 30, 37, 44, 51 and 58 letters, and none may be found there.
        print(page, paragraphFrom(9 * i).substr(0, 30 + 7 * (i % 5)), 590, 400 + 60 * i, 10, 5);
    }
    EXPECT_TRUE(guttersOf(page).empty());
}

// Makes a lane of 21 pixels by 50 rows around the given column. Evidence and narrowness are what
// the cases vary; the height and the fill stay the same.
WhiteLane laneAt(int column, float evidence, bool isNarrow = true) {
    const Box box{.left = column - 10, .top = 0, .right = column + 10, .bottom = 49};
    return {.parts = {box}, .box = box, .evidence = evidence, .fill = 60, .isNarrow = isNarrow};
}

TEST(Gutters, SpeakForEachOtherAtEqualDistances) {
    // In the first case the steps are 600 and 630, so a lane with evidence of just 1.5 counts at
    // 2230 but not at 2500. Three lanes with 1.9, 1.9 and 1.8 carry each other at such steps, and
    // three with 1.9, 1.5 and 1.5 do not. Wide lanes need the even steps as well: 600 and 630 keep
    // all three, 600 and 900 none, though a single one may stand.
    const struct {
        std::vector<WhiteLane> lanes;
        // This many lanes from the front of the list have to be returned, in the same order, so a
        // new case must name its gutters first and the rejected lanes after them.
        size_t gutters;
    } cases[] = {
        {{laneAt(1000, 6), laneAt(1600, 5), laneAt(2230, 1.5F), laneAt(2500, 1.5F)}, 3},
        {{laneAt(1000, 1.9F), laneAt(1600, 1.9F), laneAt(2230, 1.8F), laneAt(1250, 1.8F)}, 3}, // none is sure alone
        {{laneAt(1000, 6), laneAt(2000, 5), laneAt(1500, 1.9F)}, 2}, // in the middle of a column
        {{laneAt(1000, 1.9F), laneAt(1600, 1.5F), laneAt(2230, 1.5F)}, 0},
        {{laneAt(1000, 6, false), laneAt(1600, 5, false), laneAt(2230, 5, false)}, 3},
        {{laneAt(1000, 6, false), laneAt(1600, 5, false), laneAt(2500, 5, false)}, 0}, // as in a table
        {{laneAt(1000, 6, false)}, 1},
    };
    for (const auto& [lanes, count] : cases) {
        const std::vector<WhiteLane> gutters = guttersAmong(lanes);
        ASSERT_EQ(gutters.size(), count);
        for (size_t i = 0; i < count; i++) EXPECT_EQ(gutters[i].box.left, lanes[i].box.left);
    }
}

TEST(Gutters, PartTextsWithDirtBesideThemButNoLineAbove) {
    const WhiteLane gutter = laneAt(1000, 6); // down to row 49
    const Box right{.left = 1015, .top = 10, .right = 1600, .bottom = 200};
    // The left box goes 15 pixels beyond the gutter, whose box ends at x = 1010, and even overlaps
    // the right text. That little may be dirt, whereas the 290 pixels of the next check mean a
    // text that crosses.
    EXPECT_TRUE(runsBetween(gutter, {.left = 400, .top = 0, .right = 1025, .bottom = 40}, right));
    EXPECT_FALSE(runsBetween(gutter, {.left = 400, .top = 0, .right = 1300, .bottom = 40}, right));
    // Both texts begin at row 40 and the gutter ends at row 49, so it runs beside 10 of their 51
    // rows. That is too little to part them.
    EXPECT_FALSE(runsBetween(gutter, {.left = 400, .top = 40, .right = 990, .bottom = 90},
                             {.left = 1010, .top = 40, .right = 1600, .bottom = 90}));
    // Hyphens that hang out of their column are narrower than what may be dirt.
    EXPECT_TRUE(runsBetween(gutter, {.left = 1005, .top = 20, .right = 1015, .bottom = 24},
                            {.left = 1060, .top = 0, .right = 1600, .bottom = 40}));
}

// They stand nearer to the next column than to most of their entries.
TEST_F(RegionFinding, KeepsPageNumbersInTheirColumn) {
    BitImage page = blankPage();
    std::string titles, numbers;
    for (int i = 0; i < 12; i++) {
        // Titles 1, 5 and 9 are long and come close to the numbers; the other nine leave a wide
        // white before them, which must not be taken for the gutter.
        titles += i % 4 == 1 ? "A long walk round the harbour of Eastwick\n" : "The ships of Marrow Island\n";
        numbers += std::to_string(3 * i + 1) + "\n";
    }
    print(page, titles, 200, 300);
    print(page, numbers, 1100, 300);
    for (int i = 0; i < 5; i++) {
        print(page, paragraphFrom(11 * i), 1240, 300 + 420 * i, 10, 3.2);
        // The left column goes on with paragraphs from row 1140, since the titles and numbers take
        // the room of the first two.
        if (i > 1) print(page, paragraphFrom(29 * i), 200, 300 + 420 * i, 10, 3.2);
    }
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1200 || text.left > 1200) << text.top;
}

TEST_F(RegionFinding, KeepsColumnsApartWhateverIsAroundThem) {
    const std::pair<const char*, void (*)(BitImage&)> cases[] = {
        {"rulings above and below",
         [](BitImage& page) {
             for (const int y : {470, 1000}) fill(page, boxAt(300, y, 1740, 3));
         }},
        {"a border of ornaments", [](BitImage& page) {
             // Lays 71 marks along each side of a square that begins at x = 120 and y = 200:
             // upright ones above and below, flat ones at the left and right.
             for (int step = 0; step <= 2100; step += 30)
                 for (const int side : {0, 2100}) {
                     fill(page, boxAt(120 + step, 200 + side, 14, 24));
                     fill(page, boxAt(120 + side, 200 + step, 24, 14));
                 }
         }}};
    for (const auto& [name, draw] : cases) {
        BitImage page = blankPage();
        for (const int left : {300, 1200}) print(page, paragraph + " " + paragraph.substr(0, 80), left, 500);
        draw(page);
        const std::vector<Box> texts = textsOf(page);
        EXPECT_GE(texts.size(), 2u) << name;
        // A text fails if it begins at or before 1140 and still reaches 1200, where the right
        // column starts. One from 300 to 1900 would fail, one from 1150 to 1900 passes.
        for (const Box& text : texts) EXPECT_TRUE(text.right < 1200 || text.left > 1140) << name;
        endPage();
    }
}

TEST_F(RegionFinding, PartsLongColumnsThatInkLinks) {
    for (const int thickness : {3, 20}) { // a crease, and a line that is too long
        BitImage page = blankPage();
        std::string text;
        for (int i = 0; i < 4; i++) text += paragraph + " ";
        for (const int left : {300, 1200}) print(page, text, left, 500, 10, 2.95);
        // Eleven pieces, 9 wide and 7 apart, lead from the end of the left column across the
        // gutter into the right one, the last of them at x = 1220 to 1228.
        for (int x = 1060; x < 1230; x += 16) fill(page, boxAt(x, 1090, 9, thickness));
        const std::vector<Box> texts = textsOf(page);
        ASSERT_EQ(texts.size(), 2u) << thickness;
        // The left text may keep the whole mark, up to 1228, but nothing of the right column
        // beyond it.
        EXPECT_LT(texts[0].right, 1230) << thickness;
        endPage();
    }
}

// There are few lines that show the gutter.
TEST_F(RegionFinding, KeepsLevelHeadingsInTheirColumns) {
    BitImage page = blankPage();
    for (const int left : {200, 1100}) {
        // Both headings stand at row 600, so a search that went by rows would read them as one
        // line.
        print(page, left < 1000 ? "What's On in June" : "Annual Report", left, 600, 18);
        for (const int top : {300, 700}) print(page, paragraphFrom(left + top).substr(0, 120), left, top);
    }
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1100 || text.left > 1000) << text.top;
}

TEST_F(RegionFinding, ReadsTheColumnsOfAnAtlasIndexOneAfterTheOther) {
    const char* const places[] = {"Ashford", "Barlow Lake", "Easthaven", "Kirby Bridge", "Marrow", "Overton Hill"};
    BitImage page = blankPage();
    constexpr int columns = 3, rows = 30;
    for (int i = 0; i < columns * rows; i++) {
        const int left = 200 + i / rows * 700, top = 400 + i % rows * 40;
        // There are 30 rows and six names, so i % 6 alone would print the same name across a whole
        // row. Adding i / 7 shifts the names from column to column.
        print(page, places[(i + i / 7) % 6], left, top, 7);
        // The numbers run from 11 to 98 and so have two figures throughout. They stand 200 pixels
        // before the next column but 500 from the beginning of their own entry.
        print(page, std::to_string(11 + i * 7 % 88), left + 500, top, 7);
    }
    // A column of names and numbers may be found as a text or as a table, so both are counted.
    EXPECT_EQ(textsAndTablesOf(page).size(), size_t(columns));
}

TEST_F(RegionFinding, PartsColumnsAtANarrowGutter) {
    BitImage page = blankPage();
    for (int column = 0; column < 3; column++)
        for (int i = 0; i < 4; i++) print(page, paragraph, 200 + 690 * column, 300 + 420 * i, 10, 2.2);
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 3u);
    for (const Box& text : texts) EXPECT_LT(text.right - text.left, 700);
}

// Where lines of all columns lie on one height, white rows cut them into pieces, some of a single line.
TEST_F(RegionFinding, PartsVersesAtAShortRuling) {
    BitImage page = blankPage();
    for (const int left : {200, 1070}) print(page, paragraph, left, 300);
    // The ruling stands 24 pixels before the second column and is 280 rows high, so it marks the
    // gutter beside the verses and no further.
    fill(page, boxAt(1046, 300, 3, 280));
    EXPECT_EQ(textsOf(page).size(), 2u);
}

TEST_F(RegionFinding, KeepsTheLinesOfNarrowColumnsApart) {
    BitImage page = blankPage();
    for (int column = 0; column < 5; column++)
        for (int i = 0; i < 3; i++)
            print(page, paragraph.substr(size_t(11 * column), 150 + size_t(23 * (column + i) % 100)),
                  100 + 450 * column, 300 + 440 * i, 8.5, 1.37);
    // The columns begin 450 pixels apart, so a text of that width or more would hold parts of two.
    for (const Box& text : textsOf(page)) EXPECT_LT(text.right - text.left, 450);
}

// Single lines have one of the next column beside them, which would pass for the rest of them.
TEST_F(RegionFinding, KeepsColumnsOutOfStepApart) {
    struct Article {
        int top;
        size_t lines;
    };
    const std::vector<Article> columns[] = {
        {{313, 5}, {690, 4}, {1019, 6}, {1450, 4}, {1772, 1}, {1959, 6}, {2401, 1}, {2590, 2}},
        {{303, 6}, {770, 3}, {1051, 1}, {1238, 5}, {1624, 5}, {1992, 5}, {2380, 3}},
        {{314, 3}, {610, 1}, {794, 2}, {1064, 1}, {1264, 5}, {1672, 1}, {1871, 4}, {2219, 3}, {2499, 7}}};
    BitImage page = blankPage();
    int left = 200;
    for (const std::vector<Article>& column : columns) {
        for (const auto& [top, lines] : column) {
            // Spreads the beginnings of the texts without a random source. For top 313 it is 2817,
            // so the paragraph starts at letter 2817 % 53 = 8 and at row 313 + 70 + 17 = 400; its
            // 5 lines take 34 * 5 - 10 = 160 letters.
            const int uneven = 9 * top;
            print(page, "Salt and mules", left, top, 12, 2.2);
            print(page, paragraph.substr(size_t(uneven % 53), 34 * lines - 10), left, top + 70 + uneven % 25, 10, 2.2);
        }
        left += 690;
    }
    for (const Box& text : textsOf(page)) EXPECT_LT(text.right - text.left, 700);
}

// The white between items and prices is wider than that before the next column.
TEST_F(RegionFinding, KeepsPriceListsInTheirColumns) {
    const char* items[] = {"Coffee", "Apple juice", "Soup of the day", "Green salad", "Toast and jam", "Lemonade"};
    // Both columns hold 24 items, but in lists of different lengths, which puts the headings out
    // of step: the second one stands at row 969 in the left column and at 865 in the right one.
    const size_t lists[][4] = {{7, 4, 8, 5}, {5, 9, 3, 7}};
    BitImage page = blankPage();
    for (const int column : {0, 1}) {
        int top = 500;
        for (const size_t list : lists[column]) {
            print(page, column ? "Evenings" : "Mornings", 200 + 1050 * column, top, 13);
            top += 75;
            for (size_t i = 0; i < list; i++, top += 52) {
                print(page, items[(i + list) % 6], 200 + 1050 * column, top);
                // Prices end at 1170, just 80 before the column at 1250, while a short item leaves
                // far more white before its price.
                printBefore(page, std::to_string(3 + 5 * i % 17) + ".50", 1170 + 1050 * column, top);
            }
            top += 30;
        }
    }
    for (const Box& text : textsAndTablesOf(page)) EXPECT_TRUE(text.right < 1250 || text.left > 1150) << text.top;
}

// Its lines are centred and stand in rows, but close to each other.
TEST_F(RegionFinding, ReadsACentredProgrammeColumnByColumn) {
    const std::string columns[] = {"Monday, 4 May\nRuth Cooper\nThree Songs\nEvening Hymn\n \n"
                                   "Tuesday, 5 May\nClara Bennett\nTrio No. 2\n \n"
                                   "Friday, 8 May\nMartin Fisher\nPavane\nThe Lark\nFantasia on a Ground",
                                   "Monday, 11 May\nHenry Cooper\nFolk Songs\n \n"
                                   "Thursday, 14 May\nMary Hughes\nPrelude and Fugue\nElegy\n \n"
                                   "Sunday, 17 May\nFrank Davis\nNocturne\nTwo Dances"};
    BitImage page = blankPage();
    for (const int column : {0, 1}) {
        std::istringstream lines(columns[column]);
        int top = 600;
        // Centres the line by reckoning 20 pixels for a letter: "Ruth Cooper" has 11, so in the
        // first column it begins at 700 - 110 = 590.
        for (std::string line; std::getline(lines, line); top += 52)
            print(page, line, 700 + 900 * column - 10 * int(line.size()), top);
    }
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1200 || text.left > 1100) << text.top;
}

// Their entries stand in rows, and are hardly longer than the numbers of a table.
TEST_F(RegionFinding, KeepsTheColumnsOfAnIndexApart) {
    const std::string letters = "abcdefghiklmnoprst";
    BitImage page = blankPage();
    for (int column = 0; column < 3; column++) {
        std::string entries;
        // The starts go up to 10 and the lengths up to 4, so substr stays within the 18 letters.
        // Entry 1 of the first column is "fgh, 27".
        for (int i = 0; i < 16; i++)
            entries += letters.substr(size_t((5 * i + column) % 11), size_t(2 + (i + column) % 3)) + ", " +
                       std::to_string(20 + 7 * i) + "\n";
        print(page, entries, 300 + 600 * column, 600);
    }
    EXPECT_EQ(textsOf(page).size(), 3u);
}

// Short lines stand in step in all of them.
TEST_F(RegionFinding, TellsRaggedColumnsFromRows) {
    const auto thrice = [](const std::string& text) { return text + "\n" + text + "\n" + text; };
    const std::string names = thrice("Martin Fisher\nClara Bennett\nRuth Cooper\nHenry Cooper\nMary Hughes");
    // A case gives two halves of a page and says whether they belong together row by row, as in a
    // table or a listing with remarks, or are columns to be read one after the other.
    const struct {
        const char *name, *font;
        std::string left, right;
        bool areRows;
    } cases[] = {
        {"index", serifFont, thrice("anchor, 12\nbarrel, 40, 77\n>of oil, 41\n>of salted herring, 43, 90\nboat, 7"),
         thrice("harbour, 3, 15, 208\n>dues and tolls, 19, 88\n>master, 21\nisland, 64, 65, 170\njetty, 9"), false},
        {"index with letters", serifFont,
         thrice(
             "anchor, 12\narmour, 77, 208\narrow, 7\n \n>>>>B\n \nbarrel, 40, 77\n>of salted herring, 43, 90\nboat, 7"),
         thrice("harbour, 3, 15, 208\n>dues and tolls, 19, 88\n>master, 21\nisland, 64, 65, 170\njetty, 9"), false},
        {"index with second lines beside each other", serifFont,
         thrice("anchor, 12, 14, 77, 208\narrow, 3\nbarrel, 40, 77\nboat, 7, 9, 13, 15, 31, 55\n \n>of oak, 4\n>of "
                "pine, 5\n "),
         thrice(
             "harbour, 3, 15, 208, 211\nisland, 19, 88, 91, 93\njetty, 9\nkettle, 7, 8\n \n>master, 21\n>tolls, 23\n "),
         false},
        {"index that begins with a short entry", serifFont,
         "anchor, 7\n>rusty, 9\n \n" + thrice("barrels of salted herring, 43\nboats, 7\n>of oak, 17, 31"),
         "harbour, 3, 15, 208\n>dues, 19\n \n" + thrice("island, 64, 65, 170, 177\njetty, 9\nkettle, 12, 90"), false},
        {"table with a head", serifFont, "Master of ship\n \n" + names, "Owner of ship\n \n" + names, true},
        {"words without tall letters", serifFont, thrice("Martin Fisher\nClara Bennett\nFrank Davis\nRuth Miller"),
         thrice("no\nyes\nno\nno"), true},
        {"listing", typewriter, "#define HARBOUR_OPEN 1\n#define HARBOUR_SHUT 2\n#define HARBOUR_FULL 4",
         "/* ships may come in and go */\n/* the chain is drawn up */\n/* no berth is left for any */", true},
        {"listing with lines that have no remark", typewriter,
         "int lanterns;\nint ropes_in_store;\n \nlong first_arrival;\nint nets;\nchar name_of_master;",
         "/* on both piers */\n \n \n/* of the year */\n/* without holes */\n/* or his widow */", true},
        {"typed index", typewriter, thrice("anchor, 12\nbarrel, 40, 77\nboat, 7, 31, 60, 94\nbridge, 77"),
         thrice("harbour, 3, 15, 208\nisland, 64, 65\njetty, 9\nkettle, 12, 90"), false},
        {"typed columns in step", typewriter,
         "The harbour was quiet\nwhen the last boat came\nin and nobody had waited\nfor it but the pilot who\n"
         "counted the sails and\nwent home before noon",
         "A garden on a roof needs\nless earth than one may\nthink and herbs are glad\nof the depth of a hand\n"
         "while beans ask for twice\nas much and some water",
         false},
        {"typed columns", typewriter, thrice("When the evening came, the\nships lay still before the\nharbour.\n "),
         thrice("Nobody asked what had become\nof the rest.\n \nTHE STORM"), false},
        {"verses", serifFont,
         thrice("The ships lay still\nand nobody was there\nto put the lanterns out\n \n"
                "No wind had come\nbut what a sailor knows\nhe may not tell to some\n "),
         thrice("We sold the boat in early spring\nfor less than it had cost\nand never asked\n \n"
                "The island had a single tree\nbelow it stood a chair\nthat looked upon the open sea\n "),
         false}};
    for (const auto& [name, font, left, right, areRows] : cases) {
        BitImage page = blankPage();
        // The right half begins at 960 if the halves are rows and at 1100 if they are columns.
        for (const auto& [text, start] : {std::pair(left, 300), {right, areRows ? 960 : 1100}}) {
            std::istringstream lines(text);
            int top = 600;
            for (std::string line; std::getline(lines, line); top += 52) {
                // Each leading > indents the line by 45 pixels, so ">>>>B" begins 180 further
                // right. Blank lines in the cases hold a space: in an empty one nothing would be
                // found, and substr would throw for a start beyond the end.
                const size_t indent = line.find_first_not_of('>');
                print(page, line.substr(indent), start + 45 * int(indent), top, 10, 4, font);
            }
        }
        // A text that begins before 900 and reaches beyond 1000 holds something of both halves, as
        // the right one begins at 960 or later. One such text is enough to show rows, and columns
        // must have none.
        const auto runsAcross = [](const Box& text) { return text.left < 900 && text.right > 1000; };
        EXPECT_EQ(std::ranges::any_of(textsOf(page), runsAcross), areRows) << name;
        endPage();
    }
}

// The last figures of a line may stand out beyond those above and below, and be found by themselves.
TEST_F(RegionFinding, LeavesTheEndsOfRaggedLinesInTheirColumn) {
    const std::string entry = "anchors of ships, 12, 46, 140, 223, 275";
    std::string lines;
    // Cuts the same entry at different letters: 34 keeps it up to the 223, 24 up to the 46, and 13
    // ends within the words. The right edge is therefore ragged and longer lines stand out with
    // their last figures.
    for (const size_t length : {33, 22, 18, 34, 24, 30, 23, 21, 13}) lines += entry.substr(0, length) + "\n";
    BitImage page = blankPage();
    print(page, lines, 300, 600);
    print(page, lines, 1080, 600);
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1080 || text.left >= 1050) << text.left;
}

// Figures take the same room in any print, as all that is typed does.
TEST_F(RegionFinding, TakesNoColumnOfFiguresForTheOtherHalfOfATypedText) {
    BitImage page = blankPage();
    print(page, "Colville, Henry, 212, 240,\n295, 325, 385\nCroft, Isabel, 222, 229", 300, 600);
    print(page, "4825 5938 2204 4967\n2380 6755 9034 8852\n9923 5804 3679 7026", 870, 600);
    for (const int left : {300, 1400}) print(page, paragraph, left, 1000);
    // Two blocks above and two columns below make four; if the figures were joined to the names,
    // there would be three.
    EXPECT_EQ(textsOf(page).size(), 4u);
}

// Contents in two columns: no row goes on from the number of one entry to the next.
TEST_F(RegionFinding, KeepsRowsOfDotsInTheirColumn) {
    BitImage page = blankPage();
    for (const int left : {300, 1040})
        for (int line = 0; line < 12; line++) {
            // Here end is where the title ends and the dots begin. They go on to 620, and the
            // number follows at 640, which in the left column is x = 940 and thus 100 before the
            // next title.
            const int top = 600 + 46 * line, end = line % 3 ? 300 : 220;
            print(page, line % 3 ? "Gardens and Bridges" : "The Harbour", left, top);
            for (int x = end; x < 620; x += 24) fill(page, boxAt(left + x, top + 28, 3, 3));
            print(page, std::to_string(11 + 7 * line), left + 640, top);
        }
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 2u);
    EXPECT_LT(texts[0].right, 1040);
}

// It begins at the gutter, and is as thin as a row of dots.
TEST_F(RegionFinding, KeepsColumnsApartBesideTheRulingOfAFootnote) {
    BitImage page = blankPage();
    for (int i = 0; i < 4; i++) print(page, paragraph, 300, 500 + 330 * i);
    // The last paragraph of the right column begins at 1650 rather than level with the left one at
    // 1490, which makes room for the ruling at row 1630.
    for (const int top : {500, 830, 1160, 1650}) print(page, paragraph, 1190, top);
    fill(page, boxAt(1190, 1630, 260, 2));
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1190 || text.left > 1100) << text.top;
}

// Both columns make room for it, and lines of theirs stand beside its rulings.
TEST_F(RegionFinding, KeepsColumnsApartBesideTheRulingsOfAQuotation) {
    BitImage page = blankPage();
    for (const int left : {300, 1190}) {
        for (const int top : {400, 730, 1500, 1830}) print(page, paragraph, left, top);
        // Beside the quotation both columns are narrower: the left one keeps its left edge and the
        // right one begins at 1490 instead of 1190, so the gutter is interrupted there.
        print(page, paragraph, left == 300 ? 300 : 1490, 1060, 10, 1.8);
    }
    print(page, "Nobody asked\nwhat had become\nof the rest", 910, 1160, 14);
    for (const int top : {1132, 1408}) fill(page, boxAt(880, top, 580, 4));
    // The quotation may cross the edge at 1190, since its rulings begin at 880. A text that begins
    // at or before 850 may not.
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1190 || text.left > 850) << text.top;
}

// It happens to stand at the foot of a line in the next column.
TEST_F(RegionFinding, KeepsARulingBetweenArticlesInItsColumn) {
    BitImage page = blankPage();
    for (int i = 0; i < 4; i++) print(page, paragraph, 1600, 300 + 460 * i);
    for (const int top : {300, 1600})
        for (const int left : {200, 880}) print(page, paragraph, left, top, 10, 2.1);
    // The ruling runs below the two left columns from 200 to 1576 and stops 24 pixels before the
    // third, so a text that keeps it still ends before the limit of 1590.
    fill(page, boxAt(200, 1080, 1377, 4));
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1590 || text.left > 1570) << text.top;
}

TEST_F(RegionFinding, PartsColumnsBesideTheEndOfAnArticle) {
    BitImage page = blankPage();
    for (int i = 0; i < 4; i++) {
        print(page, paragraph, 200, 300 + 450 * i);
        print(page, paragraph, 1080, 390 + 450 * i);
        // The ruling closes the left article 40 pixels before the right column. The right
        // paragraphs begin 90 rows lower than the left ones, so the white below an article does
        // not go on across the page.
        fill(page, {.left = 200, .top = 680 + 450 * i, .right = 1040, .bottom = 683 + 450 * i});
    }
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1080 || text.left > 1000) << text.left;
}

} // namespace
