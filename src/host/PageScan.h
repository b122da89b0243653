#pragma once

// The image of a file as the engine reads it best.

#include "host/HostPage.h"
#include "host/PnmImage.h"

namespace hostara {

enum class ScanFor { Reading, Showing }; // pages that people see keep their greys as dots

// Resolutions are 0 where they are not known.
BitImage scanOf(PnmImage file, int xDpi, int yDpi, ScanFor = ScanFor::Reading);

}
