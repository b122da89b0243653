/*
 * Trains a network of two tanh layers in floating point and rounds it to the signed bytes and
 * scales of the engine. Each step takes a batch, cut into a fixed number of slices. Threads first
 * run the slices forward and back, each into gradients of its own, then wait for one another and
 * share out the rows of weights to be updated. As the slices are summed in a fixed order, the
 * number of threads does not change the result. A separate function measures a finished network
 * with the engine's own evaluation.
 */
#include "NetworkTrainer.h"

#include "MatrixProduct.h"
#include "Parallel.h"
#include "RandomNumbers.h"
#include "classify/networks/IntegerNetwork.h"

#include <algorithm>
#include <barrier>
#include <cmath>
#include <limits>
#include <numeric>

namespace maker {

namespace {

constexpr int slices = 8, sliceSize = 32; // of a batch; each slice is summed on its own, whoever does it
constexpr int batchSize = slices * sliceSize;
constexpr float oneInput = 512; // what the engine hands in for 1
constexpr float strength = 8;   // of an output, when outputs compete
constexpr float wantedOutput = 0.9F, pull = 0.5F;
constexpr float firstRate = 0.002F, laterRate = 0.0004F; // the latter where a trained network learns on

// Good to four digits, and only plain arithmetic.
float quickTanh(float x) {
    // At 4.97 the fraction is just below 1, but further out it would grow past it. The slope 1 -
    // value x value, used for the errors, would then turn negative.
    x = std::clamp(x, -4.97F, 4.97F);
    const float square = x * x;
    return x * (135135 + square * (17325 + square * (378 + square))) /
           (135135 + square * (62370 + square * (3150 + square * 28)));
}
float quickExp(float x) { // for -16 to 0
    // The series is good only near 0, so it is taken for x / 32, and five squarings raise the
    // result to the 32nd power. For -16 it works on -0.5.
    const float part = x / 32;
    float power = 1 + part * (1 + part / 2 * (1 + part / 3 * (1 + part / 4 * (1 + part / 5))));
    for (int i = 0; i < 5; ++i) power *= power;
    return power;
}

// How Adam walks: by running averages of the gradient and its square, which start too low.
struct Stride {
    static constexpr float keptMean = 0.9F, keptSpread = 0.999F;
    float decay, rate = 0, missingMean = 1, missingSpread = 1;

    // Must run before the weights learn: until then both missing parts are 1, and `learn` would
    // divide by 0. After the first call they are 0.9 and 0.999.
    void next(float newRate) {
        rate = newRate;
        missingMean *= keptMean;
        missingSpread *= keptSpread;
    }
};

// The engine computes (bias x 512 + sum of weight x input) x scale / 6 / 2^15 and takes the curve 500 tanh(x / 170) of
// it. This is what a bias of 1 adds at a scale of 1, and a weight of 1 for an input of 512.
constexpr double oneStep = 512 / (6 * 32768 * 170.58);
constexpr int largestByte = 127;

// A layer's weights with the bias as the last row, so that an input of 1 more makes both alike.
struct Layer {
    Matrix weights, mean, spread; // the last two as Adam keeps them
    int learntRows;
    float largest = std::numeric_limits<float>::max(); // that a weight may become

    Layer(int inputs, int outputs, RandomNumbers& random)
        : weights(inputs + 1, outputs), mean(inputs + 1, outputs), spread(inputs + 1, outputs), learntRows(inputs + 1) {
        // The usual Glorot range, which keeps the sums of a layer at a similar size whatever its
        // width. The bias row gets no random start.
        const double range = std::sqrt(6.0 / (inputs + outputs));
        for (int i = 0; i < inputs; ++i)
            for (int k = 0; k < outputs; ++k) weights.row(i)[k] = float(random.between(-range, range));
    }

    // Learns on from a trained layer.
    void begin(const NetLayer& trained, double inputSize) {
        const double step = oneStep * trained.scale;
        for (int k = 0; k < weights.columns; ++k) {
            const int8_t* row = &trained.weights[size_t(k) * size_t(trained.rowBytes)];
            for (int i = 0; i < trained.inputs; ++i) weights.row(i)[k] = float(row[i] * step * inputSize / 512);
            weights.row(trained.inputs)[k] = float(trained.biases[size_t(k)] * step);
        }
    }

    // Fixes the biases by taking the last row out of learning, and limits the weights to what a
    // byte can hold at the given scale. It must come after `begin`, which writes the bias row too,
    // and may be called only once.
    void keep(const GivenLayer& given, double inputSize) {
        --learntRows;
        largest = float(largestByte * oneStep * given.scale * inputSize / 512);
        for (int k = 0; k < weights.columns; ++k)
            weights.row(learntRows)[k] = float(given.biases[size_t(k)] * oneStep * given.scale);
    }

    // Rows `first` to `end - 1`, by the sum of what the slices say.
    void learn(const std::vector<const Matrix*>& gradients, const Stride& stride, int first, int end) {
        constexpr float keptMean = Stride::keptMean, keptSpread = Stride::keptSpread;
        const float meanPart = 1 - stride.missingMean, spreadPart = 1 - stride.missingSpread;
        // Workers get separate ranges of rows, so they can update the same matrix without a lock.
        // The bias row is skipped if it was given.
        for (int y = first; y < std::min(end, learntRows); ++y)
            for (int x = 0; x < weights.columns; ++x) {
                float gradient = 0;
                for (const Matrix* slice : gradients) gradient += slice->row(y)[x];
                gradient /= batchSize;
                float &m = mean.row(y)[x], &s = spread.row(y)[x], &weight = weights.row(y)[x];
                m = keptMean * m + (1 - keptMean) * gradient;
                s = keptSpread * s + (1 - keptSpread) * gradient * gradient;
                // In the first step the corrected averages are the gradient and its square, so a
                // weight moves by about the rate, however large the gradient is. The small addend
                // avoids a division by 0 where the gradient has been 0 so far. Decay acts directly
                // on the weight, not through the averages.
                weight -= stride.rate * (m / meanPart / (std::sqrt(s / spreadPart) + 1e-8F) + stride.decay * weight);
                weight = std::clamp(weight, -largest, largest);
            }
    }
};

Matrix turned(const Matrix& matrix) {
    Matrix result(matrix.columns, matrix.rows);
    for (int y = 0; y < matrix.rows; ++y)
        for (int x = 0; x < matrix.columns; ++x) result.row(x)[y] = matrix.row(y)[x];
    return result;
}

// Some examples on their way through the network and back.
class Slice {
public:
    Slice(int inputs, const TrainingPlan& plan)
        : input(sliceSize, inputs + 1), hidden(sliceSize, plan.hidden + 1), output(sliceSize, plan.outputs),
          hiddenError(sliceSize, plan.hidden + 1), firstGradient(inputs + 1, plan.hidden),
          secondGradient(plan.hidden + 1, plan.outputs) {}

    void run(const Examples& examples, const int* chosen, const Layer& first, const Layer& second,
             const Matrix& secondTurned) {
        // The products are added to what a matrix holds, so the sums of the last step must go. The
        // input is overwritten completely and needs no clearing.
        for (Matrix* matrix : {&hidden, &output, &hiddenError, &firstGradient, &secondGradient})
            std::ranges::fill(matrix->cells, 0.0F);
        for (int i = 0; i < sliceSize; ++i) {
            const std::span<const int16_t> values = examples.example(chosen[i]);
            std::ranges::transform(values, input.row(i), [](int16_t value) { return float(value) / oneInput; });
            // The constant input that multiplies the bias row.
            input.row(i)[values.size()] = 1;
        }
        addProduct(input, Left::AsItIs, first.weights, hidden);
        const int hiddenUnits = hidden.columns - 1;
        for (int i = 0; i < sliceSize; ++i) {
            float* row = hidden.row(i);
            for (int k = 0; k < hiddenUnits; ++k) row[k] = quickTanh(row[k]);
            row[hiddenUnits] = 1;
        }
        addProduct(hidden, Left::AsItIs, second.weights, output);
        // From here on `output` holds errors, not answers, and the products below rely on that.
        for (int i = 0; i < sliceSize; ++i) findError(output.row(i), examples.classes[size_t(chosen[i])]);
        addProduct(hidden, Left::Turned, output, secondGradient);
        addProduct(output, Left::AsItIs, secondTurned, hiddenError);
        for (int i = 0; i < sliceSize; ++i) {
            float *error = hiddenError.row(i), *row = hidden.row(i);
            // The slope of tanh, written with its result: 1 - tanh squared.
            for (int k = 0; k < hiddenUnits; ++k) error[k] *= 1 - row[k] * row[k];
            // The constant unit does not depend on the first layer, so no error goes back through
            // it.
            error[hiddenUnits] = 0;
        }
        addProduct(input, Left::Turned, hiddenError, firstGradient);
    }

private:
    // Turns the sums of the outputs into how much too high each is. The right one shall win and come near 1, the others
    // near -1.
    void findError(float* sums, int rightOne) const {
        const int outputs = output.columns;
        if (outputs == 1) {
            const float value = sums[0] = quickTanh(sums[0]);
            // A negative error raises the output. For class 1 and a value of 0.5 it is (0.5 - 0.9)
            // x 0.75 = -0.3.
            sums[0] = (value - (rightOne ? wantedOutput : -wantedOutput)) * (1 - value * value);
            return;
        }
        float highest = -1;
        for (int k = 0; k < outputs; ++k) highest = std::max(highest, sums[k] = quickTanh(sums[k]));
        float all = 0;
        // Measured from the highest value, the exponents stay between -16 and 0, as `quickExp`
        // needs, and the sum is about 1 or more, so it can be divided by.
        for (int k = 0; k < outputs; ++k) all += quickExp(strength * (sums[k] - highest));
        for (int k = 0; k < outputs; ++k) {
            const float value = sums[k], share = quickExp(strength * (value - highest)) / all;
            const float wanted = k == rightOne ? wantedOutput : -wantedOutput;
            // Softmax error plus a pull towards the wanted value. With two outputs at 0.5 each
            // share is 0.5: the right one gets 8 x -0.5 + 0.5 x -0.4 = -4.2, the other 8 x 0.5 +
            // 0.5 x 1.4 = 4.7, both before the slope.
            const float error = strength * (share - float(k == rightOne)) + pull * (value - wanted);
            sums[k] = error * (1 - value * value);
        }
    }

    Matrix input, hidden, output, hiddenError;

public:
    Matrix firstGradient, secondGradient;
};

// The smallest scale that lets every weight fit into a byte.
int scaleFor(const Matrix& weights, double inputSize) {
    const int inputs = weights.rows - 1;
    double highest = 0;
    for (int i = 0; i <= inputs; ++i)
        for (int k = 0; k < weights.columns; ++k)
            highest = std::max(highest, std::abs(double(weights.row(i)[k])) * (i < inputs ? 512 / inputSize : 1));
    // A largest weight of 1 in the first layer needs 515.8, so the scale is 516 and the weight
    // becomes 127. The lower limit keeps the scale from being 0 when all weights are, as it is
    // divided by later.
    return std::clamp(int(std::ceil(highest / oneStep / largestByte)), 1, 65535);
}

NetLayer inWholeNumbers(const Matrix& weights, double inputSize, int scale) {
    const int inputs = weights.rows - 1;
    NetLayer layer = blankLayer(inputs, weights.columns);
    layer.scale = scale;
    const auto whole = [&](double weight) {
        return int8_t(std::clamp<long>(std::lround(weight / oneStep / scale), -largestByte, largestByte));
    };
    // Turns the matrix round: training keeps a row for each input, the engine one for each output.
    for (int k = 0; k < weights.columns; ++k) {
        layer.biases[size_t(k)] = whole(weights.row(inputs)[k]);
        for (int i = 0; i < inputs; ++i)
            layer.weights[size_t(k) * size_t(layer.rowBytes) + size_t(i)] = whole(weights.row(i)[k] * 512 / inputSize);
    }
    return layer;
}

}

Network trainNetwork(const Examples& examples, const TrainingPlan& plan) {
    RandomNumbers random(plan.seed);
    Layer first(examples.inputs, plan.hidden, random), second(plan.hidden, plan.outputs, random);
    const double sizes[] = {oneInput, highestActivation + 2.86}; // of the layers' inputs
    if (plan.start) {
        first.begin(plan.start->layers[0], sizes[0]);
        second.begin(plan.start->layers[1], sizes[1]);
    }
    if (!plan.given.empty()) {
        first.keep(plan.given[0], sizes[0]);
        second.keep(plan.given[1], sizes[1]);
    }
    std::vector<Slice> parts(slices, Slice(examples.inputs, plan));
    std::vector<const Matrix*> firstGradients, secondGradients;
    for (const Slice& part : parts) {
        firstGradients.push_back(&part.firstGradient);
        secondGradients.push_back(&part.secondGradient);
    }
    std::vector<int> order(size_t(std::max(examples.count(), batchSize)));
    // Needs at least one example. Fewer than a batch are repeated: of 100, the first 56 come three
    // times and the rest twice.
    for (size_t i = 0; i < order.size(); ++i) order[i] = int(i) % examples.count();

    // What does not fill a batch is left out of a pass: of 1000 examples 768 are used. The next
    // shuffle mixes the left-out ones in again.
    const int batches = int(order.size()) / batchSize, steps = batches * plan.passes;
    const auto shuffle = [&] {
        for (size_t i = order.size(); i > 1; --i) std::swap(order[i - 1], order[size_t(random.below(int(i)))]);
    };
    int begun = 0;
    Stride stride{plan.decay};
    Matrix secondTurned = turned(second.weights);
    // The barrier runs this once for each step while all workers wait, so it may change what they
    // share without a lock. A barrier demands that it cannot throw. The rate falls evenly from its
    // full value to one part in `steps`.
    const auto prepareStep = [&]() noexcept {
        if (begun % batches == 0) shuffle();
        secondTurned = turned(second.weights);
        stride.next((plan.start ? laterRate : firstRate) * float(steps - begun) / float(steps));
        ++begun;
    };
    // No more workers than threads, since each stays in its loop to the end and the barriers wait
    // for all of them. The lower limit serves machines that report 0 threads.
    const int workers = std::clamp(threadCount, 1, slices);
    std::barrier startOfStep(workers, prepareStep);
    std::barrier gradientsReady(workers);
    inParallel(workers, [&](int worker) {
        for (int done = 0; done < steps; ++done) {
            startOfStep.arrive_and_wait();
            const int* batch = &order[size_t(done % batches) * batchSize];
            // With three workers, the first takes slices 0, 3 and 6, the second 1, 4 and 7, the
            // third 2 and 5.
            for (int part = worker; part < slices; part += workers)
                parts[size_t(part)].run(examples, batch + part * sliceSize, first, second, secondTurned);
            // No weight may change while another worker still reads it, and `learn` needs the
            // gradients of all slices.
            gradientsReady.arrive_and_wait();
            for (auto [layer, gradients] : {std::pair(&first, &firstGradients), {&second, &secondGradients}}) {
                const int rows = layer->weights.rows;
                layer->learn(*gradients, stride, rows * worker / workers, rows * (worker + 1) / workers);
            }
        }
    });

    Network network;
    for (const Layer* layer : {&first, &second}) {
        const size_t place = network.layers.size();
        // Given biases are bytes at a given scale, so that scale has to stay. Otherwise each layer
        // gets the one that fits its weights.
        const int scale = plan.given.empty() ? scaleFor(layer->weights, sizes[place]) : plan.given[place].scale;
        network.layers.push_back(inWholeNumbers(layer->weights, sizes[place], scale));
    }
    network.codes.resize(size_t(plan.outputs));
    network.results.resize(size_t(plan.outputs));
    return network;
}

double shareRight(const Network& trained, const Examples& examples) {
    Network network = trained;
    int right = 0;
    for (int i = 0; i < examples.count(); ++i) {
        Nn_Evaluate(examples.example(i), network);
        // Of equally strong outputs the first counts. The evaluation leaves its answers in
        // `results`, which is why a copy of the network is used.
        right += std::ranges::max_element(network.results) - network.results.begin() == examples.classes[size_t(i)];
    }
    return double(right) / std::max(examples.count(), 1);
}

}
