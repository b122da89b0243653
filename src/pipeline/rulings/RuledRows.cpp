// A table may have a ruling below each row, and none between its columns. Where its cells hold texts, the white between
// these parts them as upright rulings would.

#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/rulings/RulingMasks.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Rulings that end at 40 and begin at 60 leave the rows 41 to 59. A ruling paired with itself
// gives a box that ends before it begins, which columnsOf turns down.
Box between(const Box& upper, const Box& lower) {
    return {.left = upper.left, .top = upper.bottom + 1, .right = upper.right, .bottom = lower.top - 1};
}

// Some cells have many more lines than others.
bool holdsTexts(const Bitmap& large, const Box& row, std::vector<Box> cells) {
    std::vector<size_t> lines;
    for (Box& cell : cells) {
        cell.top = 2 * row.top;
        cell.bottom = 2 * row.bottom + 1;
        // Empty cells are left out, or one of them would make any row look uneven.
        if (const size_t inCell = linesIn(large, cell).size()) lines.push_back(inCell);
    }
    // Cells of 1 and 2 lines pass, cells of 2 and 3 do not. A single filled cell never passes.
    return !lines.empty() && 2 * std::ranges::min(lines) <= std::ranges::max(lines);
}

} // namespace

Bitmap whiteBetweenCells(const RulingMasks& rulings, const Bitmap& large) {
    constexpr size_t fewestRows = 3; // with the heads
    Bitmap white = blankLike(rulings.vertical);
    if (Bm_IsEmpty(rulings.horizontal)) return white;
    // Typed numbers have blanks half a letter wide.
    const int widestBlank = heightOfWords(large) * 3 / 5, slack = Eng_Page().xDpi / 25 >> Pg_ScaleLevelX(1);
    // The mask has half the resolution of the large image, so the rows are doubled here, and the
    // columns come back in pixels of the large image.
    const auto columnsOf = [&](const Box& rows) {
        const bool isOpen = rows.top < rows.bottom && Bm_IsEmpty(partOf(rulings.vertical, rows));
        const Box onLarge{
            .left = 2 * rows.left, .top = 2 * rows.top, .right = 2 * rows.right + 1, .bottom = 2 * rows.bottom + 1};
        return isOpen ? columnsIn(large, onLarge, widestBlank) : std::vector<Box>();
    };
    std::vector<Box> level = piecesOf(rulings.horizontal);
    std::ranges::stable_sort(level, {}, &Box::top);
    while (level.size() > fewestRows) {
        // A copy, as isAsLong still reads it while the erasing below moves the elements of the
        // list.
        const Box first = level[0];
        const auto isAsLong = [&](const Box& other) {
            return std::abs(other.left - first.left) <= slack && std::abs(other.right - first.right) <= slack;
        };
        std::vector<Box> columns, table{first};
        for (const Box& next : level) {
            // Looks at all the rows from the first ruling down, not just the last one, so the
            // columns that are kept are open over the whole table.
            std::vector<Box> shared = isAsLong(next) ? columnsOf(between(first, next)) : std::vector<Box>();
            if (shared.size() < 2) continue;
            columns = std::move(shared);
            table.push_back(next);
        }
        size_t texts = 0;
        for (size_t i = 1; i < table.size(); i++) texts += holdsTexts(large, between(table[i - 1], table[i]), columns);
        // At least half of the rows must hold texts: with four rulings, two of the three rows.
        if (table.size() > fewestRows && 2 * texts + 1 >= table.size())
            for (size_t i = 1; i < columns.size(); i++) {
                // Halved once for the middle and once for the mask: a gap from 200 to 240 gives
                // 110.
                const int x = (columns[i - 1].right + columns[i].left) / 4;
                for (int y = first.bottom; y <= table.back().top; y++) Bm_SetBitRange(white.row(y), x, x);
            }
        // The first ruling goes in every round, even if no table was found, so the loop ends.
        // Rulings of other lengths, and those further down, may still begin a table.
        std::erase_if(level, [&](const Box& ruling) { return isAsLong(ruling) && ruling.top <= table.back().top; });
    }
    return white;
}
