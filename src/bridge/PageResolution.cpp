#include "bridge/PageResolution.h"

#include "bridge/PrintedLetters.h"

#include <algorithm>
#include <cstdlib>

using namespace hostara;

namespace {

// 0 when the image has not the proportions of the sheet, with a trimmed edge allowed for
int resolutionOfSheet(const BitImage& image, double width, double height) {
    const double across = image.width / width, down = image.height / height;
    return std::abs(across - down) < .045 * across ? int(std::max(across, down) + .5) : 0;
}

int likelyResolution(BitImage& image) {
    constexpr int lettersInAnInch = 14; // of 10 point print, one above the other
    const int height = usualHeight(findLetters(image));
    const int byPrint = height > 0 ? std::clamp(height * lettersInAnInch, 72, 1200) : usualDpi;
    constexpr double sheets[][2] = {{8.5, 11}, {8.27, 11.69}, {8.5, 14}, {11, 8.5}, {11.69, 8.27}, {14, 8.5}};
    for (const auto& [sheetWidth, sheetHeight] : sheets) {
        const int bySheet = resolutionOfSheet(image, sheetWidth, sheetHeight);
        if (bySheet * 2 > byPrint && bySheet < byPrint * 2) return bySheet;
    }
    return byPrint;
}

}

void guessResolution(Page& page) { page.image.xDpi = page.image.yDpi = likelyResolution(page.image); }
