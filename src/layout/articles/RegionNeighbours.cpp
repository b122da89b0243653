#include "layout/articles/RegionNeighbours.h"

#include "layout/articles/LineStatistics.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// The nearest region that stands apart, and the one that touches or overlaps least.
class NearestRegion {
public:
    void offer(LARgn& region, int gap) {
        Found& found = gap > 0 ? apart_ : touching_;
        if (!found.region || std::abs(gap) < found.gap) found = {&region, std::abs(gap)};
    }
    LARgn* region() const {
        constexpr int far = 59;
        if (!apart_.region || (touching_.region && apart_.gap > far)) return touching_.region;
        return apart_.region;
    }

private:
    struct Found {
        LARgn* region = nullptr;
        int gap = 0;
    };
    Found apart_, touching_;
};

RegionNeighbours findNeighbours(LA& la, const LATextRgn& text) {
    const int enoughRows = (text.bottom - text.top) / 4, enoughColumns = (text.right - text.left) / 4;
    NearestRegion left, right, above, below;
    const auto look = [&](LARgn& other) {
        if (&other == &text) return;
        if (down.shared(text, other) > enoughRows) {
            if (other.left < text.left) left.offer(other, text.left - other.right);
            if (other.right > text.right) right.offer(other, other.left - text.right);
        }
        if (across.shared(text, other) > enoughColumns) {
            if (other.top < text.top) above.offer(other, text.top - other.bottom);
            if (other.bottom > text.bottom) below.offer(other, other.top - text.bottom);
        }
    };
    for (LAPicRgn& picture : la.regions.pictures()) look(picture);
    for (LATextRgn* other : la.regions.text) look(*other);
    for (LARulingRgn& ruling : la.regions.horizontalRulings) look(ruling);
    for (LARulingRgn& ruling : la.regions.verticalRulings) look(ruling);
    return {left.region(), right.region(), above.region(), below.region()};
}

bool areLinked(LA& la, LATextRgn& a, LATextRgn& b, const Axis& along) {
    const RegionNeighbours &ofA = neighboursOf(la, a), &ofB = neighboursOf(la, b);
    return ofA.before(along) == &b || ofA.after(along) == &b || ofB.before(along) == &a || ofB.after(along) == &a;
}

bool overlapColumns(const Box& a, const Box& b) { return a.right > b.left && a.left < b.right; }

int smallerWidth(const LATextRgn& a, const LATextRgn& b) { return std::min(a.width(), b.width()); }

} // namespace

const RegionNeighbours& neighboursOf(LA& la, LATextRgn& text) {
    if (!text.neighbours) text.neighbours = findNeighbours(la, text);
    return *text.neighbours;
}

void resetAllNeighbours(LA& la) {
    for (LATextRgn* text : la.regions.text) text->neighbours.reset();
}

bool areInOneRow(const Box& a, const Box& b) { return a.bottom > b.top && a.top < b.bottom; }

bool areNeighbours(LA& la, LATextRgn& a, LATextRgn& b) {
    if (areInOneRow(a, b)) return overlapColumns(a, b) || areLinked(la, a, b, across);
    return overlapColumns(a, b) && areLinked(la, a, b, down);
}

bool overlapsForeignNeighbour(LA& la, LATextRgn& text) {
    const RegionNeighbours& next = neighboursOf(la, text);
    return std::ranges::any_of(std::array{next.left, next.right, next.above, next.below}, [&](const LARgn* other) {
        if (!other || !areInOneRow(text, *other) || !overlapColumns(text, *other)) return false;
        return other->kind != RegionClass::Text || static_cast<const LATextRgn*>(other)->type != text.type;
    });
}

bool isMarginSliver(const LATextRgn& text, int pageWidth) {
    constexpr int narrow = 100, edge = 10;
    return text.width() < narrow && (text.left < edge || text.right > pageWidth - edge);
}

bool edgesAligned(const LATextRgn& a, const LATextRgn& b, double share) {
    const double limit = share * smallerWidth(a, b);
    return std::abs(a.left - b.left) < limit || std::abs(a.right - b.right) < limit;
}

bool isCentredWithin(const LATextRgn& a, const LATextRgn& b, double share) {
    return b.left <= a.left && a.right <= b.right &&
           std::abs(a.horizontalSum() - b.horizontalSum()) < 2 * share * (b.right - b.left);
}

bool isStackedWith(const LATextRgn& a, const LATextRgn& b) {
    constexpr double share = 0.8;
    const int width = std::min(across.length(a), across.length(b)), height = std::min(down.length(a), down.length(b));
    return width != 0 && across.shared(a, b) > share * width && down.shared(a, b) < height;
}

bool areTwins(const LATextRgn& a, const LATextRgn& b, const TwinShares& shares) {
    return down.shared(a, b) > shares.rows * std::max(a.height(), b.height()) &&
           std::min(a.lineCount, b.lineCount) > shares.lines * std::max(a.lineCount, b.lineCount) &&
           smallerWidth(a, b) > shares.width * std::max(a.width(), b.width());
}

bool isSideBySideConflict(LA& la, LATextRgn& a, LATextRgn& b) {
    return areInOneRow(a, b) && !isStackedWith(a, b) && !isExcusedPair(la, a, b);
}

bool isExcusedPair(LA& la, LATextRgn& a, LATextRgn& b) {
    constexpr int similarLines = 3;
    const int lineStep = std::abs(a.lineCount - b.lineCount);
    const bool overlap = areInOneRow(a, b) && overlapColumns(a, b);
    if (std::min(a.lineCount, b.lineCount) != 1 || (!overlap && lineStep > similarLines)) return false;
    if (!areLinked(la, a, b, across)) return false;
    const double pitch = std::max({int(linePitch(a)), int(linePitch(b)), 1});
    const double top = std::abs(a.top - b.top) / pitch, bottom = std::abs(a.bottom - b.bottom) / pitch;
    if (lineStep == 0) return (bottom < 0.5 && top < 0.5) || (bottom < 0.25 && top < 1) || (top < 0.25 && bottom < 1);
    if (bottom >= 0.5 && top >= 0.5) return false;
    if (overlap) return true;
    const LARegionGroup pair{.members = {&a, &b}};
    return isFreeOfText(la, pair.box(), pair.members);
}

bool isFreeOfText(const LA& la, const Box& box, const TextList& group, const Box* partner) {
    constexpr double share = 0.1;
    return std::ranges::none_of(la.regions.text, [&](const LATextRgn* text) {
        if (across.shared(*text, box) <= share * across.length(box)) return false;
        if (down.shared(*text, box) <= share * down.length(box)) return false;
        if (std::ranges::find(group, text) != group.end()) return false;
        return !partner || across.shared(*text, *partner) <= 0 || down.shared(*text, *partner) <= 0;
    });
}

AboveAndBelow nearestAboveBelow(const LARegionGroup& group, const LATextRgn& text) {
    AboveAndBelow nearest{};
    int gapAbove = INT32_MAX, gapBelow = INT32_MAX;
    for (LATextRgn* member : group.members) {
        if (member == &text) continue;
        const bool isStack = areInOneRow(text, *member) && isStackedWith(text, *member);
        const int above = text.top - member->bottom, below = member->top - text.bottom;
        if ((isStack ? member->top < text.top : above >= 0) && above < gapAbove) {
            nearest.above = member;
            gapAbove = above;
        }
        if ((isStack ? member->bottom > text.bottom : below >= 0) && below < gapBelow) {
            nearest.below = member;
            gapBelow = below;
        }
    }
    return nearest;
}
