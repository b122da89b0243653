// How long one letter takes: its pattern, its features and a network over them.
#include "classify/CharFeatures.h"
#include "classify/CharLookups.h"
#include "classify/IntegerNetwork.h"
#include "classify/RasterNormaliser.h"
#include "classify/TemplateSearch.h"
#include "imaging/RasterShaping.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <random>

namespace {

// A letter 'e' at the size of 12 point print.
ByteRaster letter() {
    ByteRaster raster = blankRaster(26, 30);
    for (int y = 0; y < raster.height; ++y)
        for (int x = 0; x < raster.width; ++x) {
            const double radius = std::hypot((x - 12.5) / 13, (y - 14.5) / 15);
            const bool isBar = std::abs(y - 14) < 2 && radius<1, isGap = x> 16 && y > 16 && y < 22;
            raster.row(y)[x] = isBar || (radius < 1 && radius > 0.7 && !isGap);
        }
    return raster;
}

void normaliseLetter(benchmark::State& state) {
    const ByteRaster source = letter();
    ByteRaster target = blankRaster(patternSide, patternSide);
    for (auto _ : state) benchmark::DoNotOptimize(Rn_Scale(source, target));
}
BENCHMARK(normaliseLetter);

void featuresAndNetwork(benchmark::State& state) {
    const ByteRaster source = letter();
    Network network = Nn_CreateNetwork(featureCount, 100, 76);
    CharFeatureVector features;
    int16_t input[featureCount];
    for (auto _ : state) {
        Cls_ComputeCharFeatures(source, features);
        for (int i = 0; i < featureCount; ++i) input[i] = int16_t(2 * features[i]);
        benchmark::DoNotOptimize(Nn_Evaluate(input, network));
    }
}
BENCHMARK(featuresAndNetwork);

// Rings, bars and crosses of all sizes: smooth strokes, as letters have.
ShapePattern stroke(std::mt19937& random) {
    std::uniform_real_distribution<double> number(0, 1);
    const double x0 = 12 * number(random), y0 = 12 * number(random), radius = 2 + 6 * number(random);
    const double slope = 4 * number(random) - 2, offset = 12 * number(random);
    ByteRaster raster = blankRaster(patternSide, patternSide);
    for (int y = 0; y < patternSide; ++y)
        for (int x = 0; x < patternSide; ++x)
            raster.row(y)[x] =
                std::abs(std::hypot(x - x0, y - y0) - radius) < 1.5 || std::abs(x - slope * (y - 6) - offset) < 1.5;
    return patternOf(raster);
}

void searchTemplates(benchmark::State& state) {
    std::mt19937 random(1);
    ShapeTemplates table;
    for (int i = 0; i < 14000; ++i) {
        const int code = 'a' + i % 26, aspect = 4 + i % 8;
        const uint8_t allowance = uint8_t(10 + random() % 50);
        table.add({uint16_t(code), false, false, allowance, uint8_t(aspect), 1, 0, false}, stroke(random));
    }
    for (int code = 'a'; code <= 'z'; ++code) activeChars[code].known = true;
    MatchQuery query{stroke(random), 26, 30, 110, false};
    std::vector<TemplateMatch> matches;
    for (auto _ : state) {
        matches.clear();
        Tm_SearchTable(table, query, {8, 1, 1, 51, 400, 0}, matches);
        benchmark::DoNotOptimize(matches.data());
    }
}
BENCHMARK(searchTemplates);

}
