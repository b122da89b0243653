#pragma once

// The layers of the line network. The engine and the program that trains it share this.
//
// A strip is cut into frames of a few columns. Each layer makes, for every frame and for some rows of it, a number of
// channels out of what the layer before has around that place. The last one tells for each frame which character has
// its middle there, if any.

#include "classify/strips/LineClasses.h"
#include "classify/strips/LineStrip.h"

#include <cstddef>

inline constexpr int columnsPerFrame = 3;

struct LayerPlan {
    int rows, channels;        // that it is given in each frame
    int rowsSeen, rowStep;     // for one row that it makes; beyond the first and the last all is 0
    int taps, tapGap, tapStep; // the frames that it sees: how many, how far apart, how far on for its next one
    int outputs;               // channels that it makes
    bool addsToInput = false;  // its input is added to what it makes

    constexpr int rowsMade() const { return rows / rowStep; }
    constexpr int rowsAbove() const { return (rowsSeen - rowStep + 1) / 2; }
    constexpr int framesBefore() const { return ((taps - 1) * tapGap + 1 - tapStep + 1) / 2; }
    constexpr int inputsPerTap() const { return rowsSeen * channels; }
    constexpr int inputs() const { return taps * inputsPerTap(); }
};

// The first three find strokes and parts of letters; the others see further and further along the line.
inline constexpr LayerPlan lineLayers[] = {
    {stripRows, 1, 4, 2, 7, 1, columnsPerFrame, 32},
    {16, 32, 3, 2, 3, 1, 1, 64},
    {8, 64, 3, 2, 3, 1, 1, 64},
    {1, 4 * 64, 1, 1, 1, 1, 1, 192},
    {1, 192, 1, 1, 3, 1, 1, 192, true},
    {1, 192, 1, 1, 3, 2, 1, 192, true},
    {1, 192, 1, 1, 3, 4, 1, 192, true},
    {1, 192, 1, 1, 3, 8, 1, 192, true},
    {1, 192, 1, 1, 3, 3, 1, 192, true},
    {1, 192, 1, 1, 1, 1, 1, lineClasses},
};

// All layers but the last keep their channels between 0 and this, which the engine counts in 127 steps. The strip's
// black counts as much.
inline constexpr float fullChannel = 4;
inline constexpr int channelSteps = stripBlack;

// The file has for each layer: a float for each output by which its sum is multiplied, a float for each that is then
// added, and the weights as bytes. These stand in blocks of `outputsAtOnce` outputs, within a block by groups of four
// inputs, within a group by output.
inline constexpr int outputsAtOnce = 32, inputsAtOnce = 4;
constexpr size_t placeOfWeight(const LayerPlan& layer, int input, int output) {
    const int group = output / outputsAtOnce * (layer.inputs() / inputsAtOnce) + input / inputsAtOnce;
    return size_t((group * outputsAtOnce + output % outputsAtOnce) * inputsAtOnce + input % inputsAtOnce);
}
