#include "pipeline/tables/PrintedTables.h"

#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"

#include <gtest/gtest.h>

TEST(PrintedTables, MayHoldNamesAndNumbers) {
    Bitmap print = Bm_Create(500, 400);
    int top = 10;
    const auto write = [&](int left, int letters) {
        for (int y = top; y < top + 10; y++)
            for (int i = 0; i < letters; i++) Bm_SetBitRange(print.row(y), left + 8 * i, left + 8 * i + 6);
    };
    for (const auto& [name, number] : {std::pair{10, 5}, {7, 6}, {12, 4}, {9, 5}, {11, 6}, {8, 4}}) {
        write(20, name);
        write(300 - 8 * number, number);
        top += 24;
    }
    Rulings none{.level = blankLike(print)};
    const std::vector<PrintedTable> tables = tablesAmong(print, none);
    ASSERT_EQ(tables.size(), 1u);
    EXPECT_EQ(tables[0].cells.size(), 12u);
}
