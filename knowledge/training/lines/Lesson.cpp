/*
 * Works out, for one printed line, the loss of the line network and the slope of that loss by each
 * weight. The line runs forward through the layers, whose inputs and patches are kept in the
 * Lessons object; the last answer becomes chances, and Spreadings weighs all ways in which the
 * labels can fit the frames. What differs from the chances goes back through the same layers in
 * reverse and is added to `slopes`. The way back therefore needs the tables that the way forward
 * has just left for the same line.
 */
#include "Lesson.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace maker {

namespace {

// Calls visit(place in the patches, place in the input, count) for each stretch of its input that a layer sees.
template<class Visit> void overPatches(const LayerPlan& layer, int frames, Visit visit) {
    // Forward copying and backward adding both use this walk, so the two cannot disagree on what a
    // place sees. Stretches outside the input are not visited, and those cells of a patch stay as
    // `reset` left them.
    for (int frame = 0; frame < frames / layer.tapStep; ++frame)
        for (int row = 0; row < layer.rowsMade(); ++row) {
            // A patch may begin above the input. With a top of -1 and 3 rows seen, only rows 0 and
            // 1 are visited, and they go one row further into the patch.
            const int top = row * layer.rowStep - layer.rowsAbove();
            const int first = std::max(top, 0), end = std::min(top + layer.rowsSeen, layer.rows);
            for (int tap = 0; tap < layer.taps; ++tap) {
                const int seen = frame * layer.tapStep - layer.framesBefore() + tap * layer.tapGap;
                if (seen < 0 || seen >= frames) continue;
                visit((frame * layer.rowsMade() + row) * layer.inputs() + tap * layer.inputsPerTap() +
                          (first - top) * layer.channels,
                      (seen * layer.rows + first) * layer.channels, (end - first) * layer.channels);
            }
        }
}

// Counted from the cells, because the rows of a table are places in most layers and not frames.
int framesOf(const LayerPlan& layer, const Table& input) {
    return int(input.cells.size()) / (layer.rows * layer.channels);
}

void turnIntoChances(Table& answer) {
    for (int frame = 0; frame < answer.rows; ++frame) {
        float *row = answer.row(frame), sum = 0;
        // With the highest taken off, the largest power is 1 and nothing overflows. The floor of
        // -40 keeps each chance above 0, as blameChances divides by them.
        const float highest = *std::max_element(row, row + lineClasses);
        for (int i = 0; i < lineClasses; ++i) sum += row[i] = std::exp(std::max(row[i] - highest, -40.0F));
        for (int i = 0; i < lineClasses; ++i) row[i] /= sum;
    }
}

// All ways to spread the labels over the frames: each for a frame or more, and "between characters" wherever wanted,
// but always between equal ones. Odd states are labels.
class Spreadings {
public:
    // Two labels make five states: between, first, between, second, between. Without labels there
    // is one state, "between characters".
    Spreadings(const Table& chances, const std::vector<Label>& labels)
        : chances(chances), labels(labels), states(2 * int(labels.size()) + 1), before(size_t(chances.rows * states)),
          behind(before.size()) {}

    // Takes from each chance the share of all ways that go through it. Gives the loss; none when there is no way.
    std::optional<double> blameChances(Table& blame) {
        const int last = chances.rows - 1;
        double loss = 0;
        for (int frame = 0; frame <= last; ++frame) {
            // Each frame is scaled to a sum of 1, or long lines would sink below what a double can
            // hold. The product of the sums is the chance that was scaled away, so their
            // logarithms make up the loss.
            const double sum = advance(before, frame, 1, frame == 0);
            if (sum <= 0) return std::nullopt;
            loss -= std::log(sum);
        }
        // A way may end in the last label or in the "between characters" behind it.
        const double ended = at(before, last)[states - 1] + (states > 1 ? at(before, last)[states - 2] : 0);
        if (ended < 1e-200) return std::nullopt;
        for (int frame = last; frame >= 0; --frame) {
            advance(behind, frame, -1, frame == last);
            // Both directions have counted the chance of this frame, so one of the two is divided
            // out.
            const auto through = [&](int state) {
                return at(before, frame)[state] * at(behind, frame)[state] / chances.row(frame)[classOf(state)];
            };
            double all = 1e-300;
            for (int state = 0; state < states; ++state) all += through(state);
            // Dividing by `all` makes the scales of both directions cancel. States of the same
            // class add up in one cell.
            for (int state = 0; state < states; ++state)
                blame.row(frame)[classOf(state)] -= float(through(state) / all);
        }
        return loss - std::log(ended);
    }

private:
    // Both are only referred to and must outlive this object. `states` and `before` must stay
    // declared ahead of what is built from them.
    const Table& chances;
    const std::vector<Label>& labels;
    int states;
    std::vector<double> before, behind;

    double* at(std::vector<double>& ways, int frame) const { return &ways[size_t(frame * states)]; }
    int classOf(int state) const { return state % 2 ? labels[size_t(state / 2)].lineClass : betweenCharacters; }
    // The middle of a frame decides, in columns of the strip: 10 for frame 2, if a frame had 4
    // columns. A label stands within its own bounds, and a gap from the first column of the label
    // before it to the last of the label behind it.
    bool mayStand(int state, int frame) const {
        const float middle = (float(frame) + 0.5F) * columnsPerFrame;
        const size_t label = size_t(state / 2);
        if (state % 2) return middle >= labels[label].first && middle <= labels[label].last;
        return (label == 0 || middle > labels[label - 1].first) &&
               (label == labels.size() || middle < labels[label].last);
    }

    // The ways of a frame from those of its neighbour, scaled to a sum of 1. Gives the sum that they had.
    double advance(std::vector<double>& ways, int frame, int direction, bool isStart) const {
        double *now = at(ways, frame), sum = 0;
        for (int state = 0; state < states; ++state) {
            if (!mayStand(state, frame)) continue;
            // Counts states from the end where this direction starts, so the same rules serve
            // both. A way may start in the first two.
            const int passed = direction > 0 ? state : states - 1 - state;
            double coming = passed < 2;
            if (!isStart) {
                const double* last = at(ways, frame - direction) + state;
                coming = last[0] + (passed > 0 ? last[-direction] : 0);
                // A label may follow another directly only when they differ, so "aa" needs a gap
                // between. Two even states are of one class, so this test also forbids jumping
                // over a label.
                if (passed > 1 && classOf(state) != classOf(state - 2 * direction)) coming += last[-2 * direction];
            }
            sum += now[state] = coming * chances.row(frame)[classOf(state)];
        }
        for (int state = 0; state < states && sum > 0; ++state) now[state] /= sum;
        return sum;
    }
};

}

// `turnedWeights` stays empty here. Slopes do not need it, but a network given to passBlameBack
// does.
LineWeights blankWeights() {
    LineWeights blank;
    for (size_t i = 0; i < layerCount; ++i)
        blank[i] = {Table(lineLayers[i].inputs(), lineLayers[i].outputs), Table(1, lineLayers[i].outputs)};
    return blank;
}

void Lessons::answer(const LineWeights& network, const LineStrip& strip) {
    // Rounded up to whole frames: 41 columns become 44 if a frame has 4.
    values[0].reset((strip.columns + columnsPerFrame - 1) / columnsPerFrame * columnsPerFrame, stripRows);
    for (size_t i = 0; i < strip.greys.size(); ++i) values[0].cells[i] = strip.greys[i] * (fullChannel / channelSteps);
    for (size_t i = 0; i < layerCount; ++i) {
        const LayerPlan& layer = lineLayers[i];
        const Table& input = values[i];
        Table& output = values[i + 1];
        const int frames = framesOf(layer, input), places = frames / layer.tapStep * layer.rowsMade();
        patches[i].reset(places, layer.inputs());
        overPatches(layer, frames, [&](int patch, int from, int count) {
            std::copy_n(&input.cells[size_t(from)], count, &patches[i].cells[size_t(patch)]);
        });
        // Such a layer only learns what to add, and its output must have the shape of its input.
        if (layer.addsToInput)
            output = input;
        else
            output.reset(places, layer.outputs);
        addProduct(patches[i], network[i].weights, output);
        const float* biases = network[i].biases.row(0);
        // Layers on the way are held between 0 and the full channel. The last one may go below 0,
        // as its answers are still to become chances.
        const float least = i + 1 < layerCount ? 0 : -1000, most = i + 1 < layerCount ? fullChannel : 1000;
        for (int place = 0; place < places; ++place)
            for (int k = 0; k < layer.outputs; ++k)
                output.row(place)[k] = std::min(std::max(output.row(place)[k] + biases[k], least), most);
    }
}

void Lessons::passBlameBack(const LineWeights& network) {
    for (size_t i = layerCount; i-- > 0;) {
        const LayerPlan& layer = lineLayers[i];
        addTurnedProduct(patches[i], blame, slopes[i].weights);
        for (int place = 0; place < blame.rows; ++place)
            for (int k = 0; k < layer.outputs; ++k) slopes[i].biases.row(0)[k] += blame.row(place)[k];
        // Layers before `firstLayer` are left as they are, so nothing needs to reach them.
        if (i == firstLayer) break;
        patchBlame.reset(blame.rows, layer.inputs());
        addProduct(blame, network[i].turnedWeights, patchBlame);
        const Table& input = values[i];
        if (layer.addsToInput)
            inputBlame = blame;
        else
            inputBlame.reset(input.rows, input.columns);
        // Neighbouring patches overlap, so a cell gathers blame from each place that saw it.
        overPatches(layer, framesOf(layer, input), [&](int patch, int from, int count) {
            for (int k = 0; k < count; ++k) inputBlame.cells[size_t(from + k)] += patchBlame.cells[size_t(patch + k)];
        });
        // Where the layer before was cut to its limit, a small change of its sums alters nothing,
        // so no blame goes on.
        for (size_t k = 0; k < input.cells.size(); ++k)
            inputBlame.cells[k] = (input.cells[k] > 0) & (input.cells[k] < fullChannel) ? inputBlame.cells[k] : 0;
        std::swap(blame, inputBlame);
    }
}

void Lessons::learn(const LineWeights& network, const PrintedLine& line) {
    answer(network, line.strip);
    Table& chances = values.back();
    turnIntoChances(chances);
    // The slope of the loss by the last answers is the chance minus its share of the ways;
    // blameChances takes off the second part.
    blame = chances;
    const std::optional<double> lineLoss = Spreadings(chances, line.labels).blameChances(blame);
    // Such a line leaves slopes, loss and characters untouched.
    if (!lineLoss) return;
    loss += *lineLoss;
    characters += double(line.labels.size());
    // What nobody could read would shout down all the rest.
    const float share = float(std::min(1.0, 0.6 * double(line.labels.size() + 4) / std::max(*lineLoss, 1e-9)));
    // A line of 10 labels with a loss of 42 counts by 0.6 * 14 / 42 = 0.2. Only its slopes shrink;
    // `loss` has been given the full amount.
    for (float& cell : blame.cells) cell *= share;
    passBlameBack(network);
}

}
