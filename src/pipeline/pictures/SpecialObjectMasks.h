#pragma once

// The areas of the page's fixed objects as images of half the middle scale, made on demand.

#include "imaging/bitmap/Bitmap.h"

// Without its object an image is false. Without pictures on the page both are blank.
struct SpecialObjectMasks {
    Bitmap pictureCandidates, pictures;
};

const SpecialObjectMasks& Pg_GetSpecialObjectMasks();
