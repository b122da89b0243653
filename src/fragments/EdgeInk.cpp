/*
 * Decides at the scale of the reduced page image whether a fragment lies off the dark ground. The
 * box is shifted down to that scale and its two side columns are tested first. Only if these are
 * not both dark are the fragment's own pixels counted over the dark ones. Without that image or
 * the region the answer is false.
 */
#include "fragments/EdgeInk.h"

#include "engine/RegionObject.h"
#include "fragments/ScanFragment.h"
#include "fragments/SpanChainRuns.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/runs/RunPainting.h"
#include "pipeline/lightprint/DarkGround.h"
#include "pipeline/wholepage/PageLevels.h"

namespace {

int inkOfColumn(const Bitmap& image, int column, int top, int bottom) {
    int ink = 0;
    for (int y = top; y <= bottom; y++) ink += Bm_TestPixel(image, column, y);
    return ink;
}

} // namespace

bool Pg_MeasureBoxEdgeInk(const ScanFragment& fragment) {
    const Bitmap& darkAreas = Pg_GetReducedPageImage();
    if (!darkAreas || !Obj_At(fragment.region)) return false;
    const int xShift = Pg_ScaleLevelX(1), yShift = Pg_ScaleLevelY(1);
    const int top = fragment.box.top >> yShift, bottom = fragment.box.bottom >> yShift;
    const auto isDark = [&](int column) {
        return 2 * inkOfColumn(darkAreas, column >> xShift, top, bottom) > bottom - top + 1;
    };
    if (isDark(fragment.box.left) && isDark(fragment.box.right)) return false;
    RunList runs;
    const int64_t pixels = Run_FromSpanChain(fragment, runs, xShift, yShift);
    // True below a quarter: of 40 reduced pixels, 9 on dark ground give true and 10 give false.
    return 4 * Pg_CountObjectRunPixels(&runs, darkAreas, 0, 0, 0, 0) < pixels;
}
