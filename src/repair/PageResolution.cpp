#include "repair/PageResolution.h"

#include "host/DotDistance.h"
#include "imaging/rects/BoxSize.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <optional>
#include <utility>

using namespace hostara;

namespace {

constexpr int lettersInAnInch = 14;  // of 10 point print, one above the other
constexpr int needlesInAnInch = 72;  // of a printer that makes its letters of dots
constexpr int finestScan = 600;      // what seems finer is a larger sheet, or has larger print
constexpr size_t fewestOfText = 200; // a sign or a slide may well have large letters

constexpr double sheets[][2] = {{8.5, 11}, {8.27, 11.69}, {8.5, 14}, {11, 8.5}, {11.69, 8.27}, {14, 8.5}}; // inches

constexpr double slides[][2] = {{10, 7.5}, {40 / 3., 7.5}}; // inches

constexpr double trimmedEdge = .045, drawnPage = .002; // how far proportions may differ from those of the sheet

// 0 when the image has not the proportions of the sheet
int resolutionOfSheet(const BitImage& image, double width, double height, double slack = trimmedEdge) {
    const double across = image.width / width, down = image.height / height;
    return std::abs(across - down) < slack * across ? int(std::max(across, down) + .5) : 0;
}

bool isWholeSheet(const BitImage& image) {
    return std::ranges::any_of(sheets, [&](const auto& sheet) {
        return 50 * std::abs(resolutionOfSheet(image, sheet[0], sheet[1]) - image.xDpi) <= image.xDpi;
    });
}

// Faxes in standard quality have half as many rows as columns to the inch, which makes letters flat.
bool hasFlatLetters(const PrintedLetters& letters) {
    constexpr size_t fewest = 50;
    if (letters.boxes.size() < fewest) return false;
    const auto isFlat = [](const Box& letter) { return Box_Width(letter) > Box_Height(letter); };
    return 3 * std::ranges::count_if(letters.boxes, isFlat) > std::ptrdiff_t(letters.boxes.size());
}

int resolutionOfFax(const BitImage& image) {
    constexpr int faxDpi = 204;
    for (const auto& [width, height] : {std::pair(8.5, 11.), {8.27, 11.69}, {8.5, 14.}})
        if (std::abs(resolutionOfSheet(image, width, height / 2) - faxDpi) < 10) return faxDpi;
    return 0;
}

constexpr int finestScreen = 144;
constexpr int usualForScanners[] = {200, 300, 400, 600};

bool isNearly(double length, double other) { return 100 * std::abs(length - other) <= other; }

bool isUsualForScanners(int dpi) {
    return std::ranges::any_of(usualForScanners, [&](int usual) { return isNearly(dpi, usual); });
}

// Half a sheet has the proportions of a whole one, which scanners would have taken with other resolutions.
int resolutionOfHalfSheet(const BitImage& image) {
    const auto [shorter, longer] = std::minmax(image.width, image.height);
    for (const int dpi : usualForScanners)
        if (isNearly(shorter, 5.83 * dpi) && isNearly(longer, 8.27 * dpi)) return dpi;
    return 0;
}

// As if the print had 10 points, or 20 where it is little: else the number of a slide would pass for dirt.
int resolutionOfPrint(const PrintedLetters& letters) {
    constexpr int coarsestScan = 200;
    const int height = usualHeight(letters);
    if (height == 0) return usualDpi;
    const int dpi = std::clamp(height * lettersInAnInch, 72, 1200);
    return letters.boxes.size() < fewestOfText ? std::max(dpi / 2, std::min(dpi, coarsestScan)) : dpi;
}

int likelyResolution(const BitImage& image, const PrintedLetters& letters) {
    if (const int toNextDot = dotDistance(image)) return toNextDot * needlesInAnInch;
    const int byPrint = resolutionOfPrint(letters), ofHalf = resolutionOfHalfSheet(image);
    const int byMostLetters = std::min(byPrint, letters.height * lettersInAnInch); // a title has as much ink as many
    // Two whole sheets side by side would have tiny print.
    if (ofHalf && 2 * ofHalf < 3 * usualHeight(letters) * lettersInAnInch) return ofHalf;
    for (const auto& [sheetWidth, sheetHeight] : sheets) {
        const int bySheet = resolutionOfSheet(image, sheetWidth, sheetHeight);
        // A title page has large print.
        const bool isCertain =
            isUsualForScanners(bySheet) || resolutionOfSheet(image, sheetWidth, sheetHeight, drawnPage) > finestScreen;
        if ((bySheet * 2 > byMostLetters || isCertain) && bySheet < byPrint * 2) return bySheet;
    }
    for (const auto& [slideWidth, slideHeight] : slides) { // their print is large
        const int bySlide = resolutionOfSheet(image, slideWidth, slideHeight, drawnPage);
        if (bySlide > finestScreen && bySlide < byPrint) return bySlide;
    }
    return byPrint;
}

}

bool hasSquarePixels(const BitImage& image) {
    return 2 * image.xDpi <= 3 * image.yDpi && 2 * image.yDpi <= 3 * image.xDpi;
}

bool printBeliesResolution(BitImage& image) {
    const int dpi = std::max(image.xDpi, image.yDpi);
    if (dpi < lowestDpi || dpi > finestScreen) return false;
    const PrintedLetters letters = findLetters(image);
    return letters.boxes.size() >= fewestOfText && 2 * usualHeight(letters) * lettersInAnInch >= 3 * dpi;
}

void correctResolution(BitImage& image, const PrintedLetters& letters) {
    const auto areTooSmall = [&](const PrintedLetters& print) {
        return print.boxes.size() >= fewestOfText && 5 * usualHeight(print) * lettersInAnInch <= 3 * image.yDpi;
    };
    if (!areTooSmall(letters) || !hasSquarePixels(image) || isWholeSheet(image) || dotDistance(image)) return;
    std::optional<BitImage> solid = withoutDots(image); // large dots look like tiny letters
    const PrintedLetters print = solid ? findLetters(*solid) : letters;
    if (areTooSmall(print)) image.xDpi = image.yDpi = likelyResolution(image, print);
}

PrintedLetters guessResolution(Page& page) {
    BitImage& image = page.image;
    PrintedLetters letters = findLetters(image);
    const int fax = hasFlatLetters(letters) ? resolutionOfFax(image) : 0;
    image.xDpi = fax ? fax : std::min(likelyResolution(image, letters), finestScan);
    image.yDpi = fax ? fax / 2 : image.xDpi;
    return letters;
}
