#pragma once

// The image of a file as the engine reads it best.

#include "host/HostPage.h"
#include "host/PnmImage.h"

namespace hostara {

struct PageScan {
    BitImage image;
    int enlargement = 1; // pixels of the image for one of the file, across and down
};

enum class ScanFor { Reading, Showing }; // pages that people see keep their greys as dots

PageScan scanOf(PnmImage file, int xDpi, int yDpi, ScanFor = ScanFor::Reading);

}
