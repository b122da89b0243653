/*
 * Moves weights against their slopes, and carries them to the engine's file of bytes and back. The
 * weights of the first and last layers and all biases take steps scaled one by one, while the
 * tables between go through evenedOut as a whole. Whatever changes weights must renew their turned
 * copy too, since fileOf takes its values from there. fileOf and weightsOf mirror each other, so
 * the order of blocks, placeOfWeight and unitOf must agree in both.
 */
#include "WeightSteps.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

namespace maker {

namespace {

// Each weight by the slope that it usually has.
void stepOneByOne(Table& values, const Table& slopes, Table& drift, Table& squares, float length) {
    for (size_t i = 0; i < values.cells.size(); ++i) {
        const float slope = slopes.cells[i];
        // From means of zero, a slope of 2 makes them 0.2 and 0.04, and 0.2 / sqrt(0.04) is 1:
        // even the first step has the full length, whatever the size of the slope.
        drift.cells[i] += 0.1F * (slope - drift.cells[i]);
        squares.cells[i] += 0.01F * (slope * slope - squares.cells[i]);
        // The small addend keeps the quotient finite where a weight has had no slope yet.
        values.cells[i] -= length * drift.cells[i] / (std::sqrt(squares.cells[i]) + 1e-6F);
    }
}

// The same directions, all about equally long: rare ones are then learnt as fast as common ones. It has no more columns
// than rows.
Table evenedOut(Table table) {
    constexpr float linear = 3.4445F, cubic = -4.775F, quintic = 2.0315F; // lift small lengths steeply to about 1
    // Dividing by the root of all squares leaves no direction longer than 1, the range the
    // polynomial is made for. The start above 0 covers a table of zeros.
    float squares = 1e-12F;
    for (const float cell : table.cells) squares += cell * cell;
    for (float& cell : table.cells) cell /= std::sqrt(squares);
    for (int round = 0; round < 5; ++round) {
        Table square(table.columns, table.columns), factor = square, next(table.rows, table.columns);
        // The table is multiplied by linear + cubic S + quintic S S, where S is the turned table
        // times the table. That applies the polynomial to the length of each direction without
        // finding the directions: 0.1 becomes 0.34, then 0.99.
        addTurnedProduct(table, table, square);
        addProduct(square, square, factor);
        for (size_t i = 0; i < factor.cells.size(); ++i)
            factor.cells[i] = cubic * square.cells[i] + quintic * factor.cells[i];
        for (int i = 0; i < factor.rows; ++i) factor.row(i)[i] += linear;
        addProduct(table, factor, next);
        table = std::move(next);
    }
    return table;
}

void stepEvenly(Table& values, const Table& slopes, Table& drift, float length) {
    constexpr float memory = 0.95F, shrinking = 0.03F;
    Table ahead = slopes;
    // The new slope counts in the drift and once more by itself: a slope of 1 on a drift of 0
    // gives 1.95. The drift is a sum that outgrows the slopes, but evenedOut drops the overall
    // size.
    for (size_t i = 0; i < ahead.cells.size(); ++i)
        ahead.cells[i] += memory * (drift.cells[i] = memory * drift.cells[i] + slopes.cells[i]);
    const Table even = evenedOut(std::move(ahead));
    for (size_t i = 0; i < values.cells.size(); ++i)
        values.cells[i] -= length * (even.cells[i] + shrinking * values.cells[i]);
}

// The engine's channels are counted in steps, its last answers are not.
float unitOf(size_t layer) { return layer + 1 < layerCount ? channelSteps / fullChannel : 1; }

}

LineWeights randomWeights(Dice& dice) {
    LineWeights network = blankWeights();
    for (size_t i = 0; i < layerCount; ++i) {
        const LayerPlan& layer = lineLayers[i];
        const double gain = layer.addsToInput || i == 0 || i + 1 == layerCount ? 0.4 : 1.3;
        // The root keeps the spread of a sum over the inputs independent of their number: with a
        // gain of 1.3, 100 inputs get 0.13 and 400 get 0.065.
        for (float& weight : network[i].weights.cells) weight = dice.around(gain / std::sqrt(layer.inputs()));
        network[i].turnedWeights = turned(network[i].weights);
    }
    return network;
}

// Touches the running values of its own layer only, so different layers may run at once, but not
// two steps of one layer.
void WeightSteps::step(size_t layer, LayerWeights& own, const LayerWeights& slopes, float pace) {
    constexpr float singleStep = 0.002F, evenStep = 0.012F;
    if (layer == 0 || layer + 1 == layerCount)
        stepOneByOne(own.weights, slopes.weights, drift[layer].weights, squares[layer].weights, pace * singleStep);
    else
        stepEvenly(own.weights, slopes.weights, drift[layer].weights, pace * evenStep);
    stepOneByOne(own.biases, slopes.biases, drift[layer].biases, squares[layer].biases, pace * singleStep);
    own.turnedWeights = turned(own.weights);
}

std::string fileOf(const LineWeights& network) {
    std::string file;
    for (size_t i = 0; i < layerCount; ++i) {
        const LayerPlan& layer = lineLayers[i];
        std::vector<float> numbers(2 * size_t(layer.outputs));
        std::string bytes(network[i].weights.cells.size(), 0);
        for (int output = 0; output < layer.outputs; ++output) {
            const float* weights = network[i].turnedWeights.row(output);
            float step = 1e-9F;
            // The largest weight of an output becomes 127 or -127, so each fits a signed byte.
            // With a largest weight of 0.254 the step is 0.002, and -0.1 is stored as -50.
            for (int k = 0; k < layer.inputs(); ++k) step = std::max(step, std::abs(weights[k]) / 127);
            for (int k = 0; k < layer.inputs(); ++k)
                bytes[placeOfWeight(layer, k, output)] = char(std::lround(weights[k] / step));
            // Before the last layer the factors cancel and the plain step is stored; only the last
            // keeps fullChannel / channelSteps.
            numbers[size_t(output)] = step * fullChannel / channelSteps * unitOf(i);
            numbers[size_t(layer.outputs + output)] = network[i].biases.row(0)[output] * unitOf(i);
        }
        file.append(reinterpret_cast<const char*>(numbers.data()), numbers.size() * sizeof(float)).append(bytes);
    }
    return file;
}

LineWeights weightsOf(const std::string& file) {
    LineWeights network = blankWeights();
    const char* next = file.data();
    for (size_t i = 0; i < layerCount; ++i) {
        const LayerPlan& layer = lineLayers[i];
        std::vector<float> numbers(2 * size_t(layer.outputs));
        const size_t numberBytes = numbers.size() * sizeof(float), size = numberBytes + network[i].weights.cells.size();
        // Checked before anything of the layer is read, so the copies below stay within the file.
        if (size_t(file.data() + file.size() - next) < size) throw std::runtime_error("the network is too short");
        std::memcpy(numbers.data(), next, numberBytes);
        for (int output = 0; output < layer.outputs; ++output) {
            const float step = numbers[size_t(output)] / unitOf(i) * channelSteps / fullChannel;
            // The cast brings back the sign on platforms where char has none. Rounding to bytes
            // has cost up to half a step.
            for (int k = 0; k < layer.inputs(); ++k)
                network[i].weights.row(k)[output] = step * int8_t(next[numberBytes + placeOfWeight(layer, k, output)]);
            network[i].biases.row(0)[output] = numbers[size_t(layer.outputs + output)] / unitOf(i);
        }
        network[i].turnedWeights = turned(network[i].weights);
        next += size;
    }
    return network;
}

}
