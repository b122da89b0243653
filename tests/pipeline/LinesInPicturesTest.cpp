/*
 * A solid block is marked as a picture where the page holds a narrow column of digit-like bars,
 * and takeLines has to clear all of it, for one digit per row and for two.
 */
#include "pipeline/pictures/LinesInPictures.h"

#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "pipeline/EnginePage.h"
#include "pipeline/PassFlags.h"

// Close together and between rulings, they are as dense as one.
TEST_F(EnginePage, AColumnOfShortNumbersIsNoPicture) {
    constexpr int width = 1200, rowBytes = width / 8;
    hostara::BitImage page{.width = width, .height = width, .xDpi = 300, .yDpi = 300, .bytesPerRow = rowBytes};
    for (const int digits : {1, 2}) {
        constexpr int digitWidth = 16, step = 22;
        page.rows.assign(size_t(rowBytes) * width, 0);
        // With two digits the box runs from 400 to 443 and the bars start at 400 and 422.
        const Box column{.left = 400, .top = 200, .right = 399 + digits * step, .bottom = 800};
        for (int y = column.top; y < column.bottom; y++)
            for (int left = column.left; left < column.right; left += step)
                if ((y - column.top) % 32 < 24)
                    Bm_SetBitRange(page.rows.data() + size_t(y) * rowBytes, left, left + digitWidth);
        load(page);
        // The candidate is marked in the coarser cells of level 1, so the box has to be converted
        // first.
        const Box cells = Pg_BoxAtLevel(column, 1);
        Bitmap pictures = Pg_CreateLevelBitmap(1), lines;
        for (int y = cells.top; y <= cells.bottom; y++) Bm_SetBitRange(pictures.row(y), cells.left, cells.right);
        takeLines(pictures, lines, Pg_SetResolutionParams(RunFlag::FindRegions));
        EXPECT_TRUE(Bm_IsEmpty(pictures)) << digits;
    }
}
