/*
 * Checks the steps that settle which line ink belongs to where strips of a page meet or where it
 * spans two lines. A test puts lines of made letters into a zone of two strips, marks a junction
 * as ambiguous where needed, runs one step, and looks at which fragments the lines hold and which
 * lines are gone. Lines live in zone.groups, while the strips only point to them, so both must be
 * emptied together.
 */
#include "fragments/strips/StripSteps.h"
#include "fragments/FragmentMarks.h"
#include "fragments/MadeFragments.h"
#include "fragments/MemoryForTest.h"
#include "fragments/bands/DeskewedRows.h"

#include <gtest/gtest.h>

namespace {

// Ten rows, 130 to 139, lie between the two lines.
constexpr RowRange upper{100, 129}, lower{140, 169}, both{100, 169};
constexpr int zoneWidth = 1200, border = 600; // of the two strips

class StripSteps : public testing::Test {
protected:
    // The path has two points with the same rows, so the line is level. It must be set before the
    // line is linked into the strips it crosses. Tests keep the returned reference while they add
    // more lines, so the groups must not move in memory.
    WorkingGroupRecord& addLine(int first, int last, RowRange rows, OCR::FragmentVector letters = {}) {
        WorkingGroupRecord& line = zone.groups.emplace_back();
        line.path = {{first, rows}, {last, rows}};
        line.fragments = std::move(letters);
        zone.LinkIntoStrips(line);
        return line;
    }

    // An upper letter that a thin stroke joins to a lower one
    static OCR::SmartFragmentPointer joinedLetters(int left) {
        // The stroke is two columns wide and fills exactly the rows between the letters, so the
        // parts share no row, as inkOf requires.
        return inkOf({{.left = left, .top = upper.top, .right = left + 19, .bottom = upper.bottom},
                      {.left = left, .top = upper.bottom + 1, .right = left + 1, .bottom = lower.top - 1},
                      {.left = left, .top = lower.top, .right = left + 19, .bottom = lower.bottom}});
    }

private:
    MemoryForTest memory;
    GroupLimits limits{300, 300, 600, 12, 12, 2, 2};

protected:
    // These two letters give the zone ink from column 0 to 1199 while it is built, and SetUp
    // removes them again. They stand before zone because it is made from them.
    OCR::FragmentList fragments{letterAt(0, 100, 129), letterAt(zoneWidth - 20, 100, 129)};
    StripZone zone{fragments, limits, {.rowTop = 0, .rowBottom = 300, .tangent = 0, .rowBase = 0}, false};

    void SetUp() override { clear(); }
    void clear() {
        fragments.clear();
        zone.groups.clear();
        zone.strips = {{0, border - 1, {}}, {border, zoneWidth - 1, {}}};
    }
};

// Sorted, as the tests don't depend on the order of the letters.
std::vector<int> topsOf(const WorkingGroupRecord& line) {
    std::vector<int> tops;
    for (const auto& fragment : line.fragments) tops.push_back(fragment->box.top);
    std::ranges::sort(tops);
    return tops;
}

}

// The next line's first or last letters lie in this one's strip.
TEST_F(StripSteps, LettersGoToTheLineThatTheyStandIn) {
    for (const bool isMirrored : {false, true}) {
        clear();
        // Letters are 20 wide, so the one at 0 moves to 1180 and still ends at the zone's edge.
        const auto place = [=](int left) { return isMirrored ? zoneWidth - 20 - left : left; };
        OCR::FragmentVector letters;
        // Thirteen letters of this line, from 0 to 480, followed by two that stand 20 rows lower
        // and belong to the next.
        for (int left = 0; left < 520; left += 40) letters.push_back(letterAt(place(left), 100, 129));
        for (const int left : {520, 560}) letters.push_back(letterAt(place(left), 120, 149));
        WorkingGroupRecord& line =
            isMirrored ? addLine(border, zoneWidth - 1, upper, letters) : addLine(0, border - 1, upper, letters);
        WorkingGroupRecord& next =
            isMirrored ? addLine(0, border - 1, {115, 149}) : addLine(border, zoneWidth - 1, {115, 149});
        (isMirrored ? line.predAmbiguous : line.succAmbiguous) = true;
        ResolveJunctions(zone);
        EXPECT_EQ(topsOf(line), std::vector<int>(13, 100)) << isMirrored;
        EXPECT_EQ(topsOf(next), std::vector<int>(2, 120)) << isMirrored;
        const WorkingGroupRecord &left = isMirrored ? next : line, &right = isMirrored ? line : next;
        // The border moves to the edge of the next line's outermost letter. That letter begins at
        // 520, or when mirrored covers 660 to 679.
        EXPECT_EQ(left.LastPoint().column, isMirrored ? 679 : 519);
        EXPECT_EQ(right.firstPoint().column, isMirrored ? 680 : 520);
        // The strip is divided at the new border, which makes three, and they must still join
        // without a gap.
        ASSERT_EQ(zone.stripCount(), 3);
        for (size_t i = 1; i < 3; ++i) EXPECT_EQ(zone.strips[i].start, zone.strips[i - 1].end + 1);
    }
}

// A single line holds the joined letters in the left strip, while two lines go on in the right
// one. It has to give way to two new lines, with the letter cut between them.
TEST_F(StripSteps, WhatTwoLinesMeetIsCutBetweenThem) {
    WorkingGroupRecord& line = addLine(0, border - 1, both, {joinedLetters(570)});
    addLine(border, zoneWidth - 1, upper);
    addLine(border, zoneWidth - 1, lower);
    line.succAmbiguous = true;
    ResolveJunctions(zone);
    EXPECT_TRUE(line.isGone);
    ASSERT_EQ(zone.strips[0].groups.size(), 2u);
    const RowRange above = deskewedRows(zone.strips[0].groups[0]->fragments),
                   below = deskewedRows(zone.strips[0].groups[1]->fragments);
    EXPECT_EQ(above.top, upper.top);
    EXPECT_EQ(below.top, above.bottom + 1);
    EXPECT_EQ(below.bottom, lower.bottom);
    EXPECT_EQ(zone.strips[0].groups[1]->firstPoint().rows.top, below.top);
    // The cut may fall anywhere in the stroke, as long as both letters stay whole.
    EXPECT_TRUE(above.bottom >= upper.bottom && below.top <= lower.top);
}

TEST_F(StripSteps, AnInitialJoinsTheFirstLineThatFollows) {
    // One solid letter as high as both lines, ending 20 columns before the line's first letter.
    WorkingGroupRecord& initial = addLine(0, border - 1, both, {letterAt(570, both.top, both.bottom)});
    WorkingGroupRecord& line = addLine(border, zoneWidth - 1, upper, {letterAt(610, 100, 129)});
    addLine(border, zoneWidth - 1, {lower.top - 5, lower.bottom});
    initial.succAmbiguous = true;
    ResolveJunctions(zone);
    EXPECT_TRUE(initial.isGone);
    ASSERT_EQ(line.fragments.size(), 2u);
    EXPECT_EQ(line.fragments[1]->sizeClass, SizeClass::TallInitial);
    // The line now reaches back into the left strip in place of the initial.
    EXPECT_EQ(zone.strips[0].groups, std::vector{&line});
}

TEST_F(StripSteps, InkAcrossTwoLinesIsSharedOut) {
    // Joined letters are cut, and the lower piece starts at row 131. The tail reaches only rows
    // 140 to 145 of the lower line and stays whole with the upper one. The initial covers both
    // lines and goes to the upper one with its size class. The first 100 in above is the thin
    // letter already there.
    const struct {
        const char* name;
        OCR::SmartFragmentPointer ink;
        std::vector<int> above, below; // first rows of what the lines get
        int sizeClass;
    } cases[] = {
        {"letters that touch", joinedLetters(300), {100, 100}, {131}, SizeClass::None},
        {"a tail", letterAt(300, 100, 145), {100, 100}, {}, SizeClass::None},
        {"an initial", letterAt(300, 100, 169), {100, 100}, {}, SizeClass::TallInitial},
    };
    for (const auto& [name, ink, above, below, sizeClass] : cases) {
        clear();
        const auto thinLetter = inkOf({{.left = 340, .top = 100, .right = 344, .bottom = 129}});
        const WorkingGroupRecord &first = addLine(0, zoneWidth - 1, upper, {thinLetter}),
                                 &second = addLine(0, zoneWidth - 1, lower);
        fragments.push_back(ink);
        ShareSpanningFragments(zone);
        EXPECT_EQ(topsOf(first), above) << name;
        EXPECT_EQ(topsOf(second), below) << name;
        // The shared ink is added behind the thin letter, so it is the last.
        EXPECT_EQ(first.fragments.back()->sizeClass, sizeClass) << name;
        EXPECT_TRUE(fragments.empty()) << name;
    }
}

// A row of accents or dots shows as a line of its own: by its height at once, or else by how few marks it holds.
TEST_F(StripSteps, AccentsGoToTheNearerLine) {
    for (const auto step : {LinkStrips, AbsorbSparseRecords})
        for (const bool isOfUpper : {false, true}) {
            clear();
            WorkingGroupRecord& first = addLine(0, border - 1, {50, 85}, {letterAt(0, 50, 85), letterAt(30, 50, 85)});
            // The marks are six rows high between lines that end at 85 and start at 100. From 88
            // they leave two blank rows above and six below; from 92 it is the other way round.
            const int top = isOfUpper ? 88 : 92;
            WorkingGroupRecord& accents =
                addLine(0, border - 1, {top, top + 5}, {letterAt(100, top, top + 5), letterAt(400, top, top + 5)});
            WorkingGroupRecord& second =
                addLine(0, border - 1, {100, 135}, {letterAt(0, 100, 135), letterAt(30, 100, 135)});
            step(zone);
            EXPECT_TRUE(accents.isGone);
            EXPECT_EQ(first.fragments.size(), isOfUpper ? 4u : 2u) << top;
            EXPECT_EQ(second.fragments.size(), isOfUpper ? 2u : 4u) << top;
        }
}
