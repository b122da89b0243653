#pragma once

// Boxes drawn with rulings, and what stands in them.

#include "layout/LA.h"

void findFrames(LA&);          // with the marks of the rulings in frames and pictures
void mergeFramedPictures(LA&); // the pictures of a frame that holds little else
void findFrameInsets(LA&);     // framed text, and short text below a ruling at the foot of the page
