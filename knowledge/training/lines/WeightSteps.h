// Moves the weights of the line network down their slopes.
#pragma once

#include "Lesson.h"

#include <string>

namespace maker {

LineWeights randomWeights(Dice&);

class WeightSteps {
public:
    // `pace` is 1 at most. The layers may take their steps side by side.
    void step(size_t layer, LayerWeights&, const LayerWeights& slopes, float pace);

private:
    LineWeights drift = blankWeights(), squares = blankWeights(); // running means of the slopes
};

// As the engine takes them, and back. Throws when the file is of another network.
std::string fileOf(const LineWeights&);
LineWeights weightsOf(const std::string& file);

}
