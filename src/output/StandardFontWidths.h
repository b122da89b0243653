#pragma once

#include <array>
#include <cstdint>

// Of the codes from 0x20 on, in thousandths of the size. The rows: Helvetica and its bold, which their italics share,
// then Times-Roman, its bold, its italic and its bold italic.
extern const std::array<std::array<uint16_t, 224>, 6> standardWidths;
