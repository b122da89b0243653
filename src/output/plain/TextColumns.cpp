/*
 * Works out which text column a position on the page gets. There is a slot for each tenth of a
 * millimetre from left_ on. The constructor first marks the edges of cells there, then takes turns
 * between Txt_AddLineEdges, which finds how far the text of the rows reaches, and
 * Txt_AssignColumns, which joins close edges and pushes them on. After that the slots stay as they
 * are, and columnOf reads them.
 */
#include "output/plain/TextColumns.h"

#include <algorithm>
#include <climits>

namespace {

int leftOf(std::span<const TextRow> rows) {
    int left = INT_MAX;
    for (const TextRow& row : rows) left = std::min(left, row.cells.front().left);
    return left;
}

int rightOf(std::span<const TextRow> rows) {
    int right = INT_MIN;
    for (const TextRow& row : rows)
        for (const TextCell& cell : row.cells) right = std::max({right, cell.left, cell.right});
    return right;
}

} // namespace

// Needs at least one row, since the number of slots comes from the cells. left_ must stay declared
// before slots_, whose size is worked out from it.
TextColumns::TextColumns(std::span<const TextRow> rows, int marginLeft, int characterWidth)
    : left_(std::min(leftOf(rows), marginLeft)), characterWidth_(characterWidth),
      slots_(size_t(rightOf(rows) - left_) + 1) {
    constexpr int passes = 5; // a column that was pushed may push others in turn
    for (const TextRow& row : rows) {
        for (const TextCell& cell : row.cells) {
            markEdge(cell.left);
            markEdge(cell.right);
        }
    }
    for (int pass = 0; pass < passes; pass++) {
        for (const TextRow& row : rows) Txt_AddLineEdges(row);
        Txt_AssignColumns();
    }
}

size_t TextColumns::indexOf(int position) const {
    return size_t(std::clamp(position - left_, 0, int(slots_.size()) - 1));
}

int TextColumns::columnAt(int position) const {
    const Slot& slot = slots_[indexOf(position)];
    return slot.column + slot.shift;
}

int TextColumns::columnOf(const TextCell& cell) const {
    return cell.isRightAligned ? columnAt(cell.right) - cell.length : columnAt(cell.left);
}

// Positions are in tenths of a millimetre and the character's width in thousandths, hence the 100:
// 50 tenths at a width of 2500 make 5000 / 2500 = 2 columns, rounded down.
int TextColumns::widthInColumns(int from, int to) const { return std::max(to - from, 0) * 100 / characterWidth_; }

void TextColumns::markEdge(int position) {
    Slot& slot = slots_[indexOf(position)];
    slot.edges++;
    slot.column = widthInColumns(left_, position);
}

// How far the text of each cell comes, and the white behind it.
void TextColumns::Txt_AddLineEdges(const TextRow& row) {
    int column = slots_[indexOf(row.cells.front().left)].column;
    const TextCell* before = nullptr;
    for (const TextCell& cell : row.cells) {
        // At a width of 2000, a cell from 0 to 150 with 10 characters ends at column 10. White up
        // to 160 is less than a column, so leastCellBlanks puts the next cell at 12. Its place
        // alone gives 8, so it needs a shift of 4.
        if (before) {
            int& endOfText = slots_[indexOf(before->right)].reached;
            column = endOfText = std::max(endOfText, column);
            column += std::max(widthInColumns(before->right, cell.left), leastCellBlanks);
            int& startOfText = slots_[indexOf(cell.left)].reached;
            startOfText = std::max(startOfText, column);
        }
        column += cell.length;
        before = &cell;
    }
}

// Edges that stand a character apart at most, without much white between them, are one.
size_t TextColumns::endOfCluster(size_t first) const {
    // At a width of 2000 a cluster spans fewer than 20 slots and bridges at most 8 empty ones.
    const size_t most = size_t(std::max(characterWidth_ / 100, 1)), widestWhite = most * 4 / 10;
    size_t end = first;
    while (end < slots_.size() && end - first < most) {
        const size_t start = end;
        while (end < slots_.size() && slots_[end].edges == 0) end++;
        if (end - start > widestWhite) break;
        if (end == start) end++;
    }
    return end;
}

void TextColumns::Txt_AssignColumns() {
    // Never shrinks from left to right, so what follows a pushed column moves along with it.
    int shift = 0;
    for (size_t first = 0, end = 0; first < slots_.size(); first = end) {
        end = first + 1;
        if (slots_[first].edges == 0) continue;
        end = endOfCluster(first);
        const std::span cluster = std::span(slots_).subspan(first, end - first);
        const auto last = [&](int Slot::*value) { // of the largest ones
            return *std::ranges::max_element(cluster.rbegin(), cluster.rend(), {}, value);
        };
        // The slot with the most edges gives the column, the rightmost among equals because the
        // search runs backwards.
        const int column = last(&Slot::edges).column, reached = last(&Slot::reached).reached;
        shift = std::max(shift, reached - column);
        for (Slot& slot : cluster)
            if (slot.edges > 0) slot = {slot.edges, column, reached, shift};
    }
}
