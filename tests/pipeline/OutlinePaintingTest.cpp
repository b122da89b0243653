/*
 * Painting is checked pixel by pixel against simple rules written out in the tests. Rectangles are
 * compared with a slow painter that places single pixels, and a polygon with a formula for its
 * shape. The last test sets a page and creates two regions, then runs the bookkeeping before it
 * asks for their areas. The fixture starts an engine and a session for each test, but sets no
 * page.
 */
#include "pipeline/outlines/OutlinePainting.h"
#include "control/EngineApi.h"
#include "control/Recognition.h"
#include "engine/EngineResult.h"
#include "engine/EngineState.h"
#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/RasterOperations.h"
#include "imaging/runs/RunPainting.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/regions/ObjectArea.h"
#include "pipeline/regions/ObjectPainting.h"

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr int width = 90, height = 70;

// A right shift rounds down for negative values too: -3 becomes -2, where a division by 2 would
// give -1 and shift pixels left of the origin.
int scaledDown(int value, int shift) { return shift < 0 ? value >> -shift : value << shift; }

class Painters : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_EQ(D_StartupIcr({}), Result::Ok);
        ASSERT_EQ(D_StartSession(), Result::Ok);
    }
    void TearDown() override { D_ShutdownIcr(); }
};

TEST_F(Painters, PlaceRectanglesLikeSinglePixels) {
    // The fixed seed repeats the same 300 rounds in every run, so a reported round can be found
    // again.
    std::mt19937 random(3);
    const auto between = [&](int low, int high) { return low + int(random() % (high - low + 1)); };
    for (int round = 0; round < 300; round++) {
        const int columnShift = between(-3, 2), rowShift = between(-3, 2), x0 = between(-9, 9), y0 = between(-9, 9);
        // Left may exceed right and top may exceed bottom. The loops then place nothing, and the
        // painter has to leave its bitmap blank as well.
        const Box rect{.left = between(-20, 120),
                       .top = between(-20, 120),
                       .right = between(-20, 200),
                       .bottom = between(-20, 200)};
        Bitmap painted = Bm_Create(width, height), expected = Bm_Create(width, height);
        Pg_PaintRectList({rect}, painted, {x0, y0, columnShift, rowShift});
        for (int y = rect.top; y <= rect.bottom; y++)
            for (int x = rect.left; x <= rect.right; x++)
                for (int dy = 0; dy < std::max(1 << std::max(rowShift, 0), 1); dy++)
                    for (int dx = 0; dx < 1 << std::max(columnShift, 0); dx++) {
                        // The origin is taken off after scaling. With a shift of 1 and x0 = 2, x =
                        // 5 covers columns 8 and 9; with a shift of -1 it lands in column 0.
                        const int column = scaledDown(x, columnShift) + dx - x0;
                        const int row = scaledDown(y, rowShift) + dy - y0;
                        // The rectangles reach beyond the bitmap on all sides, and what falls
                        // outside is dropped.
                        if (column >= 0 && column < width && row >= 0 && row < height)
                            Bm_SetBitRange(expected.row(row), column, column);
                    }
        // The exclusive or leaves in painted just the pixels in which the two differ.
        Bm_RasterOp(expected, painted, RasterCode::Xor);
        ASSERT_TRUE(Bm_IsEmpty(painted)) << "round " << round;
    }
}

TEST_F(Painters, FillOutlinesWithTheirBorders) {
    Outline angle;
    // The corners reach past the left and lower edges of the bitmap, so clipping is tested along
    // with the fill.
    angle.corners = {{-5, 10}, {30, 10}, {30, 20}, {60, 20}, {60, 90}, {-5, 90}};
    Bitmap painted = Bm_Create(width, height);
    Pg_FillOutlinePolygon(angle, painted);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            // Border pixels belong to the shape: 60, 20 is painted and 31, 19 is not.
            const bool isInside = y >= 10 && (x <= 30 || (x <= 60 && y >= 20));
            ASSERT_EQ(Bm_TestPixel(painted, x, y), isInside) << x << ", " << y;
        }
}

// Objects that are outlined by corners share the page through the label map.
TEST_F(Painters, GiveTheUpperObjectWhatTwoObjectsCover) {
    ASSERT_EQ(D_SetPage({.xDpi = 100, .yDpi = 100, .height = 64, .width = 64, .rowBytes = 8}), Result::Ok);
    // No image is read in this test. The flag is set by hand before the page is prepared.
    Eng_SetFlags(Engine::HasImage);
    Pg_InitPageDescriptor();
    Outline left, right;
    left.corners = {{0, 0}, {39, 0}, {39, 39}, {0, 39}};
    right.corners = {{20, 10}, {59, 10}, {59, 29}, {20, 29}};
    // The region created later lies on top.
    const int lower = D_CreateRegion(Select::NewHandle, {}, &left),
              upper = D_CreateRegion(Select::NewHandle, {}, &right);
    ASSERT_EQ(Eng_RunRegionBookkeeping(), Result::Ok);
    Bitmap areas[2] = {Bm_Create(64, 64), Bm_Create(64, 64)};
    for (int i = 0; i < 2; i++) {
        const ObjectArea area = Pg_GetObjectRunSet(i ? upper : lower);
        Pg_PaintObjectRuns(area.runs.get(), areas[i], 0, 0, 0, area.rowShift);
    }
    for (int y = 0; y < 64; y++)
        for (int x = 0; x < 64; x++) {
            // Both shapes cover columns 20 to 39 of rows 10 to 29. These 400 pixels go to the
            // upper one, which keeps its 800 while the lower one is left with 1200.
            const bool isUpper = x >= 20 && x < 60 && y >= 10 && y < 30, isLower = !isUpper && x < 40 && y < 40;
            ASSERT_EQ(Bm_TestPixel(areas[0], x, y), isLower) << x << ", " << y;
            ASSERT_EQ(Bm_TestPixel(areas[1], x, y), isUpper) << x << ", " << y;
        }
}

} // namespace
