/*
 * Treats lists of rectangles as sets of pixels: bounds, clipping, subtraction, closing of gaps and
 * splitting into connected groups. Subtraction is the base of closing: each hit rectangle is
 * replaced by the strips that remain around the removed one. Grouping works on a sorted list from
 * which takeConnected removes one group per call, so the order by top must hold while it runs. The
 * functions that take a list by const reference leave it as it is and build a new result.
 */
#include "imaging/rects/RectList.h"

#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <list>
#include <utility>

namespace {

bool isHigher(const Box& a, const Box& b) { return std::pair(a.top, a.left) < std::pair(b.top, b.left); }

// Strips above and below run over the full width. Only where a is free on the left and below, but not above, do the
// strips at the sides run over the full height.
void appendDifference(const Box& a, const Box& b, RectList& pieces) {
    const bool isOutLeft = a.left < b.left, isOutAbove = a.top < b.top;
    const bool isOutRight = b.right < a.right, isOutBelow = b.bottom < a.bottom;
    // Both boxes must overlap, or the strips would reach beyond a. With a over columns and rows 0
    // to 9 and b over columns 3 to 5, rows 0 to 4, this gives columns 0 to 2 and 6 to 9 in full
    // height and columns 3 to 5 in rows 5 to 9.
    if (isOutLeft && isOutBelow && !isOutAbove) {
        pieces.push_back({.left = a.left, .top = a.top, .right = b.left - 1, .bottom = a.bottom});
        pieces.push_back(
            {.left = b.left, .top = b.bottom + 1, .right = std::min(a.right, b.right), .bottom = a.bottom});
        if (isOutRight) pieces.push_back({.left = b.right + 1, .top = a.top, .right = a.right, .bottom = a.bottom});
        return;
    }
    // The strips at the sides keep to the rows that a and b share, since those above and below
    // already take the corners.
    const int top = std::max(a.top, b.top), bottom = std::min(a.bottom, b.bottom);
    if (isOutAbove) pieces.push_back({.left = a.left, .top = a.top, .right = a.right, .bottom = b.top - 1});
    if (isOutLeft) pieces.push_back({.left = a.left, .top = top, .right = b.left - 1, .bottom = bottom});
    if (isOutRight) pieces.push_back({.left = b.right + 1, .top = top, .right = a.right, .bottom = bottom});
    if (isOutBelow) pieces.push_back({.left = a.left, .top = b.bottom + 1, .right = a.right, .bottom = a.bottom});
}

// Takes the first remaining rectangle and all that hang together with it. The remaining ones are sorted.
RectList takeConnected(std::list<Box>& remaining) {
    // The list must not be empty.
    RectList group{remaining.front()};
    remaining.pop_front();
    int lowest = group.front().bottom;
    // The group grows while it is walked, so each member found is later compared with what
    // remains, and rectangles joined through a chain of others are found too. The scan may stop at
    // the first top beyond lowest + 1: later ones start no higher, so no member so far can touch
    // them.
    for (size_t i = 0; i < group.size(); i++)
        for (auto next = remaining.begin(); next != remaining.end() && next->top <= lowest + 1;) {
            if (!Rect_Touches(group[i], *next)) {
                ++next;
                continue;
            }
            lowest = std::max(lowest, next->bottom);
            group.push_back(*next);
            next = remaining.erase(next);
        }
    return group;
}

// Takes a copy to sort. A list lets takeConnected erase from the middle without disturbing the
// order of the rest.
std::list<Box> sortedList(RectList rects) {
    Rect_SortTopLeft(rects);
    return {rects.begin(), rects.end()};
}

}

std::optional<Box> Rect_Bounds(const RectList& rects) {
    if (rects.empty()) return std::nullopt;
    // Starting from the first rectangle instead of an empty box keeps the bounds exact left of
    // column 0: columns -5 to -3 united with an empty box would reach to -1.
    Box bounds = rects.front();
    for (const Box& rect : rects) Box_Union(bounds, rect);
    return bounds;
}

int64_t Rect_TotalArea(const RectList& rects) {
    int64_t area = 0;
    for (const Box& rect : rects) area += rectArea(rect);
    return area;
}

// True for an empty list as well.
bool Rect_AllValid(const RectList& rects) { return std::none_of(rects.begin(), rects.end(), isEmpty); }

// Rectangles with the same top left corner keep their order in the list.
void Rect_SortTopLeft(RectList& rects) { std::stable_sort(rects.begin(), rects.end(), isHigher); }

void Rect_ClipAll(RectList& rects, const Box& limits) {
    // These must go first, because clipping a rectangle that lies outside would leave one with its
    // edges crossed.
    std::erase_if(rects, [&](const Box& rect) { return !Rect_Intersects(rect, limits); });
    for (Box& rect : rects) rect = clipped(rect, limits);
}

RectList Rect_Concat(const RectList& a, const RectList& b) {
    RectList all = a;
    all.insert(all.end(), b.begin(), b.end());
    return all;
}

RectList Rect_ConcatSorted(const RectList& a, const RectList& b) {
    RectList all = Rect_Concat(a, b);
    Rect_SortTopLeft(all);
    return all;
}

RectList Rect_NewGrown(const RectList& rects, int dx, int dy) {
    RectList grown = rects;
    for (Box& rect : grown)
        rect = {.left = rect.left - dx, .top = rect.top - dy, .right = rect.right + dx, .bottom = rect.bottom + dy};
    return grown;
}

bool Rect_SubtractRect(RectList& rects, const Box& toRemove) { return Rect_SubtractInPlace(rects, {toRemove}); }

// The rectangles are taken away one after the other, each from what the ones before have left. The
// pieces stand where their rectangle stood, so the order of the list is otherwise kept. toRemove
// must be a different list, as the swap exchanges the storage of rects during the loop.
bool Rect_SubtractInPlace(RectList& rects, const RectList& toRemove) {
    bool hasChanged = false;
    RectList pieces;
    for (const Box& removed : toRemove) {
        const auto isHit = [&](const Box& rect) { return Rect_Intersects(rect, removed); };
        const auto firstHit = std::find_if(rects.begin(), rects.end(), isHit);
        if (firstHit == rects.end()) continue;
        hasChanged = true;
        pieces.assign(rects.begin(), firstHit);
        for (auto rect = firstHit; rect != rects.end(); ++rect) {
            if (isHit(*rect))
                appendDifference(*rect, removed, pieces);
            else
                pieces.push_back(*rect);
        }
        rects.swap(pieces);
    }
    return hasChanged;
}

RectList Rect_Subtract(const RectList& rects, const RectList& toRemove) {
    RectList rest = rects;
    Rect_SubtractInPlace(rest, toRemove);
    return rest;
}

// Grows the set, then grows what lies around it back.
RectList Rect_Close(const RectList& rects, int dx, int dy) {
    // Without rectangles there are no bounds to take below.
    if (rects.empty()) return {};
    const RectList grown = Rect_NewGrown(rects, dx, dy);
    // The frame is one pixel wider than the grown set on each side. Its outer ring, grown back by
    // dx and dy, ends just outside the original bounds and cuts nothing from them.
    const RectList frame = Rect_NewGrown({*Rect_Bounds(grown)}, 1, 1);
    const RectList outside = Rect_NewGrown(Rect_Subtract(frame, grown), dx, dy);
    // With dx 2, columns 0 to 4 and 9 to 12 grow to -2 to 6 and 7 to 14; nothing is left between
    // them, so columns 5 to 8 stay filled. With dx 1, columns 6 and 7 are left, grow back to 5 to
    // 8 and open the gap again.
    return Rect_Subtract({*Rect_Bounds(rects)}, outside);
}

bool Rect_ListsTouch(const RectList& a, const RectList& b) {
    // The bounds of a rule out most distant rectangles with one test before the list is searched;
    // an empty a touches nothing.
    const std::optional<Box> bounds = Rect_Bounds(a);
    return bounds && std::ranges::any_of(b, [&](const Box& other) {
               return Rect_Touches(*bounds, other) &&
                      std::ranges::any_of(a, [&](const Box& rect) { return Rect_Touches(rect, other); });
           });
}

std::vector<RectList> Rect_SplitConnected(const RectList& rects) {
    std::vector<RectList> groups;
    for (std::list<Box> remaining = sortedList(rects); !remaining.empty();) groups.push_back(takeConnected(remaining));
    if (groups.size() < 2) groups.clear();
    return groups;
}

bool isSplit(const RectList& rects) {
    std::list<Box> remaining = sortedList(rects);
    // One group is enough to decide: if it does not hold all the rectangles, there is another.
    return !remaining.empty() && takeConnected(remaining).size() < rects.size();
}
