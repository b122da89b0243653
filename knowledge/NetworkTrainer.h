// Trains the engine's small networks on examples.
#pragma once

#include "classify/networks/Network.h"

#include <cstdint>
#include <span>
#include <vector>

namespace maker {

struct Examples {
    int inputs;
    std::vector<int16_t> values;   // one example after the other, as the engine will hand them in: 0 to 512
    std::vector<uint16_t> classes; // the output that each example belongs to

    int count() const { return int(classes.size()); }
    std::span<const int16_t> example(int i) const { return {&values[size_t(i) * size_t(inputs)], size_t(inputs)}; }
    void add(std::span<const int16_t> example, int ofClass) {
        values.insert(values.end(), example.begin(), example.end());
        classes.push_back(uint16_t(ofClass));
    }
};

// What of a layer stands before training.
struct GivenLayer {
    int scale;
    std::vector<int8_t> biases;
};

struct TrainingPlan {
    int hidden, outputs;
    int passes = 30;
    float decay = 0; // how fast weights shrink that are not needed: more makes the network doubt what it has not seen
    uint64_t seed = 1;
    std::vector<GivenLayer> given = {}; // both layers, or none; then only their weights are learnt
    const Network* start = nullptr;     // of the same size: learns on from there
};

// A network whose strongest output mostly is the example's class, in the engine's whole numbers. The codes of its
// outputs are still to be set. With a single output, that one is high for class 1 and low for class 0. The same
// examples in the same order give the same network on every machine.
Network trainNetwork(const Examples&, const TrainingPlan&);

// The part of the examples whose class is the strongest output.
double shareRight(const Network&, const Examples&);

}
