#include "pipeline/tables/PrintedTables.h"

#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"

#include <gtest/gtest.h>

TEST(PrintedTables, EndAtALineAboveOtherColumns) {
    Bitmap print = Bm_Create(500, 400);
    int top = 10;
    const auto write = [&](int left, int letters) {
        for (int y = top; y < top + 10; y++)
            for (int i = 0; i < letters; i++) Bm_SetBitRange(print.row(y), left + 8 * i, left + 8 * i + 5);
    };
    const auto addRows = [&](const std::vector<int>& columns, int letters) {
        for (int row = 0; row < 6; row++, top += 24)
            for (const int left : columns) write(left, letters);
    };
    addRows({20, 120, 220, 320}, 5);
    write(20, 28); // as the heading of a group would
    top += 24;
    addRows({20, 150, 320}, 10);
    Rulings none{.level = blankLike(print)};
    std::vector<size_t> cells;
    for (const PrintedTable& table : tablesAmong(print, none)) cells.push_back(table.cells.size());
    EXPECT_EQ(cells, (std::vector<size_t>{24, 18}));
}
