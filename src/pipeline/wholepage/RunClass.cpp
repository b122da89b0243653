#include "pipeline/wholepage/RunClass.h"

#include "engine/EngineState.h"
#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/ReducedMask.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace {

constexpr int rowStep = 3;

void addRunLengths(const Bitmap& image, std::vector<uint32_t>& lengths) {
    Bm_RunHistogram(image, lengths, {.step = rowStep, .gathersLongRuns = true});
}

// Leaves the page as it is. Only a few rows at a time are copied.
void addRunLengthsOutside(const Bitmap& pictures, const Bitmap& page, const ReductionShifts& shifts,
                          std::vector<uint32_t>& lengths) {
    constexpr int bandRows = rowStep * 64; // whole rows of the mask
    for (int first = 0; first < page.height; first += bandRows) {
        const int rows = std::min(bandRows, page.height - first);
        Bitmap band = copyOf(Bm_NewBandView(page, page.margins.top + first, rows));
        const int maskRow = first >> shifts.y, maskRows = std::min(bandRows >> shifts.y, pictures.height - maskRow);
        if (maskRows > 0)
            Bm_CombineReducedMask(band, Bm_NewBandView(pictures, pictures.margins.top + maskRow, maskRows), shifts.x,
                                  shifts.y, RasterCode::AndNot);
        addRunLengths(band, lengths);
    }
}

} // namespace

void Pg_ClassifyRunHistogram(Bitmap& page, const Bitmap& pictures, const ReductionShifts& shifts,
                             bool dropsPictureInk) {
    constexpr int mostClasses = 21;
    std::vector<uint32_t> lengths(std::min(Eng_Page().xDpi / 100 + 2, mostClasses) + 1);
    const bool hasPictures = pictures && !Bm_IsEmpty(pictures);
    if (hasPictures && dropsPictureInk) Bm_CombineReducedMask(page, pictures, shifts.x, shifts.y, RasterCode::AndNot);
    if (hasPictures && !dropsPictureInk)
        addRunLengthsOutside(pictures, page, shifts, lengths);
    else
        addRunLengths(page, lengths);
    const int64_t all = std::accumulate(lengths.begin() + 1, lengths.end(), int64_t(0));
    constexpr int shareOfThickPrint = 57; // percent
    const bool isThick = int64_t(100) * lengths.back() > shareOfThickPrint * all;
    Eng_SetState(State::RunClass, isThick ? RunClass::ThickPrint : RunClass::ThinPrint);
}
