#include "layout/order/TextRows.h"

#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RowRange.h"
#include "layout/order/ReadingOrder.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <climits>

namespace {

bool isBetweenColumns(const LA& la, const LARulingRgn& ruling, const Box& texts) {
    constexpr int leastHeight = 64, middlePart = 33; // percent of the texts' width, on both sides of their middle
    if (ruling.isBoxSide || ruling.height() < leastHeight) return false;
    const int middle = (texts.left + texts.right) / 2, reach = (texts.right - texts.left + 1) * middlePart / 100;
    return ruling.left >= middle - reach && ruling.right <= middle + reach;
}

// What stands in the way of white across the texts
std::vector<RowRange> rowsInUse(LA& la, const TextList& texts) {
    constexpr int tilt = 5;
    const Box extent = extentOf(texts);
    std::vector<RowRange> rows;
    const auto use = [&](const Box& box) {
        const int middle = (box.top + box.bottom) / 2;
        rows.push_back({std::min(box.top + tilt, middle), std::max(box.bottom - tilt, middle)});
    };
    const auto isWithin = [&](const Box& box) { return sharedWidth(box, extent) > 0 && sharedHeight(box, extent) > 0; };
    for (const LATextRgn* text : texts) use(*text);
    for (const LAPicRgn& picture : la.regions.pictures())
        if (isWithin(picture) && !isTall(la, picture)) use(picture);
    for (const LARulingRgn& ruling : la.regions.verticalRulings)
        if (isWithin(ruling) && isBetweenColumns(la, ruling, extent))
            use(ruling);
    std::ranges::sort(rows, {}, &RowRange::top);
    return rows;
}

} // namespace

Box extentOf(const TextList& texts) {
    Box extent = *texts.front();
    for (const LATextRgn* text : texts) Box_Union(extent, *text);
    return extent;
}

TextList operator+(TextList a, const TextList& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

TextRows rowsOf(LA& la, const TextList& texts) {
    std::vector<int> ends;
    int bottom = INT_MIN;
    for (const RowRange& rows : rowsInUse(la, texts)) {
        if (rows.top > bottom) ends.push_back(0);
        ends.back() = bottom = std::max(bottom, rows.bottom);
    }
    TextRows found(std::max<size_t>(ends.size(), 1));
    for (LATextRgn* text : texts) {
        const auto row = std::ranges::lower_bound(ends, (text->top + text->bottom) / 2) - ends.begin();
        found[std::min(size_t(row), found.size() - 1)].push_back(text);
    }
    std::erase_if(found, [](const TextList& row) { return row.empty(); });
    return found;
}

std::vector<TextList> sideBySide(const TextList& texts) {
    constexpr int overhang = 40, narrowColumn = 200;
    // A headline with room for columns on both sides stands over all that it is in the middle of.
    const auto white = [](const LATextRgn* text) {
        const int least = std::min(text->left - text->space.left, text->space.right - text->right);
        return text->type == TextType::Headline && least >= narrowColumn ? least : 0;
    };
    const auto left = [&](const LATextRgn* text) { return text->left - white(text); };
    TextList fromLeft = texts;
    std::ranges::stable_sort(fromLeft, {}, left);
    std::vector<TextList> columns;
    int right = 0;
    for (LATextRgn* text : fromLeft) {
        if (columns.empty() || left(text) > right - overhang) columns.emplace_back();
        columns.back().push_back(text);
        right = std::max(right, text->right + white(text));
    }
    return columns;
}

bool isStack(TextList texts) {
    constexpr int tilt = 15;
    sortByTop(texts);
    return std::ranges::adjacent_find(texts, [](const LATextRgn* upper, const LATextRgn* lower) {
               return sharedHeight(*upper, *lower) > tilt;
           }) == texts.end();
}

TextList edge(const TextList& texts, Rim side) {
    TextList edge;
    std::ranges::copy_if(texts, std::back_inserter(edge), [&](const LATextRgn* text) {
        return std::ranges::none_of(texts, [&](const LATextRgn* other) {
            return other != text && sharedWidth(*other, *text) > 1 &&
                   (side == Rim::Lower ? other->top > text->bottom : other->bottom < text->top);
        });
    });
    return edge;
}
