/*
 * Draws grey frames around chosen letters of a printed page and checks what removeLinkFrames
 * leaves. Close frames around numbers must vanish without a trace, and brackets that a frame has
 * painted over must regain their feet. Wide cells and the box around a lone x must stay as they
 * are. The page before framing, or before the call, is the measure.
 */
#include "host/LinkFrames.h"

#include "tools/Ink.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace hostara;

namespace {

constexpr uint8_t paper = 250, green = 150;
constexpr int thickness = 4;

GreyImage greyOf(const BitImage& print) {
    GreyImage grey{print.width, print.height, {}};
    for (int y = 0; y < print.height; ++y)
        for (int x = 0; x < print.width; ++x) grey.pixels.push_back(isInk(print, x, y) ? 0 : paper);
    return grey;
}

// Over all that stands there. The letters lie so many pixels within.
void frame(GreyImage& image, const PixelRect& letters, int white) {
    // The right and bottom of a box lie one past its last pixel. With letters from 50 on and 4
    // white pixels, the frame takes columns 42 to 45 and 46 to 49 stay free. Nothing is clipped,
    // so the page needs that much room on every side.
    const int left = letters.left - white - thickness, right = letters.right + white + thickness,
              top = letters.top - white - thickness, bottom = letters.bottom + white + thickness;
    for (int y = top; y < bottom; ++y)
        for (int x = left; x < right; ++x)
            if (std::min({x - left, right - 1 - x, y - top, bottom - 1 - y}) < thickness)
                image.pixels[size_t(y) * size_t(image.width) + size_t(x)] = green;
}

// Both ends are included. Blanks have no entry among the letters: in "as 12 or 8 say" the 1 and 2
// are letters 2 and 3, and the 8 is letter 6.
PixelRect around(const PrintedPage& page, size_t first, size_t last) {
    PixelRect box = page.letters[first].ink;
    for (size_t i = first; i <= last; ++i) {
        const PixelRect& ink = page.letters[i].ink;
        box = {std::min(box.left, ink.left), std::min(box.top, ink.top), std::max(box.right, ink.right),
               std::max(box.bottom, ink.bottom)};
    }
    return box;
}

}

TEST(LinkFrames, GoButLettersStay) {
    const PrintedPage print =
        printPage("as 12 or 8 say", {.font = "/usr/share/fonts/truetype/cmu/cmunrm.ttf", .letterSpace = 2});
    const GreyImage plain = greyOf(print.image);
    for (const int white : {0, 1, 4}) {
        GreyImage framed = plain;
        frame(framed, around(print, 2, 3), white);
        frame(framed, around(print, 6, 6), white);
        removeLinkFrames(framed);
        EXPECT_EQ(framed.pixels, plain.pixels) << white << " pixels around the numbers";
    }
}

TEST(LinkFrames, BracketsGetTheirFeetBack) {
    const PrintedPage print =
        printPage("as [5] or (7) say",
                  {.font = "/usr/share/fonts/truetype/liberation2/LiberationSerif-Regular.ttf", .points = 10});
    const GreyImage plain = greyOf(print.image);
    GreyImage framed = plain;
    // Only the digit is framed, so the frame runs over the brackets beside it and wipes out parts
    // of them.
    frame(framed, around(print, 3, 3), 4);
    frame(framed, around(print, 8, 8), 4);
    removeLinkFrames(framed);
    const auto inkOfRow = [&](const PixelRect& box, int y) {
        const auto row = framed.pixels.begin() + ptrdiff_t(y) * framed.width;
        return std::count_if(row + box.left, row + box.right, [](uint8_t pixel) { return pixel < green; });
    };
    // The first and last rows of a square bracket must be dark for more than half its width, which
    // the stem alone would not reach.
    for (const size_t bracket : {2, 4}) {
        const PixelRect& box = print.letters[bracket].ink;
        for (const int y : {box.top, box.bottom - 1}) EXPECT_GT(2 * inkOfRow(box, y), box.right - box.left);
    }
    // Round brackets have no such feet: no pixel in their boxes may end up darker than it was in
    // print.
    for (const size_t round : {7, 9}) {
        const PixelRect& box = print.letters[round].ink;
        for (int y = box.top; y < box.bottom; ++y)
            for (int x = box.left; x < box.right; ++x)
                EXPECT_GE(framed.pixels[size_t(y * plain.width + x)], plain.pixels[size_t(y * plain.width + x)]);
    }
}

TEST(LinkFrames, CellsAndCheckBoxesStay) {
    const PrintedPage print = printPage("12 x", {.font = "/usr/share/fonts/truetype/cmu/cmunrm.ttf", .letterSpace = 9});
    GreyImage form = greyOf(print.image);
    // The first frame keeps 20 pixels away, as a table cell does. The second is as close as that
    // of a link, but holds an x.
    frame(form, around(print, 0, 1), 20);
    frame(form, around(print, 2, 2), 2);
    const GreyImage before = form;
    removeLinkFrames(form);
    EXPECT_EQ(form.pixels, before.pixels);
}
