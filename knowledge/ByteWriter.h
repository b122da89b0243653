// Writes the big-endian numbers of knowledge files.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace maker {

class ByteWriter {
public:
    void byte(int value) { bytes += char(value); }
    void word(int value) { byte(value >> 8), byte(value); }
    void number(uint32_t value) { word(int(value >> 16)), word(int(value & 0xFFFF)); }
    // An item of a file header, or the letter of a section.
    void item(int value) { number(uint32_t(value)); }
    void text(std::string_view value) { bytes += value; }
    // Cut or filled with 0 to the length.
    void field(std::string_view value, size_t length) {
        std::string exact(value.substr(0, length));
        exact.resize(length);
        bytes += exact;
    }

    std::string bytes;
};

}
