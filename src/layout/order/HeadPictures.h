#pragma once

// Pictures as wide as the page's content, above the text of a band.

#include "layout/LA.h"

void findHeadPictures(LA&); // headPicture of every band
