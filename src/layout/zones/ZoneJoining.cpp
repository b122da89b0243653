/*
 * Finds zones that belong together, such as the columns or rows of one table, and has their blocks
 * joined in the access table. Each zone is a node, and an unvisited node is tested against its
 * nearest neighbour on each side. A pair must pass two tests: no third zone may adjoin just one of
 * them, and their rows or columns must agree. The merged node is tried again at once, so zones
 * grow step by step, and the pairs of indexes are applied to the blocks at the end.
 */
#include "layout/zones/ZoneJoining.h"

#include "layout/page/PageAccessTable.h"
#include "layout/zones/ZoneNode.h"

#include <algorithm>

namespace {

bool hasSideNeighbour(const ZoneNode& node) {
    return !node.neighbours[int(Side::Left)].empty() || !node.neighbours[int(Side::Right)].empty();
}

// What stands next at that side of one node, apart from the partner, stands there of the partner too.
bool isSharedNeighbour(ZoneNode& node, Side side, const ZoneNode& partner) {
    const std::vector<ZoneNode*>& list = node.at(side);
    // Only the first entry besides the partner is tested, and a side with no other zone raises no
    // objection.
    const auto next = std::ranges::find_if(list, [&](const ZoneNode* one) { return one != &partner; });
    return next == list.end() || liesAt(side, partner.box, (*next)->box);
}

// The second lies right of the first or below it.
bool doNeighboursAllow(ZoneNode& first, ZoneNode& second, Side ofSecond) {
    // For zones side by side, the zones above and below both must be shared; for stacked ones,
    // those to the left and right. The last two checks look past the partner in the direction of
    // the join.
    const bool isAcross = ofSecond == Side::Right;
    const Side before = isAcross ? Side::Above : Side::Left, after = isAcross ? Side::Below : Side::Right;
    return isSharedNeighbour(first, before, second) && isSharedNeighbour(first, after, second) &&
           isSharedNeighbour(second, before, first) && isSharedNeighbour(second, after, first) &&
           isSharedNeighbour(first, ofSecond, second) && isSharedNeighbour(second, opposite(ofSecond), first);
}

bool areRowsAligned(const ZoneNode& a, const ZoneNode& b) {
    constexpr int sameRow = 20;
    int count = 0;
    auto first = a.lines.begin(), second = b.lines.begin();
    // Walks both lists at once, which needs lines in order of their rows. Rows 100, 150, 200
    // against 105, 160, 260 give two matches, and half of the shorter list, here one, is enough.
    // Since half of a single line rounds to zero, at least one match is asked for separately.
    while (first != a.lines.end() && second != b.lines.end()) {
        const int step = first->row - second->row;
        if (std::abs(step) < sameRow) {
            ++count;
            ++first;
            ++second;
        } else {
            step > 0 ? ++second : ++first;
        }
    }
    return count > 0 && count >= int(std::min(a.lines.size(), b.lines.size())) >> 1;
}

class ZoneJoining {
public:
    explicit ZoneJoining(const PageContext& page) : nodes_(buildZoneNodes(page)) {}

    struct Pair {
        int first, second;
    };

    // A joined node is tried again at once.
    std::vector<Pair> run() {
        std::vector<Pair> pairs;
        for (ZoneNode* node = nextToVisit(); node;) {
            // Set before the attempt, so that a node that finds no partner is not handed out again
            // and the loop ends.
            node->isVisited = true;
            ZoneNode* joined = joinWithNeighbour(*node, pairs);
            node = joined ? joined : nextToVisit();
        }
        return pairs;
    }

private:
    ZoneNode* nextToVisit() const {
        // Searches from the back of the list, so later nodes are tried first.
        const auto last =
            std::find_if(nodes_.rbegin(), nodes_.rend(), [](const auto& node) { return !node->isVisited; });
        return last == nodes_.rend() ? nullptr : last->get();
    }

    ZoneNode* joinWithNeighbour(ZoneNode& node, std::vector<Pair>& pairs) {
        if (!node.isEnabled) return nullptr;
        for (const Side side : allSides) {
            ZoneNode* other = node.nearest(side);
            if (!other || !other->isEnabled) continue;
            // The pair is put in reading order whichever of the two was visited, because the tests
            // and mergeZones tell left from right and upper from lower.
            const bool comesFirst = side == Side::Left || side == Side::Above;
            ZoneNode &first = comesFirst ? *other : node, &second = comesFirst ? node : *other;
            const Side ofSecond = comesFirst ? opposite(side) : side;
            if (!doNeighboursAllow(first, second, ofSecond)) continue;
            if (!(ofSecond == Side::Right ? doRowsAgree(first, second) : doColumnsAgree(first, second))) continue;
            // The indexes are noted before the nodes are handed to mergeZones.
            pairs.push_back({first.index, second.index});
            return &mergeZones(nodes_, first, second, ofSecond);
        }
        return nullptr;
    }

    bool doRowsAgree(ZoneNode& left, ZoneNode& right) const {
        for (ZoneNode* node : {&left, &right})
            if (node->hasOneColumn() && isRunningText(*node)) return false;
        if (!areRowsAligned(left, right) || !areCompatible(left, right)) return false;
        // A zone that already has several columns needs no more than matching rows.
        if (!left.hasOneColumn() || !right.hasOneColumn()) return true;
        const bool isLeftTable = looksTabular(left), isRightTable = looksTabular(right);
        const bool isLeftShort = isShortEntries(left), isRightShort = isShortEntries(right);
        // This must stay ahead of the next test: short entries beside a table are taken as one of
        // its columns, even if the table is irregular.
        if ((isLeftTable && isRightShort) || (isRightTable && isLeftShort)) return true;
        if (isIrregularTable(left) || isIrregularTable(right)) return false;
        if (isLeftTable || isRightTable || isLeftShort || isRightShort) return true;
        // What is left is plain lines on both sides. Two ragged zones, or two single lines, give
        // too little sign of a shared table.
        return !(isRagged(left) && isRagged(right)) && (left.lines.size() != 1 || right.lines.size() != 1);
    }

    // The first enabled node from the one below on
    ZoneNode* textBelow(ZoneNode& node) const {
        // Goes on in list order, not by position on the page. With nothing below, the search finds
        // no node and the result is null.
        auto below = std::ranges::find(nodes_, node.nearest(Side::Below), &std::unique_ptr<ZoneNode>::get);
        while (below != nodes_.end() && !(*below)->isEnabled) ++below;
        return below == nodes_.end() ? nullptr : below->get();
    }

    bool areCompatible(ZoneNode& left, ZoneNode& right) const {
        constexpr int mostHeightStep = 20;
        if (!left.hasOneColumn() || !right.hasOneColumn()) return true;
        if (left.nearest(Side::Below) && right.nearest(Side::Below)) {
            ZoneNode *first = textBelow(left), *second = textBelow(right);
            // Different texts below the two, at least one of them plain, suggest separate text
            // columns rather than one table.
            if (first && second && first != second && (isPlainText(*first) || isPlainText(*second))) return false;
        }
        // The half is rounded down: two lines are fewer than half of six, but not of five. When
        // this holds, the right zone has at least two lines, so front() below finds one.
        const bool isLeftShorter = left.lines.size() < right.lines.size() / 2;
        if (isLeftShorter && left.box.top > right.lines.front().row) return false;
        return std::abs(left.stats().meanHeight - right.stats().meanHeight) <= mostHeightStep;
    }

    // Running text in one column is never stacked. Two single columns are compared by their sides,
    // two divided zones by their columns, and a mixed pair by what stands beside it.
    static bool doColumnsAgree(ZoneNode& upper, ZoneNode& lower) {
        for (ZoneNode* node : {&upper, &lower})
            if (node->hasOneColumn() && isRunningText(*node)) return false;
        if (upper.hasOneColumn() && lower.hasOneColumn()) return haveSameSides(upper, lower);
        if (!upper.hasOneColumn() && !lower.hasOneColumn()) return isSameDivision(upper.columns, lower.columns);
        ZoneNode &single = upper.hasOneColumn() ? upper : lower, &divided = upper.hasOneColumn() ? lower : upper;
        const bool standAlone = !hasSideNeighbour(single) && !hasSideNeighbour(divided);
        // A single line over or under a divided zone may be a title, so it joins only when both
        // have something at their side.
        if (single.lines.size() == 1 && (!hasSideNeighbour(single) || !hasSideNeighbour(divided))) return false;
        // If neither has a side neighbour, the single column must look tabular itself.
        return !standAlone || looksTabular(single);
    }

    static bool haveSameSides(ZoneNode& upper, ZoneNode& lower) {
        constexpr int mostGap = 200, mostShift = 40;
        // With nothing beside them, only their own boxes can tell: a gap of at most 200, and both
        // edges within 40 of each other.
        if (!hasSideNeighbour(upper) && !hasSideNeighbour(lower))
            return lower.box.top - upper.box.bottom <= mostGap &&
                   std::abs(upper.box.left - lower.box.left) <= mostShift &&
                   std::abs(upper.box.right - lower.box.right) <= mostShift;
        // One common neighbour on either side is enough; otherwise both sides have to pass the
        // weaker test below.
        for (const Side side : {Side::Left, Side::Right})
            if (upper.nearest(side) && upper.nearest(side) == lower.nearest(side)) return true;
        return isSideShared(upper, lower, Side::Left) && isSideShared(upper, lower, Side::Right);
    }

    static bool isSideShared(ZoneNode& upper, ZoneNode& lower, Side side) {
        const ZoneNode *ofUpper = upper.nearest(side), *ofLower = lower.nearest(side);
        // A side is shared if it is empty for both, or if the nearest zone of one is a neighbour
        // of the other as well.
        return (!ofUpper && !ofLower) || (ofUpper && isNeighbour(side, lower.box, ofUpper->box)) ||
               (ofLower && isNeighbour(side, upper.box, ofLower->box));
    }

    // Columns that meet none above or below contradict nothing.
    static bool isSameDivision(const std::vector<Stretch>& a, const std::vector<Stretch>& b) {
        size_t i = 0, j = 0, agreeing = 0;
        while (i < a.size() && j < b.size()) {
            // Both lists must run from left to right. With 0-100 and 200-300 against 0-90 and
            // 210-290, each overlap counts once, which gives two where one is enough. A column
            // that spans several of the other list moves past them and counts only at the last.
            if (!overlap(a[i], b[j])) {
                a[i].start < b[j].start ? ++i : ++j;
                ++agreeing;
            } else if (j + 1 < b.size() && overlap(a[i], b[j + 1])) {
                ++j;
            } else if (++i == a.size() || !overlap(a[i], b[j])) {
                ++j;
                ++agreeing;
            }
        }
        return agreeing >= std::min(a.size(), b.size()) / 2;
    }

    ZoneNodes nodes_;
};

} // namespace

void Zone_BuildJoinTable(PageAccessTable& access, const PageContext& page) {
    // Taken once before any join, because the indexes in the pairs refer to the blocks as they
    // stood when the nodes were built.
    const std::vector<PageBlock> blocks = access.Blocks();
    for (const auto& [first, second] : ZoneJoining(page).run()) access.JoinBlocks(blocks[first].id, blocks[second].id);
}
