// Whole pages whose text areas the engine has to find itself.

#include "bridge/WholePage.h"
#include "host/HostSettings.h"
#include "host/LetterContainer.h"
#include "host/Utf8.h"
#include "pages/SampleText.h"
#include "tools/Ink.h"
#include "tools/PrintedPage.h"
#include "tools/TextDistance.h"
#include "tools/TurnedPage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <random>
#include <regex>

using namespace hostara;

namespace {

// Builds pages from printed pieces and drawn strokes, has them read without any given zones, and
// checks the order, completeness and purity of the text. Tests put print on a blank page with
// paste, draw rulings, frames or dirt with setInk, and read the result with readWhole. Most
// comparisons go through inOneLine, so line breaks don't count, and withHyphens where the kind of
// dash doesn't matter. Settings outlast a test, so those that change one put it back. Offsets
// often subtract 150, the margin that printPage leaves around its print.
constexpr const char* font = "/usr/share/fonts/truetype/paratype/PTF55F.ttf";
constexpr const char* typewriter = "/usr/share/fonts/truetype/liberation2/LiberationMono-Regular.ttf";

// Gives an all-white page, as resize fills the rows with zeros and a set bit is ink. It states 300
// dpi; tests at another resolution overwrite that.
BitImage blankPage(int width, int height) {
    BitImage page;
    page.width = width;
    page.height = height;
    // Rows are padded to whole groups of 32 pixels. A width of 2100 gives 2131 / 32 = 66 groups,
    // so 264 bytes with room for 2112 pixels.
    page.bytesPerRow = (width + 31) / 32 * 4;
    page.xDpi = page.yDpi = 300;
    page.rows.resize(size_t(page.bytesPerRow) * height);
    return page;
}

// Adds ink and never removes any, so the white margins of pieces may overlap print that is already
// there. Offsets count from the edge of the image, not from its ink, and may be negative as long
// as no ink falls off the page: nothing is clipped here.
void paste(const BitImage& part, BitImage& page, int left, int top) {
    for (int y = 0; y < part.height; ++y)
        for (int x = 0; x < part.width; ++x)
            if (isInk(part, x, y)) setInk(page, left + x, top + y);
}

// Turns line breaks and other control characters into blanks, then shrinks each run of blanks to
// one. "a\r\n b" becomes "a b". A line break at the end leaves one blank, which is why several
// expected texts end in a blank.
std::u16string inOneLine(std::u16string text) {
    std::replace_if(
        text.begin(), text.end(), [](char16_t c) { return c < u' '; }, u' ');
    text.erase(std::unique(text.begin(), text.end(), [](char16_t a, char16_t b) { return a == u' ' && b == u' '; }),
               text.end());
    return text;
}

// Dashes take several bytes in UTF-8, so the pattern lists them as alternatives. A set in brackets
// would match their single bytes.
std::string withHyphens(const std::string& text) { return std::regex_replace(text, std::regex("—|–"), "-"); }

// Gives the page no zones, so the areas must be found. A failed result is reported but doesn't end
// the test; the comparison of the text then fails as well.
std::u16string readWhole(const BitImage& image) {
    setDataDirectory(KNOWLEDGE_DIR);
    const std::unique_ptr<Page, decltype(&deletePage)> page(newPage(image), deletePage);
    page->languages[0] = 1;
    LetterContainer letters;
    EXPECT_EQ(readWholePage(*page, nullptr, nullptr, nullptr, letters), HostResult::Ok);
    return letters.text();
}

// Some tests cut what was read at "The harbour" to get at the headings above, so this text has to
// begin with these words, and it holds no dash or capital S, on which others rely.
const std::string boats = "The harbour was quiet when the last boat came in. Nobody had waited for it but the old "
                          "pilot, who counted the sails and went home. On the next morning the nets hung empty "
                          "along the wall, and the children played between them until noon. What had become of "
                          "the other eleven boats was never written down in the book of the harbour.";
const std::string gardens = "A garden on a roof needs less earth than one would think. Herbs are content with the "
                            "depth of a hand, beans want twice as much, and only trees ask for a strong ceiling. "
                            "Water is heavier than soil, so the barrels stand above the walls and never in the "
                            "middle. In the evening the whole street smells of mint and of warm stone.";

// Their lines stand out of step, so that reading across would mix them.
TEST(WholePages, ReadsColumnsOneAfterTheOther) {
    const PrintedPage headline = printPage("Boats and Gardens", {.font = font, .points = 24});
    const PrintedPage columns[] = {printPage(boats, {.font = font, .points = 10, .widthInches = 2.6}),
                                   printPage(gardens, {.font = font, .points = 10, .widthInches = 2.6})};
    BitImage page = blankPage(2100, 1500);
    paste(headline.image, page, 0, 0);
    // The left column starts 21 pixels above the right one. Lines read across both would alternate
    // between two texts and go far beyond the distance of 6.
    paste(columns[0].image, page, 0, 250);
    paste(columns[1].image, page, 860, 271);
    const std::string expected = headline.text + '\n' + columns[0].text + '\n' + columns[1].text;
    EXPECT_LE(textDistance(inOneLine(fromUtf8(expected)), inOneLine(readWhole(page))), 6);
}

// Their lines stand far apart, at two distances.
TEST(WholePages, ReadsListsOneAfterTheOtherAtAnyResolution) {
    constexpr const char* round = "/usr/share/fonts/opentype/urw-base35/URWGothic-Book.otf";
    // Page and offsets grow with the resolution, so the layout in inches stays the same. At 240
    // dpi the second list starts 720 pixels from the left.
    for (const int dpi : {175, 240, 300, 350, 450}) {
        const PrintedPage lists[] = {
            printPage("Ingredients\n2 spoons of butter\n1 kg ground almonds\n3 chopped onions\n3 spoons of milk\n"
                      "1 cup olive oil\n2 lb grated cheese\n1 cup raisins",
                      {.font = round, .dpi = dpi, .leading = 1.3}),
            printPage("Method\nCut the vegetables into small cubes.\nLeave the cake in the tin for ten minutes.\n"
                      "Season with salt, pepper and a little nutmeg.\nBake until the top is golden brown.\n"
                      "Melt the butter over a low heat.\nPour the mixture into a greased tin.",
                      {.font = round, .dpi = dpi, .leading = 1.9})};
        BitImage page = blankPage(8 * dpi, 5 * dpi);
        // blankPage states 300 dpi, which would give the print a wrong size in points at the other
        // resolutions.
        page.xDpi = page.yDpi = dpi;
        paste(lists[0].image, page, 0, dpi);
        paste(lists[1].image, page, 3 * dpi, dpi);
        EXPECT_LE(textDistance(inOneLine(fromUtf8(lists[0].text + '\n' + lists[1].text)), inOneLine(readWhole(page))),
                  6)
            << dpi;
    }
}

TEST(WholePages, ReadsTheNumbersOfTwoListsBeforeTheirTexts) {
    const std::string items[] = {"The harbour was quiet when the last boat came in, and nobody had waited for it.",
                                 "Only the old pilot counted the sails. Then he put out the lamp and went home.",
                                 "On the next morning the nets hung empty along the wall, as they had in spring.",
                                 "Herbs are content with the depth of a hand, but beans want twice as much.",
                                 "Water is heavier than soil, so the barrels stand above the walls.",
                                 "In the evening the whole street smells of mint and of warm stone."};
    // The numbers are as large as their texts, then larger, up to three times as large, so they
    // can't always pass as the first word of a line.
    for (const double points : {10, 15, 30}) {
        BitImage page = blankPage(2300, 1500);
        std::string expected;
        for (int i = 0; i < 6; i++) {
            // Three items stand below each other, then three beside them. Item 5, with i = 4, goes
            // to left 1100 and top 400, so the expected text runs down the left side first.
            const int left = 1100 * (i / 3), top = 400 * (i % 3);
            const PrintedPage number = printPage(std::to_string(i + 1), {.font = font, .points = points}),
                              text = printPage(items[i], {.font = font, .points = 10, .widthInches = 2.4});
            paste(number.image, page, left, top);
            // The text starts 180 pixels to the right of its number, whatever the size of the
            // number, so the white between them shrinks as the number grows.
            paste(text.image, page, left + 180, top);
            expected += number.text + " " + text.text + " ";
        }
        EXPECT_LE(textDistance(inOneLine(fromUtf8(expected)), inOneLine(readWhole(page))), 4) << points;
    }
}

// Anywhere else they are strokes.
TEST(WholePages, KeepsTheThinLettersOfAHeadlineWhereLinesAreFoundBySizes) {
    constexpr const char* finder = "Kernel.Ocr.QVR.LineFinder";
    constexpr const char* thin = "/usr/share/fonts/truetype/lato/Lato-Thin.ttf";
    BitImage page = blankPage(2400, 1600);
    paste(printPage("Illinois falls", {.font = thin, .points = 48, .widthInches = 7}).image, page, 0, 0);
    const BitImage column =
        printPage(std::string(sampleText).substr(0, 700), {.font = font, .points = 10, .widthInches = 3}).image;
    // Two equal columns below the headline make the page one with columns; their text is not
    // compared here.
    for (const int left : {0, 1000}) paste(column, page, left, 330);
    // The setting holds for the whole process. It is put back before the check, so a failure can't
    // leave it changed for later tests.
    setSetting(finder, "2");
    const std::u16string text = readWhole(page);
    setSetting(finder, "0");
    EXPECT_TRUE(text.starts_with(u"Illinois falls")) << toUtf8(text.substr(0, 60));
}

// Their strokes are as thin as those of a chart.
TEST(WholePages, KeepsThinLettersOfAnySize) {
    constexpr const char* thin = "/usr/share/fonts/truetype/roboto/unhinted/RobotoTTF/Roboto-Thin.ttf";
    const PrintedPage print = printPage("TELL LETTER\n7/12 Fjell", {.font = thin, .points = 72, .widthInches = 7});
    // The blank at the end stands for the last line break. The comparison is exact, so a single
    // lost stroke of a thin letter fails.
    EXPECT_EQ(toUtf8(inOneLine(readWhole(print.image))), "TELL LETTER 7/12 Fjell ");
}

// Their first line may hold nothing that stands higher, or lie a little above them. A speck below is no part of them.
TEST(WholePages, DropCapitalsBeginTheirFirstLineWhereLinesAreFoundBySizes) {
    constexpr const char* finder = "Kernel.Ocr.QVR.LineFinder";
    const auto print = [](const std::string& text, double points) {
        return printPage(text, {.font = font, .points = points});
    };
    const PrintedPage beside =
        print("he ferry leaves at nine and takes the children\nof the village across the river, where\n"
              "the teacher waits for them on the quay",
              10);
    // Goes on below the first three lines, where the foot of the capital may reach.
    const PrintedPage below = print("under the bridge and on to the sea\n" + gardens, 10);
    // lowered says how many pixels the top of the capital lies below that of the first small
    // letter; speckSize is the side of a square spot below the capital, with 0 for none.
    struct Capital {
        const char* letter;
        double points;
        int lowered;
        int speckSize;
    };
    setSetting(finder, "2");
    for (const auto& [letter, points, lowered, speckSize] :
         {Capital{"T", 37, 12, 0}, Capital{"T", 41, 24, 0}, Capital{"P", 29, 0, 12}}) {
        const PrintedPage capital = print(letter, points);
        const PixelRect& ink = capital.letters[0].ink;
        // Places the ink, not the image. If the letter beside begins at row 160 and the capital at
        // row 170 of its image, a lowering of 12 gives 160 - 170 + 12 = 2, and the capital starts
        // at row 172 of the page.
        const int top = beside.letters[0].ink.top - ink.top + lowered;
        BitImage page = blankPage(2100, 1200);
        paste(capital.image, page, 0, top);
        // The print begins 150 pixels inside its image, so the lines start about 10 pixels to the
        // right of the capital.
        paste(beside.image, page, ink.right - 140, 0);
        // Lines of this size are 52 pixels apart, so 156 continues the three lines beside the
        // capital without a wider gap.
        paste(below.image, page, 0, 156);
        // The spot starts 10 pixels below the foot of the capital and 15 from its left edge, close
        // enough to be taken for a part of it.
        for (int y = 0; y < speckSize; ++y)
            for (int x = 0; x < speckSize; ++x) setInk(page, ink.left + 15 + x, ink.bottom + top + 10 + y);
        const std::u16string text = readWhole(page);
        // The letter must come directly before "he ferry", without a blank or line break. With the
        // last capital the word is "Phe".
        EXPECT_TRUE(text.starts_with(fromUtf8(letter) + u"he ferry leaves")) << toUtf8(text.substr(0, 200));
    }
    setSetting(finder, "0");
}

// Strokes that run up from their letters make them as tall as two lines.
TEST(WholePages, WordsWithLongStrokesStayInTheirLineWhereLinesAreFoundBySizes) {
    constexpr const char* finder = "Kernel.Ocr.QVR.LineFinder";
    const PrintedPage line = printPage("good old mother in the heaven", {.font = font, .points = 10});
    const BitImage rest = printPage(gardens, {.font = font, .points = 10}).image;
    setSetting(finder, "2");
    // Five letters in a row get a stroke, starting with the first, third or fifth, so that
    // different words are changed.
    for (const size_t first : {0, 2, 4}) {
        BitImage page = blankPage(2100, 1200);
        paste(line.image, page, 0, 100);
        paste(rest, page, 0, 156);
        for (size_t i = first; i < first + 5; ++i) {
            // The stroke runs through the middle of the letter, from 50 pixels above its top to 5
            // above its foot. The line stands 56 pixels above the next, so the strokes reach about
            // one line up. The 100 added to y is where the line was pasted.
            const PixelRect& ink = line.letters[i].ink;
            for (int y = ink.top - 50; y < ink.bottom - 5; ++y)
                for (int x = 0; x < 4; ++x) setInk(page, (ink.left + ink.right) / 2 + x, y + 100);
        }
        const std::u16string text = readWhole(page);
        EXPECT_TRUE(text.starts_with(u"good old mother in the heaven")) << first << toUtf8(text.substr(0, 100));
    }
    setSetting(finder, "0");
}

// The gutters of the columns end somewhere near it, and its blanks may stand above them.
TEST(WholePages, KeepsTheDateBelowTheNameOfANewspaperWhole) {
    constexpr const char* wide = "/usr/share/fonts/truetype/dejavu/DejaVuSerif.ttf";
    BitImage newspaper = blankPage(2480, 3508);
    paste(printPage("THE EASTWICK MESSENGER", {.font = wide, .points = 30, .widthInches = 7}).image, newspaper, 270, 0);
    // Two level rulings, 4 pixels thick, stand between the name and the columns; the date will
    // stand above them.
    for (const int row : {330, 400})
        for (int x = 200; x < 2280; ++x)
            for (int y = row; y < row + 4; ++y) setInk(newspaper, x, y);
    const BitImage column =
        printPage(boats + ' ' + gardens + ' ' + boats + ' ' + gardens, {.font = wide, .points = 9, .widthInches = 1.6})
            .image;
    // Subtracting the margin puts the ink of each column, not its image, at the given place, in
    // line with the rulings that begin at 200.
    for (const int left : {200, 740, 1280, 1820}) paste(column, newspaper, left - 150, 310);
    const std::string date = "Vol. XII No. 14 Monday, March 1, 1897 Price Two Pence";
    const BitImage line = printPage(date, {.font = wide, .points = 9}).image;
    // Each place shifts the blanks of the date against the gutters below. The page is a fresh
    // copy, so the lines of earlier rounds don't add up.
    for (const int left : {480, 620, 720}) {
        BitImage page = newspaper;
        paste(line, page, left - 150, 195);
        EXPECT_NE(readWhole(page).find(fromUtf8(date)), std::u16string::npos) << left;
    }
    // Now the date is printed in three pieces far apart, on the newspaper itself, which the rounds
    // above only copied.
    for (const auto& [part, left] : {std::pair{"Vol. XII", 200}, {"Monday, March 1, 1897", 980}, {"Two Pence", 2050}})
        paste(printPage(part, {.font = wide, .points = 9}).image, newspaper, left - 150, 195);
    const std::u16string text = readWhole(newspaper);
    // The last piece has to come before the line break that follows the first, so all three are
    // read as one line.
    EXPECT_LT(text.find(u"Pence"), text.find(u'\n', text.find(u"Vol."))) << "wide blanks";
}

// Their blanks are wide and stand below each other, and so does the white between all letters.
TEST(WholePages, KeepsTypedParagraphsWhole) {
    // A typewriter face gives all letters the same width, so white runs down between them at each
    // resolution.
    for (const int dpi : {200, 240, 300, 400}) {
        const PrintedPage printed = printPage(boats + "\n\n" + gardens, {.font = typewriter, .points = 12, .dpi = dpi});
        EXPECT_LE(textDistance(inOneLine(fromUtf8(printed.text)), inOneLine(readWhole(printed.image))), 4) << dpi;
    }
    // Five equal lines put each blank exactly below the one above, so the white between words
    // forms clean upright gaps, before and after running text.
    const std::string line = "Nobody had waited for it but them\n", paragraph = line + line + line + line + line;
    const PrintedPage large = printPage(paragraph + '\n' + boats + "\n\n" + paragraph,
                                        {.font = typewriter, .points = 18, .widthInches = 8, .leading = 1.1});
    EXPECT_LE(textDistance(inOneLine(fromUtf8(large.text)), inOneLine(readWhole(large.image))), 4);
}

TEST(WholePages, ReadsPrintOfSeparateDots) {
    constexpr const char* dejavu = "/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf";
    // At 72 dpi each printed pixel stands for one dot of the coarse print.
    const PrintedPage printed = printPage(boats, {.font = dejavu, .points = 12, .dpi = 72, .widthInches = 6});
    // The values are the stated resolution, the distance of the dots and their side in pixels. The
    // last case is the palest: single pixels, each with three white ones before the next, so a
    // sixteenth of the area is black.
    for (const auto& [dpi, pitch, dot] : {std::tuple(300, 5, 4), {300, 6, 4}, {400, 6, 5}, {300, 4, 1}}) {
        BitImage page = blankPage(printed.image.width * pitch, printed.image.height * pitch);
        page.xDpi = page.yDpi = dpi;
        // Each pixel looks up the dot it belongs to. With a pitch of 5 and a dot of 4, column 13
        // is the fourth pixel of dot 2 and may be black, while column 14 stays white.
        for (int y = 0; y < page.height; ++y)
            for (int x = 0; x < page.width; ++x)
                if (x % pitch < dot && y % pitch < dot && isInk(printed.image, x / pitch, y / pitch))
                    setInk(page, x, y);
        EXPECT_LE(textDistance(inOneLine(fromUtf8(printed.text)), inOneLine(readWhole(page))), 2)
            << pitch << ' ' << dot;
    }
}

// As needles strike it, a little beside their places. The width of a dot is in inches / 72.
BitImage inRoundDots(const BitImage& needles, int dpi, double width) {
    // At 300 dpi the needles are 4.17 pixels apart. A width of 1.3 gives a radius of 2.7, more
    // than half of that distance, so neighbours overlap; below a width of 1 they stay apart unless
    // their shifts bring them together.
    const double pitch = dpi / 72., radius = width * pitch / 2;
    BitImage page = blankPage(int(needles.width * pitch), int(needles.height * pitch));
    page.xDpi = page.yDpi = dpi;
    // The fixed seed and the plain remainder below give the same dots in each run and with each
    // library, which the distributions of the standard library would not promise.
    std::mt19937 random(72);
    // The middle of a dot lies at needle + 0.5, moved by a random part of -0.1 to 0.1 of the
    // pitch.
    const auto place = [&](int needle) { return (needle + .5 + double(random() % 201) / 1000 - .1) * pitch; };
    for (int row = 0; row < needles.height; ++row)
        for (int column = 0; column < needles.width; ++column) {
            if (!isInk(needles, column, row)) continue;
            // Both places are drawn once per dot, before its pixels, so the dot stays round and
            // only moves as a whole.
            const double across = place(column), down = place(row);
            // Goes over the square around the dot and keeps the pixels whose middle, at + 0.5, is
            // within the radius. The white margin of the print keeps the dots away from the edges
            // of the page.
            for (int y = int(down - radius); y <= int(down + radius); ++y)
                for (int x = int(across - radius); x <= int(across + radius); ++x)
                    if (std::hypot(x + .5 - across, y + .5 - down) <= radius) setInk(page, x, y);
        }
    return page;
}

TEST(WholePages, ReadsPrintOfFineAndOfTouchingDots) {
    // The digits 0, 3, 6 and 8 differ by few dots, and no sentence around them helps to tell which
    // one is meant.
    const std::string text = boats + "\n\n66 lamps at 88.60\n38 bells at 76.08\n380 ropes at 0.85\n68 nets at 86.56";
    // A width of .42 leaves fine dots with white around them, .9 nearly closes the gaps, and from
    // 1.05 on the dots touch.
    const struct {
        int points, dpi;
        double width;
    } cases[] = {{12, 200, .42}, {14, 200, .42}, {14, 300, .9}, {12, 300, 1.05}, {12, 300, 1.3}};
    for (const auto& [points, dpi, width] : cases) {
        const PrintedPage printed = printPage(text, {.font = typewriter, .points = double(points), .dpi = 72});
        const BitImage page = inRoundDots(printed.image, dpi, width);
        EXPECT_LE(textDistance(inOneLine(fromUtf8(printed.text)), inOneLine(readWhole(page))), 2)
            << points << ' ' << dpi << ' ' << width;
    }
}

// Its blanks stand above the white between the columns.
TEST(WholePages, KeepsTheLineOfAFaxMachineWhole) {
    constexpr const char* sans = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
    const std::string line = "FROM : HARTMANN & SONS       PHONE NO. : 0171 555 0139    DEC. 03 1998 10:22AM P2";
    BitImage fax = blankPage(1728, 2200);
    fax.xDpi = fax.yDpi = 200;
    // Moves the line up into the margin of the sheet. The rows above the page hold no ink, so
    // paste doesn't draw there.
    paste(printPage(line, {.font = sans, .points = 9, .dpi = 200}).image, fax, 0, -80);
    // Three columns start close below the line of the machine. Each text is printed twice to make
    // the gutters between them long.
    for (const auto& [text, left] : {std::pair(boats, 50), {gardens, 530}, {boats, 1010}})
        paste(printPage(text + text, {.font = font, .points = 10, .dpi = 200, .widthInches = 2.2}).image, fax, left, 0);
    const std::u16string text = readWhole(fax);
    // Takes all up to the first line break, so a line that was broken at a wide blank comes out
    // too short. The number of blanks doesn't count.
    EXPECT_EQ(inOneLine(text.substr(0, text.find(u'\n'))), inOneLine(fromUtf8(line)));
}

// Without proofreading, which mends most of them.
TEST(WholePages, KeepsTheTailsOfAnUnderlinedLastLine) {
    // Switched off for this test only, since later corrections could hide letters that were
    // damaged with the line. It is put back at the end.
    setSetting("Kernel.Ocr.QVR.Proofreading", "0");
    PrintedPage printed = printPage(boats + "\n\nSigned by Peggy Quigley, deputy", {.font = font});
    // The text before has no capital S, so the first one found begins the signature.
    const auto signature = std::ranges::find(printed.letters, u'S', &LetterOnPage::code);
    // The stroke starts 4 pixels below the foot of the S and is 3 thick, so it misses the letters
    // that stand on the line and crosses the tails of g, y and p.
    for (int y = signature->ink.bottom + 4; y < signature->ink.bottom + 7; ++y)
        for (int x = signature->ink.left; x < printed.letters.back().ink.right; ++x) setInk(printed.image, x, y);
    EXPECT_LE(textDistance(inOneLine(fromUtf8(printed.text)), inOneLine(readWhole(printed.image))), 1);
    setSetting("Kernel.Ocr.QVR.Proofreading", "1");
}

TEST(WholePages, KeepsAShortLabelBeforeALongLineToWriteOn) {
    const PrintedPage label = printPage("Address", {.font = font});
    BitImage page = label.image;
    const PixelRect last = label.letters.back().ink;
    // The line stands at the foot of the label, 15 pixels behind its last letter, and ends at the
    // margin of the page. It is far longer than the word before it.
    for (int y = last.bottom - 3; y < last.bottom; ++y)
        for (int x = last.right + 15; x < page.width - 150; ++x) setInk(page, x, y);
    const std::u16string read = readWhole(page);
    // Only the first six underscores are asked for, as their exact number depends on the width
    // that one is taken to have.
    EXPECT_TRUE(read.starts_with(u"Address ______")) << toUtf8(read);
}

// The underscores of some typefaces do not touch.
TEST(WholePages, KeepsShortBlanksBesideAFewWords) {
    const PrintedPage words = printPage("The year was", {.font = font});
    const PixelRect last = words.letters.back().ink;
    // White 0 draws one stroke of 108 pixels. White 5 draws four of 22 pixels, at every 27, with
    // gaps like those between the underscores of some faces.
    for (const int white : {0, 5}) {
        BitImage page = blankPage(2480, 3508);
        for (const int top : {600, 850, 1100}) {
            paste(words.image, page, 300, top);
            for (int y = last.bottom + 5; y < last.bottom + 8; ++y)
                for (int x = 0; x < 108; ++x)
                    if (x % 27 >= white) setInk(page, 300 + last.right + 15 + x, top + y);
        }
        const std::string read = toUtf8(readWhole(page));
        // Runs of two and more are reduced to one, so their number doesn't matter, but each blank
        // must stay in its line and bring no other letters.
        EXPECT_EQ(std::regex_replace(read, std::regex("__+"), "_"), "The year was _\nThe year was _\nThe year was _\n");
    }
}

TEST(WholePages, KeepsTheAsterisksBetweenTwoTexts) {
    const TypeSetting setting{.font = "/usr/share/fonts/opentype/urw-base35/C059-Roman.otf"};
    const PrintedPage text = printPage("The harbour lay quiet that morning, and nobody had yet\n"
                                       "come down to the boats. A few gulls walked along the wall,\n"
                                       "looking for what the fishermen had left behind the day before.",
                                       setting);
    BitImage page = blankPage(2480, 3508);
    // The first block has a wider gap below it than the others, 500 instead of 250 pixels from top
    // to top, which leaves room for the asterisks alone on their line.
    for (const int top : {300, 800, 1050, 1300, 1550, 1800, 2050, 2300}) paste(text.image, page, 300, top);
    paste(printPage("* * *", setting).image, page, 800, 600);
    const std::string read = toUtf8(readWhole(page));
    EXPECT_NE(read.find("* * *"), read.npos) << read;
}

// One that reaches from word to word is a leader, which has one letter.
TEST(WholePages, KeepsLinesToWriteOnInTables) {
    // The number is the least count of underscores per row. Between words, separated by blanks, at
    // least 7 of the 12 must remain; one that fills the brackets may come as a single letter.
    for (const auto& [cell, letters] :
         {std::pair<std::string, int>("pay ____________ by May", 7), {"sum (____________) paid", 1}}) {
        BitImage page = blankPage(2000, 600);
        paste(printPage("Rent\nWater\nHeating", {.font = font}).image, page, 0, 100);
        paste(printPage(cell + '\n' + cell + '\n' + cell, {.font = font}).image, page, 700, 100);
        const std::u16string read = readWhole(page);
        // Counts over all three rows, so 21 for the first kind of cell and 3 for the second.
        EXPECT_GE(std::ranges::count(read, u'_'), 3 * letters) << toUtf8(read);
    }
}

// Underscores lie close below the letters, the blanks of web pages at the foot of a high line.
TEST(WholePages, KeepsShortBlanks) {
    constexpr int baseline = 290, thickness = 3, margin = 10;
    // The strokes lie 6, 14 or 22 pixels below the feet of the letters, from the place of an
    // underscore to the bottom of a high line.
    for (const int depth : {6, 14, 22}) {
        BitImage page = blankPage(2000, 600);
        paste(printPage("The tenant was told of all this.", {.font = font}).image, page, 0, 40);
        paste(printPage("He wrote nothing down.", {.font = font}).image, page, 0, 210);
        int blankFrom = 0;
        // The second value is the left edge of the piece. Between two pieces runs a blank, so
        // there are four of them, some short and one on each side of the slashes.
        const std::pair<const char*, int> parts[] = {
            {"Born on", 0}, {"/", 260}, {"/", 350}, {"in Bath, aged", 460}, {"years", 800}};
        for (const auto& [text, left] : parts) {
            const PrintedPage printed = printPage(text, {.font = font});
            // Puts the foot of the first letter of each piece on the common baseline, though the
            // pieces are printed one by one.
            paste(printed.image, page, left, baseline - printed.letters[0].ink.bottom);
            // Starts 10 pixels behind the last letter of the piece before and ends 10 before the
            // next. blankFrom is 0 for the first piece, which therefore has no stroke before it.
            for (int x = blankFrom; blankFrom && x < left + printed.letters.front().ink.left - margin; ++x)
                for (int y = 0; y < thickness; ++y) setInk(page, x, baseline + depth + y);
            blankFrom = left + printed.letters.back().ink.right + margin;
        }
        const std::string read = toUtf8(inOneLine(readWhole(page)));
        // Takes away the blanks beside underscores and all but one of a run. What remains to check
        // is that each of them stands between the right words.
        EXPECT_EQ(std::regex_replace(read, std::regex(" ?_+ ?"), "_"),
                  "The tenant was told of all this. Born on_/_/_in Bath, aged_years He wrote nothing down. ")
            << depth;
    }
}

// Both may lie half-way between two rows, as browsers draw them. A ruling goes on below the words.
TEST(WholePages, TellsLinesToWriteOnFromPiecesOfRulings) {
    // The distance of two rows in pixels: 1.9 * 9 / 72 * 300 = 71.25.
    constexpr double leading = 1.9, pitch = leading * 9 / 72 * 300;
    const TypeSetting setting{.font = font, .points = 9, .leading = leading};
    const PrintedPage names = printPage("Rent\nWater\nHeating\nRepairs\nCleaning", setting);
    const PixelRect capital = names.letters[0].ink;
    for (const bool isRuling : {true, false}) {
        BitImage page = blankPage(2300, 800);
        paste(names.image, page, 0, 0);
        paste(printPage("320.10\n48.16\n97.20\n12.75\n60.40", setting).image, page, 1200, 0);
        // Four strokes go between the five rows. As rulings they run from 150 to 1500 and break
        // for 11 pixels in each 250; as lines to write on they run unbroken from 500 to 1250,
        // between the names and the numbers.
        for (int row = 0; row < 4; ++row)
            for (int x = isRuling ? 150 : 500; x < (isRuling ? 1500 : 1250); ++x)
                for (int y = 0; y < 3 && (x % 250 > 10 || !isRuling); ++y)
                    setInk(page, x, y + int((capital.top + capital.bottom + pitch) / 2 + row * pitch));
        // The place and thickness of the strokes are the same in both cases, so only their extent
        // and their breaks tell them apart. Rulings may give no underscore at all, the others have
        // to give some.
        const std::u16string read = readWhole(page);
        EXPECT_EQ(read.find(u'_') == read.npos, isRuling) << toUtf8(read);
    }
}

// Its rulings end near the names of the next one.
TEST(WholePages, KeepsARuledListInItsColumn) {
    const TypeSetting setting{.font = font, .points = 10};
    BitImage page = blankPage(2480, 3508);
    for (int row = 0; row < 4; ++row)
        for (const int left : {300, 1095}) {
            // The last row has no entry on the right, so the lists differ in length.
            if (row == 3 && left > 300) continue;
            const PrintedPage name = printPage(row % 2 ? "Bradley, Arthur" : "Carver, Peter", setting);
            const PixelRect capital = name.letters[0].ink;
            // The common foot of a row; name and number are placed by the foot of a capital, as
            // their images are printed apart.
            const int foot = 600 + 56 * row;
            paste(name.image, page, left - capital.left, foot - capital.bottom);
            paste(printPage("960 853", setting).image, page, left + 550 - capital.left, foot - capital.bottom);
            // A ruling of dots, 4 pixels on and 4 off, runs for 700 pixels. In the left list it
            // ends at 1000, only 95 before the names of the right one.
            for (int x = 0; x < 700; ++x)
                for (int y = 10; y < 14 && x % 8 < 4; ++y) setInk(page, left + x, foot + y);
        }
    const std::string read = toUtf8(readWhole(page));
    // A dot in the pattern matches no line break, so this only finds two numbers on one line,
    // which would mean that the lists were read across.
    EXPECT_FALSE(std::regex_search(read, std::regex("853.*853"))) << read;
}

// The headline is so close to its columns that they don't seem to lie neatly side by side.
TEST(WholePages, FindsTheColumnsOfAnArticle) {
    const PrintedPage headline = printPage("Boats, Gardens and Boats", {.font = font, .points = 24});
    std::string expected = headline.text;
    BitImage page = blankPage(2400, 1500);
    paste(headline.image, page, 0, 0);
    int column = 0;
    for (const std::string& text : {boats, gardens, boats}) {
        const PrintedPage printed = printPage(text, {.font = font, .points = 10, .widthInches = 2.2});
        // Each column starts 760 further right and 20 pixels lower than the one before. The lines
        // of neighbours are therefore out of step, and the tops form stairs below the headline.
        paste(printed.image, page, 760 * column, 110 + 20 * column);
        expected += '\n' + printed.text;
        ++column;
    }
    // Tried with the setting on and put back before the check, so later tests don't run with it.
    setSetting("Kernel.Ocr.QVR.Articles", "1");
    const std::u16string text = readWhole(page);
    setSetting("Kernel.Ocr.QVR.Articles", "0");
    EXPECT_LE(textDistance(inOneLine(fromUtf8(expected)), inOneLine(text)), 6);
}

TEST(WholePages, ReadsAStampBeforeTheLetterThatItStandsBeside) {
    const PrintedPage letter =
        printPage("March 11, 1984\n\nDear Mr. Turner,\n\n" + boats, {.font = font, .points = 12});
    // Larger print than the letter's, at the height of its first lines, so the date and the
    // greeting have the stamp on their right.
    const PrintedPage stamp = printPage("RECEIVED\n12 MAR 1984", {.font = font, .points = 14, .widthInches = 2});
    BitImage page = blankPage(letter.image.width, 1800);
    paste(letter.image, page, 0, 0);
    paste(stamp.image, page, 1150, 10);
    // Draws a ring of about 6 pixels around the stamp: all points between 194 and 200 from the
    // middle of a square of 420, which lies at 1450, 220 on the page.
    for (int y = 0; y < 420; ++y)
        for (int x = 0; x < 420; ++x)
            if (const double fromMiddle = std::hypot(x - 210, y - 210); fromMiddle > 194 && fromMiddle < 200)
                setInk(page, 1240 + x, 10 + y);
    // The stamp stands to the right but is expected first and in one piece, not spread among the
    // lines of the letter.
    EXPECT_LE(textDistance(inOneLine(fromUtf8(stamp.text + '\n' + letter.text)), inOneLine(readWhole(page))), 6);
}

// Its frame is as small as that of a stamp, or only rulings part its rows.
TEST(WholePages, ReadsASmallTableWithinItsColumn) {
    const auto print = [](const std::string& text) {
        return printPage(text, {.font = font, .points = 10, .widthInches = 2.6});
    };
    constexpr int margin = 150; // around what is printed
    constexpr int width = 780, rowHeight = 60, rows = 3, pen = 4;
    const PrintedPage above = print(gardens + "\n\n" + boats), below = print(boats),
                      beside = print(gardens + "\n\n" + boats + "\n\n" + boats);
    const char* words[rows][2] = {{"Boats", "Year"}, {"Oak", "1869"}, {"Pine", "1902"}};
    // The print above ends one margin before the end of its image, so the table starts 30 pixels
    // below the last line. With three rows of 60, its bottom is 180 lower.
    const int top = above.image.height - margin + 30, bottom = top + rows * rowHeight;
    // Three forms of the table: with sides and a middle ruling, with sides only, and with level
    // rulings alone.
    for (const std::vector<int>& uprights : {std::vector{0, width / 2, width - pen}, {0, width - pen}, {}}) {
        BitImage page = blankPage(2200, bottom + below.image.height);
        std::string table;
        // Draws a block of columns by lines, counted from the corner of the table. Each i is one
        // pixel: the remainder gives the column and the quotient the line.
        const auto fill = [&](int x, int y, int columns, int lines) {
            for (int i = 0; i < columns * lines; ++i) setInk(page, margin + x + i % columns, top + y + i / columns);
        };
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < 2; ++column) {
                const PrintedPage word = print(words[row][column]);
                // The margin inside the image of the word moves it right, so only 20 is added;
                // downwards the margin has been taken off. The second word starts half a table
                // further right.
                paste(word.image, page, 20 + column * width / 2, top - margin + row * rowHeight + 10);
                table += word.text + '\n';
            }
        // One ruling more than there are rows, as the last one closes the table.
        for (int row = 0; row <= rows; ++row) fill(0, row * rowHeight, width, pen);
        for (const int x : uprights) fill(x, 0, pen, rows * rowHeight);
        paste(above.image, page, 0, 0);
        paste(below.image, page, 0, bottom + 30 - margin);
        paste(beside.image, page, 860, 0);
        // The table comes between the two texts of its own column, row by row, and the long column
        // beside it last.
        const std::u16string expected =
            inOneLine(fromUtf8(above.text + '\n' + table + below.text + '\n' + beside.text));
        EXPECT_LE(textDistance(expected, inOneLine(readWhole(page))), 8) << uprights.size();
    }
}

// Some end beside these, with a ruling between.
TEST(WholePages, ReadsLabelsWithTheirValues) {
    constexpr std::pair<const char*, const char*> entries[] = {
        {"Name", "Anna Hartley"},          {"Address", "19 Mill Lane\nOverton"}, {"Telephone", "01632 960 412"},
        {"Employer", "Northgate Ferries"}, {"Position", "Pilot and\nkeeper"},    {"Languages", "Swedish"}};
    constexpr int step = 57;
    for (const bool isRuled : {false, true}) {
        BitImage page = blankPage(2100, 900);
        std::string expected;
        int y = 0;
        for (const auto& [label, value] : entries) {
            const PrintedPage printed = printPage(value, {.font = font}), name = printPage(label, {.font = font});
            // With a ruling the labels are moved so that their last letters end at 580, just
            // before it. Without one they all begin at the left.
            paste(name.image, page, isRuled ? 580 - name.letters.back().ink.right : 0, y);
            paste(printed.image, page, 500, y);
            // The printed text ends each line with a line break. A value of one line moves the
            // next entry down by 57 pixels, one of two lines by 114.
            y += step * int(std::ranges::count(printed.text, '\n'));
            expected += std::string(label) + '\n' + printed.text;
        }
        // The upright ruling stands at 615, between the ends of the labels at 580 and the values,
        // which start at 650.
        for (int row = 140; isRuled && row < y + 150; row++)
            for (int column = 615; column < 618; column++) setInk(page, column, row);
        // Exact, and in pairs: a label read apart from its value, or both lines of a value parted,
        // would change the order.
        EXPECT_EQ(toUtf8(inOneLine(readWhole(page))), toUtf8(inOneLine(fromUtf8(expected)))) << isRuled;
    }
}

// In frames, or between level rulings only. Their rows are nearly level.
TEST(WholePages, ReadsTablesSideBySideOneAfterTheOther) {
    const auto print = [](const std::string& text) {
        return printPage(text, {.font = font, .points = 10, .widthInches = 2.6});
    };
    constexpr int margin = 150, width = 780, gutter = 70, pen = 4, cellWidth = 260, rowHeight = 52, rows = 6;
    const char* tables[2][rows][3] = {{{"Boats", "Built", "Crew"},
                                       {"Heron", "1869", "14"},
                                       {"Marlow", "1902", "19"},
                                       {"Eastwick", "1911", "26"},
                                       {"Quigley", "1887", "17"},
                                       {"Dover", "1893", "31"}},
                                      {{"Gardens", "Trees", "Ponds"},
                                       {"Northfield", "340", "12"},
                                       {"Mill Lane", "285", "21"},
                                       {"Old Quarry", "127", "14"},
                                       {"Riverside", "169", "33"},
                                       {"Hill Top", "210", "15"}}};
    const PrintedPage below = print(gardens + "\n\n" + boats);
    for (const bool hasUprights : {true, false}) {
        // Wide enough for two tables of 780, the 70 between them and a margin on each side. The
        // height leaves room for the text below the tables.
        BitImage page = blankPage(2 * margin + 2 * width + gutter, rows * rowHeight + 50 + below.image.height);
        std::string text;
        for (int column = 0; column < 2; ++column) {
            // The frame is 20 pixels higher than its 6 rows of 52, so 332. The second table starts
            // 780 + 70 = 850 to the right.
            const int x = column * (width + gutter), height = rows * rowHeight + 20;
            const auto fill = [&](int left, int top, int columns, int lines) {
                for (int i = 0; i < columns * lines; ++i)
                    setInk(page, margin + x + left + i % columns, margin + top + i / columns);
            };
            for (int row = 0; row < rows; ++row)
                for (int place = 0; place < 3; ++place) {
                    const PrintedPage cell = print(tables[column][row][place]);
                    paste(cell.image, page, x + 20 + place * cellWidth, 10 + row * rowHeight);
                    // Built up column by column: the first table, the text below it, then the
                    // second table and its text. Cells count row by row within a table.
                    text += cell.text + '\n';
                }
            // Top and bottom are drawn in both forms. With uprights the sides close the frame;
            // without them a ruling below the heads takes their place.
            for (const int y : {0, height}) fill(0, y, width, pen);
            if (hasUprights)
                for (const int side : {0, width - pen}) fill(side, 0, pen, height);
            else
                fill(0, rowHeight + 4, width, pen);
            paste(below.image, page, x, height + 30);
            text += below.text + '\n';
        }
        EXPECT_LE(textDistance(inOneLine(fromUtf8(text)), inOneLine(readWhole(page))), 8) << hasUprights;
    }
}

// The text goes on below the box, in which links are underlined.
TEST(WholePages, ReadsABoxApartFromTheTextAroundIt) {
    const auto print = [](const std::string& text, double inches) {
        return printPage(text, {.font = font, .points = 10, .widthInches = inches});
    };
    constexpr int margin = 150, lineHeight = 52, left = 1180, right = 1950, column = 250, pen = 3;
    // Cutting the last 12 characters takes away " warm stone.", so the narrow text stops in the
    // middle of a sentence and seems to go on below.
    const PrintedPage beside = print(boats + ' ' + gardens.substr(0, gardens.size() - 12), 3.2),
                      below = print(boats + ' ' + gardens, 6);
    // Rows of 52 pixels times the number of lines, so the wide text starts exactly where the next
    // line of the narrow one would stand. No extra white parts them.
    const int bottom = lineHeight * int(std::ranges::count(beside.text, '\n'));
    BitImage page = blankPage(2100, bottom + below.image.height);
    const auto fill = [&](int x, int y, int width, int height) {
        for (int i = 0; i < width * height; ++i) setInk(page, x + i % width, y + i / width);
    };
    paste(beside.image, page, 0, 0);
    paste(below.image, page, 0, bottom);
    std::string box;
    int top = 20;
    for (const auto& [label, values] :
         {std::pair<std::string, std::vector<std::string>>{"Pilots", {"Peggy Quigley", "John Marlow", "Anne Fisher"}},
          {"Harbour", {"Eastwick"}},
          {"Founded", {"4 March 1869", "Dover"}},
          {"Boats", {"Eleven"}},
          {"Owners", {"Ruth Abbott", "Hugh Stone"}}}) {
        paste(print(label, 2).image, page, left + 30 - margin, top);
        box += label + '\n';
        for (const std::string& value : values) {
            const PrintedPage link = print(value, 2);
            paste(link.image, page, left + column - margin, top);
            // The underline is 2 pixels thick and as long as the print of the value. It must not
            // be taken for a ruling that splits the box.
            fill(left + column, top + margin + 44, link.letters.back().ink.right - margin, 2);
            box += value + '\n';
            // Only values move the place down, so the label stands level with its first value. The
            // 10 added behind each group set the groups a little apart.
            top += lineHeight;
        }
        top += 10;
    }
    // The box is closed on all four sides and ends 30 pixels before the text that runs below it
    // across the whole width.
    for (const int side : {margin, margin + bottom - 30}) fill(left, side, right - left, pen);
    for (const int side : {left, right}) fill(side, margin, pen, bottom - 30);
    // The box comes whole between the text beside it and the one below.
    const std::u16string expected = inOneLine(fromUtf8(beside.text + '\n' + box + below.text));
    EXPECT_LE(textDistance(expected, inOneLine(readWhole(page))), 8);
}

// Archives stamp it on each page. It neither becomes a column of letters nor joins what it stands beside.
TEST(WholePages, LeavesOutALineThatRunsUpTheMargin) {
    constexpr const char* sans = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf";
    const BitImage stamp = printPage("Downloaded from https://archive.example.org/harbour/article/113/1/45/284045 by "
                                     "the library of the pilots on 24 October 2020",
                                     {.font = sans, .points = 7, .widthInches = 8})
                               .image;
    const PrintedPage columns[] = {printPage(boats, {.font = font, .points = 10, .widthInches = 2.6}),
                                   printPage(gardens, {.font = font, .points = 10, .widthInches = 2.6})};
    const std::u16string expected = inOneLine(fromUtf8(columns[0].text + '\n' + columns[1].text));
    // The line runs down the right margin or up the left one. The last case states 270 dpi for the
    // same pixels, which makes all letters seem larger than they are.
    for (const auto& [quarters, dpi] : {std::pair{1, 300}, {3, 300}, {1, 270}}) {
        BitImage page = blankPage(2300, 2800);
        page.xDpi = page.yDpi = dpi;
        paste(columns[0].image, page, 200, 200);
        paste(columns[1].image, page, 1060, 221);
        // A quarter turn puts it at 1880, behind the second column; three quarters put it at 0,
        // before the first.
        paste(turned(stamp, quarters), page, quarters == 1 ? 1880 : 0, 0);
        // The stamp has more than a hundred letters, so a distance of 6 leaves no room for reading
        // it, nor for words that it takes away from the columns.
        EXPECT_LE(textDistance(expected, inOneLine(readWhole(page))), 6) << quarters << " quarters, " << dpi << " dpi";
    }
}

// With the title in their region, the numbers of an axis were left out, or had its letters between them.
TEST(WholePages, ReadsTheNumbersBesideAnAxisTitle) {
    const PrintedPage text = printPage(boats, {.font = font, .points = 10}),
                      numbers = printPage("1.0\n0.8\n0.6\n0.4\n0.2\n0.0\n", {.font = font, .points = 9, .leading = 3}),
                      title = printPage("probability of responding\n", {.font = font, .points = 9, .widthInches = 1.6});
    const std::u16string expected = inOneLine(fromUtf8(text.text + title.text + numbers.text));
    // The title moves up to 30 pixels away from the numbers, from a place where both might fall
    // into one region to one with more white between.
    for (const int gap : {0, 12, 30}) {
        BitImage page = blankPage(2300, 2800);
        paste(text.image, page, 200, 0);
        // Three quarter turns make the title run up the page. It has to be read as a line of its
        // own, before the numbers.
        paste(turned(title.image, 3), page, 450 - gap, 1100);
        paste(numbers.image, page, 500, 1100);
        EXPECT_LE(textDistance(expected, inOneLine(readWhole(page))), 2) << gap;
    }
}

// They run up the page or down it, and begin the columns below. One has two lines, one a raised mark of a note.
TEST(WholePages, ReadsHeadsThatStandOnTheirSide) {
    const auto print = [](const char* text) { return printPage(text, {.font = font, .points = 10, .widthInches = 2}); };
    const PrintedPage corner = print("Town"), names = print("Ashford\nRedhill\nOverton\nKingsley\nFarnley\n"),
                      numbers = print("28\n31\n45\n17\n62\n");
    const PrintedPage mark = printPage("(a)", {.font = font, .points = 4, .widthInches = 0.5});
    const char* const heads[] = {"Schools", "Bicycles\nstolen", "Price"};
    for (const int quarters : {1, 3}) {
        BitImage page = blankPage(2300, 2800);
        paste(corner.image, page, 200, 540);
        paste(names.image, page, 200, 600);
        // The foot of the corner word on the page: the top of its image plus the foot of its first
        // letter.
        const int row = 540 + corner.letters.front().ink.bottom;
        for (int i = 0; i < 3; ++i) {
            PrintedPage head = print(heads[i]);
            const auto &last = head.letters.back().ink, &note = mark.letters.front().ink;
            // The mark is printed into the image before turning, 8 pixels behind the last letter
            // and 10 above its top, so it turns with the head. Only the last head of one direction
            // has it.
            if (i == 2 && quarters == 3)
                paste(mark.image, head.image, last.right + 8 - note.left, last.top - 10 - note.top);
            const BitImage upright = turned(head.image, quarters);
            // Which end of the head is below depends on the direction. After three quarter turns
            // it is the beginning, and a distance from the left becomes one from the bottom; after
            // one it is the end of the last letter.
            const int foot =
                quarters == 3 ? upright.height - head.letters.front().ink.left : head.letters.back().ink.right;
            // Sets the lower end of each head on the foot of the corner word, so heads of
            // different length stand on one line, 130 pixels apart.
            paste(upright, page, 700 + 130 * i, row - foot);
            paste(numbers.image, page, 700 + 130 * i, 600);
        }
        const std::u16string read = inOneLine(readWhole(page));
        // The heads must follow the corner word and come before the first row, and the two lines
        // of the middle one must stay together in their order.
        EXPECT_NE(read.find(u"Town Schools Bicycles stolen Price Ashford 28"), read.npos) << toUtf8(read);
    }
}

// Each by itself is too short to tell from level print.
TEST(WholePages, ReadsTheNumbersOfAnAxisOnTheirSide) {
    const PrintedPage text = printPage(boats, {.font = font, .points = 10});
    for (const int quarters : {1, 3}) {
        BitImage page = blankPage(2300, 2800);
        paste(text.image, page, 200, 0);
        int x = 400;
        // Each number is turned by itself, and x grows by 100 before it is used, so they stand at
        // 500 to 900 in one row.
        for (const char* number : {"1.000", "1.500", "2.000", "2.500", "3.000"})
            paste(turned(printPage(number, {.font = font, .points = 8, .widthInches = 1}).image, quarters), page,
                  x += 100, 1200);
        const std::u16string read = inOneLine(readWhole(page));
        // They must come out from left to right as one series, for both directions of turning.
        EXPECT_NE(read.find(u"1.000 1.500 2.000 2.500 3.000"), read.npos) << toUtf8(read);
    }
}

// I and l are the same stroke in this face.
TEST(WholePages, KnowsTheWordsThatStandOnTheirSide) {
    constexpr const char* sans = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf";
    BitImage page = blankPage(2300, 2800);
    paste(printPage(boats, {.font = sans, .points = 10}).image, page, 200, 0);
    paste(turned(printPage("Qualified In Italy", {.font = sans, .points = 10, .widthInches = 2}).image, 3), page, 400,
          1200);
    const std::u16string read = inOneLine(readWhole(page));
    EXPECT_NE(read.find(u"Qualified In Italy"), read.npos) << toUtf8(read);
}

// Boxes that stand apart, and are higher than wide, passed for those around links where they held a wide letter.
TEST(WholePages, JoinsTheLettersInTheBoxesOfAForm) {
    constexpr int side = 56, thickness = 3, left = 600;
    const std::vector<std::string> words = {"HOLLIS", "28121991", "WILLOW"};
    // With 0 the boxes share their walls; with 12 they are 44 wide and 56 high, with white between
    // them.
    for (const int apart : {0, 12}) {
        BitImage form = blankPage(1800, 900);
        paste(printPage("Surname\nBorn\nStreet\nPlease send this form to the office before the end of May.",
                        {.font = font, .leading = 3})
                  .image,
              form, 0, 0);
        for (size_t row = 0; row < words.size(); ++row)
            for (size_t i = 0; i < words[row].size(); ++i) {
                // 137 pixels from row to row keep the boxes in step with the labels, which are
                // printed with wide leading.
                const int x = left + int(i) * side, y = 217 + int(row) * 137, width = side - apart;
                const PrintedPage letter = printPage(words[row].substr(i, 1), {.font = font});
                const PixelRect& ink = letter.letters[0].ink;
                // Centres the ink between the walls: half of the width less half of left + right
                // moves the middle of the letter to that of the box. Downwards, its foot stands 12
                // pixels above the lower edge.
                paste(letter.image, form, x + (width - ink.left - ink.right) / 2, y + side - 12 - ink.bottom);
                // A pixel is part of the frame if it is less than 3 away from the nearest side.
                // Boxes that touch overlap by one column, which makes their common wall 5 pixels
                // thick.
                for (int down = 0; down <= side; ++down)
                    for (int across = 0; across <= width; ++across)
                        if (std::min({across, down, width - across, side - down}) < thickness)
                            setInk(form, x + across, y + down);
            }
        // The letters of a word must be joined without blanks or strokes from the walls, and each
        // word must follow its label.
        EXPECT_EQ(withHyphens(toUtf8(inOneLine(readWhole(form)))),
                  "Surname HOLLIS Born 28121991 Street WILLOW Please send this form to the office before the end of "
                  "May. ")
            << apart;
    }
}

// With the oval around them they were one large piece of dirt.
TEST(WholePages, ReadsWordsInOvals) {
    const PrintedPage text = printPage(boats, {.font = font, .points = 10});
    const char* const steps[] = {"Start", "Ask the pilots", "End"};
    BitImage page = blankPage(2300, 2800);
    paste(text.image, page, 200, 0);
    for (int i = 0; i < 3; ++i) {
        const PrintedPage step = printPage(steps[i], {.font = font, .points = 10, .widthInches = 2});
        const int x = 1000, y = 1300 + 400 * i;
        const auto &first = step.letters.front().ink, &last = step.letters.back().ink;
        // Centres each step in its oval, from the first letter's left to the last one's right, and
        // by the height of the first letter.
        paste(step.image, page, x - (first.left + last.right) / 2, y - (first.top + first.bottom) / 2);
        // A step of 0.001 moves the pen by a quarter of a pixel at a radius of 250, so the outline
        // has no gaps. Four outlines beside each other make it 4 thick.
        for (double angle = 0; angle < 2 * M_PI; angle += 0.001)
            for (int pen = 0; pen < 4; ++pen)
                setInk(page, x + int((250 + pen) * std::cos(angle)), y + int((100 + pen) * std::sin(angle)));
        // A connecting line leaves the bottom of each oval, 100 below its middle, and ends where
        // the next begins, 400 - 100 further down. The last one has none.
        for (int down = 100; i < 2 && down < 300; ++down)
            for (int pen = 0; pen < 4; ++pen) setInk(page, x + pen, y + down);
    }
    const std::u16string read = readWhole(page);
    for (const char* step : steps) EXPECT_NE(read.find(fromUtf8(step)), read.npos) << toUtf8(read);
}

// A short one between longer ones was a part of the picture, and its number, too.
TEST(WholePages, ReadsTheNumbersAtTheEndsOfBars) {
    const char* const values[] = {"81.8", "20.8", "80.1", "34.2"};
    // The bars are 85 thick and 125 apart, so 40 pixels of white part them. The second, of 320, is
    // the short one between two long neighbours.
    constexpr int lengths[] = {1250, 320, 1230, 530}, distance = 125, thickness = 85, rim = 150, gap = 12;
    const PrintedPage text = printPage(boats, {.font = font, .points = 10});
    BitImage page = blankPage(2300, 2800);
    paste(text.image, page, 200, 0);
    for (int bar = 0; bar < 4; ++bar) {
        const int left = 400, top = 1500 + bar * distance;
        for (int y = top; y < top + thickness; ++y)
            for (int x = left; x < left + lengths[bar]; ++x) setInk(page, x, y);
        const BitImage value = printPage(values[bar], {.font = font, .points = 10}).image;
        // With the margin taken off, each number begins 12 pixels behind the end of its bar and 25
        // below its top, and so stands level with it.
        paste(value, page, left + lengths[bar] + gap - rim, top + 25 - rim);
    }
    const std::u16string read = readWhole(page);
    for (const char* value : values) EXPECT_NE(read.find(fromUtf8(value)), read.npos) << toUtf8(read);
}

// A column of marks parts the parties from the case. The case would stand among them when read across. Some of the
// parties may touch a mark.
TEST(WholePages, ReadsTheSidesOfACaptionOneAfterTheOther) {
    const auto print = [](const char* text, double inches) {
        return printPage(text, {.font = font, .points = 12, .widthInches = inches});
    };
    for (const auto& [mark, touchesParties] : {std::pair(")", false), {":", false}, {")", true}}) {
        BitImage page = blankPage(2480, 2400);
        const PrintedPage printed = print(mark, 0.5);
        // Nine marks, 60 pixels apart, form the column; the parties stand 120 apart, beside every
        // second one.
        for (int i = 0; i < 9; ++i) paste(printed.image, page, 1000, 100 + 60 * i);
        const char* parties[] = {"Mary Okafor,", "Plaintiff,", "against", "Edwin Marsh,", "Defendant."};
        for (int i = 0; i < 5; ++i) {
            const PrintedPage party = print(parties[i], 2);
            // Moves the party so that the ink of its last letter ends exactly where that of the
            // mark begins.
            const int toMark = 1000 + printed.letters[0].ink.left - party.letters.back().ink.right;
            // The first, third and fifth party stay at the left in all cases; the second and
            // fourth are indented or, in the last case, moved up to the mark.
            paste(party.image, page, i % 2 == 0 ? 150 : touchesParties ? toMark : 350, 100 + 120 * i);
        }
        paste(print("Number 1048", 2).image, page, 1060, 340);
        paste(print("The harbour was quiet when the last boat came in. Nobody had waited for it but the old pilot, who "
                    "counted the sails and went home. On the next morning the nets hung empty along the wall.",
                    6)
                  .image,
              page, 150, 900);
        const std::u16string text = inOneLine(readWhole(page));
        // A word that isn't found has the largest position. So a missing party or number fails one
        // of the comparisons below, while a missing last word would pass them and needs its own
        // check.
        const size_t defendant = text.find(u"Defendant"), number = text.find(u"1048"), harbour = text.find(u"harbour");
        EXPECT_LT(defendant, number) << mark << touchesParties;
        EXPECT_LT(number, harbour) << mark << touchesParties;
        EXPECT_NE(harbour, text.npos) << mark << touchesParties;
    }
}

TEST(WholePages, ReadsLightPrintOnDarkBars) {
    const PrintedPage before = printPage("The harbour was quiet when the last boat came in.", {.font = font});
    const PrintedPage bar = printPage("Opening hours of the office", {.font = font, .widthInches = 4});
    const PrintedPage after = printPage("Nobody had waited for it but the old pilot.", {.font = font});
    BitImage page = blankPage(2100, 1200);
    paste(before.image, page, 0, 0);
    // The whole image is inverted, margins and all, so the letters stand as white on a large dark
    // area. The page below is still blank there, which keeps them white.
    paste(negative(bar.image), page, 150, 350);
    paste(after.image, page, 0, 750);
    const std::string expected = before.text + '\n' + bar.text + '\n' + after.text;
    EXPECT_LE(textDistance(inOneLine(fromUtf8(expected)), inOneLine(readWhole(page))), 3);
}

// What is dark between them looks like a hyphen.
TEST(WholePages, ReadsLightPrintCloseToTheEndOfItsBar) {
    const std::string bold = "/usr/share/fonts/truetype/open-sans/OpenSans-Bold.ttf";
    // Wide blanks part the two heads, so the dark between them has the length of a dash.
    const PrintedPage line = printPage("Votes\u2003\u2003\u2003Ballots Cast", {.font = bold, .points = 10});
    const int end = line.letters.back().ink.right;
    BitImage page = blankPage(2100, 2600);
    // Twelve copies of the bar, 201 pixels apart, each one pixel further right than the one above,
    // so the letters fall on different places of the pixel grid.
    for (int i = 0; i < 12; ++i)
        for (int y = 0; y < 150; ++y)
            for (int x = 100; x < end + 16; ++x)
                if (!isInk(line.image, x, 90 + y)) setInk(page, 300 + x + i, 50 + 201 * i + y);
    const std::string read = toUtf8(readWhole(page));
    EXPECT_EQ(read.find('-'), read.npos) << read;
}

// The frames are higher than the bar, but no print.
TEST(WholePages, ReadsALightHeadingAboveFramesToWriteIn) {
    BitImage page = blankPage(2480, 1400);
    const BitImage bar = printPage("Property income", {.font = font, .points = 11, .widthInches = 7}).image;
    // Takes a strip of 2000 by 70 out of the print and draws its white part. It starts 30 pixels
    // before the letters and 10 above the margin's end, so little dark surrounds them.
    for (int y = 0; y < 70; ++y)
        for (int x = 0; x < 2000; ++x)
            if (!isInk(bar, 120 + x, 140 + y)) setInk(page, 240 + x, 200 + y);
    for (int i = 0; i < 8; ++i) {
        // Two frames in each of four rows. Each label starts 60 pixels above its frame: 210 up,
        // less the margin of its image.
        const int left = i % 2 ? 1380 : 340, top = 400 + 200 * (i / 2);
        paste(printPage("Tax taken off", {.font = font, .points = 11, .widthInches = 2}).image, page, left - 150,
              top - 210);
        // Two level sides of 3 pixels, and below two upright ones. The frames are about 76 high
        // and the bar is 70.
        for (int x = 0; x < 860; ++x)
            for (const int y : {0, 1, 2, 73, 74, 75}) setInk(page, left + x, top + y);
        for (int y = 0; y < 75; ++y)
            for (const int x : {0, 1, 2, 857, 858, 859}) setInk(page, left + x, top + y);
    }
    const std::string read = toUtf8(readWhole(page));
    EXPECT_NE(read.find("Property income"), read.npos) << read;
}

// Its letters touch, and fill more than half of their place, or there is as much white in one as in a light word.
TEST(WholePages, ReadsAHeavyHeadingThatIsNoDarkGround) {
    struct {
        const char *words, *font;
        double points;
    } headings[] = {{"DINNER", "/usr/share/fonts/opentype/urw-base35/NimbusMonoPS-Bold.otf", 48},
                    {"Brewery", "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf", 28}};
    for (const auto& [words, heavy, points] : headings) {
        BitImage page = blankPage(2400, 900);
        const PrintedPage heading = printPage(words, {.font = heavy, .points = points, .widthInches = 7});
        paste(heading.image, page, 0, 0);
        paste(printPage(boats, {.font = font, .points = 11}).image, page, 0, 300);
        // The comparison is exact and covers the line break, so the heading must be the first line
        // and nothing may follow it there.
        EXPECT_EQ(toUtf8(readWhole(page)).substr(0, heading.text.size()), heading.text);
    }
}

// What is as long as a ruling goes with these: top and bottom of a thick frame, all sides of a thin one with a shadow.
TEST(WholePages, LeavesNoPartOfAFrameBesideItsHeading) {
    // One frame is thick and has no shadow; the other is thinner, with a shadow of 32 pixels to
    // the right and below.
    struct {
        int thickness, shadow;
        double points;
    } frames[] = {{14, 0, 14}, {8, 32, 24}};
    for (const auto& [thickness, shadow, points] : frames) {
        BitImage page = blankPage(2400, 800);
        const PrintedPage heading = printPage("Timetable of the harbour", {.font = font, .points = points}),
                          text = printPage(boats, {.font = font, .points = 11});
        paste(heading.image, page, 0, 0);
        paste(text.image, page, 0, 250);
        const PixelRect first = heading.letters.front().ink, last = heading.letters.back().ink;
        // The frame lies 50 pixels beside the heading and 36 above and below its first letter.
        const PixelRect frame{first.left - 50, first.top - 36, last.right + 50, first.bottom + 36};
        for (int y = frame.top; y < frame.bottom + shadow; y++)
            for (int x = frame.left; x < frame.right + shadow; x++) {
                const int right = frame.right - 1 - x, below = frame.bottom - 1 - y;
                const bool isShadow = x >= frame.left + shadow && y >= frame.top + shadow;
                // Outside the frame, to the right or below, a pixel is black if it belongs to the
                // shadow, which starts 32 pixels further in at the top and left. Inside, it is
                // black if the nearest side is less than the thickness away. Without a shadow the
                // loops never leave the frame.
                if (std::min(right, below) < 0 ? isShadow
                                               : std::min({x - frame.left, y - frame.top, right, below}) < thickness)
                    setInk(page, x, y);
            }
        // A side of the frame that was left over would be read as a letter before or behind the
        // words.
        EXPECT_EQ(toUtf8(readWhole(page)).substr(0, heading.text.size()), heading.text) << shadow;
    }
}

// With it, brackets look like the sides of a frame whose top went as a ruling, and a last g like a shadow.
TEST(WholePages, KeepsLettersOnAnUnderline) {
    for (const char* words : {"[School]", "Meeting"}) {
        BitImage page = blankPage(2400, 700);
        const PrintedPage heading = printPage(words, {.font = font, .points = 18});
        paste(heading.image, page, 0, 0);
        paste(printPage(boats, {.font = font, .points = 11}).image, page, 0, 200);
        const PixelRect first = heading.letters.front().ink, last = heading.letters.back().ink;
        // 8 pixels thick, from 4 above the foot of the last letter to 4 below it. A bracket or a g
        // reaches below the line, so the stroke joins its lower end.
        for (int y = last.bottom - 4; y < last.bottom + 4; y++)
            for (int x = first.left; x < last.right; x++) setInk(page, x, y);
        EXPECT_EQ(toUtf8(readWhole(page)).substr(0, heading.text.size()), heading.text);
    }
}

// Its dots are as large as the points of the amounts, and many more.
TEST(WholePages, KeepsThePointsOfAmountsInDottedFrames) {
    constexpr int dot = 7;
    BitImage page = blankPage(2480, 1900);
    for (int i = 0; i < 12; ++i) {
        // Three labels in each of four rows; i % 3 * 700 takes the remainder first.
        const int left = 150 + i % 3 * 700, top = 100 + i / 3 * 400;
        paste(printPage("Orange juice\n£5.70", {.font = font, .points = 12, .widthInches = 2}).image, page, left, top);
        // A dot and a gap of the same size make 14 pixels, so 28 dots run along the top and 28
        // down the left side of each label, with the corner in common.
        for (int step = 0; step < 380; step += 2 * dot)
            for (int y = 0; y < dot; ++y)
                for (int x = 0; x < dot; ++x) {
                    setInk(page, left + step + x, top + y);
                    setInk(page, left + x, top + step + y);
                }
    }
    const std::string read = toUtf8(readWhole(page));
    // Each amount has one point. More of them would be dots of the frames, fewer would be points
    // that went with these.
    EXPECT_EQ(std::ranges::count(read, '.'), 12) << read;
}

TEST(WholePages, KeepsAStrokeThatEndsTheRowOfATable) {
    const PrintedPage name = printPage("Bearing 6204", {.font = font, .points = 8, .widthInches = 2});
    const PixelRect digit = name.letters.back().ink;
    BitImage page = blankPage(2480, 1200);
    for (int row = 0; row < 8; ++row) {
        const int top = 70 * row;
        paste(name.image, page, 100, top);
        // The rows end in the numbers 2 to 9, except for the sixth. There a bare stroke of 4
        // pixels takes the place of the 7, as high as the last digit of the name.
        if (row != 5)
            paste(printPage(std::to_string(row + 2), {.font = font, .points = 8, .widthInches = 1}).image, page, 900,
                  top);
        else
            for (int y = digit.top; y < digit.bottom; ++y)
                for (int x = 0; x < 4; ++x) setInk(page, 1060 + x, top + y);
    }
    const std::string read = toUtf8(inOneLine(readWhole(page)));
    EXPECT_TRUE(std::regex_search(read, std::regex("6204 [1Il] Bearing"))) << read;
}

TEST(WholePages, ReadsALightHeadingBesideAnIcon) {
    BitImage bar = negative(printPage("Opening hours", {.font = font, .points = 14}).image);
    for (int y = 120; y < 250; ++y) // a frame with a smaller one in it
        for (int x = 1500; x < 1700; ++x) {
            // The distance to the nearest edge of the icon. Less than 12 gives the outer frame and
            // 30 to 41 the inner one, with dark ground between.
            const int depth = std::min({y - 120, 249 - y, x - 1500, 1699 - x});
            // Clears a bit, which makes white. The highest bit is the leftmost pixel: for x = 1500
            // it is byte 187 of the row and the mask 0x80 >> 4 = 0x08.
            if (depth < 12 || (depth >= 30 && depth < 42))
                bar.rows[size_t(y * bar.bytesPerRow + x / 8)] &= uint8_t(~(0x80 >> x % 8));
        }
    BitImage page = blankPage(2480, 2000);
    paste(printPage(boats, {.font = font}).image, page, 150, 100);
    paste(bar, page, 250, 700);
    paste(printPage(gardens, {.font = font}).image, page, 150, 1200);
    EXPECT_NE(inOneLine(readWhole(page)).find(u"Opening hours"), std::u16string::npos);
}

// The numbers of steps on discs and boxes, and headings on bars that are hardly higher
TEST(WholePages, ReadsFewLightLettersOnDarkGround) {
    // Takes the ground by value and clears the bits where the text has ink. left and top say where
    // the print without its margin goes, so the pixel at 150, 150 of the letters lands exactly
    // there.
    const auto printOn = [](BitImage ground, const std::string& text, double points, int left, int top) {
        const BitImage letters = printPage(text, {.font = font, .points = points}).image;
        constexpr int margin = 150; // of the printed page
        for (int y = margin; y < letters.height - margin; ++y)
            for (int x = margin; x < letters.width - margin; ++x)
                if (isInk(letters, x, y))
                    ground.rows[size_t((y - margin + top) * ground.bytesPerRow + (x - margin + left) / 8)] &=
                        ~(0x80 >> (x - margin + left) % 8);
        return ground;
    };
    BitImage page = blankPage(2100, 1700);
    std::string expected;
    // Each number stands on a dark square beside a paragraph, so a single light letter has to be
    // found there. The numbers begin with 2.
    for (int i = 0; i < 4; ++i) {
        const PrintedPage step = printPage(boats, {.font = font, .widthInches = 5});
        BitImage disc = negative(blankPage(130, 130));
        paste(printOn(disc, std::to_string(i + 2), 15, 50, 34), page, 160, 110 + 340 * i);
        paste(step.image, page, 250, 340 * i);
        expected += std::to_string(i + 2) + ' ' + step.text + '\n';
    }
    // The bar is 44 high and its letters have 9 points, so little dark is left above and below
    // them.
    paste(printOn(negative(blankPage(700, 44)), "SITUATIONS", 9, 200, 2), page, 1000, 1560);
    expected += "SITUATIONS";
    EXPECT_LE(textDistance(inOneLine(fromUtf8(expected)), inOneLine(readWhole(page))), 4) << toUtf8(readWhole(page));
}

// A worn or shadowed edge of the sheet
TEST(WholePages, LeavesDirtAtTheSideUnread) {
    const PrintedPage text = printPage("The harbour was quiet when the last boat came in. Nobody had waited for it but "
                                       "the old pilot, who counted the sails and went home.",
                                       {.font = font});
    BitImage page = blankPage(2480, 2000);
    paste(text.image, page, 150, 300);
    BitImage speck = negative(blankPage(32, 24));
    std::mt19937 random(3);
    // 400 spots in the left 70 pixels of the sheet, well before the text, whose ink begins at 300.
    for (int i = 0; i < 400; ++i) {
        // Only width and height change. The rows of the black piece of 32 by 24 stay as they are,
        // so any smaller size is black as well.
        speck.width = 1 + int(random() % 8);
        speck.height = 1 + int(random() % 24);
        paste(speck, page, int(random() % 60), int(random() % 1900));
    }
    EXPECT_LE(textDistance(inOneLine(fromUtf8(text.text)), inOneLine(readWhole(page))), 3);
}

// The first reader finds no letter in them when they are read on trial.
TEST(WholePages, KeepsAShortLineOfAListing) {
    for (const double points : {8.0, 10.0}) {
        const PrintedPage line =
            printPage("</w:r>", {.font = "/usr/share/fonts/truetype/paratype/PTM55F.ttf", .points = points});
        BitImage page = blankPage(2480, 2000);
        // The short line stands alone between two texts in another face, and so can't lean on
        // neighbours of its own kind.
        paste(printPage(boats, {.font = font}).image, page, 150, 200);
        paste(line.image, page, 250, 800);
        paste(printPage(gardens, {.font = font}).image, page, 150, 1200);
        EXPECT_NE(readWhole(page).find(u"</w:r>"), std::u16string::npos) << points;
    }
}

TEST(WholePages, KeepsTheTagsOfAListing) {
    const std::string listing = "All runs shall use these settings, as the next lines show.\n"
                                "<w:r>\n<w:t>Boats</w:t>\n</w:r>\n<a:p>\n</a:p>\nAll others are left as they were.\n";
    // Both are faces for listings, in which letters have equal widths, but the shapes of slash,
    // colon and brackets differ.
    for (const char* face : {"paratype/PTM55F.ttf", "dejavu/DejaVuSansMono.ttf"}) {
        const PrintedPage page =
            printPage(listing, {.font = std::string("/usr/share/fonts/truetype/") + face, .points = 8, .leading = 1.5});
        // A distance of 0 asks for each bracket, slash and colon of the short tags. Only the kind
        // and number of blanks are free.
        EXPECT_EQ(textDistance(inOneLine(fromUtf8(listing)), inOneLine(readWhole(page.image))), 0) << face;
    }
}

// Copiers and scanners with dust on the glass draw a line down the page.
TEST(WholePages, ReadsLinesOnPastAStreak) {
    const PrintedPage text = printPage("The harbour was quiet when the last boat came in. Nobody had waited for it but "
                                       "the old pilot, who counted the sails and went home. On the next morning the "
                                       "nets hung empty along the wall, and the children played between them until "
                                       "noon. What had become of the other eleven boats was never written down.",
                                       {.font = font});
    BitImage page = blankPage(2100, 1500);
    paste(text.image, page, 0, 0);
    // A black line of 3 pixels over the full height, through the middle of the text. It only adds
    // ink, so letters below it stay complete but may be joined to it.
    paste(negative(blankPage(3, 1500)), page, 1200, 0);
    EXPECT_LE(textDistance(inOneLine(fromUtf8(text.text)), inOneLine(readWhole(page))), 2);
}

// What they leave is as white and high as the white between columns.
TEST(WholePages, StreaksPartNoColumns) {
    const PrintedPage column =
        printPage(boats + "\n\n" + gardens + "\n\n" + boats, {.font = font, .points = 10, .widthInches = 2.6});
    BitImage page = blankPage(2480, 2600);
    // The second column starts 860 to the right and 860 / 70 = 12 pixels lower. Each has a streak
    // 450 from its own left edge, inside the print.
    for (const int left : {0, 860}) {
        paste(column.image, page, left, left / 70);
        paste(negative(blankPage(3, 2600)), page, left + 450, 0);
    }
    // Both columns carry the same text, so it has to appear twice, each time whole. Columns cut at
    // the streaks would give halves of lines.
    const std::string expected = column.text + '\n' + column.text;
    EXPECT_LE(textDistance(inOneLine(fromUtf8(expected)), inOneLine(readWhole(page))), 6);
}

// Each of these lost a line, or all of them.
TEST(WholePages, ReadsLinesThatAreStruckOutOrCut) {
    const PrintedPage text = printPage(boats, {.font = font, .points = 10, .widthInches = 4});
    // Searches from the end, so it finds the last n. This letter has no part above or below the
    // small letters, and its middle is that of the line.
    const PixelRect low = std::ranges::find(text.letters.rbegin(), text.letters.rend(), u'n', &LetterOnPage::code)->ink;
    const int middle = (low.top + low.bottom) / 2;
    BitImage struck = text.image, cut = text.image;
    // The black bar covers 3 rows at the middle of the line, from the left edge of the first
    // letter of the text. It adds ink to one line only.
    paste(negative(blankPage(text.letters.back().ink.right - text.letters[0].ink.left, 3)), struck,
          text.letters[0].ink.left, middle - 1);
    // Clears the same 3 rows over the full width, which parts each letter of the line into an
    // upper and a lower piece.
    std::fill_n(cut.rows.begin() + (middle - 1) * cut.bytesPerRow, 3 * cut.bytesPerRow, 0);
    for (const BitImage& page : {struck, cut})
        EXPECT_LE(textDistance(inOneLine(fromUtf8(text.text)), inOneLine(readWhole(page))), 6)
            << toUtf8(readWhole(page));
}

// On a photo taken from the side, lines lie further apart at one end.
TEST(WholePages, ReadsLinesThatFanOut) {
    const PrintedPage text =
        printPage(boats + ' ' + gardens + ' ' + boats, {.font = font, .points = 10, .widthInches = 3});
    // Half as high again as the print, since the lines get further apart on one side.
    BitImage page = blankPage(text.image.width, text.image.height * 3 / 2);
    for (int y = 0; y < page.height; ++y)
        for (int x = 0; x < page.width; ++x)
            if (isInk(text.image, x,
                      text.image.height / 2 + int((y - page.height / 2) * (0.85 + 0.3 * x / page.width))))
                setInk(page, x, y);
    EXPECT_LE(textDistance(inOneLine(fromUtf8(text.text)), inOneLine(readWhole(page))), 4);
}

TEST(WholePages, KeepsTheDashesOfEmptyCells) {
    const char* rows[][4] = {{"Net revenues", "1,250", "980", "12.5"},
                             {"Other income", "—", "41", "3.0"},
                             {"Goodwill", "77", "—", "8.1"},
                             {"Total assets", "9,340", "8,815", "20.4"}};
    BitImage page = blankPage(2400, 900);
    std::string expected;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) {
            // Columns after the first are moved by another 100 pixels, which leaves room for the
            // longer names before them.
            paste(printPage(rows[row][column], {.font = font, .points = 10, .widthInches = 1.2}).image, page,
                  400 * column + (column ? 100 : 0), 60 * row);
            expected += std::string(rows[row][column]) + ' ';
        }
    // Expects the cells row by row, with a dash of any kind in the empty ones. A lost dash would
    // let the numbers behind it pass for another column.
    EXPECT_EQ(withHyphens(toUtf8(inOneLine(readWhole(page)))), withHyphens(expected));
}

TEST(WholePages, TakesNoDashOfTheRowAboveForAnAccent) {
    BitImage page = blankPage(900, 1600);
    int y = 0;
    for (const char* number : {"91.1", "93.8", "-", "94.1", "91.4", "-", "90.3", "88.5", "-", "90.6", "94.6"}) {
        const bool isDash = *number == '-';
        // The dashes stand 26 pixels further right than the numbers, so that they lie above the
        // digits of the next row, where an accent would be.
        paste(printPage(number, {.font = font, .points = 7.5, .widthInches = 1.2}).image, page, isDash ? 126 : 100, y);
        y += 110;
    }
    const std::string read = toUtf8(inOneLine(readWhole(page)));
    // These are the three numbers that follow directly below a dash. One that took the dash for
    // its accent would come out with another letter.
    for (const char* number : {"94.1", "90.3", "90.6"}) EXPECT_NE(read.find(number), read.npos) << read;
}

// Their blanks are wider than the gutters of a table in small print, their dashes longer than any letter of it.
TEST(WholePages, ReadsLargeHeadingsCloseBelowEachOther) {
    struct Heading {
        const char* text;
        double points;
    };
    const std::vector<Heading> pages[] = {
        {{"The Ferry Is Late", 30}, {"Open Letter", 42}, {"Tea and Cake", 50}},
        {{"Old Road — New", 36}, {"Half-price kitchen", 28}},
        {{"Harbour News — Spring", 28}, {"Old Bridge — New", 34}, {"Two — Three", 42}, {"ZET WE", 60}},
    };
    for (const std::vector<Heading>& headings : pages) {
        BitImage page = blankPage(2300, 1900);
        std::string expected;
        int top = 0;
        for (const auto& [text, points] : headings) {
            paste(printPage(text, {.font = font, .points = points, .widthInches = 6.5}).image, page, 0, top);
            // The next heading starts 1.05 times the size of this one lower: 30 points give 131
            // pixels. The images overlap in their margins, which only add no ink.
            top += int(1.05 * points * 300 / 72);
            expected += std::string(text) + ' ';
        }
        const PrintedPage text = printPage(boats, {.font = font, .points = 11});
        // The running text starts 60 pixels lower than another heading would, in much smaller
        // print.
        paste(text.image, page, 0, top + 60);
        expected += toUtf8(inOneLine(fromUtf8(text.text)));
        // Exact but for the kind of dash, so neither a wide blank may split a heading nor a long
        // dash go as a ruling.
        EXPECT_EQ(withHyphens(toUtf8(inOneLine(readWhole(page)))), withHyphens(expected));
    }
}

// Their tails hang below the line, or even run into the next one.
TEST(WholePages, TakesNoLargeWordsForDrawings) {
    constexpr const char* narrow = "/usr/share/fonts/opentype/urw-base35/NimbusSansNarrow-Regular.otf";
    struct Heading {
        const char* text;
        double points;
        int top;
    };
    // The third value is the top of the image. The two lines of a page stand so close that a tail
    // of the upper one, as the y of the last page, comes near the letters below or touches them.
    const std::vector<Heading> pages[] = {
        {{"Annual Report 1987", 48, 0}, {"Ferry", 62, 220}},
        {{"Annual Report 1987", 48, 0}, {"Grey", 62, 220}},
        {{"Country", 60, 0}, {"Old harbour and island parish", 28, 218}},
    };
    const PrintedPage text = printPage(boats + ' ' + gardens, {.font = font, .points = 11});
    for (const std::vector<Heading>& headings : pages) {
        BitImage page = blankPage(2480, 3508);
        std::string expected;
        for (const auto& [heading, points, top] : headings) {
            paste(printPage(heading, {.font = narrow, .points = points, .widthInches = 7}).image, page, 0, top);
            expected += std::string(heading) + ' ';
        }
        paste(text.image, page, 100, 570);
        const std::string read = toUtf8(inOneLine(readWhole(page)));
        // Takes all before the running text. If a drawing had been made of a word, it would be
        // missing here; if the text isn't found, all that was read is compared and fails.
        EXPECT_EQ(read.substr(0, read.find("The harbour")), expected);
    }
}

TEST(WholePages, KeepsTheWordsOfAHeadingAboveColumnsTogether) {
    const PrintedPage columns[] = {printPage(boats + ' ' + gardens, {.font = font, .points = 11, .widthInches = 3.2}),
                                   printPage(gardens + ' ' + boats, {.font = font, .points = 11, .widthInches = 3.2})};
    // Each has a dash with blanks around it or between years, which in this size is as wide as the
    // white between columns.
    for (const char* heading : {"Ferry - Orchard", "Road - Letters", "River 1937–1994"}) {
        BitImage page = blankPage(2400, 2000);
        paste(printPage(heading, {.font = font, .points = 56, .widthInches = 7}).image, page, 0, 0);
        // The gutter between the columns lies below the heading and could be drawn on through one
        // of its blanks.
        paste(columns[0].image, page, 0, 340);
        paste(columns[1].image, page, 1040, 340);
        const std::u16string text = readWhole(page);
        // The first line, up to a line break of either kind, must be the whole heading. A heading
        // that was split would end too early.
        EXPECT_EQ(withHyphens(toUtf8(text.substr(0, text.find_first_of(u"\r\n")))), withHyphens(heading));
    }
}

TEST(WholePages, TakesNoRulingBelowHeadsForUnderscores) {
    BitImage page = blankPage(1800, 700);
    // The counter belongs to the loop and places the heads 300 pixels apart. The last two are as
    // short as the labels of a form.
    for (int i = 0; const char* head : {"Choice", "Votes", "ED", "MI"})
        paste(printPage(head, {.font = font}).image, page, 100 + 300 * i++, 100);
    // The foot of the capitals on the page, as the heads were pasted at 100. The ruling starts 4
    // pixels below, close enough for underscores.
    const int foot = 100 + printPage("ED", {.font = font}).letters[0].ink.bottom;
    for (int y = foot + 4; y < foot + 9; ++y)
        for (int x = 200; x < 1500; ++x) setInk(page, x, y);
    EXPECT_EQ(inOneLine(readWhole(page)), u"Choice Votes ED MI ");
}

// A comma may hang down into the cell below.
TEST(WholePages, ReadsDashesInTheCellsOfATable) {
    const TypeSetting table{.font = "/usr/share/fonts/opentype/urw-base35/P052-Roman.otf", .points = 12, .leading = 1};
    BitImage page = blankPage(2400, 1600);
    paste(printPage(boats, {.font = font, .points = 11, .widthInches = 6}).image, page, 0, 0);
    // Three columns of seven rows in the same setting, so their rows stand level. Two cells of
    // each column of numbers hold only a dash.
    paste(printPage("France\nDenmark\nEstonia\nMalta\nFinland\nNorway\nPoland", table).image, page, 0, 500);
    paste(printPage("75,940\n–\n597,163\n–\n554,220\n352,846\n75,220", table).image, page, 600, 500);
    paste(printPage("375,696\n247,192\n–\n578,161\n–\n61,946\n169,875", table).image, page, 1200, 500);
    const std::string text = withHyphens(toUtf8(readWhole(page)));
    // Two dashes in each of the two columns make four. The paragraph above has none that could
    // make up for a lost one.
    EXPECT_EQ(std::ranges::count(text, '-'), 4) << text;
}

// A short thick dash, and dots over a line without tall letters
TEST(WholePages, KeepsTheSmallPiecesOfALargeHeading) {
    constexpr const char* bold = "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf";
    const BitImage text = printPage(boats + ' ' + gardens, {.font = font, .points = 11, .widthInches = 7}).image;
    // The first line ends in a word without a small i, while the second has either a dash of its
    // own or nothing but dots above its small letters.
    for (const std::string second : {"– people", "river river"}) {
        BitImage page = blankPage(2400, 1800);
        paste(printPage("Hospital\n" + second, {.font = bold, .points = 60, .widthInches = 7}).image, page, 0, 0);
        paste(text, page, 0, 650);
        const std::string read = withHyphens(toUtf8(inOneLine(readWhole(page))));
        // The dash or the dots must not be taken for dirt, nor for a line of their own between the
        // two.
        EXPECT_TRUE(read.starts_with(withHyphens("Hospital " + second))) << read;
    }
}

TEST(WholePages, ReadsBothSidesOfAHeadBeforeTheColumns) {
    BitImage page = blankPage(2480, 2400);
    paste(printPage("ORCHARD BANK", {.font = font, .points = 30, .widthInches = 5}).image, page, 0, 0);
    // Two short lines in small print stand at the right of the large name, level with its upper
    // and lower part.
    paste(printPage("Weekly Report", {.font = font, .points = 11}).image, page, 1340, 0);
    paste(printPage("12 March 1998", {.font = font, .points = 11}).image, page, 1340, 90);
    const PrintedPage columns[] = {printPage(boats + ' ' + gardens, {.font = font, .points = 11, .widthInches = 3.2}),
                                   printPage(gardens + ' ' + boats, {.font = font, .points = 11, .widthInches = 3.2})};
    paste(columns[0].image, page, 0, 340);
    paste(columns[1].image, page, 1060, 340);
    const std::string text = toUtf8(inOneLine(readWhole(page)));
    // The name comes first, then both lines beside it, and only then the columns. The text is cut
    // where the left column begins.
    EXPECT_EQ(text.substr(0, text.find("The harbour")), "ORCHARD BANK Weekly Report 12 March 1998 ");
}

// The title stands over all columns, but is no cell of the second list.
TEST(WholePages, KeepsBothListsUnderATitle) {
    std::string names, numbers;
    // Names and numbers go into separate columns, line by line. The length of the names so far
    // makes each number different: 211 + 15 = 226 for the first, 241 for the second.
    for (const char* name : {"Carver", "Denham", "Ellison", "Hollis", "Kirby", "Langley", "Osborne", "Sutton"}) {
        names += std::string(name) + ", Martin\n";
        numbers += "960 " + std::to_string(211 + names.size()) + '\n';
    }
    BitImage page = blankPage(2480, 1200);
    paste(printPage("Telephone List", {.font = font, .points = 18}).image, page, 100, 0);
    // The same list twice, with the numbers 700 pixels behind the names. The title covers only the
    // beginning of the first.
    for (const int left : {100, 1150}) {
        paste(printPage(names, {.font = font}).image, page, left, 100);
        paste(printPage(numbers, {.font = font}).image, page, left + 700, 100);
    }
    const std::string read = toUtf8(readWhole(page));
    // A name, any one blank or line break, and its number: the two have to be read directly behind
    // each other.
    const std::regex name("[A-Z][a-z]+, Martin\\s960 \\d{3}");
    // Counts the matches from the first to the end iterator. Eight names in two lists make 16, so
    // a row read across or a lost number lowers the count. The iterators keep a pointer to the
    // pattern, which therefore is a variable.
    EXPECT_EQ(std::distance(std::sregex_iterator(read.begin(), read.end(), name), std::sregex_iterator()), 16) << read;
}

TEST(WholePages, KeepsATitleThatBeginsBeforeTheColumnsOfItsTable) {
    constexpr const char* bold = "/usr/share/fonts/truetype/cmu/cmunbx.ttf"; // with blanks as wide as between columns
    BitImage page = blankPage(2480, 1200);
    paste(printPage("Sales in thousands", {.font = bold, .points = 18}).image, page, 100, 0);
    // The first column begins 45 pixels to the right of the title, so the title stands out over
    // the left edge of the table.
    paste(printPage("Town\nAshford\nHolloway\nOverton\nRedhill", {.font = bold, .points = 9}).image, page, 145, 90);
    for (const int left : {440, 720, 1000, 1280})
        paste(printPage("Mon\n79.0\n543.1\n632.0\n88.4", {.font = bold, .points = 9}).image, page, left, 90);
    const std::string read = toUtf8(readWhole(page));
    // A title cut at one of its blanks, or read after the cells of the first column, would not be
    // at the beginning.
    EXPECT_TRUE(read.starts_with("Sales")) << read;
}

TEST(WholePages, ReadsALightWordThatIsAllOfThePage) {
    const PrintedPage word = printPage("Inventories", {.font = font, .points = 9});
    const PixelRect first = word.letters.front().ink, last = word.letters.back().ink;
    // The bar is 60 pixels wider than the word and 100 high, and the page only adds 40 of white on
    // each side. There is no other print from which the size of letters or the colour of the
    // ground could be known.
    BitImage bar = blankPage(last.right - first.left + 60, 100), page = blankPage(bar.width + 80, 180);
    // Negative offsets move the margin of the print off the bar, so that the word begins 30 pixels
    // from its left and 35 from its top. Only ink is drawn, and all of it falls inside.
    paste(word.image, bar, 30 - first.left, 35 - first.top);
    paste(negative(bar), page, 40, 40);
    EXPECT_EQ(toUtf8(inOneLine(readWhole(page))), "Inventories ");
}

// Typed dashes have more white between them. Where a pale ruling is printed in dots, some of these are left of it.
TEST(WholePages, TakesNoDashedRulingsForText) {
    const BitImage text =
        printPage("The harbour dues were paid, and all the ferries landed", {.font = font, .points = 14}).image;
    // The values are the length of a dash, the gap behind it and whether it counts as typed. A gap
    // of 10 behind 20 is text, one of 3 is not; neither are short dashes with gaps wider than
    // themselves.
    for (const auto& [length, gap, isText] :
         {std::tuple(20, 10, true), {24, 14, true}, {20, 3, false}, {30, 4, false}, {12, 60, false}, {8, 12, false}}) {
        BitImage page = blankPage(2100, 1700);
        // Seven lines of text, each with a dashed line below it, so the dashes have letters of a
        // known size near them.
        for (int top = 0; top < 1400; top += 200) {
            paste(text, page, 0, top);
            for (int x = 150; x < 1650; ++x)
                for (int y = 0; y < 3; ++y)
                    if (x % (length + gap) < length) setInk(page, x, top + 260 + y);
        }
        const std::string found = toUtf8(readWhole(page));
        // Typed dashes must show as at least four in a row. For a ruling a single hyphen anywhere
        // is too much, and the sentence itself has none.
        EXPECT_EQ(found.find(isText ? "----" : "-") != found.npos, isText) << length << '\n' << found;
    }
}

// There are more dashes than digits.
TEST(WholePages, ReadsTheNumbersOfTicketsInDashedFrames) {
    const BitImage number = printPage("8087", {.font = font, .points = 40, .widthInches = 2}).image;
    // A ticket is 28 dashes wide and 10 high, so 896 by 320 pixels, and the dashes of neighbouring
    // frames fall into one pattern.
    constexpr int pitch = 32, dash = 20, thickness = 7, width = 28 * pitch, height = 10 * pitch;
    BitImage page = blankPage(2 * width + 200, 6 * height + 200);
    // Level lines stand at each multiple of the height and upright ones at each of the width, both
    // cut into dashes of 20 in 32. The limits are included, so the last lines close the sheet.
    for (int y = 0; y <= 6 * height; ++y)
        for (int x = 0; x <= 2 * width; ++x)
            if ((y % height < thickness && x % pitch < dash) || (x % width < thickness && y % pitch < dash))
                setInk(page, 100 + x, 100 + y);
    std::string expected;
    // Two tickets in each of six rows. All have the same number, so the check is about
    // completeness and stray dashes, not about their order.
    for (int ticket = 0; ticket < 12; ++ticket, expected += "8087 ")
        paste(number, page, 200 + ticket % 2 * width, 50 + ticket / 2 * height);
    EXPECT_EQ(toUtf8(inOneLine(readWhole(page))), expected);
}

// No higher than a few lines, they pass for text until they are read.
TEST(WholePages, LeavesFlatDrawingsUnread) {
    const PrintedPage above = printPage(boats, {.font = font, .points = 11}),
                      below = printPage(gardens, {.font = font, .points = 11});
    BitImage page = blankPage(2100, 1300);
    paste(above.image, page, 0, 0);
    paste(below.image, page, 0, 700);
    // Three drawings, 60 pixels apart like lines of text, stand between two paragraphs.
    for (const int top : {510, 570, 630})
        for (int x = 600; x < 1900; ++x) {
            // The wave swings 24 pixels up and down and repeats after about 107. The second line
            // climbs one pixel in 100 and crosses it again and again, which gives pieces of the
            // size of letters.
            const int wave = top + int(24 * std::sin(x / 17.0)), line = top + 10 - x / 100;
            for (int i = 0; i < 4; ++i)
                for (const int y : {wave, line}) setInk(page, x, y + i);
        }
    // Expects the two texts alone. Letters read from the drawings would add to the distance, of
    // which 4 are allowed.
    const std::u16string expected = inOneLine(fromUtf8(above.text + '\n' + below.text));
    EXPECT_LE(textDistance(expected, inOneLine(readWhole(page))), 4) << toUtf8(readWhole(page));
}

TEST(WholePages, LeavesHatchingUnreadButNoChapterNumber) {
    const PrintedPage text = printPage(boats, {.font = font, .points = 11});
    BitImage page = blankPage(2100, 1500);
    paste(printPage("7", {.font = font, .points = 40, .widthInches = 1}).image, page, 0, 0);
    paste(text.image, page, 0, 450);
    // Sixteen parallel strokes, 25 pixels apart and 100 high, each leaning by 6 pixels in 10 rows.
    // Each is as slim as a slash or a one.
    for (int left = 600; left < 1000; left += 25)
        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 4; ++x) setInk(page, left + y * 6 / 10 + x, 1200 + y);
    // The large single digit stands as alone as the hatching does, yet it must be kept, and the
    // comparison is exact, so no stroke may be read.
    EXPECT_EQ(toUtf8(inOneLine(readWhole(page))), toUtf8(inOneLine(fromUtf8("7\n" + text.text))));
}

} // namespace
