#include "fragments/FragmentGroupRecord.h"
#include "fragments/PageForTest.h"
#include "fragments/TypesetPage.h"
#include "imaging/rects/BoxSize.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

struct ReadPage {
    std::vector<std::vector<Box>> lines; // their letters
    int strokes;
};

ReadPage readPage(const TypesetImage& image) {
    PageForTest page(image, 300);
    std::vector<std::vector<Box>> lines;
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

// A step of 0 columns makes a straight line; others go up and down by a row.
TypesetImage underlined(const TypesetPage& text, const TypesetImage& plain, int thickness, int step) {
    TypesetImage image = plain;
    for (int line = 1; line <= text.lineCount(); ++line) {
        const Box box = plain.boxOfLines(line, line);
        const int base = int((842 - 700 + (line - 1) * 16) * 300 / 72.0);
        for (int x = box.left + 100; x < box.left + 900; ++x) {
            const int top = base + 2 + (step ? x / step % 2 : 0);
            for (int y = top; y < top + thickness; ++y) image.lines[size_t(y) * plain.width + x] = uint8_t(line);
        }
    }
    return image;
}

// Letters that touch their underline, or cross it, come out as they were without it. A slanted tail may part.
TEST(Underlines, LeaveTheLettersWhole) {
    TypesetPage text;
    text.addText(60, 700, 11, 16, TypesetPage::Roman, 70, 480);
    const TypesetImage plain = text.render(300);
    const auto [expected, noStrokes] = readPage(plain);
    EXPECT_EQ(noStrokes, 0);
    for (const auto& [thickness, step] : {std::pair{4, 0}, {2, 40}}) {
        const auto [found, strokes] = readPage(underlined(text, plain, thickness, step));
        EXPECT_EQ(strokes, text.lineCount());
        ASSERT_EQ(found.size(), expected.size());
        int letters = 0, same = 0;
        for (size_t line = 0; line < expected.size(); ++line) {
            for (const Box& letter : expected[line]) {
                const auto isSame = [&letter](const Box& other) { return areClose(letter, other); };
                ++letters;
                same += std::any_of(found[line].begin(), found[line].end(), isSame);
            }
        }
        EXPECT_GE(same, letters * 95 / 100) << "of " << letters << ", steps of " << step;
    }
}

}
