/*
 * Turns the lines of a table into rows of cells. Each line is first cut into cells by the columns
 * its words stand in; then RowSeparation, which has measured all lines of the table, decides for
 * each whether it begins a row or continues the last one. The words of a continuing line are moved
 * into the cells they stand under. The measuring must therefore be done before the first line is
 * joined to a row.
 */
#include "output/TabRow.h"

#include "format/CharacterWidths.h"
#include "format/tables/TabSetLines.h"
#include "output/PageUnits.h"
#include "output/WordPlaces.h"
#include "text/ActiveChars.h"
#include "text/CharTable.h"

#include <algorithm>
#include <cstdlib>

namespace {

// The last one that starts left of the place
int columnAt(int x, const TabSet& set) {
    // The search leaves out the first entry, so a place left of all columns still gives column 0.
    // With columns at 100, 300 and 500, 350 gives 1. The set needs at least one entry.
    const auto behind = std::ranges::find_if(set.entries.begin() + 1, set.entries.end(),
                                             [x](const TabEntry& entry) { return entry.left > x; });
    return int(behind - set.entries.begin()) - 1;
}

} // namespace

TabRow tabRowOf(PageLine& line, const TabSet& set) {
    TabRow cells;
    LineWord word = firstWordOf(line);
    if (!word.gapAfter) { // a row of dashes may run through all columns
        // Both ends are drawn in a little, so that a word reaching just over the edge of a column
        // doesn't count as standing in it. Half the width is the most, or the ends would cross.
        const int slight = std::min((word.right - word.left) / 2, quarters(16, line));
        return {{columnAt(word.left + slight, set), columnAt(word.right - slight, set), {{&line, {word}}}}};
    }
    do {
        const int column = columnAt((word.left + word.right) / 2, set);
        // A heading of several columns goes on across the white between them with ordinary blanks.
        const bool goesOn = !cells.empty() && (column <= cells.back().lastColumn ||
                                               (!word.gapBefore->gapFlags && isBlank(*word.gapBefore)));
        // Only the first word of the line meets an empty list, so gapBefore is not looked at where
        // there is none.
        if (!goesOn) cells.push_back({column, column, {{&line, {}}}});
        cells.back().lastColumn = std::max(cells.back().lastColumn, column);
        cells.back().lines[0].words.push_back(word);
    } while (moveToNextWord(line, word));
    return cells;
}

namespace {

// The first cell of the row that shares a column with this one, or null: 1 to 2 and 2 to 3 share
// column 2.
TabRowCell* cellAbove(const TabRowCell& cell, TabRow& row) {
    const auto above = std::ranges::find_if(row, [&cell](const TabRowCell& other) {
        return other.firstColumn <= cell.lastColumn && cell.firstColumn <= other.lastColumn;
    });
    return above == row.end() ? nullptr : &*above;
}

bool beginsSmall(const TabRow& line) {
    return std::ranges::all_of(line, [](const TabRowCell& cell) {
        const CellLine& text = cell.lines[0];
        return Lang_CharHasFlags(Fa_CharAt(*text.line, text.words[0].firstChar), Char::Small);
    });
}

// Tells the further lines of cells from new rows.
class RowSeparation {
public:
    RowSeparation(const std::vector<TabRow>& lines, size_t columnCount) {
        std::vector<int> distances;
        int ruled = 0;
        for (size_t i = 1; i < lines.size(); i++) {
            // With 4 columns, a line of 2 cells is left out and one of 3 is measured.
            if (2 * lines[i].size() <= columnCount) continue; // it may be part of a row
            const PageLine &above = lineOf(lines[i - 1]), &line = lineOf(lines[i]);
            distances.push_back(baselineOnPage(line) - baselineOnPage(above));
            ruled += isRulingBetween(above, line);
            rowsBeginLarge = rowsBeginLarge && !beginsSmall(lines[i]);
        }
        // Then distance stays 0 and only small first letters can join lines to a row.
        if (distances.empty()) return;
        // Four rulings in five distances are enough.
        areRuled = 10 * ruled >= 8 * int(distances.size());
        distance = lowerMedian(distances);
    }

    // A line with fewer cells than the row above it, none of them under white
    bool isWithin(const TabRow& line, TabRow& row) const {
        const bool fits = line.size() < row.size() &&
                          std::ranges::all_of(line, [&row](const TabRowCell& cell) { return cellAbove(cell, row); });
        if (!fits) return false;
        const PageLine& above = lastLineOf(row);
        if (isRulingBetween(above, lineOf(line))) return false;
        // No ruling lies between them here, so in a ruled table the line must belong to the row.
        // Otherwise it has to be close or begin small: at a row distance of 40, 33 is close, 34 is
        // not.
        return areRuled || 100 * (baselineOnPage(lineOf(line)) - baselineOnPage(above)) < 85 * distance ||
               (rowsBeginLarge && beginsSmall(line));
    }

private:
    static const PageLine& lineOf(const TabRow& row) { return *row[0].lines[0].line; }

    bool areRuled = false, rowsBeginLarge = true;
    int distance = 0; // between rows
};

} // namespace

const PageLine& lastLineOf(const TabRow& row) {
    const auto last = [](const TabRowCell& cell) { return cell.lines.back().line; };
    // Cells of a row may have different numbers of lines, so the last cell need not hold the
    // lowest one.
    return *last(*std::ranges::max_element(row, {}, [&](const TabRowCell& cell) { return last(cell)->index; }));
}

bool isRulingBetween(const PageLine& upper, const PageLine& lower) {
    const int middle = upper.block->originX + (upper.left + upper.right) / 2;
    return std::ranges::any_of(Out_PageModel().rulings, [&](const PageRuling& ruling) {
        return ruling.horizontal && std::abs(ruling.x - middle) < ruling.length / 2 &&
               ruling.y > baselineOnPage(upper) && ruling.y < baselineOnPage(lower) && !isPartOfLine(ruling);
    });
}

std::vector<TabRow> tabRowsOf(std::span<const TabSet* const> sets) {
    std::vector<TabRow> lines, rows;
    for (const TabSet* set : sets)
        for (PageLine* line = set->firstLine; line && line->index <= set->lastLine->index; line = Fa_NextLine(line))
            if (!(line->formatFlags & FormatFlag::Written)) lines.push_back(tabRowOf(*line, *set));
    // The sets share their columns, so the first one's count holds for all. There must be at least
    // one set.
    const RowSeparation separation(lines, sets[0]->entries.size());
    for (TabRow& line : lines) {
        if (rows.empty() || !separation.isWithin(line, rows.back())) {
            rows.push_back(std::move(line));
            continue;
        }
        // isWithin has found a cell above for each of these, so cellAbove gives no null.
        for (TabRowCell& cell : line) cellAbove(cell, rows.back())->lines.push_back(std::move(cell.lines[0]));
    }
    return rows;
}
