/*
 * Writes bytes as base-85 digits counted from '!', the highest first. A short last group is filled
 * up with zeros and keeps one digit more than it has bytes.
 */
#include "output/images/Ascii85.h"

#include <algorithm>
#include <array>
#include <cstdint>

std::string ascii85(std::string_view bytes) {
    constexpr size_t group = 4;
    std::string coded;
    for (size_t i = 0; i < bytes.size(); i += group) {
        const size_t count = std::min(group, bytes.size() - i);
        uint32_t value = 0;
        for (size_t k = 0; k < group; k++) value = value << 8 | (k < count ? uint8_t(bytes[i + k]) : 0);
        // Only a full group may shrink: a single zero byte at the end becomes "!!".
        if (value == 0 && count == group) {
            coded += 'z';
            continue;
        }
        std::array<char, group + 1> digits;
        for (size_t k = digits.size(); k-- > 0; value /= 85) digits[k] = char('!' + value % 85);
        coded.append(digits.data(), count + 1);
    }
    return coded;
}
