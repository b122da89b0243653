#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Compressed as /FlateDecode expects it: a zlib stream, with the fixed codes of RFC 1951.
std::string deflated(std::string_view data);

// Lengths of codes in bits, none above the longest, so that frequent symbols take few. What never occurs has none: 0.
std::vector<uint8_t> huffmanLengths(std::span<const uint32_t> frequencies, int longest);

// The codes that belong to the lengths, as Deflate numbers them.
std::vector<uint32_t> huffmanCodes(std::span<const uint8_t> lengths);
