#pragma once

// Letters that a stroke ran through, once it is taken out.

#include "fragments/FragmentContainers.h"
#include "imaging/bitmap/Bitmap.h"

// What is left of a fragment gets back what lies between ink above and ink below, up to so many rows apart. The image
// of the rest has the fragment's box. Appends its pieces, without those that are lower than a limit.
void Dk_RepairCharacterInk(const FragmentRecord&, Bitmap& rest, int gap, int lowestPiece, OCR::FragmentContainer&);
