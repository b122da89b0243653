#include "output/html/ColumnSets.h"

#include "imaging/rects/BoxSize.h"
#include "output/html/TextAround.h"

#include <algorithm>
#include <climits>
#include <iterator>

namespace {

ColumnSet takeColumnSet(Blocks& blocks) {
    Blocks rest = takeGroup(blocks, [](const auto&, const auto& block) { return !startsColumnSet(block); });
    const bool hasColumns = rest[0]->layout.points.size() > 1;
    ColumnSet set{.top = INT_MAX, .bottom = INT_MIN};
    for (const TextBlockRecord* block : rest) {
        set.top = std::min(set.top, block->text.top);
        set.bottom = std::max(set.bottom, block->text.bottom);
    }
    while (!rest.empty()) {
        const Blocks column = takeGroup(rest, [&](const auto& first, const auto& block) {
            return !hasColumns || first.layout.columnIndex == block.layout.columnIndex;
        });
        set.columns.push_back({.blocks = {column.begin(), column.end()}});
    }
    return set;
}

int sharedWith(const PageColumn& column, const Box& place) {
    int shared = INT_MIN;
    for (const TextBlockRecord* block : column.blocks) shared = std::max(shared, sharedColumns(block->text, place));
    return shared;
}

// What lies across several columns, above or below them all, becomes a set of its own.
PageColumn& columnAt(const Box& place, std::vector<ColumnSet>& sets) {
    const int middle = (place.top + place.bottom) / 2;
    const auto next = std::ranges::find_if(sets, [&](const ColumnSet& set) { return middle < set.top; });
    if (!sets.empty()) {
        ColumnSet& set = next == sets.begin() ? *next : *std::prev(next);
        const auto shared = [&](const PageColumn& column) { return sharedWith(column, place); };
        const bool isBeside = set.top <= middle && middle <= set.bottom;
        if (isBeside || std::ranges::count_if(set.columns, [&](const auto& column) { return shared(column) > 0; }) < 2)
            return *std::ranges::max_element(set.columns, {}, shared);
    }
    return sets.insert(next, {.top = place.top, .bottom = place.bottom, .columns = {{}}})->columns[0];
}

// A caption stays with its picture.
const Box& placeOf(const TextBlockRecord& inset, const PageContext& page) {
    const auto picture =
        std::ranges::find_if(page.zoneEntries, [&](const auto& each) { return isCaptionOf(inset, each); });
    return picture == page.zoneEntries.end() ? inset.text : picture->box;
}

} // namespace

std::vector<ColumnSet> columnSetsOf(const PageContext& page) {
    std::vector<TextBlockRecord*> insets, texts;
    for (TextBlockRecord* block : blocksOf(page))
        (block->layout.kind == LayoutKind::CaptionOrInset ? insets : texts).push_back(block);
    std::vector<ColumnSet> sets;
    for (Blocks rest = texts; !rest.empty();) sets.push_back(takeColumnSet(rest));
    for (const ZoneEntry& picture : page.zoneEntries) columnAt(picture.box, sets).pictures.push_back(&picture);
    for (TextBlockRecord* inset : insets) {
        std::vector<TextBlockRecord*>& column = columnAt(placeOf(*inset, page), sets).blocks;
        const auto isLower = [&](const TextBlockRecord* block) { return block->text.top > inset->text.top; };
        column.insert(std::ranges::find_if(column, isLower), inset);
    }
    return sets;
}
