/*
 * Prints a text at a known resolution, hands the picture to guessResolution as the image of a page
 * and compares the dpi that it leaves there.
 */
#include "bridge/PageResolution.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

using namespace hostara;

namespace {

int guessedFor(BitImage image) {
    Page* page = newPage(std::move(image));
    guessResolution(*page);
    const int dpi = page->image.xDpi;
    deletePage(page);
    return dpi;
}

}

TEST(PageResolution, IsTakenFromThePrintOrTheSheet) {
    const std::string font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf";
    const std::string text =
        "The ferry to Marrow Island leaves at nine. Dogs ride free, pianos do not. Whoever misses it "
        "may wait in the tea room until the next one ............ 12\n............... 14\n";
    for (const int dpi : {150, 300, 600}) {
        EXPECT_NEAR(guessedFor(printPage(text, {.font = font, .points = 10, .dpi = dpi}).image), dpi, .25 * dpi);
    }
    BitImage sheet = printPage(text, {.font = font, .points = 12, .dpi = 200, .widthInches = 7.5}).image;
    ASSERT_EQ(sheet.width, 1700);
    // 1700 by 2200 dots are 8.5 by 11 inches at 200 dpi, a Letter sheet, so the guess has to hit
    // exactly; the rows must grow with the height.
    sheet.height = 2200;
    sheet.rows.resize(size_t(sheet.height) * sheet.bytesPerRow);
    EXPECT_EQ(guessedFor(sheet), 200);
}
