// One line shown to the line network: what it answers, and how its weights should change for a better answer.
#pragma once

#include "LinePress.h"
#include "Tables.h"
#include "classify/strips/LineNetworkPlan.h"

#include <array>

namespace maker {

inline constexpr size_t layerCount = std::size(lineLayers);

struct LayerWeights {
    Table weights, biases; // a row for each input; one row
    Table turnedWeights;   // kept for the way back
};
using LineWeights = std::array<LayerWeights, layerCount>;

LineWeights blankWeights();

// One for each thread.
class Lessons {
public:
    LineWeights slopes = blankWeights(); // of the loss, summed over the lines
    double loss = 0, characters = 0;
    size_t firstLayer = 0; // that learns

    void learn(const LineWeights&, const PrintedLine&);

private:
    std::array<Table, layerCount + 1> values; // that each layer is given; at last the answer
    std::array<Table, layerCount> patches;    // what each layer sees, a row for each place
    Table blame, patchBlame, inputBlame;

    void answer(const LineWeights&, const LineStrip&);
    void passBlameBack(const LineWeights&);
};

}
