#include "output/records/BaselineFit.h"

#include <gtest/gtest.h>

// Feet of letters, 40 pixels apart from column 100 and row 500 on
TEST(BaselineFit, SlopesWhereThereAreLettersEnough) {
    const struct {
        const char* name;
        int letters, columnsToARow, column, row;
    } cases[] = {{"level", 12, 10000, 900, 500},       {"falling", 12, 20, 900, 540},
                 {"rising", 12, -20, 900, 460},        {"no text is so steep", 12, 2, 140, 510},
                 {"the mean of few", 5, 20, 900, 504}, {"one", 1, 20, 900, 500}};
    for (const auto& [name, letters, columnsToARow, column, row] : cases) {
        BaselineFit fit;
        for (int i = 0; i < letters; i++) fit.add({100 + 40 * i, 500 + 40 * i / columnsToARow});
        EXPECT_EQ(fit.at(column), row) << name;
    }
    EXPECT_FALSE(BaselineFit().at(100));
}
