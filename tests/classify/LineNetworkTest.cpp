#include "classify/strips/LineNetwork.h"
#include "classify/strips/LayerSums.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace {

// The wide forms add pairs in 16 bits: the largest inputs and weights must not overflow there.
TEST(LineNetwork, AllProcessorsGetTheSameSums) {
    constexpr int taps = 3, inputsPerTap = 96, frameStep = 100, tapStep = 2 * frameStep;
    std::mt19937 random(1);
    for (const int extreme : {0, 127, -127}) {
        std::vector<uint8_t> inputs((framesAtOnce + 2 * taps) * frameStep);
        std::vector<int8_t> weights(taps * inputsPerTap * outputsAtOnce);
        for (uint8_t& input : inputs) input = uint8_t(extreme ? channelSteps : random() % (channelSteps + 1));
        for (int8_t& weight : weights) weight = int8_t(extreme ? extreme : int(random() % 255) - 127);
        const LayerView view{inputs.data(), frameStep, tapStep, taps, inputsPerTap};
        LayerSums plain, wide;
        formsOfSumLayer().back()(view, weights.data(), plain);
        for (const SumLayer form : formsOfSumLayer()) {
            form(view, weights.data(), wide);
            EXPECT_EQ(wide, plain);
        }
    }
}

TEST(LineNetwork, ReadsNothingOnEmptyPaperOfAnyWidth) {
    for (const int width : {1, 2, 35, 400}) {
        const ByteRaster paper{width, 60, std::vector<uint8_t>(size_t(width) * 60)};
        const std::vector<FrameAnswer> answers = Nn_ReadStrip(stripOf(paper, 40, {.capitalHeight = 28, .pitch = 18}));
        EXPECT_FALSE(answers.empty());
        for (const FrameAnswer& answer : answers)
            EXPECT_LE(std::ranges::max_element(answer) - answer.begin(), blankClass) << width;
    }
}

}
