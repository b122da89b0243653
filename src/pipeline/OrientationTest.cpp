#include "engine/EngineState.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/LettersInLines.h"
#include "pipeline/PageTests.h"
#include "pipeline/PipelineHooks.h"

#include <array>

namespace {

bool standsUpright = true;

constexpr int widestGap = 5, shortestRun = 20;
// The ink of long runs once gaps of up to 0, 1, 2, ... pixels are closed
using RunInk = std::array<int64_t, widestGap + 1>;

template<class Close, class Open> RunInk inkOfRuns(const Bitmap& page, Close closed, Open opened) {
    RunInk ink;
    for (int gap = 0; gap <= widestGap; ++gap)
        ink[size_t(gap)] = Bm_CountPixels(opened(closed(page, gap + 1), shortestRun));
    return ink;
}

// Letters of a line stand closer together than lines do: closing their gaps makes longer runs along the lines. Columns
// of numbers, and patterns in pictures, may look otherwise.
bool mayHaveLinesDownwards(const Bitmap& page) {
    constexpr int fewWords = 100; // pixels that closing their gaps adds
    const RunInk across = inkOfRuns(page, closedH, openedH), down = inkOfRuns(page, closedV, openedV);
    for (size_t gap = 1; gap < across.size(); ++gap) {
        const int64_t gainAcross = across[gap] - across[0], gainDown = down[gap] - down[0];
        if (2 * gainDown < gainAcross) return false;
        if (gainDown > 2 * gainAcross + fewWords) return true;
    }
    return false;
}

bool hasLettersDownwards() {
    constexpr int fewest = 6;
    const LettersInLines letters = findLettersInLines(Eng_PageImage(), Eng_Page().yDpi, Print::Dark);
    return letters.down >= fewest && letters.down > 2 * letters.across;
}

} // namespace

void Pg_SetOrientationFlag() { standsUpright = true; }
void Pg_ClearOrientationFlag() { standsUpright = false; }
bool Pg_GetOrientationFlag() { return standsUpright; }

bool Pg_TestOrientation(const Bitmap& large) {
    standsUpright = !(mayHaveLinesDownwards(large) && hasLettersDownwards());
    if (!Bm_IsEmpty(large))
        Eng_SetState(State::Orientation, standsUpright ? PageOrientation::Upright : PageOrientation::OnItsSide);
    return !standsUpright;
}
