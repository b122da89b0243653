/*
 * Checks the arithmetic under the line network, then the network as a reader. The first test runs
 * the forms of the layer sum over the same inputs and weights and compares them with the last
 * form. The other two pass a raster, a baseline and a scale through stripOf to Nn_ReadStrip and
 * take the strongest class of each frame.
 */
#include "classify/strips/LineNetwork.h"
#include "classify/strips/LayerSums.h"
#include "host/Utf8.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <utility>

namespace {

// The wide forms add pairs in 16 bits: the largest inputs and weights must not overflow there.
TEST(LineNetwork, AllProcessorsGetTheSameSums) {
    // A frame is 100 bytes apart from the next but a tap uses 96, and taps lie two frames apart,
    // so a form that confuses the steps gets other sums.
    constexpr int taps = 3, inputsPerTap = 96, frameStep = 100, tapStep = 2 * frameStep;
    std::mt19937 random(1);
    for (const int extreme : {0, 127, -127}) {
        std::vector<uint8_t> inputs((framesAtOnce + 2 * taps) * frameStep);
        std::vector<int8_t> weights(taps * inputsPerTap * outputsAtOnce);
        for (uint8_t& input : inputs) input = uint8_t(extreme ? channelSteps : random() % (channelSteps + 1));
        // The remainder 0 to 254 becomes -127 to 127, so -128 does not occur. The cast to int
        // comes first because random() is unsigned.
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

// Weights and classes must belong together. Nothing was learnt from this face.
TEST(LineNetwork, ReadsALineOfEachScript) {
    constexpr const char* font = "/usr/share/fonts/truetype/fonts-oldstandard/OldStandard-Regular.ttf";
    const std::pair<LineScript, const char*> lines[] = {
        {LineScript::Latin, "Hier grüßt die Köchin 25 Gäste"},
        {LineScript::GreekAndCyrillic, "Наши соседи купили 25 яблок"},
        {LineScript::GreekAndCyrillic, "Η θάλασσα είναι ήσυχη το πρωί"}};
    for (const auto& [script, line] : lines) {
        const PrintedPage printed = printPage(line, {.font = font});
        ByteRaster ink{printed.image.width, printed.image.height};
        for (int y = 0; y < ink.height; ++y)
            for (int x = 0; x < ink.width; ++x) ink.pixels.push_back(isInk(printed.image, x, y));
        // The first letter of each line is a capital without accent or tail, so the bottom of its
        // ink serves as the baseline and its height as the scale.
        const hostara::PixelRect capital = printed.letters.front().ink;
        const LineScale scale{.capitalHeight = float(capital.bottom - capital.top), .pitch = 23};
        std::vector<int> read, wanted;
        int before = betweenCharacters;
        for (const FrameAnswer& answer : Nn_ReadStrip(stripOf(ink, float(capital.bottom), scale), script)) {
            const int best = int(std::ranges::max_element(answer) - answer.begin());
            // The exchange stands left of && so that blanks are remembered too. The double σ in
            // θάλασσα counts twice only if a frame of another class lies between.
            if (best != std::exchange(before, best) && best > blankClass) read.push_back(best);
        }
        for (const char16_t letter : hostara::fromUtf8(line))
            if (letter != u' ') wanted.push_back(lineClassOf(script, letter));
        EXPECT_EQ(read, wanted) << line;
    }
}

TEST(LineNetwork, ReadsNothingOnEmptyPaperOfAnyWidth) {
    for (const int width : {1, 2, 35, 400}) {
        const ByteRaster paper{width, 60, std::vector<uint8_t>(size_t(width) * 60)};
        const std::vector<FrameAnswer> answers =
            Nn_ReadStrip(stripOf(paper, 40, {.capitalHeight = 28, .pitch = 18}), LineScript::Latin);
        // Without this an empty answer would pass the loop below unchecked.
        EXPECT_FALSE(answers.empty());
        for (const FrameAnswer& answer : answers)
            EXPECT_LE(std::ranges::max_element(answer) - answer.begin(), blankClass) << width;
    }
}

}
