/*
 * Classes a page as thick or thin print by the share of its runs in the last histogram entry,
 * measured after the ink under pictures is masked out.
 */
#include "pipeline/RunClass.h"

#include "engine/EngineState.h"
#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/ReducedMask.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace {

std::vector<uint32_t> runLengths(const Bitmap& page) {
    constexpr int mostClasses = 21, rowStep = 3;
    // At 300 dpi this is 5, which gives entries 0 to 5.
    const int longest = std::min(Eng_Page().xDpi / 100 + 2, mostClasses);
    std::vector<uint32_t> lengths(longest + 1);
    Bm_RunHistogram(page, lengths, {.step = rowStep, .gathersLongRuns = true});
    return lengths;
}

} // namespace

void Pg_ClassifyRunHistogram(Bitmap& page, const Bitmap& pictures, const ReductionShifts& shifts,
                             bool dropsPictureInk) {
    Bitmap copy;
    Bitmap* measured = &page;
    if (pictures && !Bm_IsEmpty(pictures)) {
        // With dropsPictureInk the caller's page itself loses the ink; otherwise only a copy does.
        if (!dropsPictureInk) measured = &(copy = copyOf(page));
        Bm_CombineReducedMask(*measured, pictures, shifts.x, shifts.y, RasterCode::AndNot);
    }
    const std::vector<uint32_t> lengths = runLengths(*measured);
    const int64_t all = std::accumulate(lengths.begin() + 1, lengths.end(), int64_t(0));
    constexpr int shareOfThickPrint = 57; // percent
    // Of 100 runs, 58 in the last entry make thick print, 57 do not. No runs at all give thin
    // print.
    const bool isThick = int64_t(100) * lengths.back() > shareOfThickPrint * all;
    Eng_SetState(State::RunClass, isThick ? RunClass::ThickPrint : RunClass::ThinPrint);
}
