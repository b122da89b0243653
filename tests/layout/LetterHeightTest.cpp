/*
 * Prints four texts in one typeface and size at three resolutions and expects the measured letter
 * height to follow from size and resolution alone, whatever mix of words, figures, dots or
 * capitals is on the page.
 */
#include "layout/page/LetterHeight.h"

#include "engine/ObjectTable.h"
#include "pipeline/EnginePage.h"

namespace {

using LetterHeight = EnginePage;

// Sizes are compared with limits of a tenth.
TEST_F(LetterHeight, IsTheSameWhateverStandsThere) {
    const char* texts[] = {"The ferry to Marrow Island leaves at seven,\nand the keeper waves it off from the pier.",
                           "1907 4,250\n1908 5,130\n1909 6,870",
                           "Harbours . . . . . . . . . . . 12\nLamps . . . . . . . . . . . . 7", "CASH\nCHANGE"};
    for (const int dpi : {200, 300, 400})
        for (const char* text : texts) {
            const hostara::BitImage image = printPage(text, {.font = serifFont, .points = 11, .dpi = dpi}).image;
            load(image);
            const int zone = addZone({{.left = 0, .top = 0, .right = image.width - 1, .bottom = image.height - 1}});
            // At 300 dpi the type is 11 * 300 / 72 = 45.8 pixels, so 33.5 are expected, give or
            // take 3.2.
            EXPECT_NEAR(letterHeight(*Obj_At(zone)), 11 * 0.73 * dpi / 72, 0.07 * 11 * dpi / 72) << dpi << text;
            endPage();
        }
}

} // namespace
