#include "lines/flow/LineLook.h"

#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

namespace {

// How many in 100 lie where the one before lies, up to a distance.
int shareOfLevel(const std::vector<int>& edges, int tolerance) {
    int level = 0;
    for (size_t i = 1; i < edges.size(); ++i) level += std::abs(edges[i] - edges[i - 1]) <= tolerance;
    return 100 * level / int(edges.size() - 1);
}

// Of neighbouring letters, 40 in 100 and more end in the same row. Of blots, at most 20 in 100 do. The letters of worn
// typewriters jump, but 60 in 100 end near each other; of blots, 50 do at most.
bool isUneven(const std::vector<int>& edges, int letter) {
    constexpr int leastInRow = 25, leastNear = 50;
    return shareOfLevel(edges, std::max(letter / 12, 1)) < leastInRow &&
           shareOfLevel(edges, std::max(letter / 5, 1)) < leastNear;
}

// In formulas each letter has neighbours of other heights, but many end in the same row. Of blots, only a few do.
bool shareRow(const std::vector<int>& edges, int letter) {
    constexpr ptrdiff_t fewest = 12;
    const auto countAt = [&](int row) {
        return std::ranges::count_if(edges, [=](int edge) { return std::abs(edge - row) <= std::max(letter / 12, 1); });
    };
    const auto most = countAt(*std::ranges::max_element(edges, {}, countAt));
    return most >= fewest && 3 * most >= std::ssize(edges);
}

}

int usualLetterHeight(const std::vector<Box>& pieces) {
    std::vector<int> heights;
    for (const Box& box : pieces) heights.push_back(Box_Height(box));
    std::ranges::sort(heights);
    int rest = std::accumulate(heights.begin(), heights.end(), 0) / 2;
    return *std::ranges::find_if(heights, [&](int height) { return (rest -= height) <= 0; });
}

// Where every other letter has a tail, their tops are still even. Parts of letters that are made of dots end anywhere.
bool looksLikeNoise(const std::vector<Box>& pieces) {
    constexpr size_t fewest = 12;
    if (pieces.size() < fewest || Eng_Page().isDottedPrint) return false;
    const int letter = usualLetterHeight(pieces);

    std::vector<int> tops, bottoms;
    for (const Box& box : pieces) {
        if (2 * Box_Height(box) < letter) continue;
        tops.push_back(box.top);
        bottoms.push_back(box.bottom);
    }
    return bottoms.size() >= fewest && isUneven(bottoms, letter) && isUneven(tops, letter) &&
           !(shareRow(bottoms, letter) && shareRow(tops, letter));
}
