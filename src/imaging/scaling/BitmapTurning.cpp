#include "imaging/scaling/BitmapTurning.h"

#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/scaling/QuarterTurn.h"

namespace {

using Turn = int(IpState&, const ImageRows& destination, const ImageRows& source, int depth);

Bitmap turned(const Bitmap& source, Turn* turn) {
    Bitmap result = Bm_Create(source.height, source.width, source.margins);
    if (result) turn(Ip_State(), imageRows(result), imageRows(source), 1);
    return result;
}

}

Bitmap Bm_RotateOrtho1(const Bitmap& source) { return turned(source, Ip_RotateOrtho1); }
Bitmap Bm_RotateOrtho2(const Bitmap& source) { return turned(source, Ip_RotateOrtho2); }
