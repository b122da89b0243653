#include "host/Thresholding.h"

#include "tools/PrintedPage.h"
#include "tools/TurnedPage.h"

#include <gtest/gtest.h>

using namespace hostara;

namespace {

bool isInk(const BitImage& image, int x, int y) {
    return image.rows[size_t(y) * size_t(image.bytesPerRow) + size_t(x / 8)] >> (7 - x % 8) & 1;
}

// The print on paper of one grey, and that on a ground of another, so many pixels wide on all sides
GreyImage scanned(const BitImage& print, uint8_t ink, uint8_t paper, uint8_t ground = 0, int border = 0) {
    GreyImage scan{print.width + 2 * border, print.height + 2 * border, {}};
    for (int y = -border; y < print.height + border; ++y)
        for (int x = -border; x < print.width + border; ++x) {
            const bool isPaper = x >= 0 && y >= 0 && x < print.width && y < print.height;
            scan.pixels.push_back(!isPaper ? ground : isInk(print, x, y) ? ink : paper);
        }
    return scan;
}

}

TEST(Thresholding, KeepsDarkGroundsDark) {
    const BitImage print = printPage("Light letters on a dark ground stay light,\nand the ground becomes black.",
                                     {.font = "/usr/share/fonts/truetype/dejavu/DejaVuSerif.ttf", .widthInches = 4})
                               .image;
    EXPECT_EQ(toBlackAndWhite(scanned(print, 40, 220), 300).rows, turned(print, 4).rows);
    EXPECT_EQ(toBlackAndWhite(scanned(print, 240, 70), 300).rows, negative(print).rows);

    constexpr int border = 320;
    const BitImage slip = toBlackAndWhite(scanned(print, 40, 220, 20, border), 300);
    int wrong = 0;
    for (int y = 60; y < print.height - 60; ++y)
        for (int x = 60; x < print.width - 60; ++x) wrong += isInk(slip, x + border, y + border) != isInk(print, x, y);
    EXPECT_EQ(wrong, 0) << "dark letters on a small paper";
}
