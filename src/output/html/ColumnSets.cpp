/*
 * Sorts the blocks and pictures of a page into sets of columns that follow each other downwards.
 * Running blocks come first, in reading order: they are cut into sets, each set into columns, and
 * titles that reach over several columns get a set before it. Only then can pictures, and after
 * them captions and insets, look for the column they share most width with, since that search
 * needs the extents of the finished sets and may insert new ones.
 */
#include "output/html/ColumnSets.h"

#include "imaging/rects/BoxSize.h"
#include "output/html/TextAround.h"

#include <algorithm>
#include <climits>
#include <iterator>

namespace {

int sharedWith(const PageColumn& column, const Box& place) {
    // A column without blocks keeps this value, so it counts as sharing nothing and loses to a
    // column that has blocks.
    int shared = INT_MIN;
    for (const TextBlockRecord* block : column.blocks) shared = std::max(shared, sharedColumns(block->text, place));
    return shared;
}

ColumnSet setOf(std::vector<PageColumn> columns) {
    ColumnSet set{.top = INT_MAX, .bottom = INT_MIN, .columns = std::move(columns)};
    for (const PageColumn& column : set.columns)
        for (const TextBlockRecord* block : column.blocks) {
            set.top = std::min(set.top, block->text.top);
            set.bottom = std::max(set.bottom, block->text.bottom);
        }
    return set;
}

std::vector<PageColumn> takeColumns(Blocks& blocks) {
    Blocks rest = takeGroup(blocks, [](const auto&, const auto& block) { return !startsColumnSet(block); });
    // The first block carries the places of the columns for its whole set, so the caller must not
    // pass an empty list.
    const std::vector<ColumnSpan>& places = rest[0]->layout.points;
    const bool hasColumns = places.size() > 1;
    std::vector<PageColumn> columns;
    while (!rest.empty()) {
        const Blocks column = takeGroup(rest, [&](const auto& first, const auto& block) {
            return !hasColumns || first.layout.columnIndex == block.layout.columnIndex;
        });
        const size_t index = size_t(column[0]->layout.columnIndex);
        // An index beyond the places gives width 0, and so does a negative one, which the cast
        // makes huge.
        const int width = index < places.size() ? places[index].last - places[index].first : 0;
        columns.push_back({.width = width, .blocks = {column.begin(), column.end()}});
    }
    return columns;
}

// Those that open the first column and reach into others stand above them all.
std::vector<TextBlockRecord*> takeTitles(std::vector<PageColumn>& columns) {
    // Only the unbroken run at the start is taken. A single column has no others to reach into, so
    // it gives no titles and is never emptied.
    std::vector<TextBlockRecord*>& first = columns[0].blocks;
    const auto text = std::ranges::find_if_not(first, [&](const TextBlockRecord* block) {
        return block->layout.kind == LayoutKind::Headline &&
               std::any_of(columns.begin() + 1, columns.end(),
                           [&](const PageColumn& column) { return sharedWith(column, block->text) > 0; });
    });
    const std::vector<TextBlockRecord*> titles(first.begin(), text);
    first.erase(first.begin(), text);
    // Titles may have been all that the first column held.
    if (first.empty()) columns.erase(columns.begin());
    return titles;
}

// What lies across several columns, above or below them all, becomes a set of its own. Sets may stand beside each
// other, and a column may open with a picture.
PageColumn& columnAt(const Box& place, std::vector<ColumnSet>& sets) {
    // The middle decides, not the edges: a place from 100 to 300 is beside a set that ends at 200,
    // but not beside one that ends at 190.
    const int middle = (place.top + place.bottom) / 2;
    const auto shared = [&](const PageColumn& column) { return sharedWith(column, place); };
    const auto countShared = [&](const ColumnSet& set) {
        return std::ranges::count_if(set.columns, [&](const PageColumn& column) { return shared(column) > 0; });
    };
    const auto isBeside = [&](const ColumnSet& set) { return set.top <= middle && middle <= set.bottom; };
    const auto next = std::ranges::find_if(sets, [&](const ColumnSet& set) { return middle < set.top; });
    auto found = std::ranges::find_if(sets, [&](const ColumnSet& set) { return isBeside(set) && countShared(set); });
    // Sets are beside the place but none shares width with it: the first one further down that
    // does is taken.
    if (found == sets.end() && std::ranges::any_of(sets, isBeside)) found = std::find_if(next, sets.end(), countShared);
    if (found == sets.end() && !sets.empty()) {
        // Otherwise it joins the set above it, or the first set when none is above, unless it lies
        // clear of that set and spans two or more of its columns.
        found = next == sets.begin() ? next : std::prev(next);
        if (!isBeside(*found) && countShared(*found) > 1) found = sets.end();
    }
    if (found != sets.end()) return *std::ranges::max_element(found->columns, {}, shared);
    // Inserting before the first lower set keeps the order downwards. It may also move the other
    // sets, so the reference returned holds only until the next call.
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
    for (Blocks rest = texts; !rest.empty();) {
        std::vector<PageColumn> columns = takeColumns(rest);
        if (const auto titles = takeTitles(columns); !titles.empty()) sets.push_back(setOf({{.blocks = titles}}));
        sets.push_back(setOf(std::move(columns)));
    }
    for (const ZoneEntry& picture : page.zoneEntries) columnAt(picture.box, sets).pictures.push_back(&picture);
    for (TextBlockRecord* inset : insets) {
        std::vector<TextBlockRecord*>& column = columnAt(placeOf(*inset, page), sets).blocks;
        const auto isLower = [&](const TextBlockRecord* block) { return block->text.top > inset->text.top; };
        // Before the first block that starts lower; at equal height the inset comes behind.
        column.insert(std::ranges::find_if(column, isLower), inset);
    }
    return sets;
}
