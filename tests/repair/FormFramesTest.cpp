/*
 * Draws frames, rulings and boxes around printed text and checks the repairs that separate the two
 * or redraw the lines. The bare print is kept as the measure: several results must equal it, or a
 * cleanly drawn frame, down to the last byte. Most tests also hold a near likeness that must be
 * left alone, such as a table cell beside a check box or a leader beside a dotted ruling. The
 * letters are found anew for each changed page, since the lines drawn on it change what is there
 * to find.
 */
#include "imaging/bitmap/BitmapOperations.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <utility>

using namespace hostara;

namespace {

const TypeSetting type{.font = "/usr/share/fonts/truetype/paratype/PTS55F.ttf"};
constexpr int thickness = 3;

struct Frame {
    int left, top, right, bottom;
};

// Inks the pixels whose distance from the inner edge of the rounding lies between radius -
// thickness and radius. At radius 25 the top side gives 25, 24 and 23 in its first three rows and
// 22 in the fourth, which stays white. In a corner the distance runs from the centre of the arc:
// the outermost pixel is at 35.4 and stays white. At radius 0 the values are 0 or less and the
// corners are filled. All four bounds belong to the frame.
void paint(BitImage& image, const Frame& frame, int radius) {
    for (int y = frame.top; y <= frame.bottom; ++y)
        for (int x = frame.left; x <= frame.right; ++x) {
            const int across = radius - std::min(x - frame.left, frame.right - x),
                      down = radius - std::min(y - frame.top, frame.bottom - y);
            const double out = across > 0 && down > 0 ? std::hypot(across, down) : std::max(across, down);
            if (out <= radius && out > radius - thickness) setInk(image, x, y);
        }
}

}

TEST(FormFrames, RoundCornersBecomeSquare) {
    BitImage page = printPage("Gas\n932 kWh\n£121.07\n\n\n", type).image;
    const Frame frame{.left = 100, .top = 100, .right = 900, .bottom = 360};
    BitImage square = page;
    paint(square, frame, 0);
    // A frame that is square already gives no value; it then serves as the pattern for the mended
    // ones.
    EXPECT_FALSE(withSquareCorners(square, findLetters(square)));
    for (const int radius : {25, 35, 70}) {
        BitImage rounded = page;
        paint(rounded, frame, radius);
        const std::optional<BitImage> mended = withSquareCorners(rounded, findLetters(rounded));
        ASSERT_TRUE(mended) << radius;
        // Equal bytes mean that the corners were redrawn in full, no trace of the arc stayed and
        // the text was not touched.
        EXPECT_EQ(mended->rows, square.rows) << radius;
    }
}

// Lines to write on stay: they run at the feet of the words.
TEST(FormFrames, RulingsAroundAHeadingRiseAboveIt) {
    const PrintedPage printed = printPage("Officials\n\n", {.font = type.font, .points = 7});
    const PixelRect first = printed.letters.front().ink, last = printed.letters.back().ink;
    for (const bool isAtFeet : {false, true}) {
        BitImage page = printed.image;
        // The same ruling is drawn either at the feet of the letters or at half their height; only
        // the latter counts as one that the heading interrupts.
        const int row = isAtFeet ? first.bottom - thickness : (first.top + first.bottom) / 2;
        for (int y = row; y < row + thickness; ++y)
            for (int x = 10; x < page.width - 10; ++x)
                if (x < first.left - 20 || x > last.right + 20) setInk(page, x, y);
        const std::optional<BitImage> mended = withRulingsAboveHeadings(page, findLetters(page));
        ASSERT_EQ(mended.has_value(), !isAtFeet);
        if (isAtFeet) continue;
        EXPECT_FALSE(isInk(*mended, first.left - 30, row));
        const auto isRuled = [&](int y) {
            for (int x = 10; x < page.width - 10; ++x)
                if (!isInk(*mended, x, y)) return false;
            return true;
        };
        // Goes up from the heading until a row is black from end to end, also over the heading
        // where the ruling had its gap. Without such a row y comes down to 0.
        int y = first.top - 1;
        while (y > 0 && !isRuled(y)) --y;
        EXPECT_GT(y, 0);
    }
}

TEST(FormFrames, CheckBoxesLeaveTheirRulings) {
    BitImage form = printPage("Yes\nNo\n\n", type).image;
    constexpr Frame frame{.left = 60, .top = 60, .right = 900, .bottom = 360};
    paint(form, frame, 0);
    // This box reaches from the top of the frame to its bottom, so it is a column of a table and
    // must stay.
    BitImage withCell = form;
    paint(withCell, {500, frame.top, 540, frame.bottom}, 0);
    EXPECT_FALSE(withFreeCheckBoxes(withCell, findLetters(withCell)));
    // Boxes of 41 pixels a side that share their upper or lower edge with the frame.
    for (const Frame& box : {Frame{500, frame.top, 540, frame.top + 40}, {500, frame.bottom - 40, 540, frame.bottom}}) {
        BitImage ticked = form;
        paint(ticked, box, 0);
        const std::optional<BitImage> freed = withFreeCheckBoxes(ticked, findLetters(ticked));
        ASSERT_TRUE(freed) << box.top;
        const auto isBlank = [&](int y) {
            for (int x = box.left; x <= box.right; ++x)
                if (isInk(*freed, x, y)) return false;
            return true;
        };
        // The row tested lies just inside the frame: 64 at the top, whose ruling fills rows 60 to
        // 62, and 356 at the bottom, whose ruling fills 358 to 360. The sides of a box still
        // joined to the frame would cross it.
        EXPECT_TRUE(isBlank(box.top == frame.top ? box.top + thickness + 1 : box.bottom - thickness - 1)) << box.top;
    }
}

TEST(FormFrames, LettersLeaveTheirBoxes) {
    const PrintedPage printed = printPage("28121991\nmmm HTML III\n\n", {.font = type.font, .letterSpace = 9});
    BitImage page = printed.image;
    std::vector<MovedLetter> moved;
    EXPECT_FALSE(withoutLetterBoxes(page, findLetters(page), moved));
    const PixelRect first = printed.letters[0].ink, last = printed.letters[7].ink;
    // The mean distance between the eight digits, from the first left edge to the last over seven
    // steps.
    const int step = (last.left - first.left) / 7;
    const auto countInk = [](const BitImage& image) { return Bm_CountPixels(inkOf(image, wholeOf(image))); };
    BitImage form;
    // At 5 the boxes stand apart; at 0 neighbours share a column and their sides merge into one
    // wall. That case comes last because the fax below is made from the form it leaves behind.
    for (const int apart : {5, 0}) {
        form = page;
        for (int i = 0; i < 8; ++i)
            paint(form,
                  {first.left - step / 4 + i * step, first.top - 15, first.left - step / 4 + (i + 1) * step - apart,
                   first.bottom + 15},
                  0);
        moved.clear();
        const std::optional<BitImage> freed = withoutLetterBoxes(form, findLetters(form), moved);
        ASSERT_TRUE(freed) << apart;
        // The same amount of ink as before the boxes were drawn: they are gone, and no digit was
        // cut or moved onto another.
        EXPECT_EQ(countInk(*freed), countInk(page)) << apart;
        ASSERT_EQ(moved.size(), 8u) << apart;
        EXPECT_GT(moved.back().columns, 0) << apart;
    }

    BitImage fax = form; // has half as many rows
    fax.yDpi /= 2;
    fax.height /= 2;
    const size_t row = size_t(form.bytesPerRow);
    // Each row joins two of the form, so that no thin line falls out. Level sides of 3 rows shrink
    // to 2, while upright ones keep 3 columns.
    for (size_t y = 0; y < size_t(fax.height); ++y)
        for (size_t i = 0; i < row; ++i)
            fax.rows[y * row + i] = form.rows[2 * y * row + i] | form.rows[(2 * y + 1) * row + i];
    EXPECT_TRUE(withoutLetterBoxes(fax, findLetters(fax), moved));
}

TEST(FormFrames, WordsLeaveTheBoxesOfLinks) {
    const PrintedPage printed = printPage("Glass (2019) and Figure 7\nand Table 12 below\n\n", type);
    const auto boxed = [&](size_t first, size_t last, int margin) {
        BitImage page = printed.image;
        const PixelRect& from = printed.letters[first].ink;
        const PixelRect& to = printed.letters[last].ink;
        paint(page, {from.left - margin, from.top - 5, to.right + margin, to.bottom + 5}, 0);
        return page;
    };
    // The numbers count printed letters without the blanks: Glass takes 0 to 4, so the opening
    // bracket is 5.
    for (const auto& [first, last] : {std::pair<size_t, size_t>(0, 4), {20, 20}, {24, 30}}) { // Glass, 7, Table 12
        BitImage page = boxed(first, last, 5);
        const std::optional<BitImage> freed = withoutLinkBoxes(page, findLetters(page));
        ASSERT_TRUE(freed) << first;
        EXPECT_EQ(freed->rows, printed.image.rows) << first;
    }
    // With 30 columns of white beside the word instead of 5, the same box is a cell and has to
    // stay.
    BitImage cell = boxed(0, 4, 30);
    EXPECT_FALSE(withoutLinkBoxes(cell, findLetters(cell)));
}

// It is as straight as a dashed ruling, and the white between its lines as even.
TEST(FormFrames, AColumnOfOnesIsNoRuling) {
    std::string rows = "1 house\n1 kitchen chair\n1 lamp\n1 good bed\n1 old boat\n1 hammer\n";
    // Twelve lines now, each with its 1 at the same left edge.
    rows += rows;
    BitImage page =
        printPage(rows, {.font = "/usr/share/fonts/opentype/urw-base35/URWGothic-Demi.otf", .points = 8}).image;
    EXPECT_FALSE(withSolidRulings(page, findLetters(page)));
}

// Dots that begin beside a word are a leader, unless a ruling stands between them.
TEST(FormFrames, DotsBehindAnUprightRulingAreARuling) {
    for (const bool isRuled : {false, true}) {
        const PrintedPage printed = printPage("Luxembourg\nSpain\n\n\n\n\n", type);
        BitImage page = printed.image;
        // The last letter of the first word, from which the places of dots and ruling are
        // measured.
        const auto& last = printed.letters[9].ink;
        const int middle = last.top + 10, ruling = last.right + 10;
        const auto fill = [&](int left, int top, int width, int height) {
            for (int y = top; y < top + height; ++y)
                for (int x = left; x < left + width; ++x) setInk(page, x, y);
        };
        // Sixty dots of 3 by 3 with 3 white columns between them; they begin 20 columns behind the
        // word, with or without the ruling halfway.
        for (int i = 0; i < 60; ++i) fill(ruling + 10 + 6 * i, middle, 3, 3);
        if (isRuled) fill(ruling, middle - 100, 3, 300);
        EXPECT_EQ(withSolidRulings(page, findLetters(page)).has_value(), isRuled);
    }
}
