#include "pipeline/tables/Lists.h"

#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <cstdlib>

namespace {

using Stacks = std::vector<Stack>;

// From the left, as white parts them that runs down through all
Stacks stacked(Stacks zones) {
    std::ranges::stable_sort(zones, {}, [](const Stack& zone) { return zone.box.left; });
    Stacks stacks;
    for (const Stack& zone : zones) {
        if (stacks.empty() || zone.box.left > stacks.back().box.right) stacks.push_back({{}, {}, {}, false});
        Stack& stack = stacks.back();
        stack.isDivided |= zone.isDivided;
        stack.zones.push_back(zone.zones[0]);
        stack.lines.insert(stack.lines.end(), zone.lines.begin(), zone.lines.end());
        Box_Union(stack.box, zone.box);
    }
    for (Stack& stack : stacks) {
        std::ranges::stable_sort(stack.lines, {}, &Box::top);
        const auto areBeside = [](const Box& a, const Box& b) { return 2 * sharedRows(a, b) > heightOf(a); };
        stack.isDivided |= std::ranges::adjacent_find(stack.lines, areBeside) != stack.lines.end();
    }
    return stacks;
}

int roomOf(const Stack& stack) { return widthOf(stack.box); }
int lengthOfLines(const Stack& stack) { return usualWidth(stack.lines); }
int countLines(const Stack& stack) { return int(stack.lines.size()); }

int least(const Stacks& stacks, int (*measure)(const Stack&)) {
    return measure(*std::ranges::min_element(stacks, {}, measure));
}

// The largest is less than so many percent of the smallest.
bool areAlike(const Stacks& stacks, int (*measure)(const Stack&), int percent) {
    return 100 * measure(*std::ranges::max_element(stacks, {}, measure)) < percent * least(stacks, measure);
}

// No single line sticks out on the left.
bool hasEdge(const Stack& stack) {
    const int height = usualHeight(stack.lines);
    const auto isAtEdge = [&](const PrintLine& line) { return line.left - stack.box.left <= height; };
    return std::ranges::count_if(stack.lines, isAtEdge) > 1;
}

bool standEvenly(const Stacks& stacks) {
    const auto distanceAt = [&](size_t i) { return stacks[i].box.left - stacks[i - 1].box.left; };
    for (size_t i = 2; i < stacks.size(); i++)
        if (std::abs(distanceAt(i) - distanceAt(1)) > usualHeight(stacks[0].lines)) return false;
    return stacks.size() > 1 && std::ranges::all_of(stacks, hasEdge);
}

// Some entries hang below others, and end anywhere: they are neither centred nor flush right.
bool hasIndents(const Stack& stack) {
    constexpr int oneIn = 8;
    const int height = usualHeight(stack.lines);
    const auto isIndented = [&](const PrintLine& line) {
        const int indent = line.left - stack.box.left;
        return 2 * indent > height && indent <= 4 * height && stack.box.right - line.right > indent + height;
    };
    return oneIn * std::ranges::count_if(stack.lines, isIndented) >= countLines(stack);
}

// Its head and its groups of rows are set off in all columns of a table, and no line stands beside that white.
bool haveGroupsOfRows(const Stacks& stacks) {
    bool hasGroups = false;
    for (const Stack& stack : stacks) {
        const std::vector<PrintLine>& lines = stack.lines;
        const int step = usualStep(lines);
        for (size_t i = 1; i < lines.size(); i++) {
            if (3 * (centreRow(lines[i]) - centreRow(lines[i - 1])) < 4 * step) continue;
            const auto isBeside = [&](const PrintLine& other) {
                return lines[i - 1].bottom < centreRow(other) && centreRow(other) < lines[i].top;
            };
            for (const Stack& other : stacks)
                if (std::ranges::any_of(other.lines, isBeside)) return false;
            hasGroups = true;
        }
    }
    return hasGroups;
}

// Words or names that are all alike: many of them, or two columns that stand far apart, as addresses.
bool areLists(const Stacks& stacks) {
    constexpr int manyLines = 12, fewestLines = 3;
    const int height = usualHeight(stacks[0].lines), lines = least(stacks, countLines);
    if (2 * least(stacks, lengthOfLines) <= 7 * height || !areAlike(stacks, lengthOfLines, 200)) return false;
    if (std::ranges::count_if(stacks, &Stack::isDivided) % std::ssize(stacks)) return false;
    if (lines >= manyLines && std::ranges::all_of(stacks, hasIndents)) return true;
    if (!areAlike(stacks, lengthOfLines, 140) || !areAlike(stacks, roomOf, 200)) return false;
    const bool areApart = stacks.size() == 2 && stacks[1].box.left - stacks[0].box.right > widthOfEntry(height);
    return lines >= manyLines ? !haveGroupsOfRows(stacks) : areApart && lines >= fewestLines;
}

// As wide as those of running text, and as each other
bool areColumnsOfPage(const Stacks& stacks) {
    constexpr int fewestLines = 8, oneIn = 5;
    const auto isFilled = [](const Stack& stack) {
        const auto isLong = [&](const PrintLine& line) { return 5 * widthOf(line) >= 3 * roomOf(stack); };
        return oneIn * std::ranges::count_if(stack.lines, isLong) >= countLines(stack);
    };
    return least(stacks, countLines) >= fewestLines &&
           least(stacks, roomOf) >= widthOfColumn(usualHeight(stacks[0].lines)) && areAlike(stacks, roomOf, 125) &&
           std::ranges::all_of(stacks, isFilled);
}

// Without the single lines in the rows of that zone, or without it where nothing stands beside it
Stacks withoutRowOf(const Stack& end, Stacks zones) {
    const auto isInRow = [&](const Stack& zone) { return sharedRows(zone.box, end.box) > 0; };
    const bool isAlone = std::ranges::count_if(zones, isInRow) == 1;
    std::erase_if(zones, [&](const Stack& zone) { return isInRow(zone) && (isAlone || countLines(zone) == 1); });
    return zones;
}

// Titles, a first paragraph and the foot of the page keep to no columns.
Stacks evenStacks(Stacks zones) {
    constexpr int mostHeads = 3;
    for (int heads = 0; heads <= mostHeads && !zones.empty(); heads++, zones = withoutRowOf(zones.front(), zones)) {
        if (Stacks stacks = stacked(zones); standEvenly(stacks)) return stacks;
        if (Stacks stacks = stacked(withoutRowOf(zones.back(), zones)); standEvenly(stacks)) return stacks;
    }
    return {};
}

} // namespace

std::vector<Stack> listsAmong(std::vector<Stack> zones) {
    const Stacks stacks = evenStacks(std::move(zones));
    return !stacks.empty() && (areColumnsOfPage(stacks) || areLists(stacks)) ? stacks : Stacks();
}
