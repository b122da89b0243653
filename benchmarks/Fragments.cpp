// From a page's ink to its text lines: A4, 300 dpi.

#include "fragments/PageForTest.h"
#include "fragments/RegionGroups.h"
#include "tools/PrintedPage.h"

#include <benchmark/benchmark.h>

namespace {

// About 5,000 characters.
void findLines(benchmark::State& state) {
    // Each sentence has 43 characters besides its number, so the 120 of them come to 5,410
    // characters.
    std::string text;
    for (int i = 0; i < 120; ++i) text += "The quick brown fox jumps over " + std::to_string(i) + " lazy dogs. ";
    PageForTest page(
        printPage(text, {"/usr/share/fonts/truetype/liberation2/LiberationSerif-Regular.ttf", 10, 300, 6.5, 1.2})
            .image);
    const int zone = page.addZone();
    size_t lines = 0;
    // Clearing the groups belongs to the timed pass, so its cost is in the figure too. The counter
    // shows the lines of the last pass.
    for (auto _ : state) {
        Grp_ClearRegionGroups(zone);
        lines = Grp_GetRegionFragmentGroups(zone)->records.size();
    }
    state.counters["lines"] = double(lines);
}
BENCHMARK(findLines)->Unit(benchmark::kMillisecond);

}
