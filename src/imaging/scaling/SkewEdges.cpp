/*
 * Estimates the tilt of a page from the lower edges of its ink. Traces start on a coarse grid and
 * follow an edge to the right, adding up units travelled and rows moved. Their sums are pooled
 * until enough units are collected, and the slope is rows over pixels, positive where edges fall
 * to the right. If the page runs out first, there is no result.
 */
#include "imaging/scaling/SkewEdges.h"

#include "imaging/PixelWords.h"

namespace {

constexpr int unitWidth = 16;                                      // pixels of a row that are looked at together
constexpr int highestStepUp = 15, deepestStepDown = 31;            // rows
// A gap has to count as more than a smooth step, or white units would pass for a straight edge.
constexpr int largestSmoothStep = 3, gapStep = 4;                  // rows
constexpr int longestRoughStretch = 5, shortestTrace = 4;          // steps
constexpr int probeDistance = 8, gridRows = 32, gridColumns = 256; // where traces start
constexpr int firstColumn = 128;

struct EdgeSum {
    int steps = 0, rows = 0;
    void add(const EdgeSum& other) {
        steps += other.steps;
        rows += other.rows;
    }
};

// Follows one lower edge of ink to the right, unit by unit.
class EdgeTrace {
public:
    EdgeTrace(const ImageRows& page, int lastRow, int x, int y) : page(page), lastRow(lastRow), x(x), y(y) {}

    // Only what lies between smooth stretches counts; short rough stretches are kept, a long one ends the trace.
    EdgeSum follow() {
        EdgeSum kept;
        if (!findEdge() || !reachSmoothStretch(true)) return kept;
        do {
            // Holds the sum from before the step that failed or was rough, so a bad end is never
            // included.
            do kept = sum;
            while (step() && isSmooth());
        } while (!ended && reachSmoothStretch(false) && sum.steps - kept.steps <= longestRoughStretch);
        return kept.steps >= shortestTrace ? kept : EdgeSum{};
    }

private:
    bool wordHasInk(int row) const {
        if (row >= page.height || x + 2 * unitWidth > page.width) return false;
        return loadPixels32(page.first + row * page.bytesPerRow + x / 8) != 0;
    }

    bool unitHasInk(int row) const {
        if (row < 0 || row >= page.height) return false;
        const uint8_t* unit = page.first + row * page.bytesPerRow + x / 8;
        return (unit[0] | unit[1]) != 0;
    }

    // The lower edge of ink that is no higher than text.
    bool findEdge() {
        int inked = y, white;
        while (!wordHasInk(inked))
            if ((inked += probeDistance) > y + 2 * probeDistance) return false;
        for (white = inked + probeDistance; wordHasInk(white); white += probeDistance)
            if (white == inked + 3 * probeDistance) return false;
        // The row 8 above the white one had ink, so the climb to the lowest inked row ends there
        // at the latest.
        y = white - 1;
        while (!wordHasInk(y)) --y;
        return true;
    }

    bool isSmooth() const { return stepSize <= largestSmoothStep; }

    bool reachSmoothStretch(bool startsAnew) {
        for (int smoothSteps = 0; smoothSteps < 2;) {
            if (!step()) return false;
            smoothSteps = isSmooth() ? smoothSteps + 1 : 0;
            // Before the first smooth stretch nothing counts: each rough step discards what was
            // gathered so far.
            if (startsAnew && !isSmooth()) sum = {};
        }
        return true;
    }

    // One unit to the right; false at the end of the edge.
    bool step() {
        x += unitWidth;
        // The width is tested first because unitHasInk reads two bytes at x without checking it.
        ended = x + unitWidth > page.width || y < 0 || y >= lastRow || !moveToEdge();
        if (!ended) ++sum.steps;
        return !ended;
    }

    bool moveToEdge() {
        bool hadGap = isGap;
        isGap = false;
        // No ink at the edge's row means that the edge went up or broke off. One white unit is
        // bridged at the same height; a second in a row ends the trace.
        if (!unitHasInk(y)) {
            for (int up = 1; up <= highestStepUp; ++up)
                if (unitHasInk(y - up)) return moveBy(-up);
            isGap = true;
            stepSize = gapStep;
            return !hadGap;
        }
        // Looks for the first white row below. Ink through all 31 rows is no text edge and ends
        // the trace.
        for (int down = 0; down < deepestStepDown; ++down)
            if (!unitHasInk(y + down + 1)) return moveBy(down);
        return false;
    }

    bool moveBy(int rows) {
        y += rows;
        sum.rows += rows;
        stepSize = std::abs(rows);
        return true;
    }

    const ImageRows& page;
    int lastRow, x, y, stepSize = 0;
    bool isGap = false, ended = false;
    EdgeSum sum;
};

}

std::optional<int> slopeOfEdges(const ImageRows& page, int effort) {
    // Effort counts page widths of edge: 2560 pixels are 160 units, so effort 10 asks for 1600
    // steps. Pages under 96 rows leave lastRow at 0 or less and are turned away.
    int lastRow = (page.height / gridRows - 2) * gridRows, wanted = page.width / unitWidth * effort;
    if (page.width < gridColumns || lastRow < 1) return {};
    EdgeSum all;
    for (int x = firstColumn; x < page.width; x += gridColumns)
        for (int y = 0; y < page.height - gridRows / 2; y += gridRows) {
            all.add(EdgeTrace(page, lastRow, x, y).follow());
            if (all.steps >= wanted) return int(int64_t(all.rows) * slopeUnit / (int64_t(all.steps) * unitWidth));
        }
    return {};
}
