/*
 * Checks the images cut from zones, and cuttings of the page, against a chequered page whose ink
 * can be computed for any pixel. SetUp draws that page and loads it; a test then adds a zone, sets
 * its image attributes if needed, and encodes it. stripsOf joins the encoder's calls into a list,
 * and expectPixels compares plain rows with a rule that maps picture coordinates back to the page.
 */
#include "output/images/ZoneImage.h"

#include "engine/ObjectTable.h"
#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitRow.h"
#include "output/images/PageCuttings.h"
#include "pipeline/EnginePage.h"

#include <functional>

namespace {

constexpr int width = 331, height = 211;

// Squares of ten pixels alternate, with ink in the corner: (0, 0) and (10, 10) are ink, (10, 0) is
// not.
bool isInk(int x, int y) { return x / 10 % 2 == y / 10 % 2; }

class ZoneImages : public EnginePage {
protected:
    void SetUp() override {
        EnginePage::SetUp();
        hostara::BitImage image{.width = width, .height = height, .bytesPerRow = bytesForPixels(width)};
        image.rows.resize(size_t(image.bytesPerRow) * height);
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++)
                if (isInk(x, y)) Bm_SetBitRange(image.rows.data() + y * image.bytesPerRow, x, x);
        load(image);
    }

    // An empty strip marks the end. Encoding moves the image forward, so its strips can be
    // collected only once.
    static std::vector<std::string> stripsOf(ZoneImage& image) {
        std::vector<std::string> strips;
        for (std::string strip; !(strip = image.encodeStrip()).empty();) strips.push_back(strip);
        return strips;
    }

    // The number of rows follows from the size of the data, so a test that cares about the height
    // must check it separately. Wrong pixels are counted, which gives one failure instead of
    // thousands.
    static void expectPixels(const std::string& rows, int rowWidth, const std::function<bool(int, int)>& isExpected) {
        const int rowBytes = bytesForPixels(rowWidth), count = int(rows.size()) / rowBytes;
        int wrong = 0;
        for (int y = 0; y < count; y++)
            for (int x = 0; x < rowWidth; x++)
                wrong +=
                    Bm_TestBit(reinterpret_cast<const uint8_t*>(rows.data()) + y * rowBytes, x) != isExpected(x, y);
        EXPECT_EQ(wrong, 0);
    }
};

}

TEST_F(ZoneImages, ShowWhatBelongsToTheZone) {
    const int zone = addZone(
        {{.left = 11, .top = 3, .right = 100, .bottom = 152}, {.left = 101, .top = 60, .right = 205, .bottom = 91}});
    std::optional<ZoneImage> image = EncodeRegionImage(zone, ImageCoding::PlainRows);
    ASSERT_TRUE(image);
    const std::vector<std::string> strips = stripsOf(*image);
    // The box edges belong to the zone: columns 11 to 205 make 195, rows 3 to 152 make 150. Right
    // of column 100 only rows 60 to 91 are in the zone, and the rest of the picture must stay
    // blank there.
    ASSERT_EQ(strips.size(), 3u); // of 64, 64 and 22 rows
    expectPixels(strips[0] + strips[1] + strips[2], 195, [](int x, int y) {
        const int column = x + 11, row = y + 3;
        return isInk(column, row) && (column <= 100 || (row >= 60 && row <= 91));
    });
    EXPECT_FALSE(EncodeRegionImage(zone + 1));
}

TEST_F(ZoneImages, AreScaled) {
    const int zone = addZone({{.left = 0, .top = 0, .right = width - 1, .bottom = height - 1}});
    for (const int percent : {37, 50, 200, 500}) {
        Obj_SetAttr(zone, ObjectAttribute::ImageScale, percent);
        std::optional<ZoneImage> image = EncodeRegionImage(zone, ImageCoding::PlainRows);
        ASSERT_TRUE(image);
        const int w = width * percent / 100, h = height * percent / 100;
        EXPECT_EQ(image->width(), w);
        EXPECT_EQ(image->height(), h);
        std::string rows;
        for (const std::string& strip : stripsOf(*image)) rows += strip;
        EXPECT_EQ(int(rows.size()), h * bytesForPixels(w));
        // The first and last pixels of both pictures correspond. At 37 percent the width is 122,
        // so x = 60 shows column 60 * 330 / 121 = 163 and x = 121 shows 330.
        expectPixels(rows, w,
                     [&](int x, int y) { return isInk(x * (width - 1) / (w - 1), y * (height - 1) / (h - 1)); });
    }
}

TEST_F(ZoneImages, BecomeGrey) {
    const int zone = addZone({{.left = 5, .top = 0, .right = 44, .bottom = 19}});
    Obj_SetAttr(zone, ObjectAttribute::ImageDepth, 4);
    Obj_SetAttr(zone, ObjectAttribute::ImageXDpi, 75);
    std::optional<ZoneImage> image = EncodeRegionImage(zone, ImageCoding::PlainRows);
    ASSERT_TRUE(image);
    ASSERT_EQ(image->width(), 10);
    const std::string grey = image->encodeStrip();
    // The 40 by 20 pixels shrink to a quarter, 10 by 5. Two samples of four bits share a byte, so
    // a row takes 5 bytes.
    ASSERT_EQ(grey.size(), 25u);       // 5 rows of 10 samples
    // The first sample is in the high half, and 0 is black. The second covers columns 9 to 12, of
    // which only 9 is ink; three quarters of 15 is 11, or B.
    EXPECT_EQ(uint8_t(grey[0]), 0x0B); // a block of ink, then one with a quarter of it
}

TEST_F(ZoneImages, CuttingsStayOnThePage) {
    Box cutting{.left = -5, .top = 100, .right = 8, .bottom = height + 40};
    // The box is clipped in place: its left edge moves from -5 to 0, so columns 0 to 8 remain,
    // nine in all.
    ASSERT_TRUE(Out_ClipRectToPage(cutting));
    expectPixels(Out_CopyPageRect(cutting), 9, [](int x, int y) { return isInk(x, y + 100); });
    // The last column is width - 1, so this box has nothing in common with the page.
    Box beside{.left = width, .top = 0, .right = width + 10, .bottom = 10};
    EXPECT_FALSE(Out_ClipRectToPage(beside));
}
