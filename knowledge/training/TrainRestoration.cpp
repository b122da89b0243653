// Trains a network that restores small print, on print of the learnt fonts: rough as grey made of dots and coarse scans
// leave it, or faint, without its thin strokes.
//   train_restoration --fonts FILE --print rough [--pages N] > src/repair/weights/RoughPrintWeights.h
//   train_restoration --fonts FILE --print faint [--pages N] > src/repair/weights/FaintPrintWeights.h

#include "Parallel.h"
#include "RestorablePrint.h"
#include "RunProgram.h"
#include "SteadyMath.h"
#include "repair/PrintRestoration.cpp" // it learns on what the page preparation takes for rough

#include <cmath>
#include <cstdio>
#include <iostream>
#include <string>
#include <type_traits>

namespace maker {

namespace {

// Holds a square of what was seen and the four pixels that should come of its middle. The leftmost
// column is the highest of the low `side` bits of a row, so a row can hold at most 32 columns.
template<class Network> struct Example {
    std::array<uint32_t, size_t(Network::side)> square; // its rows
    std::array<uint8_t, 4> quarters;
};
template<class Network> using Examples = std::vector<Example<Network>>;

// Eight pixels go to a byte, the leftmost in the highest bit, and each row is filled up to whole
// bytes. A row of 10 pixels takes 2 bytes, and its pixel 9 is 0x40 in the second.
BitImage packed(const ByteRaster& raster) {
    BitImage image{raster.width, raster.height, 200, 200, (raster.width + 7) / 8, 1, {}};
    image.rows.resize(size_t(image.bytesPerRow * image.height));
    for (int y = 0; y < raster.height; ++y)
        for (int x = 0; x < raster.width; ++x)
            if (raster.row(y)[x]) image.rows[size_t(y * image.bytesPerRow + x / 8)] |= uint8_t(0x80 >> x % 8);
    return image;
}

// The clean print must have twice the width and height of the seen one. Only pixels near ink
// become examples, and for rough print only those that RoughTiles picks, so that the network
// learns on the same kind of pixels that it will be asked about.
template<class Network> void addExamples(const RestorablePrint& print, bool isFaint, Examples<Network>& examples) {
    const BitImage image = packed(print.seen);
    PaddedRows rows(image);
    const RoughTiles rough(rows, image.width, image.height);
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x) {
            const int word = x / pixelsPerWord, bit = x % pixelsPerWord;
            if (!isFaint && !rough.has(word, y)) continue;
            // Shifting left by `bit` brings the pixel to the highest place, and shifting right by
            // 63 leaves it alone. With 64 pixels in a word, x = 70 is bit 6 of word 1.
            if (!(nearInk(rows, y, word, isFaint ? faintDistance : roughDistance) << bit >> 63)) continue;
            // Pixel (3, 5) of the seen print answers for columns 6 and 7 of the clean rows 10 and
            // 11. The order upper left, upper right, lower left, lower right is also that of the
            // quarter weights.
            const uint8_t *upper = print.clean.row(2 * y) + 2 * x, *lower = upper + print.clean.width;
            Example<Network> example{{}, {upper[0], upper[1], lower[0], lower[1]}};
            // Near the edges this asks for rows and columns outside the image, which is why the
            // rows are padded.
            for (int row = 0; row < Network::side; ++row)
                example.square[size_t(row)] = rowAround(rows, x, y + row - Network::reach, Network::reach);
            examples.push_back(example);
        }
}

// Weights of the hidden layer by input and its biases, then those of the quarters. All in one row for the training.
template<class Network> struct Weights {
    static constexpr int side = Network::side, inputs = side * side, hidden = Network::hidden;
    // Each name is the place where a group starts. With side 3 and 2 hidden sums, the 18 input
    // weights come first, the hidden biases start at 18, the quarter weights at 20, the quarter
    // biases at 28, and there are 32 in all.
    static constexpr int ofHidden = inputs * hidden, ofQuarters = ofHidden + hidden,
                         quarterBias = ofQuarters + 4 * hidden, count = quarterBias + 4;
    std::array<float, size_t(count)> values{};
};

// Adds to `slope` how the error changes with each weight; gives the quarters that are wrong. Ink that is missing counts
// `inkWeight` times as much as ink that is too much.
template<class Network>
int learn(const Example<Network>& example, float inkWeight, const Weights<Network>& weights, Weights<Network>& slope) {
    using Weights = Weights<Network>;
    constexpr int side = Weights::side, inputs = Weights::inputs, hidden = Weights::hidden;
    const auto& w = weights.values;
    auto& s = slope.values;
    // Inputs are 0 or 1, so only the inked ones add to a sum. Listing them once saves the
    // multiplications here and the blank inputs on the way back.
    std::array<int, size_t(inputs)> inked;
    int inks = 0;
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column)
            if (example.square[size_t(row)] >> (side - 1 - column) & 1) inked[size_t(inks++)] = row * side + column;

    std::array<float, size_t(hidden)> sums, back{};
    std::copy_n(&w[Weights::ofHidden], hidden, sums.begin());
    for (int i = 0; i < inks; ++i)
        for (int j = 0; j < hidden; ++j) sums[size_t(j)] += w[size_t(inked[size_t(i)] * hidden + j)];
    int wrong = 0;
    for (int quarter = 0; quarter < 4; ++quarter) {
        const size_t first = size_t(Weights::ofQuarters + quarter * hidden);
        float ink = w[size_t(Weights::quarterBias + quarter)];
        // A hidden sum below 0 counts as 0.
        for (size_t j = 0; j < size_t(hidden); ++j) ink += std::max(sums[j], 0.0F) * w[first + j];
        const bool isInk = example.quarters[size_t(quarter)];
        // Ink above 0 means a chance above one half, so the sign alone decides.
        wrong += (ink > 0) != isInk;
        // This is the slope of the logistic loss by `ink`: the chance minus the truth. At ink = 0
        // a blank quarter gives 0.5, and an inked one with weight 1.7 gives (0.5 - 1) * 1.7 =
        // -0.85.
        const float error = (float(1 / (1 + steadyExp(-ink))) - float(isInk)) * (isInk ? inkWeight : 1);
        s[size_t(Weights::quarterBias + quarter)] += error;
        // A hidden sum that was cut to 0 had no part in the answer, so it neither gets a slope nor
        // passes one back.
        for (size_t j = 0; j < size_t(hidden); ++j)
            if (sums[j] > 0) {
                s[first + j] += error * sums[j];
                back[j] += error * w[first + j];
            }
    }
    // The slope of an input weight is its input times `back`, hence nothing for blank inputs.
    // `back` must be complete over all four quarters before this.
    for (int i = 0; i < inks; ++i)
        for (int j = 0; j < hidden; ++j) s[size_t(inked[size_t(i)] * hidden + j)] += back[size_t(j)];
    for (int j = 0; j < hidden; ++j) s[size_t(Weights::ofHidden + j)] += back[size_t(j)];
    return wrong;
}

// Adam over batches of 2048 examples, drawn in 8 parts. Threads only read the weights and examples
// and write to their own slopes. With fixed seeds and slopes added in the order of the parts, the
// result does not hang on how the threads run.
template<class Network> Weights<Network> train(const Examples<Network>& examples, float inkWeight) {
    using Weights = Weights<Network>;
    constexpr int rounds = 7000, parts = 8, inPart = 256;
    RandomNumbers random(1);
    Weights weights;
    // Chance starting values make the hidden sums differ; equal ones would get equal slopes and
    // stay equal. The biases start at 0.
    for (int i = 0; i < Weights::ofHidden; ++i) weights.values[size_t(i)] = float(random.normal() * 0.11);
    for (int i = Weights::ofQuarters; i < Weights::quarterBias; ++i)
        weights.values[size_t(i)] = float(random.normal() * 0.2);
    Weights mean, spread;
    std::vector<Weights> slopes(parts);
    std::array<int, parts> wrong{};
    for (int round = 1; round <= rounds; ++round) {
        inParallel(parts, [&](int part) {
            // Each part of each round has a seed of its own, from 8 in round 1 to 56007 in the
            // last.
            RandomNumbers choice(uint64_t(round * parts + part));
            slopes[size_t(part)] = {};
            for (int i = 0; i < inPart; ++i)
                wrong[size_t(part)] += learn<Network>(examples[size_t(choice.below(int(examples.size())))], inkWeight,
                                                      weights, slopes[size_t(part)]);
        });
        // The step grows over the first 200 rounds, while the averages are still unsure, and then
        // shrinks to nothing: about 0.0015 at round 100, 0.00225 at round 3500, 0 at round 7000.
        const double done = double(round) / rounds, step = 0.003 * std::min(round / 200.0, 1.0) * (1 - done * done);
        // Both averages start at 0 and are too small at first. After round 1 the mean holds a
        // tenth of the slope, and dividing by 1 - 0.9 gives it back whole.
        const double meanShare = 1 - std::pow(0.9, round), spreadShare = 1 - std::pow(0.999, round);
        for (size_t i = 0; i < weights.values.size(); ++i) {
            float slope = 0;
            for (const Weights& part : slopes) slope += part.values[i] / (parts * inPart);
            mean.values[i] += 0.1F * (slope - mean.values[i]);
            spread.values[i] += 0.001F * (slope * slope - spread.values[i]);
            // The small number keeps a weight whose slopes were all 0 from dividing 0 by 0.
            weights.values[i] -=
                float(step * (mean.values[i] / meanShare) / (std::sqrt(spread.values[i] / spreadShare) + 1e-8));
        }
        if (round % 1000 == 0) {
            int all = 0;
            // Counting starts anew after each report, so a report covers its own 1000 rounds. With
            // four quarters to an example, that makes the 4000 below.
            for (int& count : wrong) all += std::exchange(count, 0);
            std::fprintf(stderr, "%d rounds: %.2f %% of the pixels wrong\n", round,
                         100.0 * all / (4000.0 * parts * inPart));
        }
    }
    return weights;
}

// The header goes to standard output, which is to be sent into a file; progress therefore goes to
// standard error.
template<class Network> void write(const Weights<Network>& weights, const std::string& print) {
    using Weights = Weights<Network>;
    constexpr int hidden = Weights::hidden;
    // Weights become whole numbers of 1/256, so 0.5 is written as 128. Quarter biases are in
    // 1/65536, because they are added to products of two numbers that are each in 1/256.
    const auto numbers = [&](int first, int count, int one = 256) {
        std::string text;
        for (int i = first; i < first + count; ++i)
            text += (i == first ? "" : ", ") + std::to_string(std::lround(weights.values[size_t(i)] * float(one)));
        return "{" + text + "}";
    };
    std::cout
        << "#pragma once\n\n// Made by \"train_restoration\".\n\n#include \"repair/weights/RestorationNetwork.h\"\n\n"
        << "// clang-format off\n\nconstexpr RestorationNetwork<" << Network::reach << ", " << hidden << "> " << print
        << "PrintNetwork = {\n    .hiddenBiases = " << numbers(Weights::ofHidden, hidden)
        << ",\n    .hiddenWeights = {{\n";
    for (int i = 0; i < Weights::inputs; ++i) std::cout << "    " << numbers(i * hidden, hidden) << ",\n";
    std::cout << "    }},\n    .quarterBiases = " << numbers(Weights::quarterBias, 4, 256 * 256)
              << ",\n    .quarterWeights = {{\n";
    for (int i = 0; i < 4; ++i) std::cout << "    " << numbers(Weights::ofQuarters + i * hidden, hidden) << ",\n";
    std::cout << "    }}};\n\n// clang-format on\n";
}

template<class Network> void make(const std::vector<FontEntry>& fonts, int pages, bool isFaint) {
    std::vector<Examples<Network>> ofPage;
    ofPage.resize(size_t(pages));
    // Each page has its own seed and its own place in `ofPage`, so threads need no lock, and
    // joining the places in order gives the same examples at each run.
    inParallel(pages, [&](int page) {
        RandomNumbers random(uint64_t(page) + 100);
        const FontEntry& font = fonts[size_t(random.below(int(fonts.size())))];
        addExamples<Network>(isFaint ? faintPrint(font, random) : roughPrint(font, random), isFaint,
                             ofPage[size_t(page)]);
    });
    Examples<Network> examples;
    for (const auto& some : ofPage) examples.insert(examples.end(), some.begin(), some.end());
    std::fprintf(stderr, "%zu pixels to learn from\n", examples.size());
    // For faint print a missed quarter of ink weighs 1.7 times as much as a false one, which pulls
    // the network towards filling in strokes.
    write<Network>(train<Network>(examples, isFaint ? 1.7F : 1), isFaint ? "faint" : "rough");
}

// Options come in pairs, and the last of a kind wins. Unknown options and a last one without a
// value are passed over; a missing font list or print kind ends with 2.
int run(int count, char** arguments) {
    std::string fontList, print;
    int pages = 1500;
    for (int i = 1; i + 1 < count; i += 2) {
        const std::string argument = arguments[i];
        if (argument == "--fonts") fontList = arguments[i + 1];
        if (argument == "--print") print = arguments[i + 1];
        if (argument == "--pages") pages = std::atoi(arguments[i + 1]);
    }
    if (fontList.empty() || (print != "rough" && print != "faint")) {
        std::cerr << "train_restoration --fonts FILE --print rough|faint [--pages N]\n";
        return 2;
    }
    const std::vector<FontEntry> fonts = fontsFor(readFontList(fontList), FontUse::Train);
    // The shape of the network is taken from the weights that are compiled in, so a header of the
    // wanted reach and hidden size must be there before the training. Its numbers are not used as
    // a start.
    if (print == "faint")
        make<std::remove_const_t<decltype(faintPrintNetwork)>>(fonts, pages, true);
    else
        make<std::remove_const_t<decltype(roughPrintNetwork)>>(fonts, pages, false);
    return 0;
}

}

}

int main(int count, char** arguments) { return maker::runProgram(count, arguments, maker::run); }
