#pragma once

// Rectangles cut out of the page image.

#include "imaging/rects/Box.h"

#include <string>

bool Out_ClipRectToPage(Box&); // false: nothing of it lies on the page

// Plain rows (ImageCoding) of a rectangle that lies on the page.
std::string Out_CopyPageRect(const Box&);
