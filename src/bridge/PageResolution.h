#pragma once

// For images that don't tell how they were scanned.

#include "host/PageScan.h"

// Dots per inch, from the image's sides when they are those of a sheet of paper, or else from the height of its
// letters.
int likelyResolution(hostara::BitImage&);

// The image of a file as the engine reads it best. 0 dots per inch: not known.
hostara::PageScan scanOfPage(hostara::PnmImage, int xDpi, int yDpi);
