#pragma once

#include "imaging/rects/Rect.h"

// Parts of the page image at their places. White stays clear.
void drawPageRect(Rect pixels);
void drawRegion(int handle);
