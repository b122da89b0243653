#include "classify/networks/CyrillicCheck.h"
#include "classify/networks/CyrillicWeights.h"
#include "classify/networks/IntegerNetwork.h"

const Network& cyrillicNetwork() {
    static const Network network{
        {layerOf(hiddenScale, hiddenBiases, hiddenWeights), layerOf(outputScale, outputBiases, outputWeights)}};
    return network;
}
