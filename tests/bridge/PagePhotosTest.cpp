#include "bridge/PagePhotos.h"

#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "host/PhotoDots.h"
#include "pagetext/PageTextModel.h"
#include "pipeline/EnginePage.h"
#include "tools/Ink.h"

using namespace hostara;

using PagePhotos = EnginePage;

// The upper half of the photo is too pale for ink.
TEST_F(PagePhotos, ShowTheirGreysWithTheirPaleParts) {
    constexpr int side = 640, paper = 235, pale = 180, dark = 60;
    constexpr PixelRect photo{160, 160, 480, 480}, darkHalf{160, 320, 480, 480}, letter{40, 20, 130, 90};
    GreyImage grey{side, side, {}};
    BitImage scan{.width = side, .height = side, .bytesPerRow = side / 8};
    scan.rows.resize(size_t(side) * side / 8);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const bool isDark = darkHalf.contains(x, y), isLetter = letter.contains(x, y);
            grey.pixels.push_back(isLetter ? 0 : isDark ? dark : photo.contains(x, y) ? pale : paper);
            if (isDark || isLetter) scan.rows[size_t(y * side + x) / 8] |= uint8_t(0x80 >> x % 8);
        }
    load(scan);
    const AttrEntry picture{.id = ObjectAttribute::Class, .value = Select::Picture};
    Outline place;
    place.rects = {
        {.left = darkHalf.left, .top = darkHalf.top, .right = darkHalf.right - 1, .bottom = darkHalf.bottom - 1}};
    ASSERT_GT(D_CreateRegion(Select::NewHandle, {&picture, 1}, &place), 0);
    scan.dots = inDots(grey, 1);
    showPhotos(scan, {});

    const auto blackIn = [&](const PixelRect& part) { // percent
        int black = 0;
        for (int y = part.top; y < part.bottom; ++y)
            for (int x = part.left; x < part.right; ++x) black += isInk(scan, x, y);
        return 100 * black / ((part.right - part.left) * (part.bottom - part.top));
    };
    EXPECT_NEAR(blackIn({160, 160, 480, 320}), 15, 10);
    EXPECT_NEAR(blackIn(darkHalf), 75, 10);
    EXPECT_EQ(blackIn(letter), 100);
    EXPECT_EQ(blackIn({0, 100, side, 150}), 0);
    const Bitmap& page = Eng_PageImage(); // which PostScript shows
    for (int y = darkHalf.top; y < darkHalf.bottom; ++y)
        ASSERT_TRUE(std::equal(page.row(y) + 20, page.row(y) + 60, &scan.rows[size_t(y) * side / 8 + 20])) << y;
}

// A dark picture at one edge of the sheet is a picture all the same.
TEST_F(PagePhotos, AreNotTheBedOfTheScanner) {
    constexpr int side = 640, depth = 96;
    for (const bool isAlsoAtLeft : {false, true}) {
        BitImage scan{.width = side, .height = side, .bytesPerRow = side / 8};
        scan.rows.resize(size_t(side) * side / 8);
        for (int y = 0; y < side; ++y)
            std::fill_n(&scan.rows[size_t(y) * side / 8], y < depth ? side / 8 : isAlsoAtLeft * depth / 8, 0xFF);
        load(scan);
        std::deque<ZoneEntry>& pictures = Out_PageModel().zoneEntries;
        pictures.clear();
        for (const Box& box : {Box{.left = 0, .top = 0, .right = side - 1, .bottom = depth},
                               Box{.left = 200, .top = 200, .right = 400, .bottom = 400}}) {
            const AttrEntry picture{.id = ObjectAttribute::Class, .value = Select::Picture};
            Outline place;
            place.rects = {box};
            pictures.push_back({.objectId = D_CreateRegion(Select::NewHandle, {&picture, 1}, &place)});
        }
        leaveOutScannerBed(scan, {});
        EXPECT_EQ(pictures.size(), isAlsoAtLeft ? 1u : 2u);
    }
}
