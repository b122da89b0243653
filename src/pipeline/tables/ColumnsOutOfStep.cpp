/*
 * Finds columns whose lines do not stand level with each other, by growing the white between two
 * neighbouring lines up and down the page and comparing the lines on both sides of it. The print
 * is gathered once, at the scale of the large image, and sorted by top, which the later searches
 * rely on. Whites that pass the test become gutters, the surest first, and the spaces beside and
 * between the gutters are returned as boxes on the page. Without gutters the result is empty.
 */
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/PassImages.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/tables/WordRows.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

// All lengths are those of the large image, unless said.
namespace {

// Words or whole lines, from top to bottom, with the level rulings, which no column crosses
struct Print {
    // Both are sorted by top: nearestBeside stops at the first line that begins below its row, and
    // grown walks the obstacles away from the middle in both directions.
    std::vector<Box> lines, obstacles;
    std::vector<Box> texts; // running ones
    int height = 0;
    Box box;
};

Print printOf(const PassImages& images, RegionMerger& merger) {
    constexpr int wordGap = 3;
    constexpr size_t mostWords = 3000; // more are dirt
    Print print;
    const std::vector<Box> words = piecesOf(closedH(images.page.large, wordGap));
    // The print returned here has no lines, so no white is found and columnsOutOfStep returns no
    // boxes.
    if (words.size() > mostWords) return print;
    print.height = usualHeight(words);
    print.lines = piecesOf(closedH(images.page.large, std::max(print.height * 5 / 4, 1)));
    // Pieces lower than half the usual height, such as 9 rows where 20 are usual, count neither as
    // lines nor as obstacles, since the obstacles are copied from what is left.
    std::erase_if(print.lines, [&](const Box& line) { return 2 * heightOf(line) < print.height; });
    std::ranges::stable_sort(print.lines, {}, &Box::top);
    print.box = boxAround(print.lines);
    for (const int zone : Obj_Handles(Select::Zone)) {
        const ZonePrint& text = merger.printOf(zone);
        if (text.isText) print.texts.push_back(boxAround(text.lines));
    }
    print.obstacles = print.lines;
    for (const Bitmap* mask : {&images.rulings.horizontal, &images.pictures})
        for (const Box& piece : piecesOf(doubled(*mask))) print.obstacles.push_back(piece);
    std::ranges::stable_sort(print.obstacles, {}, &Box::top);
    return print;
}

// Less of the white where a line reaches into it; false when too little is left.
bool narrowTo(Box& white, const Box& line, int narrowest) {
    if (line.right < white.left || line.left > white.right) return true;
    // White from 100 to 160 met by a line from 120 to 130 has 20 columns free on the left and 30
    // on the right, so it goes on from 131. A side that the line covers gives zero or less and
    // cannot win.
    const int left = line.left - white.left, right = white.right - line.right;
    if (std::max(left, right) < narrowest) return false;
    if (left > right)
        white.right = line.left - 1;
    else
        white.left = line.right + 1;
    return true;
}

// From the white between two lines down and up the page
Box grown(Box white, const std::vector<Box>& obstacles, int narrowest) {
    // The walk down starts with the first obstacle below the middle, the walk up with the one
    // before it. The second begins with the width the first has left, as one width has to serve
    // the whole height.
    const int middle = centreRow(white);
    auto below = std::ranges::find_if(obstacles, [&](const Box& line) { return line.top > middle; });
    // This end, and the 0 at the top, stay where no obstacle stops the white.
    white.bottom = INT_MAX;
    for (auto line = below; line != obstacles.end(); ++line)
        if (!narrowTo(white, *line, narrowest)) {
            white.bottom = line->top - 1;
            break;
        }
    white.top = 0;
    while (below != obstacles.begin())
        if (!narrowTo(white, *--below, narrowest)) {
            white.top = below->bottom + 1;
            break;
        }
    return white;
}

// Null when no line on that side covers the row. The pointer leads into print.lines and linesAlong
// compares it by address, so the lines must not be copied or sorted in between.
const Box* nearestBeside(const Print& print, const Box& white, int row, bool toTheRight) {
    const Box* nearest = nullptr;
    for (const Box& line : print.lines) {
        if (line.top > row) break;
        if (row > line.bottom || (toTheRight ? line.left <= white.right : line.right >= white.left)) continue;
        if (!nearest || (toTheRight ? line.left < nearest->left : line.right > nearest->right)) nearest = &line;
    }
    return nearest;
}

// The first and last row of a line's ink on the page itself
Span rowsOnPage(const Box& line) {
    const Bitmap& page = Eng_PageImage();
    // A box scaled up from the large image is only as exact as the pixels there, so its blank rows
    // are trimmed on the page itself. Without any ink it shrinks to its last row.
    Box box = clipped(Pg_BoxOnPage(line), wholeOf(page));
    const auto hasInk = [&](int row) { return inkInRange(page.row(row), box.left, box.right) > 0; };
    while (box.top < box.bottom && !hasInk(box.top)) box.top++;
    while (box.top < box.bottom && !hasInk(box.bottom)) box.bottom--;
    return {box.top, box.bottom};
}

// Old figures and letters below the line move the middle of a line by less.
bool isRow(const Box& line, const Box& other) {
    const Span a = rowsOnPage(line), b = rowsOnPage(other);
    const int height = std::min(widthOf(a), widthOf(b));
    return 2 * std::abs(a.left + a.right - b.left - b.right) <= height;
}

// The lines of a table, and those of a form, stand in rows.
bool areOutOfStep(const std::vector<PrintLine>& left, const std::vector<PrintLine>& right, int mostInStep) {
    constexpr int fewestPairs = 8;
    int pairs = 0, inStep = 0;
    for (const PrintLine& line : left) {
        const auto other = std::ranges::find_if(right, [&](const PrintLine& each) {
            return each.top <= centreRow(line) && centreRow(line) <= each.bottom;
        });
        // A line with nothing beside its middle is no evidence either way.
        if (other == right.end()) continue;
        pairs++;
        inStep += isRow(line, *other);
    }
    // Of 10 pairs, a limit of 60 lets 5 be in step, and one of 75 lets 7.
    return pairs >= fewestPairs && 100 * inStep < mostInStep * pairs;
}

// A line counts if it lies wholly within the height of the gutter and no other stands between them
// at its middle row, so columns farther off take no part.
std::vector<PrintLine> linesAlong(const Print& print, const Box& gutter, bool toTheRight) {
    std::vector<PrintLine> lines;
    for (const Box& line : print.lines)
        if (line.top >= gutter.top && line.bottom <= gutter.bottom &&
            nearestBeside(print, gutter, centreRow(line), toTheRight) == &line)
            lines.push_back(line);
    return lines;
}

// Columns of running text are parted by their shape.
bool partsBlocks(const Print& print, const Box& gutter, int mostInStep) {
    const auto isBeside = [&](const Box& text) { return sharedRows(text, gutter) >= 0; };
    return std::ranges::none_of(print.texts, isBeside) &&
           areOutOfStep(linesAlong(print, gutter, false), linesAlong(print, gutter, true), mostInStep);
}

// White that runs down between lines, every stretch of it once
std::vector<Box> whitesOf(const Print& print) {
    std::vector<Box> whites;
    const int narrowest = std::max(print.height * 3 / 4, 2);
    for (const Box& line : print.lines) {
        const Box end{.left = line.right, .top = line.top, .right = line.right, .bottom = line.bottom};
        const Box* next = nearestBeside(print, end, centreRow(line), true);
        // At a height of 20 narrowest is 15, and a difference of 16 leaves just 15 columns of
        // white, the least that narrowTo keeps.
        if (!next || next->left - line.right <= narrowest) continue;
        const Box white =
            grown({.left = line.right + 1, .top = line.top, .right = next->left - 1, .bottom = line.bottom},
                  print.obstacles, narrowest);
        const auto isSame = [&](const Box& other) {
            return sharedColumns(other, white) >= 0 && other.top == white.top && other.bottom == white.bottom;
        };
        if (std::ranges::none_of(whites, isSame)) whites.push_back(white);
    }
    return whites;
}

// Where one gutter is sure, others along it need less proof: lines fall into step by chance.
std::vector<Box> guttersOf(const Print& print) {
    constexpr int sure = 60, likely = 75; // percent of the lines may be in step
    const std::vector<Box> whites = whitesOf(print);
    std::vector<Box> gutters;
    for (const int mostInStep : {sure, likely})
        for (const Box& white : whites) {
            const auto overlaps = [&](const Box& gutter) { return Rect_Intersects(gutter, white); };
            const auto isAlong = [&](const Box& gutter) { return sharedRows(gutter, white) >= 0; };
            // This also keeps the second round from taking the gutters of the first again.
            if (std::ranges::any_of(gutters, overlaps)) continue;
            // Without a sure gutter the second round adds nothing.
            if (mostInStep == likely && std::ranges::none_of(gutters, isAlong)) continue;
            if (partsBlocks(print, white, mostInStep)) gutters.push_back(white);
        }
    return gutters;
}

// The nearest gutter beside one, along at least half of the shorter
const Box* nextGutter(const std::vector<Box>& gutters, const Box& gutter, bool toTheRight) {
    const Box* nearest = nullptr;
    for (const Box& other : gutters) {
        if (toTheRight ? other.left <= gutter.right : other.right >= gutter.left) continue;
        // Gutters of 400 and 1000 rows must share at least 200 to bound the same column.
        if (2 * sharedRows(other, gutter) < std::min(Box_Height(other), Box_Height(gutter))) continue;
        if (!nearest || std::abs(other.left - gutter.left) < std::abs(nearest->left - gutter.left)) nearest = &other;
    }
    return nearest;
}

} // namespace

std::vector<Box> columnsOutOfStep(const PassImages& images, RegionMerger& merger) {
    const Print print = printOf(images, merger);
    std::vector<Box> gutters = guttersOf(print), columns;
    // Has to come before nextGutter, which compares heights: white that met no obstacle still
    // reaches from 0 to INT_MAX.
    for (Box& gutter : gutters) {
        gutter.top = std::max(gutter.top, print.box.top);
        gutter.bottom = std::min(gutter.bottom, print.box.bottom);
    }
    for (const Box& gutter : gutters) {
        Box column{.left = gutter.right + 1, .top = gutter.top, .right = print.box.right, .bottom = gutter.bottom};
        if (const Box* next = nextGutter(gutters, gutter, true)) {
            column.right = next->left - 1;
            column.top = std::max(column.top, next->top);
            column.bottom = std::min(column.bottom, next->bottom);
        }
        columns.push_back(Pg_BoxOnPage(column));
        // Each gutter gives the column on its right. The one on its left is added only where no
        // other gutter bounds it, so two gutters side by side give three columns, not four.
        if (!nextGutter(gutters, gutter, false))
            columns.push_back(Pg_BoxOnPage(
                {.left = print.box.left, .top = gutter.top, .right = gutter.left - 1, .bottom = gutter.bottom}));
    }
    return columns;
}
