/*
 * Builds the network from the constants in ConfidenceWeights.h: a hidden layer, then an output
 * layer, each with its own scale.
 */
#include "ConfidenceNetwork.h"

#include "ConfidenceWeights.h"
#include "classify/networks/IntegerNetwork.h"

namespace maker {

Network confidenceNetwork() {
    constexpr uint16_t isRight = 1;
    return {{layerOf(hiddenScale, bytesOf<hiddenBiases>, bytesOf<hiddenWeights>),
             layerOf(outputScale, bytesOf<outputBiases>, bytesOf<outputWeights>)},
            {isRight},
            {0}};
}

}
