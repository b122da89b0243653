#pragma once

// Sets of pixels as rectangles, which may overlap unless said. Sorted means by top, then by left.

#include "imaging/rects/Box.h"

#include <cstdint>
#include <optional>
#include <vector>

inline bool Rect_Intersects(const Box& a, const Box& b) {
    return a.bottom >= b.top && a.top <= b.bottom && a.right >= b.left && a.left <= b.right;
}

// They overlap or lie side by side, corner to corner included.
inline bool Rect_Touches(const Box& a, const Box& b) {
    return a.bottom + 1 >= b.top && a.top <= b.bottom + 1 && a.right + 1 >= b.left && a.left <= b.right + 1;
}

inline bool isEmpty(const Box& rect) { return rect.right < rect.left || rect.bottom < rect.top; }

inline int64_t rectArea(const Box& rect) { return int64_t(rect.right - rect.left + 1) * (rect.bottom - rect.top + 1); }

std::optional<Box> Rect_Bounds(const RectList&);
int64_t Rect_TotalArea(const RectList&); // overlaps count twice
bool Rect_AllValid(const RectList&);     // each covers at least one pixel
void Rect_SortTopLeft(RectList&);
void Rect_ClipAll(RectList&, const Box& limits); // drops what lies outside
RectList Rect_Concat(const RectList&, const RectList&);
RectList Rect_ConcatSorted(const RectList&, const RectList&);

// Each rectangle grown by dx on the left and right and by dy at the top and bottom.
RectList Rect_NewGrown(const RectList&, int dx, int dy);

// The rest of each rectangle takes its place as up to four pieces that do not overlap.
// True when something was taken away.
bool Rect_SubtractRect(RectList&, const Box&);
bool Rect_SubtractInPlace(RectList&, const RectList& toRemove);
RectList Rect_Subtract(const RectList&, const RectList& toRemove);

// Fills gaps of up to 2 * dx columns or 2 * dy rows between the rectangles.
RectList Rect_Close(const RectList&, int dx, int dy);

// True when a rectangle of one list touches one of the other.
bool Rect_ListsTouch(const RectList&, const RectList&);

// The sets of rectangles that hang together by touching, the topmost first. None when all of them do.
std::vector<RectList> Rect_SplitConnected(const RectList&);
bool isSplit(const RectList&); // whether there is more than one such set
