#include "lines/segmentation/CutPaths.h"

#include "engine/PageGeometry.h"
#include "lines/segmentation/Lattice.h"

#include <algorithm>

namespace {

constexpr int intoInk = 30, roundCorner = 7;

// What it costs to come from the upper left, from above and from the upper right.
struct StepCosts {
    int left, straight, right;
};
constexpr StepCosts blank{4, 0, 3}, blankItalic{4, 0, 1}, ink{15, 10, 14}, inkItalic{15, 10, 11},
    forbidden{100, 100, 100}, marked{0, 0, 0}, unwanted{10, 10, 10};

struct PrintCosts {
    StepCosts blank, ink;

    StepCosts at(bool isInk, int mark) const {
        if (mark > 0) return marked;
        if (mark == CutMark::Taken) return forbidden;
        if (mark == CutMark::Avoid) return isInk ? forbidden : unwanted;
        return isInk ? ink : blank;
    }
};

PrintCosts costsOf(const Lattice& lattice) {
    const StepCosts throughInk = lattice.isItalic ? inkItalic : ink;
    return {lattice.isItalic ? blankItalic : blank, lattice.cutsAvoidInk ? forbidden : throughInk};
}

// A narrow gap is where letters meet. By the distances to the ink on the left and the right; 0: farther than 2.
int gapBonus(const uint8_t* pixel) {
    static constexpr int bonus[3][3] = {{0, 1, 1}, {1, 6, 3}, {1, 4, 2}};
    const int left = pixel[-1] ? 1 : pixel[-2] ? 2 : 0, right = pixel[1] ? 1 : pixel[2] ? 2 : 0;
    return bonus[left][right];
}

bool isTall(int height) {
    constexpr int tallest = 150;
    return height > tallest && 2 * height > Eng_Page().yDpi;
}

}

CutPaths::CutPaths(const Lattice& lattice, const SearchArea& area)
    : lattice(lattice), area(area), width(area.last - area.first + 1),
      leftmostDrift(lattice.isItalic ? area.widestDrift * 5 / 2 : area.widestDrift),
      rightmostDrift(lattice.isItalic ? std::max(area.widestDrift / 2, 1) : area.widestDrift),
      rewardsGaps(!isTall(lattice.ink.height)) {
    if (width > 2 * area.border && area.rows > 0) Wc_FindCutPath();
}

void CutPaths::Wc_FindCutPath() {
    const int wall = intoInk * area.rows;
    cells.assign(size_t(width), {wall, 0});
    steps.assign(size_t(width) * size_t(area.rows), 0);
    startTaken.assign(size_t(width), false);
    endTaken = startTaken;
    const uint8_t* top = lattice.ink.row(0) + area.first;
    for (int x = area.border; x < width - area.border; ++x) cells[x].cost = top[x] ? intoInk : 0;

    const std::vector<int>& known = lattice.profiles.marks;
    std::vector<int> marks(size_t(width), CutMark::Neutral);
    if (!known.empty()) std::copy_n(known.begin() + area.first, width, marks.begin());
    std::vector<Cell> above;
    for (int y = 1; y < area.rows; ++y) {
        above = cells;
        searchRow(y, above, marks);
    }
}

void CutPaths::searchRow(int y, const std::vector<Cell>& above, const std::vector<int>& marks) {
    const PrintCosts costs = costsOf(lattice);
    const uint8_t *row = lattice.ink.row(y) + area.first, *rowAbove = row - lattice.ink.width;
    int8_t* stepsOfRow = steps.data() + size_t(y) * size_t(width);
    for (int x = area.border; x < width - area.border; ++x) {
        const bool isInk = row[x];
        const StepCosts step = costs.at(isInk, marks[x]);
        int fromLeft = above[x - 1].cost + step.left, fromRight = above[x + 1].cost + step.right;
        Cell cell{above[x].cost + step.straight, above[x].drift};
        if (isInk) {
            if (!rowAbove[x - 1]) fromLeft += intoInk;
            if (!rowAbove[x]) cell.cost += intoInk;
            if (!rowAbove[x + 1]) fromRight += intoInk;
        } else if (rowAbove[x]) {
            // Between two pixels of ink that touch at their corners.
            if (!rowAbove[x + 1] && row[x + 1]) fromRight += roundCorner;
            if (!rowAbove[x - 1] && row[x - 1]) fromLeft += roundCorner;
        }
        int8_t direction = 0;
        if (fromLeft < cell.cost && above[x - 1].drift - 1 > -rightmostDrift) {
            cell = {fromLeft, above[x - 1].drift - 1};
            direction = -1;
        }
        if (fromRight < cell.cost && above[x + 1].drift + 1 < leftmostDrift) {
            cell = {fromRight, above[x + 1].drift + 1};
            direction = 1;
        }
        if (!isInk && rewardsGaps) cell.cost -= gapBonus(row + x);
        cells[x] = cell;
        stepsOfRow[x] = direction;
    }
}

bool CutPaths::isBlank(int column) const {
    for (int y = 0; y < area.rows; ++y)
        if (lattice.ink.row(y)[area.first + column]) return false;
    return true;
}

std::optional<CutPaths::Path> CutPaths::Wc_TakeCutPath(int apart) {
    int end = -1;
    for (int x = area.border; x < int(cells.size()) - area.border; ++x) {
        const bool isTaken = endTaken[x] && startTaken[x + cells[x].drift];
        if (!isTaken && (end < 0 || cells[x].cost <= cells[end].cost)) end = x;
    }
    if (end < 0) return std::nullopt;

    const int start = end + cells[end].drift;
    const auto take = [&](std::vector<bool>& taken, int from, int to) {
        for (int x = std::max(from, 0); x <= std::min(to, width - 1); ++x) taken[x] = true;
    };
    take(endTaken, end - apart, end + apart);
    take(startTaken, start - apart, start + apart);
    int left = end - apart, right = end + apart;
    while (left >= 0 && isBlank(left)) --left;
    while (right < width && isBlank(right)) ++right;
    for (std::vector<bool>* taken : {&startTaken, &endTaken}) {
        take(*taken, left + 1, end - apart);
        take(*taken, end + apart, right - 1);
    }

    Path path{cells[end].cost, std::vector<int>(size_t(area.rows))};
    for (int y = area.rows - 1, x = end; y >= 0; --y) {
        path.columns[y] = area.first + x;
        x += steps[size_t(y) * size_t(width) + size_t(x)];
    }
    return path;
}
