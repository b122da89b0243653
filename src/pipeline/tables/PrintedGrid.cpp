#include "pipeline/tables/PrintedTables.h"

#include "imaging/Median.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/text/PrintLines.h"

#include <algorithm>
#include <cstdlib>
#include <functional>

namespace {

class Rows {
public:
    Rows(std::span<const TableLine> lines, const White& white, const Rulings& rulings, int height)
        : lines_(lines), white_(white), rulings_(rulings), height_(height),
          heightHere_(medianOf(lines, [](const TableLine& line) { return Box_Height(line.box); })) {
        std::vector<int> ofRows;
        for (size_t i = 1; i < lines.size(); i++)
            if (isFull(i) && isFull(i - 1)) ofRows.push_back(distanceAt(i));
        usual_ = ofRows.empty() ? 0 : medianOf(ofRows);
        for (const std::vector<Box>& boxes : {rulings.between, rulings.names})
            for (const Box& box : boxes) firstColumn_ = std::min(firstColumn_, box.right);
        findGroups();
        findHead();
        if (rulings.between.empty()) findRowsOfTexts();
    }

    // Whether the line is a further one of the row above
    bool goesOnAt(size_t i) const {
        if (isRuledAt(i)) return false;
        if (!rulings_.between.empty() && !isInGroup_[i]) return gapAt(i) < height_ || lines_[i].box.left > firstColumn_;
        if (areRowsRuled_ && !isInGroup_[i] && countCells(lines_[i], white_) <= countCells(lines_[i - 1], white_))
            return gapAt(i) < height_;
        if (nearestRow_) return goesOnTextsAt(i);
        const bool isSetSolid = 10 * gapAt(i) <= 7 * height_;
        return isSetSolid && (i < headEnd_ || (isClose(i) && !(isFull(i) && isFull(i - 1))));
    }

private:
    // Rulings part all rows, or groups of them: then most of these end in numbers below each other.
    void findGroups() {
        size_t groups = 0, ruled = 0;
        for (size_t first = 0, end; first < lines_.size(); first = end) {
            for (end = first + 1; end < lines_.size() && !isRuledAt(end);) end++;
            ruled++;
            int left = white_[white_.size() - 2].last;
            for (const Box& box : rulings_.between) left = std::max(left, box.left);
            std::vector<PrintLine> column =
                entriesBetween(lines_.subspan(first, end - first), left, white_.back().first);
            for (PrintLine& entry : column) entry.bottom = entry.top + height_ - 1; // leaning lines are higher
            const bool isGroup = column.size() > 1 && !areWords(column);
            groups += isGroup;
            isInGroup_.insert(isInGroup_.end(), end - first, isGroup);
        }
        if (2 * groups + 1 < ruled) isInGroup_.assign(lines_.size(), false);
        constexpr size_t fewest = 4;
        areRowsRuled_ = ruled >= fewest && 3 * ruled > 2 * lines_.size();
    }

    // A ruling ends it, unless most rows have one, or a wider gap. Short rulings stand within it, under the names of
    // several columns.
    void findHead() {
        constexpr size_t highest = 8;
        size_t end = 1, ruled = 0;
        while (end < lines_.size() && !isRuledAcrossAt(end)) end++;
        for (size_t i = end + 1; i < lines_.size(); i++) ruled += isRuledAt(i);
        if (end < std::min(lines_.size(), highest) && 2 * ruled < lines_.size() - end) {
            headEnd_ = end;
            return;
        }
        while (headEnd_ < lines_.size() && isClose(headEnd_) && !isRuledAt(headEnd_)) headEnd_++;
    }

    // Where cells hold texts, only the first lines of rows have a label, and stand further from the line above. Numbers
    // without one are rows of a group.
    void findRowsOfTexts() {
        std::vector<TableLine> further;
        std::vector<int> first, others;
        for (size_t i = 1; i < lines_.size(); i++) {
            const bool hasLabel = !entriesBetween(lines_.subspan(i, 1), white_[0].last, white_[1].first).empty();
            (hasLabel ? first : others).push_back(distanceAt(i));
            if (!hasLabel) further.push_back(lines_[i]);
        }
        if (first.size() < 2 || others.size() < 2) return;
        const int ofRows = medianOf(first), ofLines = medianOf(others), between = (ofRows + ofLines + 1) / 2;
        if (5 * (ofRows - ofLines) < height_ || std::ranges::max(others) >= between) return;
        for (size_t column = 1; column + 1 < white_.size(); column++) {
            const std::vector<PrintLine> entries =
                entriesBetween(further, white_[column].last, white_[column + 1].first);
            if (entries.size() > 1 && !areWords(entries)) return;
        }
        nearestRow_ = between;
    }

    // A line with print in all columns begins a row, however close it is.
    bool goesOnTextsAt(size_t i) const {
        const TableLine& line = lines_[i];
        const bool isInColumns = common(white_, line.white, 1).size() == white_.size();
        return distanceAt(i) < nearestRow_ && isInColumns && countCells(line, white_) + 1 < white_.size();
    }

    int gapAt(size_t i) const { return lines_[i].box.top - lines_[i - 1].box.bottom; }
    // The same, but letters that hang below the one line bring the next no closer.
    int distanceAt(size_t i) const { return lines_[i].foot - lines_[i - 1].foot - heightHere_; }
    bool isClose(size_t i) const { return 3 * distanceAt(i) < 2 * usual_; }
    bool isFull(size_t i) const { return 2 * countCells(lines_[i], white_) > white_.size() - 1; }
    Bitmap rulingsAt(size_t i) const {
        return partOf(rulings_.level, {.left = white_[0].last,
                                       .top = lines_[i - 1].box.bottom,
                                       .right = white_.back().first,
                                       .bottom = lines_[i].box.top});
    }
    bool isRuledAcrossAt(size_t i) const {
        const Bitmap rulings = rulingsAt(i);
        const auto ruled = std::ranges::count_if(Bm_ColumnPixelCounts(rulings, wholeOf(rulings)), std::identity());
        return 10 * ruled > 9 * rulings.width;
    }
    bool isRuledAt(size_t i) const {
        const Box &above = lines_[i - 1].box, &line = lines_[i].box;
        const auto isBetween = [&](const Box& box) { return centreRow(above) < box.top && box.top <= centreRow(line); };
        return std::ranges::any_of(rulings_.between, isBetween) || Box_Width(Bm_InkBounds(rulingsAt(i))) > 3 * height_;
    }

    std::span<const TableLine> lines_;
    const White& white_;
    const Rulings& rulings_;
    const int height_;                  // of lines on the page
    const int heightHere_;              // of those of the table, whose print may be smaller
    int usual_;                         // distance of rows
    int nearestRow_ = 0;                // distance that tells rows from lines of texts; 0 where cells hold none
    int firstColumn_ = white_[1].first; // where it ends
    size_t headEnd_ = 1;                // behind the lines of the first row
    bool areRowsRuled_ = false;         // nearly all
    std::vector<bool> isInGroup_;       // of several rows between rulings
};

// The places at which white parts the columns of a row within a frame of rulings
std::vector<int> bordersIn(const Box& frame, std::span<const TableLine> row, const White& white, const Rulings& rulings,
                           const WhiteWidths& widths) {
    std::vector<int> borders;
    // Letters of a heading, which may be large or spaced, have white between them, too.
    const auto isCutAt = [&](const ColumnSpan& gutter) {
        const int middle = (gutter.first + gutter.last) / 2;
        return std::ranges::any_of(row, [&](const TableLine& line) {
            const int wide = std::max(widths.wide, Box_Height(line.box) / 2);
            const bool isOneEntry = common(line.white, line.white, wide).size() < 3;
            return std::ranges::none_of(
                common(line.white, {gutter}, isOneEntry ? wide : widths.least),
                [&](const ColumnSpan& white) { return white.first <= middle && middle <= white.last; });
        });
    };
    for (const ColumnSpan& gutter : white)
        if (gutter.first > frame.left && gutter.last < frame.right && !isCutAt(gutter))
            borders.push_back((gutter.first + gutter.last) / 2);
    // A ruling may end before the last of its rows. There white as wide as between columns parts the cells.
    for (const Box& box : rulings.between) {
        const int border = box.left;
        const auto isNear = [&](int other) { return std::abs(border - other) < 2 * widths.height; };
        if (isNear(frame.left) || isNear(frame.right) || std::ranges::any_of(borders, isNear)) continue;
        const std::vector<PrintLine> before = entriesBetween(row, frame.left, border),
                                     behind = entriesBetween(row, border, frame.right);
        if (!before.empty() && !behind.empty() && boxAround(behind).left - boxAround(before).right > widths.wide)
            borders.push_back(border);
    }
    std::ranges::sort(borders);
    return borders;
}

// The names stand beside several rows: what these have there is one cell.
void joinBeside(const std::vector<Box>& names, std::vector<Box>& cells) {
    for (const Box& name : names) {
        const auto isBeside = [&](const Box& cell) {
            return cell.left <= centreColumn(name) && centreColumn(name) <= cell.right && sharedRows(cell, name) > 0;
        };
        const auto beside = std::ranges::partition(cells, std::not_fn(isBeside));
        if (beside.empty()) continue;
        const Box whole = boxAround({beside.begin(), beside.end()});
        cells.erase(beside.begin(), beside.end());
        cells.push_back(whole);
    }
}

} // namespace

PrintedTable cellsOf(std::span<const TableLine> lines, const White& white, const Rulings& rulings,
                     const WhiteWidths& widths) {
    const Rows rows(lines, white, rulings, widths.height);
    const bool isRuled = !rulings.between.empty();
    PrintedTable table{.isRuled = isRuled};
    if (isRuled) table.cells = rulings.names;
    std::vector<Box> empty = rulings.between;
    size_t ofTexts = 0;
    int left = white[0].last + 1, right = white.back().first;
    for (const TableLine& line : lines) { // titles and rows of names may reach beyond the columns
        left = std::min(left, line.box.left);
        right = std::max(right, line.box.right);
    }
    const auto countEntries = [&](const TableLine& line) {
        return common(line.white, line.white, widths.wide).size() - 1;
    };
    for (size_t i = 0, end; i < lines.size(); i = end) {
        for (end = i + 1; end < lines.size() && rows.goesOnAt(end);) end++;
        const std::span<const TableLine> row = lines.subspan(i, end - i);
        for (const TableLine& line : row)
            ofTexts += line.texts > isRuled || (isRuled && &line != &row[0] && countEntries(line) > 1);
        Box place{.left = left, .top = row[0].box.top, .right = right, .bottom = row.back().box.bottom};
        const int middle = centreRow(place);
        if (i) place.top = (lines[i - 1].box.bottom + place.top) / 2 + 1;
        if (end < lines.size()) place.bottom = (place.bottom + lines[end].box.top) / 2;
        const bool isGroupHeading = row.size() == 1 && row[0].box.left < white[1].first && countEntries(row[0]) == 1;
        std::vector<Box> frames;
        std::ranges::copy_if(rulings.between, std::back_inserter(frames),
                             [&](const Box& box) { return box.top <= middle && middle <= box.bottom; });
        if (frames.empty()) frames.push_back(place);
        for (Box cell : frames) {
            std::erase_if(empty, [&](const Box& box) { return box.left == cell.left && box.top == cell.top; });
            const std::vector<int> borders =
                isGroupHeading ? std::vector<int>() : bordersIn(cell, row, white, rulings, widths);
            if (i && lines[i - 1].box.top > cell.top) cell.top = place.top;
            if (end < lines.size() && lines[end].box.bottom < cell.bottom) cell.bottom = place.bottom;
            for (const int border : borders) {
                table.cells.push_back(cell);
                table.cells.back().right = border;
                cell.left = border + 1;
            }
            table.cells.push_back(cell);
        }
    }
    table.cells.insert(table.cells.end(), empty.begin(), empty.end());
    if (!isRuled) joinBeside(rulings.names, table.cells);
    std::ranges::stable_sort(table.cells, {}, &Box::top);
    table.isOutOfStep = ofTexts > 0;
    return table;
}
