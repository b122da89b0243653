/*
 * Decides which text goes on below which. Two boxes must share enough width, and after the columns
 * blocked by what stands between them are taken off, a wide enough path must remain.
 * isBelowNeighbour tests one pair against obstacles that the caller picks, while
 * findNeighbourPairs goes through the body texts from the top. buildNeighbourLists turns its pairs
 * into links, but only within a band.
 */
#include "layout/order/VerticalNeighbours.h"

#include "layout/order/BlockedColumns.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>

namespace {

int percentOfNarrower(const Box& a, const Box& b, int percent) {
    // Both edges belong to a box, hence the 1. For boxes from 0 to 199 and from 50 to 349 the
    // narrower is 200 wide, and 28 percent of it are 56. The result is at least 1, so a tiny box
    // cannot pass without sharing anything.
    const int narrower = std::min(a.right - a.left, b.right - b.left) + 1;
    return std::max((narrower * percent + 50) / 100, 1);
}

bool sharesEnough(const Box& a, const Box& b, int percent) {
    return sharedWidth(a, b) >= percentOfNarrower(a, b, percent);
}

// Between the two boxes runs a white path that is wide enough for text to go on.
bool leavesPath(const BlockedColumns& blocked, const Box& a, const Box& b) {
    constexpr int leastFree = 14; // percent of the narrower
    const int first = std::max(a.left, b.left), last = std::min(a.right, b.right);
    // Of 200 shared columns with 150 blocked, 50 are left; a narrower box 200 wide needs 28.
    return last - first + 1 - blocked.count(first, last) >= percentOfNarrower(a, b, leastFree);
}

// The text stands between a and b: it reaches below a and starts above b, or ends right above b beside a. What runs
// along both of them does not, nor what stands beside b on a page that is a little tilted.
bool isInTheWay(const LARgn& text, const LARgn& a, const LARgn& b) {
    constexpr int close = 60, tilt = 15;
    if (&text == &a || &text == &b || (text.top < a.top && text.bottom > b.bottom)) return false;
    // A text that shares no width with b must start more than 15 above it to count.
    if (text.bottom > a.bottom) return text.top < b.top - (sharedWidth(text, b) < 1 ? tilt : 0);
    return text.top > a.top && text.bottom < a.bottom && text.bottom < b.top && b.top - text.bottom <= close;
}

bool blocksText(const LATextRgn& text) {
    return text.isBodyText() || (text.type == TextType::Inset && text.inset.isStrong);
}

BlockedColumns columnsBetween(LA& la, const LARgn& a, const LARgn& b, bool withSpace, Obstacles obstacles) {
    constexpr int rulingSlack = 35;
    BlockedColumns blocked;
    const auto block = [&](const Box& box) { blocked.add(box.left, box.right); };
    if (obstacles.text)
        for (const LATextRgn* text : la.regions.text)
            if (blocksText(*text) && isInTheWay(*text, a, b)) block(withSpace ? text->space : *text);
    if (obstacles.pictures)
        for (const LAPicRgn& picture : la.regions.pictures())
            if (&picture != &a && &picture != &b && picture.bottom > a.bottom && picture.top < b.top) block(picture);
    for (const LARulingRgn& ruling : la.regions.horizontalRulings) {
        // Sides of boxes follow their own switch, whether free or not. The slack lets rulings up
        // to 35 inside either box count as well.
        const bool isObstacle = ruling.isBoxSide ? obstacles.boxRulings : obstacles.rulings && ruling.isFree();
        if (isObstacle && ruling.bottom + rulingSlack > a.bottom && ruling.top < b.top + rulingSlack) block(ruling);
    }
    return blocked;
}

// Goes down the columns of a, until nothing can be seen of it.
void findTextsBelow(const TextList& byTop, LATextRgn& a, std::vector<NeighbourPair>& pairs) {
    // The order from the top must be kept, as the inner loop stops at the first text that starts
    // no higher than b.
    const TextList near =
        textsThat(byTop, [&](const LATextRgn* text) { return sharedWidth(*text, a) > 0 && text->bottom > a.top; });
    for (LATextRgn* b : near) {
        if (!b->isBodyText() || !isBelowNeighbour(a, *b)) continue;
        BlockedColumns blocked, hidden;
        for (const LATextRgn* text : near) {
            if (text->top >= b->top) break;
            if (isInTheWay(*text, a, *b)) blocked.add(text->left, text->right);
            if (text->top >= a.top && text->bottom > a.bottom) hidden.add(text->left, text->right);
        }
        // Each later b starts no higher, so the same texts would hide a from it too.
        if (hidden.count(a.left, a.right) == a.width()) return;
        if (leavesPath(blocked, a, *b)) pairs.push_back({&a, b});
    }
}

} // namespace

bool isBelowNeighbour(const LARgn& a, const LARgn& b, bool withSpace) {
    constexpr int leastShared = 28, leastSharedSpace = 52; // percent of the narrower
    return isBelow(a, b) &&
           (sharesEnough(a, b, leastShared) || (withSpace && sharesEnough(a.space, b.space, leastSharedSpace)));
}

bool isBelowNeighbour(LA& la, const LARgn& a, const LARgn& b, bool withSpace, Obstacles obstacles) {
    if (!isBelowNeighbour(a, b, withSpace)) return false;
    const BlockedColumns blocked = columnsBetween(la, a, b, withSpace, obstacles);
    // With space, the blocked columns come from the room that texts may grow into, and a path
    // through either the boxes or their spaces is enough.
    return leavesPath(blocked, a, b) || (withSpace && leavesPath(blocked, a.space, b.space));
}

std::vector<NeighbourPair> findNeighbourPairs(LA& la) {
    // Strong insets are here only as obstacles; both texts of a pair are body text.
    const TextList byTop = fromTop(textsThat(la.regions.text, [](const LATextRgn* text) { return blocksText(*text); }));
    std::vector<NeighbourPair> pairs;
    for (LATextRgn* text : byTop)
        if (text->isBodyText()) findTextsBelow(byTop, *text, pairs);
    return pairs;
}

void buildNeighbourLists(LA& la) {
    // Cleared for all texts first, since each pair adds to the lists of two of them.
    for (LATextRgn* text : la.regions.text) {
        text->links.above.clear();
        text->links.below.clear();
        text->links.visited.clear();
    }
    for (const auto& [above, below] : findNeighbourPairs(la))
        if (above->band == below->band) {
            above->links.below.push_back(below);
            below->links.above.push_back(above);
        }
}
