#include "classify/templates/PatternGroups.h"
#include "classify/templates/EightWords.h"
#include "classify/templates/WidePatterns.h"
#include "imaging/BitPlaces.h"

#include <algorithm>
#include <cstring>

namespace {

using Groups = PatternGroups::Groups;

// Changes tiles from rows to squares, and back.
template<class Tiles> Tiles inSquares(Tiles tiles) {
    const Tiles moved = (tiles ^ tiles >> 2) & 0x0C0C;
    return tiles ^ moved ^ moved << 2;
}

// A bit for each group that may be near.
uint16_t plainNear(const Groups& groups, const ShapePattern& pattern, int slack) {
    unsigned near = 0;
    for (int group = 0; group < PatternGroups::groupsAtOnce; ++group) {
        int sum = 0;
        for (int tile = 0; tile < patternTiles; ++tile)
            sum += differenceWeights[inSquares<uint16_t>((groups.ink[tile][group] ^ pattern.tiles[tile]) &
                                                         groups.alike[tile][group])];
        near |= unsigned(sum < groups.allowances[group] + slack) << group;
    }
    return uint16_t(near);
}

void plainNearOfAll(const std::vector<Groups>& all, const ShapePattern& pattern, int slack, uint16_t* near) {
    for (const Groups& groups : all) *near++ = plainNear(groups, pattern, slack);
}

#if defined(__x86_64__)
#pragma GCC push_options
#pragma GCC target("avx2")

// Looks at each square by itself, which is nearly as good.
void wideNearOfAll(const std::vector<Groups>& all, const ShapePattern& pattern, int slack, uint16_t* near) {
    for (const Groups& groups : all) {
        __m256i sum = _mm256_setzero_si256();
        for (int tile = 0; tile < patternTiles; ++tile) {
            const __m256i differing = differingPixels(sixteenAt(groups.ink[tile]), pattern.tiles[tile]);
            const __m256i squares = _mm256_and_si256(differing, sixteenAt(groups.alike[tile]));
            sum = _mm256_add_epi8(sum, weighFours(weightsOfSquares(), squares));
        }
        *near++ = lowerOnes(sum, sixteenAt(groups.allowances), slack);
    }
}
#pragma GCC pop_options
#endif

constexpr int groupsInBlock = PatternStore::blockSize / PatternGroups::groupSize;

// The words of one place of all groups in two blocks, then those of the next place.
std::array<EightWords, PatternGroups::groupSize> byPlace(const uint16_t* first, const uint16_t* second) {
    constexpr size_t half = PatternStore::blockSize * sizeof(uint16_t);
    std::array<EightWords, PatternGroups::groupSize> words;
    std::memcpy(&words[0], first, half);
    std::memcpy(&words[2], second, half);
    dealOut(words);
    return words;
}

// Two blocks, whose groups come to stand from `place` on.
void describe(const PatternStore::Block& first, const PatternStore::Block& second, Groups& groups, int place) {
    for (int tile = 0; tile < patternTiles; ++tile) {
        const auto [a, b, c, d] = byPlace(first.tiles[tile], second.tiles[tile]);
        const EightWords inAll = inSquares(a & b & c & d), inAny = inSquares(a | b | c | d), alike = ~(inAll ^ inAny);
        std::memcpy(groups.ink[tile] + place, &inAll, sizeof inAll);
        std::memcpy(groups.alike[tile] + place, &alike, sizeof alike);
    }
}

}

PatternGroups::PatternGroups(const PatternStore& patterns, const PatternStore::AllAllowances& allowances,
                             std::vector<int> someStretches)
    : groupsInStore(int(allowances.size()) * groupsInBlock), stretches(std::move(someStretches)),
      groups(stretches.size()) {
    static constexpr PatternStore::Block noBlock{};
    const int blocks = int(allowances.size());
    const auto blockAt = [&](int block) -> const PatternStore::Block& {
        return block < blocks ? patterns.block(size_t(block)) : noBlock;
    };
    for (size_t i = 0; i < stretches.size(); ++i) {
        const int start = stretches[i] * groupsAtOnce / groupsInBlock;
        describe(blockAt(start), blockAt(start + 1), groups[i], 0);
        describe(blockAt(start + 2), blockAt(start + 3), groups[i], groupsAtOnce / 2);
        for (int group = 0; group < groupsAtOnce && start + group / groupsInBlock < blocks; ++group) {
            const uint16_t* reach =
                allowances[size_t(start + group / groupsInBlock)].values + group % groupsInBlock * groupSize;
            groups[i].allowances[group] = *std::max_element(reach, reach + groupSize);
        }
    }
}

std::vector<uint16_t> PatternGroups::near(const ShapePattern& pattern, int slack) const {
    auto nearOfAll = plainNearOfAll;
#if defined(__x86_64__)
    if (hasWideOperations) nearOfAll = wideNearOfAll;
#endif
    constexpr size_t mostGroups = (UINT16_MAX + 1) / groupSize; // of the patterns that a NearPattern can name
    std::array<uint16_t, mostGroups> found;
    std::vector<uint16_t> areNear(groups.size());
    ShapePattern squares;
    std::ranges::transform(pattern.tiles, squares.tiles.begin(), inSquares<uint16_t>);
    nearOfAll(groups, squares, slack, areNear.data());
    uint16_t* end = found.data();
    for (size_t i = 0; i < groups.size(); ++i)
        for (const int half : {0, groupsAtOnce / 2})
            end = BitPlaces<uint16_t, BitOrder::FromBottom>::append(uint8_t(areNear[i] >> half),
                                                                    uint16_t(stretches[i] * groupsAtOnce + half), end);
    while (end > found.data() && end[-1] >= groupsInStore) --end;
    return {found.data(), end};
}
