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

enum class Lines { Across, Downwards, Unclear };

// Letters of a line stand closer together than lines do: closing their gaps makes longer runs along the lines. Columns
// of numbers, and patterns in pictures, may look otherwise.
Lines linesByGaps(const Bitmap& page, int narrowest, int widest) {
    constexpr int fewWords = 100; // pixels that closing their gaps adds
    const int64_t beforeAcross = inkAcross(page, narrowest - 1), beforeDown = inkDown(page, narrowest - 1);
    for (int gap = narrowest; gap <= widest; ++gap) {
        const int64_t across = inkAcross(page, gap) - beforeAcross, down = inkDown(page, gap) - beforeDown;
        if (across > 2 * down + fewWords) return Lines::Across;
        if (down > 2 * across + fewWords) return Lines::Downwards;
    }
    return Lines::Unclear;
}

// Among music or pictures they are few of the pieces, and a poster's are larger than others. A large word has too few
// of them, but wide gaps, which would close between the lines of a text.
bool hasLettersDownwards(const Bitmap& page) {
    constexpr int fewest = 6, leastShare = 5;
    LettersInLines letters;
    for (const int dpi : {Eng_Page().yDpi, 4 * Eng_Page().yDpi}) {
        letters = findLettersInLines(Eng_PageImage(), dpi, Print::Dark, leastShare);
        if (std::max(letters.across, letters.down) >= fewest) return letters.down > 2 * letters.across;
    }
    return letters.down > 2 * letters.across && linesByGaps(page, 3, 5) == Lines::Downwards;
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
    standsUpright = linesByGaps(large, 1, 2) == Lines::Across || !hasLettersDownwards(large);
    if (!Bm_IsEmpty(large)) Pg_StoreOrientation(standsUpright ? PageOrientation::Upright : PageOrientation::OnItsSide);
    return !standsUpright;
}
