#include "pipeline/tables/RuledCells.h"

#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/RectangleRasterOperation.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/PassImages.h"
#include "pipeline/regions/ZoneParting.h"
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

Box atLargeScale(const Box& box) {
    return {.left = 2 * box.left, .top = 2 * box.top, .right = 2 * box.right + 1, .bottom = 2 * box.bottom + 1};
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

// As in the groups of rows that level rulings part in a statement
bool areEquallyLong(std::span<const Box> row, const Bitmap& large) {
    std::vector<size_t> counts;
    for (const Box& cell : row)
        if (const size_t lines = linesIn(large, atLargeScale(cell)).size()) counts.push_back(lines);
    return std::ranges::adjacent_find(counts, std::not_equal_to()) == counts.end();
}

bool hasUprights(const PassImages& images, const Box& table) {
    return !Bm_IsEmpty(partOf(images.rulings.vertical, table));
}

// Where there are no upright rulings, white that runs down through the whole table parts its columns.
Bitmap linesOfTable(const PassImages& images, const Box& table) {
    constexpr int gap = 3, narrowestWhite = 3;
    Bitmap lines = closedByBlock(united(images.rulings.horizontal, images.rulings.vertical), gap, gap);
    if (hasUprights(images, table)) return lines;
    const Bitmap print =
        without(halved(partOf(images.page.large, atLargeScale(table))), dilatedV(partOf(lines, table), gap));
    const Bitmap white = inverted(connectedTo(print, inverted(blankLike(print)), FillMode::VerticalRuns));
    Bm_LibRasterOp(erodedH(white, narrowestWhite), wholeOf(white), lines, {table.left, table.top}, RasterFunction::Or);
    return lines;
}

} // namespace

std::vector<Box> cellsBetween(const Bitmap& lines, const Box& table) {
    constexpr int smallest = 3, leastFilled = 80; // percent
    const int highest = 2 * Eng_Page().yDpi >> Pg_ScaleLevelY(1);
    const Bitmap white = inverted(partOf(lines, table));
    std::vector<Box> cells;
    for (const CcrComponent& piece : Ccr_CreateFromBitmap(white, {.connectivity = Connectivity::Four}).components) {
        if (piece.width < smallest || piece.height < smallest) continue;
        if (piece.height > highest || 100 * int64_t(piece.pixels) < int64_t(leastFilled) * piece.width * piece.height)
            return {};
        const int left = table.left + piece.left - white.margins.left, top = table.top + piece.top - white.margins.top;
        cells.push_back({.left = left, .top = top, .right = left + piece.width - 1, .bottom = top + piece.height - 1});
    }
    std::ranges::stable_sort(cells, {}, &Box::top);
    const std::vector<std::span<Box>> rows = rowsOf(cells);
    for (const std::span<Box> row : rows) std::ranges::stable_sort(row, {}, &Box::left);
    if (rows.size() < 2 || rows.size() == cells.size()) return {};
    return cells;
}

std::vector<Box> cellsWithTexts(const PassImages& images, const Box& tableOnPage) {
    const Bitmap rims = dilatedV(doubled(images.rulings.horizontal), 3), large = without(images.page.large, rims);
    const Box table = Pg_BoxAtLevel(tableOnPage, 1);
    std::vector<Box> cells = cellsBetween(linesOfTable(images, table), table);
    const std::vector<std::span<Box>> rows = rowsOf(cells);
    const bool isGrid = hasUprights(images, table);
    const auto ofTexts = [&](std::span<const Box> row) {
        return holdsTexts(row, large) && (isGrid || !areEquallyLong(row, large));
    };
    const ptrdiff_t divided = std::ranges::count_if(rows, [](std::span<const Box> row) { return row.size() > 1; });
    const ptrdiff_t withTexts = std::ranges::count_if(rows, ofTexts);
    if (4 * withTexts < divided || withTexts < (isGrid ? 1 : 2)) return {};
    std::erase_if(cells, [&](const Box& cell) { return Bm_IsEmpty(partOf(large, atLargeScale(cell))); });
    for (Box& cell : cells) cell = grownBy(atLargeScale(cell), 1); // the mask of a ruling may hide the ends of letters
    return cells;
}
