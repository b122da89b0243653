#include "classify/CyrillicCheck.h"
#include "classify/CyrillicWeights.h"
#include "classify/IntegerNetwork.h"

const Network& cyrillicNetwork() {
    static const Network network{
        {layerOf(hiddenScale, hiddenBiases, hiddenWeights), layerOf(outputScale, outputBiases, outputWeights)}};
    return network;
}
