#include "engine/LayoutRecord.h"
#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "engine/Rulings.h"
#include "engine/RunControl.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/EnginePage.h"
#include "pipeline/outlines/OutlineTracing.h"
#include "pipeline/pictures/Staves.h"
#include "pipeline/regions/MergingSteps.h"
#include "pipeline/regions/RegionSearch.h"
#include "pipeline/regions/ZoneParting.h"
#include "pipeline/tables/PrintedTables.h"
#include "pipeline/tables/RowsOrTexts.h"
#include "pipeline/text/PageWhite.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"
#include "tools/TimeLimit.h"

#include <cmath>
#include <map>
#include <random>
#include <sstream>

namespace {

using hostara::BitImage;

constexpr const char* sans = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf";
constexpr const char* slanted = "/usr/share/fonts/truetype/liberation2/LiberationSerif-Italic.ttf";
constexpr const char* typewriter = "/usr/share/fonts/truetype/liberation2/LiberationMono-Regular.ttf";

const std::string paragraph =
    "When the evening came, the ships lay still before the harbour, and nobody spoke of the storm any more. Forty-two "
    "barrels of oil, 16 bales of cloth and a box of letters: that was all they had saved. Nobody asked what had become "
    "of the rest, and the old man went below.";

// Blanks of the same lines would stand below each other, as they hardly do in a text.
std::string paragraphFrom(int letter) {
    const size_t start = paragraph.find(' ', size_t(letter)) + 1;
    return paragraph.substr(start) + " " + paragraph.substr(0, start - 1);
}

BitImage blankPage() {
    BitImage page{.width = 2480, .height = 3508, .bytesPerRow = 312};
    page.rows.resize(size_t(page.bytesPerRow) * page.height);
    return page;
}

void fill(BitImage& page, const Box& box) {
    for (int y = box.top; y <= box.bottom; y++)
        Bm_SetBitRange(page.rows.data() + size_t(y) * page.bytesPerRow, box.left, box.right);
}

// The half inch of margin that the text comes with lies outside the place.
void print(BitImage& page, const std::string& text, int left, int top, double points = 10, double widthInches = 2.8,
           const char* font = serifFont) {
    constexpr int margin = 150;
    const BitImage printed = printPage(text, {.font = font, .points = points, .widthInches = widthInches}).image;
    for (int y = margin; y < printed.height; y++)
        for (int x = margin; x < printed.width; x++)
            if (Bm_TestBit(printed.rows.data() + size_t(y) * printed.bytesPerRow, x))
                fill(page, {.left = left + x - margin,
                            .top = top + y - margin,
                            .right = left + x - margin,
                            .bottom = top + y - margin});
}

Box boxAt(int left, int top, int width, int height) {
    return {.left = left, .top = top, .right = left + width, .bottom = top + height};
}

class RegionFinding : public EnginePage {
protected:
    std::vector<Box> textsOf(const BitImage& page) {
        load(page);
        EXPECT_EQ(D_ProcessPageImage(RunFlag::FindRegions), Result::Ok);
        std::vector<Box> boxes;
        for (const int zone : Obj_Handles(Select::ZonesInOrder))
            if (Obj_At(zone)->type != ObjectType::Chained) boxes.push_back(Obj_At(zone)->outline.box);
        return boxes;
    }

    std::vector<WhiteLane> guttersOf(const BitImage& page, const std::vector<Box>& pictures = {}) {
        load(page);
        Bitmap mask = blankLike(Eng_PageImage());
        for (const Box& picture : pictures)
            for (int y = picture.top; y <= picture.bottom; y++)
                Bm_SetBitRange(mask.row(y), picture.left, picture.right);
        return guttersAmong(findWhiteLanes(Eng_PageImage(), mask));
    }

    // A table is one, also where its cells are read one by one.
    std::vector<Box> textsAndTablesOf(const BitImage& page) {
        textsOf(page);
        std::map<int, Box> boxes; // by the first zone of the table
        for (const int zone : Obj_Handles(Select::ZonesInOrder)) {
            const RegionObject& object = *Obj_At(zone);
            const bool isCell = object.layout && object.layout->values.flags & LayoutFlag::Cell;
            Box_Union(boxes[isCell ? object.layout->orderLink : zone], object.outline.box);
        }
        std::vector<Box> found;
        for (const auto& [zone, box] : boxes) found.push_back(box);
        return found;
    }
};

TEST(OutlineTracing, FollowsARegionThatTouchesItselfAtACorner) {
    const char* rows[] = {"1110", "1010", "1101"}; // the last pixel hangs on by a corner alone
    Bitmap image = Bm_Create(4, 3);
    for (int y = 0; y < 3; y++)
        for (int x = 0; x < 4; x++)
            if (rows[y][x] == '1') Bm_SetBitRange(image.row(y), x, x);
    const std::vector<Point> corners = tracedCorners(image, {0, 0}, {1, 1});
    const std::vector<Point> expected{{5, 0}, {5, 3}, {4, 3}, {4, 1}, {1, 1}, {1, 4}, {3, 4}, {3, 5}, {0, 5}, {0, 0}};
    ASSERT_EQ(corners.size(), expected.size());
    for (size_t i = 0; i < corners.size(); i++) {
        EXPECT_EQ(corners[i].x, expected[i].x) << i;
        EXPECT_EQ(corners[i].y, expected[i].y) << i;
    }
}

TEST_F(RegionFinding, PartsColumnsButNotParagraphs) {
    BitImage page = blankPage();
    print(page, "Boats and Gardens", 200, 200, 24, 6);
    print(page, paragraph, 200, 500);
    print(page, paragraph, 1250, 523);
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 3u);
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
    for (size_t y = 0, row = size_t(page.bytesPerRow); y < size_t(page.height); y++)
        std::copy_n(&page.rows[2 * y * row], row, &page.rows[y * row]);
    page.height = 1025; // the reduced page has more, a multiple of 32
    EXPECT_EQ(textsOf(page).size(), 2u);
}

TEST_F(RegionFinding, PartsColumnsOfWhichOneStandsOnATint) {
    BitImage page = blankPage();
    for (const int left : {260, 1400})
        for (int i = 0; i < 5; i++) print(page, paragraph, left, 350 + 420 * i);
    for (int y = 300; y < 2500; y++)
        for (int x = 200; x < 1200; x++)
            if (x % 6 < 4 && y % 6 < 4) fill(page, {.left = x, .top = y, .right = x, .bottom = y});
    EXPECT_EQ(textsOf(page).size(), 2u);
}

void printBefore(BitImage& page, const std::string& text, int right, int top, double points = 10,
                 const char* font = serifFont) {
    constexpr int margin = 150;
    const int end = printPage(text, {.font = font, .points = points}).letters.back().ink.right;
    print(page, text, right - end + margin, top, points, 2.8, font);
}

// As in newspapers, with what is left of a thin ruling between them
void printThreeColumns(BitImage& page, int gutter) {
    const std::pair<const char*, const char*> lines[] = {{"When the evening came the old", "ships"},
                                                         {"lay still before the harbour and", "no"},
                                                         {"one spoke of the storm that had", "cost"},
                                                         {"them forty barrels, some bales", "and"},
                                                         {"a box of letters. Nobody asked", "what"}};
    constexpr int width = 760;
    for (int i = 0; i < 90; i++) {
        const int left = 100 + i % 3 * (width + gutter), top = 400 + i / 3 * 52;
        const auto& [line, lastWord] = lines[i % 7 % 5];
        print(page, line, left, top);
        printBefore(page, lastWord, left + width, top);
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
    for (const int top : {608, 1388}) fill(page, boxAt(100 + 788, top, 60, 140));
    EXPECT_EQ(textsOf(page).size(), 3u);
}

TEST_F(RegionFinding, TakesNoTallInitialForAPicture) {
    BitImage page = blankPage();
    print(page, "T", 300, 312, 89);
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
    EXPECT_EQ(textsOf(page).size(), 4u);
}

// Of the column, only the thin ruling stands beside the gutter where the pictures are.
TEST_F(RegionFinding, FindsGuttersBesidePictures) {
    BitImage page = blankPage();
    printThreeColumns(page, 44);
    EXPECT_EQ(guttersOf(page, {boxAt(100, 450, 765, 500), boxAt(100, 1200, 765, 500)}).size(), 2u);
}

// Its lines may end long before the side of the frame.
TEST_F(RegionFinding, SeesTheTextInAFrameBesideAGutter) {
    BitImage page = blankPage();
    for (int i = 0; i < 20; i++) {
        print(page, "The ships of Marrow Island", 300, 400 + 52 * i);
        print(page, paragraphFrom(9 * i).substr(0, 30), 1150, 400 + 52 * i);
    }
    fill(page, boxAt(280, 380, 820, 2));
    fill(page, boxAt(1100, 380, 2, 1100));
    load(page);
    const std::vector<WhiteLane> lanes = findWhiteLanes(Eng_PageImage(), blankLike(Eng_PageImage()));
    ASSERT_FALSE(lanes.empty());
    EXPECT_GT(lanes[0].fill, 50);
}

TEST_F(RegionFinding, EndsAGutterBelowACaption) {
    BitImage page = blankPage();
    printThreeColumns(page, 40);
    printBefore(page, "The old man stood at the harbour", 870, 346, 8);
    print(page, "with his barrels of oil", 880, 346, 8);
    for (const WhiteLane& gutter : guttersOf(page))
        EXPECT_EQ(gutter.box.top > 367, gutter.box.left < 1000) << gutter.box.left;
}

// These are less wide than the white between the columns.
TEST_F(RegionFinding, EndsGuttersAtLinesThatHaveBlanksThere) {
    const struct { int top, firstLetter; } texts[] = {{160, 24}, {205, 168}}; // with white below it, and without
    for (const auto& [top, firstLetter] : texts) {
        BitImage page = blankPage();
        printThreeColumns(page, 40);
        print(page, (paragraphFrom(firstLetter) + paragraph).substr(0, 330), 100, top, 10, 7.7);
        const std::vector<WhiteLane> gutters = guttersOf(page);
        EXPECT_EQ(gutters.size(), 2u);
        for (const WhiteLane& gutter : gutters) EXPECT_GT(gutter.box.top, top + 150);
        endPage();
    }
}

// Their blanks stand below each other, between words of which the upper or lower half alone has little ink.
TEST_F(RegionFinding, FindsNoGutterInLinesThatBeginAlike) {
    const char* places[] = {"Marrow Island", "Upper Fallow", "Eastwick", "Harbour Lane and the old town", "Wexley"};
    for (const auto& [start, count] : {std::pair("FARM Treasures of ", 20), {"Annals of the ", 30}}) {
        std::string lines;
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
        print(page, paragraphFrom(9 * i).substr(0, 30 + 7 * (i % 5)), 590, 400 + 60 * i, 10, 5);
    }
    EXPECT_TRUE(guttersOf(page).empty());
}

WhiteLane laneAt(int column, float evidence, bool isNarrow = true) {
    const Box box{.left = column - 10, .top = 0, .right = column + 10, .bottom = 49};
    return {.parts = {box}, .box = box, .evidence = evidence, .fill = 60, .isNarrow = isNarrow};
}

TEST(Gutters, SpeakForEachOtherAtEqualDistances) {
    const struct {
        std::vector<WhiteLane> lanes;
        size_t gutters;
    } cases[] = {
        {{laneAt(1000, 6), laneAt(1600, 5), laneAt(2230, 1.5F), laneAt(2500, 1.5F)}, 3},
        {{laneAt(1000, 2), laneAt(1600, 2), laneAt(2230, 1.9F), laneAt(1250, 1.9F)}, 3}, // none is sure alone
        {{laneAt(1000, 6), laneAt(2000, 5), laneAt(1500, 1.9F)}, 2},                     // in the middle of a column
        {{laneAt(1000, 2), laneAt(1600, 1.5F), laneAt(2230, 1.5F)}, 0},
        {{laneAt(1000, 6, false), laneAt(1600, 5, false), laneAt(2230, 5, false)}, 3},
        {{laneAt(1000, 6, false), laneAt(1600, 5, false), laneAt(2500, 5, false)}, 0}, // as in a table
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
    EXPECT_TRUE(runsBetween(gutter, {.left = 400, .top = 0, .right = 1025, .bottom = 40}, right));
    EXPECT_FALSE(runsBetween(gutter, {.left = 400, .top = 0, .right = 1300, .bottom = 40}, right));
    EXPECT_FALSE(runsBetween(gutter, {.left = 400, .top = 40, .right = 990, .bottom = 90},
                             {.left = 1010, .top = 40, .right = 1600, .bottom = 90}));
}

// They stand nearer to the next column than to most of their entries.
TEST_F(RegionFinding, KeepsPageNumbersInTheirColumn) {
    BitImage page = blankPage();
    std::string titles, numbers;
    for (int i = 0; i < 12; i++) {
        titles += i % 4 == 1 ? "A long walk round the harbour of Eastwick\n" : "The ships of Marrow Island\n";
        numbers += std::to_string(3 * i + 1) + "\n";
    }
    print(page, titles, 200, 300);
    print(page, numbers, 1100, 300);
    for (int i = 0; i < 5; i++) {
        print(page, paragraphFrom(11 * i), 1240, 300 + 420 * i, 10, 3.2);
        if (i > 1) print(page, paragraphFrom(29 * i), 200, 300 + 420 * i, 10, 3.2);
    }
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1200 || text.left > 1200) << text.top;
}

TEST_F(RegionFinding, KeepsRowsOfTablesWhole) {
    for (const bool isRuled : {false, true}) {
        SCOPED_TRACE(isRuled);
        BitImage page = blankPage();
        const char* columns[] = {"Marrow Island\nUpper Fallow\nEastwick\nHarbour Lane", "1902\n1911\n1820\n1934",
                                 "1,148\n876\n902\n815"};
        for (int i = 0; i < 3; i++) print(page, columns[i], 300 + 600 * i, 600);
        if (isRuled) {
            for (int i = 0; i < 4; i++)
                fill(page, {.left = 270 + 600 * i, .top = 570, .right = 273 + 600 * i, .bottom = 830});
            for (const int y : {570, 830}) fill(page, {.left = 270, .top = y, .right = 2073, .bottom = y + 3});
        }
        print(page, paragraph, 300, 1200, 10, 6);
        EXPECT_LE(textsOf(page).size(), 2u);
        endPage();
    }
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
        for (int top = 400; top < 3000; top += 54) {
            for (const Column& column : columns) print(page, column.entry, column.left, top);
            for (int x = 600; hasLeaders && x < 1150; x += 25) fill(page, boxAt(x, top + 30, 4, 4));
        }
        const auto isCutOff = [](const Box& text) { return text.left > 500; };
        EXPECT_TRUE(std::ranges::none_of(textsAndTablesOf(page), isCutOff)) << columns[0].entry;
        endPage();
    }
}

TEST_F(RegionFinding, LeavesTheTextAboveATableOutOfItsRows) {
    load(blankPage());
    PrintColumn labels{.lineHeight = 8}, numbers = labels;
    for (int top = 100; top < 400; top += 12) labels.lines.push_back(boxAt(50, top, 240, 8));
    for (int top = 420; top < 500; top += 12) {
        labels.lines.push_back(boxAt(50, top, 60, 8));
        numbers.lines.push_back(boxAt(250, top, 30, 8));
    }
    for (PrintColumn* column : {&labels, &numbers}) column->box = boxAround(column->lines);
    EXPECT_GT(oddsOfRows(labels, numbers, {}), 0);
}

// Two programmes whose lines are level by chance: times before their entries, which go on set in
TEST(Rows, AreNoneWhereBothColumnsAreSetInAlike) {
    const auto oddsWith = [](int indentOfSecond) {
        PrintColumn first{.lineHeight = 10}, second{.lineHeight = 10};
        for (int i = 0; i < 12; i++) {
            const int top = 18 * i, isFurther = i % 2;
            first.lines.push_back(boxAt(20 * isFurther, top, 70 + 3 * (i % 4), 9));
            second.lines.push_back(boxAt(150 + indentOfSecond * isFurther, top, 68 + 4 * (i % 3), 9));
        }
        for (PrintColumn* column : {&first, &second}) column->box = boxAround(column->lines);
        return oddsOfRows(first, second, {.isEven = true});
    };
    EXPECT_GT(oddsWith(0), 0);
    EXPECT_LT(oddsWith(20), 0);
}

TEST_F(RegionFinding, ReadsARuledTableAsOne) {
    const std::string rows[][4] = {{"Item", "Quantity", "Price", "Total"},  {"Work gloves", "9", "89.87", "808.83"},
                                   {"Lamp oil", "4", "88.96", "355.84"},    {"Door handle", "9", "47.41", "426.69"},
                                   {"Garden hose", "6", "47.01", "282.06"}, {"Sum", "", "", "1873.42"}};
    constexpr int lefts[] = {200, 1030, 1490, 1810, 2260}, top = 680, pitch = 90;
    const int bottom = top + pitch * int(std::size(rows));
    for (const bool hasLevelRulings : {true, false}) {
        SCOPED_TRACE(hasLevelRulings);
        BitImage page = blankPage();
        for (const int x : lefts) fill(page, boxAt(x, top, 4, bottom - top));
        for (int y = top; hasLevelRulings && y <= bottom; y += pitch)
            fill(page, boxAt(lefts[0], y, lefts[4] - lefts[0], 4));
        for (size_t row = 0; row < std::size(rows); row++)
            for (size_t cell = 0; cell < 4; cell++)
                if (!rows[row][cell].empty())
                    print(page, rows[row][cell], lefts[cell] + 30, top + 22 + pitch * int(row), 10, 1);
        EXPECT_EQ(textsOf(page).size(), 1u);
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
        for (const int left : {1050, 1550}) fill(page, boxAt(left, 810 + pitch * row, 5, 27));
    }
    textsOf(page);
    EXPECT_EQ(Eng_GetVerticalRulings().size(), 4u);
}

// Letters of the headings stand where the rulings would go on. One row between two headings is lower than a letter of
// large type.
TEST_F(RegionFinding, EndsRulingsAtHeadingsOverAllColumns) {
    constexpr int lefts[] = {300, 800, 1300, 1800}, pitch = 48, rows = 8;
    const auto isHeading = [](int row) { return row == 3 || row == 5; };
    BitImage page = blankPage();
    for (int row = 0; row <= rows; row++) fill(page, boxAt(lefts[0], 800 + pitch * row, 1500, 3));
    for (const int left : lefts)
        for (int row = 0; row < rows; row++) {
            const int top = 800 + pitch * row;
            const bool isOuter = left == lefts[0] || left == lefts[3];
            if (isOuter || !isHeading(row))
                fill(page, boxAt(left, top, 3, pitch));
            else
                fill(page, boxAt(left, top + 13, 4, 27));
            if (left != lefts[3]) print(page, isHeading(row) ? "Barrels of oil and" : "Barrels", left + 20, top + 1, 8);
        }
    textsOf(page);
    std::map<int, std::vector<int>> pieces;
    for (const RulingRecord& ruling : Eng_GetVerticalRulings())
        pieces[ruling.box.left / 100].push_back((ruling.box.bottom - ruling.box.top + pitch / 2) / pitch);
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

TEST_F(RegionFinding, KeepsRuledTablesApart) {
    BitImage page = blankPage();
    for (const int top : {570, 1270}) {
        for (int row = 0; row < 5; row++) {
            for (int column = 0; column < 3; column++)
                print(page, column ? "08:30" : "Harbour Lane", 300 + 600 * column, top + 25 + 90 * row);
            fill(page, {.left = 270, .top = top + 90 * row, .right = 2073, .bottom = top + 90 * row + 3});
        }
        fill(page, {.left = 270, .top = top + 450, .right = 2073, .bottom = top + 453});
        for (int i = 0; i < 4; i++)
            fill(page, {.left = 270 + 600 * i, .top = top, .right = 273 + 600 * i, .bottom = top + 453});
    }
    print(page, paragraph.substr(0, 150), 300, 1080, 10, 6);
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 3u);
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
        print(page, "Jacob Finch, pilot\nYoung Berg, gunner", lefts[0] + 12, top + 2 + pitch * row, 9);
        print(page, "Quay " + std::to_string(row), lefts[1] + 12, top + 26 + pitch * row, 9);
        print(page, "Boats, nets and ropes", lefts[2] + 12, top + 26 + pitch * row, 9);
    }
    EXPECT_EQ(textsOf(page).size(), 1u);
    const auto isCell = [](int zone) { return Obj_At(zone)->type == ObjectType::Chained; };
    EXPECT_EQ(std::ranges::count_if(Obj_Handles(Select::Zone), isCell), 18);
}

TEST_F(RegionFinding, PartsTheRowsOfAGroupAtEmptyLines) {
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
        print(page, label, 300, top + 24 * (lines - 1));
        print(page, text, 1000, top);
        top += 48 * lines + 22;
    }
    print(page, paragraph, 300, top + 60, 10, 6);
    EXPECT_EQ(textsAndTablesOf(page).size(), 3u);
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
        fill(page, boxAt(300, top + pitch - 3, 1240, 2));
    }
    textsOf(page);
    const auto isCell = [](int zone) { return Obj_At(zone)->type == ObjectType::Chained; };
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
    EXPECT_EQ(std::ranges::count_if(Obj_Handles(Select::Zone), isCell), 21);
}

TEST_F(RegionFinding, PartsTheRowsOfATableInSmallPrint) {
    BitImage page = blankPage();
    print(page, paragraph + ' ' + paragraph, 300, 300, 12, 6);
    const auto column = [&](const char* text, int left) { print(page, text, left, 1000, 5); };
    column("Yeast\nButter\nCarrots\nLemons\nRice\nOlives", 300);
    column("65\n18\n80\n91\n40\n10", 700);
    column("75.27\n18.36\n97.12\n33.68\n78.18\n13.93", 1000);
    textsOf(page);
    const auto isCell = [](int zone) { return Obj_At(zone)->type == ObjectType::Chained; };
    EXPECT_EQ(std::ranges::count_if(Obj_Handles(Select::Zone), isCell), 18);
}

// There is white between the columns at its sides, too.
TEST_F(RegionFinding, CutsNoHeadingAboveTheMiddleOfATable) {
    BitImage page = blankPage();
    std::vector<TableLine> lines{{{.left = 120, .top = 0, .right = 250, .bottom = 19}, {{-999, 119}, {251, 999}}, 0}};
    for (int y = 30; y < 120; y += 30) {
        lines.push_back(
            {{.left = 10, .top = y, .right = 299, .bottom = y + 19}, {{-999, 9}, {100, 199}, {300, 999}}, 0});
        fill(page, boxAt(10, y, 89, 19));
    }
    load(page);
    const Rulings rulings{.level = blankLike(Eng_PageImage())};
    EXPECT_EQ(cellsOf(lines, lines[1].white, rulings, WhiteWidths(Eng_PageImage())).cells.size(), 7u);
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
            haveJoined |= step == "ruled frames" && Obj_At(region)->objectClass == Select::HorizontalRuling;
        };
        textsOf(page);
        Pg_MergeWatch() = nullptr;
        EXPECT_EQ(haveJoined, areJoined) << name;
        endPage();
    }
}

// Letters that stand far apart, as in the price below the name of a newspaper, may be several regions.
TEST_F(RegionFinding, JoinsThePiecesOfALineBetweenTwoRulings) {
    const std::string price = "Two pence";
    for (const int rulings : {1, 2}) {
        BitImage page = blankPage();
        print(page, paragraph, 200, 1000);
        for (size_t i = 0; i < price.size(); i++)
            if (price[i] != ' ') print(page, price.substr(i, 1), 300 + 50 * int(i), 600);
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
    for (const int y : {300, 500, 1500}) fill(page, boxAt(1650, y, 650, 3));
    print(page, "Price in June\nMarket value", 1650, 330);
    print(page, "46.64\n9,803", 2150, 330);
    print(page, "Share", 1650, 1440);
    print(page, "value", 2150, 1440);
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.left < 1600 || text.bottom - text.top < 300) << text.top;
}

TEST_F(RegionFinding, MakesNoTableOfTextsBetweenRulings) {
    for (const bool haveFrames : {false, true}) {
        BitImage page = blankPage();
        for (const int y : {600, 960}) fill(page, boxAt(200, y, 2004, 4));
        for (const int left : {200, 902, 1604}) {
            print(page, "Harbour\nWhen the evening came, the ships lay still and slept.", left + 30, 650, 10, 1.8);
            if (!haveFrames) continue;
            for (const int x : {left, left + 600}) fill(page, boxAt(x, 625, 4, 310));
            for (const int y : {625, 935}) fill(page, boxAt(left, y, 604, 4));
        }
        for (const int left : {300, 1400}) print(page, paragraph, left, 1400);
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
    for (int y = 320; y < 900; y += 57) fill(dusty, boxAt(2120 + y % 7, y, 6, 6));
    for (int i = 0; i < 9; i++) print(stamped, std::string(1, char('A' + i)), 2100, 300 + 63 * i, 14);
    for (const BitImage& page : {dusty, stamped}) {
        textsOf(page);
        for (const int zone : Obj_Handles(Select::ZonesInOrder)) {
            const RegionObject& object = *Obj_At(zone);
            EXPECT_FALSE(object.layout && object.layout->values.flags & LayoutFlag::Cell);
        }
    }
}

TEST_F(RegionFinding, LeavesTheRimsOfARulingOutOfTheText) {
    BitImage page = blankPage();
    print(page, paragraph, 200, 300, 10, 4.5);
    for (int i = 0; i < 3; i++) print(page, paragraph, 1650, 300 + 500 * i, 10, 2);
    fill(page, boxAt(1600, 300, 7, 1500));
    for (int y = 330; y < 1700; y += 170) fill(page, boxAt(1608, y, 7, 60));
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1600 || text.left > 1630) << text.left;
}

// The head of the table stands close under its ruling, far from the frame.
TEST_F(RegionFinding, ADottedFrameTakesNoTextFromOtherRulings) {
    BitImage page = blankPage();
    for (int step = 0; step < 900; step += 12)
        for (const int side : {0, 900}) {
            fill(page, boxAt(300 + step, 1500 + side, 3, 3));
            fill(page, boxAt(300 + side, 1500 + step, 3, 3));
        }
    for (const int y : {296, 402}) fill(page, boxAt(300, y, 1200, 2));
    print(page, "Names of the ships\nand their harbours", 320, 300);
    print(page, paragraph, 400, 1600, 10, 2);
    EXPECT_LT(textsOf(page).at(0).top, 348);
}

TEST_F(RegionFinding, KeepsColumnsApartWhateverIsAroundThem) {
    const std::pair<const char*, void (*)(BitImage&)> cases[] = {
        {"rulings above and below",
         [](BitImage& page) {
             for (const int y : {470, 1000}) fill(page, boxAt(300, y, 1740, 3));
         }},
        {"a border of ornaments", [](BitImage& page) {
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
        for (int x = 1060; x < 1230; x += 16) fill(page, boxAt(x, 1090, 9, thickness));
        const std::vector<Box> texts = textsOf(page);
        ASSERT_EQ(texts.size(), 2u) << thickness;
        EXPECT_LT(texts[0].right, 1230) << thickness;
        endPage();
    }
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
        for (int line = 0; linesTouch && line < 3; line++) fill(page, boxAt(720 + 90 * line, 330 + 52 * line, 3, 45));
        print(page, "1.", 300, 570);
        print(page, paragraph, 700, 570, 10, 2.1);
        const Box head = textsAndTablesOf(page).at(0);
        EXPECT_TRUE(head.left < 400 && head.right > 1200) << linesTouch;
        endPage();
    }
}

// As numbers and bullets do, they begin a line rather than end one.
TEST_F(RegionFinding, PutsSmallPiecesToTheTextBehindThem) {
    constexpr int pieceLeft = 1000, pieceRight = 1026, none = 700;
    const struct {
        const char* name;
        int toLeft, toRight; // distances
        bool isRuled, isJoined;
    } cases[] = {{"before a text", none, 80, false, true},
                 {"a little nearer to the text before it", 80, 90, false, true},
                 {"before a ruling", none, 80, true, false}};
    for (const auto& [name, toLeft, toRight, isRuled, isJoined] : cases) {
        BitImage page = blankPage();
        print(page, "7", pieceLeft, 600);
        print(page, "before the harbour", pieceRight + toRight, 600);
        if (toLeft != none) printBefore(page, "The ships lay still", pieceLeft - toLeft, 600);
        for (const int x : {pieceRight + toRight / 2, 1700})
            if (isRuled) fill(page, boxAt(x, 560, 3, 360));
        bool hasJoined = false;
        Pg_MergeWatch() = [&](std::string_view step, int, int taker) {
            hasJoined |= step == "small zones" && Obj_At(taker)->outline.box.left > pieceRight;
        };
        textsOf(page);
        Pg_MergeWatch() = nullptr;
        EXPECT_EQ(hasJoined, isJoined) << name;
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
    EXPECT_TRUE(first.left < 400 && first.right > 2000);
}

TEST_F(RegionFinding, JoinsAParagraphThatBlanksCutInTwo) {
    BitImage page = blankPage();
    for (const int top : {380, 860}) print(page, paragraph, 300, top, 10, 6);
    print(page, "and so the ships lay\nand so the ships lay\nand so the ships lay", 300, 640);
    const std::string rest = "still before the harbour, and nobody spoke of the storm any more\n";
    print(page, rest + rest + rest, 768, 640, 10, 6);
    EXPECT_EQ(textsOf(page).size(), 1u);
}

// In a stretched line, it may be far wider than in the next one.
TEST_F(RegionFinding, JoinsWhatASingleBlankCutOffALine) {
    for (const int blank : {16, 80}) {
        SCOPED_TRACE(blank);
        BitImage page = blankPage();
        page.xDpi = page.yDpi = 400;
        print(page, paragraph, 300, 400, 12, 3);
        print(page, "and so the ships lay\nand so the ships lay\nat last.", 300, 640, 12);
        for (const int row : {0, 1}) {
            print(page, "still before the", 829, 640 + 60 * row, 12);
            print(page, "harbour, and nobody spoke of the storm any more", 1200 + (row ? 16 : blank), 640 + 60 * row,
                  12, 6);
        }
        for (const int left : {300, 1400})
            print(page, paragraph, left, 1200); // so that the page is not merged as a whole
        const auto isWhole = [](const Box& text) { return text.left < 400 && text.right > 2000 && text.bottom < 1000; };
        EXPECT_TRUE(std::ranges::any_of(textsOf(page), isWhole));
        endPage();
    }
}

// Wide blanks cut double-spaced lines into many pieces, of which the first ones may only reach the others when joined.
TEST_F(RegionFinding, JoinsAllPiecesOfAStretchedLine) {
    const std::pair<int, const char*> pieces[] = {{300, "The harbour lights"},
                                                  {790, "no one on our sea"},
                                                  {1260, "or the harbour"},
                                                  {1652, "was as soon"},
                                                  {1974, "Hill"}};
    BitImage page = blankPage();
    print(page, paragraph, 300, 400, 12, 6);
    for (const int top : {800, 900, 1000})
        for (const auto& [left, piece] : pieces) print(page, piece, left, top, 12, 6);
    for (const int left : {300, 1400}) print(page, paragraph, left, 1600); // so that the page is not merged as a whole
    EXPECT_GT(textsOf(page)[0].bottom, 1000);
}

// Far from any other text, the pitch of the letters tells.
TEST_F(RegionFinding, JoinsTypedLinesThatBlanksCutInTwo) {
    BitImage page = blankPage();
    print(page, "by a small ceremony before\nthe citizens who had never\nof August 23, are exempted\nof this law.", 300,
          400, 14, 6, typewriter);
    print(page, "September 1, 1940, to\nbeen away from before\nfrom the restrictions", 1260, 400, 14, 6, typewriter);
    for (const int left : {300, 1400}) print(page, paragraph, left, 1200); // so that the page is not merged as a whole
    EXPECT_GT(textsOf(page)[0].right, 1900);
}

// Their fields end below each other, and some have dashes in a row.
TEST_F(RegionFinding, KeepsTheLinesOfAListingWhole) {
    std::string log, files;
    for (int line = 0; line < 45; line++) {
        const std::string day = std::to_string(10 + line % 19), minute = std::to_string(59 - line);
        const std::string time = std::to_string(10 + line * 7 % 13) + ":" + minute;
        const std::string event = paragraphFrom(7 * line).substr(0, size_t(25 + line * 11 % 20));
        const std::string name = event.substr(0, event.find(' '));
        log += "1869-03-" + day + " " + time + (line % 3 ? ":07 INFO  [" : ":07 WARN  [") + name + "] " + event + "\n";
        files += std::string("-rw-r--r-- 1 ") + (line % 3 ? "tobias  " : "ada     ") +
                 std::to_string(1251307 + 91733 * line) + " Mar " + day + " " + time + " " + name + ".txt\n";
    }
    for (const std::string& listing : {log, files}) {
        BitImage page = blankPage();
        print(page, listing, 200, 300, 10, 7, typewriter);
        EXPECT_EQ(textsOf(page).size(), 1u) << listing.substr(0, 40);
        endPage();
    }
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
    EXPECT_GE(std::ranges::count_if(texts, [](const Box& text) { return text.right - text.left < 600; }), 9);
}

// Their sides are no higher than large letters.
TEST_F(RegionFinding, ReadsTheBoxesOfAFormOneByOne) {
    BitImage page = blankPage();
    print(page, paragraph, 270, 250, 10, 6);
    constexpr int top = 600, pitch = 96;
    std::vector<Point> places;
    for (int row = 0; row <= 3; row++) fill(page, boxAt(270, top + pitch * row, 1802, 2));
    for (int row = 0; row < 3; row++)
        for (const int left : {270, 800 + 100 * row, 1500 - 50 * row, 2070}) {
            fill(page, boxAt(left, top + pitch * row, 2, pitch));
            if (left == 2070) continue;
            print(page, "Name of the vessel", left + 25, top + pitch * row + 6, 7);
            print(page, "Aurora", left + 25, top + pitch * row + 42);
            places.push_back({left + 100, top + pitch * row + pitch / 2});
        }
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 1 + places.size());
    for (size_t i = 0; i < places.size(); i++)
        EXPECT_TRUE(Box_Contains(texts[i + 1], boxAt(places[i].x, places[i].y, 1, 1))) << i;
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
        print(page, left, 200, 700, leftPoints, (rightStart - 250) / 300.0);
        print(page, right, rightStart, 700, rightPoints, 5);
        const auto holdsBoth = [&](const Box& text) {
            return Box_Contains(text, boxAt(250, 730, rightStart - 200, 1));
        };
        EXPECT_EQ(std::ranges::none_of(textsOf(page), holdsBoth), areTwo) << left;
        endPage();
    }
}

// No white parts its paragraphs.
TEST_F(RegionFinding, PartsATextFromTheNotesInItsMargin) {
    constexpr int left = 300, right = 2100;
    const std::string powers = "Power to vary\nthe orders", appeals = "Appeals to\nthe court";
    const struct {
        std::vector<std::string> words; // one for each paragraph
        int margin;
        double points;
        bool areNotes;
        const char* font = serifFont;
    } cases[] = {{{powers, appeals, "Short title"}, left, 7, true},
                 {{powers}, left, 7, true},
                 {{powers, appeals, "Short title"}, left, 10, true},
                 {{"Interpretation", "Penalties", "Repeal"}, left, 7, true},
                 {{"His letters", "The winter camp", "Third embassy"}, left, 8, true, slanted},
                 {{"Interpretation", "Penalties", "Repeal"}, right, 10, true},
                 {{"Captain", "Harbour Master", "Captain"}, left, 10, false},
                 {{"1,340.50", "1,296.00", "2,636.50"}, right, 10, false}};
    for (const auto& [words, margin, points, areNotes, font] : cases) {
        BitImage page = blankPage();
        print(page, paragraph + "\n" + paragraphFrom(40) + "\n" + paragraphFrom(90), 640, 400, 10, 4.7);
        for (size_t i = 0; i < words.size(); i++) print(page, words[i], margin, 400 + 260 * int(i), points, 2.8, font);
        textsOf(page);
        const std::vector<Box> texts = textsSideBySide(halved(halved(Eng_PageImage())), {});
        EXPECT_EQ(texts.size(), areNotes ? 2u : 0u) << words[0] << ' ' << points;
        EXPECT_TRUE(!areNotes || Box_Width(texts.at(0)) > 300) << words[0];
        endPage();
    }
}

// They fill the lines as the words of a text do.
TEST_F(RegionFinding, PutsChaptersBeforeTitlesWithLeaders) {
    BitImage page = blankPage();
    for (int i = 0; i < 18; i++) {
        const int top = 400 + 50 * i, length = 15 + 7 * (i % 4);
        print(page, "Chapter " + std::to_string(i + 1), 300, top);
        print(page, paragraphFrom(9 * i).substr(0, size_t(length)), 560, top, 10, 5);
        for (int x = 560 + 25 * length; x < 1500; x += 20) fill(page, boxAt(x, top + 30, 5, 5));
        printBefore(page, std::to_string(11 + 7 * i), 1560, top);
    }
    for (const Box& text : textsAndTablesOf(page)) EXPECT_TRUE(text.left < 400 && text.right > 1500) << text.left;
}

// Some of the texts end with a full line, so that the next term might stand within a sentence. So do all titles of
// chapters that dots lead to their pages.
TEST_F(RegionFinding, KeepsTermsBesideTheirTexts) {
    std::string dots;
    for (int i = 0; i < 54; i++) dots += ". ";
    for (const std::string& end : {std::string("any more."), dots + "41"}) {
        BitImage page = blankPage();
        for (int i = 0; i < 9; i++) {
            const std::string full = "the ships lay still before the harbour, and nobody spoke of the storm";
            print(page, full + '\n' + (i % 4 == 1 ? full : end), 640, 400 + 104 * i, 10, 5);
            print(page, i % 2 ? "Harbour" : "Ballast", 300, 400 + 104 * i);
        }
        textsOf(page);
        EXPECT_TRUE(textsSideBySide(halved(halved(Eng_PageImage())), {}).empty()) << end;
        endPage();
    }
}

// They interrupt no sentence, and a heading may reach over the margin. Labels beside all lines are no notes.
TEST_F(RegionFinding, PartsShortSectionsFromTheNotesInTheirMargin) {
    for (const auto& [heading, end, parts] :
         {std::tuple(0, "\nany more.", 2u), {420, "\nany more.", 3u}, {700, "", 0u}}) {
        BitImage page = blankPage();
        if (heading) print(page, "Harbourmasters and their ships", heading, 280, 14, 6);
        for (int i = 0; i < 8; i++) {
            const std::string full = "the ships lay still before the harbour, and nobody spoke of the storm";
            print(page, full + end, 640, 400 + 104 * i, 10, 5);
            print(page, i % 2 ? "Harbour" : "Ballast", 300, 400 + 104 * i, 7);
        }
        textsOf(page);
        EXPECT_EQ(textsSideBySide(halved(halved(Eng_PageImage())), {}).size(), parts);
        endPage();
    }
}

// Some stand between its lines, as notes do.
TEST_F(RegionFinding, KeepsTheNamesOfItsPartsBesideAListing) {
    BitImage page = blankPage();
    std::string listing = "the ships lay still before the harbour, and nobody spoke of the storm";
    for (int i = 0; i < 14; i++) listing += '\n' + paragraphFrom(11 * i).substr(0, 20);
    print(page, listing, 640, 400, 10, 5);
    for (const int top : {430, 700}) print(page, "Ballast", 300, top);
    textsOf(page);
    EXPECT_TRUE(textsSideBySide(halved(halved(Eng_PageImage())), {}).empty());
}

TEST_F(RegionFinding, KeepsATitleWithTheTextBelowItsEnd) {
    BitImage page = blankPage();
    print(page, "Anderson & Sons", 300, 400, 22, 5);
    print(page, "14 Mill Street\nEastwick 81666\nHarbour Master", 1500, 500);
    textsOf(page);
    EXPECT_TRUE(textsSideBySide(halved(halved(Eng_PageImage())), {}).empty());
}

// Its last word stands beside none of the lines below.
TEST_F(RegionFinding, KeepsALargeTitleWhole) {
    const std::string programme = "18.15  Concert of the choir in the old abbey\n18.45  A walk round the castle\n"
                                  "17.30  Supper with the choir\n8.30  Songs for all who like to sing\n"
                                  "19.00  Quartet for strings\n20.30  The end of it all";
    BitImage page = blankPage();
    print(page, "Days of music in spring", 480, 400, 28, 7);
    print(page, programme, 300, 560, 12, 7);
    textsOf(page);
    EXPECT_TRUE(textsSideBySide(halved(halved(Eng_PageImage())), {}).empty());
}

// There are few lines that show the gutter.
TEST_F(RegionFinding, KeepsLevelHeadingsInTheirColumns) {
    BitImage page = blankPage();
    for (const int left : {200, 1100}) {
        print(page, left < 1000 ? "What's On in June" : "Annual Report", left, 600, 18);
        for (const int top : {300, 700}) print(page, paragraphFrom(left + top).substr(0, 120), left, top);
    }
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1100 || text.left > 1000) << text.top;
}

// The left one hangs together with the paragraphs above and below.
TEST_F(RegionFinding, PartsTextsSideBySideBetweenParagraphs) {
    BitImage page = blankPage();
    print(page, paragraph.substr(9, 150), 200, 300, 8, 6.8);
    print(page, paragraph.substr(0, 150), 200, 406, 8, 3.2);
    print(page, paragraph.substr(40, 120), 1250, 406, 8, 3.2);
    print(page, paragraph.substr(20, 200), 200, 588, 8, 6.8);
    print(page, paragraph.substr(0, 200), 200, 694, 8, 6.8);
    EXPECT_TRUE(std::ranges::any_of(textsOf(page), [](const Box& text) { return text.left > 1200; }));
}

// The first number stands beside the first line of a paragraph, as a mark would.
TEST_F(RegionFinding, KeepsContentsApartFromTheTextBeside) {
    BitImage page = blankPage();
    for (int i = 0; i < 12; i++) {
        print(page, i % 3 ? "Ships of the island" : "A long walk round the harbour", 200 + i % 2 * 60, 300 + 110 * i);
        print(page, std::to_string(i + 1), 1130, 300 + 110 * i);
    }
    print(page, paragraph + " " + paragraph + " " + paragraph + " " + paragraph, 1240, 300, 10, 3.2);
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1220 || text.left > 1200) << text.top;
}

// Two columns above them keep the page from being one region.
TEST_F(RegionFinding, KeepsTheRowsOfStatementsAndFormsWhole) {
    BitImage statement = blankPage();
    for (const int left : {200, 1300}) print(statement, paragraph + " " + paragraph, left, 300, 10, 3.2);
    print(statement, paragraph, 200, 1100, 10, 6.8);
    BitImage form = statement;
    for (int row = 0; row < 4; row++) {
        const int top = 1500 + 55 * row;
        print(statement, row % 2 ? "Wages of the crew" : "Harbour dues of the whole year", 200, top);
        print(statement, "1,251", 2100, top);
        if (row % 3 == 0) print(statement, "US$ 41,000,00", 1790, top);
    }
    print(form, "Name of the vessel: Morning Star", 200, 1500);
    print(form, "Port of departure: Eastwick Sound", 1400, 1500);
    for (const int left : {600, 1760}) fill(form, boxAt(left, 1556, left < 1000 ? 780 : 500, 2));
    for (const BitImage* page : {&statement, &form}) {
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
        const int left = 200 + i % 3 * 700, top = 700 + i / 3 * 180;
        print(page, i % 2 ? "Port of departure" : "Name", left + 20, top, 8);
        for (const int x : {left, left + 670}) fill(page, boxAt(x, top + 45, 3, 90));
        for (const int y : {top + 45, top + 135}) fill(page, boxAt(left, y, 673, 3));
        print(page, i % 2 ? "Eastwick" : "Morning Star", left + 20, top + 65);
    }
    const auto holdsForm = [](const Box& text) { return Box_Contains(text, boxAt(250, 720, 1500, 250)); };
    EXPECT_TRUE(std::ranges::any_of(textsAndTablesOf(page), holdsForm));
}

// The boxes are so close that they look like one frame.
TEST_F(RegionFinding, PutsFieldsBelowEachOtherToTheirLabels) {
    BitImage page = blankPage();
    print(page, paragraph, 200, 460, 10, 6.8);
    for (int row = 0; row < 9; row++) {
        const int top = 600 + 97 * row, left = 1816;
        print(page, row % 2 ? "Wages of the crew" : "Harbour dues of the whole year", 200, top + 18);
        if (row % 4 < 3) print(page, std::to_string(1251 + 317 * row), left + 320, top + 18);
        for (const int x : {left, left + 447}) fill(page, boxAt(x, top, 3, 82));
        for (const int y : {top, top + 82}) fill(page, boxAt(left, y, 450, 3));
    }
    print(page, paragraph, 200, 1475, 10, 6.8);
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
            print(page, items[(i + i / 6) % 6], left, top);
            print(page, std::to_string(11 + 7 * i) + ".50", left + 850, top);
        };
        for (int i = 0; i < 12; i++) printEntry(i, 200 + i / 6 * 1080, 700 + i % 6 * 60);
        if (rowsOfFirst > 6) print(page, "Boats", 200, 1060);
        for (int row = 7; row < rowsOfFirst; row++) printEntry(row, 200, 700 + row * 60);
        const auto holdsBoth = [](const Box& text) { return Box_Contains(text, boxAt(1100, 800, 200, 1)); };
        const std::vector<Box> texts = textsAndTablesOf(page);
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
            const int left = 200 + i / 11 * (columnWidth + gutter), top = 400 + i % 11 * 48;
            print(page, items[(i + i / 6) % 6], left, top, 9, 2.8, sans);
            const std::string price = i % 11 == 7 ? "£6.50" : "£" + std::to_string(11 + 4 * i) + ".50";
            printBefore(page, price, left + columnWidth, top, 9, sans);
        }
        const auto isWithoutItems = [](const Box& text) {
            return text.left > 900 && text.left < 1200 && text.bottom > 600;
        };
        EXPECT_TRUE(std::ranges::none_of(textsAndTablesOf(page), isWithoutItems)) << title;
        endPage();
    }
}

TEST_F(RegionFinding, ReadsTheColumnsOfAnAtlasIndexOneAfterTheOther) {
    const char* const places[] = {"Ashford", "Barlow Lake", "Easthaven", "Kirby Bridge", "Marrow", "Overton Hill"};
    BitImage page = blankPage();
    constexpr int columns = 3, rows = 30;
    for (int i = 0; i < columns * rows; i++) {
        const int left = 200 + i / rows * 700, top = 400 + i % rows * 40;
        print(page, places[(i + i / 7) % 6], left, top, 7);
        print(page, std::to_string(11 + i * 7 % 88), left + 500, top, 7);
    }
    EXPECT_EQ(textsAndTablesOf(page).size(), size_t(columns));
}

TEST_F(RegionFinding, LeavesPunchedHolesOut) {
    BitImage page = blankPage();
    for (int i = 0; i < 4; i++) print(page, paragraph, 220, 300 + 300 * i, 10, 6);
    constexpr int radius = 38;
    for (int y = -radius; y <= radius; y++) {
        const int half = int(std::sqrt(radius * radius - y * y));
        fill(page, boxAt(100 - half, 680 + y, 2 * half, 0));
    }
    for (const Box& text : textsOf(page)) EXPECT_GT(text.left, 180);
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
    fill(page, boxAt(1046, 300, 3, 280));
    EXPECT_EQ(textsOf(page).size(), 2u);
}

TEST_F(RegionFinding, KeepsTheLinesOfNarrowColumnsApart) {
    BitImage page = blankPage();
    for (int column = 0; column < 5; column++)
        for (int i = 0; i < 3; i++)
            print(page, paragraph.substr(size_t(11 * column), 150 + size_t(23 * (column + i) % 100)),
                  100 + 450 * column, 300 + 440 * i, 8.5, 1.37);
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
            const int uneven = 9 * top;
            print(page, "Salt and mules", left, top, 12, 2.2);
            print(page, paragraph.substr(size_t(uneven % 53), 34 * lines - 10), left, top + 70 + uneven % 25, 10, 2.2);
        }
        left += 690;
    }
    for (const Box& text : textsOf(page)) EXPECT_LT(text.right - text.left, 700);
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
        for (const auto& [text, start] : {std::pair(left, 300), {right, areRows ? 960 : 1100}}) {
            std::istringstream lines(text);
            int top = 600;
            for (std::string line; std::getline(lines, line); top += 52) {
                const size_t indent = line.find_first_not_of('>');
                print(page, line.substr(indent), start + 45 * int(indent), top, 10, 4, font);
            }
        }
        const auto runsAcross = [](const Box& text) { return text.left < 900 && text.right > 1000; };
        EXPECT_EQ(std::ranges::any_of(textsOf(page), runsAcross), areRows) << name;
        endPage();
    }
}

// As in a box of facts: most values have no label of their own.
TEST_F(RegionFinding, JoinsLabelsThatStandFarApartWithAllTheirValues) {
    BitImage page = blankPage();
    const char* values[] = {"4 March 1869", "Eastwick",      "Anne Fisher",  "Ruth Abbott",
                            "Hugh Stone",   "Clara Bennett", "Henry Cooper", "11 May 1931"};
    for (int i = 0; i < 8; i++) print(page, values[i], 700, 600 + 85 * i);
    print(page, "Born", 300, 600);
    print(page, "Died", 300, 600 + 85 * 7);
    print(page, paragraph, 1400, 600);
    EXPECT_EQ(textsAndTablesOf(page).size(), 2u);
}

// Their texts make one column, but the one between them has a heading, too.
TEST_F(RegionFinding, KeepsHeadingsThatStandFarApartWithTheirOwnTexts) {
    BitImage page = blankPage();
    for (const int top : {600, 1120}) {
        print(page, "Ships", 300, top);
        print(page, paragraph, 700, top, 10, 5);
    }
    print(page, "The old\nharbour", 300, 870);
    print(page, "They lay still before the old harbour, and nobody spoke of them any more.", 700, 870, 10, 2.2);
    for (const int left : {300, 1400}) print(page, paragraph, left, 2200); // so that the page is not merged as a whole
    EXPECT_EQ(textsAndTablesOf(page).size(), 6u);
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
            const int ruling = top - 4 + 6 * line * i, other = isOneTable ? ruling : top + 120 + 3 * line * i;
            fill(page, boxAt(left, ruling, width, 3));
            fill(page, boxAt(right, other, width, 3));
            print(page, "Boats and gardens\nThey lay still before the old harbour.", right, other + 10, points);
            printBefore(page, "35", right + width, other + 10, points);
        }
        const auto runsAcross = [](const Box& text) {
            return text.left < 500 && text.right > 1500 && text.bottom > 800;
        };
        EXPECT_EQ(std::ranges::any_of(textsAndTablesOf(page), runsAcross), isOneTable);
        endPage();
    }
}

// The last figures of a line may stand out beyond those above and below, and be found by themselves.
TEST_F(RegionFinding, LeavesTheEndsOfRaggedLinesInTheirColumn) {
    const std::string entry = "anchors of ships, 12, 46, 140, 223, 275";
    std::string lines;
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
    EXPECT_EQ(textsOf(page).size(), 4u);
}

// All lines are double-spaced, those of the text as far from the parties as from each other.
TEST_F(RegionFinding, PartsTheSidesOfARuledCaption) {
    BitImage page = blankPage();
    const char* parties[] = {"MARY OKAFOR,", "Plaintiff,", "against", "EDWIN MARSH,", "Defendant."};
    for (int i = 0; i < 5; i++) print(page, parties[i], 300 + i % 2 * 200, 400 + 100 * i);
    for (int i = 0; i < 3; i++) print(page, "Number 104" + std::to_string(i), 1350, 400 + 100 * i);
    fill(page, boxAt(1240, 380, 3, 490));
    fill(page, boxAt(300, 867, 943, 3));
    for (size_t i = 0; i < 20; i++) print(page, paragraph.substr(7 * i, 75), 300, 900 + 100 * int(i), 10, 7);
    for (const Box& text : textsOf(page))
        EXPECT_TRUE(text.top > 840 || (text.bottom < 900 && (text.right < 1240 || text.left > 1240))) << text.top;
}

// A figure stands at one place in each fifth line but one, and ends most of these.
TEST_F(RegionFinding, TakesNoFiguresOfAListingForTheMarksOfACaption) {
    BitImage page = blankPage();
    for (int row = 0; row < 21; row++) {
        std::string step = row % 2 ? " GOTO 40" : " PRINT READY";
        if (row % 5 == 0 && row != 10) step = row == 5 ? " FOR I = 1 TO 9" : " A = A + 1";
        print(page, std::to_string(100 + 10 * row) + step, 800, 400 + 60 * row, 12, 4, typewriter);
    }
    EXPECT_EQ(textsOf(page).size(), 1u);
}

// The heads of both stand in one of them, which makes it as wide as the other. Columns of an index are alike, too, but
// stand evenly.
TEST_F(RegionFinding, KeepsTypedEntriesBesideTheirDates) {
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
    print(page, times + times, 1000, 600, 8, 4, typewriter);
    print(page, "late", 1500, 600, 8, 4, typewriter);
    EXPECT_EQ(textsOf(page).size(), 1u);
}

// Their dots are more than all words together.
TEST_F(RegionFinding, TakesNoLeadersForTheWordsOfAPage) {
    BitImage page = blankPage();
    for (int row = 0; row < 8; row++) {
        print(page, "Chapter", 200, 400 + 60 * row);
        for (int x = 420; x < 1900; x += 20) fill(page, boxAt(x, 432 + 60 * row, 5, 5));
    }
    load(page);
    EXPECT_GE(heightOfWords(halved(halved(Eng_PageImage()))), 7);
}

// Each entry is found by itself there.
TEST_F(RegionFinding, JoinsRowsThatStandWideApart) {
    BitImage page = blankPage();
    for (int row = 0; row < 8; row++)
        for (int column = 0; column < 4; column++)
            print(page, std::to_string(1900 + 7 * row + 13 * column), 300 + 450 * column, 400 + 90 * row);
    for (int i = 0; i < 3; i++)
        for (const int left : {300, 1300}) print(page, paragraph, left, 1500 + 300 * i);
    EXPECT_EQ(textsOf(page).size(), 3u);
}

// The prices go on into the sums below, which stand beside other words.
TEST_F(RegionFinding, PutsPricesToTheirItems) {
    BitImage page = blankPage();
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
    print(page, "38.60\n38.60\n50.00\n11.40", 1000, 850);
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
    for (int row = 0; row < 5; row++)
        for (int column = 0; column < 3; column++) print(page, rows[row][column], 300 + 720 * column, 600 + 150 * row);
    EXPECT_EQ(textsAndTablesOf(page).size(), 1u);
}

// Their texts fill the columns like those of a page, and the prices stand far apart.
TEST_F(RegionFinding, ReadsRowsOfTextsAcross) {
    const char* texts[] = {"The roof of the old mill was mended before the winter, and all broken tiles were replaced.",
                           "New nets",
                           "The harbour master asks for a lamp at the end of the quay, as two boats ran into it "
                           "last year. It burns oil.",
                           "Paint for the ferry and the two small boats", "Rope"};
    BitImage page = blankPage();
    for (int row = 0, top = 500; row < 14; row++) {
        const std::string left = texts[row % 5], right = texts[(2 * row + 1) % 5];
        print(page, left, 300, top);
        print(page, right, 1200, top);
        print(page, std::to_string(13 + 7 * row) + ".50", 2150, top);
        top += int(std::max(left.size(), right.size()) / 45 + 1) * 48 + 30;
    }
    for (const Box& text : textsAndTablesOf(page)) EXPECT_TRUE(text.left < 400 && text.right > 2150) << text.top;
}

TEST_F(RegionFinding, KeepsTheHalvesOfATableTogether) {
    BitImage page = blankPage();
    for (int row = 0; row < 7; row++)
        for (const int left : {900, 1030, 1160, 1390, 1520, 1650, 1780})
            print(page, std::to_string(10 + (31 * row + left) % 87) + ".4", left, 600 + 44 * row, 9);
    EXPECT_EQ(textsOf(page).size(), 1u);
}

TEST_F(RegionFinding, PutsNumbersToTheNamesFarBeside) {
    BitImage page = blankPage();
    const std::string names = "Marrow Island Harbour and Bridge\nUpper Fallow Gardens and Museum\n"
                              "Eastwick by the Water and Castle\nHarbour Lane Bridge and Station\n";
    print(page, names + names + names, 300, 600);
    print(page, "1902\n1911\n1820\n1934\n1902\n1911\n1820\n1934\n1902\n1911\n1820\n1934", 1700, 600);
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 1u);
    EXPECT_GT(texts[0].right, 1700);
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
        for (int line = 0; hasDots && line < 3; line++)
            for (int x = 900; x < 1480; x += x == 1188 ? 66 : 24) fill(page, boxAt(x, 628 + 46 * line, 3, 3));
        EXPECT_EQ(textsOf(page).size(), hasDots ? 1u : 2u);
        endPage();
    }
}

// Contents in two columns: no row goes on from the number of one entry to the next.
TEST_F(RegionFinding, KeepsRowsOfDotsInTheirColumn) {
    BitImage page = blankPage();
    for (const int left : {300, 1040})
        for (int line = 0; line < 12; line++) {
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
    for (const int top : {500, 830, 1160, 1650}) print(page, paragraph, 1190, top);
    fill(page, boxAt(1190, 1630, 260, 2));
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1190 || text.left > 1100) << text.top;
}

TEST_F(RegionFinding, PutsLinesToWriteOnToTheirText) {
    for (const bool isAtFoot : {true, false}) {
        SCOPED_TRACE(isAtFoot);
        BitImage page = blankPage();
        print(page, "Signature", 300, 600);
        fill(page, boxAt(500, isAtFoot ? 660 : 720, 1400, 2));
        print(page, paragraph, 300, 1200, 10, 6);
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
    EXPECT_GE(textsOf(page).back().bottom, 1026);
}

// Both columns make room for it, and lines of theirs stand beside its rulings.
TEST_F(RegionFinding, KeepsColumnsApartBesideTheRulingsOfAQuotation) {
    BitImage page = blankPage();
    for (const int left : {300, 1190}) {
        for (const int top : {400, 730, 1500, 1830}) print(page, paragraph, left, top);
        print(page, paragraph, left == 300 ? 300 : 1490, 1060, 10, 1.8);
    }
    print(page, "Nobody asked\nwhat had become\nof the rest", 910, 1160, 14);
    for (const int top : {1132, 1408}) fill(page, boxAt(880, top, 580, 4));
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1190 || text.left > 850) << text.top;
}

// It happens to stand at the foot of a line in the next column.
TEST_F(RegionFinding, KeepsARulingBetweenArticlesInItsColumn) {
    BitImage page = blankPage();
    for (int i = 0; i < 4; i++) print(page, paragraph, 1600, 300 + 460 * i);
    for (const int top : {300, 1600})
        for (const int left : {200, 880}) print(page, paragraph, left, top, 10, 2.1);
    fill(page, boxAt(200, 1080, 1377, 4));
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1590 || text.left > 1570) << text.top;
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
    for (const auto& [name, lines, columns, texts] : cases) {
        SCOPED_TRACE(name);
        BitImage page = blankPage();
        std::string column;
        for (int i = 0; i < lines; i += 5) column += names;
        for (const int left : columns) print(page, column, left, 600, 11);
        EXPECT_EQ(textsOf(page).size(), texts);
        endPage();
    }
}

// Only rows are read across. What else has short lines beside it is read one after the other.
TEST_F(RegionFinding, KeepsListsApartFromWhatStandsBeside) {
    const std::string names = "Ada Quill\nTobias Venn\nJo Handle\nMary Okafor\nBen Marsh";
    BitImage lists = blankPage(), letter = blankPage(), table = blankPage(), addresses = blankPage();
    for (int i = 0; i < 4; i++)
        for (const int left : {300, 1300}) print(lists, names, left, 600 + 330 * i + left / 40);
    print(letter, names, 200, 600, 8);
    for (int i = 0; i < 5; i++) print(letter, paragraph, 700, 500 + 300 * i, 10, 5);
    print(addresses, "Ada Quill\n12 Station Road\nUpper Fallow 48076", 300, 400);
    print(addresses, "Tobias Venn\n225 Mill Street\nEastwick 81666", 1300, 400);
    print(table, paragraph, 200, 600);
    print(table, "Cash\nLoans\nTotal", 1300, 770);
    print(table, "14,020\n45,866\n59,886", 1900, 770);
    const struct {
        const char* name;
        const BitImage& page;
        int gutter;
    } cases[] = {{"two lists", lists, 1000},
                 {"two addresses", addresses, 1000},
                 {"names beside a letter", letter, 600},
                 {"table beside text", table, 1200}};
    for (const auto& [name, page, gutter] : cases) {
        SCOPED_TRACE(name);
        for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < gutter || text.left > gutter);
        endPage();
    }
}

// Those of a transcript count its lines, those of a list belong to its items.
TEST_F(RegionFinding, PartsOnlyTheNumbersOfLinesFromTheText) {
    const struct {
        const char *name, *stop;
        double points;
        std::vector<int> columns; // of numbers
        bool areApart;
    } cases[] = {{"transcript", "", 12, {200}, true},
                 {"two pages of one", "", 8, {200, 1350}, true},
                 {"list", ".", 12, {200}, false}};
    for (const auto& [name, stop, points, columns, areApart] : cases) {
        SCOPED_TRACE(name);
        BitImage page = blankPage();
        for (const int left : columns)
            for (int line = 0; line < 20; line++) {
                const int top = 300 + 110 * line;
                print(page, std::to_string(line + 1) + stop, line < 9 ? left + 2 * int(points) : left, top, points);
                print(page, paragraph.substr(size_t(7 * line), 44), left + (line % 3 ? 130 : 200), top, points, 7);
            }
        for (const Box& text : textsOf(page))
            for (const int numbers : columns)
                EXPECT_EQ(text.right < numbers + 100 || text.left > numbers + 50, areApart);
        endPage();
    }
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
            if (row == rows) break;
            print(page, row % 2 ? "TOTAL" : "LINDEN, ADA", columns[0] + 8, y - 8, 8, 2, sans);
            print(page, "$" + std::to_string(100 + row * 37 % 800) + ".25", columns[3] - 124, y - 8, 8, 2, sans);
        }
        return page;
    };
    for (const int height : {29, 31})
        for (const int top : {400, 403}) {
            const std::vector<Box> texts = textsOf(tableOf(top, height));
            for (int y = top + height / 2; y < top + rows * height; y += height)
                EXPECT_TRUE(std::ranges::any_of(
                    texts, [&](const Box& text) { return Box_Contains(text, boxAt(columns[3] - 60, y, 1, 1)); }))
                    << top << ' ' << height << ' ' << y;
            EXPECT_TRUE(Obj_Handles(Select::Picture).empty()) << top << ' ' << height;
            endPage();
        }
}

TEST_F(RegionFinding, IsSoonDoneWithScatteredMarks) {
    BitImage page = blankPage();
    for (int y = 100, shift = 0; y < 3400; y += 20, shift = (shift + 37) % 70)
        for (int x = 100 + shift; x < 2350; x += 70) fill(page, boxAt(x, y, 10, 14));
    const TimeLimit twoSeconds(2);
    textsOf(page);
    EXPECT_TRUE(twoSeconds.isKept());
}

TEST_F(RegionFinding, IsSoonDoneWithFarLinesOfSmallPrint) {
    BitImage page{.width = 4000, .height = 31'000, .bytesPerRow = 500};
    page.rows.resize(size_t(page.bytesPerRow) * page.height);
    for (int y = 100; y + 7 < page.height; y += 640)
        for (int x = 100; x < 3900; x += 7)
            if (x % 1300 > 24) fill(page, boxAt(x, y, 4, 6));
    load(page);
    const Bitmap noPictures = blankLike(Eng_PageImage());
    const TimeLimit twoSeconds(2);
    EXPECT_EQ(guttersAmong(findWhiteLanes(Eng_PageImage(), noPictures)).size(), 2u);
    EXPECT_TRUE(twoSeconds.isKept());
}

TEST_F(RegionFinding, IsSoonDoneWithScatteredStaves) {
    constexpr int side = 8000, gap = 10;
    BitImage page{.width = side, .height = side, .bytesPerRow = side / 8};
    page.rows.resize(size_t(page.bytesPerRow) * side);
    for (int column = 0; 16 * column < side; column++) // none goes on in the next seven columns
        for (int y = 8 * (3 * column % 8); y + 5 * gap < side; y += 64)
            for (int line = 0; line < 5; line++) fill(page, boxAt(16 * column, y + gap * line, 14, 0));
    load(page);
    const TimeLimit oneSecond(1);
    findStaves(Eng_PageImage());
    EXPECT_TRUE(oneSecond.isKept());
}

TEST_F(RegionFinding, StrokesOfCapitalsAreNoStaves) {
    for (const int gap : {8, 14}) { // 0.7 and 1.2 mm
        BitImage page = blankPage();
        for (int line = 0; line < 5; line++) fill(page, boxAt(300, 400 + line * gap, 900, 1));
        load(page);
        EXPECT_EQ(findStaves(Eng_PageImage()).size(), gap == 14) << gap;
    }
}

// The strokes of figures above and below a ruling, or of letters between rulings, are as far apart as the lines of a
// stave.
TEST_F(RegionFinding, PrintAtRulingsIsNoStave) {
    constexpr struct { int stroke, step; } rows[] = {{40, 128}, {16, 28}};
    for (const auto& [stroke, step] : rows) {
        BitImage page = blankPage();
        for (int left = 300; left < 1200; left += step)
            for (const int top : {400, 414, 442, 456}) fill(page, boxAt(left, top, stroke, 2));
        fill(page, boxAt(300, 428, 900, 2));
        load(page);
        EXPECT_TRUE(findStaves(Eng_PageImage()).empty()) << stroke;
    }
}

TEST_F(RegionFinding, JoinsRegionsThatAreMoreThanItsHandles) {
    constexpr int side = 9600, across = 240, down = 100;
    BitImage word = blankPage(), page{.width = side, .height = side, .bytesPerRow = side / 8};
    page.rows.resize(size_t(page.bytesPerRow) * side);
    print(word, "boat", 0, 0);
    std::vector<Point> places;
    for (int y = 200; y < side - 200; y += down)
        for (int x = 200 + y / down % 2 * across / 2; x < side - 300; x += across) places.push_back({x, y});
    for (const auto [x, y] : places)
        for (int row = 0; row < down / 2; row++)
            std::copy_n(&word.rows[size_t(row * word.bytesPerRow)], 12,
                        &page.rows[size_t((y + row) * page.bytesPerRow + x / 8)]);
    const std::vector<Box> texts = textsOf(page);
    const auto isInText = [&](const Point& place) {
        return std::ranges::any_of(
            texts, [&](const Box& text) { return Box_Contains(text, boxAt(place.x + 30, place.y + 30, 1, 1)); });
    };
    EXPECT_EQ(std::ranges::count_if(places, isInText), std::ssize(places));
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
            for (int x = box.left; x <= box.right; x += 4)
                for (const int y : {box.top, box.bottom}) fill(page, boxAt(x, y, 1, 1));
            for (int y = box.top; y <= box.bottom; y += 4)
                for (const int x : {box.left, box.right}) fill(page, boxAt(x, y, 1, 1));
            print(page, text, box.left + 150, box.top + 30);
        }
        EXPECT_EQ(textsOf(page).size(), texts);
        endPage();
    }
}

// Their lines stand in rows, as those of a table do.
TEST_F(RegionFinding, KeepsAdvertisementsInTheirFrames) {
    BitImage page = blankPage();
    for (int column = 0; column < 3; column++)
        for (int row = 0; row < 4; row++) {
            const int left = 200 + 700 * column, top = 300 + (230 + 10 * column) * row;
            for (const int x : {left, left + 660}) fill(page, boxAt(x, top, 3, 200));
            for (const int y : {top, top + 200}) fill(page, boxAt(left, y, 663, 3));
            print(page, "Eastwick Bakery\n12 Station Road\n(401) 555-0992", left + (row % 2 ? 30 : 300), top + 30);
        }
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 12u);
    for (size_t i = 0; i < texts.size(); i++) {
        EXPECT_EQ((texts[i].left + texts[i].right) / 2 / 700, int(i / 4)) << i;
        EXPECT_EQ((texts[i].top - 300) / 230, int(i % 4)) << i;
    }
}

// Some of their lines stand in rows by chance.
TEST_F(RegionFinding, ReadsAdvertisementsByColumns) {
    for (const int shift : {0, 30, 60}) {
        BitImage page = blankPage();
        for (int i = 0; i < 7; i++) {
            print(page, "Little Moor Dairy\nFresh every morning\nWe deliver\n(550) 623-6898", 400 + i % 2 * 100,
                  300 + 290 * i);
            print(page, "Handle Hardware\nNew and used\n217 High Street", 1500 - i % 3 * 100, 300 + shift + 257 * i);
        }
        const std::vector<Box> texts = textsOf(page);
        EXPECT_TRUE(std::ranges::is_partitioned(texts, [](const Box& text) { return text.right < 1200; })) << shift;
        EXPECT_GT(texts.back().left, 1200) << shift;
        endPage();
    }
}

// A text that begins right of the last line seems to go on from the line before.
TEST_F(RegionFinding, KeepsTheLinesOfAHeadlineTogether) {
    BitImage page = blankPage();
    const char* lines[] = {"Elections mark start", "of the next chapter", "it"};
    for (int i = 0; i < 3; i++) print(page, lines[i], 200, 300 + 170 * i, 26, 5);
    print(page, "TIDE\n1963", 200, 850, 30, 2);
    for (int i = 0; i < 4; i++) {
        print(page, paragraph, 800, 820 + 230 * i, 10, 3);
        print(page, paragraph, 1850, 320 + 400 * i, 9, 1.6);
    }
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 4u);
    EXPECT_NEAR(texts[0].bottom, 751, 20);
}

TEST_F(RegionFinding, KeepsTheHeadlinesOfTwoArticlesApart) {
    BitImage page = blankPage();
    print(page, "Salt over the Pass and Back", 200, 300, 22, 4.6);
    print(page, "White Spot\non Sheet", 1650, 300, 22, 2.4);
    for (int column = 0; column < 3; column++)
        for (int i = 0; i < 4; i++) print(page, paragraph, 200 + 725 * column, 550 + 420 * i, 10, 2.2);
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 4u);
    EXPECT_LT(texts[0].right, 1600);
    EXPECT_LT(texts[3].top, 400); // the second headline is one with its only column
}

// Once the page is reduced, the strokes of small letters differ by fractions of a pixel.
TEST_F(RegionFinding, TakesNoSmallPrintForAHeadline) {
    for (const double points : {4.5, 4.75}) {
        BitImage page = blankPage();
        for (int column = 0; column < 3; column++) {
            print(page, "Salt over the Pass", 200 + 620 * column, 300, 11, 2);
            for (int i = 0; i < 3; i++)
                print(page, paragraphFrom(20 * i), 200 + 620 * column, 360 + 300 * i, points, 2);
        }
        EXPECT_LT(textsOf(page).front().right, 820) << "joined across the columns at " << points << " points";
        endPage();
    }
}

// Bullets stand by themselves, and are still part of the text beside them.
TEST_F(RegionFinding, PutsBulletsToTheirText) {
    BitImage page = blankPage();
    for (int i = 0; i < 4; i++) {
        print(page, paragraph, 400, 400 + 400 * i, 10, 5);
        fill(page, {.left = 320, .top = 410 + 400 * i, .right = 339, .bottom = 429 + 400 * i});
    }
    for (const Box& text : textsOf(page)) EXPECT_LE(text.left, 320);
}

// A ground of fine dots looks like a photo, but for the lines on it.
TEST_F(RegionFinding, TellsTextOnATintFromAPicture) {
    const Box ground{.left = 200, .top = 300, .right = 2200, .bottom = 1500};
    for (const bool hasText : {false, true}) {
        BitImage page = blankPage();
        print(page, paragraph, 300, 2000, 10, 6);
        for (int i = 0; hasText && i < 4; i++) print(page, paragraph, 300, 350 + 280 * i, 12, 6);
        for (int y = ground.top; y <= ground.bottom; y++)
            for (int x = ground.left + y % 2; x <= ground.right; x += 2)
                fill(page, {.left = x, .top = y, .right = x, .bottom = y});
        size_t onGround = 0;
        for (const Box& text : textsOf(page)) onGround += text.top < ground.bottom;
        EXPECT_EQ(onGround > 0, hasText);
        EXPECT_EQ(Obj_Handles(Select::Picture).empty(), hasText);
        endPage();
    }
}

TEST_F(RegionFinding, TellsDrawingsFromPhotosAndText) {
    BitImage page = blankPage();
    for (const int top : {200, 2400}) print(page, paragraph + " " + paragraph, 300, top, 10, 6);
    const Box drawing{.left = 400, .top = 1000, .right = 900, .bottom = 1500};
    const Box photo{.left = 1300, .top = 1000, .right = 2000, .bottom = 1700};
    for (int i = 0; i <= 500; i++)
        for (const int x : {drawing.left + i / 2, drawing.right - i / 2}) {
            const int y = drawing.top + i;
            fill(page, {.left = x, .top = y, .right = x + 6, .bottom = y});
            fill(page, {.left = x, .top = drawing.top, .right = x, .bottom = drawing.top + 6});
        }
    for (int y = photo.top; y <= photo.bottom; y++)
        for (int x = photo.left; x <= photo.right; x++)
            if ((x * x + y * y) / 7000 % 5 > (x + y) % 4) fill(page, {.left = x, .top = y, .right = x, .bottom = y});

    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::FindDrawings), Result::Ok);
    std::vector<int> types;
    for (const int picture : Obj_Handles(Select::Picture)) {
        types.push_back(Obj_At(picture)->type);
        const bool isDrawn = types.back() == ObjectType::Drawing;
        EXPECT_NEAR(Obj_At(picture)->outline.box.left, (isDrawn ? drawing : photo).left, 40);
    }
    std::ranges::sort(types);
    EXPECT_EQ(types, (std::vector<int>{ObjectType::Drawing, ObjectType::Picture}));
    EXPECT_EQ(Obj_Handles(Select::ZonesInOrder).size(), 2u);
}

// The pen runs up and down through the letters.
TEST_F(RegionFinding, FindsTheNameBelowASignature) {
    BitImage page = blankPage();
    print(page, paragraph + " " + paragraph, 300, 200, 10, 6);
    print(page, "Yours sincerely,", 300, 900);
    print(page, "Margaret Holloway", 300, 1150);
    const Box signature = boxAt(360, 980, 380, 230);
    for (int i = 0; i < 4000; i++) {
        const double turn = i / 130.0;
        fill(page, boxAt(signature.left + i * 360 / 4000 + int(20 * std::cos(turn)),
                         signature.top + int(115 * (1 + std::sin(turn))), 5, 5));
    }
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::FindDrawings), Result::Ok);
    const std::vector<int> texts = Obj_Handles(Select::ZonesInOrder);
    EXPECT_TRUE(std::ranges::any_of(texts, [&](int text) {
        const Box& box = Obj_At(text)->outline.box;
        return box.left < 320 && box.right > signature.right - 60 && box.top < 1190 && box.bottom > 1170;
    }));
}

TEST_F(RegionFinding, KeepsTheStrokesOfADrawingTogether) {
    BitImage page = blankPage();
    print(page, paragraph, 300, 200, 10, 6);
    constexpr Point corners[] = {{400, 1200}, {470, 2200}, {1500, 1500}};
    constexpr int steps = 1200, stroke = 6;
    for (int side = 0; side < 3; side++) {
        const Point from = corners[side], to = corners[(side + 1) % 3];
        for (int i = 0; i < steps; i++)
            fill(page,
                 boxAt(from.x + (to.x - from.x) * i / steps, from.y + (to.y - from.y) * i / steps, stroke, stroke));
    }
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::FindDrawings), Result::Ok);
    EXPECT_EQ(Obj_Handles(Select::ZonesInOrder).size(), 1u);
    EXPECT_EQ(Obj_Handles(Select::Picture).size(), 1u);
}

TEST_F(RegionFinding, KeepsPhotosOutOfTheColumnBeside) {
    BitImage page = blankPage();
    const Box photo = boxAt(200, 400, 600, 600);
    fill(page, photo);
    print(page, paragraph + " " + paragraph, photo.right + 8, photo.top, 10, 1.6);
    print(page, paragraph + " " + paragraph, photo.left, 1300, 10, 6);
    EXPECT_FALSE(textsOf(page).empty());
    EXPECT_FALSE(Obj_Handles(Select::Picture).empty());
    for (const int picture : Obj_Handles(Select::Picture))
        EXPECT_LT(Obj_At(picture)->outline.box.right, photo.right + 30);
}

// The white beside a picture is no gutter, even where the lines above have some blanks just there.
TEST_F(RegionFinding, KeepsLinesWholeAboveAPictureInTheText) {
    BitImage page = blankPage();
    const std::string text = paragraph + " " + paragraph;
    print(page, paragraphFrom(0) + " " + paragraph, 200, 400, 10, 5);
    print(page, text + " " + text, 200, 690, 10, 2.27);
    fill(page, {.left = 900, .top = 700, .right = 1550, .bottom = 2200});
    print(page, text, 1800, 400, 10, 2);
    EXPECT_EQ(textsOf(page).size(), 2u);
}

TEST_F(RegionFinding, TakesAPageWithNothingButAPicture) {
    BitImage page = blankPage();
    fill(page, {.left = 0, .top = 0, .right = page.width - 1, .bottom = page.height - 1});
    for (const int dpi : {300, 1}) {
        page.xDpi = dpi;
        EXPECT_TRUE(textsOf(page).empty()) << dpi;
        EXPECT_EQ(Obj_Handles(Select::Picture).size(), 1u) << dpi;
    }
}

TEST_F(RegionFinding, FindsTheTextInAChart) {
    BitImage page = blankPage();
    print(page, paragraph, 300, 300, 10, 6);
    constexpr int stroke = 6, middle = 1100, halfWidth = 300, halfHeight = 120;
    const std::vector<int> questions = {1000, 1400};
    for (const int y : questions) {
        print(page, "Does the page hold\nany text at all?", 960, y - 45);
        for (int i = 0; i < halfWidth; i++)
            for (const int x : {middle - halfWidth + i, middle + halfWidth - i})
                for (const int rise : {-i, i}) fill(page, boxAt(x, y + rise * halfHeight / halfWidth, stroke, stroke));
    }
    fill(page, boxAt(middle, questions[0] + halfHeight, stroke, questions[1] - questions[0] - 2 * halfHeight));
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::FindDrawings), Result::Ok);
    for (const int y : questions)
        EXPECT_TRUE(std::ranges::any_of(Obj_Handles(Select::ZonesInOrder), [&](int zone) {
            return Box_Contains(Obj_At(zone)->outline.box, boxAt(middle, y - 20, 1, 1));
        })) << y;
    EXPECT_FALSE(Obj_Handles(Select::Picture).empty());
}

// Staves of a bent sheet, with stems that hang down among the words
TEST_F(RegionFinding, KeepsTheWordsOfASongUnderTheirNotes) {
    BitImage page = blankPage();
    const std::vector<int> staves = {300, 700, 1100, 1500};
    for (const int top : staves)
        for (int x = 300; x < 2000; x++) {
            const int y = top + (x - 300) / 100;
            for (int line = 0; line < 5 && x % 97 > 5; line++) fill(page, boxAt(x, y + 20 * line, 0, 2));
            if (x % 130 == 0) fill(page, boxAt(x, y + 50, 24, 18));
            if (x % 130 == 0) fill(page, boxAt(x, y + 50, 2, 80));
        }
    const char* words[] = {"When the ships\nAnd the lamps\nNow the sails", "went out\nwent down\ncame home",
                           "by the light\nin the night\nlate and white"};
    for (const int top : {450, 1250})
        for (int i = 0; i < 3; i++) print(page, words[i], 330 + 560 * i, top);
    for (const Box& text : textsOf(page)) EXPECT_GT(text.right - text.left, 1200);
    EXPECT_EQ(Obj_Handles(Select::Picture).size(), staves.size());
}

TEST_F(RegionFinding, KeepsTextUnderAStamp) {
    BitImage page = blankPage();
    print(page, paragraph + " " + paragraph, 300, 500, 10, 6);
    const auto draw = [&](int left, int top, int right, int bottom) { // with a broad pen
        constexpr int steps = 1000, breadth = 8;
        for (int i = 0; i <= steps; i++) {
            const int x = left + (right - left) * i / steps, y = top + (bottom - top) * i / steps;
            fill(page, {.left = x, .top = y, .right = x + breadth, .bottom = y + breadth});
        }
    };
    draw(900, 480, 1500, 560);
    draw(870, 680, 1470, 760);
    draw(900, 480, 870, 680);
    draw(1500, 560, 1470, 760);
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::FindDrawings), Result::Ok);
    EXPECT_TRUE(Obj_Handles(Select::Picture).empty());
}

TEST_F(RegionFinding, PartsColumnsBesideTheEndOfAnArticle) {
    BitImage page = blankPage();
    for (int i = 0; i < 4; i++) {
        print(page, paragraph, 200, 300 + 450 * i);
        print(page, paragraph, 1080, 390 + 450 * i);
        fill(page, {.left = 200, .top = 680 + 450 * i, .right = 1040, .bottom = 683 + 450 * i});
    }
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1080 || text.left > 1000) << text.left;
}

// Scanners leave black edges: they hold no text, and take none with them.
TEST_F(RegionFinding, LeavesBlackEdgesOut) {
    BitImage page = blankPage();
    fill(page, {.left = 0, .top = 0, .right = 60, .bottom = 3507});
    fill(page, {.left = 0, .top = 3440, .right = 2479, .bottom = 3507});
    print(page, paragraph, 300, 600, 10, 6);
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 1u);
    EXPECT_GT(texts[0].left, 250);
}

TEST_F(RegionFinding, FindsLightPrintOnASmallLabel) {
    BitImage page = blankPage();
    print(page, paragraph, 300, 200, 10, 6);
    fill(page, {.left = 300, .top = 700, .right = 750, .bottom = 780});
    const BitImage text = printPage("Opening hours", {.font = serifFont, .widthInches = 2}).image;
    for (int y = 0; y < text.height - 300; y++)
        for (int x = 0; x < text.width - 300; x++)
            if (Bm_TestBit(text.rows.data() + size_t(y + 150) * text.bytesPerRow, x + 150))
                page.rows[size_t(y + 712) * page.bytesPerRow + (x + 350) / 8] &= ~(0x80 >> (x + 350) % 8);
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::SearchInverted), Result::Ok);
    const auto isLight = [](int zone) { return Obj_At(zone)->mark == ObjectMark::Inverted; };
    EXPECT_EQ(std::ranges::count_if(Obj_Handles(Select::ZonesInOrder), isLight), 1);
}

TEST_F(RegionFinding, FindsLightPrintOnATabBetweenRulings) {
    BitImage page = blankPage(), word = blankPage();
    print(page, paragraph, 300, 200, 10, 6);
    const Box tab = boxAt(300, 600, 185, 100);
    fill(page, tab);
    for (const int y : {tab.top, tab.bottom - 2}) fill(page, boxAt(tab.left, y, 1800, 2));
    print(word, "Cargo", tab.left + 20, tab.top + 20);
    std::ranges::transform(page.rows, word.rows, page.rows.begin(), std::bit_xor());
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::SearchInverted), Result::Ok);
    const auto isTab = [&](int zone) {
        return Obj_At(zone)->mark == ObjectMark::Inverted && Obj_At(zone)->outline.box.top > 500;
    };
    EXPECT_TRUE(std::ranges::any_of(Obj_Handles(Select::Zone), isTab));
}

TEST_F(RegionFinding, FindsLightPrintBelowAPictureOnItsPanel) {
    BitImage page = blankPage(), words = blankPage();
    const Box panel = boxAt(200, 200, 900, 2500);
    fill(page, panel);
    print(words, paragraph, 300, 1100);
    std::ranges::transform(page.rows, words.rows, page.rows.begin(), std::bit_xor());
    BitImage light = blankPage();
    fill(light, boxAt(300, 400, 700, 300)); // the sky
    std::ranges::transform(page.rows, light.rows, page.rows.begin(), std::bit_xor());
    print(page, paragraph, 1300, 300);
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::SearchInverted), Result::Ok);
    const auto isLight = [](int zone) { return Obj_At(zone)->mark == ObjectMark::Inverted; };
    EXPECT_TRUE(std::ranges::any_of(Obj_Handles(Select::Zone), isLight));
}

TEST_F(RegionFinding, TakesNoPhotoWithABrightSkyForAPanel) {
    BitImage page = blankPage(), light = blankPage();
    fill(page, boxAt(300, 300, 1500, 900));
    fill(light, boxAt(900, 400, 800, 300)); // the sky
    std::mt19937 random(1);
    for (int y = 760; y < 1160; y += 50) // leaves in the sun
        for (int x = 340; x < 1740; x += 60)
            if (random() % 3) fill(light, boxAt(x, y, 12 + int(random() % 40), 12 + int(random() % 24)));
    std::ranges::transform(page.rows, light.rows, page.rows.begin(), std::bit_xor());
    print(page, paragraph, 300, 1400);
    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::SearchInverted), Result::Ok);
    const auto isLight = [](int zone) { return Obj_At(zone)->mark == ObjectMark::Inverted; };
    EXPECT_TRUE(std::ranges::none_of(Obj_Handles(Select::Zone), isLight));
}

TEST_F(RegionFinding, TellsLightPrintFromOtherDarkPlaces) {
    BitImage page = blankPage();
    print(page, paragraph, 300, 200, 10, 6);
    const Box bar{.left = 300, .top = 600, .right = 2100, .bottom = 700};
    fill(page, bar);
    const BitImage text = printPage("Opening hours of the harbour office", {.font = serifFont}).image;
    for (int y = 0; y < text.height - 300; y++)
        for (int x = 0; x < text.width - 300; x++)
            if (Bm_TestBit(text.rows.data() + size_t(y + 150) * text.bytesPerRow, x + 150))
                page.rows[size_t(y + 620) * page.bytesPerRow + (x + 330) / 8] &= ~(0x80 >> (x + 330) % 8);
    fill(page, {.left = 300, .top = 800, .right = 2100, .bottom = 900}); // nothing on it
    const int left = 300, top = 1000, right = 1700, bottom = 1500;       // a frame round dark print
    fill(page, {.left = left, .top = top, .right = right, .bottom = top + 25});
    fill(page, {.left = left, .top = bottom - 25, .right = right, .bottom = bottom});
    fill(page, {.left = left, .top = top, .right = left + 25, .bottom = bottom});
    fill(page, {.left = right - 25, .top = top, .right = right, .bottom = bottom});
    print(page, paragraph, 400, 1100, 10, 4);
    for (int y = 1700; y < 2500; y++) // a picture of dots on dark ground
        for (int x = 300; x < 1500; x++)
            if (x % 8 > y / 400 - 2 || y % 8 > x / 400) fill(page, {.left = x, .top = y, .right = x, .bottom = y});

    load(page);
    ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions | RunFlag::SearchInverted), Result::Ok);
    std::vector<Box> light;
    for (const int zone : Obj_Handles(Select::ZonesInOrder))
        if (Obj_At(zone)->mark == ObjectMark::Inverted) light.push_back(Obj_At(zone)->outline.box);
    ASSERT_EQ(light.size(), 1u);
    EXPECT_NEAR(light[0].top, bar.top, 16);
    EXPECT_NEAR(light[0].bottom, bar.bottom, 16);
}

// A line may begin in the margin on purpose. All along the text there is dirt.
TEST_F(RegionFinding, ExcludesTextWithNoiseInTheMarginWhereAsked) {
    for (const bool isNoisy : {false, true}) {
        BitImage page = blankPage();
        print(page, "Barrels of oil, bales of cloth", 6, 240);
        for (int top = 300; top < 2300; top += 420) print(page, paragraph, 60, top);
        for (int y = 300; isNoisy && y < 2300; y += 20) fill(page, boxAt(2 + y % 3, y, 10, 12));
        for (const bool isAsked : {false, true}) {
            Eng_SetParam(Param::ExcludeMargins, isAsked);
            EXPECT_EQ(textsOf(page).size(), isNoisy && isAsked ? 0 : 1) << isNoisy << isAsked;
            endPage();
        }
    }
}

// In a wide zone letters count only where they stand in lines.
TEST_F(RegionFinding, TellsPrintInTheMarginFromStrokesAndDust) {
    const struct {
        const char* name;
        int width, height, perLine;
        bool isPrintInNarrowZone, isPrintInWideZone;
    } cases[] = {{"stroke", 5, 1000, 1, false, false},
                 {"dust", 1, 1, 12, false, false},
                 {"cut letters", 10, 20, 1, true, false},
                 {"cut lines", 10, 20, 12, true, true}};
    for (const auto& [name, width, height, perLine, isPrintInNarrowZone, isPrintInWideZone] : cases) {
        BitImage page = blankPage();
        for (int top = 300; top < 2000; top += 40)
            for (int i = 0; i < perLine; i++) fill(page, boxAt(8 + 14 * i, top, width, height));
        load(page);
        for (const int zoneWidth : {250, 500, 700, 1500}) {
            const int zone = addZone({boxAt(0, 200, zoneWidth, 2000)});
            Pg_AnalyseRegionGeometry(0, 18, page.width - 19);
            const bool isPrint = zoneWidth > 600 ? isPrintInWideZone : isPrintInNarrowZone;
            EXPECT_EQ(Obj_At(zone)->marginSides, isPrint ? MarginSide::Left : MarginSide::None) << name << zoneWidth;
            Obj_DeleteOne(zone);
        }
        endPage();
    }
}

// Above the middle its left edge has moved to the right, below the middle its right edge to the left.
TEST_F(RegionFinding, KnowsTheMarginsOfAPageThatWasTurnedClockwise) {
    constexpr int twoDegrees = 182, margin = 18, edgeNow = 48;
    BitImage page = blankPage();
    print(page, paragraph, edgeNow + 50, 300);
    print(page, paragraph, page.width - edgeNow - 900, 2800);
    for (int y = 0; y < 400; y += 20) {
        fill(page, boxAt(edgeNow, 300 + y, 30, 12));
        fill(page, boxAt(page.width - 1 - edgeNow - 30, 2800 + y, 30, 12));
    }
    textsOf(page);
    const std::vector<int> zones = Obj_Handles(Select::Zone);
    ASSERT_EQ(zones.size(), 2u);
    for (const int angle : {0, -twoDegrees, twoDegrees}) {
        Pg_AnalyseRegionGeometry(angle, margin, page.width - 1 - margin);
        for (const int zone : zones) {
            const int side = Obj_At(zone)->outline.box.left < 1000 ? MarginSide::Left : MarginSide::Right;
            EXPECT_EQ(Obj_At(zone)->marginSides, angle > 0 ? side : MarginSide::None) << angle;
            EXPECT_EQ(Obj_At(zone)->objectClass, angle > 0 ? Select::Excluded : Select::Zone) << angle;
        }
    }
    endPage();
    Eng_SetParam(Param::ExcludeMargins, 1);
    for (const int angle : {0, twoDegrees}) { // that the image had been turned by when it came
        load(page);
        Eng_EditPage().skewCorrections = angle;
        ASSERT_EQ(D_ProcessPageImage(RunFlag::FindRegions), Result::Ok);
        EXPECT_EQ(Obj_Handles(Select::Zone).size(), angle ? 0u : 2u);
        endPage();
    }
}

} // namespace
