#pragma once

// Page images from PNM files (PBM, PGM, PPM).

#include <cstdint>
#include <string>
#include <vector>

namespace hostara {

// 0 is black, 255 white.
struct GreyImage {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

// Throws std::runtime_error with a message for people when the file is not a sound PNM image.
GreyImage readPnm(const std::string& path);

}
