#include "output/html/PictureUrl.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <iterator>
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
        for (int x = part.left; x < part.right; x += 8) {
            uint8_t black = 0;
            for (int i = x; i < std::min(x + 8, part.right); i++)
                black |= uint8_t((image.rows[size_t(y * rowBytes + i / 8)] >> (7 - i % 8) & 1) << (7 - (i - x)));
            expected += char(black);
        }
    }
    const std::string url = pictureUrl(image, part), start = "data:image/png;base64,";
    ASSERT_TRUE(url.starts_with(start));
    const std::string file = testing::TempDir() + "/picture";
    std::ofstream(file) << url.substr(start.size());
    ASSERT_EQ(std::system(("base64 -d " + file + " | pngtopnm > " + file + ".pbm").c_str()), 0);
    std::ifstream decoded(file + ".pbm", std::ios::binary);
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(decoded), {}), expected);
}
