/*
 * Scores a text near a picture with a small network of two tanh layers. evaluate scales the
 * features and takes them through two hidden units to two outputs, and score subtracts the second
 * output from the first.
 */
#include "layout/roles/CaptionNetworks.h"

#include <cmath>

// Sums are formed in double precision, and kept in single.
std::array<float, 2> CaptionNetwork::evaluate(const CaptionFeatures& features) const {
    float hidden[2], result[2];
    for (int unit = 0; unit < 2; ++unit) {
        double sum = hiddenBias[unit];
        // The scaled feature is rounded to single precision before it is weighted, which is part
        // of the result.
        for (int i = 0; i < captionFeatureCount; ++i)
            sum += double(inputs[i].weights[unit]) * float(inputs[i].scale * features[i] - inputs[i].offset);
        hidden[unit] = float(std::tanh(float(sum)));
    }
    for (int i = 0; i < 2; ++i) {
        const Output& output = outputs[i];
        const double sum = double(output.weights[0]) * hidden[0] + double(output.weights[1]) * hidden[1] + output.bias;
        result[i] = float(output.scale * float(std::tanh(float(sum))) + output.offset);
    }
    return {result[0], result[1]};
}

float CaptionNetwork::score(const CaptionFeatures& features) const {
    const auto [isCaption, isNone] = evaluate(features);
    return isCaption - isNone;
}
