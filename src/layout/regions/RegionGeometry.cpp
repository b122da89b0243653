#include "layout/regions/RegionGeometry.h"

#include "layout/LA.h"

#include <algorithm>

namespace {

constexpr int clearlyApart = 35; // edges that differ by less run on one line
constexpr int columnsApart = 107;

int shared(int startA, int endA, int startB, int endB) { return std::min(endA, endB) - std::max(startA, startB) + 1; }

bool inReachSideways(const LARgn& a, const LARgn& b) { return b.right >= a.space.left && b.space.left <= a.right; }

int percentOf(int64_t part, int whole) { return whole ? int(part * 100 / whole) : 0; }

// How far the part stands out of the whole at both ends.
int overhang(int start, int end, int partStart, int partEnd) {
    return std::max(partEnd - end, 0) + std::max(start - partStart, 0);
}

bool leadsTo(const LATextRgn& region, const LATextRgn& target) {
    for (const LATextRgn* next = region.links.next; next && next != &region; next = next->links.next)
        if (next == &target) return true;
    return false;
}

// With the free space to their left
bool isOverlapping(const LARgn& a, const LARgn& b) { return sharedHeight(a, b) >= 1 && inReachSideways(a, b); }

} // namespace

int sharedWidth(const Box& a, const Box& b) { return shared(a.left, a.right, b.left, b.right); }
int sharedHeight(const Box& a, const Box& b) { return shared(a.top, a.bottom, b.top, b.bottom); }

bool mayCountLines(const Box& box, int lineCount) {
    constexpr int widest = 90, fewestLines = 12;
    return box.right - box.left < widest && lineCount >= fewestLines;
}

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
    return down * 4 >= sideways || down >= std::min(a.height(), b.height());
}

bool isMostlyBelow(const LARgn& a, const LARgn& b) {
    constexpr int leastSharedWidth = 27; // percent
    if (a.top >= b.top) return false;
    const auto roundedPercent = [](int shared, int whole) { return (std::max(shared, 0) * 100 + 50) / whole; };
    const int rows = roundedPercent(sharedHeight(a, b), b.height()),
              columns = roundedPercent(sharedWidth(a, b), b.width());
    return columns > leastSharedWidth && rows <= columns;
}

bool overlapsHorizontallyEnough(const LARgn& a, const LARgn& b, bool withSpace) {
    const auto isEnough = [](int shared, int narrower, int percent) {
        return shared >= (narrower * percent + 50 + percent) / 100;
    };
    if (isEnough(sharedWidth(a, b) - 1, std::min(a.right - a.left, b.right - b.left), 28)) return true;
    if (!withSpace || b.left > std::max(a.right, a.space.right) || a.left > std::max(b.right, b.space.right))
        return false;
    const int shared = std::min(a.right, b.right) - std::max(a.space.left, b.space.left);
    return isEnough(shared, std::min(a.right - a.space.left, b.right - b.space.left), 52);
}

bool encloses(const LARgn& a, const LARgn& b) {
    return a.left < b.left && a.right > b.right && a.top <= b.top && a.bottom >= b.bottom &&
           a.verticalSum() > b.verticalSum();
}

bool areAligned(const LARgn& a, const LARgn& b) {
    const bool topsMeet = std::abs(a.top - b.top) <= clearlyApart,
               bottomsMeet = std::abs(a.bottom - b.bottom) <= clearlyApart;
    if (&a == &b || (!topsMeet && !bottomsMeet)) return false;
    if (topsMeet && bottomsMeet) return true;
    // The shorter could grow as far as the taller reaches.
    const LARgn& shorter = (bottomsMeet ? a.top > b.top : a.bottom < b.bottom) ? a : b;
    const LARgn& taller = &shorter == &a ? b : a;
    return bottomsMeet ? taller.top >= shorter.space.top - clearlyApart
                       : taller.bottom <= shorter.space.bottom + clearlyApart;
}

VerticalSide verticalSide(const LARgn& a, const LARgn& b) {
    const int down = b.verticalSum() - a.verticalSum(), middle = (b.horizontalSum() + 1) / 2;
    const bool isInColumns = middle >= a.left && middle <= a.right;
    if (!isInColumns && std::abs(b.horizontalSum() - a.horizontalSum()) > std::abs(down)) return VerticalSide::Beside;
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
    const int64_t common = int64_t{std::max(sharedWidth(a, b), 0)} * std::max(sharedHeight(a, b), 0);
    return int((smaller / 2 + common * 100) / smaller);
}

int centringOffsetPercent(const LARgn& a, const LARgn& b) {
    return percentOf(std::abs((b.left - a.left) - (a.right - b.right)), b.width());
}

int overhangPercent(const LARgn& a, const LARgn& b) {
    if (sharedWidth(a, b) >= 1) return percentOf(overhang(a.left, a.right, b.left, b.right), b.width());
    return percentOf(overhang(a.top, a.bottom, b.top, b.bottom), b.height());
}

int aspectPercent(const LARgn& a, const LARgn& b) {
    return sharedHeight(a, b) >= 1 ? percentOf(b.width(), b.height()) : percentOf(b.height(), b.width());
}

bool isSeparatedFrom(LA& la, LATextRgn& a, LATextRgn& b) {
    if (a.left < b.left && a.top + clearlyApart <= b.bottom && a.bottom >= b.top + clearlyApart) return true;
    if (a.left - b.left < columnsApart) return false;
    return std::ranges::any_of(la.regions.text, [&](const LATextRgn* between) {
        return between != &a && between != &b && between->isTextLike() && sharedHeight(*between, a) >= 1 &&
               between->left < a.left && between->right >= b.left && !leadsTo(*between, a);
    });
}

bool isNotPageSized(const LA& la, const LARgn& region) {
    const int64_t pageWidth = la.stats.pageWidth, pageHeight = la.stats.pageHeight;
    return region.area() * 10 < pageWidth * pageHeight * 6 && region.width() * 100 <= pageWidth * 92 &&
           region.height() * 100 <= pageHeight * 98;
}

bool isTall(const LA& la, const LARgn& region) { return region.height() * 100 >= la.stats.contentHeight() * 51; }

bool isGapFree(LA& la, const LARgn& a, const LARgn& b) {
    constexpr int blockingPercent = 11;
    const int rows = sharedHeight(a, b), top = std::max(a.top, b.top), bottom = std::min(a.bottom, b.bottom);
    if (rows < 1) return true;
    const auto blocks = [&](const LARgn& region) {
        return region.left >= std::min(a.right, b.right) && region.right <= std::max(a.left, b.left) &&
               std::min(region.bottom, bottom) - std::max(region.top, top) >= rows * blockingPercent / 100;
    };
    return std::ranges::none_of(la.regions.text, [&](const LATextRgn* region) { return blocks(*region); }) &&
           std::ranges::none_of(la.regions.verticalRulings, blocks);
}

bool hasOffCentreWideNeighbour(const LATextRgn& region, const TextList& list) {
    constexpr int offCentre = 30; // percent
    return region.isWide && std::ranges::any_of(list, [&](const LATextRgn* other) {
               return other != &region && other->isWide && region.bottom >= other->top + clearlyApart &&
                      other->bottom >= region.top + clearlyApart && centringOffsetPercent(region, *other) >= offCentre;
           });
}
