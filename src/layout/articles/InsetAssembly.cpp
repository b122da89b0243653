#include "imaging/rects/BoxUnion.h"
#include "layout/articles/RegionGroup.h"
#include "layout/articles/RegionNeighbours.h"
#include "layout/regions/RegionGeometry.h"
#include "layout/regions/RegionJoining.h"

#include <algorithm>
#include <cmath>

namespace {

enum class Direction { Vertical, Horizontal, Any };

struct Rules {
    Direction direction;
    bool mustAlign = false, mustBeFree = false; // free: no other text in what both cover
};

Box united(const Box& a, const Box& b) {
    Box both = a;
    Box_Union(both, b);
    return both;
}

// Their edges that run side by side lie close together.
bool areAligned(const Axis& along, const Box& a, const Box& b, double bothShare, double oneShare) {
    const double size = std::min(along.length(a), along.length(b));
    const double low = std::abs(a.*along.low - b.*along.low) / size,
                 high = std::abs(a.*along.high - b.*along.high) / size;
    return (low < bothShare && high < bothShare) || low < oneShare || high < oneShare;
}

// Between two texts that are neighbours in that direction
std::optional<int> gapAlong(LA& la, const Axis& along, const Axis& beside, LATextRgn& a, LATextRgn& b, bool align) {
    constexpr double enoughOverlap = 0.8;
    if (align && beside.shared(a, b) <= enoughOverlap * std::max(beside.length(a), beside.length(b))) return {};
    const RegionNeighbours &ofA = neighboursOf(la, a), &ofB = neighboursOf(la, b);
    const auto areNext = [align](bool one, bool other) { return align ? one && other : one || other; };
    if (areNext(ofB.before(along) == &a, ofA.after(along) == &b)) return b.*along.low - a.*along.high;
    if (areNext(ofB.after(along) == &a, ofA.before(along) == &b)) return a.*along.low - b.*along.high;
    return {};
}

std::optional<int> gapBetween(LA& la, LATextRgn& a, LATextRgn& b, const Rules& rules) {
    if (!rules.mustAlign && sharedWidth(a, b) > 1 && sharedHeight(a, b) > 1) return 0;
    std::optional<int> gap;
    if (rules.direction != Direction::Horizontal) gap = gapAlong(la, down, across, a, b, rules.mustAlign);
    if (!gap && rules.direction != Direction::Vertical) gap = gapAlong(la, across, down, a, b, rules.mustAlign);
    return gap;
}

// From the nearest member. What aligns with a text is its neighbour too.
std::optional<int> gapToGroup(LA& la, const TextList& group, LATextRgn& text, const Rules& rules) {
    const RegionNeighbours& next = neighboursOf(la, text);
    const auto isInGroup = [&](const LARgn* other) { return other && std::ranges::find(group, other) != group.end(); };
    if (rules.mustAlign && std::ranges::none_of(std::array{next.above, next.below, next.left, next.right}, isInGroup))
        return {};
    std::optional<int> nearest;
    for (LATextRgn* member : group) {
        if (member == &text) return 0;
        if (member->isMarked != text.isMarked) return {};
        const std::optional<int> gap = gapBetween(la, *member, text, rules);
        if (gap) nearest = std::min(nearest.value_or(*gap), *gap);
    }
    return nearest;
}

bool attaches(LA& la, const LARegionGroup& group, LATextRgn& text, const Rules& rules) {
    constexpr int near = 100;
    constexpr double aligned = 0.1;
    const std::optional<int> gap = gapToGroup(la, group.members, text, rules);
    if (!gap) return false;
    if (*gap < near) return true;
    const Box box = group.box();
    return std::ranges::any_of(std::array{down, across}, [&](const Axis& axis) {
        const double limit = aligned * axis.length(box);
        return std::abs(text.*axis.low - box.*axis.low) < limit && std::abs(text.*axis.high - box.*axis.high) < limit;
    });
}

bool isFreeWith(const LA& la, const LARegionGroup& group, const Box& other) {
    return isFreeOfText(la, united(group.box(), other), group.members, &other);
}

// Takes a text and all that hangs together with it out of the list.
LARegionGroup extractConnected(LA& la, TextList& texts, const Rules& rules) {
    LARegionGroup group{.members = {texts.front()}};
    texts.erase(texts.begin());
    for (size_t before = 0; before < group.members.size();) {
        before = group.members.size();
        std::erase_if(texts, [&](LATextRgn* text) {
            if (!attaches(la, group, *text, rules) || (rules.mustBeFree && !isFreeWith(la, group, *text))) return false;
            group.add(*text);
            return true;
        });
    }
    return group;
}

bool doBoxesAllow(const Box& a, const Box& b, const Rules& rules) {
    constexpr double bothEdges = 0.1, oneEdge = 0.05;
    const bool isVertical = rules.direction == Direction::Vertical;
    if (rules.direction != Direction::Horizontal && across.shared(a, b) <= 0) return false;
    if (!isVertical && down.shared(a, b) <= 0) return false;
    return !rules.mustAlign || areAligned(isVertical ? across : down, a, b, bothEdges, oneEdge);
}

bool areConnected(LA& la, const LARegionGroup& a, const LARegionGroup& b, const Rules& rules) {
    const auto isNext = [&](LATextRgn* member) {
        return gapToGroup(la, a.members, *member, {.direction = rules.direction}).has_value();
    };
    return std::ranges::any_of(b.members, isNext) && (!rules.mustBeFree || isFreeWith(la, a, b.box()));
}

void take(LARegionGroup& group, const LARegionGroup& gone) {
    group.add(gone.members);
    group.mergeCount += gone.mergeCount + 1;
}

void mergeAll(LA& la, RegionGroups& groups, const Rules& rules) {
    std::vector<Box> boxes;
    for (const LARegionGroup& group : groups) boxes.push_back(group.box());
    for (size_t before = groups.size() + 1; groups.size() < before;) {
        before = groups.size();
        for (size_t i = 0; i < groups.size(); ++i)
            for (size_t j = i + 1; j < groups.size();) {
                if (!doBoxesAllow(boxes[i], boxes[j], rules) || !areConnected(la, groups[i], groups[j], rules)) {
                    ++j;
                    continue;
                }
                take(groups[i], groups[j]);
                boxes[i] = united(boxes[i], boxes[j]);
                groups.erase(groups.begin() + ptrdiff_t(j));
                boxes.erase(boxes.begin() + ptrdiff_t(j));
            }
    }
}

RegionGroups splitConnected(LA& la, TextList texts, const Rules& rules) {
    RegionGroups groups;
    while (!texts.empty()) groups.push_back(extractConnected(la, texts, rules));
    mergeAll(la, groups, rules);
    return groups;
}

// Most of the smaller one lies in the other.
bool isMostlyShared(const Box& a, const Box& b) {
    constexpr double most = 0.6;
    const auto area = [](const Box& box) { return double(across.length(box)) * down.length(box); };
    return across.shared(a, b) > 0 &&
           double(across.shared(a, b)) * down.shared(a, b) > most * std::min(area(a), area(b));
}

// Takes the groups out that stand side by side as one block.
RegionGroups takeStacks(LA& la, RegionGroups& groups) {
    for (LARegionGroup& group : groups) group.mergeCount = 0;
    mergeAll(la, groups, {.direction = Direction::Horizontal, .mustAlign = true});
    const auto others =
        std::ranges::stable_partition(groups, [](const LARegionGroup& group) { return group.mergeCount > 1; });
    RegionGroups stacks(groups.begin(), others.begin());
    groups.erase(groups.begin(), others.begin());
    for (LARegionGroup& stack : stacks)
        std::erase_if(groups, [&](const LARegionGroup& group) {
            if (!isMostlyShared(stack.box(), group.box()) ||
                !areConnected(la, stack, group, {.direction = Direction::Any}))
                return false;
            take(stack, group);
            return true;
        });
    std::erase_if(stacks, [&](const LARegionGroup& stack) {
        if (isFreeOfText(la, stack.box(), stack.members)) return false;
        groups.push_back(stack);
        return true;
    });
    return stacks;
}

// Columns of running text stand side by side as the parts of an inset do.
bool isColumn(const LATextRgn* text) {
    constexpr int mostLinesOfPart = 10;
    return text->lineCount > mostLinesOfPart;
}

LATextRgn& joinInOrder(LA& la, LARegionGroup& group) {
    orderAsChain(la, group);
    joinToFirst(la, group.members);
    return *group.members.front();
}

} // namespace

void assembleInsets(LA& la, const LARegionGroup& leftover) {
    TextList insets = textsThat(
        leftover.members, [](const LATextRgn* text) { return text->type == TextType::Inset && !text->isRemoved; });
    Rules rules{.direction = Direction::Vertical, .mustAlign = true};
    RegionGroups groups = splitConnected(la, insets, rules);
    RegionGroups stacks = takeStacks(la, groups);

    insets.clear();
    for (const LARegionGroup& group : groups) insets.insert(insets.end(), group.members.begin(), group.members.end());
    rules.mustBeFree = true;
    groups = splitConnected(la, insets, rules);
    mergeAll(la, groups, {.direction = Direction::Vertical, .mustBeFree = true});

    for (LARegionGroup& group : groups) joinInOrder(la, group);
    for (LARegionGroup& stack : stacks) {
        if (std::ranges::any_of(stack.members, isColumn)) {
            for (LATextRgn* text : stack.members) text->setTextType(TextType::Text);
            continue;
        }
        LATextRgn& inset = joinInOrder(la, stack);
        inset.setTextType(TextType::CellTable);
        la.page.SetTextBlock(inset.id, true);
        inset.setTextType(TextType::Inset);
        la.page.SetBlockKind(inset.id, LayoutKind::CaptionOrInset);
    }
}
