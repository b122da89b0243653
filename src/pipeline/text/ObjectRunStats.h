#pragma once

// What was measured of the print in a region.

struct ObjectRunStats {
    int lineHeight; // pixels
    int lineCount;
    int letterHeight;             // of capitals, whatever stands there; pixels, 0 without any
    int strokeLength;             // of most strokes, across
    int slantPercent, slantScore; // of 100; the score grows with the number of corners seen
    int cornerCount;
};
