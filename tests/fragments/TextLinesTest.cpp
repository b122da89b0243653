/*
 * Renders pages of type whose pixels carry the number of their line, sets them up as the current
 * page and checks that the fragment groups found in a zone match those lines. holders turns the
 * groups into a map of group numbers, which expectLinesFound and the test of large print compare
 * with the truth pixel by pixel. Other tests lay rulings over leftover ink, estimate the skew of a
 * sparse zone, or run DKDecomposer step by step and count where each pixel went. Rulings are state
 * shared between tests, so a test that adds some frees them again.
 */
#include "engine/Rulings.h"
#include "fragments/ComponentExtraction.h"
#include "fragments/DKDecomposer.h"
#include "fragments/GroupMetrics.h"
#include "fragments/PageForTest.h"
#include "fragments/TypesetPage.h"
#include "imaging/runs/RunListOperations.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <set>

namespace {

// Which candidate holds each pixel, counted from 1.
std::vector<int> holders(const FragmentGroupList& found, const TypesetImage& truth) {
    // Pixels in no candidate stay 0. Only the main list is painted, and a later candidate
    // overwrites an earlier one, so shared ink shows up with the later number.
    std::vector<int> holder(truth.lines.size());
    int number = 0;
    for (const FragmentGroupRecord& candidate : found.records) {
        ++number;
        for (const auto& fragment : candidate.main)
            for (int y = fragment->box.top; y <= fragment->box.bottom; ++y)
                for (const ColumnSpan& run : runsOfRow(fragment->runs, y))
                    std::fill_n(holder.begin() + size_t(y) * truth.width + run.first, run.last - run.first + 1, number);
    }
    return holder;
}

// The highest value a pixel can have, so a page with specks must have fewer than 255 lines. Lying
// outside the range of line numbers, specks do not widen boxOfLines.
constexpr uint8_t speck = 255; // in place of a line's number

// Both ends are included, and the numbers count over the whole page, as addLine gives them.
struct Column {
    int firstLine, lastLine;
};

// Every line is one candidate with all of the line's ink but the finest specks, and with no ink of another line.
void expectLinesFound(PageForTest& page, const TypesetImage& truth, Column column) {
    const Box box = truth.boxOfLines(column.firstLine, column.lastLine);
    // The zone reaches 10 pixels past the ink on each side, so its border does not cut the
    // outermost letters.
    const int zone =
        page.addZone({.left = box.left - 10, .top = box.top - 10, .right = box.right + 10, .bottom = box.bottom + 10});
    const auto found = Grp_GetRegionFragmentGroups(zone);
    EXPECT_EQ(int(found->records.size()), column.lastLine - column.firstLine + 1);
    for (const FragmentGroupRecord& line : found->records) {
        // Rows grow downwards: the span may start one row above the box, but has to start above
        // the base row.
        EXPECT_GE(Grp_GetSpanStart(line.stats), line.stats.boxTopRow - 1);
        EXPECT_LT(Grp_GetSpanStart(line.stats), line.stats.baseRow);
    }

    const std::vector<int> holder = holders(*found, truth);
    // A hundredth of an inch: 3 pixels at 300 dpi, 2 at 200. Pieces with up to 9 or 4 pixels of
    // ink are then exempt from the check below.
    const int speckSize = Eng_Page().yDpi / 100;
    int specksHeld = 0;
    for (size_t i = 0; i < holder.size(); ++i) specksHeld += holder[i] && truth.lines[i] == speck;
    // Both sides count pixels. About 2 percent of the speck ink may be held; without specks the
    // limit is 0 / 50 + 1 = 1, so none may be.
    EXPECT_LT(specksHeld, int(std::count(truth.lines.begin(), truth.lines.end(), speck)) / 50 + 1);

    OCR::FragmentVector pieces;
    Frag_ExtractComponents(Obj_GetComponents(zone), pieces, ScanMode::WithRuns);
    for (const auto& piece : pieces) {
        if (piece->ink <= speckSize * speckSize) continue;
        // One pixel stands for the whole piece: the first one of its top row.
        const int x = runsOfRow(piece->runs, piece->box.top)[0].first, y = piece->box.top;
        EXPECT_EQ(holder[size_t(y) * truth.width + x], truth.lineAt(x, y) - column.firstLine + 1)
            << "ink at column " << x << ", row " << y;
    }
}

struct Scan {
    int dpi;
    double degrees;
};

class TypesetLines : public testing::TestWithParam<Scan> {};

TEST_P(TypesetLines, OneColumn) {
    TypesetPage page;
    // The literal is split because b is a hexadecimal digit and would be taken into the escape
    // before it.
    page.addLine(60, 780, 24, TypesetPage::Bold,
                 "Headlines Tower \xC1"
                 "bove");
    page.addLine(60, 752, 14, TypesetPage::Sans, "A quieter line beneath, jagged");
    const double last = page.addText(60, 725, 11, 13, TypesetPage::Roman, 85, 200);
    // Starts 24 points below the last baseline above it: 725 less 40 steps of 13 is 205, so the
    // small print begins at 181.
    page.addText(60, last - 24, 6, 7.2, TypesetPage::Roman, 140, 110);
    const TypesetImage truth = page.render(GetParam().dpi, GetParam().degrees);
    PageForTest shown(truth, GetParam().dpi);
    expectLinesFound(shown, truth, {1, page.lineCount()});
}

TEST_P(TypesetLines, TwoColumns) {
    TypesetPage page;
    page.addText(50, 600, 10, 12, TypesetPage::Roman, 42, 300);
    const int lastLeft = page.lineCount();
    page.addText(330, 596, 9, 10.8, TypesetPage::Sans, 36, 300);
    const TypesetImage truth = page.render(GetParam().dpi, GetParam().degrees);
    PageForTest shown(truth, GetParam().dpi);
    expectLinesFound(shown, truth, {1, lastLeft});
    expectLinesFound(shown, truth, {lastLeft + 1, page.lineCount()});
}

// The rings of its sign show as two rows of ink.
TEST(NumbersInCells, AreOneLine) {
    for (const int dpi : {250, 300, 350}) {
        for (const char* number : {"1.4%", "1%", "11%", "7.1%"}) {
            TypesetPage cell;
            cell.addLine(60, 700, 10, TypesetPage::Sans, number);
            PageForTest page(cell.render(dpi), dpi);
            EXPECT_EQ(Grp_GetRegionFragmentGroups(page.addZone())->records.size(), 1u) << number << " at " << dpi;
        }
    }
}

// What is left of a worn ruling would be read as a colon or a comma.
TEST(RulingsInText, LeaveNoSigns) {
    TypesetPage text;
    text.addText(60, 700, 11, 16, TypesetPage::Roman, 40, 200);
    const TypesetImage image = text.render(300);
    const Box line = image.boxOfLines(1, 1);
    const Box piece{.left = line.right + 30, .top = line.top + 5, .right = line.right + 31, .bottom = line.bottom - 10};
    // The pass without a ruling shows that the piece is found at all; without it, its absence in
    // the second pass would prove nothing.
    for (const bool isRuled : {false, true}) {
        PageForTest page(image, 300);
        page.fill(piece);
        if (isRuled) Eng_AddVerticalRuling(line.top - 50, line.bottom + 300, piece.left, 2);
        bool isFound = false;
        for (const FragmentGroupRecord& found : Grp_GetRegionFragmentGroups(page.addZone())->records)
            for (const auto& fragment : found.main) isFound |= fragment->box.left == piece.left;
        EXPECT_EQ(isFound, !isRuled);
        // EXPECT_EQ does not leave the test, so this is reached after a failed check too and the
        // next test starts without rulings.
        Eng_FreeRulings();
    }
}

// A line of a chart begins beside the number, and those of a table go on behind the sides of a cell. One to write on
// ends within the region.
TEST(RulingsInText, BegunInARegionAreNoDashes) {
    TypesetPage text;
    text.addLine(60, 700, 10, TypesetPage::Sans, "140");
    const TypesetImage image = text.render(300);
    const Box number = image.boxOfLines(1, 1);
    const int middle = (number.top + number.bottom) / 2;
    const Box begun{.left = number.right + 8, .top = middle, .right = number.right + 40, .bottom = middle + 2};
    // In the first case the ruling ends 2 pixels inside the zone, and the ink stays as a dash. In
    // the second it runs far past the zone's right side. In the third it ends inside a wide zone,
    // but crosses the two upright sides, which are added only when room exceeds length.
    for (const auto& [length, room] : {std::pair(40, 10), {400, 10}, {400, 500}}) {
        PageForTest page(image, 300);
        page.fill(begun);
        Eng_AddHorizontalRuling(begun.left, begun.left + length, middle + 1, 3);
        for (const int side : {begun.left - 5, begun.right + 5})
            if (room > length) Eng_AddVerticalRuling(middle - 100, middle + 100, side, 3);
        const int zone = page.addZone({.left = number.left - 10,
                                       .top = number.top - 10,
                                       .right = begun.right + room,
                                       .bottom = number.bottom + 10});
        bool isFound = false;
        for (const FragmentGroupRecord& found : Grp_GetRegionFragmentGroups(zone)->records)
            for (const auto& fragment : found.main) isFound |= fragment->box.left == begun.left;
        EXPECT_EQ(isFound, length == 40);
        Eng_FreeRulings();
    }
}

INSTANTIATE_TEST_SUITE_P(Scans, TypesetLines,
                         testing::Values(Scan{200, 0}, Scan{300, 0}, Scan{400, 0}, Scan{200, 3}, Scan{300, -3},
                                         Scan{300, 3}, Scan{400, -3}, Scan{300, 1}, Scan{300, -1}, Scan{200, -0.4}),
                         [](const auto& info) {
                             // Names must be unique and made of letters, digits and underscores,
                             // so the sign becomes a word and the angle is given in tenths: 200
                             // dpi at -0.4 degrees is 200dpiFalling4.
                             return std::to_string(info.param.dpi) + "dpi" +
                                    (info.param.degrees < 0 ? "Falling" : "Rising") +
                                    std::to_string(int(std::abs(info.param.degrees) * 10));
                         });

// Specks that touch nothing, as dirt on the glass leaves them.
void addSpecks(TypesetImage& image, int count) {
    // The fixed seed gives the same specks on each run.
    std::mt19937 random(1);
    // Only a placed speck lowers the count, so the image needs enough free paper for all of them
    // or the loop does not end.
    while (count > 0) {
        const int x = 1 + int(random() % (image.width - 5)), y = 1 + int(random() % (image.height - 5));
        const int width = 1 + int(random() % 3), height = 1 + int(random() % 3);
        // Looks at one pixel more on either side of the speck; with the rows above and below it,
        // corners are covered too. The ranges of x and y keep this border inside the image.
        const auto isFree = [&](int row) {
            const auto first = image.lines.begin() + size_t(row) * image.width + x - 1;
            return std::count(first, first + width + 2, 0) == width + 2;
        };
        bool isAlone = true;
        for (int row = y - 1; row <= y + height; ++row) isAlone = isAlone && isFree(row);
        if (!isAlone) continue;
        for (int row = y; row < y + height; ++row)
            std::fill_n(image.lines.begin() + size_t(row) * image.width + x, width, speck);
        --count;
    }
}

TEST(TextLines, KeepDotsAndCommasAmongSpecks) {
    TypesetPage text;
    text.addText(60, 700, 10, 12, TypesetPage::Roman, 80, 500);
    TypesetImage image = text.render(300);
    // At most 3 by 3 pixels each, so none is over the 9 that expectLinesFound exempts at 300 dpi,
    // while dots and commas above that size must be in their line.
    addSpecks(image, 20000);
    PageForTest page(image, 300);
    expectLinesFound(page, image, {1, text.lineCount()});
}

// How often each pixel is in the lists.
void countPixels(const OCR::FragmentList& fragments, int width, std::vector<int>& counts) {
    // Adds to what is already in counts, so that calls for several lists make one tally and a
    // pixel held twice shows as 2.
    for (const auto& fragment : fragments)
        for (int y = fragment->box.top; y <= fragment->box.bottom; ++y)
            for (const ColumnSpan& run : runsOfRow(fragment->runs, y))
                for (int x = run.first; x <= run.last; ++x) ++counts[size_t(y) * width + x];
}

// A mark at the right end of the second line falls into step with the first one when the zone is sheared.
TEST(TextLines, FewLinesAreNotTakenForSlanting) {
    constexpr int width = 1400, height = 300;
    TypesetImage image;
    image.width = width;
    image.height = height;
    image.lines.assign(size_t(width) * height, 0);
    // Each letter is a bar 5 columns wide and 20 rows high, with 2 columns of paper before the
    // next.
    const auto addLetters = [&](int left, int baseRow, int count) {
        for (int i = 0; i < count; ++i, left += 7)
            for (int row = baseRow - 19; row <= baseRow; ++row)
                std::fill_n(image.lines.begin() + size_t(row) * width + left, 5, uint8_t(1));
    };
    addLetters(50, 100, 40);
    addLetters(50, 130, 8);
    // The mark lies 30 rows lower and 1250 columns to the right of the first line's start. A shear
    // of about 1.4 degrees would make them level, yet the estimate must stay 0.
    addLetters(1300, 130, 6);
    PageForTest page(image, 300);
    OCR::FragmentVector all;
    Frag_ExtractComponents(Obj_GetComponents(page.addZone()), all, ScanMode::WithRuns);
    EXPECT_EQ(Dk_EstimateZoneSkew(all), 0);
}

// Text under specks, a stroke down the page and blots that join lines.
TEST(TextLines, LeaveNoInkOutAndTakeNoneTwice) {
    TypesetPage text;
    text.addText(60, 700, 10, 11, TypesetPage::Roman, 80, 450);
    TypesetImage image = text.render(300, 1);
    std::mt19937 random(2);
    const auto blot = [&](int x, int y, int width, int height) {
        for (int row = y; row < y + height; ++row)
            std::fill_n(image.lines.begin() + size_t(row) * image.width + x, width, uint8_t(1));
    };
    for (int i = 0; i < 3000; ++i)
        blot(300 + random() % 1700, 500 + random() % 1000, 1 + random() % 4, 1 + random() % 4);
    for (int i = 0; i < 20; ++i) blot(300 + random() % 1700, 500 + random() % 1000, 20, 90);
    blot(1000, 450, 5, 1100);

    PageForTest page(image, 300);
    const int handle = page.addZone();
    OCR::FragmentVector all;
    Frag_ExtractComponents(Obj_GetComponents(handle), all, ScanMode::WithRuns);
    FragmentGroupList lines;
    // The steps depend on their order: the measures are taken from mainList after
    // ReanalyseFragments and must be set before Decompose. The records end up in lines, which has
    // to outlive the decomposer.
    DKDecomposer zone(groupLimits(), Dk_EstimateZoneSkew(all), handle, lines);
    zone.ReanalyseFragments(all);
    zone.measures = Dk_ZoneMeasures(zone.mainList, zone.skew);
    zone.Decompose();
    zone.FragmentPass();

    std::vector<int> counts(image.lines.size());
    // What the passes left in the zone's own lists counts as kept, just like the ink in the four
    // lists of each record.
    countPixels(zone.mainList, image.width, counts);
    countPixels(zone.strokeList, image.width, counts);
    for (const FragmentGroupRecord& line : lines.records)
        for (const auto* list : {&line.main, &line.shortList, &line.attached, &line.strokes})
            countPixels(*list, image.width, counts);
    // Ink must be counted exactly once and paper not at all, which shows loss and double use
    // alike. ASSERT_EQ stops at the first wrong pixel instead of reporting thousands.
    for (size_t i = 0; i < counts.size(); ++i)
        ASSERT_EQ(counts[i], image.lines[i] != 0) << "column " << i % image.width << ", row " << i / image.width;
    // Without this, a run that left all ink in mainList would pass. The text has 23 lines, and
    // blots may join some of them.
    EXPECT_GT(lines.records.size(), 15u);
}

}

TEST(TextLines, LargePrintStandsBesideSmallLines) {
    const struct {
        const char* name;
        double nameLeft, linesLeft, nameBase; // the small lines stand from 770 down, 12 points apart
        int smallLines;
    } cases[] = {{"Bell & Sons", 60, 330, 745, 4},
                 {"J. Quigley", 300, 60, 752, 3},
                 {"HARTMANN LTD.", 60, 400, 757, 3},
                 {"Gypsy", 330, 60, 762, 2},
                 {"Whitby & Co.", 60, 400, 763, 1}};
    for (const auto& [name, nameLeft, linesLeft, nameBase, smallLines] : cases) {
        SCOPED_TRACE(name);
        TypesetPage page;
        page.addLine(nameLeft, nameBase, 32, TypesetPage::Bold, name);
        const char* const lines[] = {"14 Harbour Road", "Whitby YO21 3PU", "Telephone 01947 602 114",
                                     "Open on Fridays"};
        for (int i = 0; i < smallLines; ++i) page.addLine(linesLeft, 770 - 12 * i, 9, TypesetPage::Roman, lines[i]);
        page.addText(60, 690, 11, 14, TypesetPage::Roman, 85, 600);
        const TypesetImage truth = page.render(300);
        PageForTest shown(truth, 300);
        // At 300 dpi the zone ends at row 1200, well below the last baseline of the text, 606
        // points up or about row 983.
        const auto found =
            Grp_GetRegionFragmentGroups(shown.addZone({.left = 100, .top = 100, .right = 2300, .bottom = 1200}));
        EXPECT_EQ(int(found->records.size()), page.lineCount());
        const std::vector<int> holder = holders(*found, truth);
        // Unlike expectLinesFound, this asks for no order of the candidates, as large print and
        // small lines stand side by side.
        std::set<std::pair<int, int>> held; // which candidate has ink of which line
        int ink = 0, lost = 0;
        for (size_t i = 0; i < holder.size(); ++i) {
            if (!truth.lines[i]) continue;
            ++ink;
            holder[i] ? (void)held.emplace(truth.lines[i], holder[i]) : (void)++lost;
        }
        // A line split between two candidates adds a pair. With as many pairs as lines and as many
        // records as lines, each line that has ink held is in one candidate.
        EXPECT_EQ(int(held.size()), page.lineCount());
        // Less than a thousandth of the ink may be in no candidate.
        EXPECT_LT(1000 * lost, ink);
    }
}
