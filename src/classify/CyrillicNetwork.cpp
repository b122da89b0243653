#include "classify/CyrillicCheck.h"
#include "classify/CyrillicWeights.h"
#include "classify/IntegerNetwork.h"

#include <algorithm>
#include <span>

namespace {

NetLayer layerOf(int scale, std::span<const int8_t> biases, std::span<const int8_t> weights) {
    const int outputs = int(biases.size()), inputs = int(weights.size()) / outputs;
    NetLayer layer = blankLayer(inputs, outputs);
    layer.scale = scale;
    std::ranges::copy(biases, layer.biases.begin());
    for (int output = 0; output < outputs; ++output)
        std::ranges::copy(weights.subspan(size_t(output * inputs), size_t(inputs)),
                          layer.weights.begin() + output * layer.rowBytes);
    return layer;
}

}

const Network& cyrillicNetwork() {
    static const Network network{
        {layerOf(hiddenScale, hiddenBiases, hiddenWeights), layerOf(outputScale, outputBiases, outputWeights)}};
    return network;
}
