#pragma once

// The networks of the shape file.

#include "classify/networks/IntegerNetwork.h"
#include "imaging/bitmap/ByteRaster.h"

enum class ShapeNetwork {
    Accents,               // which accent the part above the neck is
    Digits,                // which digit a shape is
    Confidence,            // whether a final reading is right
    ConfidenceInPoorPrint, // the same for poor print
    SmallChunks            // which shape a chunk of few rows is
};

// Null: the shape file has none.
Network* Nn_ShapeNetwork(ShapeNetwork);

// The network that tells the character from those that look like it, null for none. `representative` receives the
// number that stands for it.
Network* Nn_NetForCode(int code, bool isSmallChunk, int& representative);

// Leaves what the network says of the picture in its `results`. False: the picture has no usable outline.
bool Nn_JudgePicture(Network&, const ByteRaster& picture);
