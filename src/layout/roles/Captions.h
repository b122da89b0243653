#pragma once

// Texts that belong to a picture.

#include "layout/LA.h"

void findCaptions(LA&);
void joinCaptionParts(LA&); // on each side of a picture
