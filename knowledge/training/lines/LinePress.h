// Prints the lines that the line network learns from, as presses, typewriters and tills do.
#pragma once

#include "LineTexts.h"
#include "Typecase.h"
#include "classify/strips/LineStrip.h"

namespace maker {

// A character of a line, and the columns of the strip between which the network may say it.
struct Label {
    int lineClass;
    float first, last;
};

struct PrintedLine {
    LineStrip strip;
    std::vector<Label> labels;
};

PrintedLine printLine(const LineTexts&, const Typecase&, Dice&);

}
