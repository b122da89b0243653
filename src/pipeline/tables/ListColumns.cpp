/*
 * Decides whether the zones of a supposed table are lists to be read one after the other. The
 * zones are first gathered into columns that no white parts, then the usual line widths and the
 * line counts of these columns are compared.
 */
#include "imaging/rects/BoxUnion.h"
#include "pipeline/tables/PrintColumns.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <climits>
#include <cstdint>

namespace {

struct List {
    Box box;
    std::vector<PrintLine> lines;
};

// The columns of a table, from the left
std::vector<List> columnsOf(const PrintColumn& table, const std::vector<PrintColumn>& zones) {
    std::vector<const PrintColumn*> parts;
    for (const PrintColumn& zone : zones)
        if (std::ranges::find(table.zones, zone.zones.front()) != table.zones.end()) parts.push_back(&zone);
    // The order matters: each part is compared with the last column only, and joins it when their
    // boxes overlap or touch.
    std::ranges::stable_sort(parts, {}, [](const PrintColumn* part) { return part->box.left; });
    std::vector<List> columns;
    for (const PrintColumn* part : parts) {
        if (columns.empty() || part->box.left > columns.back().box.right) columns.emplace_back();
        Box_Union(columns.back().box, part->box);
        columns.back().lines.insert(columns.back().lines.end(), part->lines.begin(), part->lines.end());
    }
    return columns;
}

// Such as two addresses: a few lines each, with more white between them than any column of a table needs.
bool areBlocksApart(const List& left, const List& right, int lineHeight) {
    constexpr size_t fewestLines = 3, mostLines = 7;
    // Boxes are on the page, line heights on the large image, so the white is scaled down before
    // the two are compared.
    const int white = (right.box.left - left.box.right) >> Pg_ScaleLevelX(2);
    const auto isBlock = [](const List& list) {
        return list.lines.size() >= fewestLines && list.lines.size() <= mostLines;
    };
    return isBlock(left) && isBlock(right) && white > widthOfEntry(lineHeight);
}

} // namespace

bool areLists(const PrintColumn& table, const std::vector<PrintColumn>& zones) {
    constexpr size_t fewestLines = 12;
    const std::vector<List> lists = columnsOf(table, zones);
    const int height = usualHeight(table.lines);
    int narrowest = INT_MAX, widest = 0;
    size_t shortest = SIZE_MAX;
    for (const List& list : lists) {
        shortest = std::min(shortest, list.lines.size());
        narrowest = std::min(narrowest, usualWidth(list.lines));
        widest = std::max(widest, usualWidth(list.lines));
    }
    // The count is tested first: without lists, narrowest is still INT_MAX and doubling it would
    // overflow. At a height of 20, the narrowest column must exceed 70, and if it is 100, the
    // widest must stay below 140.
    if (lists.size() < 2 || 2 * narrowest <= 7 * height || 5 * widest >= 7 * narrowest) return false;
    return shortest >= fewestLines || (lists.size() == 2 && areBlocksApart(lists[0], lists[1], height));
}
