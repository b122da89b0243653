#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/tables/RowsOrTexts.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageReduction.h"
#include "repair/LettersInLines.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

namespace {

// The lines that a binding or the edge of a page leaves, thin as they may be
Bitmap uprightLines(const Bitmap& large) {
    const Bitmap rows = halvedRows(halvedRows(large, RasterCode::And), RasterCode::And);
    const Bitmap strokes = openedV(closedV(dilatedH(openedV(rows, 5), 2), 8), 16);
    const Bitmap lines = openedV(closedV(dilatedH(strokes, 3), 30), 39);
    return halvedColumns(halvedColumns(openedV(common(lines, rows), 5), RasterCode::Or), RasterCode::Or);
}

// Dark areas and upright lines: no print, but perhaps a binding and its shadow
Bitmap edgesOfPages(const ReducedPage& page) {
    const Strel& block = fixedElement(FixedElement::Square6);
    return united(dilated(eroded(page.dense, block), block), dilatedH(uprightLines(page.large), 3));
}

// It runs to the edges of the image, as a ruling between columns does not.
bool hasBinding(const Bitmap& edges, Box gap) {
    gap.top = 0;
    gap.bottom = edges.height - 1;
    const std::vector<int> rows = Bm_RowPixelCounts(edges, gap);
    return 20 * std::ranges::count(rows, 0) < std::ssize(rows);
}

// White that runs down through all print, the widest first
std::vector<Box> findGaps(const Bitmap& print) {
    const Box box = Bm_InkBounds(opened(closedH(print, 20), fixedElement(FixedElement::Square2)));
    constexpr int smallest = 25;
    if (leftToRight(box) < smallest || topToBottom(box) < smallest) return {};
    const int nearlyAll = Box_Height(box) * 95 / 100 - 1;
    std::vector<Box> gaps = piecesOf(Bm_DropShortRunsV(inverted(partOf(print, box)), nearlyAll));
    for (Box& gap : gaps) gap = movedBy(gap, box.left, box.top);
    // Narrow numbers at the side, as those of a table of contents, are no page.
    std::erase_if(gaps, [&](const Box& gap) {
        return 2 * std::min(gap.left - box.left, box.right - gap.right) < Box_Width(gap);
    });
    std::ranges::stable_sort(gaps, std::greater(), Box_Width);
    return gaps;
}

// Rulings and grey stripes run on from cell to cell, but not from page to page. The edges of a sheet may.
bool isCrossed(const Bitmap& large, const ColumnSpan& white) {
    constexpr int fewest = 4;
    const Box gap{.left = white.first, .top = 0, .right = white.last, .bottom = large.height - 1};
    return piecesOf(openedH(dilatedV(partOf(large, gap), 3), white.last - white.first)).size() >= fewest;
}

// The widest white of a table may lie in the middle, too, but its rows go on behind it. They are lines with white in
// them that is wider than a blank. Those of two pages are level by chance, and stand among lines of text.
bool partsRows(const Box& gap, const Bitmap& large) {
    constexpr int fewest = 8, shortestText = 19; // in lines of both; times as wide as these are high
    if (isCrossed(large, {4 * gap.left + 4, 4 * gap.right})) return true;
    const int middle = 4 * centreColumn(gap);
    const Box leftHalf{.left = 0, .top = 0, .right = middle, .bottom = large.height - 1},
        rightHalf{.left = middle + 1, .top = 0, .right = large.width - 1, .bottom = large.height - 1};
    const std::vector<PrintLine> left = linesIn(large, leftHalf), right = linesIn(large, rightHalf);
    int goOn = 0, others = 0;
    const auto count = [&](const std::vector<PrintLine>& lines, const std::vector<PrintLine>& behindWhite) {
        for (const PrintLine& line : lines) {
            const int height = heightOf(line);
            const bool isRow = columnsIn(large, line, 3 * height / 2).size() > 1;
            const bool isText = widthOf(line) >= shortestText * height;
            const auto beside = std::ranges::find_if(
                behindWhite, [&](const PrintLine& other) { return areInRow(line, other, height); });
            if (isRow && beside != behindWhite.end()) // a copy of the page has the same line there
                goOn += 4 * std::abs(widthOf(line) - widthOf(*beside)) > height;
            else if (isRow || isText)
                others++;
        }
    };
    count(left, right);
    count(right, left);
    return goOn >= fewest && 2 * goOn >= 3 * others;
}

// The white between two pages lies in the middle. It has a binding in it, or is far wider than that between columns.
std::optional<Box> findGutter(const ReducedPage& page) {
    const Bitmap edges = edgesOfPages(page);
    const std::vector<Box> gaps = findGaps(without(page.printed, edges));
    const int dpi = Eng_Page().xDpi, width = Eng_Page().width;
    const auto isCentral = [&](const Box& gap, int narrowest) {
        const Box white = Pg_BoxOnPage(gap, 0);
        return Box_Width(white) >= narrowest && 10 * std::abs(2 * centreColumn(white) - width) < 2 * width;
    };
    for (const Box& gap : gaps)
        if (isCentral(gap, dpi / 5) && hasBinding(edges, gap)) return Pg_BoxOnPage(gap, 0);
    if (gaps.empty() || !isCentral(gaps[0], dpi / 2)) return std::nullopt;
    const bool isFarWider = gaps.size() == 1 || 2 * Box_Width(gaps[0]) >= 3 * Box_Width(gaps[1]);
    return isFarWider && !partsRows(gaps[0], page.large) ? std::optional(Pg_BoxOnPage(gaps[0], 0)) : std::nullopt;
}

int countLetters(int first, int last) {
    const Box columns{.left = first, .top = 0, .right = last, .bottom = Eng_Page().height - 1};
    return findLettersInLines(partOf(Eng_PageImage(), columns), Eng_Page().yDpi, Print::Dark).across;
}

} // namespace

int Pg_FindFacingPages() {
    const auto isPageShaped = [](int width, int height) { return 10 * height > 11 * width && height < 2 * width; };
    const PageGeometry& page = Eng_Page();
    if (!isPageShaped(page.width / 2 * page.yDpi / page.xDpi, page.height)) return 0;
    PassSettings settings = Pg_SetResolutionParams(0);
    settings.speckElement = nullptr; // the page image stays as it is
    const std::optional<Box> white = findGutter(Pg_ReducePage(settings));
    if (!white) return 0;
    constexpr int fewestLetters = 40;
    const int middle = centreColumn(*white);
    const int left = countLetters(0, middle - 1), right = countLetters(middle, page.width - 1);
    // Thin print leaves the reduced page white, too, and the title of a slide stands over both its columns. But what
    // stands at the foot of a page may reach into the white.
    const int quarter = Box_Width(*white) / 4;
    const bool isEmpty = countLetters(white->left + quarter, white->right - quarter) == 0;
    return isEmpty && std::min(left, right) >= fewestLetters ? middle : 0;
}
