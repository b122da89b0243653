/*
 * Computes a picture's character features, doubles them (255 becomes 510) and runs the network on
 * them; without features the network's old results remain.
 */
#include "classify/networks/ShapeNetworks.h"
#include "classify/templates/CharFeatures.h"

#include <algorithm>
#include <array>

bool Nn_JudgePicture(Network& network, const ByteRaster& picture) {
    CharFeatureVector features;
    if (!Cls_ComputeCharFeatures(picture, features)) return false;
    std::array<int16_t, featureCount> input;
    std::ranges::transform(features, input.begin(), [](uint8_t feature) { return int16_t(2 * feature); });
    return Nn_Evaluate(input, network) == 0;
}
