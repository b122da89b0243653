#include "fragments/FragmentGroupRecord.h"
#include "fragments/PageForTest.h"
#include "fragments/TypesetPage.h"
#include "imaging/BoxSize.h"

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

// Letters that touch their underline, or cross it, come out as they were without it. A slanted tail may part.
TEST(Underlines, LeaveTheLettersWhole) {
    TypesetPage text;
    text.addText(60, 700, 11, 16, TypesetPage::Roman, 70, 480);
    const TypesetImage plain = text.render(300);
    TypesetImage underlined = plain;
    for (int line = 1; line <= text.lineCount(); ++line) {
        const Rect box = plain.boxOfLines(line, line);
        const int base = int((842 - 700 + (line - 1) * 16) * 300 / 72.0);
        for (int y = base + 2; y < base + 6; ++y)
            for (int x = box.left + 100; x < box.left + 900; ++x)
                underlined.lines[size_t(y) * plain.width + x] = uint8_t(line);
    }

    const auto [expected, noStrokes] = readPage(plain);
    const auto [found, strokes] = readPage(underlined);
    EXPECT_EQ(noStrokes, 0);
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
    EXPECT_GE(same, letters * 95 / 100) << "of " << letters;
}

}
