#pragma once

// How long the page's runs of ink are

#include "pipeline/wholepage/PageLevels.h"

namespace RunClass {
enum { ThinPrint = 1, ThickPrint };
}

// Its components hang together by corners, too.
bool isThinPrint();

// Measures the page outside the pictures, which may lose their ink with it, and stores the class in the engine state.
void Pg_ClassifyRunHistogram(Bitmap& page, const Bitmap& pictures, const ReductionShifts&, bool dropsPictureInk);
