/*
 * Draws underlines, upright strokes and run-together serifs into rendered text and compares the
 * letters and strokes found with those of the plain page. readPage does the recognition for a
 * picture, underlined adds the strokes to a copy, and lettersLeft tells what share of the letters
 * came through. The pictures are drawn at 300 dpi, and the rows of the baselines are worked out
 * for text that starts at 700 points with a leading of 16.
 */
#include "engine/Rulings.h"
#include "fragments/FragmentGroupRecord.h"
#include "fragments/PageForTest.h"
#include "fragments/TypesetPage.h"
#include "imaging/rects/BoxSize.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

struct ReadPage {
    std::vector<std::vector<Box>> lines; // their letters
    int strokes;
};

ReadPage readPage(const TypesetImage& image) {
    PageForTest page(image, 300);
    std::vector<std::vector<Box>> lines;
    // Pieces no higher than 12, such as dots, are left out on both pages alike. The strokes are
    // counted after the groups have been asked for, while the page still stands.
    for (const FragmentGroupRecord& line : Grp_GetRegionFragmentGroups(page.addZone())->records) {
        lines.emplace_back();
        for (const auto& letter : line.main)
            if (Box_Height(letter->box) > 12) lines.back().push_back(letter->box);
    }
    return {lines, Ln_CountHorizontalStrokes()};
}

bool areClose(const Box& a, const Box& b) {
    constexpr int tolerance = 2;
    return std::abs(a.top - b.top) <= tolerance && std::abs(a.bottom - b.bottom) <= tolerance &&
           std::abs(a.left - b.left) <= tolerance && std::abs(a.right - b.right) <= tolerance;
}

using Course = int (*)(int column); // rows down

// Beside ink in its rows, the underline may leave out some columns.
TypesetImage underlined(const TypesetPage& text, const TypesetImage& plain, int thickness, Course course,
                        int clearance) {
    // The stroke is 800 columns long, beginning 100 columns into each line, and takes the line's
    // own number. A clearance of 0 draws it unbroken, through letters as well.
    TypesetImage image = plain;
    const auto isClear = [&](int top, int column) {
        for (int y = top; y < top + thickness; ++y)
            for (int x = column - clearance; x <= column + clearance; ++x)
                if (clearance && plain.lineAt(x, y)) return false;
        return true;
    };
    for (int line = 1; line <= text.lineCount(); ++line) {
        const Box box = plain.boxOfLines(line, line);
        const int base = int((842 - 700 + (line - 1) * 16) * 300 / 72.0);
        for (int x = box.left + 100; x < box.left + 900; ++x) {
            const int top = base + 2 + course(x);
            if (!isClear(top, x)) continue;
            for (int y = top; y < top + thickness; ++y) image.lines[size_t(y) * plain.width + x] = uint8_t(line);
        }
    }
    return image;
}

// In percent of the expected letters.
int lettersLeft(const ReadPage& expected, const ReadPage& read) {
    // Lines are compared by index, so callers first make sure that both pages have equally many.
    // The expected page needs at least one letter, as their number is the divisor.
    int letters = 0, same = 0;
    for (size_t line = 0; line < expected.lines.size(); ++line)
        for (const Box& letter : expected.lines[line]) {
            const auto isSame = [&letter](const Box& other) { return areClose(letter, other); };
            ++letters;
            same += std::ranges::any_of(read.lines[line], isSame);
        }
    return 100 * same / letters;
}

// Letters that touch their underline, or cross it, come out as they were without it. A slanted tail may part.
TEST(Underlines, LeaveTheLettersWhole) {
    TypesetPage text;
    text.addText(60, 700, 11, 16, TypesetPage::Roman, 70, 480);
    const TypesetImage plain = text.render(300);
    const ReadPage expected = readPage(plain);
    EXPECT_EQ(expected.strokes, 0);
    // The steps shift the stroke by one row every 40 columns and still count as one stroke per
    // line. The wave swings 4 rows up and down over about 157 columns; it must not count as a
    // stroke and may cost a fifth of the letters.
    const struct {
        const char* name;
        int thickness;
        Course course;
        int strokes, leastLetters, clearance = 0;
    } underlines[] = {
        {"straight", 4, [](int) { return 0; }, text.lineCount(), 95},
        {"in steps", 2, [](int x) { return x / 40 % 2; }, text.lineCount(), 95},
        {"around tails", 3, [](int) { return 2; }, text.lineCount(), 95, 3},
        {"by hand", 3, [](int x) { return int(std::lround(4 * std::sin(x / 25.0))); }, 0, 80},
    };
    for (const auto& [name, thickness, course, strokes, leastLetters, clearance] : underlines) {
        const ReadPage found = readPage(underlined(text, plain, thickness, course, clearance));
        EXPECT_EQ(found.strokes, strokes) << name;
        ASSERT_EQ(found.lines.size(), expected.lines.size()) << name;
        EXPECT_GE(lettersLeft(expected, found), leastLetters) << name;
    }
}

// As the branches of a family tree
TEST(Underlines, LeaveTheLettersWholeWhereAnUprightStrokeJoinsThem) {
    TypesetPage text;
    text.addText(60, 700, 11, 16, TypesetPage::Roman, 150, 480); // higher than the underlines are long
    const TypesetImage plain = text.render(300);
    // Undoes the 2 rows that underlined adds, so the stroke starts right on the baseline row and
    // touches the feet of the letters.
    const auto atFeet = [](int) { return -2; };
    TypesetImage image = underlined(text, plain, 4, atFeet, 0);
    const Box all = plain.boxOfLines(1, text.lineCount());
    // Four columns wide, ending where the underlines begin, so that it ties them into one piece of
    // ink. It spans 13 leadings, about 867 rows, against 800 columns of underline.
    for (int y = all.top; y < all.bottom; ++y)
        for (int x = all.left + 96; x < all.left + 100; ++x) image.lines[size_t(y) * image.width + x] = 1;
    const ReadPage expected = readPage(plain), found = readPage(image);
    ASSERT_EQ(found.lines.size(), expected.lines.size());
    EXPECT_GE(lettersLeft(expected, found), 80);
}

// In a table they end short of the level one that they cross.
TEST(Underlines, LeaveNoPieceOfUprightRulings) {
    TypesetPage text;
    text.addText(60, 700, 11, 16, TypesetPage::Roman, 1, 480);
    const TypesetImage image = text.render(300);
    const Box line = image.boxOfLines(1, 1);
    const int column = line.left - 20, row = line.bottom + 12;
    PageForTest page(image, 300);
    page.fill({.left = column, .top = row, .right = line.right, .bottom = row + 3});
    // The upright rulings end at row - 8 and go on at row + 12. This ink lies in the gap between
    // them, and nothing as far left as it may turn up among a line's letters.
    page.fill({.left = column, .top = row - 6, .right = column + 3, .bottom = row + 9});
    Eng_AddVerticalRuling(line.top - 20, row - 8, column + 2, 4);
    Eng_AddVerticalRuling(row + 12, row + 80, column + 2, 4);
    for (const FragmentGroupRecord& found : Grp_GetRegionFragmentGroups(page.addZone())->records)
        for (const auto& letter : found.main) EXPECT_GT(letter->box.left, column + 3);
    Eng_FreeRulings();
}

// Three letters of a worn typewriter, whose serifs ran together
TEST(Underlines, AreNoSerifs) {
    TypesetPage text;
    text.addText(60, 700, 11, 16, TypesetPage::Roman, 70, 480);
    TypesetImage image = text.render(300);
    for (int line = 1; line < text.lineCount(); ++line) {
        const int left = image.boxOfLines(line, line).left + 400,
                  base = int((842 - 700 + (line - 1) * 16) * 300 / 72.0);
        // A bar 110 columns long and 4 rows high, just above the baseline; it must not count as a
        // stroke.
        for (int y = base - 4; y < base; ++y)
            for (int x = left; x < left + 110; ++x) image.lines[size_t(y) * image.width + x] = uint8_t(line);
    }
    EXPECT_EQ(readPage(image).strokes, 0);
}

}
