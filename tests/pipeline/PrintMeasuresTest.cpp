/*
 * Prints known texts, measures a zone around them and compares line count, line height, stroke
 * length, slant and letter height with what text and font imply. A page has to be loaded and the
 * zone added before Pg_MeasureFragmentRuns gets the page at a quarter of its size; the results are
 * then read from the runStats of the zone's object.
 */
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "imaging/bitmap/ImageSteps.h"
#include "pipeline/EnginePage.h"
#include "pipeline/regions/RegionSearch.h"
#include "pipeline/text/ObjectRunStats.h"

namespace {

using PrintMeasures = EnginePage;

TEST_F(PrintMeasures, CountLinesAndTellSlantedType) {
    const std::string text = "The ferry to Marrow Island leaves at seven,\nand the keeper waves it off from the pier.\n"
                             "Nobody has seen him smile since the summer\nin which the lamp was made electric.";
    const auto measure = [this](const std::string& text, const char* font, double points) {
        const hostara::BitImage image = printPage(text, {.font = font, .points = points}).image;
        load(image);
        // The print stands 150 pixels in, half an inch at 300 dpi, so the zone leaves ten pixels
        // of white around it.
        constexpr int margin = 140;
        const int zone = addZone(
            {{.left = margin, .top = margin, .right = image.width - 1 - margin, .bottom = image.height - 1 - margin}});
        addZone(
            {{.left = 0, .top = 0, .right = 99, .bottom = 99}}); // slant is measured where there are zones to compare
        EXPECT_EQ(D_PrepareRecognize(ReadingMode::ByResolution), Result::Ok);
        Pg_MeasureFragmentRuns(halved(halved(Eng_PageImage())));
        // Copied by value before endPage, so that the stats of several pages can be compared after
        // these are gone.
        const ObjectRunStats stats = *Obj_At(zone)->runStats;
        endPage();
        return stats;
    };
    const ObjectRunStats upright = measure(text, serifFont, 11), large = measure(text, serifFont, 22);
    const ObjectRunStats slanted = measure(text, "/usr/share/fonts/truetype/dejavu/DejaVuSerif-Italic.ttf", 11);
    EXPECT_EQ(upright.lineCount, 4);
    EXPECT_EQ(slanted.lineCount, 4);
    EXPECT_EQ(measure("Bills of Fare", serifFont, 12).lineCount, 1); // its only white is in the letters
    // Twice the type size has to give more than a third more line height; the wide limit leaves
    // room for rounding on the reduced image.
    EXPECT_GT(large.lineHeight, upright.lineHeight * 4 / 3);
    const char* bold = "/usr/share/fonts/truetype/liberation2/LiberationSans-Bold.ttf";
    EXPECT_GT(measure("ILL", bold, 60).lineHeight, 150); // there is no white above or below its strokes
    EXPECT_GT(large.strokeLength, upright.strokeLength);
    EXPECT_GT(slanted.slantPercent, upright.slantPercent + 20);
    EXPECT_GT(slanted.slantScore, 50);
}

// Its ground was taken out of the large image, and the letters with it.
TEST_F(PrintMeasures, CountLinesOfLightPrint) {
    hostara::BitImage image = printPage("Harbours of the north\nFerries and their lamps", {.font = serifFont}).image;
    // Turning every bit over gives white letters on a black ground that reaches to the edges.
    for (uint8_t& byte : image.rows) byte = ~byte;
    load(image);
    const int zone = addZone({wholeOf(image)}, ObjectMark::Inverted);
    // The reduced image handed over is blank, so the two lines have to be counted from something
    // else than its pixels.
    Pg_MeasureFragmentRuns(blankLike(halved(halved(Eng_PageImage()))));
    EXPECT_EQ(Obj_At(zone)->runStats->lineCount, 2);
}

// Sizes are compared with limits of a tenth.
TEST_F(PrintMeasures, LetterHeightIsTheSameWhateverStandsThere) {
    const char* texts[] = {"The ferry to Marrow Island leaves at seven,\nand the keeper waves it off from the pier.",
                           "1907 4,250\n1908 5,130\n1909 6,870",
                           "Harbours . . . . . . . . . . . 12\nLamps . . . . . . . . . . . . 7", "CASH\nCHANGE"};
    for (const int dpi : {200, 300, 400})
        for (const char* text : texts) {
            const hostara::BitImage image = printPage(text, {.font = serifFont, .points = 11, .dpi = dpi}).image;
            load(image);
            const int zone = addZone({{.left = 0, .top = 0, .right = image.width - 1, .bottom = image.height - 1}});
            Pg_MeasureFragmentRuns(halved(halved(Eng_PageImage())));
            // At 300 dpi the expected height is 11 * 0.73 * 300 / 72, about 33.5 pixels, and 3.2
            // pixels either way are allowed. Both grow with the resolution, so the same relative
            // limit holds at 200 and 400 dpi.
            EXPECT_NEAR(Obj_At(zone)->runStats->letterHeight, 11 * 0.73 * dpi / 72, 0.07 * 11 * dpi / 72)
                << dpi << text;
            endPage();
        }
}

} // namespace
