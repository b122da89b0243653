/*
 * Arranges components into rows by linking each one with its neighbours on the left and right. A
 * search first finds the candidates of all components on both sides, then repairs links that are
 * not mutual, and last reads off chains of components that name each other as nearest. Repair and
 * chains look at a link from both ends, so the candidates must be complete before either starts. A
 * separate function turns chosen components back into pixels, starting from their seed points.
 */
#include "pipeline/lightprint/ComponentNeighbours.h"

#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace {

enum Side { Left, Right };
Side opposite(Side side) { return side == Left ? Right : Left; }

struct Links {
    int nearest = -1, second = -1;
};

struct Distances {
    int nearest, second;
};

int rightOf(const CcrComponent& box) { return box.left + box.width - 1; }
int endOf(const CcrComponent& box) { return box.top + box.height; }

bool contains(const CcrComponent& outer, const CcrComponent& inner) {
    return outer.left <= inner.left && rightOf(inner) <= rightOf(outer) && outer.top <= inner.top &&
           endOf(inner) <= endOf(outer);
}

// A box whose columns cover the other's, or are covered by them, is on neither side, even if they
// share an edge. A link to the right thus leads to a larger left edge, which keeps chains from
// running in circles.
std::optional<Side> sideOf(const CcrComponent& box, const CcrComponent& other) {
    if (other.left < box.left && rightOf(other) < rightOf(box)) return Left;
    if (other.left > box.left && rightOf(other) > rightOf(box)) return Right;
    return std::nullopt;
}

class NeighbourSearch {
public:
    // The weights make up for unequal resolutions: at 200 by 100 pixels per inch, weightX_ is 1
    // and weightY_ is (200 + 50) / 100 = 2.
    NeighbourSearch(const ComponentList& components, const Resolution& resolution)
        : boxes_(components), count_(int(components.size())), furthest_(resolution.x),
          weightX_(std::max(1, (resolution.y + resolution.x / 2) / resolution.x)),
          weightY_(std::max(1, (resolution.x + resolution.y / 2) / resolution.y)) {
        for (auto& links : links_) links.resize(boxes_.size());
    }

    NeighbourTable run() {
        NeighbourTable table;
        for (int i = 0; i < count_; i++) table.contained.push_back(linkNeighbours(i));
        repairLinks();
        // Mutual links allow one predecessor and one successor at most, so each component ends up
        // in exactly one chain, if need be alone.
        for (int i = 0; i < count_; i++)
            if (!isLinked(i, Left)) table.chains.push_back(chainFrom(i));
        return table;
    }

private:
    std::vector<int> linkNeighbours(int i) {
        const CcrComponent& box = *boxes_[i];
        std::vector<int> contained;
        // Distances must stay below this limit; a side without such a neighbour keeps the index
        // -1.
        std::array<Distances, 2> best{{{furthest_, furthest_}, {furthest_, furthest_}}};
        for (int k = 0; k < count_; k++) {
            const CcrComponent& other = *boxes_[k];
            if (k == i || other.top >= endOf(box) || endOf(other) <= box.top) continue;
            // Equal boxes contain each other, so both list the other one and no link joins them.
            if (contains(box, other)) {
                contained.push_back(k);
                continue;
            }
            const std::optional<Side> side = sideOf(box, other);
            if (!side) continue;
            const int distance = distanceTo(box, other, *side);
            if (distance < best[*side].nearest) {
                best[*side].nearest = distance;
                links_[*side][i].nearest = k;
            } else if (distance < best[*side].second) {
                best[*side].second = distance;
                links_[*side][i].second = k;
            }
        }
        return contained;
    }

    int distanceTo(const CcrComponent& box, const CcrComponent& other, Side side) const {
        // Edges are inclusive, so boxes that touch have a gap of 1. With weights of 1, tops 2
        // apart, ends 3 apart and a gap of 6 make 11.
        const int gap = side == Left ? box.left - rightOf(other) : other.left - rightOf(box);
        return (std::abs(box.top - other.top) + std::abs(endOf(box) - endOf(other))) * weightY_ +
               std::max(gap, 0) * weightX_;
    }

    bool isLinked(int i, Side side) const {
        const int neighbour = links_[side][i].nearest;
        return neighbour >= 0 && links_[opposite(side)][neighbour].nearest == i;
    }

    // Whose nearest neighbour prefers another one turns to the second, if that one has it for its nearest.
    bool repairLink(int i, Side side) {
        Links& own = links_[side][i];
        if (own.nearest < 0 || own.second < 0 || isLinked(i, side)) return false;
        const std::vector<Links>& back = links_[opposite(side)];
        const Links& preferred = back[own.nearest];
        const bool isTaken = preferred.nearest >= 0 && links_[side][preferred.nearest].nearest == own.nearest;
        // A neighbour that is not taken and has this component second may still turn to it, so the
        // link waits. Otherwise, if 0 has 1 nearest and 2 second, 1 is joined with 5, and 2 has 0
        // nearest, then 0 turns to 2 and that link is mutual at once.
        if ((preferred.second == i && !isTaken) || back[own.second].nearest != i) return false;
        own.nearest = own.second;
        return true;
    }

    void repairLinks() {
        constexpr int mostPasses = 5;
        bool hasChanged = true;
        // A repair makes the new neighbour taken, which can release another component that was
        // waiting for it, so one pass may not be enough.
        for (int pass = 0; pass < mostPasses && hasChanged; pass++) {
            hasChanged = false;
            for (int i = 0; i < count_; i++)
                for (const Side side : {Left, Right}) hasChanged |= repairLink(i, side);
        }
    }

    std::vector<int> chainFrom(int first) const {
        std::vector<int> chain{first};
        while (isLinked(chain.back(), Right)) chain.push_back(links_[Right][chain.back()].nearest);
        return chain;
    }

    const ComponentList& boxes_;
    const int count_, furthest_, weightX_, weightY_;
    std::array<std::vector<Links>, 2> links_;
};

} // namespace

ComponentList Ccr_ListComponents(const CcrObject& object) {
    ComponentList list;
    // The list points into the object, which has to outlive it with its components left in place.
    for (const CcrComponent& component : object.components) list.push_back(&component);
    return list;
}

Bitmap reachedBy(const ComponentList& pieces, const Bitmap& ink, Point place) {
    RectList starts;
    for (const CcrComponent* piece : pieces)
        starts.push_back(
            {.left = piece->seedColumn, .top = piece->seedRow, .right = piece->seedColumn, .bottom = piece->seedRow});
    // Seeds and boxes need the same placement as the ink. The boxes cut off ink that is connected
    // to a piece but lies outside all of the pieces' boxes.
    Bitmap seeds = blankLike(ink), boxes = blankLike(ink);
    Pg_PaintRectList(starts, seeds, atLevel(1, place));
    Pg_PaintComponentBoxes(pieces, boxes, atLevel(1, place));
    return common(connectedTo(seeds, ink, FillMode::Connected8), boxes);
}

NeighbourTable Ccr_FindNeighbours(const ComponentList& components, const Resolution& resolution) {
    return NeighbourSearch(components, resolution).run();
}
