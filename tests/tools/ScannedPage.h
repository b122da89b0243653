#pragma once

// What a scanner makes of a printed page.

#include "host/HostPage.h"

struct ScanWear {
    double blur = 0.25;     // the part of each pixel that comes from those around it
    double noise = 0.1;     // deviation, as part of full ink
    double threshold = 0.5; // ink from which on a pixel is black
    unsigned seed = 1;
    double patchiness = 0; // deviation of the ink's strength from place to place
    int patchSize = 10;    // pixels
};

// In half the resolution of the print.
hostara::BitImage scannedPage(const hostara::BitImage& print, const ScanWear&);
