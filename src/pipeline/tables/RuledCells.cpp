/*
 * Finds the cells of a ruled table as the pieces of white that its rulings shut in. boxesOf
 * narrows the table to the stretch that has uprights, bridges small gaps in the rulings and passes
 * them to cellsBetween, which takes connected pieces of white as cells and refuses them all if too
 * much of the white is bent or high. Its boxes are relative to the bitmap searched, so boxesOf
 * moves them back to the table's place. An empty list means that no cells were accepted.
 * inkOfRulings is a separate step that cuts ruling masks down to where the page has ink.
 */
#include "pipeline/tables/RuledCells.h"

#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/rulings/RulingMasks.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Pixels at level 1: the least side of a cell, and how far endAtUprights looks past the sides of
// the table.
constexpr int smallest = 3;

// One pixel of the mask stands for a block of the page, and a single black pixel in that block is
// enough. The block is clipped so that no row outside the page is read.
bool hasInkOnPage(int x, int y) {
    const Bitmap& page = Eng_PageImage();
    const Box cell = clipped(Pg_BoxOnPage({.left = x, .top = y, .right = x, .bottom = y}, 1), wholeOf(page));
    for (int row = cell.top; row <= cell.bottom; row++)
        if (inkInRange(page.row(row), cell.left, cell.right)) return true;
    return false;
}

// Tops may differ by less than half the height of the lower box: for heights of 20 and 30, by 9
// but not by 10.
bool areInOneRow(const Box& a, const Box& b) {
    return 2 * std::abs(a.top - b.top) < std::min(Box_Height(a), Box_Height(b));
}

// Sorts them row by row, and gives the number of rows.
size_t sortByRows(std::vector<Box>& cells) {
    size_t rows = 0;
    std::ranges::stable_sort(cells, {}, &Box::top);
    // Each box is held against the first of its row, not against its neighbour, so that a slow
    // drift of the tops can't chain rows together.
    for (auto first = cells.begin(), end = first; first != cells.end(); first = end, rows++) {
        end = std::find_if_not(first, cells.end(), [&](const Box& cell) { return areInOneRow(*first, cell); });
        std::stable_sort(first, end, [](const Box& a, const Box& b) { return a.left < b.left; });
    }
    return rows;
}

// Rows of a table have as many cells as each other, but those of its heads are lower. Frames of articles and
// advertisements hardly do, and cards are all alike.
bool areGrid(std::vector<Box> cells) {
    constexpr size_t fewestRows = 3;
    const size_t rows = sortByRows(cells);
    // As many boxes as rows means a single column. 12 boxes in 4 rows pass, 13 don't.
    if (rows < fewestRows || cells.size() == rows || cells.size() % rows) return false;
    const auto [lowest, highest] = std::ranges::minmax(cells, {}, Box_Height);
    // Heights of 30 and 40 pass, as 150 is less than 160; 40 and 50 are too alike.
    return 5 * Box_Height(lowest) < 4 * Box_Height(highest);
}

// Rulings may end a little before those that they lead to, or before the side of the table.
Bitmap withoutGaps(const Bitmap& lines) {
    const int across = Eng_Page().xDpi / 8 >> Pg_ScaleLevelX(1), down = Eng_Page().yDpi / 8 >> Pg_ScaleLevelY(1);
    Bitmap framed = copyOf(lines);
    // Draws a frame on the outermost pixels, so that the closing below bridges a gap before the
    // side as well as one between rulings.
    for (int y = 0; y < lines.height; y++) {
        Bm_SetBitRange(framed.row(y), 0, y == 0 || y == lines.height - 1 ? lines.width - 1 : 0);
        Bm_SetBitRange(framed.row(y), lines.width - 1, lines.width - 1);
    }
    // Runs of at least three gap widths are the seeds, and they spread along the closed runs that
    // they touch. Short strokes are not lengthened that way.
    const Bitmap level = connectedTo(openedH(lines, 3 * across), closedH(framed, across), FillMode::HorizontalRuns);
    const Bitmap upright = connectedTo(openedV(lines, 3 * down), closedV(framed, down), FillMode::VerticalRuns);
    return united(lines, united(level, upright));
}

// Rows outside the bitmap give 0, so endAtUprights may probe past its edge.
size_t countRuns(const Bitmap& lines, int y) {
    size_t count = 0;
    if (y >= 0 && y < lines.height) forEachRun(lines.row(y), lines.width, [&](int, int) { count++; });
    return count;
}

// Leaves the rows that have uprights. Letters right above or below one of these pass for its end.
void endAtUprights(Box& table, const Box& uprights, const RulingMasks& rulings) {
    const Box around = clipped(grownBy(table, smallest), wholeOf(rulings.horizontal)); // with rulings along its sides
    const Box levels = movedBy(Bm_InkBounds(partOf(rulings.horizontal, around)), around.left, around.top);
    const Bitmap lines = partOf(rulings.vertical, around);
    const auto countAt = [&](int y) { return countRuns(lines, y - around.top); };
    // True where the uprights end less than a sixth of an inch beyond the outermost level ruling,
    // nothing goes on 2 pixels past that end, and fewer than half as many runs stand outside the
    // ruling as inside: 2 against 5, but not 3 against 5. outwards is -1 at the top and 1 at the
    // bottom.
    const auto isLetter = [&](int end, int level, int outwards) {
        const int height = outwards * (end - level), lowest = Eng_Page().yDpi / 6 >> Pg_ScaleLevelY(1);
        return height > 0 && height < lowest && !countAt(end + 2 * outwards) &&
               2 * countAt(level + 2 * outwards) < countAt(level - smallest * outwards);
    };
    const int top = isLetter(uprights.top, levels.top, -1) ? levels.top : uprights.top,
              bottom = isLetter(uprights.bottom, levels.bottom, 1) ? levels.bottom : uprights.bottom;
    table.top = std::max(table.top, top - 1);
    table.bottom = std::min(table.bottom, bottom + 1);
}

} // namespace

Bitmap inkOfRulings(const Bitmap& masks) {
    Bitmap ink = copyOf(masks);
    for (int y = 0; y < masks.height; y++)
        forEachRun(masks.row(y), masks.width, [&](int first, int last) {
            for (int x = first; x <= last; x++)
                if (!hasInkOnPage(x, y)) Bm_ClearBitRange(ink.row(y), x, x);
        });
    const PageGeometry& page = Eng_Page();
    // A twenty-fifth of an inch at this scale. The shift may leave 0 at low resolutions, hence at
    // least 1 below.
    const int across = page.xDpi / 25 >> Pg_ScaleLevelX(1), down = page.yDpi / 25 >> Pg_ScaleLevelY(1);
    return closedByBlock(ink, std::max(across, 1), std::max(down, 1));
}

std::vector<Box> cellsBetween(const Bitmap& lines, const Box& table) {
    constexpr int leastFilled = 80, mostBent = 5; // percent
    const int highest = 2 * Eng_Page().yDpi >> Pg_ScaleLevelY(1);
    const Bitmap white = inverted(partOf(lines, table));
    std::vector<Box> cells, parts;
    int64_t high = 0, all = 0, bent = 0;
    // With diagonal steps allowed, white would leak through a thin slanting ruling and join two
    // cells.
    for (const CcrComponent& piece : Ccr_CreateFromBitmap(white, {.connectivity = Connectivity::Four}).components) {
        if (piece.width < smallest || piece.height < smallest) continue;
        const Box cell = movedBy(boxOf(piece), table.left, table.top);
        // Bent is a piece that fills less than 80 percent of its box, such as an L: 3900 pixels in
        // 100 by 50 are 78 percent.
        const bool isBent = 100 * int64_t(piece.pixels) < int64_t(leastFilled) * piece.width * piece.height;
        all += piece.pixels;
        if (piece.height > highest) high += piece.pixels;
        if (isBent) bent += piece.pixels;
        (isBent ? parts : cells).push_back(cell);
    }
    // Where more than half of the white is in pieces over two inches high, only a grid with rows
    // of unequal height gets through.
    if (100 * bent > mostBent * all || (2 * high > all && !areGrid(cells))) return {};
    parts = Rect_Subtract(parts, Rect_NewGrown(cells, 1, 1)); // as labels stand around the boxes of a form
    std::erase_if(parts, [](const Box& part) { return Box_Width(part) < smallest || Box_Height(part) < smallest; });
    cells.insert(cells.end(), parts.begin(), parts.end());
    // As many rows as boxes means that none stand side by side, which also holds for no boxes at
    // all.
    return sortByRows(cells) == cells.size() ? std::vector<Box>() : cells;
}

std::vector<Box> boxesOf(const RulingMasks& rulings, const Box& tableOnPage) {
    Box table = Pg_BoxAtLevel(tableOnPage, 1);
    const auto inkIn = [&](const Bitmap& lines) {
        return movedBy(Bm_InkBounds(partOf(lines, table)), table.left, table.top);
    };
    const Box uprights = inkIn(rulings.vertical);
    if (Box_Height(uprights) < smallest) return {};
    // Has to come before the ink is measured, as inkIn reads the table by reference and would
    // otherwise take in ink beyond the uprights.
    endAtUprights(table, uprights, rulings);
    // White would run round the ends of the rulings where a side of the table is open.
    const Box within = grownBy(inkIn(rulings.ink), -1);
    if (isEmpty(within)) return {}; // the uprights are white
    const Bitmap lines = withoutGaps(partOf(rulings.ink, within));
    std::vector<Box> boxes = cellsBetween(lines, wholeOf(lines));
    for (Box& box : boxes) box = movedBy(box, within.left, within.top);
    return !boxes.empty() && areInOneRow(boxes.front(), boxes.back()) ? std::vector<Box>() : boxes;
}
