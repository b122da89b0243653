// How long one step over an A4 page of text at 300 dpi takes.
#include "host/HostPage.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/LineMorphology.h"
#include "imaging/bitmap/Morphology.h"
#include "imaging/bitmap/SeedFill.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/runs/RunSmoothing.h"
#include "imaging/scaling/BitmapTurning.h"
#include "imaging/scaling/Scaling.h"
#include "imaging/scaling/SkewDetection.h"
#include "imaging/scaling/SmallAngleRotation.h"
#include "tools/PrintedPage.h"

#include <benchmark/benchmark.h>

namespace {

// A4 is 8.27 by 11.69 inches, which gives these sizes at 300 dpi. The width is a multiple of 8, so
// a row of pixels fills exactly 310 bytes.
constexpr int dpi = 300, pageWidth = 2480, pageHeight = 3508;

// A full page of small print.
const Bitmap& textPage() {
    // Made at the first call and then shared by the benchmarks here. It is constant, so a
    // benchmark that changes its page has to work on a clone.
    static const Bitmap page = [] {
        std::string text;
        for (int i = 0; i < 400; ++i) text += "The quick brown fox jumps over " + std::to_string(i) + " lazy dogs. ";
        const PrintedPage printed =
            printPage(text, {"/usr/share/fonts/truetype/liberation2/LiberationSerif-Regular.ttf", 10, dpi, 7.2, 1.2});
        Bitmap made = Bm_Create(pageWidth, pageHeight);
        // The printed picture may be larger or smaller than the page, so the copy stops at the
        // smaller size both ways. Without the limits a wide or long print would be written past
        // the rows of the page.
        const int rowBytes = std::min(printed.image.bytesPerRow, pageWidth / 8);
        for (int y = 0; y < std::min(pageHeight, printed.image.height); ++y)
            std::memcpy(made.row(y), printed.image.rows.data() + size_t(y) * printed.image.bytesPerRow, rowBytes);
        return made;
    }();
    return page;
}

// Runs an operation from the page into another image, which is smaller by the factor.
template<class Operation> void measure(benchmark::State& state, Operation operation, int reduction = 1) {
    // Fetched before the loop, so that printing the text, which happens at the first call, is
    // never part of a measured time.
    const Bitmap& page = textPage();
    // Whole division: a reduction of 8 gives 310 by 438 pixels, and the last 4 rows of the 3508
    // have no row of their own in the result.
    Bitmap result = Bm_Create(pageWidth / reduction, pageHeight / reduction);
    for (auto _ : state) {
        operation(page, result);
        // Makes the compiler assume that the result is read, so it cannot drop the writes of an
        // operation whose output nobody looks at.
        benchmark::ClobberMemory();
    }
}

void copy(benchmark::State& state) {
    measure(state, [](auto& page, auto& result) { Bm_RasterOp(page, result, RasterCode::Copy); });
}

void countPixels(benchmark::State& state) {
    // Nothing is written to the result here. The count itself has to be kept alive, or the call
    // could be optimised away.
    measure(state, [](auto& page, auto&) { benchmark::DoNotOptimize(Bm_CountPixels(page)); });
}

void erode3x3(benchmark::State& state) {
    measure(state, [](auto& page, auto& result) { Bm_ErodeStrel(page, result, fixedElement(FixedElement::Square3)); });
}

void erodeCross(benchmark::State& state) {
    measure(state, [](auto& page, auto& result) { Bm_ErodeStrel(page, result, fixedElement(FixedElement::Cross3)); });
}

void closeLineH(benchmark::State& state) {
    measure(state, [](auto& page, auto& result) { Bm_CloseLineH(page, result, 60); });
}

void closeLineV(benchmark::State& state) {
    measure(state, [](auto& page, auto& result) { Bm_CloseLineV(page, result, 39); });
}

void fillGapsV(benchmark::State& state) {
    measure(state, [](auto& page, auto& result) { Bm_FilterRunsV(page, result, 10, Outside::Blank); });
}

void reduce2(benchmark::State& state) {
    // The last 2 is for measure and halves the result both ways; the 2 inside the call is an
    // argument of the operation. The two are independent and must not be confused when one is
    // changed.
    measure(
        state, [](auto& page, auto& result) { Bm_ThreshReduce2(page, result, 2); }, 2);
}

void reduce8(benchmark::State& state) {
    measure(
        state, [](auto& page, auto& result) { Bm_ThreshReduce8(page, result, 1, 1, 1); }, 8);
}

// Of the letters with thick strokes.
void seedFill(benchmark::State& state) {
    // Both images are filled before they are read: the seed once by the erosion below, the mask by
    // a copy in each pass.
    Bitmap seed = Bm_Clone(textPage(), false), mask = Bm_Clone(textPage(), false);
    Bm_ErodeStrel(textPage(), seed, fixedElement(FixedElement::Square4));
    measure(state, [&](auto& page, auto& result) {
        // The copy into the mask is measured together with the fill, so this time includes about
        // what the copy benchmark shows.
        Bm_RasterOp(page, mask, RasterCode::Copy);
        Bm_SeedFill(seed, mask, result, FillMode::Connected8);
    });
}

void fillHoles(benchmark::State& state) {
    measure(state, [](auto& page, auto& result) { Bm_SeedFillFrom(page, result, FillMode::Connected8); });
}

// The extracting function is a template argument, so the same body measures both ways to find
// components and the counter lets their results be compared.
template<auto extract> void components(benchmark::State& state) {
    int found = 0, code;
    measure(state, [&](auto& page, auto&) {
        // Set back in each pass, so that the counter tells the components of one page and not the
        // sum over the passes.
        found = 0;
        extract(
            imageRows(page), {Connectivity::Eight}, [&](const FoundComponent&) { return ++found, 0; }, code);
    });
    state.counters["components"] = found;
}

void runHistogram(benchmark::State& state) {
    // One histogram serves all the passes, so its allocation is not measured.
    std::vector<uint32_t> histogram(100);
    measure(state, [&](auto& page, auto&) { Bm_RunHistogram(page, histogram); });
}

void verticalRunHistogram(benchmark::State& state) {
    std::vector<uint32_t> histogram(100);
    measure(state, [&](auto& page, auto&) { Bm_RunHistogram2(page, histogram); });
}

void quarterTurn(benchmark::State& state) {
    // The turned page comes back as a new image, so making it is part of the time and the result
    // of measure stays unused.
    measure(state, [](auto& page, auto&) { benchmark::DoNotOptimize(Bm_RotateOrtho1(page).data); });
}

// The page is tilted by so many hundredths of a degree.
void detectSkew(benchmark::State& state) {
    // The rotation works on the rows that it is given, so it needs a copy to leave the shared page
    // upright. It runs before the loop and is not measured.
    Bitmap tilted = Bm_Clone(textPage(), true);
    // Angles are counted in 32768 parts of a full turn. 130 hundredths of a degree become 130 *
    // 32768 / 36000 = 118 parts, which the counter below turns back into 1.296 degrees; the
    // rounding is toward zero.
    Ip_RotateSmallAngle(Ip_State(), imageRows(tilted), int(state.range(0)) * 32768 / 36000, dpi, dpi);
    int angle = 0, confidence = 0;
    for (auto _ : state) Ip_DetectSkew(Ip_State(), imageRows(tilted), 4, dpi, dpi, angle, confidence);
    state.counters["degrees"] = angle * 360 / 32768.0;
    state.counters["confidence"] = confidence;
}

void straighten(benchmark::State& state) {
    // A copy, because the rotation changes the rows in place and the other benchmarks need the
    // page as it was printed.
    Bitmap page = Bm_Clone(textPage(), true);
    // 100 parts of the 32768 in a full turn are about 1.1 degrees.
    for (auto _ : state) Ip_RotateSmallAngle(Ip_State(), imageRows(page), 100, dpi, dpi);
}

BENCHMARK(copy)->Unit(benchmark::kMillisecond);
BENCHMARK(countPixels)->Unit(benchmark::kMillisecond);
BENCHMARK(erode3x3)->Unit(benchmark::kMillisecond);
BENCHMARK(erodeCross)->Unit(benchmark::kMillisecond);
BENCHMARK(closeLineH)->Unit(benchmark::kMillisecond);
BENCHMARK(closeLineV)->Unit(benchmark::kMillisecond);
BENCHMARK(fillGapsV)->Unit(benchmark::kMillisecond);
BENCHMARK(reduce2)->Unit(benchmark::kMillisecond);
BENCHMARK(reduce8)->Unit(benchmark::kMillisecond);
BENCHMARK(seedFill)->Unit(benchmark::kMillisecond);
BENCHMARK(fillHoles)->Unit(benchmark::kMillisecond);
BENCHMARK(components<Ip_BoundBoxes1>)->Unit(benchmark::kMillisecond);
BENCHMARK(components<Ip_CcRuns1>)->Unit(benchmark::kMillisecond);
BENCHMARK(runHistogram)->Unit(benchmark::kMillisecond);
BENCHMARK(verticalRunHistogram)->Unit(benchmark::kMillisecond);
BENCHMARK(quarterTurn)->Unit(benchmark::kMillisecond);
// The tilts are 0, 1.3 and -7 degrees, each reported as a benchmark of its own.
BENCHMARK(detectSkew)->Arg(0)->Arg(130)->Arg(-700)->Unit(benchmark::kMillisecond);
BENCHMARK(straighten)->Unit(benchmark::kMillisecond);

}
