/*
 * Starts a region with its space equal to its own box, unites boxes together with the space around
 * them, and judges what lies inside a region or fills a frame.
 */
#include "layout/regions/Region.h"

#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>

LARgn::LARgn(RegionClass kind, int id, const Box& box) : Box(box), kind(kind), id(id), space(box) {}

void LARgn::unite(const LARgn& other) {
    Box_Union(*this, other);
    // The box is united first because it bounds the result: spaces starting at 10 and 40 give 40,
    // but a united box starting at 30 pulls that back to 30.
    space.left = std::min(std::max(space.left, other.space.left), left);
    space.top = std::min(std::max(space.top, other.space.top), top);
    space.right = std::max(std::min(space.right, other.space.right), right);
    space.bottom = std::max(std::min(space.bottom, other.space.bottom), bottom);
}

bool LARgn::containsRegion(const Box& inner) const {
    constexpr int slack = 30;
    const int x = (inner.left + inner.right + 1) / 2, y = (inner.top + inner.bottom + 1) / 2;
    return Box_Contains(grownBy(*this, slack), inner) && x > left && x < right && y > top && y < bottom;
}

LAPicRgn::LAPicRgn(int id, const Box& box) : LARgn(RegionClass::Picture, id, box), found(box), foundSpace(box) {}

LAFrameRgn::LAFrameRgn(const Box& box, bool isClosed) : LARgn(RegionClass::Other, 1, box), isClosed(isClosed) {}

LAPicRgn* LAFrameRgn::mainPicture() const {
    constexpr int mostLines = 10;
    const auto largest = std::ranges::max_element(pictures, {}, &LARgn::area);
    // Text may cover just under 1.25 times the picture's area: against a picture of 1000, 1249
    // passes and 1250 does not.
    const bool isMostlyPicture =
        largest != pictures.end() && textLines <= mostLines && textArea * 80 < (*largest)->area() * 100;
    return isMostlyPicture ? *largest : nullptr;
}
