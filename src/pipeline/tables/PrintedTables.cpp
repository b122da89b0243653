#include "pipeline/tables/PrintedTables.h"

#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/RasterOperations.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/text/PrintLines.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <ranges>

namespace {

class Search {
public:
    Search(const Bitmap& print, Rulings& given)
        : rulings(given), widths(print), lines(tableLinesOf(withoutNames(print), widths)) {}

    std::vector<PrintedTable> tables() {
        if (rulings.between.empty())
            findTables(0, lines.size());
        else if (!lines.empty())
            found.push_back(ruledTable());
        return std::move(found);
    }

private:
    // They are taken off the print, as they stand beside the white between rows.
    Bitmap withoutNames(const Bitmap& print) {
        std::vector<Box>& boxes = rulings.between;
        if (boxes.empty()) return withoutHeadNames(print);
        dropCaptions(print);
        const int slack = widths.height / 2;
        const auto isName = [&](const Box& box) {
            const std::vector<PrintLine> lines = linesIn(print, box);
            bool isFirst = true, isBesideMore = false;
            for (const Box& other : boxes) {
                if (sharedRows(other, box) <= slack) continue;
                if (other.top > box.top + slack) return true;
                isFirst &= other.right >= box.left;
                isBesideMore |= linesIn(print, other).size() > lines.size();
            }
            const auto isBlank = [&](const PrintLine& a, const PrintLine& b) {
                return b.top - a.bottom > widths.height;
            };
            return isFirst && isBesideMore && !lines.empty() &&
                   std::ranges::adjacent_find(lines, isBlank) == lines.end();
        };
        std::vector<Box> others;
        std::ranges::partition_copy(boxes, std::back_inserter(rulings.names), std::back_inserter(others), isName);
        boxes = std::move(others);
        Bitmap rest = blankLike(print);
        for (const Box& box : boxes) {
            const Box part = clipped(box, wholeOf(print));
            Bm_CopyRect(print, part, rest, {part.left, part.top});
        }
        return rest;
    }

    // Titles, units and notes stand above and below the rows of a table, and reach over all of its columns. In a form,
    // which has fewer, a field may do so.
    void dropCaptions(const Bitmap& print) {
        std::vector<Box>& boxes = rulings.between;
        const auto countBeside = [&](const Box& box) {
            return std::ranges::count_if(boxes, [&](const Box& other) { return sharedRows(box, other) > 0; });
        };
        const auto isRow = [&](const Box& box) {
            return countBeside(box) > 1 || columnsIn(print, clipped(box, wholeOf(print)), widths.wide).size() > 1;
        };
        const auto last = std::find_if(boxes.rbegin(), boxes.rend(), isRow).base();
        if (last == boxes.begin()) return;
        if (countBeside(last[-1]) > 2) boxes.erase(last, boxes.end());
        const auto first = std::ranges::find_if(boxes, isRow);
        if (countBeside(*first) > 2) boxes.erase(boxes.begin(), first);
    }

    // "Region" beside the names of several columns and the ruling below these
    Bitmap withoutHeadNames(const Bitmap& print) {
        Bitmap rest = copyOf(print);
        const int height = widths.height;
        for (const Box& ruling : piecesOf(rulings.level)) {
            const int y = centreRow(ruling);
            const Box beside{.left = 0, .top = y - height, .right = print.width - 1, .bottom = y + height};
            for (const Box& column : columnsIn(rest, clipped(beside, wholeOf(print)), widths.wide))
                for (const PrintLine& line : linesIn(rest, column)) {
                    if (line.top + height / 4 >= y || line.bottom - height / 4 <= y) continue;
                    rulings.names.push_back(line);
                    for (int row = line.top; row <= line.bottom; row++)
                        Bm_ClearBitRange(rest.row(row), line.left, line.right);
                }
        }
        return rest;
    }

    PrintedTable ruledTable() {
        const auto isHead = [&](const TableLine& line) { return centreRow(line.box) <= rulings.between[0].bottom; };
        const auto heads = size_t(std::ranges::count_if(lines, isHead));
        const std::span rows = std::span(lines).subspan(heads);
        White ofRows = largestTable(heads, lines.size()).white;
        if (ofRows.empty()) ofRows = {lines[0].white.front(), lines[0].white.back()};
        White white = ofRows;
        for (const TableLine& line : std::span(lines).first(heads))
            if (White beside = gutterBeside(white, line); beside.size() == white.size()) white = std::move(beside);
        for (size_t i = 1; i + 1 < white.size();)
            if (partsRuledColumn(rows, ofRows, i))
                i++;
            else
                for (White* gutters : {&ofRows, &white}) gutters->erase(gutters->begin() + ptrdiff_t(i));
        return cellsOf(lines, white, rulings, widths);
    }

    // Whether most rows have print at both sides, up to the next ruling or gutter. Typed blanks may stand below each
    // other in some of the rows between two rulings.
    bool partsRuledColumn(std::span<const TableLine> rows, const White& white, size_t place) const {
        const ColumnSpan& gutter = white[place];
        const bool isNarrow = 2 * widthOf(gutter) <= 3 * widths.height;
        size_t one = 0, both = 0;
        for (const Box& box : rulings.between) {
            const int left = std::max(box.left, white[place - 1].last),
                      right = std::min(box.right, white[place + 1].first);
            size_t parted = 0, across = 0;
            for (const TableLine& row : rows) {
                const Box gap{.left = gutter.first, .top = row.box.top, .right = gutter.last, .bottom = row.box.bottom};
                if (!hasMiddleIn(gap, box)) continue;
                if (common({gutter}, row.white, widths.least).empty()) {
                    across++;
                    continue;
                }
                const size_t count = entriesBetween({&row, 1}, left, gutter.first).size() +
                                     entriesBetween({&row, 1}, gutter.last, right).size();
                one += count == 1;
                parted += count == 2;
            }
            (isNarrow && across ? one : both) += parted;
        }
        return both > one;
    }

    struct Table {
        size_t first, end;
        White white;
        int score = 0;
    };

    static constexpr int byChance = 2; // so many lines of words may happen to be in step

    int gapBelow(size_t i) const { return lines[i + 1].box.top - lines[i].box.bottom; }
    bool areNear(size_t above) const { return gapBelow(above) <= 6 * widths.height; }

    bool isWhole(const TableLine& line) const { return common(line.white, line.white, widths.wide).size() < 3; }

    // The heading of a group of rows may reach over several columns, but not over all.
    White whiteWith(const TableLine& line, const White& white, int narrowest) const {
        White both = common(white, line.white, narrowest);
        const bool isHeading = both.size() > 2 && both.size() < white.size() && isWhole(line);
        return isHeading ? white : both;
    }

    // A line of text between two tables reaches over their columns as the heading of a group does, but others stand
    // below it.
    bool endsColumns(size_t i, const White& above, size_t end) const {
        if (!isWhole(lines[i]) || common(above, lines[i].white, widths.wide).size() == above.size()) return false;
        White below{{lines[i].white.front().first, lines[i].white.back().last}};
        int rows = 0;
        for (size_t row = i + 1; row < end && !isWhole(lines[row]); row++, rows++)
            below = common(below, lines[row].white, widths.wide);
        const auto cuts = [&](const White& one, const White& other) {
            return std::ranges::any_of(
                one, [&](const ColumnSpan& gutter) { return common({gutter}, other, widths.wide).empty(); });
        };
        return rows > byChance && (cuts(above, below) || cuts(below, above));
    }

    // The lines that stand in the same columns: many lines, or many columns
    Table largestTable(size_t begin, size_t end) const {
        Table best{};
        for (size_t first = begin; first < end; first++) {
            White white = common(lines[first].white, lines[first].white, widths.wide);
            if (white.size() < 3) continue;
            int divided = 0, gutters = 0; // with print at both sides
            const auto count = [&](const TableLine& line) {
                const auto cells = int(countCells(line, white));
                if (cells < 2 || isWhole(line)) return false;
                if (divided++) gutters += cells - 1;
                return true;
            };
            for (size_t last = first; last < end; last++) {
                if (last > first && (!areNear(last - 1) || endsColumns(last, white, end))) break;
                const size_t before = white.size();
                white = whiteWith(lines[last], white, widths.wide);
                if (white.size() < 3) break;
                if (white.size() < before) {
                    divided = gutters = 0;
                    std::for_each(&lines[first], &lines[last], count);
                }
                if (!count(lines[last])) continue;
                const int score = std::min(gutters, (divided - 1) * (int(white.size()) - 2));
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
            // Between print, if it can be: a head flush left stands beside the numbers of the column before.
            const auto fit = [&](const ColumnSpan& blank) {
                const int width = widthOf(shared(gutter, blank));
                const bool isOutside = &blank == &line.white.front() || &blank == &line.white.back();
                return std::pair(!isOutside && width >= widths.least && widthOf(blank) > widestBlank, width);
            };
            const ColumnSpan& beside = *std::ranges::max_element(line.white, {}, fit);
            const ColumnSpan both = shared(gutter, beside);
            if (widthOf(beside) > widestBlank && widthOf(both) >= widths.least) white.push_back(both);
        }
        white.push_back(shared(gutters.back(), line.white.back()));
        return white;
    }

    void grow(Table& table, size_t begin, size_t end) const {
        const auto fits = [&](size_t i) {
            White white = gutterBeside(table.white, lines[i]);
            if (white.size() != table.white.size() || countCells(lines[i], white) < 2)
                return isOverColumns(lines[i], table.white);
            table.white = std::move(white);
            return true;
        };
        while (table.end < end && areNear(table.end - 1) && (fits(table.end) || goesOnEntry(table, table.end)))
            table.end++;
        const auto isHead = [&](size_t i) { return (areNear(i) && fits(i)) || isShortHead(table, i); };
        while (table.first > begin && isHead(table.first - 1)) table.first--;
    }

    // A head may be wider than its column.
    bool isInOneColumn(const TableLine& line, const White& white) const {
        const auto isFilled = [&](const ColumnSpan& gutter) {
            return common({gutter}, line.white, widths.least).empty();
        };
        const auto holdsMiddle = [middle = centreColumn(line.box)](const ColumnSpan& before, const ColumnSpan& behind) {
            return before.last <= middle && middle <= behind.first;
        };
        return countCells(line, white) == 1 && std::ranges::none_of(white, isFilled) &&
               std::ranges::adjacent_find(white, holdsMiddle) != white.end();
    }

    bool isRuledBelow(size_t i) const {
        const Box between{.left = lines[i + 1].box.left,
                          .top = lines[i].box.bottom,
                          .right = lines[i + 1].box.right,
                          .bottom = lines[i + 1].box.top};
        return !Bm_IsEmpty(partOf(rulings.level, between));
    }

    // Nearer to the rows below than it, or the first of its lines, is to what is above, if no ruling parts it from that
    bool isShortHead(const Table& table, size_t i) const {
        const auto isNear = [&](size_t line) {
            return isInOneColumn(lines[line], table.white) && 2 * gapBelow(line) <= 3 * widths.height;
        };
        const auto gapAbove = [&](size_t line) {
            return line && !isRuledBelow(line - 1) ? gapBelow(line - 1) : 4 * widths.height;
        };
        size_t first = i;
        while (first && isNear(first - 1) && !isRuledBelow(first - 1)) first--;
        return isNear(i) && gapBelow(i) < std::max(gapAbove(i), gapAbove(first));
    }

    // A further line of an entry in the last row: rows stand further apart.
    bool goesOnEntry(const Table& table, size_t i) const {
        int widest = 0;
        for (size_t row = table.first; row + 1 < i; row++) widest = std::max(widest, gapBelow(row));
        return isInOneColumn(lines[i], table.white) && 2 * gapBelow(i - 1) < std::min(widest, 2 * widths.height);
    }

    // Its entries stand over several columns each, as names of groups and labels of sums do.
    bool isOverColumns(const TableLine& line, const White& white) const {
        const White own = common(line.white, line.white, widths.wide);
        return own.size() > 2 && common(own, white, widths.narrow).size() >= own.size();
    }

    void findTables(size_t begin, size_t end) {
        constexpr int leastScore = 3;
        Table table = largestTable(begin, end);
        if (table.score < leastScore) return;
        const bool isText = isTextWithMarks(table) || isStretchedText(table); // before its blanks pass for gutters
        findGutters(table);
        grow(table, begin, end);
        joinHeads(table);
        findTables(begin, table.first);
        if (table.white.size() > 2 && !isText) addCells(table);
        findTables(table.end, end);
    }

    std::span<const TableLine> linesOf(const Table& table) const {
        return std::span(lines).subspan(table.first, table.end - table.first);
    }

    // In many lines, blanks don't stand below each other by chance. Heads over several columns say less of these than
    // the rows below.
    void findGutters(Table& table) const {
        constexpr size_t manyLines = 5;
        const std::span<const TableLine> rows = linesOf(table);
        const int narrowest = rows.size() < manyLines ? widths.wide : widths.narrow;
        const auto fullest =
            std::ranges::max_element(rows, {}, [&](const TableLine& line) { return countCells(line, table.white); });
        White white = common(fullest->white, fullest->white, narrowest);
        for (const TableLine& line : std::span(fullest, rows.end())) white = whiteWith(line, white, narrowest);
        for (const TableLine& line : std::span(rows.begin(), fullest))
            if (White both = common(white, line.white, narrowest); both.size() >= white.size()) white = std::move(both);
        if (white.size() >= table.white.size()) table.white = std::move(white);
    }

    // A head flush left above numbers flush right leaves white between them: columns stand beside each other.
    void joinHeads(Table& table) const {
        White& white = table.white;
        const auto printIn = [&](size_t column) {
            return boxAround(entriesBetween(linesOf(table), white[column - 1].last, white[column].first));
        };
        const auto isBlank = [&](size_t i) { // between words or the digits of numbers, in several lines by chance
            size_t one = 0;
            std::vector<PrintLine> before, behind;
            for (const TableLine& line : linesOf(table)) {
                const std::vector<PrintLine> left = entriesBetween({&line, 1}, white[i - 1].last, white[i].first),
                                             right = entriesBetween({&line, 1}, white[i].last, white[i + 1].first);
                one += left.size() + right.size() == 1;
                if (left.empty() || right.empty()) continue;
                before.push_back(left[0]);
                behind.push_back(right[0]);
            }
            if (widthOf(white[i]) >= widths.wide) return false;
            if (before.empty() || before.size() < one) return true;
            // What follows the points of numbers begins at one place. Other numbers end at one.
            const auto [first, last] = std::ranges::minmax(behind, {}, &PrintLine::left);
            return 8 * (last.left - first.left) <= widths.height && !areWords(before) && !areWords(behind);
        };
        for (size_t i = white.size() - 2; i > 0; i--)
            if (sharedRows(printIn(i), printIn(i + 1)) <= 0 || isBlank(i)) white.erase(white.begin() + ptrdiff_t(i));
    }

    void addCells(const Table& table) {
        found.push_back(cellsOf(linesOf(table), table.white, rulings, widths));
        for (size_t lists = countLists(table), list = 1; list < lists; list++)
            partLists(table.white[list * (table.white.size() - 1) / lists]);
    }

    // A title over both is no cell of either.
    void partLists(const ColumnSpan& gutter) {
        std::vector<Box>& cells = found.back().cells;
        const auto isOverBoth = [&](const Box& cell) { return cell.left < gutter.first && cell.right > gutter.last; };
        cells.erase(cells.begin(), std::ranges::find_if_not(cells, isOverBoth));
        PrintedTable second = found.back();
        const auto isInSecond = [&](const Box& cell) { return cell.left > gutter.first; };
        std::erase_if(found.back().cells, isInSecond);
        for (Box& cell : found.back().cells) cell.right = std::min(cell.right, gutter.last);
        std::erase_if(second.cells, std::not_fn(isInSecond));
        found.push_back(std::move(second));
    }

    size_t countLists(const Table& table) const {
        const size_t columns = table.white.size() - 1;
        for (size_t width = 2; 2 * width <= columns; width++)
            if (columns % width == 0 && areLists(table, width)) return columns / width;
        return 1;
    }

    // Names and prices, and more names and prices beside them: each list has the columns of the one before.
    bool areLists(const Table& table, size_t width) const {
        constexpr size_t highestHead = 3; // which is words in all columns
        const std::span<const TableLine> all = linesOf(table),
                                         rows = all.subspan(std::min(all.size() / 2, highestHead));
        const auto entriesOf = [&](size_t column) {
            return entriesBetween(rows, table.white[column].last, table.white[column + 1].first);
        };
        int distance = 0;
        bool hasNames = false, endsInNumbers = false;
        for (size_t i = 0; i + width < table.white.size() - 1; i++) {
            const std::vector<PrintLine> one = entriesOf(i), other = entriesOf(i + width);
            const Box before = boxAround(one), behind = boxAround(other);
            const int left = behind.left - before.left, right = behind.right - before.right;
            if (i % width == 0) distance = left;
            if (areWords(one) != areWords(other) ||
                std::min(std::abs(left - distance), std::abs(right - distance)) > widths.height)
                return false;
            hasNames |= areWords(one);
            endsInNumbers = !areWords(one);
        }
        return (hasNames && endsInNumbers) || (width > 2 && isWiderBetween(table.white, width));
    }

    // Lists of short entries stand further apart than their columns.
    bool isWiderBetween(const White& white, size_t width) const {
        int within = 0;
        for (size_t i = 1; i < width; i++) within = std::max(within, widthOf(white[i]));
        return 2 * (widthOf(white[width]) - within) > widths.height;
    }

    // Bullets or numbers before text, and perhaps letters within these; or running text with marks beside it: stamps,
    // notes in the margin, dirt
    bool isTextWithMarks(const Table& table) const {
        const auto isWide = [&](const ColumnSpan& before, const ColumnSpan& behind) {
            return behind.first - before.last > 3 * widths.height;
        };
        const auto& white = table.white;
        const auto text = std::adjacent_find(white.begin(), white.end(), isWide);
        if (text == white.end() || std::adjacent_find(text + 1, white.end(), isWide) != white.end()) return false;
        return text == white.end() - 2 || isRunningText(entriesBetween(linesOf(table), text[0].last, text[1].first));
    }

    // Few words to a line of a narrow column, equally far apart from one edge of it to the other. The first line may be
    // set in.
    bool isStretchedText(const Table& table) const {
        const std::span<const TableLine> all = linesOf(table);
        const Box& last = all.back().box;
        const auto isStretched = [&](const TableLine& line) {
            const auto isNear = [&](int a, int b) { return 2 * std::abs(a - b) <= widths.height; };
            const White white = common(line.white, line.white, widths.narrow);
            if (white.size() < 4) return false; // a name and a number
            const auto blanks = std::span(white).subspan(1, white.size() - 2);
            const auto [narrowest, widest] = std::ranges::minmax(
                blanks | std::views::transform([](const ColumnSpan& blank) { return widthOf(blank); }));
            return 3 * (widest - narrowest) <= widths.height && isNear(line.box.right, last.right) &&
                   (&line == &all[0] || isNear(line.box.left, last.left));
        };
        return std::ranges::all_of(all, isStretched);
    }

    Rulings& rulings;
    const WhiteWidths widths;
    const std::vector<TableLine> lines;
    std::vector<PrintedTable> found;
};

} // namespace

std::vector<PrintedTable> tablesAmong(const Bitmap& print, Rulings& rulings) { return Search(print, rulings).tables(); }
