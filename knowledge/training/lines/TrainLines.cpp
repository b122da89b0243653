// Trains the line network on lines that it prints itself, each seen once.
//   train_lines [--script latin|greek-cyrillic] [--threads N] [--steps N] [--pace PERCENT] [--from NETWORK]
//               [--signs SIGNS] [--show N] TEXT WORDS NETWORK
// TEXT is what gatherText prints for that script, WORDS a list of English words such as american-english in
// /usr/share/dict. With --from an earlier network learns on, best at less than the full pace; that for the other
// scripts starts from the Latin one. With --signs it only learns to know these, within minutes, and answers all else as
// before. The Latin network learnt "€÷" so last, at a pace of 200: in 1000 steps with other signs beside them, which
// were then put back, and 500 more. With --show so many lines are written to NETWORK as a PGM image instead. Takes some
// five hours of processor time; the Latin network has learnt for twice as long. The result depends a little on the
// processor and on how the threads happen to share the lines.

#include "CodePage.h"
#include "Parallel.h"
#include "RunProgram.h"
#include "WeightSteps.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <sstream>
#include <utility>

namespace maker {

namespace {

constexpr int linesPerStep = 96, stepsPerReport = 250;

std::vector<FontEntry> learntFonts() {
    std::vector<FontEntry> fonts = fontsFor(readFontList(KNOWLEDGE_SOURCES "/fonts.txt"), FontUse::Train);
    const int families = fonts.back().family;
    for (FontEntry font : readFontList(KNOWLEDGE_SOURCES "/training/lines/fonts.txt")) {
        font.family += families;
        fonts.push_back(font);
    }
    return fonts;
}

void showLines(const LineTexts& texts, int count, const std::string& path) {
    constexpr int width = 520;
    const Typecase typecase(learntFonts());
    std::ofstream image(path);
    image << "P5 " << width << ' ' << count * stripRows << " 127\n";
    Dice dice(1);
    for (int i = 0; i < count; ++i) {
        const LineStrip strip = printLine(texts, typecase, dice).strip;
        for (int y = 0; y < stripRows; ++y)
            for (int x = 0; x < width; ++x)
                image.put(char(stripBlack - (x < strip.columns ? strip.greys[size_t(x * stripRows + y)] : 0)));
    }
}

// Up quickly, level for a while, then slowly down to nothing.
float paceAt(int step, int steps) {
    return std::min({float(step + 1) / 200, 1.0F, 1.3F * float(steps - step) / float(steps)});
}

void addSlopes(LayerWeights& sum, LayerWeights& part) {
    for (size_t i = 0; i < sum.weights.cells.size(); ++i)
        sum.weights.cells[i] += std::exchange(part.weights.cells[i], 0);
    for (size_t i = 0; i < sum.biases.cells.size(); ++i) sum.biases.cells[i] += std::exchange(part.biases.cells[i], 0);
}

void report(int step, std::vector<Lessons>& lessons) {
    double loss = 0, characters = 0;
    for (Lessons& part : lessons) {
        loss += std::exchange(part.loss, 0);
        characters += std::exchange(part.characters, 0);
    }
    std::cerr << "step " << step << ": loss " << loss / characters << " for each of " << characters << " characters\n";
}

// All other answers stay.
void keepToSigns(std::u32string_view signs, LineScript script, LayerWeights& slopes) {
    std::array<bool, lineClasses> mayLearn{};
    for (const char32_t sign : signs) mayLearn[size_t(lineClassOf(script, sign))] = true;
    for (Table* table : {&slopes.weights, &slopes.biases})
        for (size_t i = 0; i < table->cells.size(); ++i) table->cells[i] *= mayLearn[i % lineClasses];
}

// On paper they are some seven times rarer than in the lessons, and a 6 that becomes a € is worse than a lost €.
void makeRare(std::u32string_view signs, LineScript script, LineWeights& network) {
    for (const char32_t sign : signs) network.back().biases.row(0)[lineClassOf(script, sign)] -= 2;
}

void train(LineWeights network, const LineTexts& texts, int steps, float pace, const std::string& path,
           std::u32string_view signs) {
    const std::vector<FontEntry> fonts = learntFonts();
    std::vector<Typecase> typecases;
    for (int i = 0; i < threadCount; ++i) typecases.emplace_back(fonts);
    std::vector<Lessons> lessons(typecases.size());
    const size_t firstLayer = signs.empty() ? 0 : layerCount - 1;
    for (Lessons& part : lessons) part.firstLayer = firstLayer;
    const uint64_t seed = std::hash<std::string>()(fileOf(network)); // learning on, it sees other lines
    WeightSteps weightSteps;
    for (int step = 0; step < steps; ++step) {
        std::atomic<int> nextLine = 0;
        inParallel(threadCount, [&](size_t thread) {
            for (int line = nextLine++; line < linesPerStep; line = nextLine++) {
                Dice dice(Dice(seed + uint64_t(step * linesPerStep + line)).next());
                lessons[thread].learn(network, printLine(texts, typecases[thread], dice));
            }
        });
        inParallel(int(layerCount - firstLayer), [&](size_t fromLast) {
            const size_t layer = layerCount - 1 - fromLast;
            const LayerPlan& plan = lineLayers[layer];
            LayerWeights slopes{Table(plan.inputs(), plan.outputs), Table(1, plan.outputs)};
            for (Lessons& part : lessons) addSlopes(slopes, part.slopes[layer]);
            if (firstLayer) keepToSigns(signs, texts.script, slopes);
            weightSteps.step(layer, network[layer], slopes, pace * paceAt(step, steps));
        });
        if ((step + 1) % stepsPerReport != 0 && step + 1 < steps) continue;
        if (step + 1 == steps) makeRare(signs, texts.script, network);
        report(step + 1, lessons);
        std::ofstream(path, std::ios::binary) << fileOf(network);
    }
}

int run(int count, char** arguments) {
    std::map<std::string, std::string> options{{"--script", "latin"}, {"--threads", "0"}, {"--steps", "40000"},
                                               {"--pace", "100"},     {"--from", ""},     {"--show", "0"},
                                               {"--signs", ""}};
    int next = 1;
    for (; next + 1 < count && options.contains(arguments[next]); next += 2)
        options[arguments[next]] = arguments[next + 1];
    if (count - next != 3) throw std::runtime_error("wants TEXT WORDS NETWORK: see the top of TrainLines.cpp");
    setThreadCount(std::stoi(options["--threads"]));
    const LineScript script = options["--script"] == "latin" ? LineScript::Latin : LineScript::GreekAndCyrillic;
    const LineTexts texts(script, arguments[next], arguments[next + 1]);
    const std::u32string signs = fromUtf8(options["--signs"]);
    const std::string path = arguments[next + 2];
    if (const int shown = std::stoi(options["--show"])) return showLines(texts, shown, path), 0;
    Dice dice(1);
    std::ostringstream earlier;
    earlier << std::ifstream(options["--from"], std::ios::binary).rdbuf();
    train(options["--from"].empty() ? randomWeights(dice) : weightsOf(earlier.str()), texts,
          std::stoi(options["--steps"]), std::stof(options["--pace"]) / 100, path, signs);
    return 0;
}

}

}

int main(int count, char** arguments) { return maker::runProgram(count, arguments, maker::run); }
