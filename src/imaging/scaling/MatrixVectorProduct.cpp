#include "imaging/scaling/MatrixVectorProduct.h"

#if defined(__SSE2__)
#include <emmintrin.h>
#endif

namespace {

constexpr int columnsAtOnce = 8;

int32_t plainProduct(const int8_t* weights, const int16_t* input, int columns) {
    int32_t sum = 0;
    for (int c = 0; c < columns; ++c) sum += weights[c] * input[c];
    return sum;
}

#if defined(__SSE2__)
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
#else
constexpr auto wideProduct = plainProduct;
#endif

}

int Ip_MatVec(const int8_t* weights, const int16_t* input, int32_t* sums, int rows, int columns) {
    const int rowBytes = (columns + columnsAtOnce - 1) / columnsAtOnce * columnsAtOnce;
    for (int r = 0; r < rows && columns > 0; ++r, weights += rowBytes) sums[r] = wideProduct(weights, input, columns);
    return IpResult::Done;
}
