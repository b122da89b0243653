/*
 * Turns the page image by a quarter or a half and hands it to the engine, with true for the
 * quarter turns, which exchange width and height. Any value but a single turn flag leaves the page
 * alone.
 */
#include "engine/EngineResult.h"
#include "engine/ImagePools.h"
#include "engine/PageImage.h"
#include "engine/RunControl.h"
#include "imaging/scaling/BitmapTurning.h"
#include "pipeline/PipelineHooks.h"

int Pg_OrientInputImage(uint32_t turn) {
    const ImageLevelScope level(ImageLevel::Engine);
    const Bitmap& page = Eng_PageImage();
    switch (turn) {
    case RunFlag::TurnClockwise: Eng_TurnedPageImage(Bm_RotateOrtho1(page), true); break;
    case RunFlag::TurnCounterClockwise: Eng_TurnedPageImage(Bm_RotateOrtho2(page), true); break;
    case RunFlag::TurnHalf: Eng_TurnedPageImage(Bm_RotateHalf(page), false); break;
    default: return Result::BadImageArgument; // more than one
    }
    return Result::Ok;
}
