#pragma once

#include "host/HostPage.h"

namespace hostara {

struct Strokes {
    double width;         // their mean in pixels; wide ink is no stroke
    bool areSmallLetters; // few letters are higher than 16 pixels
};

// Where hardly any ink is as high as a letter there is only dust, which passes for wide strokes.
Strokes strokesOf(const BitImage&);

}
