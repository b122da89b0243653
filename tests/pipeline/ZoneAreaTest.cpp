/*
 * Checks pixel by pixel which ink recognition gets from two overlapping zones, on text printed at
 * several resolutions. Each case loads a page, adds the zones, prepares recognition and only then
 * paints the components of each zone into a bitmap. These bitmaps are compared with the ink of the
 * source image, where a pixel in both zones counts for the upper one alone.
 */
#include "engine/Parameters.h"
#include "fragments/ComponentExtraction.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/runs/RunPainting.h"
#include "pipeline/EnginePage.h"

namespace {

class ZoneAreas : public EnginePage {
protected:
    // All ink that recognition gets of a zone
    static Bitmap inkOf(int zone) {
        // As large as the page, so that runs painted without an offset keep their page
        // coordinates.
        Bitmap ink = Bm_Create(Eng_Page().width, Eng_Page().height);
        OCR::FragmentVector fragments;
        Frag_ExtractComponents(Obj_GetComponents(zone), fragments, ScanMode::WithRuns);
        for (const auto& fragment : fragments) Pg_PaintObjectRuns(&fragment->runs, ink, 0, 0, 0, 0);
        return ink;
    }
};

// All four edges belong to the rectangle.
bool holds(const RectList& rects, int x, int y) {
    return std::any_of(rects.begin(), rects.end(), [&](const Box& rect) {
        return rect.left <= x && x <= rect.right && rect.top <= y && y <= rect.bottom;
    });
}

hostara::BitImage textAt(int xDpi, int yDpi) {
    hostara::BitImage image = printPage("Every pixel of a zone is read, and no other one.",
                                        {.font = serifFont, .points = 12, .dpi = xDpi, .widthInches = 1.5})
                                  .image;
    // A lower vertical resolution always drops every second row, which suits pairs near two to
    // one, such as 204 by 98.
    image.yDpi = yDpi;
    if (yDpi >= xDpi) return image;
    for (int y = 0; y < image.height / 2; y++)
        std::copy_n(image.rows.begin() + 2 * y * image.bytesPerRow, image.bytesPerRow,
                    image.rows.begin() + y * image.bytesPerRow);
    image.height /= 2;
    return image;
}

TEST_F(ZoneAreas, HoldEveryPixelOfThePageInside) {
    const struct {
        int xDpi, yDpi, bytesMore;
        size_t portion;
    } cases[] = {{100, 100, 0, 1},    {200, 200, 3, 1000},      {300, 300, 0, SIZE_MAX}, {300, 300, 17, 777},
                 {400, 400, 1, 9999}, {600, 600, 40, SIZE_MAX}, {204, 98, 2, 100}};
    for (const auto& c : cases) {
        SCOPED_TRACE(std::to_string(c.xDpi) + " x " + std::to_string(c.yDpi));
        const hostara::BitImage image = textAt(c.xDpi, c.yDpi);
        load(image, c.bytesMore, c.portion);
        const int width = image.width, height = image.height;
        // Reaches past the right edge of the page, where no pixels are compared, and overlaps the
        // second rectangle of its own zone.
        const RectList lower{{.left = width / 5 + 1, .top = 3, .right = width + 9, .bottom = height / 2},
                             {.left = width / 3, .top = height / 3, .right = width / 2 + 5, .bottom = height - 2}};
        const RectList upper{{.left = width / 2, .top = height / 4 + 1, .right = width - 1, .bottom = height / 3 + 3}};
        const int lowerZone = addZone(lower), upperZone = addZone(upper);
        // The expectations below rest on this order, as the zone with the higher number takes the
        // shared pixels.
        ASSERT_GT(upperZone, lowerZone);
        ASSERT_EQ(D_PrepareRecognize(ReadingMode::ByResolution), Result::Ok);
        const Bitmap lowerInk = inkOf(lowerZone), upperInk = inkOf(upperZone);
        int wrong = 0, ink = 0;
        for (int y = 0; y < height; y++) {
            for (int x = 0; x < width; x++) {
                // The leftmost pixel is the highest bit: x = 10 is found in byte 1, shifted down
                // by 5.
                const bool isInk = image.rows[size_t(y) * image.bytesPerRow + x / 8] >> (7 - x % 8) & 1;
                // On a page of 300 by 600, the pixel (152, 200) lies in both zones and must show
                // up in the upper one only.
                const bool isUpper = holds(upper, x, y), isLower = !isUpper && holds(lower, x, y);
                wrong += Bm_TestPixel(upperInk, x, y) != (isInk && isUpper);
                wrong += Bm_TestPixel(lowerInk, x, y) != (isInk && isLower);
                ink += isInk && isLower;
            }
        }
        EXPECT_EQ(wrong, 0);
        // Without enough ink in the lower zone, blank bitmaps could pass too.
        EXPECT_GT(ink, 100);
        endPage();
    }
}

} // namespace
