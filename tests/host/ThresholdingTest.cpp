/*
 * Paints printed text in chosen greys, adds grounds, bars, rulings, patterns, blur or grain, and
 * compares the black and white result with the print it came from. toBlackAndWhite is expected to
 * keep the size and to leave dark grounds black, while scanOf may enlarge the page and makes a
 * negative plain, so tests of the latter often scale their coordinates by enlargement. Where light
 * letters stand on a dark ground, each pixel has to come out as the opposite of the print, and
 * such tests count equal pixels as wrong.
 */
#include "host/Thresholding.h"

#include "host/GreySharpening.h"
#include "host/GreyTurning.h"
#include "host/PageScan.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"
#include "tools/TurnedPage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>
#include <random>

using namespace hostara;

namespace {

// The print on paper of one grey, and that on a ground of another, so many pixels wide on all sides
GreyImage scanned(const BitImage& print, uint8_t ink, uint8_t paper, uint8_t ground = 0, int border = 0) {
    // Pixels are appended row by row from -border on, so pixel x, y of the print lies at x +
    // border, y + border of the scan. The test for paper has to come first, since isInk may only
    // be asked about places within the print.
    GreyImage scan{print.width + 2 * border, print.height + 2 * border, {}};
    for (int y = -border; y < print.height + border; ++y)
        for (int x = -border; x < print.width + border; ++x) {
            const bool isPaper = x >= 0 && y >= 0 && x < print.width && y < print.height;
            scan.pixels.push_back(!isPaper ? ground : isInk(print, x, y) ? ink : paper);
        }
    return scan;
}

// What a program draws has none, and is never taken for blurred.
GreyImage withGrain(GreyImage scan) {
    // Adds 0, 1, 4, 4, 1 in turn, the same in every run. The lightest grey given must not exceed
    // 251, or the sum would wrap around to black.
    for (size_t i = 0; i < scan.pixels.size(); ++i) scan.pixels[i] = uint8_t(scan.pixels[i] + i * i % 5);
    return scan;
}

BitImage printed(const std::string& text, double points = 11) {
    const std::string font = "/usr/share/fonts/truetype/dejavu/DejaVuSerif.ttf";
    return printPage(text, {.font = font, .points = points, .widthInches = 4}).image;
}

}

TEST(Thresholding, KeepsDarkGroundsDark) {
    const BitImage print = printed("Light letters on a dark ground stay light,\nand the ground becomes black.");
    EXPECT_EQ(toBlackAndWhite(scanned(print, 40, 220), 300).rows, turned(print, 4).rows);
    // The greys are swapped here: letters of 240 on 70 must stay white on a black ground, which is
    // the negative of the print.
    EXPECT_EQ(toBlackAndWhite(scanned(print, 240, 70), 300).rows, negative(print).rows);

    constexpr int border = 320;
    const BitImage slip = toBlackAndWhite(scanned(print, 40, 220, 20, border), 300);
    int wrong = 0;
    // The outer 60 pixels of the slip are left out, so the test asks nothing about the seam
    // between paper and dark ground.
    for (int y = 60; y < print.height - 60; ++y)
        for (int x = 60; x < print.width - 60; ++x) wrong += isInk(slip, x + border, y + border) != isInk(print, x, y);
    EXPECT_EQ(wrong, 0) << "dark letters on a small paper";
}

TEST(Thresholding, KeepsLightLettersOnColouredBars) {
    const BitImage print = printed("Opening hours of the harbour office");
    constexpr int paper = 240, bar = 130, border = 200;
    // The page's grey is passed as ink and the bar's as paper, so the letters are as light as the
    // page around the bar. The bar must become black and the letters white, which is why equal
    // pixels are counted as wrong below.
    const BitImage page = toBlackAndWhite(scanned(print, paper, bar, paper, border), 300);
    int wrong = 0;
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x) wrong += isInk(page, x + border, y + border) == isInk(print, x, y);
    EXPECT_EQ(wrong, 0);
}

// They fill most of a place, and are no lighter ground.
TEST(Thresholding, KeepsBoldLightLettersOnABox) {
    const std::string font = "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf";
    const BitImage print = printPage("Opening hours of the\nharbour office", {.font = font, .points = 15}).image;
    constexpr int paper = 255, box = 103;
    // Each step moves the box by 8 pixels against the corner of the scan, so the result may not
    // hang on where the box happens to begin.
    for (const int border : {500, 508, 516}) {
        const BitImage page = toBlackAndWhite(scanned(print, paper, box, paper, border), 300);
        int wrong = 0;
        for (int y = 0; y < print.height; ++y)
            for (int x = 0; x < print.width; ++x) wrong += isInk(page, x + border, y + border) == isInk(print, x, y);
        EXPECT_EQ(wrong, 0) << border;
    }
}

// The head of a table is hardly higher than its letters.
TEST(Thresholding, KeepsLightLettersOnNarrowBars) {
    constexpr int paper = 240, room = 6;
    constexpr struct {
        uint8_t bar;
        double points;
        int height;
    } heads[] = {{90, 11, 56}, {150, 11, 56}, {176, 20, 86}};
    for (const auto& [bar, points, height] : heads) {
        const BitImage print = printed("SCHOOL hours of the harbour", points);
        // Finds the first row with a byte other than zero, and relies on the print having one. The
        // bar then begins 6 pixels above the letters: with a height of 56 it ends 50 pixels below
        // their top.
        int top = 0;
        while (std::ranges::none_of(
            std::span(print.rows).subspan(size_t(top * print.bytesPerRow), size_t(print.bytesPerRow)), std::identity()))
            ++top;
        GreyImage scan = scanned(print, paper, bar);
        // All above and below the bar becomes paper again, so that only this strip of the dark
        // ground is left.
        std::fill_n(scan.pixels.begin(), (top - room) * scan.width, paper);
        std::fill(scan.pixels.begin() + (top - room + height) * scan.width, scan.pixels.end(), paper);
        const BitImage page = toBlackAndWhite(scan, 300);
        int wrong = 0;
        for (int y = top - room; y < top - room + height; ++y)
            for (int x = 0; x < print.width; ++x) wrong += isInk(page, x, y) == isInk(print, x, y);
        EXPECT_EQ(wrong, 0) << int(bar);
    }
}

// It is half an inch wide, and stands anywhere.
TEST(Thresholding, KeepsLightPricesOnShortBars) {
    const BitImage print = printed("24.50", 11);
    for (const int border : {0, 16, 32, 48, 64, 80}) {
        constexpr int paper = 240, top = 144, height = 56, left = 144, width = 160;
        // Letters, paper and border all get the same grey, so the print is invisible at first. The
        // loops below darken only what is not a letter within the bar, and the price appears as
        // what they leave out.
        GreyImage scan = scanned(print, paper, paper, paper, border);
        int wrong = 0;
        for (int y = top; y < top + height; ++y)
            for (int x = left; x < left + width; ++x)
                if (!isInk(print, x, y)) scan.pixels[size_t((y + border) * scan.width + x + border)] = 140;
        const BitImage page = toBlackAndWhite(scan, 300);
        for (int y = top; y < top + height; ++y)
            for (int x = left; x < left + width; ++x)
                wrong += isInk(page, x + border, y + border) == isInk(print, x, y);
        EXPECT_EQ(wrong, 0) << border;
    }
}

// Black rulings part its head from its first column.
TEST(Thresholding, KeepsLightLettersInTheCellsOfATable) {
    const BitImage print = printed("Harbour office, opening hours\nMonday\nFriday\nSunday");
    constexpr int paper = 250, left = 130, right = 1070, column = 480, top = 152, height = 58, rows = 4;
    // The dark part has the shape of an L turned over: a head from 130 to 1070 and below it a
    // first column that ends at 480. Print outside it keeps the grey of the paper and cannot be
    // seen.
    const auto isDark = [=](int x, int y) {
        return x >= left && x < right && y >= top && y < top + rows * height && (x < column || y < top + height);
    };
    // This holds only for places that isDark has accepted, as every x left of the table or right
    // of the column would pass for a ruling, too. The side of the column is ruled below the head
    // only.
    const auto isRuling = [=](int x, int y) {
        return (y - top) % height < 3 || x - left < 3 || (y > top + height && column - x < 3);
    };
    // One grey for each row of the table, chosen by (y - top) / height: y = 215 gives 63 / 58 = 1,
    // the second. The second set puts unlike greys next to each other.
    constexpr uint8_t grounds[][rows] = {{130, 130, 130, 130}, {110, 60, 130, 150}};
    for (const auto& ground : grounds) {
        GreyImage scan = scanned(print, paper, paper);
        for (int y = 0; y < print.height; ++y)
            for (int x = 0; x < print.width; ++x)
                if (isDark(x, y) && !isInk(print, x, y))
                    scan.pixels[size_t(y * scan.width + x)] = isRuling(x, y) ? 0 : ground[(y - top) / height];
        const BitImage page = toBlackAndWhite(scan, 300);
        int wrong = 0;
        // Rulings are no ink of the print, so they are checked along with the ground and must be
        // black.
        for (int y = 0; y < print.height; ++y)
            for (int x = 0; x < print.width; ++x) wrong += isDark(x, y) && isInk(page, x, y) == isInk(print, x, y);
        EXPECT_EQ(wrong, 0) << int(ground[1]);
    }
}

// A round letter of it stands around the end of a line, and is no cell with light print.
TEST(Thresholding, KeepsDarkLettersOnAGreyStamp) {
    const BitImage print = printed("Harbour office, opening hours\nMonday and Tuesday ........ 31.\n"
                                   "Friday ........................ 32.\nSunday ........................ 33.");
    constexpr int column = 600, row = 310, inner = 95, outer = 145;
    GreyImage scan = scanned(print, 0, 255);
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x) {
            // Squares of distances spare the root: the stamp is a ring from 95 to 145 pixels
            // around its centre. Only pixels between the letters get its grey, and all of it must
            // turn white.
            const int square = (x - column) * (x - column) + (y - row) * (y - row);
            const bool isStamp = square >= inner * inner && square < outer * outer;
            if (isStamp && !isInk(print, x, y)) scan.pixels[size_t(y * scan.width + x)] = 167;
        }
    EXPECT_EQ(toBlackAndWhite(scan, 300).rows, print.rows);
}

// The light ones part their ground, which is higher than a cell.
TEST(Thresholding, KeepsDarkLettersBesideLargeLightOnes) {
    const std::string font = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
    const BitImage print = printPage("Journal of Fishing", {.font = font, .points = 70, .widthInches = 7}).image;
    constexpr int border = 100, paper = 255, label = 187, column = 1199;
    GreyImage scan = scanned(print, 0, label, paper, border);
    // Letters left of this column take the grey of the page around the label, while those to the
    // right stay black. Only the right part is compared, where the label itself must become white.
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < column; ++x)
            if (isInk(print, x, y)) scan.pixels[size_t((y + border) * scan.width + x + border)] = paper;
    const BitImage page = toBlackAndWhite(scan, 300);
    int wrong = 0;
    for (int y = 0; y < print.height; ++y)
        for (int x = column; x < print.width; ++x) wrong += isInk(page, x + border, y + border) != isInk(print, x, y);
    EXPECT_EQ(wrong, 0);
}

// The white between the cells is no print.
TEST(Thresholding, KeepsDarkNumbersInDarkCells) {
    constexpr int border = 300, paper = 255;
    const BitImage print = printed("1,079\n\n\n\n237");
    GreyImage scan = scanned(print, 0, 128, paper, border);
    for (size_t i = 0; i < scan.pixels.size(); ++i) {
        const size_t x = i % size_t(scan.width), y = i / size_t(scan.width);
        // White lines of 4 pixels run through the whole scan, every 400 across and every 240 down.
        // Ink is 0 and fails the first test, so no line cuts a digit.
        if (scan.pixels[i] && (x % 400 < 4 || y % 240 < 4)) scan.pixels[i] = paper;
    }
    const BitImage page = toBlackAndWhite(scan, 300);
    int wrong = 0;
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x) wrong += isInk(page, x + border, y + border) != isInk(print, x, y);
    EXPECT_EQ(wrong, 0);
}

// The letters above touch it.
TEST(Thresholding, KeepsDarkLettersOnGreyRows) {
    const BitImage print = printed("Why happy puppies gobble eggy porridge\n1. Opening hours\nEvery day");
    constexpr int top = 204, height = 64;
    // Fading brings all greys closer: at 80 the ink is 80, the paper 230 and the row 180, instead
    // of 0, 240 and 170. Taking the darker value lets letters that reach into the row from above
    // keep their ink.
    for (const int faded : {0, 80}) {
        GreyImage scan = scanned(print, uint8_t(faded), uint8_t(240 - faded / 8));
        for (int i = top * scan.width; i < (top + height) * scan.width; ++i)
            scan.pixels[size_t(i)] = std::min(scan.pixels[size_t(i)], uint8_t(170 + faded / 8));
        EXPECT_EQ(toBlackAndWhite(scan, 300).rows, print.rows) << faded;
    }
}

TEST(Thresholding, MakesNegativesAndGrainyScansPlain) {
    const BitImage print = printed("Light letters on a dark screen,\nand a photo that was taken at dusk.");
    const auto percentWrong = [&](const GreyImage& image) {
        const BitImage scan = scanOf(image, 300, 300);
        int wrong = 0, ink = 0;
        for (int y = 0; y < print.height; ++y)
            for (int x = 0; x < print.width; ++x) {
                ink += isInk(print, x, y);
                wrong += isInk(scan, x * scan.enlargement, y * scan.enlargement) != isInk(print, x, y);
            }
        // Errors are measured against the ink, not the whole page, because the page is mostly
        // paper and would hide them. The result may be larger than the print, so one pixel of each
        // enlarged square is looked at.
        return 100 * wrong / ink;
    };
    // Unlike toBlackAndWhite, scanOf has to turn light letters on a dark ground into dark ones, so
    // the result is compared with the print itself, not its negative.
    EXPECT_LT(percentWrong(scanned(print, 220, 40)), 15);
    GreyImage grainy = scanned(print, 50, 180);
    std::mt19937 random(9);
    std::normal_distribution<double> grain(0, 30);
    // The fixed seed repeats the same grain in each run. The sum has to be clamped before the
    // cast, since values beyond 0 or 255 would not fit a pixel.
    for (uint8_t& pixel : grainy.pixels) pixel = uint8_t(std::clamp(pixel + grain(random), 0.0, 255.0));
    EXPECT_LT(percentWrong(grainy), 35);
}

TEST(Thresholding, FillsDarkBarsOfALightPage) {
    constexpr int top = 60;
    for (const auto& [height, grey] : {std::pair(130, 40), {500, 0}}) {
        // The border is as wide as top and height together, so the bar ends just where the print
        // begins and covers none of it. It spans the whole width; only its middle column is
        // checked.
        GreyImage scan = scanned(printed("Opening hours"), 40, 230, 230, top + height);
        std::fill_n(scan.pixels.begin() + ptrdiff_t(top) * scan.width, ptrdiff_t(height) * scan.width, grey);
        const BitImage page = toBlackAndWhite(scan, 300);
        int white = 0;
        for (int y = top; y < top + height; ++y) white += !isInk(page, scan.width / 2, y);
        EXPECT_EQ(white, 0) << height;
    }
}

// Far from its edges it has nothing lighter than its grain.
TEST(Thresholding, FillsLargeDarkGroundsWithGrain) {
    constexpr int side = 1200, border = 300, end = side - border;
    GreyImage scan{side, side, std::vector<uint8_t>(side * side, 240)};
    std::mt19937 random(9);
    std::normal_distribution<double> grain(40, 3);
    // The dark square is 600 pixels wide in a border of 300. Its grain deviates by 3 around 40,
    // and no such speck may become white, however far the paper is.
    for (int y = border; y < end; ++y)
        for (int x = border; x < end; ++x) scan.pixels[size_t(y * side + x)] = uint8_t(grain(random));
    const BitImage page = toBlackAndWhite(scan, 200);
    int white = 0;
    for (int y = border; y < end; ++y)
        for (int x = border; x < end; ++x) white += !isInk(page, x, y);
    EXPECT_EQ(white, 0);
}

TEST(Thresholding, KeepsPaperWhiteThatDarkensTowardsTheFold) {
    const BitImage print = printed("The sheet of an old book bends down\nto the fold, where little light comes.");
    constexpr int fold = 400;
    GreyImage scan = scanned(print, 60, 150, 150, fold);
    // The left border darkens evenly from 150 beside the print to 20 at the edge: 85 at x = 200
    // and 149 at x = 399. The print begins at x = 400 and keeps its flat paper.
    for (size_t i = 0; i < scan.pixels.size(); ++i)
        if (const int x = int(i % size_t(scan.width)); x < fold) scan.pixels[i] = uint8_t(20 + 130 * x / fold);
    const BitImage page = toBlackAndWhite(scan, 300);
    int wrong = 0;
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x) wrong += isInk(page, x + fold, y + fold) != isInk(print, x, y);
    EXPECT_EQ(wrong, 0);
}

TEST(Thresholding, DrawsNoEdgesOfAMarker) {
    constexpr int left = 300, width = 500;
    const BitImage print = printed("The second line of this text has been marked\nwith a broad pen of a pale colour,\n"
                                   "from one word to another.");
    // The first mark ends within the page, the second runs on to its right edge, and the third is
    // lower and lies further down. The darker of two greys is kept, so letters under a mark stay
    // at 40 and the mark must vanish whole.
    struct {
        int top, height, end;
    } const marks[] = {{40, 50, left + width}, {40, 50, print.width}, {281, 38, left + width}};
    for (const auto& [top, height, end] : marks) {
        GreyImage scan = scanned(print, 40, 240);
        for (int y = top; y < top + height; ++y)
            for (int x = left; x < end; ++x) {
                uint8_t& pixel = scan.pixels[size_t(y * scan.width + x)];
                pixel = std::min<uint8_t>(pixel, 155);
            }
        EXPECT_EQ(toBlackAndWhite(scan, 300).rows, print.rows) << top << ' ' << end;
    }
}

// They are much paler than the print, and those of lined paper run through it.
TEST(Thresholding, KeepsLightRulingsOfCellsOnly) {
    constexpr int margin = 100, thick = 3, lineDistance = 25;
    const BitImage print = printed("Nobody sells fish\nbefore the bell has been rung.");
    const GreyImage plain = scanned(print, 40, 255);
    const auto rule = [](GreyImage& scan, const PixelRect& ruling) {
        for (int y = ruling.top; y < ruling.bottom; ++y)
            for (int x = ruling.left; x < ruling.right; ++x) {
                uint8_t& pixel = scan.pixels[size_t(y * scan.width + x)];
                pixel = std::min<uint8_t>(pixel, 215);
            }
    };
    const int right = print.width - margin, bottom = print.height - margin;
    GreyImage cell = plain, lined = plain;
    // The four lines overlap at the corners, so the cell is closed. The lines of the lined paper
    // at 165, 190 and 215 have no sides and must leave no trace, though they are drawn in the same
    // grey.
    for (const int y : {margin, bottom}) rule(cell, {margin, y, right + thick, y + thick});
    for (const int x : {margin, right}) rule(cell, {x, margin, x + thick, bottom + thick});
    for (int y = 165; y < 240; y += lineDistance) rule(lined, {200, y, 500, y + thick});

    const BitImage page = toBlackAndWhite(cell, 300);
    for (int x = margin; x < right; ++x) ASSERT_TRUE(isInk(page, x, margin + 1) && isInk(page, x, bottom + 1)) << x;
    for (int y = margin; y < bottom; ++y) ASSERT_TRUE(isInk(page, margin + 1, y) && isInk(page, right + 1, y)) << y;
    EXPECT_EQ(toBlackAndWhite(lined, 300).rows, toBlackAndWhite(plain, 300).rows);
}

// Twice as thick, they would take the letters close to them along.
TEST(Thresholding, KeepsDarkRulingsAsThinAsTheyAre) {
    constexpr int width = 700, height = 120, thick = 3, margin = 100;
    BitImage cell = printed("\n\n\n");
    // The page is still blank here and has to be copied before the loops below ink it, because it
    // then serves as the expected result.
    GreyImage scan = scanned(cell, 40, 250);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const int depth = std::min({x, y, width - 1 - x, height - 1 - y});
            // From the outside the side of the cell has one pale pixel, three dark ones at depths
            // 1 to 3, and another pale one. Only the three dark ones may become black.
            const bool isSoftEdge = depth == 0 || depth == thick + 1;
            if (depth <= thick + 1) scan.pixels[size_t((margin + y) * scan.width + margin + x)] = isSoftEdge ? 215 : 40;
            if (depth <= thick && !isSoftEdge) setInk(cell, margin + x, margin + y);
        }
    EXPECT_EQ(toBlackAndWhite(scan, 300).rows, cell.rows);
}

// Their upper sides passed for one ruling with gaps.
TEST(Thresholding, KeepsTheLetterBoxesOfFormsApart) {
    constexpr int width = 50, height = 80, thick = 3, apart = 4;
    BitImage print = printed("\n\n\n");
    // Each upper side is 50 pixels long with 4 white ones to the next. The whole page must match,
    // so filling even one of these gaps fails the test.
    for (int left = 160; left + width < print.width - 160; left += width + apart)
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                if (std::min({x, y, width - 1 - x, height - 1 - y}) < thick) setInk(print, left + x, 160 + y);
    EXPECT_EQ(toBlackAndWhite(scanned(print, 40, 240), 300).rows, print.rows);
}

// Beside print they are paler than its limit.
TEST(Thresholding, KeepsRulingsWholeThatPassPrint) {
    const BitImage print = printed("Fish");
    GreyImage scan = scanned(print, 40, 255);
    constexpr int margin = 20, belowPrint = 10, thick = 3;
    const auto lastInk =
        std::ranges::find_if(print.rows.rbegin(), print.rows.rend(), [](uint8_t byte) { return byte != 0; });
    // The distance from the end of the reversed range is the index of the last inked byte plus
    // one, and dividing it by the bytes of a row gives its row. The ruling begins 10 pixels below,
    // in a grey of 205 that is much closer to the paper than to the ink.
    const int top = int(print.rows.rend() - lastInk) / print.bytesPerRow + belowPrint;
    for (int y = top; y < top + thick; ++y)
        std::fill_n(&scan.pixels[size_t(y * scan.width + margin)], scan.width - 2 * margin, uint8_t(205));
    const BitImage page = toBlackAndWhite(scan, 300);
    for (int x = margin; x < scan.width - margin; ++x) ASSERT_TRUE(isInk(page, x, top + 1)) << x;
}

TEST(Thresholding, KeepsBlurredStrokesApart) {
    constexpr int size = 300, stroke = 5, gap = 5, strokes = 2, length = 20, blur = 3;
    const auto isStroke = [](int x, int y) {
        const int across = x - size / 2;
        return across >= 0 && across < strokes * (stroke + gap) && across % (stroke + gap) < stroke && y / length == 5;
    };
    GreyImage scan{size, size, {}};
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            int ink = 0;
            for (int i = -blur; i <= blur; ++i) ink += isStroke(x + i, y);
            // Each pixel is the mean of seven neighbours. The middle of a stroke has 5 of them
            // inked and gets 230 - 135 = 95, while the middle of the gap still catches 2 and gets
            // 230 - 54 = 176. That gap has to stay white although it is far darker than the paper.
            scan.pixels.push_back(uint8_t(230 - 190 * ink / (2 * blur + 1)));
        }
    const int y = 5 * length + length / 2, left = size / 2, smear = left + 35;
    for (int x = smear - 1; x <= smear + 1; ++x) scan.pixels[size_t(y) * size + size_t(x)] = 200;
    const BitImage page = scanOf(withGrain(scan), 300, 300);
    EXPECT_TRUE(isInk(page, left + stroke / 2, y));
    EXPECT_FALSE(isInk(page, left + stroke + gap / 2, y));
    EXPECT_TRUE(isInk(page, left + stroke + gap + stroke / 2, y));
    EXPECT_FALSE(isInk(page, smear, y)) << "paler than thin strokes beside such fat ones";
}

TEST(Thresholding, KeepsPalePointsOfThinPrintButNoEdgesOfAMarker) {
    constexpr int size = 300, top = 140, height = 20, stroke = 3, pitch = 12, point = 150;
    GreyImage scan{size, size, std::vector<uint8_t>(size_t(size) * size, 230)};
    const auto paint = [&](int left, int from, uint8_t grey) {
        for (int y = from; y < top + height; ++y)
            for (int x = left; x < left + stroke; ++x) scan.pixels[size_t(y) * size + size_t(x)] = grey;
    };
    // Strokes start at 6 and follow every 12 pixels, so one begins at 150. The pale point is a
    // square of 3 pixels midway to the next, from 155 to 157, level with the feet of the strokes.
    for (int left = point % pitch; left + pitch < size; left += pitch) paint(left, top, 40);
    paint(point + pitch / 2 - stroke / 2, top + height - stroke, 180);
    constexpr int marker = 200;
    for (int y = marker; y < marker + 75; ++y) std::fill_n(&scan.pixels[size_t(y) * size + 60], 100, uint8_t(140));
    const BitImage page = scanOf(withGrain(scan), 300, 300);
    const int base = top + height - 2, scale = page.enlargement;
    EXPECT_TRUE(isInk(page, (point + pitch / 2) * scale, base * scale));
    EXPECT_FALSE(isInk(page, (point + pitch / 2) * scale, (top + 2) * scale)) << "blank above the point";
    for (int x = 62; x < 158; ++x) EXPECT_FALSE(isInk(page, x * scale, (marker + 1) * scale)) << "edge of a marker";
    EXPECT_FALSE(isInk(scanOf(scan, 300, 300), point + pitch / 2, base)) << "paler than the strokes of a drawing";
}

TEST(Thresholding, LeavesOutTheBackOfAThinSheet) {
    constexpr uint8_t ink = 30, paper = 240;
    const BitImage front =
        printed("What stands on the front of the sheet is dark,\nand there are several lines of it,\n"
                "so that the back must show between them.");
    const BitImage back =
        printed("Blot\nOther letters, seen from behind\nshine through the paper of the sheet\nand more.");
    // Counts the black pixels after a slight turn. A count is enough, since the turned page no
    // longer matches the print pixel by pixel.
    const auto inkOnceTurned = [](const GreyImage& drawn) {
        const BitImage turned = GreyScan(drawn, 300).turned({.tilt = 0.003}).inBlackAndWhite();
        return std::accumulate(turned.rows.begin(), turned.rows.end(), 0,
                               [](int sum, uint8_t byte) { return sum + std::popcount(byte); });
    };
    for (const uint8_t pale : {uint8_t(160), uint8_t(140)}) {
        GreyImage scan = scanned(front, ink, paper);
        // The back is read from right to left, as it is seen through the sheet, and moved up by 25
        // rows against the front. The darker grey wins, so the front keeps its ink where both
        // meet.
        for (int y = 25; y < std::min(front.height, back.height); ++y)
            for (int x = 0; x < back.width; ++x)
                if (uint8_t& pixel = scan.pixels[size_t((y - 25) * scan.width + x)]; isInk(back, back.width - 1 - x, y))
                    pixel = std::min(pixel, pale);
        EXPECT_EQ(toBlackAndWhite(withGrain(scan), 300).rows, front.rows) << int(pale);
        EXPECT_NE(toBlackAndWhite(scan, 300).rows, front.rows) << "what a program draws has no back, but grey print";
        EXPECT_EQ(toBlackAndWhite(scanned(back, pale, paper), 300).rows, back.rows) << "pale print alone is print";
        // The scan without grain must keep its grey print even when turned: its ink has to exceed
        // that of the front alone by more than a quarter.
        EXPECT_GT(inkOnceTurned(scan), 5 * inkOnceTurned(scanned(front, ink, paper)) / 4) << "turning it brings none";
    }
}

TEST(Thresholding, LeavesOutThePatternOfPaper) {
    constexpr uint8_t ink = 20, paper = 240, pattern = 160;
    constexpr int line = 2;
    const auto isSquare = [](int x, int y) { return x % 59 < line || y % 59 < line; };
    // The sine moves the lines down by 0 to 20 pixels along the page, and they repeat every 20
    // rows, each 2 pixels thick.
    const auto isWave = [](int x, int y) { return (y + int(10 + 10 * std::sin(x / 40.0))) % 20 < line; };
    const BitImage print = printed("Squared paper bears print now and then,\nand so do cheques with waves all over.");
    // The plus signs turn both lambdas into plain function pointers; without them the list would
    // hold two different types and not compile.
    for (bool (*isPattern)(int, int) : {+isSquare, +isWave}) {
        GreyImage scan = scanned(print, ink, paper);
        for (int y = 0; y < scan.height; ++y)
            for (int x = 0; x < scan.width; ++x)
                if (uint8_t& pixel = scan.pixels[size_t(y * scan.width + x)]; isPattern(x, y))
                    pixel = std::min(pixel, pattern);
        const BitImage page = scanOf(withGrain(scan), 300, 300);
        int wrong = 0, all = 0;
        for (int y = 0; y < print.height; ++y)
            for (int x = 0; x < print.width; ++x)
                wrong += isInk(page, x, y) != isInk(print, x, y), all += isInk(print, x, y);
        // Stray and lost pixels together must stay below a tenth of the print's ink.
        EXPECT_LT(10 * wrong, all);
        EXPECT_NE(scanOf(scan, 300, 300).rows, page.rows) << "what a program draws has no pattern, but grey print";
    }
}

// They are neither a pattern of the paper nor the back of the sheet.
TEST(Thresholding, KeepsColouredGroundsAmongDarkPrint) {
    constexpr int paper = 250, banner = 150;
    constexpr struct {
        const char* text;
        int height;
    } banners[] = {{"FILM FIXES\nFILM FIXES\nFILM FIXES\nThe print below a banner is dark, and so on\nThe print below "
                    "a banner is dark, and so on",
                    300},
                   {"Harbour office\nThe office is open\nThe print below a banner is dark,\nand so on.", 264}};
    for (const auto& [text, height] : banners) {
        const BitImage print = printed(text);
        GreyImage scan = scanned(print, 20, paper);
        // Only the first rows are repainted: letters there become as light as the paper, on a
        // ground of 150. The print below stays dark, which makes it the darkest thing on the page.
        for (int i = 0; i < height * scan.width; ++i)
            scan.pixels[size_t(i)] = isInk(print, i % scan.width, i / scan.width) ? paper : banner;
        const BitImage page = scanOf(withGrain(scan), 300, 300);
        int wrong = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < scan.width; ++x)
                wrong += isInk(page, x * page.enlargement, y * page.enlargement) == isInk(print, x, y);
        EXPECT_LT(wrong, 10) << text;
    }
}

// A blur ties the letters below them, as a pattern does.
TEST(Thresholding, KeepsColouredHeadings) {
    constexpr int coloured = 150, blur = 4;
    const BitImage print = printed("Opening hours\nfrom nine to five, and closed on Sunday\n"
                                   "and public holidays, but open on Monday");
    GreyImage scan = scanned(print, 20, 250);
    // The span looks into the pixels of the scan, so the next line changes the scan itself: ink of
    // 20 rises to 150 and paper stays. This must come before the blur, which then mixes the
    // coloured letters with their paper. Later only the length of the span is used.
    const std::span heading = std::span(scan.pixels).first(size_t(210 * scan.width));
    for (uint8_t& pixel : heading) pixel = std::max<uint8_t>(pixel, coloured);
    smooth(scan, blur);
    const BitImage page = scanOf(withGrain(scan), 300, 300);
    int lost = 0, all = 0;
    for (int i = 0; i < std::ssize(heading); ++i) {
        const int x = i % scan.width, y = i / scan.width;
        all += isInk(print, x, y);
        lost += isInk(print, x, y) && !isInk(page, x * page.enlargement, y * page.enlargement);
    }
    EXPECT_LT(2 * lost, all);
}

// Their strokes are wider than the spots of a coarser scan, which pass for ground then.
TEST(Thresholding, KeepsThickGreyLettersOfASheetWithoutResolution) {
    constexpr int dpi = 600, border = 200;
    const BitImage title = printPage("Introduction", {.font = "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf",
                                                      .points = 24,
                                                      .dpi = dpi,
                                                      .widthInches = 4})
                               .image;
    GreyImage sheet{583 * dpi / 100, 827 * dpi / 100, {}};
    sheet.pixels.assign(size_t(sheet.width) * size_t(sheet.height), 255);
    for (int y = 0; y < title.height; ++y)
        for (int x = 0; x < title.width; ++x)
            if (isInk(title, x, y)) sheet.pixels[size_t((y + border) * sheet.width + x + border)] = 130;
    // No resolution is given, so it can only be judged from the image, here 3498 by 4962 pixels.
    // The result is read at the coordinates of the sheet and must have kept its size. Only lost
    // ink is counted.
    const BitImage page = scanOf(sheet, 0, 0);
    int lost = 0;
    for (int y = 0; y < title.height; ++y)
        for (int x = 0; x < title.width; ++x) lost += isInk(title, x, y) && !isInk(page, x + border, y + border);
    EXPECT_EQ(lost, 0);
}

TEST(Thresholding, TakesNoGrainOfThePaperForInk) {
    constexpr struct {
        uint8_t ink, paper;
        double grain;
    } scans[] = {{20, 140, 11}, {216, 250, 3}}; // poor paper, and a copy that has faded all over
    const BitImage print = printed("Paper of poor quality is grey and rough.");
    // The first scan has strong grain but 120 greys between ink and paper; the second has weak
    // grain and only 34. One fixed distance from the paper would hardly suit both.
    for (const auto& [ink, paper, deviation] : scans) {
        GreyImage scan = scanned(print, ink, paper);
        std::mt19937 random(9);
        std::normal_distribution<double> grain(0, deviation);
        for (uint8_t& pixel : scan.pixels) pixel = uint8_t(std::clamp(pixel + grain(random), 0.0, 255.0));
        const BitImage result = toBlackAndWhite(scan, 300);
        int wrong = 0;
        for (int y = 0; y < print.height; ++y)
            for (int x = 0; x < print.width; ++x) wrong += isInk(result, x, y) != isInk(print, x, y);
        EXPECT_LT(wrong, 50) << int(ink);
    }
}

// Most of its neighbours are not both paper.
TEST(Thresholding, ReadsANumberCutOutClosely) {
    const BitImage print = printed("2003", 5);
    // The limits start the wrong way round, so the first inked pixel sets all four. They include
    // the last pixel, hence the + 1 in the size. The image has no margin at all, and ink touches
    // each of its sides.
    int left = print.width, right = 0, top = print.height, bottom = 0;
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x)
            if (isInk(print, x, y)) {
                left = std::min(left, x), right = std::max(right, x);
                top = std::min(top, y), bottom = std::max(bottom, y);
            }
    GreyImage number{right - left + 1, bottom - top + 1, {}};
    for (int y = top; y <= bottom; ++y)
        for (int x = left; x <= right; ++x) number.pixels.push_back(isInk(print, x, y) ? 10 : 250);
    const BitImage page = toBlackAndWhite(number, 300);
    int wrong = 0;
    for (int y = 0; y < number.height; ++y)
        for (int x = 0; x < number.width; ++x) wrong += isInk(page, x, y) != isInk(print, left + x, top + y);
    EXPECT_EQ(wrong, 0);
}

// Larger dots passed for small letters.
TEST(Thresholding, LeavesTheDotsOfAPrinterSmall) {
    constexpr int pitch = 4, dot = 3;
    const BitImage needles = printPage("Invoice 2041\n\nFour parcels of rope\nTwo lamps\nOne bell with a crack\n",
                                       {.font = "/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf", .dpi = 72})
                                 .image;
    // At 72 needles to the inch and 4 pixels each, the scan has 288 pixels to the inch, close to
    // the 300 it is given as. Dots of 3 pixels leave one white between them, and the page must not
    // be enlarged for their sake.
    GreyImage scan{needles.width * pitch, needles.height * pitch, {}};
    for (int y = 0; y < scan.height; ++y)
        for (int x = 0; x < scan.width; ++x) {
            const bool isDot = x % pitch < dot && y % pitch < dot;
            scan.pixels.push_back(isDot && isInk(needles, x / pitch, y / pitch) ? 60 : 240);
        }
    EXPECT_EQ(scanOf(withGrain(scan), 300, 300).enlargement, 1);
}
