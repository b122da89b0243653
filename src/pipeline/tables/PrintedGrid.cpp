#include "pipeline/tables/PrintedTables.h"

#include "imaging/Median.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>

namespace {

class Rows {
public:
    Rows(std::span<const TableLine> lines, const White& white, const Bitmap& levelRulings, int height)
        : lines_(lines), white_(white), rulings_(levelRulings), height_(height) {
        std::vector<int> gaps;
        for (size_t i = 1; i < lines.size(); i++)
            if (isFull(i) && isFull(i - 1)) gaps.push_back(gapAt(i));
        usual_ = gaps.empty() ? 0 : medianOf(gaps);
        while (headEnd_ < lines.size() && isClose(headEnd_) && !isRuledAt(headEnd_)) headEnd_++;
    }

    // Whether the line is a further one of the row above
    bool goesOnAt(size_t i) const {
        const bool isSetSolid = 10 * gapAt(i) <= 7 * height_;
        if (isRuledAt(i) || !isSetSolid) return false;
        if (i < headEnd_) return true;
        if (isFull(i) && isFull(i - 1)) return false;
        if (isClose(i)) return true;
        const bool isNearer = i + 1 == lines_.size() || isRuledAt(i + 1) || gapAt(i) <= gapAt(i + 1);
        return isRest(i) && isNearer && gapAt(i) <= usual_;
    }

private:
    int gapAt(size_t i) const { return lines_[i].box.top - lines_[i - 1].box.bottom; }
    bool isClose(size_t i) const { return 3 * gapAt(i) < 2 * usual_; }
    bool isFull(size_t i) const { return 2 * countCells(lines_[i], white_) > white_.size() - 1; }
    // Nothing stands in the first column.
    bool isRest(size_t i) const { return !isFull(i) && lines_[i].box.left > white_[1].first; }
    bool isRuledAt(size_t i) const {
        const Box &above = lines_[i - 1].box, &line = lines_[i].box;
        const Box between{
            .left = white_[0].last, .top = above.bottom, .right = white_.back().first, .bottom = line.top};
        return Box_Width(Bm_InkBounds(partOf(rulings_, between))) > 3 * height_;
    }

    std::span<const TableLine> lines_;
    const White& white_;
    const Bitmap& rulings_;
    const int height_;
    int usual_;          // gap between rows
    size_t headEnd_ = 1; // behind the lines of the first row, which stand closer than rows
};

} // namespace

PrintedTable cellsOf(std::span<const TableLine> lines, const White& white, const Bitmap& levelRulings,
                     const WhiteWidths& widths) {
    const Rows rows(lines, white, levelRulings, widths.height);
    const size_t columns = white.size() - 1;
    const auto borderAt = [&](size_t i) {
        return i == 0 ? white[0].last : i == columns ? white[i].first : (white[i].first + white[i].last) / 2;
    };
    PrintedTable table{};
    for (size_t i = 0, end; i < lines.size(); i = end) {
        for (end = i + 1; end < lines.size() && rows.goesOnAt(end);) end++;
        const std::span<const TableLine> row = lines.subspan(i, end - i);
        const int top = i ? (lines[i - 1].box.bottom + row[0].box.top) / 2 + 1 : row[0].box.top;
        const int bottom =
            end < lines.size() ? (row.back().box.bottom + lines[end].box.top) / 2 : row.back().box.bottom;
        const bool isGroupHeading = row.size() == 1 && row[0].box.left < white[1].first &&
                                    common(row[0].white, row[0].white, widths.wide).size() == 2;
        const auto goesOver = [&](size_t border) {
            return isGroupHeading || std::ranges::any_of(row, [&](const TableLine& line) {
                       return common(line.white, {white[border]}, widths.least).empty();
                   });
        };
        for (size_t first = 0, next; first < columns; first = next) {
            for (next = first + 1; next < columns && goesOver(next);) next++;
            table.cells.push_back({.left = borderAt(first) + 1, .top = top, .right = borderAt(next), .bottom = bottom});
        }
        table.isOutOfStep |= std::ranges::any_of(row, &TableLine::isOutOfStep);
    }
    return table;
}
