/*
 * Keeps the course of a text line as row ranges at certain columns and answers which rows it takes
 * at or between columns. Lookups rely on the path having a point. Absorb joins two lines,
 * fragments and path alike, and the free functions measure plain sets of fragments.
 */
#include "fragments/strips/WorkingGroupRecord.h"

#include "fragments/bands/DeskewedRows.h"
#include "imaging/Median.h"

#include <algorithm>

namespace {

RowRange united(RowRange a, RowRange b) { return {std::min(a.top, b.top), std::max(a.bottom, b.bottom)}; }

}

RowRange WorkingGroupRecord::PointNear(int column) const {
    const auto after = path.lower_bound(column);
    if (after == path.end()) return path.rbegin()->second;
    if (after == path.begin()) return after->second;
    const auto before = std::prev(after);
    // Halfway between two points, the later one is taken.
    return column - before->first < after->first - column ? before->second : after->second;
}

RowRange WorkingGroupRecord::RowRangeBetween(int firstColumn, int lastColumn) const {
    auto point = path.upper_bound(firstColumn);
    // Begins at the last point not right of the first column, so that the stretch before the next
    // point is covered.
    if (point != path.begin()) --point;
    RowRange rows = point->second;
    while (point->first < lastColumn && ++point != path.end()) rows = united(rows, point->second);
    return rows;
}

RowRange WorkingGroupRecord::band(int firstColumn, int lastColumn) const {
    return united(PointNear(firstColumn), PointNear(lastColumn));
}

void WorkingGroupRecord::Absorb(WorkingGroupRecord& other) {
    fragments.insert(fragments.end(), other.fragments.begin(), other.fragments.end());
    other.fragments.clear();
    peak += other.peak;
    const int first = firstPoint().column, last = LastPoint().column;
    // Built apart, because PointNear must still see the old path while points are added.
    std::map<int, RowRange> both = path;
    for (const auto& [column, rows] : other.path)
        both[column] = column < first || column > last ? rows : united(rows, PointNear(column));
    path = std::move(both);
}

RowRange deskewedRows(const OCR::FragmentVector& fragments) {
    // A range without rows, as its bottom is above its top.
    if (fragments.empty()) return {0, -1};
    RowRange rows = deskewedRows(*fragments.front());
    for (const auto& fragment : fragments) rows = united(rows, deskewedRows(*fragment));
    return rows;
}

int medianHeight(const OCR::FragmentVector& fragments) {
    std::vector<int> heights;
    for (const auto& fragment : fragments) heights.push_back(Box_Height(fragment->box));
    if (heights.empty()) return 0;
    return medianOf(heights);
}
