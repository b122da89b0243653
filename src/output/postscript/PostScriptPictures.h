#pragma once

#include "imaging/rects/Box.h"

// Parts of the page image at their places. White stays clear.
void drawPageRect(Box pixels);
void drawRegion(int handle);
