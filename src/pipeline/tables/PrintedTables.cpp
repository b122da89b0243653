#include "pipeline/tables/PrintedTables.h"

#include "imaging/rects/BoxSize.h"

#include <algorithm>

namespace {

class Search {
public:
    Search(const Bitmap& print, const Bitmap& levelRulings)
        : rulings(levelRulings), widths(print), lines(tableLinesOf(print, widths)) {}

    std::vector<PrintedTable> tables() {
        findTables(0, lines.size());
        return std::move(found);
    }

private:
    struct Table {
        size_t first, end;
        White white;
        int score = 0;
    };

    bool areNear(size_t above) const { return lines[above + 1].box.top - lines[above].box.bottom <= 4 * widths.height; }

    bool isWhole(const TableLine& line) const { return common(line.white, line.white, widths.wide).size() < 3; }

    // The heading of a group of rows may reach over several columns, but not over all.
    White whiteWith(const TableLine& line, const White& white, int narrowest) const {
        White both = common(white, line.white, narrowest);
        const bool isHeading = both.size() > 2 && both.size() < white.size() && isWhole(line);
        return isHeading ? white : both;
    }

    // The lines that stand in the same columns: many lines, or many columns
    Table largestTable(size_t begin, size_t end) const {
        Table best{};
        for (size_t first = begin; first < end; first++) {
            White white = common(lines[first].white, lines[first].white, widths.wide);
            if (white.size() < 3) continue;
            int divided = 0;
            for (size_t last = first; last < end; last++) {
                if (last > first && !areNear(last - 1)) break;
                white = whiteWith(lines[last], white, widths.wide);
                if (white.size() < 3) break;
                if (countCells(lines[last], white) < 2) continue;
                const int score = divided++ * (int(white.size()) - 2);
                constexpr int byChance = 2; // so many lines of words may happen to be in step
                if (divided > byChance && score > best.score) best = {first, last + 1, white, score};
            }
        }
        return best;
    }

    // What the line leaves white between the columns, where it is wider than the blanks within them
    White gutterBeside(const White& gutters, const TableLine& line) const {
        const auto shared = [](const ColumnSpan& a, const ColumnSpan& b) {
            return ColumnSpan{std::max(a.first, b.first), std::min(a.last, b.last)};
        };
        int widestBlank = widths.narrow - 1;
        for (const ColumnSpan& blank : std::span(line.white).subspan(1, line.white.size() - 2))
            if (common(gutters, {blank}, widths.least).empty()) widestBlank = std::max(widestBlank, widthOf(blank));
        White white{shared(gutters.front(), line.white.front())};
        for (const ColumnSpan& gutter : std::span(gutters).subspan(1, gutters.size() - 2)) {
            const ColumnSpan& beside = *std::ranges::max_element(
                line.white, {}, [&](const ColumnSpan& blank) { return widthOf(shared(gutter, blank)); });
            const ColumnSpan both = shared(gutter, beside);
            if (widthOf(beside) > widestBlank && widthOf(both) >= widths.least) white.push_back(both);
        }
        white.push_back(shared(gutters.back(), line.white.back()));
        return white;
    }

    // Lines that keep to the columns, also behind a few that don't
    void grow(Table& table, size_t begin, size_t end) const {
        constexpr size_t mostBetween = 2;
        const auto fits = [&](size_t i) {
            White white = gutterBeside(table.white, lines[i]);
            if (white.size() != table.white.size() || countCells(lines[i], white) < 2) return false;
            table.white = std::move(white);
            return true;
        };
        for (size_t i = table.end; i < std::min(end, table.end + mostBetween + 1) && areNear(i - 1); i++)
            if (fits(i)) table.end = i + 1;
        for (size_t i = table.first; i-- > begin && i + mostBetween + 1 >= table.first && areNear(i);)
            if (fits(i) || isHeading(lines[i], table.white)) table.first = i;
        while (table.first > begin && isShortHead(table, table.first - 1)) table.first--;
    }

    // In one column, and nearer to the rows below than to what is above
    bool isShortHead(const Table& table, size_t i) const {
        const TableLine& line = lines[i];
        const int above = i ? line.box.top - lines[i - 1].box.bottom : 4 * widths.height,
                  below = lines[i + 1].box.top - line.box.bottom;
        return common(table.white, line.white, widths.least).size() == table.white.size() &&
               countCells(line, table.white) == 1 && below < above && 2 * below <= 3 * widths.height;
    }

    // Its entries stand over several columns each.
    bool isHeading(const TableLine& line, const White& white) const {
        const White own = common(line.white, line.white, widths.wide);
        return own.size() > 2 && common(own, white, widths.narrow).size() >= own.size();
    }

    void findTables(size_t begin, size_t end) {
        constexpr int leastScore = 3;
        Table table = largestTable(begin, end);
        if (table.score < leastScore) return;
        narrowGutters(table);
        grow(table, begin, end);
        dropStrokes(table);
        findTables(begin, table.first);
        if (table.white.size() > 2 && !isList(table))
            found.push_back(cellsOf(linesOf(table), table.white, rulings, widths));
        findTables(table.end, end);
    }

    std::span<const TableLine> linesOf(const Table& table) const {
        return std::span(lines).subspan(table.first, table.end - table.first);
    }

    // In many lines, blanks don't stand below each other by chance.
    void narrowGutters(Table& table) const {
        constexpr size_t manyLines = 5;
        if (linesOf(table).size() < manyLines) return;
        table.white = lines[table.first].white;
        for (const TableLine& line : linesOf(table)) table.white = whiteWith(line, table.white, widths.narrow);
    }

    // Colons and what is left of rulings are no columns. Neither is what only one line has, nor what shares no line
    // with the column behind it, as a heading beside its numbers.
    void dropStrokes(Table& table) const {
        constexpr size_t manyLines = 5;
        White& white = table.white;
        const std::span<const TableLine> rows = linesOf(table);
        const auto countRows = [&](const White& columns) {
            return std::ranges::count_if(
                rows, [&](const TableLine& line) { return countCells(line, columns) + 1 == columns.size(); });
        };
        for (size_t i = 1; i < white.size() && white.size() > 2;) {
            const bool isLast = i + 1 == white.size();
            const bool isStroke = 4 * (white[i].first - white[i - 1].last - 1) <= widths.height ||
                                  (rows.size() >= manyLines && countRows({white[i - 1], white[i]}) < 2);
            const bool isLeftNarrower = i > 1 && (isLast || widthOf(white[i - 1]) < widthOf(white[i]));
            if (isStroke)
                white.erase(white.begin() + ptrdiff_t(i) - isLeftNarrower);
            else if (!isLast && !countRows({white[i - 1], white[i], white[i + 1]}))
                white.erase(white.begin() + ptrdiff_t(i));
            else
                i++;
        }
    }

    // Bullets or numbers before text
    bool isList(const Table& table) const {
        return table.white.size() == 3 && table.white[1].first - table.white[0].last <= 3 * widths.height;
    }

    const Bitmap& rulings;
    const WhiteWidths widths;
    const std::vector<TableLine> lines;
    std::vector<PrintedTable> found;
};

} // namespace

std::vector<PrintedTable> tablesAmong(const Bitmap& print, const Bitmap& levelRulings) {
    return Search(print, levelRulings).tables();
}
