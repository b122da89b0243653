#pragma once

#include "host/PnmImage.h"

namespace hostara {

// Where strokes stand close the ground between them is dark in a blurred scan, as in the holes of small letters. Such
// places are still lighter than what is around them, and become lighter by more; nothing gets darker.
void openHoles(GreyImage& image);

}
