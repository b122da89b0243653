#pragma once

#include "bridge/PagePreparation.h"

struct Photo {
    hostara::PixelRect found; // by the engine, on the prepared page
    hostara::PixelRect whole; // on the scan, with the pale parts that black and white doesn't show
};

// The dark around a sheet or a book is no picture of the page: it leaves the page text.
void leaveOutScannerBed(const hostara::BitImage& scan, const PagePreparation&);

// In black and white a photo is a blot. Where the engine found one the dots of the scan come in, on the engine's page
// and on the scan itself. Drawings stay black and white.
std::vector<Photo> showPhotos(hostara::BitImage& scan, const PagePreparation&);
