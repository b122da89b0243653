#include "layout/order/FreeSpace.h"

#include <algorithm>

namespace {

struct Span {
    int low, high;
};

// A direction of the page.
struct Axis {
    int Box::*low;
    int Box::*high;

    Span of(const Box& box) const { return {box.*low, box.*high}; }
};
constexpr Axis across{&Box::left, &Box::right}, down{&Box::top, &Box::bottom};

// Smaller by the margin at both ends, as far as the middle; wider when it is negative.
Span shrunk(Span span, int margin) {
    const int middle = (span.low + span.high) / 2;
    return {std::min(span.low + margin, middle), std::max(span.high - margin, middle)};
}

// Keeps the region's space off what it meets when it grows along one direction. What it takes up itself always stays.
template<const Axis& along, const Axis& beside>
void limit(LARgn& region, const Span& seen, const Box& other, int distance) {
    const auto [first, last] = beside.of(other);
    if (last < seen.low || first > seen.high) return;
    const Span own = along.of(region), met = along.of(other);
    int &low = region.space.*along.low, &high = region.space.*along.high;
    if (met.low < own.low) low = std::min(std::max(low, met.high + distance), own.low);
    if (met.high > own.high) high = std::max(std::min(high, met.low - distance), own.high);
}

void measure(LA& la, LARgn& region, int margin) {
    constexpr int clearance = 11; // of regions; rulings may be touched
    const Span rows = shrunk(down.of(region), margin), columns = shrunk(across.of(region), margin);
    region.space = {.left = la.stats.contentLeft(), .top = 0, .right = la.stats.contentRight(), .bottom = noLimitBelow};
    const auto meet = [&](const Box& other) {
        limit<across, down>(region, rows, other, clearance);
        limit<down, across>(region, columns, other, clearance);
    };
    for (const LAPicRgn& picture : la.regions.pictures()) meet(picture);
    for (const LATextRgn* text : la.regions.text) meet(*text);
    for (const LARulingRgn& ruling : la.regions.verticalRulings) limit<across, down>(region, rows, ruling, 0);
    for (const LARulingRgn& ruling : la.regions.horizontalRulings) limit<down, across>(region, columns, ruling, 0);
}

} // namespace

void computeFreeExtents(LA& la) {
    constexpr int margin = 10; // pictures and captions look past what only brushes their edges, texts don't
    for (LAPicRgn& picture : la.regions.pictures()) measure(la, picture, margin);
    for (LATextRgn* text : la.regions.text) measure(la, *text, text->type == TextType::Caption ? margin : -margin);
}
