/*
 * Checks when withStrongerPrint takes small marks for pieces of broken letters. Print riddled with
 * holes, and halves of letters with crumbs above them, must be mended. Dirt, decimal points, small
 * type near large type and the dots of whole letters must give no value. The helper stronger first
 * finds the letters and passes them on with the page, and pieces counts the boxes found, which
 * grow in number as letters break.
 */
#include "repair/PageRepair.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

#include <random>

using namespace hostara;

namespace {

size_t pieces(BitImage image) { return findLetters(image).boxes.size(); }

std::optional<BitImage> stronger(BitImage image) {
    const PrintedLetters letters = findLetters(image);
    return withStrongerPrint(image, letters);
}

}

TEST(FaintPrint, JoinsLettersThatFellToPieces) {
    const std::string line = "The ferry to Marrow Island leaves at nine; dogs ride free.\n";
    for (const int dpi : {250, 300, 450}) {
        const PrintedPage page = printPage(
            line + line + line, {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf", .points = 12, .dpi = dpi});
        EXPECT_FALSE(stronger(page.image)) << dpi;

        BitImage faint = page.image; // with holes all over
        std::mt19937 random(11);
        // Whole division: holes are 2 pixels a side at 250 dpi, 3 at 300 and 4 at 450.
        const int side = dpi / 100;
        // The holes add up to half the page's area. As they overlap, about 61 percent of the ink
        // is left, not 50.
        for (int i = faint.width * faint.height / (2 * side * side); i > 0; --i) {
            const int left = int(random() % unsigned(faint.width - side)),
                      top = int(random() % unsigned(faint.height - side));
            for (int y = top; y < top + side; ++y)
                for (int x = left; x < left + side; ++x) clearInk(faint, x, y);
        }
        if (dpi >= 300) {
            EXPECT_FALSE(lacksThinStrokes(faint, findLetters(faint))) << dpi << ": thick ones, too";
        }
        const std::optional<BitImage> result = stronger(faint);
        ASSERT_TRUE(result) << dpi;
        EXPECT_GT(pieces(faint), 2 * pieces(page.image)) << dpi;
        // Mending need not restore each letter: where the sound page has 120 boxes, fewer than 150
        // will do.
        EXPECT_LT(pieces(*result), 5 * pieces(page.image) / 4) << dpi;
    }
}

TEST(FaintPrint, DirtBetweenLettersIsNoPieceOfThem) {
    const std::string line = "The ferry to Marrow Island leaves at nine.\n";
    BitImage page =
        printPage(line + line + line, {.font = "/usr/share/fonts/truetype/liberation2/LiberationMono-Regular.ttf",
                                       .points = 12,
                                       .letterSpace = 6})
            .image;
    // Found before the dirt is drawn, so that each speck is placed by a real letter and not by an
    // earlier speck.
    const PrintedLetters letters = findLetters(page);
    std::mt19937 random(5);
    for (const Box& box : letters.boxes) {
        // Eight white columns stay between letter and speck, which is at most 5 columns wide and 7
        // rows high.
        const int left = box.right + 9, top = box.top + int(random() % 20u);
        const int width = 1 + int(random() % 5u), height = 1 + int(random() % 7u);
        for (int y = top; y < top + height; ++y)
            for (int x = left; x < left + width; ++x) setInk(page, x, y);
    }
    EXPECT_FALSE(stronger(page));
}

TEST(FaintPrint, PointsOfNumbersAreNoPiecesOfLetters) {
    std::string lines;
    // Each line has 9 points and commas to 16 digits, so more than a third of its marks are tiny
    // although no digit is broken.
    for (int i = 0; i < 12; ++i) lines += "1,2.5 0.3 7.1 8.4 2.6 9,4.8 3.5\n";
    BitImage page =
        printPage(lines, {.font = "/usr/share/fonts/truetype/paratype/PTS55F.ttf", .points = 9, .dpi = 150}).image;
    EXPECT_FALSE(lacksThinStrokes(page, findLetters(page)));
}

TEST(FaintPrint, SmallPrintBelowLargeIsNoPiecesOfLetters) {
    constexpr const char* font = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf";
    std::vector<WordToPrint> words;
    for (int i = 0; i < 24; ++i) words.push_back({"harbour", font, 26});
    // The small words have 180 letters, the large ones 168, and the small type is under two fifths
    // of the large one's size.
    for (int i = 0; i < 30; ++i) words.push_back({"market", font, 10, i == 0});
    for (const int dpi : {200, 300}) EXPECT_FALSE(stronger(printWords(words, {.dpi = dpi}).image)) << dpi;
}

TEST(FaintPrint, DotsOfWholeLettersAreNoPiecesOfThem) {
    constexpr const char* font = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf";
    std::vector<WordToPrint> words;
    for (int i = 0; i < 24; ++i) {
        // Each such word has five dotted letters, a colon and a stop, in type less than half as
        // large as its neighbour's.
        words.push_back({"Right-Middle_i:i.i", font, 6, true});
        words.push_back({"asdfASDF1234äöü", font, 13, true});
    }
    EXPECT_FALSE(stronger(printWords(words, {}).image));
}

TEST(FaintPrint, CrumbsBesideHalvesOfLettersArePiecesOfThem) {
    BitImage page = printPage(" ", {.font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf"}).image;
    const auto print = [&](int left, int top, int width, int height) {
        for (int y = top; y < top + height; ++y)
            for (int x = left; x < left + width; ++x) setInk(page, x, y);
    };
    // Sixty whole strokes fill rows 100 to 129. Below each, a foot in rows 215 to 229 and three
    // crumbs from row 200 on, 2, 5 and 8 columns wide, span the same 30 rows together.
    for (int i = 0; i < 60; ++i) {
        const int left = 100 + 25 * i;
        print(left, 100, 8, 30);
        print(left, 215, 8, 15); // the foot of a letter
        for (int crumb = 0; crumb < 3; ++crumb) print(left, 200 + 5 * crumb, 2 + 3 * crumb, 3);
    }
    EXPECT_TRUE(stronger(page));
}
