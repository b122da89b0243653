/*
 * Turns blocks that carry grid coordinates into an HTML table. writeGridTable leaves a grid
 * without text alone; otherwise it builds a GridTable, whose constructor settles an alignment for
 * each column before write goes through the positions row by row. writePosition marks what a cell
 * spans in isCovered_, and write skips those positions, so an object can be written once and the
 * rows have to come in order. The blocks then go to Html_WriteBlock again, for those that found no
 * position.
 */
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "output/PageUnits.h"
#include "output/html/HtmlBlocks.h"
#include "output/html/HtmlText.h"
#include "output/html/HtmlWords.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <optional>
#include <utility>
#include <vector>

namespace {

class GridTable {
public:
    // The first cell must exist and have a zoneRecord, since its grid serves for the whole table.
    // grid_ has to stay declared before isCovered_: members are initialised in the order of their
    // declaration, and the size of isCovered_ comes from grid_.
    GridTable(Blocks cells, const HtmlStyles& styles)
        : cells_(cells), styles_(styles), grid_(*cells.front()->zoneRecord),
          isCovered_(size_t(grid_.columnCount) * size_t(grid_.rowCount)) {
        for (int column = 0; column < grid_.columnCount; column++) alignments_.push_back(alignmentOfColumn(column));
    }

    void write() {
        // One vertical ruling with its middle strictly between the outer edges makes the whole
        // table ruled; a frame alone does not. Rows of a ruled table may get a height, and those
        // of the others a line above them.
        const bool isRuled = std::ranges::any_of(
            Out_PageModel().rulings, [&](const PageRuling& ruling) { return !ruling.horizontal && isInside(ruling); });
        const std::vector<int>& bounds = grid_.columnBounds;
        const int width = bounds.empty() ? 0 : bounds.back() - bounds.front();
        const HtmlElement table("table",
                                attribute("class", isRuled ? "ruled" : "apart") +
                                    attribute("style", styles_.length("width", width) + "white-space:nowrap;"));
        // Bounds of 0, 300 and 1000 give columns of 30% and 70%. The test of width keeps out a
        // division by zero.
        for (size_t i = 1; i < bounds.size() && width > 0; i++)
            putMarkup("<col style=\"width:" + std::to_string(100 * (bounds[i] - bounds[i - 1]) / width) + "%\">");
        for (int row = 0; row < grid_.rowCount; row++) {
            const HtmlElement element("tr", isRuled ? attribute("style", heightOf(row))
                                                    : attribute("class", isBelowRule(row) ? "below-rule" : ""));
            for (int column = 0; column < grid_.columnCount; column++)
                if (!isCovered_[indexOf(row, column)]) writePosition(row, column);
        }
    }

private:
    static constexpr std::string_view blank = "&nbsp;"; // a row without text is as high as the others

    bool isInside(const PageRuling& ruling) const {
        const auto holds = [](const std::vector<int>& bounds, int place) {
            return !bounds.empty() && bounds.front() < place && place < bounds.back();
        };
        return holds(grid_.columnBounds, ruling.x) && holds(grid_.rowBounds, ruling.y);
    }

    bool isBelowRule(int row) const {
        const std::vector<int>& bounds = grid_.rowBounds;
        // A rule belongs to the row if it is less than half a row's height from the top. In a row
        // from 500 to 580 that is 40, so a rule at 530 counts. One at 545 does not, but it counts
        // for the next row if that goes from 580 to 660. In the first row a rule would be the edge
        // of the table.
        const int top = bounds[size_t(row)], near = (bounds[size_t(row) + 1] - top) / 2;
        return row > 0 && std::ranges::any_of(Out_PageModel().rulings, [&](const PageRuling& ruling) {
                   return ruling.horizontal && isInside(ruling) && std::abs(ruling.y - top) < near;
               });
    }

    // For a row with room for two more lines, which people write in. Others are as high as their text.
    std::string heightOf(int row) const {
        int filled = 0;
        for (const TextBlockRecord* cell : cells_) {
            if (!Fa_FirstLine(cell) || cell->layout.startRow != row || cell->layout.endRow != row) continue;
            // One pitch for the line itself and two for writing. With a pitch of 40 a single line
            // comes to 120, so a row of 150 gets its height and one of 110 does not. Without text
            // filled stays 0, and a row of any height passes.
            const int lines = baselineOnPage(*Fa_LastLine(cell)) - baselineOnPage(*Fa_FirstLine(cell));
            filled = std::max(filled, lines + 3 * linePitch(*cell));
        }
        const int height = grid_.rowBounds[size_t(row) + 1] - grid_.rowBounds[size_t(row)];
        return height > filled ? styles_.length("height", height) : "";
    }

    size_t indexOf(int row, int column) const { return size_t(row * grid_.columnCount + column); }

    void writePosition(int row, int column) {
        // A negative start counts as 0. If several cells start at one position, the first is taken
        // and the others are left to the last loop of writeGridTable.
        const auto startsHere = [&](const TextBlockRecord* cell) {
            return std::max(cell->layout.startRow, 0) == row && std::max(cell->layout.startColumn, 0) == column;
        };
        const auto found = std::ranges::find_if(cells_, startsHere);
        if (found == cells_.end()) {
            const HtmlElement empty("td");
            putMarkup(blank);
            return;
        }
        const LayoutValues& place = (*found)->layout;
        // At least one position, and no further than the edge of the grid, so that the marks below
        // stay inside isCovered_. From column 1 of 4, an end at 2 gives 2 columns, an end at 9
        // gives 3 and an end at -1 gives 1.
        const int columns = std::clamp(place.endColumn - column + 1, 1, grid_.columnCount - column),
                  rows = std::clamp(place.endRow - row + 1, 1, grid_.rowCount - row);
        // Counts through the rectangle row by row: with 3 columns, i = 4 is one row down and one
        // column to the right.
        for (int i = 0; i < rows * columns; i++) isCovered_[indexOf(row + i / columns, column + i % columns)] = true;
        const HtmlElement cell("td", attribute("colspan", spanOf(columns)) + attribute("rowspan", spanOf(rows)) +
                                         attribute("style", styleOf(**found)));
        if (!Fa_FirstLine(*found)) putMarkup(blank);
        Html_WriteBlock(**found, styles_);
    }

    static std::string spanOf(int count) { return count > 1 ? std::to_string(count) : ""; }

    // The side or the middle of the column at which its cells stand most evenly beneath each other. Where texts of one
    // width do so at all of them, it is the nearest one. None: most cells stand elsewhere, each at its own place.
    std::optional<int> alignmentOfColumn(int column) const {
        constexpr int near = 8;
        const LineExtent sides{grid_.columnBounds[size_t(column)], grid_.columnBounds[size_t(column) + 1]};
        std::vector<LineExtent> texts; // without those that fill their cell
        ptrdiff_t withDots = 0;        // these end at one edge, whatever their text does
        bool areNarrower = false;      // than the column: their own places are none in it
        for (const TextBlockRecord* cell : cells_) {
            if (!Fa_FirstLine(cell) || cell->layout.startColumn != column || cell->layout.endColumn != column) continue;
            const LineExtent text = lineExtent(*cell);
            const int width = text.right - text.left, white = sides.right - sides.left - width;
            // Text counts if the white is more than an eighth of its width. In a column of 500, a
            // text of 440 leaves 60 and counts; one of 450 leaves 50 and would seem to stand at
            // both sides.
            if (8 * white > width) texts.push_back({cell->originX + text.left, cell->originX + text.right});
            withDots += dotsAtEnd(*Fa_LastLine(cell)) != nullptr;
            areNarrower |= sides.right - cell->box.right > near;
        }
        // Dots that end at one edge would make the column look aligned to the right, so a majority
        // of them settles it before the places are compared.
        if (2 * withDots > std::ssize(texts)) return CellAlignment::Left;
        if (texts.size() < 2) return std::nullopt;
        const auto judged = [&](int alignment) {
            // Places are doubled, so that the middle needs no halving. The limit of near is
            // doubled below for the same reason.
            const auto placeOf = [=](const LineExtent& extent) {
                return alignment == CellAlignment::Left    ? 2 * extent.left
                       : alignment == CellAlignment::Right ? 2 * extent.right
                                                           : extent.left + extent.right;
            };
            std::vector<int> places(texts.size());
            std::ranges::transform(texts, places.begin(), placeOf);
            const int usual = lowerMedian(places);
            // The spread around the median decides, and the distance from the column's own place,
            // at a sixteenth, settles what is nearly even. Texts from 10 to 110, 210 and 310 in a
            // column from 0 to 400 give 3 for left, 466 for centre and 471 for right, so left
            // wins.
            ptrdiff_t sum = std::ssize(texts) * std::abs(usual - placeOf(sides)) / 16;
            for (const int place : places) sum += std::abs(place - usual);
            if (alignment == CellAlignment::Centre) sum *= 2; // a wider text moves its middle half as far
            const auto there =
                std::ranges::count_if(places, [=](int place) { return std::abs(place - usual) <= 2 * near; });
            const bool isOfColumn = areNarrower || 2 * there > std::ssize(places);
            return std::pair(sum, isOfColumn ? std::optional(alignment) : std::nullopt);
        };
        // Pairs compare by their sum first. If the winner is not at home in the column, the result
        // is none, and not the second best.
        return std::min({judged(CellAlignment::Left), judged(CellAlignment::Centre), judged(CellAlignment::Right)})
            .second;
    }

    std::string styleOf(const TextBlockRecord& cell) const {
        constexpr size_t shortText = 16; // without its blanks
        // A cell across several columns keeps its own alignment. The test for a negative start
        // also guards the index into alignments_.
        const bool isOfColumn = cell.layout.startColumn == cell.layout.endColumn && cell.layout.startColumn >= 0;
        const int alignment =
            isOfColumn ? alignments_[size_t(cell.layout.startColumn)].value_or(cell.cellAlignment) : cell.cellAlignment;
        std::string style;
        if (alignment == CellAlignment::Centre) style += "text-align:center;";
        if (alignment == CellAlignment::Right) style += "text-align:right;";
        if (cell.cellVerticalAlignment == CellAlignment::Centre) style += "vertical-align:middle;";
        const PageLine* line = Fa_FirstLine(&cell);
        // The table forbids line breaks, and this allows them again for a cell with a long first
        // line or a second one.
        const bool isLong = line && charsOf(*line).size() > shortText && !dotsAtEnd(*line);
        if (isLong || (line && Fa_NextLine(line))) style += "white-space:normal;";
        return style;
    }

    Blocks cells_;
    const HtmlStyles& styles_;
    const ZoneRecord& grid_;
    std::vector<bool> isCovered_;
    std::vector<std::optional<int>> alignments_; // of columns. None: each cell has its own
};

} // namespace

void writeGridTable(Blocks cells, const HtmlStyles& styles) {
    if (std::ranges::none_of(cells, Fa_FirstLine)) return; // a chart, which is shown as a picture
    GridTable(cells, styles).write();
    // Goes through all the cells once more, and so counts on Html_WriteBlock to pass over lines
    // that are already written.
    for (TextBlockRecord* cell : cells) Html_WriteBlock(*cell, styles); // what had no place of its own in the grid
}
