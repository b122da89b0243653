/*
 * Tests single steps of sorting ink into lines, and the whole decomposition of a zone, with
 * fragments whose boxes are given in pixels. Tests of single steps build the bands by hand with
 * addBand, while the others fill mainList or a fragment vector and count the bands that come out.
 * Rulings, zones and cell chains are set up before the step that reads them. Boxes include their
 * last row and column, so rows 100 to 129 are 30 high.
 */
#include "engine/LayoutRecord.h"
#include "engine/Rulings.h"
#include "fragments/MadeFragments.h"
#include "fragments/PageForTest.h"
#include "fragments/ZoneDecomposition.h"
#include "fragments/bands/LineBands.h"

#include <gtest/gtest.h>

namespace {

// Gives all the row fields of the band the same range, as if its claim, its box and its base line
// agreed. Steps that compare these fields then start from a plain case.
FragmentGroupRecord& addBand(FragmentGroupList& bands, RowRange rows,
                             std::initializer_list<OCR::SmartFragmentPointer> ink) {
    FragmentGroupRecord& band = bands.records.emplace_back();
    band.claimTop = band.bandStart = band.topRow = band.stats.boxTopRow = rows.top;
    band.claimBottom = band.bandEnd = band.bottomRow = band.stats.baseRow = rows.bottom;
    for (const auto& fragment : ink) band.main.push_back(fragment);
    return band;
}

class BandSteps : public testing::Test {
protected:
    PageForTest page{400, 400, 300};
};

}

// Midway between two lines, it goes to the letter beside it, unless ink that spans it and one line tells better.
TEST_F(BandSteps, ADotGoesToItsOwnLine) {
    const struct {
        const char* name;
        int left;
        std::vector<RowRange> spanning;
        bool isOfUpper;
    } cases[] = {{"near the lower letter", 5, {}, false},
                 {"near the upper letter", 105, {}, true},
                 {"a letter reaches down to its row", 5, {{105, 161}}, true},
                 {"a letter reaches up to its row", 105, {{155, 210}}, false}};
    for (const auto& [name, left, spanning, isOfUpper] : cases) {
        FragmentGroupList bands;
        addBand(bands, {100, 149}, {letterAt(0, 100, 139), letterAt(100, 100, 149)});
        // The dot is 6 rows from either band. At 5 the letter above ends at 139 and the one below
        // starts at 167, so the lower is nearer. At 105 they are at 149 and 177, and the upper one
        // is.
        const auto dot = inkOf({{.left = left, .top = 155, .right = left + 6, .bottom = 161}});
        addBand(bands, {155, 161}, {dot});
        addBand(bands, {167, 216}, {letterAt(0, 167, 216), letterAt(100, 177, 216)});
        DKDecomposer zone(groupLimits(), 0, 0, bands);
        // Stands at 200, away from the dot, and reaches from one line into the dot's rows. In both
        // cases it points to the line that the nearest letter speaks against.
        for (const RowRange rows : spanning) zone.mainList.push_back(letterAt(200, rows.top, rows.bottom));
        Dk_MergeSmallBands(zone);
        // The dot's own band has to be gone, so that front and back are the upper and the lower
        // line.
        ASSERT_EQ(bands.records.size(), 2u) << name;
        const auto& taker = isOfUpper ? bands.records.front() : bands.records.back();
        EXPECT_NE(std::ranges::find(taker.main, dot), taker.main.end()) << name;
        EXPECT_TRUE(zone.mainList.empty()) << name;
    }
}

// In narrow cells the words stand as close as letters do.
TEST_F(BandSteps, WordsEndAtTheRulingsOfATable) {
    for (const bool isPlain : {false, true}) {
        FragmentGroupList bands;
        FragmentGroupRecord& line = addBand(bands, {100, 129}, {});
        for (int left = 0; left < 140; left += 28) line.main.push_back(letterAt(left, 100, 129));
        // Letters start every 28 pixels. The rulings at 108 and 52 stand before the letters at 112
        // and 56, which therefore start words in a plain zone. The ruling at 80 begins at row 130,
        // just below the band, and must not count.
        Eng_AddVerticalRuling(50, 200, 108, 1);
        Eng_AddVerticalRuling(50, 200, 52, 1);
        Eng_AddVerticalRuling(130, 200, 80, 1); // of another row
        DKDecomposer zone(groupLimits(), 0, 0, bands);
        zone.plainZone = isPlain;
        zone.PostPass();
        std::vector<int> starts;
        for (const auto& start : line.wordStarts) starts.push_back((*start)->box.left);
        EXPECT_EQ(starts, isPlain ? (std::vector{0, 56, 112}) : std::vector{0});
        // Rulings outlast the decomposer. Without this the second pass would find those of the
        // first as well.
        Eng_FreeRulings();
    }
}

// The chain runs from the table to its cells. The left cell ends at 52 and covers the band, so the
// mark changes between the letters at 28 and 56. The cell below starts at row 141, under the band,
// and its edge at 80 must change nothing.
TEST_F(BandSteps, ChainedCellsPartTheFragmentsOfARow) {
    const int table = page.addZone(), left = page.addZone({.left = 0, .top = 90, .right = 52, .bottom = 140}),
              below = page.addZone({.left = 0, .top = 141, .right = 80, .bottom = 200});
    Obj_At(table)->chainNext = left;
    Obj_At(left)->chainNext = below;
    const auto bands = std::make_shared<FragmentGroupList>();
    addBand(*bands, {100, 129},
            {letterAt(0, 100, 129), letterAt(28, 100, 129), letterAt(56, 100, 129), letterAt(84, 100, 129)});
    Obj_At(table)->groups = bands;
    Grp_MarkSeparatedFragments(table);
    std::vector<bool> marks;
    for (const auto& fragment : bands->records.front().main) marks.push_back(fragment->cellParity);
    EXPECT_EQ(marks, (std::vector{false, false, true, true}));
}

TEST_F(BandSteps, ADashAloneIsALineOnlyInACell) {
    const struct {
        const char* name;
        bool isCell;
        int top;
        size_t lines;
        int thickness = 3;
    } cases[] = {{"in a cell", true, 130, 1},
                 {"thick", true, 130, 1, groupLimits().smallHeight / 2 + 1}, // as high as the smallest letters
                 {"elsewhere", false, 130, 0},
                 {"the rest of a ruling", true, 101, 0}};
    for (const auto& [name, isCell, top, lines, thickness] : cases) {
        const int handle = page.addZone({.left = 0, .top = 100, .right = 200, .bottom = 160});
        Obj_At(handle)->layout = std::make_shared<LayoutRecord>();
        if (isCell) Obj_At(handle)->layout->values.flags = LayoutFlag::Cell;
        // The dash is four times as wide as it is high: with a thickness of 3 it covers columns 90
        // to 101. At row 101 it lies right under the upper edge of the zone, where it passes for
        // the remains of a ruling.
        OCR::FragmentVector dash{
            inkOf({{.left = 90, .top = top, .right = 89 + 4 * thickness, .bottom = top + thickness - 1}})};
        FragmentGroupList found;
        Grp_DecomposeZone(handle, dash, found);
        ASSERT_EQ(found.records.size(), lines) << name;
        for (const FragmentGroupRecord& line : found.records) EXPECT_TRUE(line.stats.isRowOfSigns) << name;
    }
}

// The first line holds nothing but a stroke 5 wide and 13 high. The other 19 lines have three
// letters each, with 6 free rows between lines, and the count of 20 shows that the stroke was
// neither dropped nor joined to the next line.
TEST_F(BandSteps, AThinDigitAloneIsALine) {
    constexpr int lines = 20, lineHeight = 19, letterHeight = 13;
    FragmentGroupList bands;
    DKDecomposer zone(groupLimits(), 0, page.addZone(), bands);
    zone.mainList.push_back(inkOf({{.left = 115, .top = 0, .right = 119, .bottom = letterHeight - 1}}));
    for (int top = lineHeight; top < lines * lineHeight; top += lineHeight)
        for (const int left : {40, 70, 100}) zone.mainList.push_back(letterAt(left, top, top + letterHeight - 1));
    zone.Decompose();
    EXPECT_EQ(bands.records.size(), size_t(lines));
}

// Two digits, two strokes: these reach through any two lines as letters do through the rings of a per cent sign.
TEST_F(BandSteps, NumbersBesideADoubleRulingStayApart) {
    constexpr int lines = 7, lineHeight = 100, letterHeight = 34;
    FragmentGroupList bands;
    DKDecomposer zone(groupLimits(), 0, page.addZone(), bands);
    for (const int left : {100, 108})
        zone.mainList.push_back(inkOf({{.left = left, .top = 0, .right = left + 2, .bottom = lines * lineHeight}}));
    for (int top = 0; top < lines * lineHeight; top += lineHeight)
        for (const int left : {20, 45}) zone.mainList.push_back(letterAt(left, top, top + letterHeight - 1));
    zone.Decompose();
    EXPECT_EQ(bands.records.size(), size_t(lines));
}

// The line of a chart is as high as several rows of the numbers beside it. Those above and below are not its accents.
TEST_F(BandSteps, NumbersAboveAndBelowACurveStayApart) {
    constexpr int letterHeight = 27, curveTop = 130, curveBottom = 270;
    FragmentGroupList bands;
    DKDecomposer zone(groupLimits(), 0, page.addZone(), bands);
    // The rows at 140 and 220 lie within the curve, which covers 130 to 270, and share one band
    // with it. The five other rows end above it or start below it, which makes six bands.
    const std::vector tops{10, 50, 90, 290, 330}, beside{140, 220};
    for (const int top : beside) zone.mainList.push_back(letterAt(20, top, top + letterHeight - 1));
    for (const int top : tops)
        for (const int left : {20, 45}) zone.mainList.push_back(letterAt(left, top, top + letterHeight - 1));
    zone.mainList.push_back(inkOf({{.left = 100, .top = curveTop, .right = 390, .bottom = curveBottom}}));
    zone.Decompose();
    EXPECT_EQ(bands.records.size(), tops.size() + 1);
}

// As high as dots of larger print
TEST_F(BandSteps, SmallPrintHasLines) {
    // Two below the limit for small heights, so the size of the pieces alone would not show that
    // they are letters. Three of them side by side still have to give one line that keeps them
    // all.
    const int height = groupLimits().smallHeight - 2;
    OCR::FragmentVector print;
    for (const int left : {40, 55, 70}) print.push_back(letterAt(left, 100, 99 + height));
    FragmentGroupList lines;
    Grp_DecomposeZone(page.addZone(), print, lines);
    ASSERT_EQ(lines.records.size(), 1u);
    EXPECT_EQ(lines.records.front().main.size(), 3u);
}
