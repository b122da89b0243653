#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/text/PageWhite.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

namespace {

// The highest white in a column of the image
Box whiteAt(int column, const Bitmap& print, const Box& rows) {
    Box white{.left = column, .top = 0, .right = column, .bottom = -1};
    for (int y = rows.top, start = y; y <= rows.bottom + 1; y++)
        if (y > rows.bottom || Bm_TestPixel(print, column, y)) {
            if (y - start > Box_Height(white)) white.top = start, white.bottom = y - 1;
            start = y + 1;
        }
    return white;
}

// White that no line crosses, and no ruling, as those between the rows of a table do. Long lines and early headings
// leave less of it beside the highest, which goes for all.
std::vector<Box> uncrossedWhite(const Bitmap& large, const Bitmap& levelRulings, int lineHeight) {
    constexpr int lowest = 15; // in heights of lines

    const Bitmap tableRows = closedH(levelRulings, 3 * lineHeight); // each column may have rulings of its own
    const Bitmap print = united(dilatedH(large, lineHeight | 1), tableRows);
    const Box page = Bm_InkBounds(large);
    std::vector<Box> lanes;
    for (int x = page.left; x <= page.right; x++) {
        const Box white = whiteAt(x, print, page);
        if (Box_Height(white) < lowest * lineHeight) continue;
        const bool isNext = !lanes.empty() && lanes.back().right + 1 == x;
        if (isNext && 10 * sharedRows(lanes.back(), white) >= 9 * std::max(Box_Height(lanes.back()), Box_Height(white)))
            lanes.back() = {.left = lanes.back().left,
                            .top = std::max(lanes.back().top, white.top),
                            .right = x,
                            .bottom = std::min(lanes.back().bottom, white.bottom)};
        else
            lanes.push_back(white);
    }
    std::vector<Box> highest;
    std::ranges::copy_if(lanes, std::back_inserter(highest), [&](const Box& lane) {
        return std::ranges::none_of(lanes, [&](const Box& other) {
            return Box_Height(other) > Box_Height(lane) && sharedColumns(other, lane) >= -lineHeight &&
                   2 * sharedRows(other, lane) > Box_Height(lane);
        });
    });
    return highest;
}

struct Sides {
    Box before, behind;
};

// Up to the next white
Sides sidesOf(const Box& white, const std::vector<Box>& others, int pageWidth) {
    Sides sides{.before = {.left = 0, .top = white.top, .right = white.left - 1, .bottom = white.bottom},
                .behind = {.left = white.right + 1, .top = white.top, .right = pageWidth - 1, .bottom = white.bottom}};
    for (const Box& other : others) {
        if (2 * sharedRows(other, white) < Box_Height(white)) continue;
        if (other.right < white.left) sides.before.left = std::max(sides.before.left, other.right + 1);
        if (other.left > white.right) sides.behind.right = std::min(sides.behind.right, other.left - 1);
    }
    return sides;
}

// What stands in a row shares its feet or heads, or small letters stand beside tall ones. A cell of one line may stand
// at the middle of a higher one.
bool areOutOfStep(const std::vector<PrintLine>& lines, const std::vector<PrintLine>& others) {
    constexpr int fewest = 4;
    const int height = std::min(usualHeight(lines), usualHeight(others));
    const auto isPicture = [&](const PrintLine& line) { return heightOf(line) > 6 * height; };
    if (std::ranges::any_of(lines, isPicture)) return false;
    int beside = 0, outOfStep = 0;
    for (const PrintLine& line : lines) {
        Box near;
        bool isInStep = false;
        for (const PrintLine& other : others) {
            if (sharedRows(line, other) < height / 4) continue;
            const int above = other.top - line.top, below = line.bottom - other.bottom;
            isInStep |= 4 * std::min(std::abs(above), std::abs(below)) <= height || (above > 0) == (below > 0);
            Box_Union(near, other);
        }
        if (Box_Height(near) == 0) continue;
        beside++;
        outOfStep += !isInStep && 6 * std::abs(centreRow(near) - centreRow(line)) > height;
    }
    return outOfStep >= fewest && 6 * outOfStep >= beside;
}

} // namespace

std::vector<WhiteLane> guttersBetweenLists(const Bitmap& large, const Bitmap& levelRulings) {
    const int lineHeight = heightOfWords(large), column = widthOfColumn(lineHeight);
    if (lineHeight == 0) return {};
    const auto linesOnPage = [](const Box& side) {
        return linesIn(Eng_PageImage(), clipped(Pg_BoxOnPage(side), wholeOf(Eng_PageImage())));
    };
    const std::vector<Box> white = uncrossedWhite(large, levelRulings, lineHeight);
    std::vector<Box> gutters;
    std::ranges::copy_if(white, std::back_inserter(gutters), [&](const Box& lane) {
        auto [before, behind] = sidesOf(lane, white, large.width);
        before.left = std::max(before.left, before.right - column); // lines may lean a little
        behind.right = std::min(behind.right, behind.left + column);
        const std::vector<PrintLine> lines = linesOnPage(before), others = linesOnPage(behind);
        return areOutOfStep(lines, others) && areOutOfStep(others, lines);
    });
    const auto isColumn = [&](const Box& side) { // and not the numbers before or behind the entries of a list
        return Box_Width(Bm_InkBounds(partOf(large, side))) >= column;
    };
    std::vector<WhiteLane> lanes;
    for (const Box& gutter : gutters) {
        const auto [before, behind] = sidesOf(gutter, gutters, large.width);
        if (!isColumn(before) || !isColumn(behind)) continue;
        lanes.push_back(uncrossedLane(Pg_BoxOnPage(gutter)));
        lanes.back().partsLists = true;
    }
    return lanes;
}
