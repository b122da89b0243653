#include "pipeline/text/Cards.h"

#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/text/PrintLines.h"

#include <algorithm>
#include <cstdlib>

namespace {

// With more white between them than within them
std::vector<Box> rowsOf(const Bitmap& print, int lineHeight) {
    std::vector<Box> rows;
    for (const PrintLine& line : linesIn(print, wholeOf(print))) {
        if (rows.empty() || line.top - rows.back().bottom > 2 * lineHeight) rows.emplace_back();
        Box_Union(rows.back(), line);
    }
    return rows;
}

// The longest run of rows with white in them that are as far from each other
std::vector<Box> evenRows(const Bitmap& print, int lineHeight) {
    std::vector<Box> longest, run;
    const auto isLike = [&](int distance, int before) { return std::abs(distance - before) <= lineHeight; };
    for (const Box& row : rowsOf(print, lineHeight)) {
        if (columnsIn(print, row, 2 * lineHeight).size() < 2) {
            run.clear();
            continue;
        }
        if (run.size() > 1) {
            const Box &last = run.back(), &before = run[run.size() - 2];
            if (!isLike(row.top - last.top, last.top - before.top) &&
                !isLike(row.top - last.bottom, last.top - before.bottom))
                run.assign({last});
        }
        run.push_back(row);
        if (run.size() > longest.size()) longest = run;
    }
    return longest;
}

} // namespace

std::vector<Box> cardsOn(const Bitmap& print, int lineHeight) {
    constexpr size_t fewestRows = 3;
    const std::vector<Box> rows = evenRows(print, lineHeight);
    if (rows.size() < fewestRows) return {};
    const std::vector<Box> columns = columnsIn(print, boxAround(rows), 2 * lineHeight);
    const auto hasWords = [&](const Box& column) { return areWords(linesIn(print, column)); };
    if (columns.size() < 2 || !std::ranges::all_of(columns, hasWords)) return {};
    std::vector<Box> cards;
    for (const Box& row : rows)
        for (const Box& column : columns) {
            const Box place{.left = column.left, .top = row.top, .right = column.right, .bottom = row.bottom};
            const std::vector<PrintLine> text = linesIn(print, place);
            if (text.empty() && &row == &rows.back()) continue;
            const bool hasWhiteWithin = rowsOf(partOf(print, place), lineHeight).size() > 1; // as below heads of tables
            if (text.size() < 2 || text[0].top - row.top > lineHeight || hasWhiteWithin) return {};
            cards.push_back(clipped(grownBy(boxAround(text), 2), wholeOf(print)));
        }
    return cards;
}
