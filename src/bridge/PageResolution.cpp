#include "bridge/PageResolution.h"

#include "bridge/PrintedLetters.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

using namespace hostara;

namespace {

// Half of the ink's height stands in letters up to this one: rows of dots and dirt hardly count.
int usualHeight(const std::vector<Box>& letters) {
    std::vector<int> heights;
    for (const Box& letter : letters) heights.push_back(Box_Height(letter));
    std::ranges::sort(heights);
    int64_t left = std::accumulate(heights.begin(), heights.end(), int64_t{0}) / 2;
    for (const int height : heights)
        if ((left -= height) <= 0) return height;
    return 0;
}

// 0 when the image has not the proportions of the sheet, with a trimmed edge allowed for
int resolutionOfSheet(const BitImage& image, double width, double height) {
    const double across = image.width / width, down = image.height / height;
    return std::abs(across - down) < .045 * across ? int(std::max(across, down) + .5) : 0;
}

int likelyResolution(BitImage& image) {
    constexpr int lettersInAnInch = 14; // of 10 point print, one above the other
    const int height = usualHeight(findLetters(image).boxes);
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
