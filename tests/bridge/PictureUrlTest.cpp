/*
 * Cuts a part out of a random image with pictureUrl and compares the decoded PBM byte by byte with
 * one that is packed here.
 */
#include "output/html/PictureUrl.h"

#include "bridge/PictureOfUrl.h"

#include <random>

using namespace hostara;

TEST(PictureUrl, HoldsThatPartOfTheImage) {
    constexpr int width = 61, height = 40, rowBytes = 8;
    BitImage image{.width = width, .height = height, .bytesPerRow = rowBytes};
    std::mt19937 random(3);
    for (int i = 0; i < rowBytes * height; i++) image.rows.push_back(uint8_t(random() & random()));
    const PixelRect part{5, 7, 42, 39};
    std::string expected = "P4\n37 32\n";
    for (int y = part.top; y < part.bottom; y++) {
        // Columns 5 to 41 are 37 pixels, so a row takes five bytes; the last holds five pixels and
        // three zero bits, as PBM pads its rows.
        for (int x = part.left; x < part.right; x += 8) {
            uint8_t black = 0;
            for (int i = x; i < std::min(x + 8, part.right); i++)
                black |= uint8_t((image.rows[size_t(y * rowBytes + i / 8)] >> (7 - i % 8) & 1) << (7 - (i - x)));
            expected += char(black);
        }
    }
    EXPECT_EQ(pictureOfUrl(pictureUrl(image, part)), expected);
}
