#pragma once

#include "bridge/PagePreparation.h"

struct Photo {
    hostara::PixelRect found; // by the engine, on the prepared page
    hostara::PixelRect whole; // on the scan, with the pale parts that black and white doesn't show
};

// In black and white a photo is a blot. Where the engine found one the dots of the scan come in, on the engine's page
// and on the scan itself. Drawings stay black and white.
std::vector<Photo> showPhotos(hostara::BitImage& scan, const PagePreparation&);
