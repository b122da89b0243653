// How long one letter takes: its pattern, its features and a network over them.
#include "bridge/module/ByteStreams.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/LanguageSets.h"
#include "classify/networks/IntegerNetwork.h"
#include "classify/templates/CharFeatures.h"
#include "classify/templates/RasterNormaliser.h"
#include "classify/templates/ShapePattern.h"
#include "classify/templates/TemplateMatcher.h"
#include "control/ModuleHooks.h"
#include "engine/MemoryPools.h"
#include "engine/Parameters.h"
#include "imaging/bitmap/RasterShaping.h"
#include "text/SChunk.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <string>

namespace {

// A letter 'e' at the size of 12 point print.
ByteRaster letter() {
    // The ellipse below has its centre at (12.5, 14.5), the middle of these 26 by 30 pixels.
    ByteRaster raster = blankRaster(26, 30);
    for (int y = 0; y < raster.height; ++y)
        for (int x = 0; x < raster.width; ++x) {
            // The distance from the centre, scaled so that the outline of the ellipse lies at 1
            // both ways.
            const double radius = std::hypot((x - 12.5) / 13, (y - 14.5) / 15);
            // The bar covers rows 13 to 15 across the whole ellipse. The gap, columns from 17 on
            // in rows 17 to 21, opens the ring at the lower right and so makes an e of it.
            const bool isBar = std::abs(y - 14) < 2 && radius<1, isGap = x> 16 && y > 16 && y < 22;
            // The ring is the outer 30 percent of the radius. The gap cuts the ring but not the
            // bar.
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
    // Made once before the loop, so only computing the features and evaluating the network are
    // measured.
    Network network = Nn_CreateNetwork(featureCount, 100, 76);
    CharFeatureVector features;
    int16_t input[featureCount];
    for (auto _ : state) {
        Cls_ComputeCharFeatures(source, features);
        // The doubled feature has to fit into 16 bits: up to 16383 it keeps its value.
        for (int i = 0; i < featureCount; ++i) input[i] = int16_t(2 * features[i]);
        benchmark::DoNotOptimize(Nn_Evaluate(input, network));
    }
}
BENCHMARK(featuresAndNetwork);

void matchTemplates(benchmark::State& state) {
    // The setup runs once and in this order, ending with the knowledge files, before anything is
    // measured.
    Eng_SetParamDefaults();
    Mem_Startup(-1, 0);
    Eng_RegisterModulePools();
    Lang_Startup();
    for (const char* name : {"/latin1.shp", "/english.lng"}) {
        CIoFileObj file;
        if (!file.Open(std::string(KNOWLEDGE_DIR) + name, FileMode::Read)) return state.SkipWithError("no knowledge");
        // The letter behind the slash tells the two files apart: 'l' is the shape file, anything
        // else is loaded as a language. Another file in the list has to fit this test.
        if (name[1] == 'l')
            Lang_LoadShapeFile(*file.callbacks());
        else
            Lang_LoadLanguageFile(*file.callbacks());
    }
    ByteRaster raster = letter();
    // The chunk points to the raster, which therefore has to live as long as the chunk does.
    SChunk chunk{.box = wholeOf(raster), .raster = &raster, .pieces = 1};
    for (auto _ : state) {
        // A new list in each pass, so that candidates of earlier passes do not pile up in it.
        CandidateList list;
        benchmark::DoNotOptimize(Cls_MatchTemplates(list, &chunk, nullptr, Visit::First));
    }
}
BENCHMARK(matchTemplates);

}
