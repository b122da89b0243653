#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace hostara {

// The host's number of a language, by its English name or by the number itself.
std::optional<int> languageNumber(std::string_view nameOrNumber);
std::string languageNames();

}
