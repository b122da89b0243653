/*
 * Cuts the cells of a table further where only white and the print itself show columns and rows.
 * partColumns cuts at upright white that cells of one column share, areGroups tells whether enough
 * rows hold several entries each, and printedRows cuts such a row into one for each entry. Columns
 * of numbers guide all three, since their lines stand for entries while words may wrap. Cells are
 * kept at half the scale of the large image, on which the print is measured.
 */
#include "pipeline/tables/PrintedCells.h"

#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/text/PrintLines.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {

using CellTexts = std::vector<std::vector<PrintLine>>;

CellTexts textsOf(std::span<const Box> row, const Bitmap& large) {
    CellTexts texts;
    for (const Box& cell : row) texts.push_back(linesIn(large, atLargeScale(cell)));
    return texts;
}

// A single line is too little to tell, so it never counts as numbers.
bool areNumbers(const std::vector<PrintLine>& lines) { return lines.size() > 1 && !areWords(lines); }

// In the longest column of numbers. Most columns have as many: texts in narrow cells have any number of short lines.
size_t entriesIn(const CellTexts& texts) {
    size_t most = 0;
    for (const std::vector<PrintLine>& text : texts)
        if (areNumbers(text)) most = std::max(most, text.size());
    // The counts may differ by a fifth: with 10 entries, texts of 9 to 12 lines agree, one of 8
    // does not (50 > 48).
    const auto agrees = [most](const std::vector<PrintLine>& text) {
        return 5 * std::max(text.size(), most) <= 6 * std::min(text.size(), most);
    };
    const auto isEmpty = [](const std::vector<PrintLine>& text) { return text.empty(); };
    // Empty cells have no vote. More than half of the others must agree, or the result is 0, as it
    // is without numbers.
    return 2 * std::ranges::count_if(texts, agrees) > std::ssize(texts) - std::ranges::count_if(texts, isEmpty) ? most
                                                                                                                : 0;
}

// What is left of both where they meet
std::optional<ColumnSpan> meetingOf(const ColumnSpan& white, const std::vector<ColumnSpan>& others) {
    for (const ColumnSpan& other : others)
        if (other.first <= white.last && white.first <= other.last)
            return ColumnSpan{std::max(white.first, other.first), std::min(white.last, other.last)};
    return {};
}

// What parts the columns of a cell, when one of them is of numbers. A short head may stand wholly beside its numbers.
std::vector<ColumnSpan> guttersIn(const Box& cell, const Bitmap& large, int widestBlank) {
    const auto standInRow = [](const std::vector<PrintLine>& left, const std::vector<PrintLine>& right) {
        return std::ranges::any_of(left, [&](const PrintLine& line) {
            return std::ranges::any_of(right, [&](const PrintLine& other) { return sharedRows(line, other) > 0; });
        });
    };
    std::vector<ColumnSpan> white = whiteIn(large, cell, widestBlank), gutters;
    // An empty span at the right edge ends the last column, so that the loop handles it like the
    // others. It is taken off again after the loop.
    white.push_back({cell.right, cell.right});
    std::vector<PrintLine> last;
    bool hasNumbers = false;
    for (Box column = cell; const ColumnSpan& next : white) {
        column.right = next.first;
        std::vector<PrintLine> lines = linesIn(large, column);
        const bool areDots = 3 * usualHeight(lines) <= 2 * widestBlank; // before the entries of a list
        hasNumbers |= areNumbers(lines) && !areDots;
        // No line of this column shares rows with the one before, so the white between them is no
        // gutter. Their lines are put together, and the next column is compared with both.
        if (!gutters.empty() && !standInRow(last, lines)) {
            gutters.pop_back();
            lines.insert(lines.end(), last.begin(), last.end());
        }
        gutters.push_back(next);
        last = std::move(lines);
        column.left = next.last;
    }
    gutters.pop_back();
    return hasNumbers ? gutters : std::vector<ColumnSpan>();
}

} // namespace

// Right and bottom edges belong to the box, so they take the second of their two pixels: 10 to 19
// becomes 20 to 39.
Box atLargeScale(const Box& box) {
    return {.left = 2 * box.left, .top = 2 * box.top, .right = 2 * box.right + 1, .bottom = 2 * box.bottom + 1};
}

// The cells are replaced by their parts, each set standing where its cell stood, from left to
// right.
void partColumns(std::vector<Box>& cells, const Bitmap& large) {
    const int widestBlank = 3 * heightOfWords(large) / 4;
    std::vector<std::vector<ColumnSpan>> white;
    for (const Box& cell : cells) white.push_back(whiteIn(large, atLargeScale(cell), widestBlank));
    std::vector<Box> parts;
    for (size_t i = 0; i < cells.size(); i++) {
        parts.push_back(cells[i]);
        if (white[i].empty()) continue;
        // Cells whose left and right edges both differ by less than 3 pixels. The cell itself is
        // among them, so the column is never empty.
        std::vector<size_t> column;
        for (size_t j = 0; j < cells.size(); j++)
            if (std::abs(cells[j].left - cells[i].left) < 3 && std::abs(cells[j].right - cells[i].right) < 3)
                column.push_back(j);
        // The highest cell, likely to have the most lines, proposes the gutters for the whole
        // column.
        const size_t highest = *std::ranges::max_element(column, {}, [&](size_t j) { return Box_Height(cells[j]); });
        for (const ColumnSpan& gutter : guttersIn(atLargeScale(cells[highest]), large, widestBlank)) {
            std::optional<ColumnSpan> border = meetingOf(gutter, white[i]);
            if (!border) continue;
            // The cut narrows to the white shared with the other cells; one whose white does not
            // meet it is passed over. From 100 to 140, a cell with white from 110 to 130 leaves
            // 110 to 130.
            for (const size_t j : column) border = meetingOf(*border, white[j]).value_or(*border);
            Box behind = parts.back();
            // Half the sum is the middle, and half of that is at the scale of the cells: 110 and
            // 130 give 60, and the next part starts at 61.
            parts.back().right = (border->first + border->last) / 4;
            behind.left = parts.back().right + 1;
            parts.push_back(behind);
        }
    }
    cells = std::move(parts);
}

bool areGroups(std::span<const std::span<Box>> rows, const Bitmap& large) {
    // The first row, which may be a head, is not examined but counts in the total: of 5 rows, 3 of
    // the other 4 must be groups. There must be at least one row.
    return 2 * std::ranges::count_if(rows.subspan(1),
                                     [&](std::span<const Box> row) {
                                         const CellTexts texts = textsOf(row, large);
                                         const size_t entries = entriesIn(texts);
                                         return entries > 1 &&
                                                2 * std::ranges::count(texts, entries, &std::vector<PrintLine>::size) >
                                                    std::ssize(row);
                                     }) >=
           std::ssize(rows);
}

std::vector<Box> printedRows(std::span<const Box> group, const Bitmap& large, size_t fewest) {
    const CellTexts texts = textsOf(group, large);
    const size_t entries = entriesIn(texts);
    if (entries < 2) return {group.begin(), group.end()};
    std::vector<PrintLine> lines;
    // Texts with fewer lines, such as the name of a group, are left out: standing between two
    // entries, they could bridge the white that parts them.
    for (const std::vector<PrintLine>& text : texts)
        if (text.size() >= entries) lines.insert(lines.end(), text.begin(), text.end());
    std::ranges::stable_sort(lines, {}, &Box::top);
    std::vector<Box> bands;
    for (const PrintLine& line : lines)
        if (bands.empty() || line.top > bands.back().bottom)
            bands.push_back(line);
        else
            Box_Union(bands.back(), line);
    std::vector<int> borders; // at the middle scale
    // A band that ends at 40 and one that begins at 60 on the large image give a border at 25.
    for (size_t i = 1; i < bands.size(); i++) borders.push_back((bands[i - 1].bottom + bands[i].top) / 4);
    // Fewer rows than the caller asks for leave the group uncut.
    if (borders.size() + 1 < fewest) return {group.begin(), group.end()};
    // Lies below all cells, being at the large scale, so the last row keeps the bottom of its
    // cells.
    borders.push_back(large.height);
    std::vector<Box> cells;
    for (int top = 0; const int border : borders) {
        for (size_t i = 0; i < group.size(); i++) {
            Box cell = group[i];
            // A first cell with too few lines spans all rows of the group: it is added once,
            // uncut, with the first of them.
            const bool namesGroup = i == 0 && texts[i].size() < entries;
            if (namesGroup && top) continue;
            if (!namesGroup) {
                cell.top = std::max(cell.top, top);
                cell.bottom = std::min(cell.bottom, border);
            }
            cells.push_back(cell);
        }
        top = border + 1;
    }
    return cells;
}
