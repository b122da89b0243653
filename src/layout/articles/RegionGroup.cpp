#include "layout/articles/RegionGroup.h"

#include "layout/articles/RegionNeighbours.h"
#include "layout/articles/WeightedMedian.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <numeric>
#include <tuple>

bool LARegionGroup::contains(const LATextRgn& region) const {
    return std::ranges::find(members, &region) != members.end();
}

void LARegionGroup::add(LATextRgn& region) {
    if (!contains(region)) members.push_back(&region);
}

void LARegionGroup::add(const TextList& regions) {
    for (LATextRgn* region : regions) add(*region);
}

void LARegionGroup::moveAllTo(LARegionGroup& other) {
    other.add(members);
    members.clear();
}

int LARegionGroup::width() const { return members.empty() ? 0 : across.length(box()); }

int LARegionGroup::lineTotal() const {
    return std::accumulate(members.begin(), members.end(), 0,
                           [](int sum, const LATextRgn* member) { return sum + member->lineCount; });
}

int64_t LARegionGroup::areaTotal() const {
    return std::accumulate(members.begin(), members.end(), int64_t{0},
                           [](int64_t sum, const LATextRgn* member) { return sum + member->area(); });
}

namespace {

std::optional<int> distanceTo(const LATextRgn& a, const LATextRgn& b) {
    const int rows = sharedHeight(a, b), columns = sharedWidth(a, b);
    if (rows > 0 && columns > 0) return 0;
    if (columns > 0) return std::max(1 - rows, 0);
    if (rows > 0) return std::max(1 - columns, 0);
    return {};
}

struct Candidate {
    LATextRgn* region;
    bool isClear;                              // overlaps no neighbour of another type
    std::pair<int, size_t> link{INT32_MAX, 0}; // distance to the nearest in the chain, and its place there
};

} // namespace

void orderAsChain(LA& la, LARegionGroup& group) {
    std::vector<Candidate> candidates;
    for (LATextRgn* member : group.members) candidates.push_back({member, !overlapsForeignNeighbour(la, *member)});
    TextList chain;
    bool onlyClear = true;
    const auto rank = [&](const Candidate& each) {
        if (chain.empty()) return std::tuple(!each.isClear, each.region->left, size_t{0});
        return std::tuple(!each.isClear && onlyClear, each.link.first, each.link.second);
    };
    while (!candidates.empty()) {
        const auto next = std::ranges::min_element(candidates, {}, rank);
        const bool isLinked = next->link.first != INT32_MAX && (next->isClear || !onlyClear);
        if (!chain.empty() && !isLinked) {
            if (!onlyClear) return;
            onlyClear = false;
            continue;
        }
        LATextRgn& region = *next->region;
        candidates.erase(next);
        for (Candidate& each : candidates)
            if (const std::optional<int> distance = distanceTo(region, *each.region);
                distance && areNeighbours(la, region, *each.region))
                each.link = std::min(each.link, {*distance, chain.size()});
        chain.push_back(&region);
    }
    group.members = chain;
}

float medianOnColumns(const RegionGroups& columns, int fewestLines, float (*property)(const LATextRgn&)) {
    std::vector<WeightedValue> values;
    for (const LARegionGroup& column : columns)
        for (const LATextRgn* member : column.members)
            if (member->lineCount >= fewestLines) values.push_back({property(*member), float(member->lineCount)});
    return values.empty() ? -1 : weightedMedian(values);
}
