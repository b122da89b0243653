/*
 * Joins texts in two ways: the page makes one block of them and absorb removes the second region,
 * or the second region stays and is linked into the chain of the first. Chains run through
 * links.next, with isContinuation set on a region that follows another. Joining takes regions off
 * la.regions.text, so the callers here work on lists of their own. joinTextBlocks builds on this
 * by gathering texts from the top down into groups with nothing in between, and hands each group
 * to the page in one call.
 */
#include "layout/regions/RegionJoining.h"

#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "layout/order/TextRows.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <utility>

namespace {

// b's chain goes on where a's ends.
void link(LaRegionLists& regions, LATextRgn& a, LATextRgn& b) {
    // b may stand in the middle of a chain, so the whole chain is hung on from its head.
    LATextRgn& follower = chainHead(regions, b);
    // Linking a chain to its own tail would close it into a ring.
    if (&follower == &chainHead(regions, a)) return;
    chainTail(a).links.next = &follower;
    follower.links.isContinuation = true;
    regions.removeFromOrder(follower);
}

// Returns the head of the chain that stays, or null for a region that hung on no other.
LATextRgn* takeOutOfChain(LaRegionLists& regions, LATextRgn& region) {
    LATextRgn& head = chainHead(regions, region);
    LATextRgn* next = std::exchange(region.links.next, nullptr);
    if (&head == &region) {
        if (next) next->links.isContinuation = false;
        return next;
    }
    // The head was found by walking back from the region, so following next from it leads to the
    // region again.
    LATextRgn* before = &head;
    while (before->links.next != &region) before = before->links.next;
    before->links.next = next;
    return &head;
}

// What b was is now in a.
void absorb(LaRegionLists& regions, LATextRgn& a, LATextRgn& b) {
    // This comes before removeText, which clears any next that points to b and would cut off the
    // regions behind it. It also keeps chainHead from returning b when both were in one chain.
    LATextRgn* rest = takeOutOfChain(regions, b);
    chainHead(regions, a).merge(b);
    regions.removeText(b);
    // When a is already in the chain that stayed, link finds the same head and does nothing.
    if (rest) link(regions, a, *rest);
}

bool isSplitByPicture(LA& la, const LARgn& a, const LARgn& b) {
    const LARgn &upper = a.bottom < b.top ? a : b, &lower = a.bottom < b.top ? b : a;
    if (upper.bottom >= lower.top) return false;
    return std::ranges::any_of(la.regions.pictures(), [&](const LAPicRgn& picture) {
        // The picture only has to touch the rows between the texts: with the upper ending at 200
        // and the lower starting at 300, one from 250 to 280 counts. Its space from the last
        // snapshot must span the columns that both texts have.
        return picture.top <= lower.top && picture.bottom >= upper.bottom &&
               picture.foundSpace.left <= std::max(a.left, b.left) &&
               picture.foundSpace.right >= std::min(a.right, b.right);
    });
}

bool isTable(const LATextRgn& region) { return region.type == TextType::CellTable; }

// Texts of some lines beside each other are read one after the other, and not line by line.
bool hasTextBeside(const LA& la, const LATextRgn& text) {
    // The text cannot count as its own neighbour, because it shares its full width with itself.
    return text.lineCount > 1 && std::ranges::any_of(la.regions.text, [&](const LATextRgn* other) {
               return sharedHeight(text, *other) > 0 && sharedWidth(text, *other) <= 0;
           });
}

struct RulingSides {
    TextList left, right;
    bool arePart() const { return !left.empty() && !right.empty(); }
};

// The texts beside an upright ruling
RulingSides sidesOf(const LA& la, const LARulingRgn& ruling) {
    RulingSides sides;
    for (LATextRgn* text : la.regions.text) {
        const TextSide side = sideOf(ruling, *text);
        if (side == TextSide::Left) sides.left.push_back(text);
        if (side == TextSide::Right) sides.right.push_back(text);
    }
    return sides;
}

bool isRuledOff(const LA& la, const LATextRgn& text) {
    return std::ranges::any_of(la.regions.verticalRulings, [&](const LARulingRgn& ruling) {
        return sideOf(ruling, text) != TextSide::None && sidesOf(la, ruling).arePart();
    });
}

// Light text on dark, tables, headlines and texts beside others keep their blocks. The others join up around them.
struct BlockSorts {
    TextList free, fixed;
};

// Without allTypes, regions that are not text-like go into neither list, so they are not joined
// and takeGroup does not see them as blocks in between.
BlockSorts sortBlocks(const LA& la, bool allTypes) {
    BlockSorts blocks;
    for (LATextRgn* text : la.regions.text) {
        if (!allTypes && !text->isTextLike()) continue;
        const bool isHeadline = text->type == TextType::Headline && la.options.headlinesStay;
        (text->isMarked || isTable(*text) || isHeadline || hasTextBeside(la, *text) || isRuledOff(la, *text)
             ? blocks.fixed
             : blocks.free)
            .push_back(text);
    }
    return blocks;
}

// Blocks may lie over its rim.
bool reachesInto(const Box& region, const Box& group) {
    constexpr int rim = 30;
    return Rect_Intersects(region, grownBy(group, -rim));
}

// Takes the first text off the list, and each later one that joins up with no other block or picture between.
TextList takeGroup(LA& la, TextList& texts, const TextList& fixed) {
    TextList group, others;
    Box extent = *texts.front();
    for (LATextRgn* text : texts) {
        Box wider = extent;
        Box_Union(wider, *text);
        const auto isInTheWay = [&](const LATextRgn* block) {
            // Columns play no part here: with the group ending at 300 and the text at 600, a block
            // starting at 350 is in the way even if it stands far to the side.
            const bool beginsBetween = extent.bottom < block->top && block->top < text->bottom;
            const bool endsBetween = extent.top < block->bottom && block->bottom < text->top;
            return beginsBetween || endsBetween || reachesInto(*block, wider);
        };
        const auto isCovered = [&](const LAPicRgn& picture) { return reachesInto(picture, wider); };
        // The first text is taken without a test, so each call shortens the list and the loop in
        // joinTextBlocks ends. Texts already passed over count as obstacles for later ones.
        if (!group.empty() && (std::ranges::any_of(fixed, isInTheWay) || std::ranges::any_of(others, isInTheWay) ||
                               std::ranges::any_of(la.regions.pictures(), isCovered))) {
            others.push_back(text);
            continue;
        }
        extent = wider;
        group.push_back(text);
    }
    texts = others;
    return group;
}

void joinGroup(LA& la, const TextList& group) {
    if (group.size() > 1) joinBlockList(la, group);
}

// As the parties to a case stand beside its number
void joinBesideRulings(LA& la) {
    for (const LARulingRgn& ruling : la.regions.verticalRulings) {
        // The sides are collected anew for each ruling, since joins at an earlier ruling may have
        // removed texts.
        const RulingSides sides = sidesOf(la, ruling);
        if (!sides.arePart()) continue;
        for (const TextList& texts : {sides.left, sides.right})
            if (isStack(texts)) joinGroup(la, texts);
    }
}

} // namespace

bool joinRegions(LA& la, LATextRgn& a, LATextRgn& b) {
    if (&chainHead(la.regions, a) == &chainHead(la.regions, b)) return false;
    const bool mayBeOne = la.options.joinsAcrossPictures || !isSplitByPicture(la, a, b);
    // The page is asked last, because a successful JoinBlocks must be followed by absorb to keep
    // the regions in step with the blocks.
    if (mayBeOne && !isTable(a) && !isTable(b) && la.page.JoinBlocks(a.id, b.id)) {
        absorb(la.regions, a, b);
        return true;
    }
    // The head takes in b although b stays as a region of its own. This happens before link, while
    // the two chains are still separate.
    chainHead(la.regions, a).merge(b);
    link(la.regions, a, b);
    return false;
}

void joinToFirst(LA& la, const TextList& texts) {
    for (LATextRgn* text : texts)
        if (text != texts.front()) joinRegions(la, *texts.front(), *text);
}

bool joinBlockList(LA& la, const TextList& texts) {
    std::vector<int> ids;
    for (const LATextRgn* text : texts) ids.push_back(text->id);
    // A refusal returns before any region is touched. On success the first text is the one that
    // stays.
    if (!la.page.JoinBlockList(ids)) return false;
    for (LATextRgn* text : texts)
        if (text != texts.front()) absorb(la.regions, *texts.front(), *text);
    return true;
}

void joinCutLines(LA& la) {
    // A left text ending at 500 takes a right one that starts at 501 to 504, but not at 505.
    constexpr int cut = 4; // narrower than any blank
    const auto isCutFrom = [](const LATextRgn& left, const LATextRgn& right) {
        return left.lineCount < 2 && left.top == right.top && left.bottom == right.bottom && right.left > left.right &&
               right.left - left.right <= cut && left.type == right.type && left.isMarked == right.isMarked;
    };
    for (LATextRgn* left : TextList(la.regions.text))
        for (LATextRgn* right : TextList(la.regions.text))
            if (!left->isRemoved && !right->isRemoved && isCutFrom(*left, *right)) joinRegions(la, *left, *right);
}

void joinTextBlocks(LA& la, bool allTypes) {
    // Texts beside rulings are joined first, because sortBlocks then puts them among the fixed
    // blocks, which are not grouped.
    joinBesideRulings(la);
    auto [texts, fixed] = sortBlocks(la, allTypes);
    texts = fromTop(texts);
    while (!texts.empty()) joinGroup(la, takeGroup(la, texts, fixed));
}
