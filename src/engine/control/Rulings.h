#pragma once

// Rulings found on the page.

#include "imaging/Rect.h"

#include <span>

struct RulingRecord {
    Rect box;
    int thickness, gap;
    bool isDotted, underText;
};

std::span<RulingRecord> Eng_GetHorizontalRulings(), Eng_GetVerticalRulings();
