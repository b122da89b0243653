/*
 * Runs a strip of grey columns through the layers of the line network and gives one answer for
 * every columnsPerFrame columns. Nn_ReadStrip picks the numbers by script; answersFor then goes
 * from layer to layer, each time making the output the next input. The numbers of a layer are its
 * factors, its added terms and its weights, one layer right after the other, so the plan in
 * lineLayers and the embedded data must change together.
 */
#include "classify/strips/LineNetwork.h"

#include "classify/strips/LayerSums.h"
#include "host/WideOperations.h"

#include <algorithm>
#include <cstring>

// Part of the program, so that it takes neither time nor memory until a word is doubtful.
asm(".pushsection .rodata\n"
    ".balign 64\nlatinNetwork:\n.incbin \"" MADE_KNOWLEDGE "/lines-latin.net\"\n"
    ".balign 64\ngreekAndCyrillicNetwork:\n.incbin \"" MADE_KNOWLEDGE "/lines-greek-cyrillic.net\"\n"
    ".popsection");
// These are the labels of the assembler block above. C linkage keeps the names as they are written
// there.
extern "C" [[gnu::visibility("hidden")]] const int8_t latinNetwork[], greekAndCyrillicNetwork[];

namespace {

// The channels that a layer is given, with as much 0 around them as it looks beyond them.
class Channels {
public:
    // The vector starts out as 0, and ofFrame gives only places inside the margin, so what lies
    // around the channels stays 0 and needs no special case at the edges.
    Channels(const LayerPlan& layer, int frames)
        : layer(layer), frameSize((layer.rows + layer.rowsSeen - 1) * layer.channels),
          values(size_t((frames + (layer.taps - 1) * layer.tapGap) * frameSize)) {}

    uint8_t* ofFrame(int frame) {
        return &values[size_t((frame + layer.framesBefore()) * frameSize + layer.rowsAbove() * layer.channels)];
    }
    LayerView seenFor(int frame, int row) const {
        // The margin is not skipped here, unlike in ofFrame: frame 0 begins framesBefore() frames
        // ahead of the first real one, and its first row begins in the rows above.
        return {&values[size_t(frame * layer.tapStep * frameSize + row * layer.rowStep * layer.channels)],
                layer.tapStep * frameSize, layer.tapGap * frameSize, layer.taps, layer.inputsPerTap()};
    }

private:
    LayerPlan layer;
    int frameSize;
    std::vector<uint8_t> values;
};

// What turns the sums of one block into its outputs
struct Scaling {
    std::array<float, outputsAtOnce> factors, added;

    Scaling(const LayerPlan& layer, const int8_t* numbers, int first) {
        // The floats lie within a block of bytes, so they are copied out and not read in place.
        std::memcpy(factors.data(), numbers + size_t(first) * sizeof(float), sizeof factors);
        std::memcpy(added.data(), numbers + size_t(layer.outputs + first) * sizeof(float), sizeof added);
    }
};

// Calls take(frame, place within the frame, output by its number) for each block that the layer makes. Gives the next
// layer's numbers.
template<class Take>
const int8_t* runLayer(const LayerPlan& layer, const int8_t* numbers, const Channels& input, int frames, Take take) {
    // The form is chosen at the first call and then kept.
    static const SumLayer sum = formsOfSumLayer().front();
    const int8_t* weights = numbers + 2 * size_t(layer.outputs) * sizeof(float);
    LayerSums sums;
    for (int first = 0; first < layer.outputs; first += outputsAtOnce) {
        const Scaling scaling(layer, numbers, first);
        for (int frame = 0; frame < frames; frame += framesAtOnce)
            for (int row = 0; row < layer.rowsMade(); ++row) {
                // The next call overwrites sums, so take has to use its output before it returns.
                sum(input.seenFor(frame, row), weights + placeOfWeight(layer, 0, first), sums);
                for (size_t i = 0; i < framesAtOnce; ++i)
                    take(frame + int(i), row * layer.outputs + first,
                         [&](size_t k) { return float(sums[i][k]) * scaling.factors[k] + scaling.added[k]; });
            }
    }
    // The next layer's numbers begin right behind the last weight.
    return weights + layer.inputs() * layer.outputs;
}

// As a loop it is vectorised, unrolled it is not.
void storeChannels(auto output, const uint8_t* added, uint8_t* channels) {
#pragma GCC ivdep
#pragma GCC unroll 1
    for (size_t k = 0; k < outputsAtOnce; ++k) {
        // Adding 1024 first keeps the number positive where the cast cuts it off: -3.6 becomes
        // 1020.9, then 1020, then -4, while a plain cast of -3.6 + 0.5 would give -3. Whatever is
        // still below 0 after the addition is cut to 0 in the next step.
        const int16_t step = int16_t(int16_t(int(output(k) + 1024.5F)) - 1024 + added[k]); // rounds below 0, too
        channels[k] = uint8_t(std::min<int16_t>(std::max<int16_t>(step, 0), channelSteps));
    }
}

std::vector<FrameAnswer> answersFor(const LineStrip& strip, const int8_t* numbers) {
    const int wanted = (strip.columns + columnsPerFrame - 1) / columnsPerFrame;
    // Layers are computed in whole blocks of frames. If 13 frames are wanted and 8 are made at
    // once, 16 are made, and the columns past the strip's end stay 0.
    const int frames = (wanted + framesAtOnce - 1) / framesAtOnce * framesAtOnce;
    Channels input(lineLayers[0], frames * columnsPerFrame);
    for (int x = 0; x < strip.columns; ++x)
        std::copy_n(&strip.greys[size_t(x) * stripRows], stripRows, input.ofFrame(x));

    const LayerPlan* layer = lineLayers;
    // The last layer is left for the call below, because its results are kept as floats and not
    // cut to channel steps.
    for (; layer + 1 != std::end(lineLayers); ++layer) {
        Channels output(layer[1], frames);
        numbers = runLayer(*layer, numbers, input, frames, [&](int frame, int place, auto made) {
            static constexpr uint8_t nothing[outputsAtOnce] = {};
            // A layer that adds to its input takes the same frame and place from it, so it must
            // have as many frames, rows and channels as its input.
            storeChannels(made, layer->addsToInput ? input.ofFrame(frame) + place : nothing,
                          output.ofFrame(frame) + place);
        });
        input = std::move(output);
    }
    std::vector<FrameAnswer> answers(static_cast<size_t>(frames));
    runLayer(*layer, numbers, input, frames, [&](int frame, int place, auto made) {
        for (size_t k = 0; k < outputsAtOnce; ++k) answers[size_t(frame)][size_t(place) + k] = made(k);
    });
    // The frames that only filled up the last block are dropped.
    answers.resize(size_t(wanted));
    return answers;
}

}

std::vector<FrameAnswer> Nn_ReadStrip(const LineStrip& strip, LineScript script) {
    const int8_t* network = script == LineScript::Latin ? latinNetwork : greekAndCyrillicNetwork;
    return hostara::inFastestForm([&] { return answersFor(strip, network); });
}
