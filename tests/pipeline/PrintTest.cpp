// What a pass tells of the print as a whole.

#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "engine/Rulings.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "pages/SampleText.h"
#include "pipeline/EnginePage.h"
#include "pipeline/PassFlags.h"
#include "tools/Ink.h"

using hostara::BitImage;

namespace {

class Print : public EnginePage {
protected:
    // Sums the black pixels of whole rows, first and last included, in the image that the engine
    // holds at the moment. Called before and after a pass it shows what the pass has changed.
    int64_t inkOfRows(int first, int last) {
        int64_t ink = 0;
        for (const int count : Bm_RowPixelCounts(
                 Eng_PageImage(), {.left = 0, .top = first, .right = Eng_Page().width - 1, .bottom = last}))
            ink += count;
        return ink;
    }
};

// Every third pixel on a left edge gets a neighbour.
BitImage withRaggedEdges(BitImage image) {
    for (size_t place = 0; place < image.rows.size(); ++place) {
        // Marks white pixels whose right neighbour in the same byte is black: 00111000 gives
        // 01000000, and the row becomes 01111000. An edge on the first bit of a byte is left as it
        // is. Rows 0, 3, 6 and so on are changed.
        const int row = image.rows[place], starts = ~row & row << 1 & 0xFF;
        if (place / size_t(image.bytesPerRow) % 3 == 0) image.rows[place] |= uint8_t(starts);
    }
    return image;
}

}

TEST_F(Print, EdgesMayBeRagged) {
    const auto isPoor = [&](const BitImage& image, int question = PassFlag::MayLowerQuality) {
        load(image);
        D_ProcessPageImage(question);
        return readsPoorPrint();
    };
    const BitImage print = printPage(sampleText, {.font = serifFont}).image;
    EXPECT_TRUE(isPoor(print));
    EXPECT_TRUE(isPoor(print, RunFlag::PageMeasure));
    // Only the edges differ from the print above, so they alone turn the answer.
    EXPECT_FALSE(isPoor(withRaggedEdges(print)));
}

TEST_F(Print, TheLineOfAFaxMachineStandsApart) {
    BitImage page = printPage(sampleText, {.font = serifFont}).image;
    load(page);
    D_ProcessPageImage(RunFlag::TopBand);
    EXPECT_EQ(Eng_GetBandTop(), -1) << "the first line of the text";

    const BitImage line = printPage("12 Mar 98   10:22   HARBOUR OFFICE   P.1",
                                    {.font = "/usr/share/fonts/truetype/dejavu/DejaVuSans-ExtraLight.ttf"})
                              .image;
    constexpr int lineTop = 150, rows = 60, top = 12;
    // Rows 150 to 209, where the print begins below its margin, go to rows 12 to 71 of the page.
    // Whole rows are copied, so both images need the same number of bytes per row.
    std::copy_n(line.rows.begin() + ptrdiff_t(lineTop) * line.bytesPerRow, ptrdiff_t(rows) * line.bytesPerRow,
                page.rows.begin() + ptrdiff_t(top) * page.bytesPerRow);
    load(page);
    const int64_t before = inkOfRows(0, 100);
    D_ProcessPageImage(RunFlag::TopBand | RunFlag::FindRegions | PassFlag::SkipLayout);
    EXPECT_NEAR(Eng_GetBandTop(), top + rows, 25);
    // With 1000 black pixels before, more than 1250 are needed after the pass.
    EXPECT_GT(inkOfRows(0, 100), before * 5 / 4) << "its fine strokes are widened";
    std::vector<int> texts = Obj_Handles(Select::Zone);
    const auto isStamp = [](int zone) { return Obj_At(zone)->type == ObjectType::TimeStamp; };
    EXPECT_EQ(std::erase_if(texts, isStamp), 1u) << "it is read by itself";
    EXPECT_FALSE(texts.empty());
    for (const int text : texts) EXPECT_GT(Obj_At(text)->outline.box.top, Eng_GetBandTop());
}

TEST_F(Print, ASpeckMakesNoFaxLineOfTheFirstLine) {
    constexpr int margin = 130;
    BitImage page = printPage(std::string("The harbour of Wexley\n") + sampleText, {.font = serifFont}).image;
    // The first line stood 150 rows down and now stands about 20 down, where a fax line might be.
    // The height has to shrink with the rows.
    page.rows.erase(page.rows.begin(), page.rows.begin() + ptrdiff_t(margin) * page.bytesPerRow);
    page.height -= margin;
    // Six by six pixels, left of the text.
    for (int i = 0; i < 36; i++) setInk(page, 10 + i % 6, 30 + i / 6);
    load(page);
    D_ProcessPageImage(RunFlag::PageMeasure);
    EXPECT_EQ(Eng_GetBandTop(), -1) << "it begins where the next ones do";
}
