#include "output/TabRow.h"

#include "format/CharacterWidths.h"

#include <algorithm>

namespace {

// The last column that starts left of the word's middle
int columnOf(const LineWord& word, const TabSet& set) {
    const int middle = (word.left + word.right) / 2;
    const auto behind = std::ranges::find_if(set.entries.begin() + 1, set.entries.end(),
                                             [middle](const TabEntry& entry) { return entry.left > middle; });
    return int(behind - set.entries.begin()) - 1;
}

// A heading of several columns goes on across the white between them with ordinary blanks.
bool isBlank(const WhiteMarkup& gap) {
    constexpr int widestBlank = 6; // quarters of a character
    return !gap.gapFlags && !gap.leader[0] &&
           Fa_ScaleToUnit(gap.gapRight - gap.gapLeft, gap.line->formatFont) < widestBlank;
}

} // namespace

std::vector<TabRowCell> tabRowCells(const PageLine& line, const TabSet& set) {
    std::vector<TabRowCell> cells;
    LineWord word = firstWordOf(line);
    do {
        const int column = columnOf(word, set);
        const bool goesOn = !cells.empty() && (column <= cells.back().lastColumn || isBlank(*word.gapBefore));
        if (!goesOn) cells.push_back({column, column, {}});
        cells.back().lastColumn = std::max(cells.back().lastColumn, column);
        cells.back().words.push_back(word);
    } while (moveToNextWord(line, word));
    return cells;
}
