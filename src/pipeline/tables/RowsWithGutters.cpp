/*
 * Tells whether rows of words form a table, by the white that runs down between their words. The
 * constructor puts a box around all words and then finds the columns in it, each with its cells
 * from top to bottom. The test for a table reads only these columns and the rows: enough rows need
 * cells in several columns, enough columns need a straight edge, and running text or long lists
 * side by side speak against it.
 */
#include "pipeline/tables/RowsWithGutters.h"

#include "imaging/Median.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/text/PrintLines.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <optional>

namespace {

// The cell reaches from the first word that touches the column to the furthest right edge, so
// words have to come from left to right. A word across the white counts whole in both columns.
std::optional<Span> cellAt(const WordRow& row, const Span& column) {
    std::optional<Span> cell;
    for (const Box& word : row.words)
        if (overlap(spanOf(word), column))
            cell = cell ? Span{cell->left, std::max(cell->right, word.right)} : spanOf(word);
    return cell;
}

} // namespace

RowsWithGutters::RowsWithGutters(std::span<const WordRow> theRows, int lineHeight) : rows(theRows), height(lineHeight) {
    for (const WordRow& row : rows)
        for (const Box& word : row.words) Box_Union(box, word);
    findColumns();
}

bool RowsWithGutters::areTable() const {
    const ptrdiff_t fewestRows = columns.size() > 2 ? 4 : 6; // two columns may stand beside each other by chance
    const auto filled = std::ranges::count_if(rows, [&](const WordRow& row) { return hasCells(row); });
    const auto aligned = std::ranges::count_if(columns, [&](const Column& column) { return isAligned(column); });
    const auto texts = std::ranges::count_if(columns, [&](const Column& column) { return isText(column); });
    // The lists come last for a reason: they read the second column, and a row counts as filled
    // only where there are two.
    return filled >= fewestRows && 2 * filled >= ptrdiff_t(rows.size()) && 2 * aligned >= ptrdiff_t(columns.size()) &&
           texts < 2 && !areLists();
}

// A few rows, such as headings, may run across the white between columns.
void RowsWithGutters::findColumns() {
    std::vector<int> ink(size_t(widthOf(spanOf(box))));
    for (const WordRow& row : rows)
        for (const Box& word : row.words)
            for (int x = word.left; x <= word.right; x++) ink[size_t(x - box.left)]++;
    // With 25 rows, two may cross a place that still counts as white, and a ruling counts from 13
    // on. Below ten rows none may cross.
    const int fewRows = int(rows.size()) / 10, mostRows = int(rows.size()) / 2 + 1;
    // Starts as wide white, so that the first ink opens a column and there is one to extend below.
    int white = height;
    for (int x = box.left; x <= box.right; x++) {
        if (ink[size_t(x - box.left)] <= fewRows) {
            const Span place{x - 1, x + 1};
            const auto ruled = std::ranges::count_if(rows, [&](const WordRow& row) { return isRuled(place, row); });
            // A ruling parts columns at once, however narrow the white around it.
            white += ruled >= mostRows ? height : 1;
            continue;
        }
        if (white >= height) columns.push_back({{x, x}, {}});
        columns.back().place.right = x;
        white = 0;
    }
    for (Column& column : columns)
        for (const WordRow& row : rows)
            if (const std::optional<Span> cell = cellAt(row, column.place)) column.cells.push_back(*cell);
}

bool RowsWithGutters::hasCells(const WordRow& row) const {
    return std::ranges::count_if(columns, [&](const Column& column) { return cellAt(row, column.place).has_value(); }) >
           1;
}

// At the left or at the right
bool RowsWithGutters::isAligned(const Column& column) const {
    const auto isStraight = [&](int Span::*edge) {
        const int usual = medianOf(column.cells, edge);
        const auto isNear = [&](const Span& cell) { return 2 * std::abs(cell.*edge - usual) <= height; };
        return 10 * std::ranges::count_if(column.cells, isNear) >= 7 * ptrdiff_t(column.cells.size());
    };
    return isStraight(&Span::left) || isStraight(&Span::right);
}

bool RowsWithGutters::isText(const Column& column) const {
    std::vector<PrintLine> lines;
    // All lines get the same height and place, so only their left and right ends can tell.
    for (const Span& cell : column.cells)
        lines.push_back({.left = cell.left, .top = 0, .right = cell.right, .bottom = height - 1});
    return isRunningText(lines);
}

// Two columns with more white between them than entries of a table have
bool RowsWithGutters::areHalvesOfPage() const {
    if (columns.size() != 2) return false;
    const Span &left = columns[0].place, &right = columns[1].place;
    // A left column 200 wide needs more than 100 of white behind it.
    return 2 * (right.left - left.right) > widthOf(left);
}

// Long columns that are all alike, at even distances, such as those of an index, are read one after the other.
bool RowsWithGutters::areLists() const {
    const size_t fewestLines = areHalvesOfPage() ? 6 : 12;
    int narrowest = INT_MAX, widest = 0;
    for (const Column& column : columns) {
        if (column.cells.size() < fewestLines) return false;
        const int width = medianOf(column.cells, [](const Span& cell) { return widthOf(cell); });
        narrowest = std::min(narrowest, width);
        widest = std::max(widest, width);
    }
    // Short entries are those of a table, and so are uneven widths: 100 beside 139 passes as
    // alike, 100 beside 140 does not.
    if (2 * narrowest <= widthOfEntry(height) || 5 * widest >= 7 * narrowest) return false;
    const int distance = columns[1].place.left - columns[0].place.left;
    for (size_t i = 2; i < columns.size(); i++)
        if (std::abs(columns[i].place.left - columns[i - 1].place.left - distance) > height) return false;
    return true;
}
