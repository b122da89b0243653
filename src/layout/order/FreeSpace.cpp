#include "layout/order/FreeSpace.h"

#include <algorithm>

namespace {

struct Span {
    int low, high;
};

// A direction of the page.
template<int Box::*low, int Box::*high> struct Axis {
    static Span of(const Box& box) { return {box.*low, box.*high}; }
};
using Columns = Axis<&Box::left, &Box::right>;
using Rows = Axis<&Box::top, &Box::bottom>;

// Smaller by the margin at both ends, as far as the middle; wider when it is negative.
Span shrunk(Span span, int margin) {
    const int middle = (span.low + span.high) / 2;
    return {std::min(span.low + margin, middle), std::max(span.high - margin, middle)};
}

// What a region meets when it grows along one direction: all that lies in its stretch of the other.
template<class Along, class Across> class Obstacles {
public:
    Obstacles(std::vector<Box> boxes, int distance) : boxes_(std::move(boxes)), distance_(distance) {
        std::ranges::sort(boxes_, {}, [](const Box& box) { return Across::of(box).low; });
        for (const Box& box : boxes_)
            reach_.push_back(std::max(reach_.empty() ? 0 : reach_.back(), Across::of(box).high));
    }

    // Less of the free span. What the region takes up itself always stays.
    Span limit(Span free, const Box& region, int margin) const {
        const Span own = Along::of(region), seen = shrunk(Across::of(region), margin);
        const auto first = std::ranges::lower_bound(reach_, seen.low) - reach_.begin();
        for (auto box = boxes_.begin() + first; box != boxes_.end() && Across::of(*box).low <= seen.high; ++box) {
            const Span along = Along::of(*box);
            if (Across::of(*box).high < seen.low) continue;
            if (along.low < own.low) free.low = std::min(std::max(free.low, along.high + distance_), own.low);
            if (along.high > own.high) free.high = std::max(std::min(free.high, along.low - distance_), own.high);
        }
        return free;
    }

private:
    std::vector<Box> boxes_;
    std::vector<int> reach_; // of each box and those before it
    int distance_;           // to keep from them
};

std::vector<Box> regionBoxes(LA& la) {
    std::vector<Box> boxes;
    for (const LAPicRgn& picture : la.regions.pictures()) boxes.push_back(picture);
    for (const LATextRgn* text : la.regions.text) boxes.push_back(*text);
    return boxes;
}

class FreeSpace {
public:
    explicit FreeSpace(LA& la)
        : stats_(la.stats), beside_(regionBoxes(la), clearance),
          verticalRulings_({la.regions.verticalRulings.begin(), la.regions.verticalRulings.end()}, 0),
          aboveAndBelow_(regionBoxes(la), clearance),
          horizontalRulings_({la.regions.horizontalRulings.begin(), la.regions.horizontalRulings.end()}, 0) {}

    void measure(LARgn& region, int margin) const {
        Span width{stats_.contentLeft(), stats_.contentRight()}, height{0, noLimitBelow};
        width = verticalRulings_.limit(beside_.limit(width, region, margin), region, margin);
        height = horizontalRulings_.limit(aboveAndBelow_.limit(height, region, margin), region, margin);
        region.space = {.left = width.low, .top = height.low, .right = width.high, .bottom = height.high};
    }

private:
    static constexpr int clearance = 11; // of regions; rulings may be touched

    const LaStats& stats_;
    Obstacles<Columns, Rows> beside_, verticalRulings_;
    Obstacles<Rows, Columns> aboveAndBelow_, horizontalRulings_;
};

} // namespace

void computeFreeExtents(LA& la) {
    constexpr int margin = 10; // pictures and captions look past what only brushes their edges, texts don't
    FreeSpace space(la);
    for (LAPicRgn& picture : la.regions.pictures()) space.measure(picture, margin);
    for (LATextRgn* text : la.regions.text) space.measure(*text, text->type == TextType::Caption ? margin : -margin);
}
