/*
 * Prints random letters at eight times the resolution of the seen page and makes two rasters from
 * that one drawing: a degraded one and a clean one of twice its size. Both kinds of print start in
 * smallPrint, which hands on the fine page and a grey image of it. The grey is then cut at a noisy
 * threshold, dithered or screened, while partedLetters works from the fine page, so damage never
 * reaches the clean raster. The choices are drawn from the caller's random numbers, so a changed
 * order of draws changes what a seed gives.
 */
#include "RestorablePrint.h"

#include "LetterPress.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <vector>

namespace maker {

namespace {

// Has to be even: partedLetters measures squares of fine / 2 = 4 pixels, and so its page is
// exactly twice as wide and high as the seen one.
constexpr int fine = 8; // letters are printed in so many times the resolution of what is seen
// Each place is equally likely to be drawn, so repeats are weights: e comes up more often than z.
constexpr std::u32string_view usualLetters =
    U"eeeeeetttttaaaaooooiiiinnnnsssshhhrrrrdddlllcccuuummmwwffggyyppbbvvkkjxqz"
    U"AABCDDEEFGHIIJKLMMNNOPPRRSSTTUVWXYZQ0011223344556677889900..,,:;-()/&@'";

ByteRaster blank(int width, int height) { return {width, height, std::vector<uint8_t>(size_t(width * height))}; }

// Lines of letters that make no words. Neighbours have different bits, to be told apart where they touch.
ByteRaster printedLines(const FontEntry& font, double emSize, RandomNumbers& random) {
    constexpr int lines = 4;
    LetterPress press(font);
    const double em = emSize * fine, leading = em * random.between(1.1, 1.4), gap = em * random.between(-0.01, 0.14);
    // Both sides are rounded down to multiples of fine, so that the squares of coverage fill the
    // page: a width of 1407 becomes 1400.
    ByteRaster page = blank(int(em * 14) / fine * fine, int(leading * lines + em) / fine * fine);
    for (int line = 0; line < lines; ++line) {
        const int baseline = int(em + leading * line) + random.below(fine);
        uint8_t bit = 1;
        // The bit goes from 1 to 2 and back, as 1 ^ 3 is 2 and 2 ^ 3 is 1. Where letters overlap,
        // the pixel holds both bits.
        for (double x = em / 2; x < page.width - em * 1.5; bit ^= 3) {
            const char32_t letter = usualLetters[size_t(random.below(int(usualLetters.size())))];
            const auto printed = press.print({&letter, 1}, {.emSize = em}, random);
            if (!printed) break;
            const ByteRaster& ink = printed->raster;
            for (int y = 0; y < ink.height; ++y) {
                const int row = baseline - printed->top + y;
                if (row < 0 || row >= page.height) continue;
                for (int column = 0; column < ink.width && int(x) + column < page.width; ++column)
                    if (ink.row(y)[column]) page.row(row)[int(x) + column] |= bit;
            }
            x += ink.width + gap + (random.below(6) == 0 ? em * 0.3 : 0);
        }
    }
    return page;
}

// The part of each square of `size` pixels that has ink of these bits.
struct Coverage {
    int width, height;
    std::vector<float> ink;
    float& at(int x, int y) { return ink[size_t(y * width + x)]; }
};

// With bits 3 a pixel counts once, whichever letters it belongs to. In squares of 8, each inked
// pixel adds 1/64, so 32 of them give 0.5.
Coverage coverage(const ByteRaster& page, int size, int bits) {
    Coverage result{page.width / size, page.height / size, {}};
    result.ink.resize(size_t(result.width * result.height));
    for (int y = 0; y < result.height * size; ++y)
        for (int x = 0; x < result.width * size; ++x)
            if (page.row(y)[x] & bits) result.at(x / size, y / size) += 1.0F / float(size * size);
    return result;
}

ByteRaster partedLetters(const ByteRaster& page) {
    constexpr float enough = 0.44F; // less than half, to keep thin strokes
    std::array<Coverage, 2> letters = {coverage(page, fine / 2, 1), coverage(page, fine / 2, 2)};
    ByteRaster clean = blank(letters[0].width, letters[0].height);
    for (int y = 1; y < clean.height - 1; ++y)
        for (int x = 1; x < clean.width - 1; ++x) {
            const auto isNear = [&](Coverage& letter) {
                for (int row = y - 1; row <= y + 1; ++row)
                    for (int column = x - 1; column <= x + 1; ++column)
                        if (letter.at(column, row) >= enough) return true;
                return false;
            };
            const bool isInk = std::max(letters[0].at(x, y), letters[1].at(x, y)) >= enough;
            // Ink goes where both letters are within one pixel. If one ends at column 9 and the
            // next begins at 10, both columns are cleared, while 8 and 11 stay. The border is
            // never visited, as its squares lack neighbours to look at.
            clean.row(y)[x] = isInk && !(isNear(letters[0]) && isNear(letters[1]));
        }
    return clean;
}

void blur(Coverage& image, float share) {
    // The sums need the old values: without the copy, pixels above and to the left would be
    // blurred already.
    const Coverage before = image;
    const auto ink = [&](int x, int y) { return before.ink[size_t(y * image.width + x)]; };
    for (int y = 1; y < image.height - 1; ++y)
        for (int x = 1; x < image.width - 1; ++x) {
            const float beside = ink(x - 1, y) + ink(x + 1, y) + ink(x, y - 1) + ink(x, y + 1);
            image.at(x, y) = ink(x, y) * (1 - share) + beside * share / 4;
        }
}

// What a pixel has too much or too little of grey goes to the pixels that come later.
ByteRaster withErrorsPassedOn(Coverage image) {
    ByteRaster dots = blank(image.width, image.height);
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x) {
            const bool isInk = image.at(x, y) > 0.5F;
            // Grey 0.7 becomes ink and leaves -0.3, of which the right neighbour gets 7/16, about
            // -0.13. The shares add up to one and go only to pixels not yet decided; those beyond
            // an edge are lost.
            const float error = image.at(x, y) - (isInk ? 1.0F : 0.0F);
            dots.row(y)[x] = isInk;
            const auto pass = [&](int column, int row, float part) {
                if (column >= 0 && column < image.width && row < image.height) image.at(column, row) += error * part;
            };
            pass(x + 1, y, 7.0F / 16);
            pass(x - 1, y + 1, 3.0F / 16);
            pass(x, y + 1, 5.0F / 16);
            pass(x + 1, y + 1, 1.0F / 16);
        }
    return dots;
}

ByteRaster screened(Coverage image, int size) {
    constexpr int order[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
    ByteRaster dots = blank(image.width, image.height);
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x) {
            // Size 2 makes the places 2, 10, 14 and 6, spread evenly over the same 16 steps. Grey
            // 0.5 thus inks 2 pixels of 4 here, and 8 of 16 with size 4.
            const int place = size == 4 ? order[y % 4][x % 4] : order[y % 2][x % 2] / 4 * 4 + 2;
            dots.row(y)[x] = image.at(x, y) > (float(place) + 0.5F) / 16;
        }
    return dots;
}

ByteRaster scanned(const Coverage& image, double threshold, double noise, RandomNumbers& random) {
    ByteRaster page = blank(image.width, image.height);
    for (size_t i = 0; i < image.ink.size(); ++i) page.pixels[i] = image.ink[i] + noise * random.normal() > threshold;
    return page;
}

struct Print {
    ByteRaster page;
    Coverage image; // as seen in grey
};

Print smallPrint(const FontEntry& font, RandomNumbers& random) {
    const double emSize = random.below(10) < 7 ? random.between(12, 24) : random.between(24, 48);
    const ByteRaster page = printedLines(font, emSize, random);
    Coverage image = coverage(page, fine, 3);
    if (random.below(2)) blur(image, float(random.between(0.1, 0.6)));
    return {page, image};
}

ptrdiff_t inkOf(const ByteRaster& page) {
    return std::ranges::count_if(page.pixels, [](uint8_t ink) { return ink; });
}

}

RestorablePrint roughPrint(const FontEntry& font, RandomNumbers& random) {
    auto [page, image] = smallPrint(font, random);
    // Of a hundred pages, about 25 are scanned, 40 dithered dark, 25 dithered light and 10
    // screened. Shading changes the grey in place, so it has to come before the dots are made.
    const int kind = random.below(100);
    const auto shade = [&, &grey = image](double lightest, double darkest) {
        const auto ink = float(random.between(lightest, darkest));
        for (float& pixel : grey.ink) pixel *= ink;
    };
    const auto seen = [&, &grey = image] {
        if (kind < 25) {
            const double threshold = random.between(0.25, 0.65), noise = random.between(0, 0.12);
            return scanned(grey, threshold, noise, random);
        }
        if (kind < 65) return shade(0.75, 1), withErrorsPassedOn(grey);
        if (kind < 90) return shade(0.35, 0.75), withErrorsPassedOn(grey);
        return shade(0.35, 0.8), screened(grey, random.below(3) ? 4 : 2);
    };
    return {seen(), partedLetters(page)};
}

RestorablePrint faintPrint(const FontEntry& font, RandomNumbers& random) {
    const auto [page, image] = smallPrint(font, random);
    const double threshold = random.between(0.4, 0.75), noise = random.between(0, 0.06);
    RestorablePrint print{scanned(image, threshold, noise, random), partedLetters(page)};
    // With 150 seen pixels and 1000 clean ones, 4 * 150 / 1000 = 0.6 of the ink is left, and the
    // print is kept.
    const double left = 4.0 * double(inkOf(print.seen)) / double(inkOf(print.clean)); // clean pixels are quarters
    if (left < 0.3 || left > 0.8) return {};
    return print;
}

}
