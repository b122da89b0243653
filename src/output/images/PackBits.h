#pragma once

#include <cstdint>
#include <span>
#include <string>

// Appends a row in the PackBits coding of TIFF.
void packBits(std::span<const uint8_t> row, std::string& coded);
