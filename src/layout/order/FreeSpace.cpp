#include "layout/order/FreeSpace.h"

#include "layout/regions/Axis.h"

namespace {

// Smaller by the margin at both ends, as far as the middle; wider when it is negative.
Box shrunk(const Box& box, int margin) {
    Box seen;
    for (const Axis& axis : {across, down}) {
        const int middle = (box.*axis.low + box.*axis.high) / 2;
        seen.*axis.low = std::min(box.*axis.low + margin, middle);
        seen.*axis.high = std::max(box.*axis.high - margin, middle);
    }
    return seen;
}

// Keeps the region's space off what it meets when it grows along one direction. What it takes up itself always stays.
template<const Axis& along, const Axis& beside>
void limit(LARgn& region, const Box& seen, const Box& other, int distance) {
    if (beside.shared(seen, other) < 0) return;
    const int ownLow = region.*along.low, ownHigh = region.*along.high;
    int &low = region.space.*along.low, &high = region.space.*along.high;
    if (other.*along.low < ownLow) low = std::min(std::max(low, other.*along.high + distance), ownLow);
    if (other.*along.high > ownHigh) high = std::max(std::min(high, other.*along.low - distance), ownHigh);
}

void measure(LA& la, LARgn& region, int margin) {
    constexpr int clearance = 11; // of regions; rulings may be touched
    const Box seen = shrunk(region, margin), content = la.stats.content();
    region.space = {.left = content.left, .top = 0, .right = content.right, .bottom = noLimitBelow};
    const auto meet = [&](const Box& other) {
        limit<across, down>(region, seen, other, clearance);
        limit<down, across>(region, seen, other, clearance);
    };
    for (const LAPicRgn& picture : la.regions.pictures()) meet(picture);
    for (const LATextRgn* text : la.regions.text) meet(*text);
    for (const LARulingRgn& ruling : la.regions.verticalRulings) limit<across, down>(region, seen, ruling, 0);
    for (const LARulingRgn& ruling : la.regions.horizontalRulings) limit<down, across>(region, seen, ruling, 0);
}

} // namespace

void computeFreeExtents(LA& la) {
    constexpr int margin = 10; // pictures and captions look past what only brushes their edges, texts don't
    for (LAPicRgn& picture : la.regions.pictures()) measure(la, picture, margin);
    for (LATextRgn* text : la.regions.text) measure(la, *text, text->type == TextType::Caption ? margin : -margin);
}
