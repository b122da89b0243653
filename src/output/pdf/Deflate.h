#pragma once

#include <string>
#include <string_view>

// Compressed as /FlateDecode expects it: a zlib stream, with the fixed codes of RFC 1951.
std::string deflated(std::string_view data);
