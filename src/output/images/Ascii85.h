#pragma once

#include <string>
#include <string_view>

// Four bytes become five printable ones, four blank ones a single 'z'. "~>" ends the data in PDF and PostScript.
std::string ascii85(std::string_view bytes);
