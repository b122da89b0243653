#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/runs/VerticalRuns.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/wholepage/PageReduction.h"
#include "repair/LettersInLines.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

namespace {

struct Columns {
    int first, last;
    int width() const { return last - first + 1; }
};

// The lines that a binding or the edge of a page leaves, thin as they may be
Bitmap uprightLines(const Bitmap& large) {
    const Bitmap rows = halvedRows(halvedRows(large, RasterCode::And), RasterCode::And);
    const Bitmap strokes = openedV(closedV(dilatedH(openedV(rows, 5), 2), 8), 16);
    const Bitmap lines = openedV(closedV(dilatedH(strokes, 3), 30), 39);
    return halvedColumns(halvedColumns(openedV(common(lines, rows), 5), RasterCode::Or), RasterCode::Or);
}

// The page without dark areas and upright lines
Bitmap printAlone(const ReducedPage& page) {
    const Strel& block = fixedElement(FixedElement::Square6);
    const Bitmap dark = dilated(eroded(page.dense, block), block);
    return without(without(page.printed, dark), dilatedH(uprightLines(page.large), 3));
}

// For each column of the box its longest stretch without print
std::vector<int> longestWhite(const Bitmap& print, const Box& box) {
    std::vector<int> longest(size_t(print.width));
    forEachVerticalRun(imageRows(print), allColumns(print.width), box.top, box.bottom, [&](const VerticalRun& run) {
        int& length = longest[size_t(run.column)];
        if (!run.isInk) length = std::max(length, run.lastRow - run.firstRow + 1);
    });
    return longest;
}

std::vector<Columns> whiteColumns(const std::vector<int>& longest, const Box& box, int leastWhite) {
    std::vector<Columns> found;
    for (int x = box.left; x <= box.right; ++x) {
        const int first = x;
        while (x <= box.right && longest[size_t(x)] >= leastWhite) ++x;
        if (x > first) found.push_back({first, x - 1});
    }
    return found;
}

// The white between two pages is far wider than that between columns, and lies in the middle.
std::optional<Columns> findGutter(const ReducedPage& page) {
    const Bitmap print = printAlone(page);
    const Box box = Bm_InkBounds(opened(closedH(print, 20), fixedElement(FixedElement::Square2)));
    constexpr int smallest = 25;
    if (box.right - box.left < smallest || box.bottom - box.top < smallest) return std::nullopt;
    const int height = box.bottom - box.top + 1, shift = Pg_ScaleLevelX(0);
    std::vector<Columns> gaps = whiteColumns(longestWhite(print, box), box, height * 95 / 100);
    if (gaps.empty()) return std::nullopt;
    std::ranges::sort(gaps, std::greater(), &Columns::width);
    const int halfAnInch = (Eng_Page().xDpi / 2) >> shift, width = Eng_Page().width >> shift;
    const int middle = (gaps[0].first + gaps[0].last) / 2;
    const bool isWidest = gaps.size() == 1 || 2 * gaps[0].width() >= 3 * gaps[1].width();
    const bool isCentral = 10 * std::abs(2 * middle - width) < 2 * width;
    if (!isWidest || !isCentral || gaps[0].width() < halfAnInch) return std::nullopt;
    return Columns{gaps[0].first << shift, gaps[0].last << shift};
}

int countLetters(Columns columns) {
    const Bitmap part = Bm_NewFromRegion(Eng_PageImage(), columns.first, 0, columns.width(), Eng_Page().height, {});
    return findLettersInLines(part, Eng_Page().yDpi, Print::Dark).across;
}

} // namespace

int Pg_FindFacingPages() {
    const auto isPageShaped = [](int width, int height) { return 10 * height > 11 * width && height < 2 * width; };
    const PageGeometry& page = Eng_Page();
    if (!isPageShaped(page.width / 2 * page.yDpi / page.xDpi, page.height)) return 0;
    PassSettings settings = Pg_SetResolutionParams(0);
    settings.speckElement = nullptr; // the page image stays as it is
    const std::optional<Columns> white = findGutter(Pg_ReducePage(settings));
    if (!white) return 0;
    constexpr int fewestLetters = 40;
    const int middle = (white->first + white->last) / 2;
    const int left = countLetters({0, middle - 1}), right = countLetters({middle, page.width - 1});
    // Thin print leaves the reduced page white, too.
    const bool isEmpty = 3 * int64_t(countLetters(*white)) * page.width < int64_t(left + right) * white->width();
    return isEmpty && std::min(left, right) >= fewestLetters ? middle : 0;
}
