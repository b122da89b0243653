// How long one letter takes: its pattern, its features and a network over them.
#include "classify/CharFeatures.h"
#include "classify/IntegerNetwork.h"
#include "classify/RasterNormaliser.h"
#include "classify/ShapePattern.h"
#include "imaging/RasterShaping.h"

#include <benchmark/benchmark.h>

#include <cmath>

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

}
