#include "pipeline/tables/RowsOfCells.h"

#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <cstdlib>

namespace {

using Cells = std::vector<Box>; // of a column, from top to bottom

// Lines without tall letters begin lower, others end lower: the least and the most that it may be
std::pair<int, int> stepTo(const PrintLine& line) {
    const PrintLine& above = *(&line - 1);
    return std::minmax({line.top - above.top, line.bottom - above.bottom});
}

// From the one to the other, in the rows that they share
Box spanOf(const PrintColumn& left, const PrintColumn& right) {
    return {.left = left.box.left,
            .top = std::max(left.box.top, right.box.top),
            .right = right.box.right,
            .bottom = std::min(left.box.bottom, right.box.bottom)};
}

bool mayShareRows(const PrintColumn& left, const PrintColumn& right) {
    const auto [low, high] = std::minmax(left.lineHeight, right.lineHeight);
    return left.box.right < right.box.left && sharedRows(left.box, right.box) >= 0 && left.frame == right.frame &&
           3 * low >= 2 * high && std::min(left.lines.size(), right.lines.size()) > 2;
}

// From one line to the next within a cell: some of the columns have cells of several lines.
int stepWithinCells(const std::vector<PrintColumn>& columns, const Box& table, int lineHeight) {
    std::vector<int> steps;
    for (const PrintColumn& column : columns) {
        const int middle = centreColumn(column.box);
        if (middle < table.left || middle > table.right || sharedRows(column.box, table) <= 0) continue;
        for (size_t i = 1; i < column.lines.size(); i++)
            if (const int step = stepTo(column.lines[i]).second; step > lineHeight) steps.push_back(step);
    }
    if (steps.empty()) return lineHeight;
    const auto few = steps.begin() + ptrdiff_t(steps.size() / 8);
    std::ranges::nth_element(steps, few);
    return *few;
}

Cells cellsOf(const std::vector<PrintLine>& lines, int step) {
    Cells cells;
    for (const PrintLine& line : lines) {
        const bool isNext = cells.empty() || 5 * stepTo(line).first > 6 * step + 2;
        if (isNext) cells.push_back(line);
        Box_Union(cells.back(), line);
    }
    return cells;
}

// Names, dates and sums, of two lines at most. Addresses stand in rows, too, but each is read by itself.
bool haveEntries(const PrintColumn& column, const Cells& cells) { return column.lines.size() < 3 * cells.size(); }

struct Ends {
    int alike = 0, others = 0;
};

void countEnds(const Cells& cells, const Cells& beside, int lineHeight, Ends& ends) {
    const int reach = std::max(lineHeight / 4, 1);
    for (size_t i = 2; i < cells.size(); i++) { // lists have heads, too
        const Box &above = cells[i - 1], &below = cells[i];
        if (beside.front().top > above.bottom || beside.back().bottom < below.top) continue;
        // The cells of a row stand at its top, its foot or its middle.
        const auto endAlike = [&](const Box& otherAbove, const Box& otherBelow) {
            return std::min(below.top, otherBelow.top) > std::max(above.bottom, otherAbove.bottom) &&
                   (std::abs(below.top - otherBelow.top) <= reach ||
                    std::abs(above.bottom - otherAbove.bottom) <= reach ||
                    std::abs(centreRow(below) - centreRow(otherBelow)) <= reach);
        };
        const bool isAlike = std::ranges::adjacent_find(beside, endAlike) != beside.end();
        (isAlike ? ends.alike : ends.others)++;
    }
}

} // namespace

RowsOfCells::RowsOfCells(const std::vector<PrintColumn>& columns) {
    for (const PrintColumn& left : columns)
        for (const PrintColumn& right : columns) {
            if (!mayShareRows(left, right)) continue;
            const Box table = spanOf(left, right);
            const int height = std::min(left.lineHeight, right.lineHeight);
            const int step = stepWithinCells(columns, table, height);
            const Cells leftCells = cellsOf(left.lines, step), rightCells = cellsOf(right.lines, step);
            if (!haveEntries(left, leftCells) && !haveEntries(right, rightCells)) continue;
            Ends ends;
            countEnds(leftCells, rightCells, height, ends);
            countEnds(rightCells, leftCells, height, ends);
            if (ends.alike > ends.others + 2) tables.push_back(table); // a single row may be one by chance
        }
}

bool RowsOfCells::hold(const PrintColumn& left, const PrintColumn& right) const {
    const Box both = spanOf(left, right);
    const int slack = std::min(left.lineHeight, right.lineHeight); // entries end anywhere
    return std::ranges::any_of(tables, [&](const Box& table) {
        return table.left - slack <= both.left && both.right <= table.right + slack &&
               2 * sharedRows(table, both) >= heightOf(both);
    });
}
