/*
 * Checks which marks on a page are taken for drawings and which words go with them. Each test
 * paints ink into a blank image, then calls textAround, which loads the image, makes up words in a
 * text region, writes the page records and joins the drawings. What is left of the text is the
 * answer, and the page model's zone entries are the drawings found. The painting must be done
 * before that call, as the image is loaded first.
 */
#include "bridge/PageDrawings.h"

#include "engine/ObjectTable.h"
#include "format/LineWalkers.h"
#include "imaging/bitmap/BitRow.h"
#include "output/images/RowCoder.h"
#include "output/images/ZoneImage.h"
#include "output/records/PageRecords.h"
#include "pagetext/PageTextModel.h"
#include "pipeline/EnginePage.h"
#include "tools/MadeUpWords.h"

#include <cstdlib>

using namespace hostara;

namespace {

class PageDrawings : public EnginePage {
protected:
    void fill(int left, int top, int right, int bottom) {
        // The last row is painted too, so a fill with equal top and bottom is one row high.
        for (int y = top; y <= bottom; ++y) Bm_SetBitRange(&image.rows[size_t(y * image.bytesPerRow)], left, right);
    }
    void frame(int left, int top, int right, int bottom) {
        for (const int y : {top, bottom}) fill(left, y - 1, right, y + 1);
        for (const int x : {left, right}) fill(x - 1, top, x + 1, bottom);
    }
    // Its head points down.
    void arrow(int x, int top, int bottom) {
        fill(x - 1, top, x + 1, bottom);
        // The head is built from its tip upwards and grows by a pixel on both sides every second
        // row, to 12 on each side at the 26th.
        for (int i = 0; i < 26; ++i) fill(x - i / 2, bottom - i, x + i / 2, bottom - i);
    }

    // What the text holds once drawings are joined. The words are read in the frames, one in a line, with some text
    // below.
    std::string textAround(int wordsInFrame, const std::string& word = "in",
                           const std::vector<int>& rows = {160, 460}) {
        // The order matters: the page must be there before its regions, and the records before the
        // drawings are joined, since joining works on what the records hold.
        load(image);
        const int gone = addZone({{.left = 0, .top = 0, .right = 9, .bottom = 9}}); // the next region takes its number
        const int zone = addZone({{.left = 20, .top = 20, .right = 1180, .bottom = 880}});
        Obj_DeleteOne(gone);
        MadeUpWords words;
        for (const int row : rows) {
            words.startLine(zone, row);
            // Words start 100 pixels apart from column 320, so the default rows 160 and 460 put
            // the first one inside frames that begin at 300 and span 100 to 200 and 400 to 500.
            for (int i = 0; i < wordsInFrame; ++i) words.addWord(word, 320 + 100 * i);
        }
        words.startLine(zone, 800);
        words.addWord("below", 300);
        emitPageRecords(words);
        joinDrawings();
        std::string text;
        for (const PageLine* line = Fa_FirstLine(Out_PageModel().blocks.first); line; line = Fa_NextLine(line))
            for (const PageChar& character : charsOf(*line)) text += char(character.code);
        return text;
    }

    BitImage image{.width = 1200, .height = 900, .bytesPerRow = 152, .rows = std::vector<uint8_t>(152 * 900)};
};

}

TEST_F(PageDrawings, AreWholeWithTheirLabels) {
    frame(300, 100, 600, 200);
    frame(300, 400, 600, 500);
    arrow(450, 200, 400);
    // Both labels leave the text with the drawing, and only the line outside it stays.
    EXPECT_EQ(textAround(1), "below");
    ASSERT_EQ(Out_PageModel().zoneEntries.size(), 1u);
    const int region = Out_PageModel().zoneEntries[0].objectId;
    EXPECT_NE(EncodeRegionImage(region, ImageCoding::PlainRows)->encodeStrip().find('\xFF'), std::string::npos);
    // The one region has to reach from the upper frame's top left corner to the lower one's bottom
    // right. The two deviations at each corner may add up to 9 pixels.
    const Box& place = Obj_At(region)->outline.box;
    EXPECT_LT(std::abs(place.left - 300) + std::abs(place.top - 100), 10);
    EXPECT_LT(std::abs(place.right - 600) + std::abs(place.bottom - 500), 10);
}

TEST_F(PageDrawings, AreNeitherTablesNorFramesAroundText) {
    frame(300, 100, 600, 300);
    // The frames share the side at row 300, as cells of a table would. Both words stay in the text
    // and no drawing comes of it.
    frame(300, 300, 600, 500);
    EXPECT_EQ(textAround(1), "ininbelow");
    EXPECT_TRUE(Out_PageModel().zoneEntries.empty());
}

// As in the boxes of a flow chart
TEST_F(PageDrawings, HoldNoParagraph) {
    // Three lines of 20 letters still pass for a label and go, which leaves the 5 letters of
    // "below". Three lines of 35 are a paragraph and stay.
    for (const size_t letters : {20, 35}) {
        // The second round must not paint over the ink of the first.
        image.rows.assign(image.rows.size(), 0);
        frame(300, 100, 1100, 300);
        frame(300, 400, 1100, 600);
        arrow(450, 300, 400);
        const std::string text = textAround(1, std::string(letters, 'n'), {140, 190, 240});
        EXPECT_EQ(text.size() > 5, letters > 30) << text;
        // The page is closed here because textAround loads another one in the next round.
        endPage();
    }
}

TEST_F(PageDrawings, AreNeitherTouchingLettersNorTheEdgeOfTheSheet) {
    for (int i = 0; i < 80; ++i) {
        fill(320 + i, 110 + i, 326 + i, 110 + i); // from one line into the next, at the beginning of both
        // This makes a wedge at the left edge, from row 200 to row 599, that is 80 columns wide at
        // its foot.
        fill(0, 200 + 5 * i, i, 204 + 5 * i);
    }
    // All twelve words, six in each line, have to come through.
    EXPECT_EQ(textAround(6, "inn"), "inninninninninninninninninninninninnbelow");
    EXPECT_TRUE(Out_PageModel().zoneEntries.empty());
}

// As the name beside a logo, with a ruling from one below the other
TEST_F(PageDrawings, LeaveTheTextOnTheirRuling) {
    // A slanting stroke from row 100 to row 259 meets the ruling at its foot. The ruling runs on
    // below the words of row 160, which must not be drawn in with it.
    for (int i = 0; i < 160; ++i) fill(100 + i, 100 + i, 108 + i, 100 + i);
    fill(100, 258, 1000, 260);
    EXPECT_EQ(textAround(6, "inn", {160}), "inninninninninninnbelow");
    EXPECT_EQ(Out_PageModel().zoneEntries.size(), 1u);
}

TEST_F(PageDrawings, MayHaveWhiteBarsOnly) {
    fill(300, 500, 900, 502);
    // Bars are outlines on a common base line at row 500. Their tops fall from row 285 to row 385,
    // so no two are of one height.
    for (const int x : {340, 440, 540, 640, 740}) frame(x, 200 + x / 4, x + 60, 500);
    EXPECT_EQ(textAround(0), "below");
    EXPECT_EQ(Out_PageModel().zoneEntries.size(), 1u);
}

// The figures between two charts are near enough to both.
TEST_F(PageDrawings, MayShareALine) {
    for (const int foot : {430, 680}) {
        fill(300, foot, 900, foot + 2);
        // The upper chart's bars reach from about row 254 to 430, the lower one's from about 504
        // to 680. The line at row 460 lies in the gap between them.
        for (const int x : {340, 440, 540, 640, 740}) frame(x, foot - 210 + x / 10, x + 60, foot);
    }
    // One of the two figures goes, and it goes once although both charts could claim it.
    EXPECT_EQ(textAround(1, "10"), "10below");
    // The lines that stay are numbered without a gap: 0 for the figure and 1 for "below".
    EXPECT_EQ(Fa_LastLine(Out_PageModel().blocks.first)->index, 1);
    EXPECT_EQ(Out_PageModel().zoneEntries.size(), 2u);
}

// The letter that it was read as goes, and the line stays.
TEST_F(PageDrawings, MayBeSolidMarksBesideText) {
    fill(300, 100, 410, 220);
    // The mark covers the place of the first word at 320, row 160. Of the six words in the two
    // lines one goes, and its neighbours at 420 and 520 stay.
    EXPECT_EQ(textAround(3), "inininininbelow");
    EXPECT_EQ(Out_PageModel().zoneEntries.size(), 1u);
}

// Each too low for a drawing
TEST_F(PageDrawings, MayBeStrokesBelowEachOther) {
    // Each stroke is a zigzag of three waves, 27 rows high in all: the offset runs from 20 down to
    // 0 and back within 80 columns, and the stroke is 7 thick. Thirteen white rows part one from
    // the next, yet the three must come out as a single drawing.
    for (const int top : {560, 600, 640})
        for (int x = 0; x < 240; ++x)
            fill(300 + x, top + std::abs(x % 80 - 40) / 2, 300 + x, top + 6 + std::abs(x % 80 - 40) / 2);
    EXPECT_EQ(textAround(0), "below");
    EXPECT_EQ(Out_PageModel().zoneEntries.size(), 1u);
}
