#include "lines/cutting/SizeChanges.h"

#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <climits>
#include <functional>

namespace {

// What stands between two white gaps, roughly.
struct Group {
    size_t first;
    int left, right, tallest, bottom;
    std::vector<int> heights;

    // Dots and commas of large print are as tall as small letters. So are the letters that a long stroke crosses.
    bool isLetter(int height) const { return 2 * height >= tallest; }
    int lowestLetter() const {
        int lowest = tallest;
        for (const int height : heights)
            if (isLetter(height)) lowest = std::min(lowest, height);
        return lowest;
    }
    int letters() const {
        return int(std::ranges::count_if(heights, [this](int height) { return isLetter(height); }));
    }
};

// Between two speakers there are four in a row, as many as a word has letters.
bool isHighStroke(const Box& piece, const Group& before) {
    return 2 * (before.bottom - piece.bottom) > before.tallest && 3 * Box_Width(piece) <= 2 * Box_Height(piece);
}

// A stop or comma of large print, which stands close behind its letter, is as tall as small letters. Behind it comes
// white or, in a number, another figure. Behind a thin 1 there is more white.
bool isMark(std::vector<Box>::const_iterator piece, std::vector<Box>::const_iterator end, const Group& before) {
    const auto isSmall = [&](const Box& box) { return 5 * Box_Height(box) <= 2 * before.tallest; };
    const auto next = piece + 1;
    const int height = Box_Height(*piece), gap = piece->left - before.right;
    if (next != end && 4 * Box_Height(*next) > 3 * before.tallest)
        return 2 * height <= before.tallest && 2 * gap <= before.tallest;
    return isSmall(*piece) && 3 * gap <= before.tallest &&
           (next == end || !isSmall(*next) || next->left - piece->right > height);
}

// Letters that follow large ones at once, as in "$25/month". In one size they would be taller.
bool isSmallRest(std::vector<Box>::const_iterator piece, std::vector<Box>::const_iterator end, const Group& before) {
    constexpr int fewestLetters = 4;
    if (before.heights.size() < 2 || 4 * std::ranges::min(before.heights) < 3 * before.tallest) return false;
    int letters = 0;
    for (int right = piece->left; piece != end && 4 * (piece->left - right) <= before.tallest; ++piece, ++letters) {
        if (5 * Box_Height(*piece) > 3 * before.tallest) return false;
        right = std::max(right, piece->right);
    }
    return letters >= fewestLetters;
}

std::vector<Group> groupsOf(const std::vector<Box>& pieces) {
    std::vector<Group> groups;
    for (size_t i = 0; i < pieces.size(); ++i) {
        const Box& box = pieces[i];
        const int height = Box_Height(box);
        if (height <= pageLimits().smallestTextHeight) continue; // a mark goes with what stands before it
        if (!groups.empty() && isHighStroke(box, groups.back())) continue;
        if (!groups.empty() && isMark(pieces.begin() + ptrdiff_t(i), pieces.end(), groups.back())) continue;
        if (groups.empty() || 4 * (box.left - groups.back().right) > std::min(height, groups.back().tallest) ||
            isSmallRest(pieces.begin() + ptrdiff_t(i), pieces.end(), groups.back()))
            groups.push_back({i, box.left, box.right, 0, box.bottom, {}});
        Group& group = groups.back();
        group.right = std::max(group.right, box.right);
        group.tallest = std::max(group.tallest, height);
        group.bottom = std::max(group.bottom, box.bottom);
        group.heights.push_back(height);
    }
    return groups;
}

// The height from which on groups are large; 0: all are about alike.
int largeSize(const std::vector<Group>& groups) {
    std::vector<int> heights;
    for (const Group& group : groups) heights.push_back(group.tallest);
    std::ranges::sort(heights, std::greater());
    const auto step = std::ranges::adjacent_find(heights, [](int large, int small) { return 2 * large >= 3 * small; });
    if (step == heights.end()) return 0;

    const int large = step[0], small = step[1];
    int lowestLarge = INT_MAX, lowestSmall = INT_MAX;
    for (const Group& group : groups) {
        if (2 * group.tallest < small) continue;
        int& lowest = group.tallest >= large ? lowestLarge : lowestSmall;
        lowest = std::min(lowest, group.lowestLetter());
    }
    // Capitals beside small letters are no larger print. Only where those have tall letters too, the sizes compare.
    const bool areComparable = large >= 2 * small || 6 * lowestSmall <= 5 * small;
    return areComparable && lowestLarge >= small ? large : 0;
}

// A single tall letter begins a word, or is a bracket, unless more white than it is high parts it from what follows:
// then it numbers a row. Two or three small pieces may be quotation marks.
bool isPrint(std::vector<Group>::const_iterator group, std::vector<Group>::const_iterator end,
             std::vector<Group>::const_iterator lineEnd, bool isLarge) {
    if (isLarge && end != lineEnd && end->left - end[-1].right > end[-1].tallest) return true;
    int letters = 0, pieces = 0;
    for (; group != end; ++group) {
        letters += group->letters();
        pieces += int(group->heights.size());
    }
    return isLarge ? letters >= 2 && 2 * letters > pieces : letters >= 4;
}

}

std::vector<size_t> Ln_FindSizeChanges(const std::vector<Box>& pieces) {
    constexpr size_t mostChanges = 5;
    const std::vector<Group> groups = groupsOf(pieces);
    const int large = largeSize(groups);
    if (!large) return {};
    const auto isLarge = [large](const Group& group) { return group.tallest >= large; };
    std::vector<size_t> changes;
    for (auto group = groups.begin(); group != groups.end();) {
        const auto end =
            std::find_if(group, groups.end(), [&](const Group& other) { return isLarge(other) != isLarge(*group); });
        if (!isPrint(group, end, groups.end(), isLarge(*group))) return {};
        if (end != groups.end()) changes.push_back(end->first);
        group = end;
    }
    return changes.size() > mostChanges ? std::vector<size_t>{} : changes;
}
