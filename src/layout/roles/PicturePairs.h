#pragma once

// Pictures come in pieces and with tight boxes.

#include "layout/LA.h"

void snapshotPictures(LA&);      // their found box and space are those of now
void pairPictures(LA&);          // merges or aligns those that stand side by side
void growPicturesToColumns(LA&); // on the page only
