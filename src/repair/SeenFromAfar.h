#pragma once

// Black and white as the eye sees it from afar, where dots are grey.

#include "imaging/bitmap/Bitmap.h"

#include <vector>

// What stands out from a grey ground
struct SeenInk {
    Bitmap light;        // half as dark as the ground is there
    Bitmap dark, black;  // half-way from that to black, or nearly black
    bool isEven = false; // photos are not: little of them is as grey as usual
};

// Dots blur that are no more than `distance` apart.
SeenInk seenFromAfar(const Bitmap& ink, const Bitmap& ground, double distance);

// How dark the ground is in each of its rows, from 0 for white to 255, whatever letters stand there
std::vector<int> greysOfRows(const Bitmap& ink, const Bitmap& ground, double distance);
