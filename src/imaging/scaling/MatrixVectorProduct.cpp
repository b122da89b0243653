#include "imaging/scaling/MatrixVectorProduct.h"

#if defined(__x86_64__)
#include <immintrin.h>
#endif

namespace {

constexpr int columnsAtOnce = 8;

int32_t plainProduct(const int8_t* weights, const int16_t* input, int columns) {
    int32_t sum = 0;
    for (int c = 0; c < columns; ++c) sum += weights[c] * input[c];
    return sum;
}

#if defined(__x86_64__)
int32_t wideProduct(const int8_t* weights, const int16_t* input, int columns) {
    __m128i sum = _mm_setzero_si128();
    const int whole = columns / columnsAtOnce * columnsAtOnce;
    for (int c = 0; c < whole; c += columnsAtOnce) {
        const __m128i bytes = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(weights + c));
        const __m128i words = _mm_srai_epi16(_mm_unpacklo_epi8(bytes, bytes), 8);
        const __m128i values = _mm_loadu_si128(reinterpret_cast<const __m128i*>(input + c));
        sum = _mm_add_epi32(sum, _mm_madd_epi16(words, values));
    }
    sum = _mm_add_epi32(sum, _mm_shuffle_epi32(sum, _MM_SHUFFLE(1, 0, 3, 2)));
    sum = _mm_add_epi32(sum, _mm_shuffle_epi32(sum, _MM_SHUFFLE(2, 3, 0, 1)));
    return _mm_cvtsi128_si32(sum) + plainProduct(weights + whole, input + whole, columns - whole);
}

#pragma GCC push_options
#pragma GCC target("avx2")
int32_t widerProduct(const int8_t* weights, const int16_t* input, int columns) {
    constexpr int atOnce = 16;
    __m256i sum = _mm256_setzero_si256();
    int c = 0;
    for (; c + atOnce <= columns; c += atOnce) {
        const __m128i bytes = _mm_loadu_si128(reinterpret_cast<const __m128i*>(weights + c));
        const __m256i values = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(input + c));
        sum = _mm256_add_epi32(sum, _mm256_madd_epi16(_mm256_cvtepi8_epi16(bytes), values));
    }
    __m128i half = _mm_add_epi32(_mm256_castsi256_si128(sum), _mm256_extracti128_si256(sum, 1));
    if (c + columnsAtOnce <= columns) {
        const __m128i bytes = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(weights + c));
        const __m128i values = _mm_loadu_si128(reinterpret_cast<const __m128i*>(input + c));
        half = _mm_add_epi32(half, _mm_madd_epi16(_mm_cvtepi8_epi16(bytes), values));
        c += columnsAtOnce;
    }
    half = _mm_add_epi32(half, _mm_shuffle_epi32(half, _MM_SHUFFLE(1, 0, 3, 2)));
    half = _mm_add_epi32(half, _mm_shuffle_epi32(half, _MM_SHUFFLE(2, 3, 0, 1)));
    return _mm_cvtsi128_si32(half) + plainProduct(weights + c, input + c, columns - c);
}
#pragma GCC pop_options

const auto bestProduct = __builtin_cpu_supports("avx2") ? widerProduct : wideProduct;
#else
constexpr auto bestProduct = plainProduct;
#endif

}

int Ip_MatVec(const int8_t* weights, const int16_t* input, int32_t* sums, int rows, int columns) {
    const int rowBytes = (columns + columnsAtOnce - 1) / columnsAtOnce * columnsAtOnce;
    for (int r = 0; r < rows && columns > 0; ++r, weights += rowBytes) sums[r] = bestProduct(weights, input, columns);
    return IpResult::Done;
}
