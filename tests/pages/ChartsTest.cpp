/*
 * Draws charts and diagrams onto a blank bitmap, reads the bitmap as a page in English and
 * compares the text with what was put there. print() sets letters from a font so that they end at
 * a given column, draw() fills the axes, ticks, bars and boxes, and numbersOn() brings the text
 * found into one line with single blanks. Four lines of prose, two above and two below each
 * drawing, are taken out of the text again, so they too must be read without a mistake. No page is
 * shared between cases.
 */
#include "pages/EnglishDocument.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <regex>
#include <vector>

using namespace hostara;

namespace {

constexpr int axis = 400, top = 350, distance = 80; // of the numbers

// All four bounds are inclusive: from y - 1 to y + 1 is a stroke of three pixels.
void draw(BitImage& page, int left, int upper, int right, int lower) {
    for (int y = upper; y <= lower; y++)
        for (int x = left; x <= right; x++) setInk(page, x, y);
}

// Ends there, with its middle on the row.
void print(BitImage& page, const std::string& text, double points, int right, int middle) {
    // The text is first set on a page of its own, as its extent is known once its letters have
    // been placed. The ink is then copied with an offset, and what the page already holds stays.
    const PrintedPage printed =
        printPage(text, {.font = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf", .points = points});
    const PixelRect &first = printed.letters.front().ink, &last = printed.letters.back().ink;
    // The last letter alone decides the place. If its ink ends before column 130 and right is 385,
    // all moves by 255, and the last column, 129, comes to 384. In "-10" the middle is that of the
    // 0, not of the hyphen.
    const int across = right - last.right, down = middle - (last.top + last.bottom) / 2;
    for (int y = 0; y < printed.image.height; y++)
        for (int x = first.left; x < last.right; x++)
            if (isInk(printed.image, x, y)) setInk(page, x + across, y + down);
}

// This is also the pattern that numbersOn() removes, so it must hold no sign with a meaning in
// regular expressions.
constexpr const char* line = "Boats that came to the harbour before noon, less those that left";

// Without the text around them
std::string numbersOn(const BitImage& image) {
    // A line with one wrong letter would not match and would stay in the result. The line breaks
    // around the removed lines shrink to one blank, which is why the expected texts begin and end
    // with one.
    const std::string text = documentOf(image, DocumentFormat::Text);
    return std::regex_replace(std::regex_replace(text, std::regex(line), ""), std::regex(R"(\s+)"), " ");
}

}

TEST(Charts, KeepTheNumbersAtTheirAxes) {
    const struct {
        const char* name;
        std::vector<std::string> numbers;
        double points;
        int white, tick; // pixels from the numbers to the axis
        bool hasLines;   // at all numbers, else at the last one
    } cases[] = {
        {"ticks", {"30", "20", "10", "0", "-10", "-20"}, 9, 5, 10, false},
        {"a line that ends close to a number", {"200", "100", "0", "-100"}, 7.2, 5, 0, false},
        {"the axis ends beside a number", {"30", "20", "10", "0", "-10", "-20"}, 11.5, 7, 0, true},
    };
    for (const auto& [name, numbers, points, white, tick, hasLines] : cases) {
        // A row of 2100 pixels needs 263 bytes and is padded to 264. Unlike the pages with bars
        // and boxes, this one states no resolution.
        BitImage page{.width = 2100, .height = 1700, .xDpi = 0, .yDpi = 0, .bytesPerRow = 264};
        page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
        std::string expected = " ";
        for (const int y : {165, 215, 1300, 1350}) print(page, line, 9, 1400, y);
        int y = top;
        for (const std::string& number : numbers) {
            // Addresses are compared, not texts, so number has to be a reference into numbers.
            const bool hasLine = hasLines || &number == &numbers.back();
            print(page, number, points, axis - tick - white, y);
            // With a tick of 10 and 5 pixels of white the number ends at 385 and the tick runs
            // from 390 to the axis at 400. Without a tick the stroke begins at the axis itself.
            draw(page, axis - tick, y - 1, hasLine ? axis + 1200 : axis, y + 1);
            expected += number + " ";
            y += distance;
        }
        // y is already one row too far here. Six numbers leave it at 830, so the axis ends at 750,
        // beside the last of them.
        draw(page, axis, top, axis + 2, y - distance);
        EXPECT_EQ(numbersOn(page), expected) << name;
    }
}

// It passes the heights of two numbers, and would make one word of both.
TEST(Charts, KeepTheNumbersBesideTheirCurve) {
    for (const int rise : {60, 110, 160}) {
        BitImage page{.width = 2100, .height = 1700, .xDpi = 0, .yDpi = 0, .bytesPerRow = 264};
        page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
        for (const int y : {165, 215, 1300, 1350}) print(page, line, 9, 1400, y);
        int y = top;
        for (const char* number : {"10", "8", "6", "4", "2", "0"}) {
            print(page, number, 9, axis, y);
            y += distance;
        }
        for (int x = 0; x < 540; ++x) {
            // The curve starts at 630, between the rows of the 4 and the 2. With a rise of 160 it
            // climbs to 471, past the rows at 590 and 510.
            const int middle = top + 3 * distance + distance / 2 - x * rise / 540;
            draw(page, axis + 8 + x, middle - 3, axis + 8 + x, middle + 3);
        }
        EXPECT_EQ(numbersOn(page), " 10 8 6 4 2 0 ") << rise;
    }
}

// Their figures and points are scattered.
TEST(Charts, KeepTheNumbersAtTheirBars) {
    constexpr int left = 500, upper = 400, right = 1400, lower = 1000;
    for (const std::vector<std::string>& numbers : {std::vector<std::string>{"5", "5", "3", "3", "3", "2", "2"},
                                                    {"30.5", "29.7", "28.7", "27.2", "26.6", "25.0", "21.8"}}) {
        BitImage page{.width = 2100, .height = 1700, .xDpi = 300, .yDpi = 300, .bytesPerRow = 264};
        page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
        for (const int y : {165, 215, 1300, 1350}) print(page, line, 9, 1400, y);
        draw(page, left, upper, left + 2, lower);
        draw(page, left, lower, right, lower + 2);
        std::string expected = " ";
        int end = right - 100, y = upper + 40;
        for (const std::string& number : numbers) {
            // Bar and number shrink together: the first bar ends at 1180 and its number at 1300,
            // the next ones at 1110 and 1230. The 120 pixels between the two ends hold the number
            // and the gap before it.
            draw(page, left, y - 15, end - 120, y + 15);
            print(page, number, 12, end, y);
            expected += number + " ";
            end -= 70;
            y += distance;
        }
        EXPECT_EQ(numbersOn(page), expected);
    }
}

// Each chain of boxes would be one piece with its words.
TEST(Charts, KeepTheWordsInLinkedBoxes) {
    constexpr int width = 86, height = 64, link = 78, thickness = 2;
    BitImage page{.width = 2100, .height = 1700, .xDpi = 300, .yDpi = 300, .bytesPerRow = 264};
    page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
    for (const int y : {165, 215, 1300, 1350}) print(page, line, 9, 1400, y);
    for (const int left : {500, 740, 980}) {
        int upper = top;
        for (const char* word : {"TS", "IN", "CA"}) {
            const int right = left + width, lower = upper + height;
            draw(page, left, upper, right, upper + thickness);
            draw(page, left, lower - thickness, right, lower);
            draw(page, left, upper, left + thickness, lower);
            draw(page, right - thickness, upper, right, lower);
            print(page, word, 10, right - 22, (upper + lower) / 2);
            // The link starts on the lower edge of the box above and ends on the upper edge of
            // this one, so the ink of a chain is connected. The boxes begin at 350, 492 and 634.
            if (upper > top) draw(page, left + width / 2, upper - link, left + width / 2 + thickness, upper);
            upper = lower + link;
        }
    }
    // The chains are drawn one after the other, but the words are expected row by row across all
    // three.
    EXPECT_EQ(numbersOn(page), " TS TS TS IN IN IN CA CA CA ");
}

// A picture of the bars would take them in. Lines behind these tie them together, as large as no letter.
TEST(Charts, KeepTheNumbersAboveTheirBars) {
    constexpr int left = 500, lower = 950, step = 150, heights[] = {3, 2, 1, 0, 2, 3, 1, 2};
    const struct {
        int width; // of a bar
        const char* sign;
        bool hasLines;
    } cases[] = {{90, "%", false}, {60, "", true}};
    for (const auto& [width, sign, hasLines] : cases) {
        BitImage page{.width = 2100, .height = 1700, .xDpi = 300, .yDpi = 300, .bytesPerRow = 264};
        page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
        for (const int y : {165, 215, 1300, 1350}) print(page, line, 9, 1400, y);
        // With lines there are five, from 950 up to 350. A bar of height 3 begins at 445 and
        // crosses those at 500, 650 and 800.
        for (int i = 0; i <= (hasLines ? 4 : 0); i++)
            draw(page, left, lower - i * step, left + 8 * step, lower - i * step + 2);
        std::vector<std::string> numbers;
        int x = left + 10;
        for (const int height : heights) {
            // Numbers stand halfway between two lines. Height 3 gives 425, and height 0 gives 875
            // with a bar that is still 55 pixels high.
            const int middle = lower - height * step - step / 2;
            numbers.push_back(std::to_string(61 + int(3 * numbers.size())) + sign);
            print(page, numbers.back(), 9, x + width / 2 + (hasLines ? 16 : 33), middle);
            draw(page, x, middle + 20, x + width, lower);
            x += step;
        }
        const std::string found = numbersOn(page);
        // Just the presence of each number counts, not its order. They run from 61 to 82 in steps
        // of 3, so none can pass for another.
        for (const std::string& number : numbers) EXPECT_NE(found.find(number), found.npos) << number;
    }
}
