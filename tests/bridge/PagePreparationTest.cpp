#include "bridge/PagePreparation.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

// Large scans would take hundreds of megabytes.
TEST(PagePreparation, SmallPrintIsEnlargedOnPagesOfUsualSize) {
    const std::string line = "The ferry to Marrow Island leaves at nine; dogs ride free.\n";
    hostara::BitImage page =
        printPage(line + line + line,
                  {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf", .points = 8, .dpi = 150, .widthInches = 40})
            .image;
    EXPECT_EQ(neededPreparation(page).across, 2);
    page.height = 200'000'000 / 4 / page.width;
    page.rows.resize(size_t(page.height) * size_t(page.bytesPerRow));
    EXPECT_EQ(neededPreparation(page).across, 1);
}
