#pragma once

// Pages of like resolution share their reductions and thresholds.

struct ResolutionClass {
    int xClass, yClass;     // 100, 200, 300, 400 or 600
    int workXDpi, workYDpi; // after the reduction
    int xShift, yShift;     // the reduction, as powers of 2
};

// 0: the height of letters is not known.
ResolutionClass Eng_ResolutionClass(int xDpi, int yDpi, int letterHeight);
ResolutionClass Eng_PageResolution();
