/*
 * Evaluates layered networks in whole numbers and builds their layers. Nn_Evaluate feeds each
 * layer's outputs to the next, with evaluateLayer summing the products and activation bending the
 * sums. The answers stay in the network itself, so a Network serves one evaluation at a time.
 */
#include "classify/networks/IntegerNetwork.h"
#include "imaging/scaling/MatrixVectorProduct.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>

namespace {

constexpr int networkMisfit = -100;

// No value of the curve lies near a whole number, so every maths library gives the same table.
const std::array<int16_t, activationSteps> activationCurve = [] {
    std::array<int16_t, activationSteps> curve{};
    for (int sum = 0; sum < activationSteps; ++sum) curve[sum] = int16_t(501.86 * std::tanh(sum / 170.58));
    return curve;
}();

void evaluateLayer(const NetLayer& layer, const int16_t* input, std::vector<int16_t>& outputs) {
    std::vector<int32_t> sums(layer.outputs);
    Ip_MatVec(layer.weights.data(), input, sums.data(), layer.outputs, layer.inputs);
    outputs.resize(layer.outputs);
    for (int i = 0; i < layer.outputs; ++i) {
        // Biases count 512-fold to match the sums, and 64 bits hold the product. A total of 6144
        // at scale 1552 gives 1589248, which the shift turns into 48. Negative values are rounded
        // down.
        const int64_t weighted = (int64_t(layer.biases[i]) * activationSteps + sums[i]) * layer.scale / 6;
        outputs[i] = int16_t(activation(int(weighted >> 15)));
    }
}

}

int activation(int sum) {
    // The table covers sums from 0 to 511; larger ones take its last value, and negative ones
    // mirror it.
    const int height = activationCurve[std::min(std::abs(sum), activationSteps - 1)];
    return sum < 0 ? -height : height;
}

int Nn_Evaluate(std::span<const int16_t> input, Network& network) {
    std::vector<int16_t> previous;
    for (const NetLayer& layer : network.layers) {
        if (layer.inputs != int(input.size())) return networkMisfit;
        evaluateLayer(layer, input.data(), network.results);
        // The fresh outputs become the next input, and the other buffer is free to be overwritten.
        previous.swap(network.results);
        input = previous;
    }
    // The last swap in the loop left the answers in previous.
    network.results.swap(previous);
    return 0;
}

NetLayer blankLayer(int inputs, int outputs) {
    const int rowBytes = Ip_WeightRowBytes(inputs);
    return {
        inputs, outputs, 1, rowBytes, std::vector<int8_t>(outputs), std::vector<int8_t>(size_t(outputs) * rowBytes)};
}

Network Nn_CreateNetwork(int inputs, int hidden, int outputs) {
    Network network;
    network.layers = {blankLayer(inputs, hidden), blankLayer(hidden, outputs)};
    network.codes.resize(outputs);
    network.results.resize(outputs);
    return network;
}

NetLayer layerOf(int scale, std::span<const int8_t> biases, std::span<const int8_t> weights) {
    const int outputs = int(biases.size()), inputs = int(weights.size()) / outputs;
    NetLayer layer = blankLayer(inputs, outputs);
    layer.scale = scale;
    layer.biases.assign(biases.begin(), biases.end());
    // Copied row by row, as rows in the layer are padded to rowBytes.
    for (int output = 0; output < outputs; ++output)
        std::copy_n(weights.begin() + output * inputs, inputs, layer.weights.begin() + output * layer.rowBytes);
    return layer;
}
