/*
 * Checks how pictures on a page get their greys back and where their borders end up. A test builds
 * a scan in black and white, mostly with a grey image of the same size turned into dots, loads the
 * scan and registers picture regions in the page model by hand. Then showPhotos or
 * leaveOutScannerBed changes that list, the regions and, for photos, the scan itself. The regions
 * must be made after load, since they belong to the loaded page.
 */
#include "bridge/PagePhotos.h"

#include "bridge/PictureOfUrl.h"
#include "engine/ObjectTable.h"
#include "host/PhotoDots.h"
#include "imaging/rects/BoxSize.h"
#include "output/html/PictureUrl.h"
#include "output/images/RowCoder.h"
#include "output/images/ZoneImage.h"
#include "pagetext/PageTextModel.h"
#include "pipeline/EnginePage.h"
#include "pipeline/pictures/FixedPageObjects.h"
#include "tools/Ink.h"

using namespace hostara;

using PagePhotos = EnginePage;

// The upper half of the photo is too pale for ink. The lower one is so smooth that it passes for two drawings.
TEST_F(PagePhotos, ShowTheirGreysWithTheirPaleParts) {
    constexpr int side = 640, paper = 235, pale = 180, dark = 60;
    // Right and bottom are the first column and row outside, so the photo is 320 by 320 and the
    // dark half its lower 160 rows.
    constexpr PixelRect photo{160, 160, 480, 480}, darkHalf{160, 320, 480, 480}, letter{40, 20, 130, 90};
    GreyImage grey{side, side, {}};
    BitImage scan{.width = side, .height = side, .bytesPerRow = side / 8};
    scan.rows.resize(size_t(side) * side / 8);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const bool isDark = darkHalf.contains(x, y), isLetter = letter.contains(x, y);
            grey.pixels.push_back(isLetter ? 0 : isDark ? dark : photo.contains(x, y) ? pale : paper);
            // The index runs over the whole image. This works because 640 is a multiple of 8 and
            // rows have no padding.
            if (isDark || isLetter) scan.rows[size_t(y * side + x) / 8] |= uint8_t(0x80 >> x % 8);
        }
    load(scan);
    const AttrEntry picture{.id = ObjectAttribute::Class, .value = Select::Picture};
    std::deque<ZoneEntry>& pictures = Out_PageModel().zoneEntries;
    pictures.clear();
    // The dark half is entered as two drawings side by side, columns 160 to 319 and 320 to 479,
    // which later have to become one photo.
    for (const int left : {darkHalf.left, darkHalf.left + 160}) {
        Outline place;
        place.rects = {{.left = left, .top = darkHalf.top, .right = left + 159, .bottom = darkHalf.bottom - 1}};
        pictures.push_back({.objectId = D_CreateRegion(Select::NewHandle, {&picture, 1}, &place)});
        Obj_SetAttr(pictures.back().objectId, ObjectAttribute::Type, ObjectType::Drawing);
    }
    const AttrEntry text{.id = ObjectAttribute::Class, .value = Select::Zone};
    Outline readInPhoto; // as if its dots were letters
    readInPhoto.rects = {{.left = 300, .top = 380, .right = 360, .bottom = 420}};
    D_CreateRegion(Select::NewHandle, {&text, 1}, &readInPhoto);
    scan.dots = inDots(grey, 1);
    showPhotos(scan, {});

    const auto blackIn = [&](const PixelRect& part) { // percent
        int black = 0;
        for (int y = part.top; y < part.bottom; ++y)
            for (int x = part.left; x < part.right; ++x) black += isInk(scan, x, y);
        return 100 * black / ((part.right - part.left) * (part.bottom - part.top));
    };
    // The pale half had no ink in the scan and now has some. The bounds are wide because the share
    // of black depends on how the dots fall.
    EXPECT_NEAR(blackIn({160, 160, 480, 320}), 15, 10);
    EXPECT_NEAR(blackIn(darkHalf), 75, 10);
    // Print outside the photo must stay solid and the paper beside it white.
    EXPECT_EQ(blackIn(letter), 100);
    EXPECT_EQ(blackIn({0, 100, side, 150}), 0);
    // Both drawings are now one picture, and the text region within it did not prevent that.
    ASSERT_EQ(pictures.size(), 1u);
    std::optional<ZoneImage> image =
        EncodeRegionImage(pictures[0].objectId, ImageCoding::PlainRows); // of HTML and PostScript
    // The photo's 320 pixels become 80, a quarter each way, with 16 greys.
    ASSERT_TRUE(image && image->bitsPerPixel() == 4 && image->width() == 80 && image->height() == 80);
    std::string greys;
    // An empty strip marks the end of the image.
    for (std::string strip; !(strip = image->encodeStrip()).empty();) greys += strip;
    // Two pixels share a byte, so a row has 40 bytes. This is row 20, in the pale half, and the
    // next is row 60, in the dark one. Higher values are lighter.
    EXPECT_NEAR(greys[20 * 40 + 20] & 15, 13, 2);
    EXPECT_NEAR(greys[60 * 40 + 20] & 15, 4, 2);
    // The picture behind the address is a binary greymap with 15 as its lightest value. It has a
    // byte for each pixel, so every packed byte is split, upper half first.
    std::string samples = "P5\n80 80\n15\n";
    for (const char two : greys) samples += {char(two >> 4 & 15), char(two & 15)};
    EXPECT_TRUE(pictureOfUrl(greyPictureUrl(pictures[0].objectId)) == samples);
}

TEST_F(PagePhotos, MayBeNearlyBlackButNotSolid) {
    constexpr int side = 640, first = 160, last = 479;
    // The scan is the same black square both times. Only the grey image tells a very dark photo,
    // 20, from solid black, 0.
    for (const int dark : {20, 0}) {
        GreyImage grey{side, side, {}};
        BitImage scan{.width = side, .height = side, .bytesPerRow = side / 8};
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                const bool isDark = std::min(x, y) >= first && std::max(x, y) <= last;
                grey.pixels.push_back(isDark ? dark : y < 20 ? 0 : 255); // print above it is darker
                // The square's borders, 160 and 480, are multiples of 8, so a byte is either all
                // black or all white.
                if (x % 8 == 0) scan.rows.push_back(isDark ? 0xFF : 0);
            }
        load(scan);
        scan.dots = inDots(grey, 1);
        const AttrEntry picture{.id = ObjectAttribute::Class, .value = Select::Picture};
        Outline place;
        place.rects = {{.left = first, .top = first, .right = last, .bottom = last}};
        Out_PageModel().zoneEntries = {{.objectId = D_CreateRegion(Select::NewHandle, {&picture, 1}, &place)}};
        showPhotos(scan, {});
        // Above one bit per pixel means that it became a grey picture; solid black must not.
        EXPECT_EQ(Obj_At(Out_PageModel().zoneEntries[0].objectId)->imageDepth > 1, dark > 0);
    }
}

// What stands in the margin of a page is often dirt, so that its pictures are looked for further in.
TEST_F(PagePhotos, GoOnToTheEdgesOfThePage) {
    constexpr int side = 640;
    GreyImage grey{side, side, {}};
    BitImage scan{.width = side, .height = side, .bytesPerRow = side / 8};
    for (int y = 0; y < side; ++y) {
        // The upper half of the sheet is an even grey, and the lower is white down to row 600.
        grey.pixels.insert(grey.pixels.end(), side, y < side / 2 ? 100 : y < 600 ? 255 : 0); // print below is darker
        scan.rows.insert(scan.rows.end(), side / 8, y < side / 2 ? 0xFF : 0);
    }
    load(scan);
    scan.dots = inDots(grey, 1);
    const AttrEntry picture{.id = ObjectAttribute::Class, .value = Select::Picture};
    Outline place;
    // The region starts 40 columns in from both sides and 32 rows from the top. Its lower border
    // is already that of the photo.
    place.rects = {{.left = 40, .top = 32, .right = side - 41, .bottom = side / 2 - 1}};
    Out_PageModel().zoneEntries = {{.objectId = D_CreateRegion(Select::NewHandle, {&picture, 1}, &place)}};
    showPhotos(scan, {});
    const Box& shown = Obj_At(Out_PageModel().zoneEntries[0].objectId)->outline.box;
    // It must have grown to the full 640 columns and up to the first row, without going down into
    // the white.
    EXPECT_EQ(Box_Width(shown), side);
    EXPECT_EQ(Box_Height(shown), side / 2);
}

// Its stroke passes for rulings that meet.
TEST_F(PagePhotos, ADrawingLosesTheWhiteAtItsSidesAndNoStroke) {
    constexpr int side = 640;
    BitImage scan{.width = side, .height = side, .bytesPerRow = side / 8};
    scan.rows.resize(size_t(side) * side / 8);
    // Byte 37 of a row covers columns 296 to 303, and the two bits set are columns 299 and 300.
    for (int y = 200; y < 400; ++y) scan.rows[size_t(y * side + 300) / 8] = 0x18; // a thin stroke
    load(scan);
    const AttrEntry picture{.id = ObjectAttribute::Class, .value = Select::Picture};
    Outline place;
    place.rects = {{.left = 80, .top = 160, .right = 559, .bottom = 479}};
    Out_PageModel().zoneEntries = {{.objectId = D_CreateRegion(Select::NewHandle, {&picture, 1}, &place)}};
    const AttrEntry junctions[] = {{.id = ObjectAttribute::Class, .value = Select::Internal},
                                   {.id = ObjectAttribute::Type, .value = ObjectType::Junctions}};
    // The object for junctions of rulings gets the picture's own outline, so that the stroke lies
    // wholly within it.
    Obj_SetAttrs(FixedObject::Junctions, junctions, &place);
    showPhotos(scan, {});
    EXPECT_TRUE(EncodeRegionImage(Out_PageModel().zoneEntries[0].objectId));
    const PixelRect shown = placeOnScan(Out_PageModel().zoneEntries[0], scan, {});
    // Above and below nothing but the stroke's 200 rows may stay. At the sides a margin of less
    // than 20 pixels is let through.
    EXPECT_TRUE(shown.left > 280 && shown.right < 320 && shown.top == 200 && shown.bottom == 400);
}

// A dark picture at one edge of the sheet is a picture all the same, as is one across it; an empty corner is none.
TEST_F(PagePhotos, AreNotTheBedOfTheScanner) {
    constexpr int side = 640, depth = 96;
    for (const bool isAlsoAtLeft : {false, true}) {
        BitImage scan{.width = side, .height = side, .bytesPerRow = side / 8};
        scan.rows.resize(size_t(side) * side / 8);
        // The first 96 rows are black right across. In the second round so are the first 12 bytes,
        // or 96 columns, of the other rows.
        for (int y = 0; y < side; ++y)
            std::fill_n(&scan.rows[size_t(y) * side / 8], y < depth ? side / 8 : isAlsoAtLeft * depth / 8, 0xFF);
        load(scan);
        std::deque<ZoneEntry>& pictures = Out_PageModel().zoneEntries;
        pictures.clear();
        // In this order: the dark band at the top, a box in the middle, a strip from edge to edge,
        // and the empty corner at the bottom right.
        for (const Box& box : {Box{.left = 0, .top = 0, .right = side - 1, .bottom = depth},
                               Box{.left = 200, .top = 200, .right = 400, .bottom = 400},
                               Box{.left = 0, .top = 420, .right = side - 1, .bottom = 500},
                               Box{.left = 560, .top = 560, .right = side - 1, .bottom = side - 1}}) {
            const AttrEntry picture{.id = ObjectAttribute::Class, .value = Select::Picture};
            Outline place;
            place.rects = {box};
            pictures.push_back({.objectId = D_CreateRegion(Select::NewHandle, {&picture, 1}, &place)});
        }
        leaveOutScannerBed(scan, {});
        // With a dark band at the top only, one of the four goes. With dark bands along two edges
        // that meet, two go.
        EXPECT_EQ(pictures.size(), isAlsoAtLeft ? 2u : 3u);
    }
}
