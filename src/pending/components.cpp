#include "imaging/BitmapMeasures.h"

// Refused: no image.
Bitmap Bm_RotateOrtho1(const Bitmap&) { return {}; }
Bitmap Bm_RotateOrtho2(const Bitmap&) { return {}; }
