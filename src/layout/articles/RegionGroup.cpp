#include "layout/articles/RegionGroup.h"

#include "imaging/rects/BoxUnion.h"
#include "layout/articles/RegionNeighbours.h"
#include "layout/articles/WeightedMedian.h"
#include "layout/regions/RegionGeometry.h"
#include "layout/regions/RegionJoining.h"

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

Box LARegionGroup::box() const {
    if (members.empty()) return {};
    Box all = *members.front();
    for (const LATextRgn* member : members) Box_Union(all, *member);
    return all;
}

int LARegionGroup::width() const {
    const Box all = box();
    return members.empty() ? 0 : all.right - all.left;
}

int LARegionGroup::lineTotal() const {
    return std::accumulate(members.begin(), members.end(), 0,
                           [](int sum, const LATextRgn* member) { return sum + member->lineCount; });
}

int64_t LARegionGroup::areaTotal() const {
    return std::accumulate(members.begin(), members.end(), int64_t{0},
                           [](int64_t sum, const LATextRgn* member) { return sum + member->area(); });
}

const LATextRgn* richestMember(const LARegionGroup& group) {
    const auto richest = std::ranges::max_element(
        group.members, {}, [](const LATextRgn* member) { return std::tuple(member->lineCount, member->area()); });
    return richest == group.members.end() ? nullptr : *richest;
}

namespace {

struct Link {
    int distance = INT32_MAX;
    size_t from = 0; // the place in the chain

    bool isNearer(const Link& other) const { return std::tie(distance, from) < std::tie(other.distance, other.from); }
};

std::optional<int> distanceTo(const LATextRgn& a, const LATextRgn& b) {
    const int rows = sharedHeight(a, b), columns = sharedWidth(a, b);
    if (rows > 0 && columns > 0) return 0;
    if (columns > 0) return std::max(1 - rows, 0);
    if (rows > 0) return std::max(1 - columns, 0);
    return {};
}

struct Candidate {
    LATextRgn* region;
    bool isClear; // overlaps no neighbour of another type
    Link link;
};

std::vector<Candidate>::iterator nextOf(std::vector<Candidate>& candidates, bool onlyClear) {
    auto nearest = candidates.end();
    for (auto each = candidates.begin(); each != candidates.end(); ++each)
        if ((each->isClear || !onlyClear) && each->link.distance != INT32_MAX &&
            (nearest == candidates.end() || each->link.isNearer(nearest->link)))
            nearest = each;
    return nearest;
}

std::vector<Candidate>::iterator leftmostOf(std::vector<Candidate>& candidates) {
    return std::ranges::min_element(candidates, {},
                                    [](const Candidate& each) { return std::tuple(!each.isClear, each.region->left); });
}

} // namespace

void orderAsChain(LA& la, LARegionGroup& group) {
    if (group.members.empty()) return;
    std::vector<Candidate> candidates;
    for (LATextRgn* member : group.members) candidates.push_back({member, !overlapsForeignNeighbour(la, *member), {}});
    TextList chain;
    bool onlyClear = true;
    for (auto next = leftmostOf(candidates); next != candidates.end();) {
        LATextRgn& region = *next->region;
        candidates.erase(next);
        for (Candidate& each : candidates) {
            const std::optional<int> distance = distanceTo(region, *each.region);
            if (!distance || !areNeighbours(la, region, *each.region)) continue;
            const Link link{*distance, chain.size()};
            if (link.isNearer(each.link)) each.link = link;
        }
        chain.push_back(&region);
        next = nextOf(candidates, onlyClear);
        if (next == candidates.end() && onlyClear) next = nextOf(candidates, onlyClear = false);
    }
    if (candidates.empty()) group.members = chain;
}

LATextRgn* joinMembers(LA& la, LARegionGroup& group) {
    if (group.members.empty()) return nullptr;
    LATextRgn& first = *group.members.front();
    for (LATextRgn* member : group.members)
        if (member != &first) joinRegions(la, first, *member);
    group.members = {&first};
    return &first;
}

float medianOnColumns(const RegionGroups& columns, int fewestLines, float (*property)(const LATextRgn&)) {
    std::vector<WeightedValue> values;
    for (const LARegionGroup& column : columns)
        for (const LATextRgn* member : column.members)
            if (member->lineCount >= fewestLines) values.push_back({property(*member), float(member->lineCount)});
    return values.empty() ? -1 : weightedMedian(values);
}
