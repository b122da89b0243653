#pragma once

// A font of the page text.

#include <string>

inline constexpr int unset = -2, noFont = 65534, variablePitch = -4;

struct FontTableEntry {
    std::string name;
    int width = -3 /*unusable*/, lineHeight = unset, metric1 = unset, metric2 = unset, metric3 = unset, pitch = unset,
        style = unset, fontClass = unset, pointSize, widthRatio;
    bool isUsed, isDefined;
};
