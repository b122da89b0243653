#include "classify/templates/PatternStore.h"
#include "classify/templates/WidePatterns.h"

#include <algorithm>

namespace {

using Tiles = uint16_t[patternTiles][PatternStore::blockSize];
using Values = uint16_t[PatternStore::blockSize];

bool plainHasNear(const Tiles& tiles, const ShapePattern& pattern, const Values& allowances, int slack,
                  Values& distances) {
    bool hasNear = false;
    for (int i = 0; i < PatternStore::blockSize; ++i) {
        int sum = 0;
        for (int tile = 0; tile < patternTiles; ++tile) sum += differenceWeights[tiles[tile][i] ^ pattern.tiles[tile]];
        distances[i] = uint16_t(sum);
        hasNear |= sum < allowances[i] + slack;
    }
    return hasNear;
}

void addNear(int block, const Values& distances, const Values& allowances, int slack, std::vector<NearPattern>& found) {
    for (int i = 0; i < PatternStore::blockSize; ++i)
        if (distances[i] < allowances[i] + slack)
            found.push_back({uint16_t(block * PatternStore::blockSize + i), distances[i]});
}

#if defined(__x86_64__)
#pragma GCC push_options
#pragma GCC target("avx2")

// Sixteen patterns at a time.
bool wideHasNear(const Tiles& tiles, const ShapePattern& pattern, const Values& allowances, int slack,
                 Values& distances) {
    __m256i sum = _mm256_setzero_si256(); // of each byte: at most 22 a tile, so nine tiles fit
    for (int tile = 0; tile < patternTiles; ++tile) {
        const __m256i differing = differingPixels(tiles[tile], pattern.tiles[tile]);
        const __m256i belowAnother = _mm256_and_si256(differing, _mm256_slli_epi16(differing, 4));
        sum = _mm256_add_epi8(sum, weighRows(setBitsAndPairs(), differing));
        sum = _mm256_add_epi8(sum, weighRows(setBits(), belowAnother));
    }
    const __m256i whole = sumOfBytePairs(sum);
    if (!_mm256_movemask_epi8(_mm256_cmpgt_epi16(limitsOf(allowances, slack), whole))) return false;
    _mm256_storeu_si256(reinterpret_cast<__m256i*>(distances), whole);
    return true;
}

// Most patterns differ so much that their rows tell it, without a look at what lies below another pixel.
inline bool mayHaveNear(const Tiles& tiles, const ShapePattern& pattern, const Values& allowances, int slack) {
    __m256i sum = _mm256_setzero_si256();
    for (int tile = 0; tile < patternTiles; ++tile)
        sum = _mm256_add_epi8(sum, weighRows(setBitsAndPairs(), differingPixels(tiles[tile], pattern.tiles[tile])));
    return _mm256_movemask_epi8(_mm256_cmpgt_epi16(limitsOf(allowances, slack), sumOfBytePairs(sum)));
}

std::vector<NearPattern> wideFindNear(const std::vector<PatternStore::Block>& all, const ShapePattern& pattern,
                                      const std::vector<PatternStore::Allowances>& allowances, int slack,
                                      std::vector<int>& blocks) {
    size_t kept = 0;
    for (const int block : blocks) { // without a branch, as nobody can foresee which blocks stay
        blocks[kept] = block;
        kept += mayHaveNear(all[size_t(block)].tiles, pattern, allowances[size_t(block)].values, slack);
    }
    blocks.resize(kept);

    std::vector<NearPattern> found;
    for (const int block : blocks) {
        Values distances;
        const Values& limits = allowances[size_t(block)].values;
        if (wideHasNear(all[size_t(block)].tiles, pattern, limits, slack, distances))
            addNear(block, distances, limits, slack, found);
    }
    return found;
}
#pragma GCC pop_options
#endif

}

ShapePattern PatternStore::at(int index) const {
    ShapePattern pattern;
    for (int tile = 0; tile < patternTiles; ++tile)
        pattern.tiles[tile] = blocks[index / blockSize].tiles[tile][index % blockSize];
    return pattern;
}

void PatternStore::distances(const ShapePattern& pattern, int block, uint16_t (&out)[blockSize]) const {
    constexpr int beyondAll = 1000;
    static constexpr uint16_t none[blockSize] = {};
    hasNear(pattern, block, none, beyondAll, out);
}

bool PatternStore::hasNear(const ShapePattern& pattern, int block, const uint16_t (&allowances)[blockSize], int slack,
                           uint16_t (&out)[blockSize]) const {
#if defined(__x86_64__)
    if (hasWideOperations) return wideHasNear(blocks[block].tiles, pattern, allowances, slack, out);
#endif
    return plainHasNear(blocks[block].tiles, pattern, allowances, slack, out);
}

std::vector<NearPattern> PatternStore::findNear(const ShapePattern& pattern, const std::vector<Allowances>& allowances,
                                                int slack, std::vector<int> some) const {
#if defined(__x86_64__)
    if (hasWideOperations) return wideFindNear(blocks, pattern, allowances, slack, some);
#endif
    std::vector<NearPattern> found;
    for (const int block : some) {
        Values distances;
        const Values& limits = allowances[size_t(block)].values;
        if (plainHasNear(blocks[size_t(block)].tiles, pattern, limits, slack, distances))
            addNear(block, distances, limits, slack, found);
    }
    return found;
}
