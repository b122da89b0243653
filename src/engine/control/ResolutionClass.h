#pragma once

// Pages of like resolution share their reductions and thresholds.

#include <optional>

struct ResolutionClass {
    int xClass, yClass;     // 100, 200, 300, 400 or 600
    int workXDpi, workYDpi; // after the reduction
    int xShift, yShift;     // the reduction, as powers of 2
};

// Nothing when the two resolutions are too far apart.
std::optional<ResolutionClass> Eng_ResolutionClass(int xDpi, int yDpi);
