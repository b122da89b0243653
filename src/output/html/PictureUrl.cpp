/*
 * Packs pixels into a data URL, so that the picture travels inside the page. Both ways in bring
 * their pixels into PNG's rows, each behind its filter byte, and leave the signature, chunks,
 * compression and base64 to pngUrl. An empty string means that there is no such picture: the part
 * has no area, or the region has no image or one with a single bit per pixel.
 */
#include "output/html/PictureUrl.h"

#include "output/images/RowCoder.h"
#include "output/images/ZoneImage.h"
#include "output/pdf/Deflate.h"

#include <algorithm>

using namespace hostara;

namespace {

std::string bigEndian(uint32_t value) { return {char(value >> 24), char(value >> 16), char(value >> 8), char(value)}; }

uint32_t crc32(std::string_view bytes) {
    // Starts as all ones and is inverted at the end, as PNG asks for; the constant is its
    // polynomial with the lowest bit first.
    uint32_t crc = ~0u;
    for (const char byte : bytes) {
        crc ^= uint8_t(byte);
        for (int bit = 0; bit < 8; bit++) crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320u : 0);
    }
    return ~crc;
}

std::string chunk(std::string_view type, std::string_view data) {
    const std::string content = std::string(type) + std::string(data);
    // The length counts the data alone, while the checksum covers the type as well.
    return bigEndian(uint32_t(data.size())) + content + bigEndian(crc32(content));
}

// Each row behind a byte that says it is coded as it stands; 0 is black.
std::string rowsOf(const BitImage& image, const PixelRect& part) {
    std::string rows;
    for (int y = part.top; y < part.bottom; y++) {
        const uint8_t* row = image.rows.data() + size_t(y) * size_t(image.bytesPerRow);
        rows += '\0';
        for (int x = part.left; x < part.right; x += 8) {
            uint8_t white = 0;
            // The part may begin inside a byte: from left 3, column 3 (mask 0x10) goes to the
            // first bit (0x80). Bits past the right edge stay 0.
            for (int bit = 0; bit < 8 && x + bit < part.right; bit++)
                if (!(row[(x + bit) / 8] & 0x80 >> (x + bit) % 8)) white |= uint8_t(0x80 >> bit);
            rows += char(white);
        }
    }
    return rows;
}

std::string base64(std::string_view bytes) {
    constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string text;
    for (size_t i = 0; i < bytes.size(); i += 3) {
        const std::string_view group = bytes.substr(i, 3);
        uint32_t bits = 0;
        for (size_t k = 0; k < 3; k++) bits = bits << 8 | (k < group.size() ? uint8_t(group[k]) : 0);
        // A last group of one byte gives two digits and two '=': "M" becomes "TQ==".
        for (size_t k = 0; k < 4; k++) text += k <= group.size() ? digits[bits >> (18 - 6 * k) & 63] : '=';
    }
    return text;
}

std::string pngUrl(int width, int height, int bitsPerPixel, std::string_view rows) {
    const std::string kind{char(bitsPerPixel), 0, 0, 0, 0}; // grey, and the only ways to compress and filter
    const std::string header = bigEndian(uint32_t(width)) + bigEndian(uint32_t(height)) + kind;
    return "data:image/png;base64," +
           base64("\x89PNG\r\n\x1A\n" + chunk("IHDR", header) + chunk("IDAT", deflated(rows)) + chunk("IEND", ""));
}

}

std::string pictureUrl(const BitImage& image, PixelRect part) {
    // rowsOf reads the image without checking bounds, so the part is cut to the image first.
    part = {std::clamp(part.left, 0, image.width), std::clamp(part.top, 0, image.height),
            std::clamp(part.right, 0, image.width), std::clamp(part.bottom, 0, image.height)};
    if (part.left >= part.right || part.top >= part.bottom) return {};
    return pngUrl(part.right - part.left, part.bottom - part.top, 1, rowsOf(image, part));
}

std::string greyPictureUrl(int region) {
    std::optional<ZoneImage> image = EncodeRegionImage(region, ImageCoding::PlainRows);
    if (!image || image->bitsPerPixel() == 1) return {};
    // Rounded up to whole bytes: 5 pixels of 4 bits are 20 bits, which take 3 bytes.
    const size_t bytesPerRow = size_t(image->width() * image->bitsPerPixel() + 7) / 8;
    std::string rows;
    for (std::string strip; !(strip = image->encodeStrip()).empty();)
        for (size_t start = 0; start < strip.size(); start += bytesPerRow)
            rows += '\0' + strip.substr(start, bytesPerRow);
    return pngUrl(image->width(), image->height(), image->bitsPerPixel(), rows);
}
