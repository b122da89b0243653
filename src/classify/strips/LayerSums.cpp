/*
 * Adds up the products of inputs and weights for framesAtOnce frames and outputsAtOnce outputs in
 * one call. The plain form sets the meaning, and two others do the same with wider registers where
 * the processor has them. All read the weights in one order, by tap, then by group of inputs, then
 * by output, and all fill the whole of sums anew, so nothing carries over from one call to the
 * next.
 */
#include "classify/strips/LayerSums.h"

#include <cstring>

#if defined(__x86_64__)
#include <immintrin.h>
#endif

namespace {

// Within a group, the weights of one output stand together: with 4 inputs in a group, output 3 has
// places 12 to 15.
constexpr int weightsPerGroup = outputsAtOnce * inputsAtOnce;

void sumPlainly(const LayerView& view, const int8_t* weights, LayerSums& sums) {
    sums = {};
    for (int tap = 0; tap < view.taps; ++tap)
        for (int input = 0; input < view.inputsPerTap; input += inputsAtOnce, weights += weightsPerGroup)
            for (size_t frame = 0; frame < framesAtOnce; ++frame) {
                const uint8_t* group = view.first + ptrdiff_t(frame) * view.frameStep + tap * view.tapStep + input;
                for (size_t output = 0; output < outputsAtOnce; ++output)
                    for (size_t k = 0; k < inputsAtOnce; ++k)
                        sums[frame][output] += group[k] * weights[output * inputsAtOnce + k];
            }
}

#if defined(__x86_64__)

int32_t groupAt(const uint8_t* inputs) {
    // The inputs may start at any address, so the four bytes are copied and not read through a
    // cast pointer.
    int32_t group;
    std::memcpy(&group, inputs, sizeof group);
    return group;
}

// A quarter of the sums is what sixteen registers hold.
[[gnu::target("avx2")]] void sumQuarter(const LayerView& view, const int8_t* weights, LayerSums& sums, int firstFrame,
                                        int firstOutput) {
    constexpr int frames = framesAtOnce / 2, lanes = 8;
    const __m256i ones = _mm256_set1_epi16(1);
    __m256i held[frames][2] = {};
    // The start moves to the wanted half of the outputs. As each step then skips a whole group,
    // the loop stays in that half.
    weights += firstOutput * inputsAtOnce;
    for (int tap = 0; tap < view.taps; ++tap) {
        const uint8_t* inputs = view.first + firstFrame * view.frameStep + tap * view.tapStep;
#pragma GCC unroll 4
        for (int input = 0; input < view.inputsPerTap; input += inputsAtOnce, weights += weightsPerGroup)
#pragma GCC unroll 4
            for (int frame = 0; frame < frames; ++frame) {
                const __m256i group = _mm256_set1_epi32(groupAt(inputs + frame * view.frameStep + input));
#pragma GCC unroll 2
                for (int half = 0; half < 2; ++half) {
                    // This adds two products in 16 bits and would saturate beyond them. As no
                    // input is above 127, the extreme is 2 * 127 * -128 = -32512, which still
                    // fits; inputs up to 255 would give wrong sums.
                    const __m256i pairs = _mm256_maddubs_epi16(
                        group, _mm256_loadu_si256(reinterpret_cast<const __m256i*>(weights) + half));
                    // Multiplying by ones joins neighbouring pairs into one 32-bit sum for each
                    // output.
                    held[frame][half] = _mm256_add_epi32(held[frame][half], _mm256_madd_epi16(pairs, ones));
                }
            }
    }
#pragma GCC unroll 4
    for (int frame = 0; frame < frames; ++frame)
#pragma GCC unroll 2
        for (int half = 0; half < 2; ++half)
            _mm256_storeu_si256(
                reinterpret_cast<__m256i*>(sums[size_t(firstFrame + frame)].data() + firstOutput + half * lanes),
                held[frame][half]);
}

// Four passes over the same weights, two halves of the frames by two halves of the outputs, fill
// all the sums.
void sumWidely(const LayerView& view, const int8_t* weights, LayerSums& sums) {
    for (const int frame : {0, framesAtOnce / 2})
        for (const int output : {0, outputsAtOnce / 2}) sumQuarter(view, weights, sums, frame, output);
}

[[gnu::target("avx512f,avx512vnni")]] void sumMostWidely(const LayerView& view, const int8_t* weights,
                                                         LayerSums& sums) {
    constexpr int lanes = 16;
    __m512i held[framesAtOnce][2] = {};
    for (int tap = 0; tap < view.taps; ++tap) {
        const uint8_t* inputs = view.first + tap * view.tapStep;
        for (int input = 0; input < view.inputsPerTap; input += inputsAtOnce, weights += weightsPerGroup) {
            // One register holds 64 weights, four for each of 16 outputs, so two of them cover the
            // group.
            const __m512i first = _mm512_loadu_si512(weights), second = _mm512_loadu_si512(weights + sizeof first);
#pragma GCC unroll 8
            for (int frame = 0; frame < framesAtOnce; ++frame) {
                const __m512i group = _mm512_set1_epi32(groupAt(inputs + frame * view.frameStep + input));
                // Four products go straight into a 32-bit lane, with no 16-bit step between. The
                // inputs must be the second argument, which is taken as unsigned, and the weights
                // the third.
                held[frame][0] = _mm512_dpbusd_epi32(held[frame][0], group, first);
                held[frame][1] = _mm512_dpbusd_epi32(held[frame][1], group, second);
            }
        }
    }
#pragma GCC unroll 8
    for (size_t frame = 0; frame < framesAtOnce; ++frame) {
        _mm512_storeu_si512(sums[frame].data(), held[frame][0]);
        _mm512_storeu_si512(sums[frame].data() + lanes, held[frame][1]);
    }
}

#endif

}

std::vector<SumLayer> formsOfSumLayer() {
    std::vector<SumLayer> forms;
#if defined(__x86_64__)
    if (__builtin_cpu_supports("avx512vnni")) forms.push_back(sumMostWidely);
    if (__builtin_cpu_supports("avx2")) forms.push_back(sumWidely);
#endif
    // The plain form needs no special instructions, so the list is never empty and its front can
    // be used unasked.
    forms.push_back(sumPlainly);
    return forms;
}
