// The page run of a page of text: A4, 300 dpi.

#include "control/EngineApi.h"
#include "control/PageRun.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "tools/PrintedPage.h"

#include <benchmark/benchmark.h>

namespace {

std::string pageOfText() {
    std::string text;
    // The sentence has 80 characters, so the loop stops after 57 of them, at 4,560 characters.
    while (text.size() < 4500)
        text += "It was a long page, and every line of it was full from one margin to the other. ";
    return text;
}

// Leaves the engine started, with a session and a page in it. A benchmark that calls this has to
// end with D_ShutdownIcr.
void giveA4Page() {
    constexpr int a4Width = 2480, a4Height = 3508;
    const hostara::BitImage printed =
        printPage(pageOfText(), {.font = "/usr/share/fonts/truetype/dejavu/DejaVuSerif.ttf", .widthInches = 7}).image;
    D_StartupIcr({});
    D_StartSession();
    Eng_SetPageImage(Bm_Create(a4Width, a4Height));
    PageGeometry& page = Eng_EditPage();
    // The new page is made from its size in pixels alone, so the resolution has to be taken over
    // from the print.
    page.xDpi = page.yDpi = printed.xDpi;
    // Whole printed rows are copied and only the height is limited, so the print must stay
    // narrower than the page, as its 7 inches do.
    for (int y = 0; y < std::min(printed.height, a4Height); y++)
        std::copy_n(printed.rows.begin() + ptrdiff_t(y) * printed.bytesPerRow, printed.bytesPerRow,
                    page.rows.first + y * page.rows.bytesPerRow);
}

void PageRun(benchmark::State& state) {
    giveA4Page();
    for (auto _ : state) {
        // Set before each run, so that it holds for every pass whatever a run leaves in it.
        Eng_RunControl().mayReusePage = false;
        Eng_RunPage();
    }
    D_ShutdownIcr();
}
void FindRegions(benchmark::State& state) {
    giveA4Page();
    for (auto _ : state)
        if (Eng_RunPageGuarded(RunFlag::FindRegions | RunFlag::FindDrawings | RunFlag::SearchInverted))
            state.SkipWithError("no regions");
    D_ShutdownIcr();
}

BENCHMARK(FindRegions)->Unit(benchmark::kMillisecond);
BENCHMARK(PageRun)->Unit(benchmark::kMillisecond);

} // namespace
