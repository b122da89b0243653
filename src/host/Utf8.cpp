#include "host/Utf8.h"

#include <cstdint>

namespace hostara {

std::string toUtf8(std::u16string_view text) {
    std::string bytes;
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t c = text[i];
        const bool isPair =
            c >= 0xD800 && c < 0xDC00 && i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000;
        if (isPair) c = 0x10000 + ((c - 0xD800) << 10) + (text[++i] - 0xDC00);
        if (c < 0x80) {
            bytes += char(c);
            continue;
        }
        const int followers = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
        bytes += char((0xFF00 >> (followers + 1) & 0xFF) | (c >> 6 * followers));
        for (int k = followers - 1; k >= 0; --k) bytes += char(0x80 | (c >> 6 * k & 0x3F));
    }
    return bytes;
}

std::u16string fromUtf8(std::string_view bytes) {
    std::u16string text;
    for (size_t i = 0; i < bytes.size();) {
        const uint8_t first = uint8_t(bytes[i++]);
        if (first < 0x80) {
            text += char16_t(first);
            continue;
        }
        const int followers = first >= 0xF0 && first < 0xF5   ? 3
                              : first >= 0xE0 && first < 0xF0 ? 2
                              : first >= 0xC2 && first < 0xE0 ? 1
                                                              : 0;
        char32_t c = first & (0x3F >> followers);
        int read = 0;
        for (; read < followers && i < bytes.size() && (uint8_t(bytes[i]) & 0xC0) == 0x80; ++read)
            c = c << 6 | (uint8_t(bytes[i++]) & 0x3F);
        const char32_t smallest = followers == 3 ? 0x10000 : followers == 2 ? 0x800 : 0x80;
        if (followers == 0 || read < followers || c < smallest || c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) {
            text += u'\uFFFD';
        } else if (c >= 0x10000) {
            text += char16_t(0xD800 + ((c - 0x10000) >> 10));
            text += char16_t(0xDC00 + ((c - 0x10000) & 0x3FF));
        } else {
            text += char16_t(c);
        }
    }
    return text;
}

}
