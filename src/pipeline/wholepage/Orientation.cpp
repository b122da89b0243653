#include "engine/EngineState.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/PageTests.h"
#include "pipeline/PipelineHooks.h"
#include "repair/LettersInLines.h"

#include <algorithm>

namespace {

bool standsUpright = true;

// The ink of long runs once gaps of up to so many pixels are closed
template<class Close, class Open> int64_t inkOfRuns(const Bitmap& page, int gap, Close closed, Open opened) {
    constexpr int shortestRun = 20;
    return Bm_CountPixels(opened(closed(page, gap + 1), shortestRun));
}
int64_t inkAcross(const Bitmap& page, int gap) { return inkOfRuns(page, gap, closedH, openedH); }
int64_t inkDown(const Bitmap& page, int gap) { return inkOfRuns(page, gap, closedV, openedV); }

// Letters of a line stand closer together than lines do: closing their gaps makes longer runs along the lines. Columns
// of numbers, and patterns in pictures, may look otherwise.
bool mayHaveLinesDownwards(const Bitmap& page) {
    constexpr int widestGap = 5;
    constexpr int fewWords = 100; // pixels that closing their gaps adds
    const int64_t unclosedAcross = inkAcross(page, 0), unclosedDown = inkDown(page, 0);
    for (int gap = 1; gap <= widestGap; ++gap) {
        const int64_t gainAcross = inkAcross(page, gap) - unclosedAcross, gainDown = inkDown(page, gap) - unclosedDown;
        if (2 * gainDown < gainAcross) return false;
        if (gainDown > 2 * gainAcross + fewWords) return true;
    }
    return false;
}

bool hasLettersDownwards() {
    constexpr int fewest = 6;
    const int dpi = Eng_Page().yDpi;
    LettersInLines letters = findLettersInLines(Eng_PageImage(), dpi, Print::Dark);
    const auto areFew = [&] { return std::max(letters.across, letters.down) < fewest; };
    if (areFew()) letters = findLettersInLines(Eng_PageImage(), 4 * dpi, Print::Dark); // a poster's are larger
    if (areFew()) letters = findLettersInLines(Eng_PageImage(), dpi, Print::Dark, 5);  // among music or pictures
    return letters.down >= fewest && letters.down > 2 * letters.across;
}

} // namespace

void Pg_SetOrientationFlag() { standsUpright = true; }
void Pg_ClearOrientationFlag() { standsUpright = false; }
bool Pg_GetOrientationFlag() { return standsUpright; }

void Pg_StoreOrientation(int orientation) {
    standsUpright = orientation == PageOrientation::Upright;
    Eng_SetState(State::Orientation, orientation);
}

bool Pg_TestOrientation(const Bitmap& large) {
    standsUpright = !(mayHaveLinesDownwards(large) && hasLettersDownwards());
    if (!Bm_IsEmpty(large)) Pg_StoreOrientation(standsUpright ? PageOrientation::Upright : PageOrientation::OnItsSide);
    return !standsUpright;
}
