/*
 * Sorts out which pieces of the ruling mask close round print, and finds the smallest of these
 * around a given box. The constructor measures the pieces in the reduced mask, but stores them in
 * page coordinates, in one list with the columns it is given. The list is sorted by area at the
 * end, and the lookup depends on that order, as it takes the first match.
 */
#include "pipeline/rulings/ClosedFrames.h"

#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/RectList.h"
#include "pipeline/rulings/RulingMasks.h"
#include "pipeline/tables/RuledCells.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>

namespace {

// Whether a ruling runs along most of a side of a frame, which is the strip there
bool isRuled(const Bitmap& rulings, const Box& strip) {
    const bool isLevel = Box_Width(strip) > Box_Height(strip);
    int ruled = 0;
    if (isLevel) {
        for (int x = strip.left; x <= strip.right; x++) {
            int y = strip.top;
            while (y <= strip.bottom && !Bm_TestPixel(rulings, x, y)) y++;
            // A column counts once, at whatever height the ruling crosses it, so a slightly
            // slanted one still counts while it stays in the strip.
            ruled += y <= strip.bottom;
        }
    } else {
        for (int y = strip.top; y <= strip.bottom; y++)
            ruled += inkInRange(rulings.row(y), strip.left, strip.right) > 0;
    }
    // A strip 200 long needs ink in 150 of its columns or rows.
    return 4 * ruled >= 3 * std::max(Box_Width(strip), Box_Height(strip));
}

// The white between the rulings that run across
int highestRow(const Bitmap& rulings, const Box& box) {
    // Without a ruling across, the whole height comes out as one row.
    int highest = 0, above = box.top;
    for (int y = box.top; y <= box.bottom; y++) {
        if (4 * inkInRange(rulings.row(y), box.left, box.right) < 3 * Box_Width(box)) continue;
        highest = std::max(highest, y - above);
        above = y;
    }
    return std::max(highest, box.bottom - above);
}

} // namespace

ClosedFrames::ClosedFrames(const RulingMasks& rulings, const std::vector<Box>& columns) : frames(columns) {
    const int inchAcross = Eng_Page().xDpi >> Pg_ScaleLevelX(1), inchDown = Eng_Page().yDpi >> Pg_ScaleLevelY(1);
    const int across = std::max(inchAcross / 25, 1), down = std::max(inchDown / 25, 1); // corners may be worn off
    const Bitmap& lines = rulings.ink;
    for (const Box& box : piecesOf(lines)) {
        if (2 * Box_Width(box) < inchAcross || 8 * Box_Height(box) < inchDown) continue;
        const std::vector<Box> cells = cellsBetween(lines, box);
        // Cells side by side in a single row make no grid: the last one has to begin below the end
        // of the first.
        const bool isGrid = !cells.empty() && cells.back().top > cells[0].bottom;
        if (isGrid) ruledGrids.push_back(Pg_BoxOnPage(box, 1));
        Box top = box, bottom = box, left = box, right = box;
        // The limits keep the strips inside a piece that is lower or narrower than they are.
        top.bottom = std::min(box.top + down, box.bottom);
        bottom.top = std::max(box.bottom - down, box.top);
        left.right = std::min(box.left + across, box.right);
        right.left = std::max(box.right - across, box.left);
        // Fields stand in rows with others, or with labels. They may hang together down the page.
        const bool isField = !isGrid && 2 * highestRow(lines, box) < inchDown;
        // A grid may be a frame as well, but only with all four sides ruled, which the list of
        // grids does not ask for.
        if (!isField && isRuled(lines, top) && isRuled(lines, bottom) && isRuled(lines, left) && isRuled(lines, right))
            frames.push_back(Pg_BoxOnPage(box, 1));
    }
    // Columns went in first, so a column stays ahead of a ruled frame of the same area.
    std::ranges::stable_sort(frames, {}, rectArea);
}

size_t ClosedFrames::around(const Box& box) const {
    const int x = centreColumn(box), y = centreRow(box), slack = Eng_Page().xDpi / 10;
    const auto frame = std::ranges::find_if(frames, [&](const Box& each) {
        const bool isAroundMiddle = each.left <= x && x <= each.right && each.top <= y && y <= each.bottom;
        return isAroundMiddle && Box_Contains(grownBy(each, slack), box); // a text may reach round the frame
    });
    // Without a match this is the size of the list, the same as count().
    return size_t(frame - frames.begin());
}
