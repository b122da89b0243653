/*
 * Small pages with a few zones show how an object's area is combined and painted. SmallPage adds a
 * 64 x 48 image with a diagonal of ink to the engine fixture, and each test loads it first. The
 * tests then put run sets on zones by hand or pass components in, and compare pixel counts with
 * areas worked out from the boxes.
 */
#include "engine/ObjectTable.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/runs/RunListOperations.h"
#include "pipeline/EnginePage.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/regions/ObjectArea.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/wholepage/PageImageChanges.h"
#include "tools/Ink.h"

namespace {

// Right and bottom are inclusive, hence the - 1: a side of 10 from 0 ends at 9.
constexpr Box boxAt(int left, int top, int side) {
    return {.left = left, .top = top, .right = left + side - 1, .bottom = top + side - 1};
}

class SmallPage : public EnginePage {
protected:
    SmallPage() {
        image.rows.resize(size_t(image.bytesPerRow) * image.height);
        for (int i = 0; i < image.height; i++) setInk(image, i, i);
    }

    hostara::BitImage image{.width = 64, .height = 48, .bytesPerRow = 8};
};

TEST_F(SmallPage, TwoAreasBecomeOne) {
    load(image);
    const int left = addZone({boxAt(0, 0, 10)}), right = addZone({boxAt(5, 5, 10)});
    // Without run sets the union reports false, so the sets are attached by hand before the second
    // try.
    EXPECT_FALSE(Pg_UnionRunSets(left, right, left)); // they keep none yet
    for (const int zone : {left, right})
        Obj_At(zone)->runSet = std::make_shared<RunList>(Rect_NewRunList(Obj_At(zone)->outline.rects));
    EXPECT_TRUE(Pg_UnionRunSets(left, right, left));
    // The squares share columns and rows 5 to 9, and those 25 pixels count once. Only the target,
    // left, changes.
    EXPECT_EQ(pixelCount(*Obj_At(left)->runSet), 100 + 100 - 25);
    EXPECT_EQ(pixelCount(*Obj_At(right)->runSet), 100);
}

// Each row of runs stands for several of the page. They no longer hold once objects have changed.
TEST_F(SmallPage, AnObjectIsPaintedByItsRunsWhileTheseHold) {
    load(image);
    const int zone = addZone({boxAt(8, 8, 16)});
    // The runs are deliberately smaller than the outline, 4 columns against 16, so the pixel count
    // tells which of the two was painted.
    Obj_At(zone)->runSet = std::make_shared<RunList>(Rect_NewRunList({boxAt(8, 8 >> Pg_GetRunSetRowShift(), 4)}));
    for (const bool theyHold : {false, true}) {
        if (theyHold) Pg_EnableObjectRunSets();
        Bitmap whole = Bm_Create(64, 48), half = Bm_Create(32, 24);
        Pg_PaintObject(whole, zone, {});
        // The two -1 are shifts that halve columns and rows, which moves the corner from 8, 8 to
        // 4, 4.
        Pg_PaintObject(half, zone, {0, 0, -1, -1});
        EXPECT_EQ(Bm_CountPixels(whole), theyHold ? 4 * 4 << Pg_GetRunSetRowShift() : 16 * 16);
        EXPECT_EQ(Bm_CountPixels(half), theyHold ? 2 * 2 << Pg_GetRunSetRowShift() : 8 * 8);
        EXPECT_TRUE(Bm_TestPixel(whole, 8, 8) && Bm_TestPixel(half, 4, 4));
    }
}

TEST_F(SmallPage, ComponentsArePaintedAsBoxes) {
    const CcrComponent small{.left = 8, .top = 4, .width = 4, .height = 2},
        atTheEdge{.left = 60, .top = 40, .width = 40, .height = 40};
    const CcrComponent* components[] = {&small, nullptr, &atTheEdge};
    Bitmap painted = Bm_Create(32, 48);
    Pg_PaintComponentBoxes(components, painted, {1, 0, -1, 0}); // at half the width, a column further left
    // Columns 8 to 11 halve to 4 and 5 and move to 3 and 4, over 2 rows. The other box starts at
    // 60 / 2 - 1 = 29 and is cut at column 31 and row 47, leaving 3 x 8. The null entry is passed
    // over.
    EXPECT_EQ(Bm_CountPixels(painted), 2 * 2 + 3 * 8);
    EXPECT_TRUE(Bm_TestPixel(painted, 3, 4) && Bm_TestPixel(painted, 4, 5));
    EXPECT_TRUE(Bm_TestPixel(painted, 29, 40) && Bm_TestPixel(painted, 31, 47));
}

TEST_F(SmallPage, EveryPixelCanBeDoubled) {
    load(image);
    Pg_DoubleRowsInPlace();
    Pg_DoubleColumnsInPlace();
    ASSERT_EQ(Eng_PageImage().width, 2 * image.width);
    ASSERT_EQ(Eng_PageImage().height, 2 * image.height);
    // Each pixel becomes a block of 2 x 2, so halving the coordinates leads back to its source.
    for (int y = 0; y < 2 * image.height; y++)
        for (int x = 0; x < 2 * image.width; x++)
            ASSERT_EQ(Bm_TestPixel(Eng_PageImage(), x, y), isInk(image, x / 2, y / 2)) << x << ", " << y;
}

} // namespace
