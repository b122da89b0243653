#pragma once

#include <string>
#include <string_view>

namespace hostara {

std::string toUtf8(std::u16string_view text);

// What is not valid UTF-8 becomes U+FFFD.
std::u16string fromUtf8(std::string_view text);

}
