#include "classify/strips/LineNetwork.h"

#include "classify/strips/LayerSums.h"

#include <algorithm>
#include <cstring>

// Part of the program, so that it takes neither time nor memory until a word is doubtful.
asm(".pushsection .rodata\n.balign 64\nlineNetworkFile:\n.incbin \"" LINE_NETWORK_FILE "\"\n.popsection");
extern "C" [[gnu::visibility("hidden")]] const int8_t lineNetworkFile[];

namespace {

using Outputs = std::array<float, outputsAtOnce>;

// The channels that a layer is given, with as much 0 around them as it looks beyond them.
class Channels {
public:
    Channels(const LayerPlan& layer, int frames)
        : layer(layer), frameSize((layer.rows + layer.rowsSeen - 1) * layer.channels),
          values(size_t((frames + (layer.taps - 1) * layer.tapGap) * frameSize)) {}

    uint8_t* ofFrame(int frame) {
        return &values[size_t((frame + layer.framesBefore()) * frameSize + layer.rowsAbove() * layer.channels)];
    }
    LayerView seenFor(int frame, int row) const {
        return {&values[size_t(frame * layer.tapStep * frameSize + row * layer.rowStep * layer.channels)],
                layer.tapStep * frameSize, layer.tapGap * frameSize, layer.taps, layer.inputsPerTap()};
    }

private:
    LayerPlan layer;
    int frameSize;
    std::vector<uint8_t> values;
};

Outputs floatsAt(const int8_t* bytes, int first) {
    Outputs floats;
    std::memcpy(floats.data(), bytes + size_t(first) * sizeof(float), sizeof floats);
    return floats;
}

// Calls take(frame, place within the frame, outputs) for all that the layer makes. Gives the next layer's numbers.
template<class Take>
const int8_t* runLayer(const LayerPlan& layer, const int8_t* numbers, const Channels& input, int frames, Take take) {
    static const SumLayer sum = formsOfSumLayer().front();
    const int8_t* weights = numbers + 2 * size_t(layer.outputs) * sizeof(float);
    LayerSums sums;
    for (int first = 0; first < layer.outputs; first += outputsAtOnce) {
        const Outputs factors = floatsAt(numbers, first), added = floatsAt(numbers, layer.outputs + first);
        for (int frame = 0; frame < frames; frame += framesAtOnce)
            for (int row = 0; row < layer.rowsMade(); ++row) {
                sum(input.seenFor(frame, row), weights + placeOfWeight(layer, 0, first), sums);
                for (size_t i = 0; i < framesAtOnce; ++i) {
                    Outputs outputs;
                    for (size_t k = 0; k < outputsAtOnce; ++k) outputs[k] = float(sums[i][k]) * factors[k] + added[k];
                    take(frame + int(i), row * layer.outputs + first, outputs);
                }
            }
    }
    return weights + layer.inputs() * layer.outputs;
}

void storeChannels(const Outputs& outputs, const uint8_t* added, uint8_t* channels) {
    std::array<uint8_t, outputsAtOnce> steps{};
    if (added) std::memcpy(steps.data(), added, sizeof steps);
    for (size_t k = 0; k < outputsAtOnce; ++k) {
        const int16_t step = int16_t(int16_t(int(outputs[k] + 1024.5F)) - 1024 + steps[k]); // rounds below 0, too
        steps[k] = uint8_t(std::min<int16_t>(std::max<int16_t>(step, 0), channelSteps));
    }
    std::memcpy(channels, steps.data(), sizeof steps);
}

}

std::vector<FrameAnswer> Nn_ReadStrip(const LineStrip& strip) {
    const int wanted = (strip.columns + columnsPerFrame - 1) / columnsPerFrame;
    const int frames = (wanted + framesAtOnce - 1) / framesAtOnce * framesAtOnce;
    Channels input(lineLayers[0], frames * columnsPerFrame);
    for (int x = 0; x < strip.columns; ++x)
        std::copy_n(&strip.greys[size_t(x) * stripRows], stripRows, input.ofFrame(x));

    const int8_t* numbers = lineNetworkFile;
    const LayerPlan* layer = lineLayers;
    for (; layer + 1 != std::end(lineLayers); ++layer) {
        Channels output(layer[1], frames);
        numbers = runLayer(*layer, numbers, input, frames, [&](int frame, int place, const Outputs& outputs) {
            storeChannels(outputs, layer->addsToInput ? input.ofFrame(frame) + place : nullptr,
                          output.ofFrame(frame) + place);
        });
        input = std::move(output);
    }
    std::vector<FrameAnswer> answers(static_cast<size_t>(frames));
    runLayer(*layer, numbers, input, frames, [&](int frame, int place, const Outputs& outputs) {
        std::ranges::copy(outputs, answers[size_t(frame)].begin() + place);
    });
    answers.resize(size_t(wanted));
    return answers;
}
