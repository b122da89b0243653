#include "pipeline/tables/RuledCells.h"

#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/PassImages.h"
#include "pipeline/regions/ZoneParting.h"
#include "pipeline/tables/PrintedCells.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <span>

namespace {

bool areInOneRow(const Box& a, const Box& b) {
    return 2 * std::abs(a.top - b.top) < std::min(Box_Height(a), Box_Height(b));
}

std::vector<std::span<Box>> rowsOf(std::vector<Box>& cells) {
    std::vector<std::span<Box>> rows;
    for (auto first = cells.begin(); first != cells.end(); first += std::ssize(rows.back()))
        rows.emplace_back(
            first, std::find_if_not(first, cells.end(), [&](const Box& cell) { return areInOneRow(*first, cell); }));
    return rows;
}

// Line by line such a row would mix its texts. With a number beside each line it is several rows.
bool holdsTexts(std::span<const Box> row, const Bitmap& large) {
    constexpr size_t fewLines = 4;
    size_t texts = 0, longestText = 0, mostEntries = 0;
    for (const Box& cell : row) {
        const std::vector<PrintLine> lines = linesIn(large, atLargeScale(cell));
        if (lines.size() < 2) continue;
        const bool isText = areWords(lines) && (lines.size() <= fewLines || isRunningText(lines));
        texts += isText;
        size_t& most = isText ? longestText : mostEntries;
        most = std::max(most, lines.size());
    }
    return texts > 1 && (longestText > mostEntries || longestText == 2);
}

bool holdsLongTexts(std::span<const Box> row, const Bitmap& large) {
    constexpr size_t manyLines = 8;
    return std::ranges::count_if(row, [&](const Box& cell) {
               const std::vector<PrintLine> lines = linesIn(large, atLargeScale(cell));
               return lines.size() >= manyLines && areWords(lines);
           }) > 1;
}

} // namespace

std::vector<Box> cellsBetween(const Bitmap& lines, const Box& table) {
    constexpr int smallest = 3, leastFilled = 80; // percent
    const int highest = 2 * Eng_Page().yDpi >> Pg_ScaleLevelY(1);
    const Bitmap white = inverted(partOf(lines, table));
    std::vector<Box> cells;
    int64_t high = 0, low = 0;
    for (const CcrComponent& piece : Ccr_CreateFromBitmap(white, {.connectivity = Connectivity::Four}).components) {
        if (piece.width < smallest || piece.height < smallest) continue;
        (piece.height > highest ? high : low) += piece.pixels;
        if (100 * int64_t(piece.pixels) < int64_t(leastFilled) * piece.width * piece.height) return {};
        const int left = table.left + piece.left - white.margins.left, top = table.top + piece.top - white.margins.top;
        cells.push_back({.left = left, .top = top, .right = left + piece.width - 1, .bottom = top + piece.height - 1});
    }
    std::ranges::stable_sort(cells, {}, &Box::top);
    const std::vector<std::span<Box>> rows = rowsOf(cells);
    for (const std::span<Box> row : rows) std::ranges::stable_sort(row, {}, &Box::left);
    if (high > low || rows.size() == cells.size()) return {};
    return cells;
}

// A ruling may end before the last of its rows. There white as wide as between columns parts the cells.
void partAtBorders(std::vector<Box>& cells, const Bitmap& large) {
    const int widestBlank = 3 * heightOfWords(large) / 4;
    for (size_t i = 0; i < cells.size(); i++)
        for (size_t j = 0; j < cells.size(); j++) {
            const int border = cells[j].left;
            if (border <= cells[i].left + widestBlank || border >= cells[i].right - widestBlank) continue;
            Box left = cells[i], right = cells[i];
            left.right = border;
            right.left = border + 1;
            const std::vector<PrintLine> before = linesIn(large, left), behind = linesIn(large, right);
            if (before.empty() || behind.empty()) continue;
            if (boxAround(behind).left - boxAround(before).right <= widestBlank) continue;
            cells[i] = left;
            cells.insert(cells.begin() + ptrdiff_t(i) + 1, right);
        }
}

RuledTable ruledTable(const PassImages& images, const Box& tableOnPage) {
    constexpr int gap = 3;
    const Box table = Pg_BoxAtLevel(tableOnPage, 1);
    if (Bm_IsEmpty(partOf(images.rulings.vertical, table))) return {};
    const Bitmap rims = dilatedV(doubled(images.rulings.horizontal), gap), large = without(images.page.large, rims);
    const Bitmap lines = closedByBlock(united(images.rulings.horizontal, images.rulings.vertical), gap, gap);
    // White would run round the ends of the rulings where a side of the table is open.
    std::vector<Box> boxes = cellsBetween(lines, grownBy(table, -1));
    if (boxes.empty() || rowsOf(boxes).size() == 1) return {};
    partColumns(boxes, large);
    const std::vector<std::span<Box>> rows = rowsOf(boxes);
    const auto ofTexts = [&](std::span<const Box> row) { return holdsTexts(row, large); };
    const ptrdiff_t divided = std::ranges::count_if(rows, [](std::span<const Box> row) { return row.size() > 1; });
    const ptrdiff_t withTexts = std::ranges::count_if(rows, ofTexts);
    RuledTable result{.holdsTexts = withTexts && 4 * withTexts >= divided};
    std::vector<Box>& cells = result.cells;
    const bool hasGroups = areGroups(rows, large);
    for (const std::span<Box> row : rows) {
        result.isOfLongTexts |= result.holdsTexts && holdsLongTexts(row, large);
        const bool isGroup = hasGroups && row.data() != boxes.data();
        const std::vector<Box> printed = ofTexts(row) ? std::vector<Box>(row.begin(), row.end())
                                                      : printedRows(row, large, isGroup ? 2 : rows.size() + 1);
        cells.insert(cells.end(), printed.begin(), printed.end());
    }
    for (Box& cell : cells) cell = grownBy(atLargeScale(cell), 1); // the mask of a ruling may hide the ends of letters
    partAtBorders(cells, large);
    // Cells that seem empty may hold small entries, which the large image of a dirty page lacks.
    if (result.holdsTexts) std::erase_if(cells, [&](const Box& cell) { return Bm_IsEmpty(partOf(large, cell)); });
    return result;
}
