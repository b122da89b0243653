/*
 * Unpacks the trained weights into a two-layer network at the first call and hands out that one
 * shared object.
 */
#include "classify/networks/CyrillicCheck.h"
#include "classify/networks/CyrillicWeights.h"
#include "classify/networks/IntegerNetwork.h"

const Network& cyrillicNetwork() {
    static const Network network{{layerOf(hiddenScale, bytesOf<hiddenBiases>, bytesOf<hiddenWeights>),
                                  layerOf(outputScale, bytesOf<outputBiases>, bytesOf<outputWeights>)}};
    return network;
}
