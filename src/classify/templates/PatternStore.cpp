#include "classify/templates/PatternStore.h"
#include "classify/templates/WidePatterns.h"

#include <bit>
#include <cstring>

namespace {

using Block = PatternStore::Block;
using AllAllowances = PatternStore::AllAllowances;
using Values = uint16_t[PatternStore::blockSize];

constexpr int groupSize = PatternStore::groupSize, groupsInBlock = PatternStore::blockSize / groupSize;

bool plainHasNear(const Block& block, const ShapePattern& pattern, const Values& allowances, int slack,
                  Values& distances) {
    bool hasNear = false;
    for (int i = 0; i < PatternStore::blockSize; ++i) {
        int sum = 0;
        for (int tile = 0; tile < patternTiles; ++tile)
            sum += differenceWeights[block.tiles[tile][i] ^ pattern.tiles[tile]];
        distances[i] = uint16_t(sum);
        hasNear |= sum < allowances[i] + slack;
    }
    return hasNear;
}

#if defined(__x86_64__)
#pragma GCC push_options
#pragma GCC target("avx2")

bool wideHasNear(const Block& block, const ShapePattern& pattern, const Values& allowances, int slack,
                 Values& distances) {
    __m256i sum = _mm256_setzero_si256(); // of each byte: at most 22 a tile, so nine tiles fit
    for (int tile = 0; tile < patternTiles; ++tile) {
        const __m256i differing = differingPixels(sixteenAt(block.tiles[tile]), pattern.tiles[tile]);
        const __m256i belowAnother = _mm256_and_si256(differing, _mm256_slli_epi16(differing, 4));
        sum = _mm256_add_epi8(sum, weighFours(weightsOfRows(), differing));
        sum = _mm256_add_epi8(sum, weighFours(setBits(), belowAnother));
    }
    if (!lowerOnes(sum, sixteenAt(allowances), slack)) return false;
    _mm256_storeu_si256(reinterpret_cast<__m256i*>(distances), sumOfBytePairs(sum));
    return true;
}

// The same four words of four groups from anywhere.
inline __m256i sideBySide(const uint16_t* const (&groups)[groupsInBlock], int offset) {
    const auto at = [&](int group) {
        long long words;
        std::memcpy(&words, groups[group] + offset, sizeof words);
        return words;
    };
    return _mm256_set_epi64x(at(3), at(2), at(1), at(0));
}

// A bit for each pattern of every four groups that may be near. Most patterns differ so much that their rows tell it,
// without a look at what lies below another pixel.
void sortOut(const UnsetVector<Block>& blocks, const ShapePattern& pattern, const AllAllowances& allowances, int slack,
             const std::vector<uint16_t>& groups, std::vector<uint16_t>& mayBeNear) {
    const uint16_t* group = groups.data();
    for (uint16_t& four : mayBeNear) {
        const uint16_t *tiles[groupsInBlock], *limits[groupsInBlock];
        for (int i = 0; i < groupsInBlock; ++i, ++group) {
            const size_t block = *group / groupsInBlock, start = *group % groupsInBlock * groupSize;
            tiles[i] = blocks[block].tiles[0] + start;
            limits[i] = allowances[block].values + start;
        }
        __m256i sum = _mm256_setzero_si256();
        for (int tile = 0; tile < patternTiles; ++tile) {
            const __m256i words = sideBySide(tiles, tile * PatternStore::blockSize);
            sum = _mm256_add_epi8(sum, weighFours(weightsOfRows(), differingPixels(words, pattern.tiles[tile])));
        }
        four = lowerOnes(sum, sideBySide(limits, 0), slack);
    }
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
    if (hasWideOperations) return wideHasNear(blocks[block], pattern, allowances, slack, out);
#endif
    return plainHasNear(blocks[block], pattern, allowances, slack, out);
}

std::vector<NearPattern> PatternStore::findNear(const ShapePattern& pattern, const AllAllowances& allowances, int slack,
                                                std::vector<uint16_t> groups) const {
    const size_t count = groups.size();
    std::vector<uint16_t> mayBeNear((count + groupsInBlock - 1) / groupsInBlock, 0xFFFF);
    groups.resize(mayBeNear.size() * groupsInBlock);
#if defined(__x86_64__)
    if (hasWideOperations) sortOut(blocks, pattern, allowances, slack, groups, mayBeNear);
#endif
    if (const size_t inLast = count % groupsInBlock) mayBeNear.back() &= uint16_t((1U << inLast * groupSize) - 1);

    std::vector<NearPattern> found;
    for (size_t four = 0; four < mayBeNear.size(); ++four)
        for (unsigned rest = mayBeNear[four]; rest; rest &= rest - 1) {
            const int place = std::countr_zero(rest);
            const int index = groups[four * groupsInBlock + size_t(place / groupSize)] * groupSize + place % groupSize;
            const Block& block = blocks[size_t(index / blockSize)];
            int distance = 0;
            for (int tile = 0; tile < patternTiles; ++tile)
                distance += differenceWeights[block.tiles[tile][index % blockSize] ^ pattern.tiles[tile]];
            if (distance < allowances[size_t(index / blockSize)].values[index % blockSize] + slack)
                found.push_back({uint16_t(index), uint16_t(distance)});
        }
    return found;
}
