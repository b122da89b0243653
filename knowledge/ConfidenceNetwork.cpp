#include "ConfidenceNetwork.h"

#include "ConfidenceWeights.h"
#include "classify/networks/IntegerNetwork.h"

namespace maker {

Network confidenceNetwork() {
    constexpr uint16_t isRight = 1;
    return {{layerOf(hiddenScale, hiddenBiases, hiddenWeights), layerOf(outputScale, outputBiases, outputWeights)},
            {isRight},
            {0}};
}

}
