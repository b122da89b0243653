// The words of a language.
#pragma once

#include "Languages.h"

#include <string>
#include <vector>

namespace maker {

// Throws std::runtime_error with a message for the user when a list is missing or holds no words.
std::vector<std::u32string> readWords(const Language&);

}
