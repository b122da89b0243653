#pragma once

// Weighs the differing pixels of sixteen patterns at a time, on processors that can do so.

#if defined(__x86_64__)
#include <cstdint>
#include <immintrin.h>

inline bool hasWideOperations = __builtin_cpu_supports("avx2"); // tests try the plain way, too

#pragma GCC push_options
#pragma GCC target("avx2")

// Looks up both rows of every byte in a table of sixteen.
inline __m256i weighFours(__m256i tableOf16, __m256i rows) {
    const __m256i lowRow = _mm256_set1_epi8(0x0F);
    const __m256i upper = _mm256_and_si256(_mm256_srli_epi16(rows, 4), lowRow), lower = _mm256_and_si256(rows, lowRow);
    return _mm256_add_epi8(_mm256_shuffle_epi8(tableOf16, upper), _mm256_shuffle_epi8(tableOf16, lower));
}

inline __m256i sixteenAt(const uint16_t (&values)[16]) {
    return _mm256_loadu_si256(reinterpret_cast<const __m256i*>(values));
}

inline __m256i differingPixels(__m256i tiles, uint16_t tile) {
    return _mm256_xor_si256(tiles, _mm256_set1_epi16(short(tile)));
}

inline __m256i sumOfBytePairs(__m256i sums) { return _mm256_maddubs_epi16(sums, _mm256_set1_epi8(1)); }

// A bit for each pattern whose weights, the sum of two bytes, are less than its allowance and the slack together.
inline uint16_t lowerOnes(__m256i weights, __m256i allowances, int slack) {
    const __m256i limits = _mm256_add_epi16(allowances, _mm256_set1_epi16(short(slack)));
    const __m256i isLower = _mm256_cmpgt_epi16(limits, sumOfBytePairs(weights));
    const __m128i first = _mm256_castsi256_si128(isLower), last = _mm256_extracti128_si256(isLower, 1);
    return uint16_t(_mm_movemask_epi8(_mm_packs_epi16(first, last)));
}

// Tables of sixteen: the pixels among four of a tile, and again those that touch another one there.
inline __m256i setBits() {
    return _mm256_broadcastsi128_si256(_mm_setr_epi8(0, 1, 1, 2, 1, 2, 2, 3, 1, 2, 2, 3, 2, 3, 3, 4));
}
inline __m256i weightsOfRows() {
    return _mm256_broadcastsi128_si256(_mm_setr_epi8(0, 1, 1, 3, 1, 2, 3, 5, 1, 2, 2, 4, 3, 4, 5, 7));
}
inline __m256i weightsOfSquares() {
    return _mm256_broadcastsi128_si256(_mm_setr_epi8(0, 1, 1, 3, 1, 3, 2, 5, 1, 2, 3, 5, 3, 5, 5, 8));
}

#pragma GCC pop_options
#endif
