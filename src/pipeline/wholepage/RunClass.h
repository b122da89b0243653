#pragma once

// How long the page's runs of ink are, which tells whether its components hang together by corners.

#include "pipeline/wholepage/PageLevels.h"

namespace RunClass {
enum { ThinPrint = 1, ThickPrint };
}

bool isThinPrint();
int connectivityOfPrint(); // thin and poor print hangs together by corners, too

// Measures the page outside the pictures, which may lose their ink with it, and stores the class in the engine state.
void Pg_ClassifyRunHistogram(Bitmap& page, const Bitmap& pictures, const ReductionShifts&, bool dropsPictureInk);
