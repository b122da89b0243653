/*
 * Compares Nn_Evaluate with a plain 64-bit calculation of the same layers and checks the
 * activation curve at known points. The random numbers have a fixed seed, so each run sees the
 * same networks.
 */
#include "classify/networks/IntegerNetwork.h"

#include <gtest/gtest.h>

#include <random>

TEST(IntegerNetwork, ActivationCurve) {
    // The curve is odd and flattens out: at 500 it reaches 499, and 600 gives no more.
    const int samples[][2] = {{0, 0},     {32, 93},   {64, 179},  {96, 255},  {128, 318}, {160, 368},
                              {192, 406}, {224, 434}, {256, 454}, {320, 478}, {384, 490}, {448, 496},
                              {499, 498}, {500, 499}, {511, 499}, {600, 499}};
    for (auto [sum, value] : samples) {
        EXPECT_EQ(activation(sum), value);
        EXPECT_EQ(activation(-sum), -value);
    }
}

TEST(IntegerNetwork, EvaluatesLikeItsFormula) {
    std::mt19937 random(3);
    auto weight = [&] { return int8_t(random() % 255 - 127); };
    for (int inputs : {1, 7, 8, 17, 91, 255}) {
        Network network = Nn_CreateNetwork(inputs, 20, 5);
        for (NetLayer& layer : network.layers) {
            layer.scale = inputs == 255 ? 65535 : 700;    // the large one leaves 32 bits
            for (int8_t& w : layer.weights) w = weight(); // also in the unused bytes of a row
            for (int8_t& b : layer.biases) b = weight();
        }
        std::vector<int16_t> input(inputs);
        for (int16_t& value : input) value = int16_t(random() % 1023 - 511);

        std::vector<int> values(input.begin(), input.end());
        for (const NetLayer& layer : network.layers) {
            std::vector<int> next;
            for (int o = 0; o < layer.outputs; ++o) {
                // A bias acts as the weight of one more input that is fixed at 512. With 255
                // inputs the sum can reach about 255 * 127 * 511, or 16.5 million, and 65535 times
                // that needs far more than 32 bits.
                int64_t sum = layer.biases[o] * 512;
                for (int i = 0; i < layer.inputs; ++i) sum += layer.weights[size_t(o) * layer.rowBytes + i] * values[i];
                // Division comes first and rounds towards zero, then the shift, which rounds down;
                // for negative sums the order shows. With scale 700 a sum of 60000 gives 213.
                next.push_back(activation(int((sum * layer.scale / 6) >> 15)));
            }
            values = next;
        }
        ASSERT_EQ(Nn_Evaluate(input, network), 0);
        EXPECT_EQ(std::vector<int>(network.results.begin(), network.results.end()), values) << inputs;
    }
    Network broken = Nn_CreateNetwork(3, 4, 2);
    // The first layer now hands 4 values to one that takes 5.
    broken.layers[1] = blankLayer(5, 2);
    const int16_t input[3] = {};
    EXPECT_EQ(Nn_Evaluate(input, broken), -100);
}
