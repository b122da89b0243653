/*
 * Turns, inverts, tilts or redraws printed sample pages and checks what becomes of them. Most
 * tests hand an image to uprightImage, which gives back a corrected one, or nothing when the page
 * is fine or holds too little to tell. The others load a page into the engine, run
 * D_ProcessPageImage on it and read the result from the engine's current page. The skew is read
 * from the engine's state too, so it has to be read right after the call that set it.
 */
#include "bridge/UprightPage.h"

#include "engine/RunControl.h"
#include "imaging/components/ComponentRecords.h"
#include "pages/SampleText.h"
#include "pipeline/EnginePage.h"
#include "tools/Ink.h"
#include "tools/TurnedPage.h"

#include <cmath>

using hostara::BitImage;

namespace {

class UprightPage : public EnginePage {
protected:
    const BitImage print = printPage(sampleText, {.font = serifFont}).image;
};

// Four quarter turns leave a picture as it is, but both row arrays then come from the same routine
// instead of being compared as they were given.
bool isSame(const BitImage& a, const BitImage& b) {
    return a.width == b.width && a.height == b.height && turned(a, 4).rows == turned(b, 4).rows;
}

// The right and bottom edges are left out, so a ruling from y to y + 3 is three pixels thick.
// Nothing is clipped; callers must stay within the image.
void fill(BitImage& image, int left, int top, int right, int bottom) {
    for (int y = top; y < bottom; ++y)
        for (int x = left; x < right; ++x) setInk(image, x, y);
}

}

TEST_F(UprightPage, FourQuarterTurnsGiveThePageBack) {
    BitImage page = print;
    page.yDpi = 200;
    load(page);
    for (const int turn : {RunFlag::TurnClockwise, RunFlag::TurnCounterClockwise, RunFlag::TurnHalf}) {
        D_ProcessPageImage(turn);
        // Counted clockwise, so a counterclockwise turn is three quarters.
        const int quarters = turn == RunFlag::TurnHalf ? 2 : turn == RunFlag::TurnClockwise ? 1 : 3;
        const BitImage expected = turned(page, quarters);
        EXPECT_EQ(Eng_Page().xDpi, expected.xDpi);
        // Goes row by row and compares only the bytes of the expected row, so the engine's rows
        // may be spaced differently in memory.
        for (int y = 0; y < expected.height; ++y)
            ASSERT_TRUE(std::equal(Eng_PageImage().row(y), Eng_PageImage().row(y) + expected.bytesPerRow,
                                   expected.rows.begin() + ptrdiff_t(y) * expected.bytesPerRow))
                << quarters << " quarters, row " << y;
        // Completes the circle: after three quarters one more turn follows, after one quarter
        // three more. The page is loaded only once, so the next comparison fails if this does not
        // restore it.
        for (int back = quarters; back < 4; ++back) D_ProcessPageImage(RunFlag::TurnClockwise);
    }
}

TEST_F(UprightPage, IsMadeOfTurnedNegativeAndTiltedPages) {
    for (const int quarters : {1, 3}) {
        const std::optional<BitImage> upright = uprightImage(turned(print, quarters));
        ASSERT_TRUE(upright) << quarters;
        // Either way one more clockwise quarter is expected: 1 + 1 = 2 leaves the page upside
        // down, 3 + 1 = 4 gives the print itself. The lines come out level, but the page may stand
        // on its head.
        EXPECT_TRUE(isSame(*upright, turned(print, quarters == 1 ? 2 : 0)));
        const std::optional<BitImage> light = uprightImage(negative(turned(print, quarters)));
        EXPECT_TRUE(light && isSame(*light, *upright)) << quarters;
    }
    for (const double points : {12, 72, 120})
        EXPECT_TRUE(uprightImage(turned(printPage("Back at noon", {.font = serifFont, .points = points}).image, 1)));
    EXPECT_TRUE(uprightImage(turned(printPage("Room 4", {.font = serifFont, .points = 48}).image, 1)));
    const BitImage coarse = printPage("Back at noon", {.font = serifFont, .points = 24, .dpi = 100}).image;
    EXPECT_TRUE(uprightImage(turned(coarse, 1)));
    BitImage withPictures = print;
    withPictures.height += 3000;
    // The added rows are zero and thus blank, and take ten rows of squares.
    withPictures.rows.resize(size_t(withPictures.height * withPictures.bytesPerRow));
    for (int top = print.height; top < withPictures.height; top += 300)
        for (int left = 100; left < print.width - 200; left += 300)
            fill(withPictures, left, top, left + 140, top + 140);
    EXPECT_TRUE(uprightImage(turned(withPictures, 1)));
    std::string ages; // their columns are longer than their lines
    for (int age = 20; age < 60; ++age) ages += std::to_string(age) + '\n';
    for (const double leading : {1.0, 1.3})
        EXPECT_TRUE(uprightImage(turned(printPage(ages, {.font = serifFont, .leading = leading}).image, 1))) << leading;
    for (const double degrees : {-6.0, -1.0, 0.4, 2.0, 6.0}) {
        ASSERT_TRUE(uprightImage(tilted(print, degrees))) << degrees;
        // A full circle is 32768 units, and the correction runs against the tilt: 2 degrees give
        // about -182. The tolerance of 8 units is less than a tenth of a degree.
        EXPECT_NEAR(Eng_GetState(State::SkewApplied), -degrees * 32768 / 360, 8) << degrees;
    }
}

// Its rulings cross the lines like the streaks of a scanner.
TEST_F(UprightPage, KeepsTheRulingsOfATableThatLayOnItsSide) {
    BitImage table = print;
    for (int y = 170; y < table.height - 150; y += 200) fill(table, 100, y, table.width - 100, y + 3);
    const std::optional<BitImage> upright = uprightImage(turned(table, 3));
    EXPECT_TRUE(upright && isSame(*upright, table));
}

// Only square pixels can be turned without making letters lean.
TEST_F(UprightPage, HasSquarePixelsWhenAFaxWasTilted) {
    constexpr double degrees = 4;
    BitImage fax = tilted(print, degrees);
    const size_t rowBytes = size_t(fax.bytesPerRow);
    // Height and resolution are halved together, so the page keeps its size in inches. Row y then
    // takes row 2y, which no earlier step has overwritten.
    fax.height /= 2;
    fax.yDpi /= 2;
    for (size_t y = 0; y < size_t(fax.height); ++y)
        std::copy_n(&fax.rows[2 * y * rowBytes], rowBytes, &fax.rows[y * rowBytes]);
    fax.rows.resize(size_t(fax.height) * rowBytes);
    const std::optional<BitImage> upright = uprightImage(fax);
    ASSERT_TRUE(upright);
    EXPECT_EQ(upright->xDpi, upright->yDpi);
    // The true angle is expected, about -364 units. Counted in the fax's own flat pixels, the
    // slope would seem only half as steep.
    EXPECT_NEAR(Eng_GetState(State::SkewApplied), -degrees * 32768 / 360, 12);
}

TEST_F(UprightPage, IsWhatOrdinaryPagesAre) {
    EXPECT_FALSE(uprightImage(print));
    EXPECT_FALSE(uprightImage(tilted(print, 0.1)));
    // Eighteen short lines make an upright column taller than wide, which must not pass for a page
    // on its side.
    const std::string number = "1,308.55\n", numbers = number + number + number + number + number + number;
    EXPECT_FALSE(uprightImage(printPage(numbers + numbers + numbers, {.font = serifFont, .widthInches = 1}).image));
    EXPECT_FALSE(uprightImage(turned(printPage("Back", {.font = serifFont}).image, 1))); // too little to tell

    BitImage onBlack = print; // a small page on the black ground of a scanner
    fill(onBlack, 0, 0, onBlack.width, onBlack.height * 2 / 3);
    EXPECT_FALSE(uprightImage(onBlack));
}

TEST_F(UprightPage, PrintOfSeparateDotsIsJoined) {
    // Counts the connected pieces of whatever page the engine holds at the time of the call, hence
    // before and after measuring.
    const auto countPieces = [] { return Ccr_CreateFromBitmap(Eng_PageImage(), {}).components.size(); };
    load(print);
    const size_t letters = countPieces();
    EXPECT_EQ(D_ProcessPageImage(RunFlag::Measure), Result::Ok);
    EXPECT_FALSE(Eng_Page().isDottedPrint);

    BitImage dots = print;
    // Leaves dots of 2 by 2 pixels with a white row and column between them, so that they do not
    // touch even at their corners.
    for (int y = 0; y < dots.height; ++y)
        for (int x = 0; x < dots.width; ++x)
            if (x % 3 == 2 || y % 3 == 2) clearInk(dots, x, y);
    load(dots);
    EXPECT_GT(countPieces(), 5 * letters);
    EXPECT_EQ(D_ProcessPageImage(RunFlag::Measure), Result::Ok);
    EXPECT_TRUE(Eng_Page().isDottedPrint);
    // With 1000 pieces in the solid print, the dotted one must have over 5000 before measuring and
    // fewer than 1500 after.
    EXPECT_LT(countPieces(), letters * 3 / 2);
}
