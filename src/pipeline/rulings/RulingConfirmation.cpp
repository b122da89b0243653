#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/runs/RunListOperations.h"
#include "imaging/runs/RunPainting.h"
#include "pipeline/rulings/RulingMasks.h"

#include <algorithm>

namespace {

constexpr int longestLineV = 39;

// White ground beside and between lines of text, and the horizontal rulings in it
Bitmap whiteBlocks(const Bitmap& large, const Bitmap& horizontal, const PassSettings& settings) {
    const int xDpi = settings.resolution.workXDpi, height = settings.resolution.workYDpi / 7;
    const Bitmap white = united(inverted(large), doubled(horizontal));
    const Bitmap blocks = dilatedV(closedH(openedH(erodedV(white, height), xDpi / 37), xDpi / 15), height);
    return halvedRows(halvedColumns(blocks, RasterCode::And), RasterCode::Or);
}

// The heights of the pieces into which white rows part the ink of a strip of the page. A hair of white may part rulings
// where they meet.
std::vector<int> piecesAlong(const Box& strip) {
    const int hair = Eng_Page().yDpi / 150;
    std::vector<int> pieces;
    for (int y = strip.top, top = y, end = y - hair - 1; y <= strip.bottom; y++) {
        if (!inkInRange(Eng_PageImage().row(y), strip.left, strip.right)) continue;
        if (y - end > hair) {
            pieces.push_back(0);
            top = y;
        }
        end = y + 1;
        pieces.back() = end - top;
    }
    return pieces;
}

// Whether there is no upright ruling in a strip that begins and ends with level ones. It would go on from one of these
// to the other, or have dots, more than an E has strokes. Letters end in white, also the lone "1" of a column.
bool holdsLetters(const Box& strip) {
    constexpr size_t mostStrokes = 4;
    const std::vector<int> pieces = piecesAlong(strip);
    const int dot = Eng_Page().yDpi / 40, longest = pieces.empty() ? 0 : std::ranges::max(pieces);
    return (longest > dot || pieces.size() <= mostStrokes + 2) && 5 * longest < 4 * Box_Height(strip);
}

// In low rows, letters of a heading over several columns pass for the rulings that end above and below it. Looks at
// each column of the mask by itself, as digits may stand close to a ruling.
Bitmap uprightWithoutLetters(const RulingMasks& rulings, const PassSettings& settings) {
    const ReductionShifts& shifts = settings.shifts;
    const Bitmap rows = without(closedV(rulings.horizontal, settings.resolution.workYDpi / 5), rulings.horizontal);
    Bitmap lines = copyOf(rulings.vertical);
    for (int x = 0; x < rows.width; x++) {
        for (int top = 0, end = 0; top < rows.height; top = end + 1) {
            bool isRuled = false;
            for (end = top; end < rows.height && Bm_TestPixel(rows, x, end); end++)
                isRuled |= Bm_TestPixel(lines, x, end);
            const Box strip{.left = (x << shifts.x) - 1,
                            .top = (top - 1) << shifts.y,
                            .right = (x + 1) << shifts.x,
                            .bottom = ((end + 1) << shifts.y) - 1};
            if (!isRuled || !holdsLetters(clipped(strip, wholeOf(Eng_PageImage())))) continue;
            for (int y = top; y < end; y++) Bm_ClearBitRange(lines.row(y), x, x);
        }
    }
    const Bitmap betweenLevelOnes = without(lines, rulings.horizontal);
    return connectedTo(betweenLevelOnes, lines, FillMode::VerticalRuns);
}

Bitmap longLinesInWhite(const RulingMasks& rulings, const Bitmap& large, const PassSettings& settings) {
    const Bitmap inWhite = common(rulings.vertical, whiteBlocks(large, rulings.horizontal, settings));
    const Bitmap candidates = united(inWhite, common(rulings.horizontal, rulings.vertical));
    const Bitmap longOnes = closedV(erodedV(candidates, 2 * settings.resolution.workYDpi / 5 / 2), longestLineV);
    return united(common(longOnes, rulings.vertical), connectedTo(longOnes, candidates, FillMode::Connected8));
}

// The page's own ink under a mask, component by component
class InkUnderMask {
public:
    explicit InkUnderMask(const PassSettings& settings) : shifts(settings.shifts), page(Eng_PageImage()) {}

    template<class Use> void forEachComponent(const Bitmap& mask, int minHeight, Use&& use) const {
        const auto look = [&](const FoundComponent& found) {
            use(found);
            return false;
        };
        Ccr_CreateForBitmap(
            page, mask, {shifts.x, shifts.y},
            {.connectivity = Connectivity::Eight, .keepsRuns = true, .filter = look, .minHeight = minHeight});
    }

    bool isTall(const FoundComponent& found) const {
        return found.height > 10 * Eng_Page().yDpi / Eng_Page().xDpi * found.width;
    }

    void paint(const FoundComponent& found, Bitmap& mask) const {
        Bm_PaintRunChain(found.runs, mask, 0, 0, -shifts.x, -shifts.y);
    }

    bool isCovered(const FoundComponent& found, const Bitmap& mask) const {
        const Box box = Pg_BoxAtLevel(boxOf(found), 1);
        for (int y = box.top; y <= box.bottom; y++)
            if (inkInRange(mask.row(y), box.left, box.right) < Box_Width(box)) return false;
        return true;
    }

    // A ruling may reach a pixel or two into the next column of the mask.
    bool isMostlyOn(const FoundComponent& found, const Bitmap& mask) const {
        int64_t pixels = 0;
        for (const IpRun* run = found.runs; run; run = run->next)
            for (int x = run->first; x <= run->last; x++)
                pixels += Bm_TestPixel(mask, x >> shifts.x, run->row >> shifts.y);
        return 2 * pixels > found.pixels;
    }

    // As slim as a line. The mask ends where it does, above and below, and no white parts it from the rulings there.
    // Their rough edges may widen its ends.
    bool isSideOfCell(const FoundComponent& found, const Bitmap& mask) const {
        if (found.pixels > int64_t(found.height) * (Eng_Page().xDpi / 30)) return false;
        const int x = found.left >> shifts.x, top = (found.top >> shifts.y) - 1,
                  end = ((found.top + found.height - 1) >> shifts.y) + 1;
        if (Bm_TestPixel(mask, x, top) || Bm_TestPixel(mask, x, end)) return false;
        Box strip = boxOf(found);
        strip.top = top << shifts.y;
        strip.bottom = ((end + 1) << shifts.y) - 1;
        return piecesAlong(clipped(strip, wholeOf(page))).size() == 1;
    }

private:
    ReductionShifts shifts;
    const Bitmap& page;
};

Bitmap tallInk(const Bitmap& vertical, const InkUnderMask& ink) {
    Bitmap tall = blankLike(vertical);
    ink.forEachComponent(vertical, Eng_Page().yDpi / 3, [&](const FoundComponent& found) {
        if (ink.isTall(found)) ink.paint(found, tall);
    });
    return tall;
}

// The sides of low cells are too short to be told from letters, but that they run from one level ruling to the next.
Bitmap sidesOfCells(const Bitmap& horizontal, const Bitmap& large, const PassSettings& settings) {
    constexpr int ends = 3;
    const int lowest = settings.resolution.workYDpi / 10;
    const Bitmap between = without(closedV(horizontal, settings.resolution.workYDpi / 3), horizontal);
    const Bitmap strokes = common(between, halved(openedV(united(large, doubled(horizontal)), lowest)));
    const Bitmap unbroken = without(strokes, connectedTo(without(between, strokes), between, FillMode::VerticalRuns));
    Bitmap sides = blankLike(horizontal);
    if (Bm_IsEmpty(unbroken)) return sides;
    const InkUnderMask ink(settings);
    ink.forEachComponent(unbroken, 1, [&](const FoundComponent& found) {
        if (ink.isSideOfCell(found, between)) ink.paint(found, sides);
    });
    return common(dilatedV(sides, ends), united(sides, horizontal));
}

// Letters that touch a line keep what reaches out of it: in every row the line is as wide as it is in most rows around.
// Horizontal rulings that meet it go with it.
class LineClipping {
public:
    LineClipping(const RunList& lineRuns, const Bitmap& horizontalRulings, const ReductionShifts& reductionShifts)
        : line(lineRuns), horizontal(horizontalRulings), shifts(reductionShifts),
          reach(std::max(Eng_Page().yDpi / 4, 1)) {}

    RunList clipped() const {
        RunList result{line.rowCount, line.firstRow, {}, {0}};
        const std::vector<int> lefts = usualSides(&ColumnSpan::first), rights = usualSides(&ColumnSpan::last);
        for (int y = 0; y < line.rowCount; y++) {
            const int left = lefts[y], right = rights[y];
            for (const ColumnSpan& run : runsOfRow(line, line.firstRow + y)) {
                const bool isCrossed = meetsRuling(line.firstRow + y, run);
                const ColumnSpan kept =
                    isCrossed ? run : ColumnSpan{std::max(run.first, left), std::min(run.last, right)};
                if (kept.first <= kept.last) result.runs.push_back(kept);
            }
            result.rowIndex.push_back(int(result.runs.size()));
        }
        return result;
    }

private:
    // For each row the median of the rows around it
    std::vector<int> usualSides(int ColumnSpan::*side) const {
        std::vector<int> usual, sorted;
        const auto sideOf = [&](int row) { return runsOfRow(line, line.firstRow + row).front().*side; };
        const auto add = [&](int row) { sorted.insert(std::ranges::upper_bound(sorted, sideOf(row)), sideOf(row)); };
        for (int row = 0; row < std::min(reach - 1, line.rowCount); row++) add(row);
        for (int row = 0; row < line.rowCount; row++) {
            if (row + reach - 1 < line.rowCount) add(row + reach - 1);
            if (row > reach) sorted.erase(std::ranges::lower_bound(sorted, sideOf(row - reach - 1)));
            usual.push_back(sorted[sorted.size() / 2]);
        }
        return usual;
    }

    bool meetsRuling(int row, const ColumnSpan& run) const {
        const int y = row >> shifts.y, left = std::max((run.first >> shifts.x) - 1, 0);
        const int right = std::min((run.last >> shifts.x) + 1, horizontal.width - 1);
        for (int near = std::max(y - 1, 0); near <= std::min(y + 1, horizontal.height - 1); near++)
            if (inkInRange(horizontal.row(near), left, right)) return true;
        return false;
    }

    const RunList& line;
    const Bitmap& horizontal;
    const ReductionShifts& shifts;
    const int reach;
};

// The rectangles of the page's ink that vertical rulings consist of, without the letters that touch them
RectList uprightLineRects(const RulingMasks& rulings, const PassSettings& settings) {
    const InkUnderMask ink(settings);
    constexpr size_t mostRects = 10000;
    const Bitmap beside = united(without(dilatedH(rulings.vertical, 3), rulings.horizontal), rulings.vertical);
    RectList rects;
    ink.forEachComponent(beside, 1, [&](const FoundComponent& found) {
        const bool isLine = ink.isTall(found) && found.height > Eng_Page().xDpi / 2;
        const bool isCovered = ink.isCovered(found, rulings.vertical);
        const auto isPiece = [&] { // and no part of a letter close to a level ruling
            const bool isSide = ink.isSideOfCell(found, beside) && ink.isMostlyOn(found, rulings.vertical);
            return (isCovered || isSide) && !ink.isCovered(found, rulings.horizontal);
        };
        if (rects.size() >= mostRects || (!isLine && !isPiece())) return;
        const RunList runs = Run_ListFromChain(found.runs, found.height, found.runCount, found.top);
        const bool isWhole = isCovered && !isLine;
        const RectList more = Run_NewRectList(
            isWhole ? runs : LineClipping(runs, rulings.horizontal, settings.shifts).clipped(), 0, 0, 0, 0);
        rects.insert(rects.end(), more.begin(), more.end());
    });
    return rects;
}

} // namespace

RectList Pg_ConfirmVerticalRulings(RulingMasks& rulings, const Bitmap& large, const PassSettings& settings) {
    const InkUnderMask ink(settings);
    const Bitmap longLines = longLinesInWhite(rulings, large, settings);
    // Level rulings that end at an upright one would close over the letters between them.
    const Bitmap tall = closedV(without(tallInk(rulings.vertical, ink), rulings.horizontal), longestLineV);
    rulings.vertical = united(common(rulings.vertical, tall), longLines);
    rulings.vertical = uprightWithoutLetters(rulings, settings);
    add(rulings.vertical, sidesOfCells(rulings.horizontal, large, settings));
    return uprightLineRects(rulings, settings);
}
