#pragma once

// Points and inclusive rectangles.

#include <vector>

struct Point {
    int x, y;
};

struct Rect {
    int left = 32767, top = 32767, right = -1, bottom = -1;
};

using RectList = std::vector<Rect>; // borrowed: const RectList&
