#pragma once

#include "imaging/rects/Box.h"

// Shows a part of the page image at its place. Comes within a text object, which it ends and opens again.
void writePdfPicture(Box pixels);
