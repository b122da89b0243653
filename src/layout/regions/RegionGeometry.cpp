/*
 * Measures how boxes lie to each other from their edges, their shared rows and columns, and the
 * doubled middles that horizontalSum and verticalSum give. Edges belong to the box, so shared
 * extents add 1, while gaps are plain differences of edges. Several measures first ask
 * isOverlapping, and where it holds, gap and farEdgeDistance are 0.
 */
#include "layout/regions/RegionGeometry.h"

#include "layout/LA.h"

#include <algorithm>

namespace {

int percentOf(int64_t part, int whole) { return whole ? int(part * 100 / whole) : 0; }

// How far the part stands out of the whole at both ends.
int overhang(int start, int end, int partStart, int partEnd) {
    return std::max(partEnd - end, 0) + std::max(start - partStart, 0);
}

// With the free space to their left
bool isOverlapping(const LARgn& a, const LARgn& b) {
    // The boxes themselves must share a row, but sideways it is enough that one reaches the free
    // space left of the other.
    return sharedHeight(a, b) >= 1 && b.right >= a.space.left && b.space.left <= a.right;
}

} // namespace

// Boxes from 0 to 10 and from 10 to 20 share one column; if the second starts at 11, the result is
// 0.
int sharedWidth(const Box& a, const Box& b) { return across.shared(a, b) + 1; }
int sharedHeight(const Box& a, const Box& b) { return down.shared(a, b) + 1; }

bool isMarkColumn(const Box& box) {
    constexpr int leastHeight = 170;
    const int height = box.bottom - box.top + 1, width = box.right - box.left + 1;
    return height >= leastHeight && height > 5 * width;
}

TextSide sideOf(const Box& upright, const Box& text) {
    const int middle = text.top + text.bottom; // twice
    if (middle < 2 * upright.top || middle > 2 * upright.bottom) return TextSide::None;
    return text.right < upright.left ? TextSide::Left : text.left > upright.right ? TextSide::Right : TextSide::None;
}

bool isBelow(const LARgn& a, const LARgn& b) {
    if (a.top >= b.top) return false;
    const int sideways = std::abs(b.horizontalSum() - a.horizontalSum()), down = b.verticalSum() - a.verticalSum();
    // Both differences are doubled, so the second test asks for middles half the smaller height
    // apart: heights of 40 and 60 need 20 rows.
    return down * 4 >= sideways || down >= std::min(a.height(), b.height());
}

VerticalSide verticalSide(const LARgn& a, const LARgn& b) {
    const int down = b.verticalSum() - a.verticalSum(), middle = (b.horizontalSum() + 1) / 2;
    const bool isInColumns = middle >= a.left && middle <= a.right;
    if (!isInColumns && std::abs(b.horizontalSum() - a.horizontalSum()) > std::abs(down)) return VerticalSide::Beside;
    // Middles on the same row count as Above when b's middle is within a's columns.
    return down > 0 ? VerticalSide::Below : VerticalSide::Above;
}

int gap(const LARgn& a, const LARgn& b) {
    if (isOverlapping(a, b)) return 0;
    return std::max({b.top - a.bottom, a.top - b.bottom, b.left - a.right, a.left - b.right, 0});
}

int farEdgeDistance(const LARgn& a, const LARgn& b) {
    if (isOverlapping(a, b)) return 0;
    const int vertical = b.top > a.bottom ? b.bottom - a.bottom : b.bottom < a.top ? a.top - b.top : 0;
    const int horizontal = b.left > a.right ? b.right - a.right : b.right < a.left ? a.left - b.left : 0;
    return std::max(vertical, horizontal);
}

int edgeAlignment(const LARgn& a, const LARgn& b) {
    if (sharedHeight(a, b) >= 1) return std::min(std::abs(b.top - a.top), std::abs(b.bottom - a.bottom));
    return std::min(std::abs(b.left - a.left), std::abs(b.right - a.right));
}

int crossSize(const LARgn& a, const LARgn& b) {
    return sharedHeight(a, b) >= 1 && !isOverlapping(a, b) ? a.height() : a.width();
}

int overlapPercent(const LARgn& a, const LARgn& b) {
    if (!isOverlapping(a, b)) return 0;
    const int64_t smaller = std::min(a.area(), b.area());
    // Regions can overlap through free space alone, without a shared column, so the width is held
    // at 0 before multiplying. Adding half the smaller area rounds the percentage to the nearest.
    const int64_t common = int64_t{std::max(sharedWidth(a, b), 0)} * std::max(sharedHeight(a, b), 0);
    return int((smaller / 2 + common * 100) / smaller);
}

int centringOffsetPercent(const LARgn& a, const LARgn& b) {
    // The difference between the left and right margins is twice the offset of the middles, so b
    // moved by half its width gives 100.
    return percentOf(std::abs((b.left - a.left) - (a.right - b.right)), b.width());
}

int overhangPercent(const LARgn& a, const LARgn& b) {
    if (sharedWidth(a, b) >= 1) return percentOf(overhang(a.left, a.right, b.left, b.right), b.width());
    return percentOf(overhang(a.top, a.bottom, b.top, b.bottom), b.height());
}

int aspectPercent(const LARgn& a, const LARgn& b) {
    return sharedHeight(a, b) >= 1 ? percentOf(b.width(), b.height()) : percentOf(b.height(), b.width());
}

bool isNotPageSized(const LA& la, const LARgn& region) {
    const int64_t pageWidth = la.stats.pageWidth, pageHeight = la.stats.pageHeight;
    return region.area() * 10 < pageWidth * pageHeight * 6 && region.width() * 100 <= pageWidth * 92 &&
           region.height() * 100 <= pageHeight * 98;
}
