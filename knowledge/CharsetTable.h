// The table of the letters that belong to each language that the engine knows by number.
#pragma once

#include <string>

namespace maker {

std::string charsetTable();

}
