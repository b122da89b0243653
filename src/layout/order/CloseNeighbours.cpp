#include "layout/order/VerticalNeighbours.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>

namespace {

constexpr int closePicture = 85, closeCaption = 148, closeText = 169;

bool isWithin(int distance, int most) { return distance >= 0 && distance <= most; }

} // namespace

bool isFlatBelow(const LARgn& a, const LARgn& b) {
    constexpr int close = 25, flatPercent = 18, mostOverhang = 8;
    return b.top - a.bottom <= close && b.height() * 100 <= b.width() * flatPercent && isBelowNeighbour(a, b) &&
           overhangPercent(a, b) <= mostOverhang;
}

bool hasNeighbourBelow(LA& la, const LATextRgn& region) {
    const auto isPictureBelow = [&](const LAPicRgn& picture) {
        return picture.bottom >= region.bottom && picture.top - region.bottom <= closePicture &&
               overlapsHorizontallyEnough(region, picture, true);
    };
    const auto isTextBelow = [&](const LATextRgn* text) {
        if (text == &region) return false;
        if (text->isInsetOrCaption() && isWithin(text->top - region.bottom, closeCaption) &&
            overlapsHorizontallyEnough(region, *text, true))
            return true;
        return text->isBodyText() && isBelowNeighbour(region, *text);
    };
    return std::ranges::any_of(la.regions.pictures(), isPictureBelow) ||
           std::ranges::any_of(la.regions.text, isTextBelow);
}

bool hasNeighbourAbove(LA& la, const LATextRgn& region) {
    const auto isPictureAbove = [&](const LAPicRgn& picture) {
        return picture.top <= region.top && region.top - picture.bottom <= closePicture &&
               overlapsHorizontallyEnough(region, picture, true);
    };
    const auto isTextAbove = [&](const LATextRgn* text) {
        if (text == &region) return false;
        if (text->type == TextType::Caption && isWithin(region.top - text->bottom, closeCaption) &&
            overlapsHorizontallyEnough(region, *text, true))
            return true;
        return text->isBodyText() && text->band == region.band && isBelowNeighbour(*text, region);
    };
    return std::ranges::any_of(la.regions.pictures(), isPictureAbove) ||
           std::ranges::any_of(la.regions.text, isTextAbove);
}

void markAboveAndBelow(LA& la) {
    const auto isClose = [](const LATextRgn& above, const LATextRgn& below) {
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
