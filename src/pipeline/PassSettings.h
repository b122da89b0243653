#pragma once

// What one pass of the page pipeline measures with: everything that depends on the page's resolution, and how specks
// are treated.

#include "engine/ResolutionClass.h"
#include "imaging/bitmap/Strel.h"
#include "pipeline/wholepage/PageLevels.h"

#include <cstdint>

struct PassSettings {
    ResolutionClass resolution;
    ReductionShifts shifts;    // from the page to the middle scale
    bool isStrong;             // specks are removed whether or not there are many
    bool keepsPictureSpecks;   // those of halftones
    const Strel* speckElement; // what it does not fit into is a speck; none: there is no telling specks from print
    const Strel* smallestPrint;

    // So many 75ths of an inch at the working resolution. Every image is measured with them, whatever its scale.
    int across(int k) const { return resolution.workXDpi * k / 75; }
    int down(int k) const { return resolution.workYDpi * k / 75; }
};

PassSettings Pg_SetResolutionParams(uint32_t runFlags);
