#pragma once

// Black and white as the eye sees it from afar, where dots are grey.

#include "imaging/bitmap/Bitmap.h"

// What stands out from a grey ground
struct SeenInk {
    Bitmap light;        // half as dark as the ground is there
    Bitmap dark, black;  // half-way from that to black, or nearly black
    bool isEven = false; // photos are not: little of them is as grey as usual
};

// Dots blur that are no more than `distance` apart.
SeenInk seenFromAfar(const Bitmap& ink, const Bitmap& ground, double distance);
