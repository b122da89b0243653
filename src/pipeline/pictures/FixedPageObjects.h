#pragma once

// Three objects of the page that carry masks. They are made anew by every pass over the page.

#include "pipeline/rulings/RulingMasks.h"

namespace FixedObject {
enum {
    Junctions = 2501, // where rulings meet: cut out of every zone
    PictureCandidates,
    Pictures
};
}

// With the rectangles of the vertical rulings. Where no rulings meet there is no such object.
void Pg_RecreatePageObject2501(const RulingMasks&, const RectList& rulingRects, const ReductionShifts&);
void Pg_CreateSpecialObjects(const Bitmap& pictureCandidates, const Bitmap& pictures, const ReductionShifts&);
