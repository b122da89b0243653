#pragma once

// The steps of a pass over the page image, beside those that the control knows (RunControl.h).

#include "engine/RunControl.h"

namespace PassFlag {
enum : uint32_t {
    DropPictureInk = 0x2, // from the page image, while the length of runs is measured
    StrongCleaning = 0x200,
    MayLowerQuality = 0x20000, // when the edges of the print say so
    MeasureRegions = 0x400000,
    SkipLayout = 0x800000,
    KeepPictureSpecks = 0x1000000,
    FaxLine = 0x2000000 // looked for alone; with PageMeasure, smooth edges lower the quality, too
};
}
