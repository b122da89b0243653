/*
 * Decides by distance and shared width whether a picture, a caption or body text is the neighbour
 * of a region. One routine serves both directions, measuring outwards from the region's edge.
 * Marking the texts that have others close on both sides works apart from it, on text-like regions
 * alone and with a limit of its own.
 */
#include "layout/order/VerticalNeighbours.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>

namespace {

// For one to go on below the other, as wide as both may grow
bool overlapsHorizontallyEnough(const LARgn& a, const LARgn& b) {
    // One is added to the narrower width and the share is rounded to the nearest: 28 percent of
    // 200 asks for (5600 + 50 + 28) / 100 = 56.
    const auto isEnough = [](int shared, int narrower, int percent) {
        return shared >= (narrower * percent + 50 + percent) / 100;
    };
    if (isEnough(sharedWidth(a, b) - 1, std::min(a.right - a.left, b.right - b.left), 28)) return true;
    if (b.left > std::max(a.right, a.space.right) || a.left > std::max(b.right, b.space.right)) return false;
    // Here both boxes reach left to the edge of their space, and in return 52 percent has to be
    // shared.
    const int shared = std::min(a.right, b.right) - std::max(a.space.left, b.space.left);
    return isEnough(shared, std::min(a.right - a.space.left, b.right - b.space.left), 52);
}

// Below the text, an inset stands for a caption.
bool hasNeighbour(LA& la, const LATextRgn& region, bool isAbove) {
    constexpr int closePicture = 85, closeCaption = 148;
    const auto distanceTo = [&](const LARgn& other) {
        return isAbove ? region.top - other.bottom : other.top - region.bottom;
    };
    const auto isPictureNext = [&](const LAPicRgn& picture) {
        // A picture may overlap the region, as a negative distance passes, but must reach at least
        // as far out as the region itself.
        const bool reachesOut = isAbove ? picture.top <= region.top : picture.bottom >= region.bottom;
        return reachesOut && distanceTo(picture) <= closePicture && overlapsHorizontallyEnough(region, picture);
    };
    const auto isTextNext = [&](const LATextRgn* text) {
        if (text == &region) return false;
        const int distance = distanceTo(*text);
        if ((text->type == TextType::Caption || (text->type == TextType::Inset && !isAbove)) && distance >= 0 &&
            distance <= closeCaption && overlapsHorizontallyEnough(region, *text))
            return true;
        // Above, body text has to be in the same band; below, it may be in another.
        return text->isBodyText() && (isAbove ? text->band == region.band && isBelowNeighbour(*text, region)
                                              : isBelowNeighbour(region, *text));
    };
    return std::ranges::any_of(la.regions.pictures(), isPictureNext) ||
           std::ranges::any_of(la.regions.text, isTextNext);
}

} // namespace

bool isFlatBelow(const LARgn& a, const LARgn& b) {
    // A region 400 wide is flat up to a height of 72.
    constexpr int close = 25, flatPercent = 18, mostOverhang = 8;
    return b.top - a.bottom <= close && b.height() * 100 <= b.width() * flatPercent && isBelowNeighbour(a, b) &&
           overhangPercent(a, b) <= mostOverhang;
}

bool hasNeighbourBelow(LA& la, const LATextRgn& region) { return hasNeighbour(la, region, false); }
bool hasNeighbourAbove(LA& la, const LATextRgn& region) { return hasNeighbour(la, region, true); }

void markAboveAndBelow(LA& la) {
    constexpr int closeText = 169;
    const auto isClose = [](const LATextRgn& above, const LATextRgn& below) {
        // Overlap makes the distance negative, which passes, so the bottoms decide which of the
        // two is the upper.
        return above.bottom <= below.bottom && below.top - above.bottom <= closeText && isBelowNeighbour(above, below);
    };
    for (LATextRgn* text : la.regions.text) {
        bool hasAbove = false, hasBelow = false;
        for (const LATextRgn* other : la.regions.text) {
            if (!text->isTextLike() || other == text || !other->isTextLike()) continue;
            hasAbove = hasAbove || isClose(*other, *text);
            hasBelow = hasBelow || isClose(*text, *other);
        }
        text->hasAboveAndBelow = hasAbove && hasBelow;
    }
}
