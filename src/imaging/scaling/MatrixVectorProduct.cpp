/*
 * Multiplies a matrix of signed bytes by a vector of 16-bit numbers, giving a 32-bit sum for each
 * row. With AVX2, rows go four at a time over a padded copy of the input, and parts of it that are
 * all zero are skipped. Rows left over, or all of them without AVX2, go one by one through the
 * SSE2 form or, on other processors, the plain loop. Weight rows lie Ip_WeightRowBytes apart on
 * every path.
 */
#include "imaging/scaling/MatrixVectorProduct.h"

#include <algorithm>
#include <span>
#include <vector>
#if defined(__x86_64__)
#include <immintrin.h>
#endif

namespace {

int32_t plainProduct(const int8_t* weights, const int16_t* input, int columns) {
    int32_t sum = 0;
    for (int c = 0; c < columns; ++c) sum += weights[c] * input[c];
    return sum;
}

#if defined(__x86_64__)
int32_t wideProduct(const int8_t* weights, const int16_t* input, int columns) {
    constexpr int columnsAtOnce = 8;
    __m128i sum = _mm_setzero_si128();
    const int whole = columns / columnsAtOnce * columnsAtOnce;
    for (int c = 0; c < whole; c += columnsAtOnce) {
        const __m128i bytes = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(weights + c));
        // Widens with sign: 0xFE is doubled to 0xFEFE, and the arithmetic shift leaves 0xFFFE,
        // still -2.
        const __m128i words = _mm_srai_epi16(_mm_unpacklo_epi8(bytes, bytes), 8);
        const __m128i values = _mm_loadu_si128(reinterpret_cast<const __m128i*>(input + c));
        // Multiplies eight pairs and adds neighbours in 32 bits, which leaves four partial sums.
        sum = _mm_add_epi32(sum, _mm_madd_epi16(words, values));
    }
    // Folds the upper two partial sums onto the lower two, then the second onto the first, so that
    // the lowest holds the total.
    sum = _mm_add_epi32(sum, _mm_shuffle_epi32(sum, _MM_SHUFFLE(1, 0, 3, 2)));
    sum = _mm_add_epi32(sum, _mm_shuffle_epi32(sum, _MM_SHUFFLE(2, 3, 0, 1)));
    // The up to seven columns after the last whole group are added singly, so nothing is read past
    // the row.
    return _mm_cvtsi128_si32(sum) + plainProduct(weights + whole, input + whole, columns - whole);
}

constexpr int rowsAtOnce = 4;

// The columns at which those parts of the input begin that add anything: most of a letter's surroundings are white.
std::vector<int> partsOf(const std::vector<int16_t>& input) {
    // The input's size must be a multiple of weightsAtOnce, since whole parts are taken from it.
    std::vector<int> parts(input.size() / weightsAtOnce);
    size_t count = 0;
    for (size_t column = 0; column < input.size(); column += weightsAtOnce) {
        int16_t any = 0;
        for (const int16_t value : std::span(input).subspan(column).first<weightsAtOnce>()) any |= value;
        // Written for each part, but count moves on only if the part has a value other than 0;
        // otherwise the next part overwrites the entry.
        parts[count] = int(column);
        count += any != 0;
    }
    parts.resize(count);
    return parts;
}

#pragma GCC push_options
#pragma GCC target("avx2")
// Of rows that follow each other, so that the input is loaded once for all of them.
void productsOfRows(const int8_t* weights, int rowBytes, const int16_t* input, std::span<const int> parts,
                    int32_t* sums) {
    // One running total of eight lanes for each of four rows. Weights are read a whole part at a
    // time, which relies on rows being padded to rowBytes.
    __m256i first{}, second{}, third{}, fourth{};
    for (const int column : parts) {
        const __m256i values = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(input + column));
        const auto products = [&](int row) {
            const int8_t* from = weights + row * rowBytes + column;
            const __m128i bytes = _mm_loadu_si128(reinterpret_cast<const __m128i*>(from));
            return _mm256_madd_epi16(_mm256_cvtepi8_epi16(bytes), values);
        };
        first = _mm256_add_epi32(first, products(0));
        second = _mm256_add_epi32(second, products(1));
        third = _mm256_add_epi32(third, products(2));
        fourth = _mm256_add_epi32(fourth, products(3));
    }
    // The two rounds of pairwise adding leave, in each 128-bit half, one partial sum per row in
    // row order; adding the halves completes all four.
    const __m256i halves = _mm256_hadd_epi32(_mm256_hadd_epi32(first, second), _mm256_hadd_epi32(third, fourth));
    const __m128i whole = _mm_add_epi32(_mm256_castsi256_si128(halves), _mm256_extracti128_si256(halves, 1));
    _mm_storeu_si128(reinterpret_cast<__m128i*>(sums), whole);
}
#pragma GCC pop_options

// Asked once at start-up. productsOfRows is compiled for AVX2 and may run only where this is true.
const bool hasWiderOperations = __builtin_cpu_supports("avx2");
constexpr auto productOfRow = wideProduct;
#else
constexpr auto productOfRow = plainProduct;
#endif

}

int Ip_MatVec(const int8_t* weights, const int16_t* input, int32_t* sums, int rows, int columns) {
    const int rowBytes = Ip_WeightRowBytes(columns);
    int r = 0;
#if defined(__x86_64__)
    if (hasWiderOperations) {
        // The zeros after the last column fill up its part, and cancel whatever the padding of the
        // weight rows holds.
        std::vector<int16_t> padded(static_cast<size_t>(rowBytes));
        std::copy_n(input, columns, padded.begin());
        const std::vector<int> parts = partsOf(padded);
        // Of 10 rows, 0 to 7 are done here in two groups; r stays at 8 for the loop below.
        for (; r + rowsAtOnce <= rows; r += rowsAtOnce)
            productsOfRows(weights + r * rowBytes, rowBytes, padded.data(), parts, sums + r);
    }
#endif
    for (; r < rows; ++r) sums[r] = productOfRow(weights + r * rowBytes, input, columns);
    return IpResult::Done;
}
