/*
 * Lifts a pale pattern behind print to the grey of the paper, if both the greys and the pieces of
 * ink speak for one. Contrasts to the ground nearby are counted first, and a peak with a gap
 * behind it gives the limit between pattern and print. Then connected pieces are counted with and
 * without the pale ink, since a pattern ties many letters into few pieces. Where a test fails
 * nothing is returned, and the image given stays as it is.
 */
#include "host/PaperPattern.h"

#include "host/GreySharpening.h"
#include "host/RunFlood.h"
#include "host/WideOperations.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <utility>

namespace hostara {

namespace {

constexpr int steps = 50; // of contrast, from the ground to black
using ContrastCounts = std::array<int, steps + 1>;

// What is darker than the ground by so many steps
int limitAt(int ground, int step) { return ground * (steps - step) / steps; }

void forEachRow(const GreyImage& image, const PrintLevels& levels, int apart, auto visit) {
    std::vector<uint8_t> grounds(static_cast<size_t>(image.width));
    for (int y = 0; y < image.height; y += apart) {
        levels.papersOfRow(y, grounds);
        visit(size_t(y) * size_t(image.width), grounds);
    }
}

ContrastCounts countsOf(const GreyImage& image, const PrintLevels& levels, int faintest) {
    constexpr int rowsApart = 13;
    ContrastCounts counts{};
    forEachRow(image, levels, rowsApart, [&](size_t start, const std::vector<uint8_t>& grounds) {
        // On a ground of 0 the limit is 0, too, so no pixel passes and nothing is divided by 0. On
        // a ground of 200, a pixel of 150 counts for step 12.
        for (size_t x = 0; x < grounds.size(); ++x)
            if (const int pixel = image.pixels[start + x]; pixel < limitAt(grounds[x], faintest))
                ++counts[size_t((grounds[x] - pixel) * steps / grounds[x])];
    });
    return counts;
}

struct PatternGreys {
    int usual, darkest; // steps
};

// Much of the ink has about the grey of the pattern, then hardly any is a little darker.
std::optional<PatternGreys> greysOfPattern(const ContrastCounts& counts) {
    constexpr int around = 2, edge = 6;
    const int all = std::reduce(counts.begin(), counts.end());
    int darkest = steps;
    // From black towards the ground, until more than a hundredth of the ink is passed: a few black
    // specks do not make the darkest print. Without ink this ends at 0, and no pattern is found.
    for (int passed = counts[steps]; passed <= all / 100 && darkest > 0;) passed += counts[size_t(--darkest)];
    const auto end = counts.begin() + darkest,
               peak = std::max_element(counts.begin(), counts.begin() + 9 * darkest / 20);
    // If no count is low enough, this is the end of the range, still a valid count, which is
    // tested below like the others.
    const auto gap = std::find_if(peak, std::min(peak + edge, end), [&](int count) { return 4 * count < *peak; });
    const int pattern = std::reduce(std::max(peak - around, counts.begin()), std::min(peak + around + 1, counts.end()));
    if (4 * *gap >= *peak || 5 * pattern < all) return std::nullopt;
    // The gap itself still goes with the pattern: if it is at step 13, print begins at 14.
    return PatternGreys{int(peak - counts.begin()), int(gap - counts.begin()) + 1};
}

void markInk(const uint8_t* pixels, const std::vector<uint8_t>& grounds, int step, uint8_t* __restrict isInk) {
    inFastestForm([=, ground = grounds.data(), width = grounds.size()] {
        for (size_t x = 0; x < width; ++x) isInk[x] = pixels[x] < limitAt(ground[x], step);
    });
}

// A byte for each pixel
std::vector<uint8_t> inkOf(const GreyImage& image, const PrintLevels& levels, int step) {
    std::vector<uint8_t> isInk(image.pixels.size());
    forEachRow(image, levels, 1, [&](size_t start, const std::vector<uint8_t>& grounds) {
        markInk(&image.pixels[start], grounds, step, &isInk[start]);
    });
    return isInk;
}

std::vector<uint8_t> inkOf(const BitImage& page) {
    std::vector<uint8_t> isInk;
    isInk.reserve(size_t(page.width) * size_t(page.height));
    for (int y = 0; y < page.height; ++y)
        for (int x = 0; x < page.width; ++x)
            isInk.push_back(page.rows[size_t(y) * size_t(page.bytesPerRow) + size_t(x / 8)] >> (7 - x % 8) & 1);
    return isInk;
}

struct Pieces {
    int withPrint = 0, others = 0;
};

// The flood wipes the ink it visits, so each piece is counted once, and the caller's ink has to be
// a copy.
Pieces piecesOf(std::vector<uint8_t> isInk, const std::vector<uint8_t>& isPrint, int width, int height) {
    constexpr size_t rowsOfALetter = 6; // what is smaller may be grain
    Pieces pieces;
    std::vector<PixelRun> runs;
    for (auto at = isInk.begin(); (at = std::find(at, isInk.end(), 1)) != isInk.end();) {
        const auto place = at - isInk.begin();
        bool hasPrint = false;
        floodRuns(int(place % width), int(place / width), height, runs, [&](int x, int y) {
            const size_t i = size_t(y) * size_t(width) + size_t(x);
            if (x < 0 || x >= width || !isInk[i]) return false;
            isInk[i] = 0;
            hasPrint = hasPrint || isPrint[i];
            return true;
        });
        if (runs.size() >= rowsOfALetter) ++(hasPrint ? pieces.withPrint : pieces.others);
    }
    return pieces;
}

}

std::optional<GreyImage> withoutPattern(const GreyImage& image, const PrintLevels& levels,
                                        const std::function<BitImage()>& inBlackAndWhite) {
    if (isDrawn(image)) return std::nullopt; // what is grey there are labels, or the grid of a chart
    constexpr int faintest = steps / 10;
    // One and a half times the grain, in steps on a white ground: 30 greys make 8 steps, more than
    // the faintest 5.
    const int grain = levels.grainOfPaper() * 3 * steps / 2 / 255;
    const auto greys = greysOfPattern(countsOf(image, levels, std::max(faintest, grain)));
    if (!greys) return std::nullopt;
    const std::vector<uint8_t> isPrint = inkOf(image, levels, greys->darkest);
    const auto pieces = [&](std::vector<uint8_t> isInk) {
        return piecesOf(std::move(isInk), isPrint, image.width, image.height);
    };
    const int letters = pieces(isPrint).withPrint;
    const auto [together, pale] = pieces(inkOf(image, levels, std::max(greys->usual / 2, grain)));
    // Words in colour are pale, too, and have many pieces, but a blur ties fewer letters than a pattern of lines does.
    const bool areFewTied = letters < 3 * together;
    // Of 800 letters, at most 700 pieces may be left. With 500 left few are tied, and 40 pale
    // pieces are the most allowed; with 200 left, 800 are.
    if (7 * letters < 8 * together || letters < (areFewTied ? 20 : 1) * pale) return std::nullopt;
    // Lines may be too pale to show, and the back of the sheet goes more gently.
    const Pieces shown = pieces(inkOf(inBlackAndWhite()));
    // For 800 letters, more than 700 pieces with print and fewer than 8 others mean that the
    // pattern hardly shows, so the image is left alone.
    if (7 * letters < 8 * shown.withPrint && 100 * shown.others < letters) return std::nullopt;
    GreyImage plain = image;
    forEachRow(image, levels, 1, [&](size_t start, const std::vector<uint8_t>& grounds) {
        // Pixels lighter than the ground keep their grey. Pale rims of letters go with the
        // pattern, as they are no print either.
        for (size_t x = 0; x < grounds.size(); ++x)
            if (!isPrint[start + x]) plain.pixels[start + x] = std::max(plain.pixels[start + x], grounds[x]);
    });
    return plain;
}

}
