/*
 * Tells thin print from thick by the lengths of the runs of ink, and derives from it how
 * components are connected. The class lives in the engine state, so the page has to be classified
 * before isThinPrint can answer for it.
 */
#include "pipeline/wholepage/RunClass.h"

#include "engine/EngineState.h"
#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/ReducedMask.h"
#include "imaging/components/ConnectedComponents.h"

#include <algorithm>
#include <numeric>
#include <vector>

bool isThinPrint() { return Eng_GetState(State::RunClass) == RunClass::ThinPrint; }

int connectivityOfPrint() { return isThinPrint() || readsPoorPrint() ? Connectivity::Eight : Connectivity::Four; }

void Pg_ClassifyRunHistogram(Bitmap& page, const Bitmap& pictures, const ReductionShifts& shifts,
                             bool dropsPictureInk) {
    constexpr int mostClasses = 21, rowStep = 3;
    // At 300 dpi there are six entries, and the last one counts all runs of five pixels or more.
    // Entry 0 stays out of the sum below.
    std::vector<uint32_t> lengths(std::min(Eng_Page().xDpi / 100 + 2, mostClasses) + 1);
    const bool hasPictures = pictures && !Bm_IsEmpty(pictures);
    // Without a copy the picture ink is taken from the caller's page itself.
    Bitmap copy = hasPictures && !dropsPictureInk ? copyOf(page) : Bitmap();
    Bitmap& print = copy ? copy : page;
    if (hasPictures) Bm_CombineReducedMask(print, pictures, shifts.x, shifts.y, RasterCode::AndNot);
    Bm_RunHistogram(print, lengths, {.step = rowStep, .gathersLongRuns = true});
    const int64_t all = std::accumulate(lengths.begin() + 1, lengths.end(), int64_t(0));
    constexpr int shareOfThickPrint = 57; // percent
    // A page without runs counts as thin, since 0 is not above 0.
    const bool isThick = int64_t(100) * lengths.back() > shareOfThickPrint * all;
    Eng_SetState(State::RunClass, isThick ? RunClass::ThickPrint : RunClass::ThinPrint);
}
