#include "classify/templates/PatternGroups.h"
#include "classify/templates/WidePatterns.h"

#include <algorithm>

namespace {

using Groups = PatternGroups::Groups;

// Collects them without a branch, as nobody can foresee which blocks are near.
class NearBlocks {
public:
    explicit NearBlocks(const std::vector<int>& blocks) : next(blocks.data()), near(blocks.size()) {}

    // A bit for each of the next blocks.
    void add(unsigned areNear) {
        for (int i = 0; i < PatternGroups::blocksAtOnce; ++i) {
            near[count] = *next++;
            count += areNear >> i & 1;
        }
    }
    std::vector<int> take() {
        near.resize(count);
        while (!near.empty() && near.back() == PatternGroups::noBlock) near.pop_back();
        return std::move(near);
    }

private:
    const int* next;
    std::vector<int> near;
    size_t count = 0;
};

// A bit for each block with a group that may be near.
unsigned plainNear(const Groups& groups, const ShapePattern& pattern, int slack) {
    unsigned near = 0;
    for (int group = 0; group < PatternGroups::groupsAtOnce; ++group) {
        int sum = 0;
        for (int tile = 0; tile < patternTiles; ++tile)
            sum += differenceWeights[(groups.ink[tile][group] ^ pattern.tiles[tile]) & groups.alike[tile][group]];
        if (sum < groups.allowances[group] + slack) near |= 1U << group / PatternGroups::groupsInBlock;
    }
    return near;
}

#if defined(__x86_64__)
#pragma GCC push_options
#pragma GCC target("avx2")

// Looks at the rows of the tiles only, which is nearly as good.
inline unsigned wideNear(const Groups& groups, const ShapePattern& pattern, int slack) {
    __m256i sum = _mm256_setzero_si256();
    for (int tile = 0; tile < patternTiles; ++tile) {
        const __m256i alike = _mm256_load_si256(reinterpret_cast<const __m256i*>(groups.alike[tile]));
        const __m256i differing = differingPixels(groups.ink[tile], pattern.tiles[tile]);
        sum = _mm256_add_epi8(sum, weighRows(setBitsAndPairs(), _mm256_and_si256(differing, alike)));
    }
    const __m256i isNear = _mm256_cmpgt_epi16(limitsOf(groups.allowances, slack), sumOfBytePairs(sum));
    const __m256i isFar = _mm256_cmpeq_epi64(isNear, _mm256_setzero_si256());
    return ~unsigned(_mm256_movemask_pd(_mm256_castsi256_pd(isFar)));
}

void wideNearOfAll(const std::vector<Groups>& all, const ShapePattern& pattern, int slack, NearBlocks& near) {
    for (const Groups& groups : all) near.add(wideNear(groups, pattern, slack));
}
#pragma GCC pop_options
#endif

// The groups of a block stand in a row.
void describe(const PatternStore::Block& block, const PatternStore::Allowances& allowances, Groups& groups,
              size_t first) {
    for (size_t group = first, start = 0; start < PatternStore::blockSize; ++group, start += PatternGroups::groupSize) {
        const uint16_t* reach = allowances.values + start;
        groups.allowances[group] = *std::max_element(reach, reach + PatternGroups::groupSize);
        for (int tile = 0; tile < patternTiles; ++tile) {
            const uint16_t* four = block.tiles[tile] + start;
            const unsigned inAll = four[0] & four[1] & four[2] & four[3], inAny = four[0] | four[1] | four[2] | four[3];
            groups.ink[tile][group] = uint16_t(inAll);
            groups.alike[tile][group] = uint16_t(~(inAll ^ inAny));
        }
    }
}

}

PatternGroups::PatternGroups(const PatternStore& patterns, const std::vector<PatternStore::Allowances>& allowances,
                             std::vector<int> someBlocks)
    : blocks(std::move(someBlocks)), groups((blocks.size() + blocksAtOnce - 1) / blocksAtOnce) {
    for (size_t i = 0; i < blocks.size(); ++i) {
        const size_t block = size_t(blocks[i]);
        describe(patterns.block(block), allowances[block], groups[i / blocksAtOnce], i % blocksAtOnce * groupsInBlock);
    }
    blocks.resize(groups.size() * blocksAtOnce, noBlock);
}

std::vector<int> PatternGroups::blocksNear(const ShapePattern& pattern, int slack) const {
    NearBlocks near(blocks);
#if defined(__x86_64__)
    if (hasWideOperations) {
        wideNearOfAll(groups, pattern, slack, near);
        return near.take();
    }
#endif
    for (const Groups& some : groups) near.add(plainNear(some, pattern, slack));
    return near.take();
}
