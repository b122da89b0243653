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
// of numbers, and patterns in pictures, may look otherwise, and the gaps between a poster's letters are too wide to
// tell.
bool hasLinesAcross(const Bitmap& page) {
    constexpr int widestGap = 2;  // wider ones close between lines, too
    constexpr int fewWords = 100; // pixels that closing their gaps adds
    const int64_t unclosedAcross = inkAcross(page, 0), unclosedDown = inkDown(page, 0);
    for (int gap = 1; gap <= widestGap; ++gap) {
        const int64_t gainAcross = inkAcross(page, gap) - unclosedAcross, gainDown = inkDown(page, gap) - unclosedDown;
        if (2 * gainDown < gainAcross) return true;
        if (gainDown > 2 * gainAcross + fewWords) return false;
    }
    return false;
}

// Among music or pictures they are few of the pieces, and a poster's are larger than others.
bool hasLettersDownwards() {
    constexpr int fewest = 6, leastShare = 5;
    for (const int dpi : {Eng_Page().yDpi, 4 * Eng_Page().yDpi}) {
        const LettersInLines letters = findLettersInLines(Eng_PageImage(), dpi, Print::Dark, leastShare);
        if (std::max(letters.across, letters.down) >= fewest) return letters.down > 2 * letters.across;
    }
    return false;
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
    standsUpright = hasLinesAcross(large) || !hasLettersDownwards();
    if (!Bm_IsEmpty(large)) Pg_StoreOrientation(standsUpright ? PageOrientation::Upright : PageOrientation::OnItsSide);
    return !standsUpright;
}
