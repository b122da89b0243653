/*
 * Draws pages in memory, sends them through the page preparation and compares the cleaned image,
 * the rulings and the object masks with the ink that was drawn. As a rule a test alters a printed
 * BitImage with the pixel helpers and hands it to run(), which loads it, lays one zone over the
 * whole page and prepares it for reading. Results are then read from the engine's global state, so
 * checks stand between run() and endPage(). Copies taken before dirt, rulings or a photo are added
 * serve as reference.
 */
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "engine/Rulings.h"
#include "fragments/EdgeInk.h"
#include "fragments/ScanFragment.h"
#include "fragments/SpanCell.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/runs/RunPainting.h"
#include "pipeline/EnginePage.h"
#include "pipeline/lightprint/DarkGround.h"
#include "pipeline/pictures/FixedPageObjects.h"
#include "pipeline/regions/ObjectArea.h"
#include "pipeline/wholepage/PageLevels.h"
#include "tools/Ink.h"

#include <cmath>
#include <random>

namespace {

using hostara::BitImage;

const std::string text =
    "When the evening came, the ships lay still before the harbour, and nobody spoke of the storm any more. Forty-two "
    "barrels of oil, 16 bales of cloth & a box of letters: that was all they had saved. \"We shall sail again,\" said "
    "the old man; he looked at the sky (it was quite clear) and went below. His book lay open at page 118, where the "
    "long list of names began, each with a small cross or a circle beside it.";

std::string repeated(int times) { return times ? text + '\n' + repeated(times - 1) : ""; }

// The highest bit of a byte is its leftmost pixel: x = 10 falls in byte 1 of its row with the mask
// 0x80 >> 2 = 0x20. The pixel must lie on the image, as nothing checks the range.
void flip(BitImage& image, int x, int y) { image.rows[size_t(y) * image.bytesPerRow + x / 8] ^= 0x80 >> x % 8; }

void fill(BitImage& image, const Box& rect) {
    for (int y = rect.top; y <= rect.bottom; y++)
        for (int x = rect.left; x <= rect.right; x++) setInk(image, x, y);
}

// Soft shades of grey, with their errors passed on to the neighbours
void printPhoto(BitImage& image, const Box& area) {
    // One spare cell on either side keeps the writes to i - 1 and i + 1 in range at the edges,
    // since i runs from 1 to the width.
    std::vector<double> errors(area.right - area.left + 3), below(errors.size());
    for (int y = area.top; y <= area.bottom; y++) {
        for (int x = area.left; x <= area.right; x++) {
            const size_t i = x - area.left + 1;
            const double ink = 0.5 + 0.3 * std::sin(x / 90.0) * std::cos(y / 70.0) + errors[i];
            // A dot counts as 1: ink of 0.6 sets one and leaves -0.4, of which -0.175 goes to the
            // right and the rest to the row below. The four shares add up to one, which keeps the
            // mean shade.
            const double error = ink - (ink > 0.5);
            if (ink > 0.5) flip(image, x, y);
            errors[i + 1] += error * 7 / 16;
            below[i - 1] += error * 3 / 16;
            below[i] += error * 5 / 16;
            below[i + 1] += error / 16;
        }
        errors.swap(below);
        std::fill(below.begin(), below.end(), 0);
    }
}

class PagePipeline : public EnginePage {
protected:
    void run(const BitImage& image) {
        load(image);
        addZone({wholeOf(image)});
        ASSERT_EQ(D_PrepareRecognize(ReadingMode::ByResolution), Result::Ok);
    }

    // The object has to exist, as its run set is read without a test. The mask has the size of the
    // page, so callers can compare it pixel by pixel.
    static Bitmap maskOf(int object) {
        Bitmap mask = Bm_Create(Eng_Page().width, Eng_Page().height);
        Pg_PaintObjectRuns(Obj_At(object)->runSet.get(), mask, 0, 0, 0, Pg_LabelMap().yShift);
        return mask;
    }

    static int64_t changedPixels(const BitImage& before) {
        int64_t changed = 0;
        for (int y = 0; y < before.height; y++)
            for (int x = 0; x < before.width; x++)
                changed += Bm_TestPixel(Eng_PageImage(), x, y) != isInk(before, x, y);
        return changed;
    }
};

TEST_F(PagePipeline, LeavesCleanPrintAlone) {
    for (const double points : {6, 7, 8, 10, 12}) {
        SCOPED_TRACE(points);
        const BitImage page = printPage(repeated(6), {.font = serifFont, .points = points}).image;
        run(page);
        EXPECT_EQ(changedPixels(page), 0);
        EXPECT_TRUE(Eng_GetHorizontalRulings().empty() && Eng_GetVerticalRulings().empty());
        EXPECT_TRUE(Bm_IsEmpty(maskOf(FixedObject::PictureCandidates)));
        EXPECT_TRUE(Bm_IsEmpty(maskOf(FixedObject::Pictures)));
        // On a page without rulings this object is not even there, so its pointer is tested;
        // maskOf would read through it.
        EXPECT_EQ(Obj_At(FixedObject::Junctions), nullptr);
        endPage();
    }
}

TEST_F(PagePipeline, TakesDirtOffButNotThePrint) {
    const BitImage clean = printPage(repeated(4), {.font = serifFont, .points = 9}).image;
    BitImage dirty = clean;
    std::mt19937 random(2);
    for (int y = 0; y < dirty.height; y++)
        for (int x = 0; x < dirty.width; x++)
            if (random() % 150 == 0) flip(dirty, x, y);
    run(dirty);
    int64_t dirt = 0, dirtLeft = 0, print = 0, printLost = 0;
    for (int y = 1; y + 1 < clean.height; y++) {
        for (int x = 1; x + 1 < clean.width; x++) {
            const bool before = isInk(dirty, x, y), after = Bm_TestPixel(Eng_PageImage(), x, y);
            const bool isPrint = isInk(clean, x, y);
            dirt += before && !isPrint;
            dirtLeft += after && !isPrint;
            // Print that the dirt had already turned white is left out: only ink present before
            // the run can be lost in it.
            print += before && isPrint;
            printLost += before && isPrint && !after;
        }
    }
    EXPECT_LT(dirtLeft, dirt / 5);
    EXPECT_LT(printLost, print / 1000);
}

TEST_F(PagePipeline, FindsRulingsAndPhotos) {
    for (const int dpi : {200, 300, 400}) {
        SCOPED_TRACE(dpi);
        BitImage page = printPage(repeated(6), {.font = serifFont, .dpi = dpi}).image;
        const int textBottom = page.height;
        // Makes room for the photo. The rows added by resize are zero, thus white, and printPhoto
        // needs white because it flips pixels.
        page.height += 4 * dpi;
        page.rows.resize(size_t(page.bytesPerRow) * page.height);
        const Box photo{.left = 2 * dpi, .top = textBottom + dpi / 4, .right = 5 * dpi, .bottom = textBottom + 3 * dpi};
        // With both ends included, level covers four rows and upright three columns, which gives
        // the thicknesses expected below.
        const Box level{.left = dpi / 2, .top = dpi / 4, .right = 6 * dpi, .bottom = dpi / 4 + 3},
            upright{.left = dpi / 4, .top = dpi, .right = dpi / 4 + 2, .bottom = textBottom};
        fill(page, level);
        fill(page, upright);
        // Taken after the rulings and before the photo, so it holds just the ink that the picture
        // mask must leave out.
        const BitImage printed = page;
        printPhoto(page, photo);
        run(page);

        ASSERT_EQ(Eng_GetHorizontalRulings().size(), 1u);
        ASSERT_EQ(Eng_GetVerticalRulings().size(), 1u);
        const RulingRecord horizontal = Eng_GetHorizontalRulings()[0], vertical = Eng_GetVerticalRulings()[0];
        // The position is compared with the middle of the stroke: rows top to top + 3 have theirs
        // at top + 1.5.
        EXPECT_NEAR(horizontal.box.top, level.top + 1.5, 2);
        EXPECT_EQ(horizontal.thickness, 4);
        EXPECT_NEAR(vertical.box.left, upright.left + 1, 2);
        EXPECT_EQ(vertical.thickness, 3);

        const Bitmap mask = maskOf(FixedObject::Pictures);
        int64_t photoCovered = 0, print = 0, printCovered = 0;
        for (int y = 0; y < page.height; y++) {
            for (int x = 0; x < page.width; x++) {
                const bool isCovered = Bm_TestPixel(mask, x, y);
                const bool isPhoto = x >= photo.left && x <= photo.right && y >= photo.top && y <= photo.bottom;
                photoCovered += isPhoto && isCovered;
                print += isInk(printed, x, y);
                printCovered += isInk(printed, x, y) && isCovered;
            }
        }
        // The photo is measured by its area, because its white dots belong to it too, and the
        // print by its ink.
        EXPECT_GT(photoCovered * 100, 95 * int64_t(photo.right - photo.left + 1) * (photo.bottom - photo.top + 1));
        EXPECT_LT(printCovered * 100, print);
        endPage();
    }
}

TEST_F(PagePipeline, FindsWornRulingsAtAnyResolution) {
    for (const int dpi : {200, 270, 300, 400, 530}) {
        BitImage page = printPage(repeated(6), {.font = serifFont, .dpi = dpi}).image;
        // At 300 dpi a piece starts every 50 rows and fills 45 of them, which leaves five white.
        // Pieces and gaps grow with the resolution, while the stroke stays three pixels wide.
        const int left = dpi / 4, piece = dpi / 6, gap = dpi / 45;
        for (int y = dpi / 2; y < 3 * dpi / 2; y += piece)
            fill(page, {.left = left, .top = y, .right = left + 2, .bottom = y + piece - gap});
        run(page);
        EXPECT_EQ(Eng_GetVerticalRulings().size(), 1u) << dpi;
        endPage();
    }
}

TEST_F(PagePipeline, CutsTablesOutOfTheirZones) {
    BitImage page = printPage(repeated(3), {.font = serifFont, .leading = 2}).image;
    const BitImage text = page;
    const int left = 60, right = page.width - 60, top = 60, bottom = page.height - 60;
    const int columns[] = {left, right}, rows[] = {top, page.height - 100, bottom};
    for (const int x : columns) fill(page, {.left = x, .top = top, .right = x + 3, .bottom = bottom + 3});
    for (const int y : rows) fill(page, {.left = left, .top = y, .right = right + 3, .bottom = y + 3});
    run(page);
    ASSERT_EQ(Eng_GetVerticalRulings().size(), std::size(columns));
    ASSERT_EQ(Eng_GetHorizontalRulings().size(), std::size(rows));
    // Pairs rulings by index, so it counts on the uprights being listed from left to right, and
    // the others from top to bottom.
    for (size_t i = 0; i < std::size(columns); i++)
        EXPECT_NEAR(Eng_GetVerticalRulings()[i].box.left, columns[i] + 1.5, 1);
    for (size_t i = 0; i < std::size(rows); i++) EXPECT_NEAR(Eng_GetHorizontalRulings()[i].box.top, rows[i] + 1.5, 1);

    const int zone = Obj_Handles(Select::Zone).front();
    Bitmap area = Bm_Create(page.width, page.height);
    Pg_PaintObjectRuns(Pg_GetObjectRunSet(zone).runs.get(), area, 0, 0, 0, 0);
    int textCut = 0, uprightLeft = 0;
    for (int y = 0; y < page.height; y++) {
        for (int x = 0; x < page.width; x++) textCut += isInk(text, x, y) && !Bm_TestPixel(area, x, y);
        // Tests the first pixel column of each upright, from 21 rows below the top ruling to 80
        // rows above the middle one, so that the crossings do not count.
        for (const int x : columns) uprightLeft += y > top + 20 && y < bottom - 120 && Bm_TestPixel(area, x, y);
    }
    EXPECT_EQ(textCut, 0);
    EXPECT_EQ(uprightLeft, 0);
}

TEST_F(PagePipeline, LeavesLettersThatTouchARulingTheirStems) {
    const BitImage text = printPage(repeated(3), {.font = serifFont}).image;
    BitImage page = text;
    const auto hasInk = [&](int x) {
        for (int y = 0; y < text.height; y++)
            if (isInk(text, x, y)) return true;
        return false;
    };
    // Becomes the first column with ink, the left edge of the text. The search has no other end,
    // so the page must hold ink.
    int stems = 0;
    while (!hasInk(stems)) stems++;
    const int bottom = page.height - 60;
    // Four pixels wide and ending at stems - 1, the ruling touches the letters without covering
    // them.
    fill(page, {.left = stems - 4, .top = 60, .right = stems - 1, .bottom = bottom});
    for (const int y : {60, bottom})
        fill(page, {.left = stems - 4, .top = y, .right = page.width - 60, .bottom = y + 3});
    run(page);
    const auto area = Pg_GetObjectRunSet(Obj_Handles(Select::Zone).front()).runs;
    Bitmap zone = Bm_Create(page.width, page.height);
    Pg_PaintObjectRuns(area.get(), zone, 0, 0, 0, 0);
    int cut = 0;
    // Starts one column inside the letters, so the column right beside the ruling may be lost.
    for (int y = 0; y < page.height; y++)
        for (int x = stems + 1; x < page.width; x++) cut += isInk(text, x, y) && !Bm_TestPixel(zone, x, y);
    EXPECT_EQ(cut, 0);
}

// In a zone that is read light on dark, white paper beside the dark ground is no print.
TEST_F(PagePipeline, KnowsTheGroundOfLightPrint) {
    BitImage page = printPage(text, {.font = serifFont}).image;
    // Inverts all but a margin of 100 pixels, which gives light print on dark ground with white
    // paper around it.
    for (int y = 100; y < page.height - 100; y++)
        for (int x = 100; x < page.width - 100; x++) flip(page, x, y);
    load(page);
    // Done without run(), because the zone needs the Inverted mark and its handle goes into the
    // fragment.
    const int zone = addZone({wholeOf(page)}, ObjectMark::Inverted);
    ASSERT_EQ(D_PrepareRecognize(ReadingMode::ByResolution), Result::Ok);
    const auto liesOffGround = [&](int left, int top) {
        constexpr int side = 24;
        // Builds a solid square of 24 by 24 pixels, one cell per row, each linked to its
        // neighbours. The vector has its full size from the start, so the addresses taken stay
        // valid until the measuring is done.
        std::vector<SpanCell> cells(side);
        for (int i = 0; i < side; i++) {
            cells[i] = {i ? &cells[i - 1] : nullptr, i + 1 < side ? &cells[i + 1] : nullptr, top + i, left,
                        left + side - 1};
        }
        ScanFragment fragment{};
        fragment.box = {.left = left, .top = top, .right = left + side - 1, .bottom = top + side - 1};
        fragment.firstCell = &cells.front();
        fragment.lastCell = &cells.back();
        fragment.ink = side * side;
        fragment.region = zone;
        return Pg_MeasureBoxEdgeInk(fragment);
    };
    // The centre of the page is dark ground, while the square at 30 ends at 53, inside the white
    // margin.
    EXPECT_FALSE(liesOffGround(page.width / 2, page.height / 2));
    EXPECT_TRUE(liesOffGround(30, 30));
}

} // namespace
