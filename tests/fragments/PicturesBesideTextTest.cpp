// Zones that hold pictures besides text, as a host may draw them.

#include "bridge/Quorvex.h"
#include "host/HostSettings.h"
#include "imaging/rects/Box.h"
#include "pages/EnglishPage.h"
#include "pages/SampleText.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"
#include "tools/TextDistance.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

using hostara::BitImage;

namespace {

using Shade = double (*)(double x, double y); // of 0 to 1 for places of 0 to 1

// Stays between 0.1 and 0.8, so no part of the picture is blank or solid.
double landscape(double x, double y) { return 0.45 + 0.35 * std::sin(7 * x + 3 * y * y) * std::cos(5 * y); }

// Dots at equal distances, larger where it is darker.
void printHalftone(BitImage& image, const Box& box, double distance, Shade shade) {
    // The two waves run along the diagonals. With this factor their common peaks form a grid
    // turned by 45 degrees, with neighbours exactly the given distance apart.
    const double turn = std::numbers::sqrt2 * std::numbers::pi / distance;
    for (int y = box.top; y <= box.bottom; ++y)
        for (int x = box.left; x <= box.right; ++x) {
            // Two cosines add up to -2 to 2, which this brings to 0 to 1. Ink goes where the shade
            // exceeds it, so a shade of 0.1 leaves small dots around the lowest points and a
            // darker one lets them grow.
            const double dot = (std::cos(turn * (x + y)) + std::cos(turn * (x - y))) / 4 + 0.5;
            const double across = double(x - box.left) / (box.right - box.left);
            if (shade(across, double(y - box.top) / (box.bottom - box.top)) > dot) setInk(image, x, y);
        }
}

// Single pixels, scattered so that they make the right grey on the whole.
void printScatteredDots(BitImage& image, const Box& box, Shade shade) {
    // Two places more than the box is wide, one at either side, so that i - 1 and i + 1 need no
    // check at the edges.
    std::vector<double> errors(size_t(box.right - box.left + 3)), next(errors.size());
    for (int y = box.top; y <= box.bottom; ++y) {
        for (int x = box.left; x <= box.right; ++x) {
            const size_t i = size_t(x - box.left) + 1;
            const double across = double(x - box.left) / (box.right - box.left);
            const double grey = errors[i] + shade(across, double(y - box.top) / (box.bottom - box.top));
            if (grey > 0.5) setInk(image, x, y);
            // What the pixel got wrong goes to its neighbours, 7/16 to the right and 9/16 to the
            // row below. A grey of 0.6 prints ink and passes on -0.4, of which -0.175 goes right.
            const double error = grey - (grey > 0.5);
            errors[i + 1] += error * 7 / 16;
            next[i - 1] += error * 3 / 16;
            next[i] += error * 5 / 16;
            next[i + 1] += error / 16;
        }
        // The errors gathered for the row below become the current ones, and the old ones are
        // cleared for reuse.
        errors.swap(next);
        std::ranges::fill(next, 0);
    }
}

// Adds blank paper at the right and below. The longer rows need a new layout, so the old ones are
// copied one by one.
BitImage withRoom(const BitImage& image, int right, int below) {
    BitImage larger = image;
    larger.width += right;
    larger.height += below;
    larger.bytesPerRow = (larger.width + 7) / 8;
    larger.rows.assign(size_t(larger.bytesPerRow) * size_t(larger.height), 0);
    for (int y = 0; y < image.height; ++y)
        std::copy_n(image.rows.begin() + ptrdiff_t(y) * image.bytesPerRow, image.bytesPerRow,
                    larger.rows.begin() + ptrdiff_t(y) * larger.bytesPerRow);
    return larger;
}

std::u16string readText(const BitImage& image) {
    hostara::LetterContainer letters;
    QuorvexRec(englishPage(image).get(), nullptr, nullptr, nullptr, &letters, 0, 0);
    std::u16string text = letters.text();
    // Drops spaces and line ends, so only the letters themselves are compared.
    std::erase_if(text, [](char16_t c) { return c <= u' '; });
    return text;
}

}

TEST(PicturesBesideText, AreNotReadAsText) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const BitImage print =
        printPage(sampleText, {.font = "/usr/share/fonts/truetype/crosextra/Caladea-Regular.ttf"}).image;
    // The measure is what the engine reads from the plain print, not the sample text. Misreadings
    // it makes without a picture thus don't count.
    const std::u16string expected = readText(print);
    // Begins 100 pixels inside the print and ends 1100 beyond it, within the 1200 added below.
    const Box beside{.left = print.width - 100, .top = 200, .right = print.width + 1100, .bottom = 1100};
    const Box below{.left = 200, .top = print.height - 100, .right = 1400, .bottom = print.height + 800};
    // Lies over the text itself, and its case allows 15 faults instead of 5.
    const Box behind{.left = 200, .top = 300, .right = print.width - 300, .bottom = print.height - 250};
    const struct {
        const char* name;
        std::function<void(BitImage&)> paint;
        int mostFaults;
    } pictures[] = {{"scattered dots beside", [&](BitImage& page) { printScatteredDots(page, beside, landscape); }, 5},
                    {"fine halftone beside", [&](BitImage& page) { printHalftone(page, beside, 4, landscape); }, 5},
                    {"newspaper photo below", [&](BitImage& page) { printHalftone(page, below, 6, landscape); }, 5},
                    {"coarse dots behind",
                     [&](BitImage& page) { printHalftone(page, behind, 9, [](double, double) { return 0.1; }); }, 15}};
    for (const auto& [name, paint, mostFaults] : pictures) {
        BitImage page = withRoom(print, 1200, 900);
        paint(page);
        EXPECT_LE(textDistance(expected, readText(page)), mostFaults) << name;
    }
    QuorvexQuit();
}
