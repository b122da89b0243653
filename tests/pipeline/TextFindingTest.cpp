#include "imaging/rects/BoxSize.h"
#include "pipeline/RegionPage.h"
#include "pipeline/regions/MergingSteps.h"
#include "pipeline/tables/RowsOrTexts.h"
#include "pipeline/text/PrintLines.h"
#include "pipeline/text/TextsSideBySide.h"

#include <algorithm>

namespace {

// As numbers and bullets do, they begin a line rather than end one.
TEST_F(RegionFinding, PutsSmallPiecesToTheTextBehindThem) {
    constexpr int pieceLeft = 1000, pieceRight = 1026, none = 700;
    const struct {
        const char* name;
        int toLeft, toRight; // distances
        bool isRuled, endsColumn, isJoined;
    } cases[] = {{"before a text", none, 80, false, false, true},
                 {"a little nearer to the text before it", 80, 90, false, false, true},
                 {"before a ruling", none, 80, true, false, false},
                 {"the number of an equation, before the next column", none, 80, false, true, false}};
    for (const auto& [name, toLeft, toRight, isRuled, endsColumn, isJoined] : cases) {
        BitImage page = blankPage();
        print(page, "7", pieceLeft, 600);
        print(page, "before the harbour", pieceRight + toRight, 600);
        if (toLeft != none) printBefore(page, "The ships lay still", pieceLeft - toLeft, 600);
        const std::string line = "The ships lay still before the harbour";
        if (endsColumn) printBefore(page, line + "\n" + line + "\n" + line + "\n" + line, pieceRight, 350);
        for (const int x : {pieceRight + toRight / 2, 1700})
            if (isRuled) fill(page, boxAt(x, 560, 3, 360));
        bool hasJoined = false;
        Pg_MergeWatch() = [&](std::string_view step, int, int taker) {
            hasJoined |= step == "small zones" && Obj_At(taker)->outline.box.left > pieceRight;
        };
        textsOf(page);
        Pg_MergeWatch() = nullptr;
        EXPECT_EQ(hasJoined, isJoined) << name;
        endPage();
    }
}

TEST_F(RegionFinding, JoinsAParagraphThatBlanksCutInTwo) {
    BitImage page = blankPage();
    for (const int top : {380, 860}) print(page, paragraph, 300, top, 10, 6);
    print(page, "and so the ships lay\nand so the ships lay\nand so the ships lay", 300, 640);
    const std::string rest = "still before the harbour, and nobody spoke of the storm any more\n";
    print(page, rest + rest + rest, 768, 640, 10, 6);
    EXPECT_EQ(textsOf(page).size(), 1u);
}

// In a stretched line, it may be far wider than in the next one.
TEST_F(RegionFinding, JoinsWhatASingleBlankCutOffALine) {
    for (const int blank : {16, 80}) {
        SCOPED_TRACE(blank);
        BitImage page = blankPage();
        page.xDpi = page.yDpi = 400;
        print(page, paragraph, 300, 400, 12, 3);
        print(page, "and so the ships lay\nand so the ships lay\nat last.", 300, 640, 12);
        for (const int row : {0, 1}) {
            print(page, "still before the", 829, 640 + 60 * row, 12);
            print(page, "harbour, and nobody spoke of the storm any more", 1200 + (row ? 16 : blank), 640 + 60 * row,
                  12, 6);
        }
        for (const int left : {300, 1400})
            print(page, paragraph, left, 1200); // so that the page is not merged as a whole
        const auto isWhole = [](const Box& text) { return text.left < 400 && text.right > 2000 && text.bottom < 1000; };
        EXPECT_TRUE(std::ranges::any_of(textsOf(page), isWhole));
        endPage();
    }
}

// Wide blanks cut double-spaced lines into many pieces, of which the first ones may only reach the others when joined.
TEST_F(RegionFinding, JoinsAllPiecesOfAStretchedLine) {
    const std::pair<int, const char*> pieces[] = {{300, "The harbour lights"},
                                                  {790, "no one on our sea"},
                                                  {1260, "or the harbour"},
                                                  {1652, "was as soon"},
                                                  {1974, "Hill"}};
    BitImage page = blankPage();
    print(page, paragraph, 300, 400, 12, 6);
    for (const int top : {800, 900, 1000})
        for (const auto& [left, piece] : pieces) print(page, piece, left, top, 12, 6);
    for (const int left : {300, 1400}) print(page, paragraph, left, 1600); // so that the page is not merged as a whole
    const auto isWhole = [](const Box& text) { return text.top < 820 && text.right > 2000 && text.bottom > 1000; };
    EXPECT_TRUE(std::ranges::any_of(textsOf(page), isWhole));
}

// On the reduced page the white between such small lines is a pixel high, that between verses three or four.
TEST_F(RegionFinding, SongsInSmallPrintEndAboveTheNextHeading) {
    const char* verse = "When evening falls and shadows fill\nThe stars are bright upon the sea\n"
                        "And all the fields are waiting\nLet every voice take up the song";
    constexpr double size = 7;
    for (const int dpi : {200, 250, 300}) {
        const auto onPage = [=](double points) { return int(points * dpi / 72); };
        BitImage page = blankPage(); // and print at 300 dpi
        page.xDpi = page.yDpi = dpi;
        const int pitch = onPage(1.25 * size), first = onPage(50), second = first + 13 * pitch;
        for (const int heading : {first, second}) {
            print(page, "338 Lost and Found", first, heading, 1.3 * size * dpi / 300, 2.8, sans);
            for (const int column : {first, first + onPage(250)})
                for (const int row : {2, 7})
                    print(page, verse, column, heading + row * pitch, size * dpi / 300, 2.8, sans);
        }
        for (const Box& text : textsOf(page))
            EXPECT_TRUE(text.bottom < second || text.top > second - pitch) << dpi << ": " << text.top;
        endPage();
    }
}

// Far from any other text, the pitch of the letters tells.
TEST_F(RegionFinding, JoinsTypedLinesThatBlanksCutInTwo) {
    BitImage page = blankPage();
    print(page, "by a small ceremony before\nthe citizens who had never\nof August 23, are exempted\nof this law.", 300,
          400, 14, 6, typewriter);
    print(page, "September 1, 1940, to\nbeen away from before\nfrom the restrictions", 1260, 400, 14, 6, typewriter);
    for (const int left : {300, 1400}) print(page, paragraph, left, 1200); // so that the page is not merged as a whole
    EXPECT_GT(textsOf(page)[0].right, 1900);
}

// No white parts its paragraphs.
TEST_F(RegionFinding, PartsATextFromTheNotesInItsMargin) {
    constexpr int left = 300, right = 2100;
    const std::string powers = "Power to vary\nthe orders", appeals = "Appeals to\nthe court";
    const struct {
        std::vector<std::string> words; // one for each paragraph
        int margin;
        double points;
        bool areNotes;
        const char* font = serifFont;
    } cases[] = {{{powers, appeals, "Short title"}, left, 7, true},
                 {{powers}, left, 7, true},
                 {{powers, appeals, "Short title"}, left, 10, true},
                 {{"Interpretation", "Penalties", "Repeal"}, left, 7, true},
                 {{"His letters", "The winter camp", "Third embassy"}, left, 8, true, slanted},
                 {{"Interpretation", "Penalties", "Repeal"}, right, 10, true},
                 {{"Captain", "Harbour Master", "Captain"}, left, 10, false},
                 {{"1,340.50", "1,296.00", "2,636.50"}, right, 10, false}};
    for (const auto& [words, margin, points, areNotes, font] : cases) {
        BitImage page = blankPage();
        print(page, paragraph + "\n" + paragraphFrom(40) + "\n" + paragraphFrom(90), 640, 400, 10, 4.7);
        for (size_t i = 0; i < words.size(); i++) print(page, words[i], margin, 400 + 260 * int(i), points, 2.8, font);
        textsOf(page);
        const std::vector<Box> texts = textsSideBySide(halved(halved(Eng_PageImage())), {});
        EXPECT_EQ(texts.size(), areNotes ? 2u : 0u) << words[0] << ' ' << points;
        EXPECT_TRUE(!areNotes || Box_Width(texts.at(0)) > 300) << words[0];
        endPage();
    }
}

// Some of the texts end with a full line, so that the next term might stand within a sentence. So do all titles of
// chapters that dots lead to their pages.
TEST_F(RegionFinding, KeepsTermsBesideTheirTexts) {
    std::string dots;
    for (int i = 0; i < 54; i++) dots += ". ";
    for (const std::string& end : {std::string("any more."), dots + "41"}) {
        BitImage page = blankPage();
        for (int i = 0; i < 9; i++) {
            const std::string full = "the ships lay still before the harbour, and nobody spoke of the storm";
            print(page, full + '\n' + (i % 4 == 1 ? full : end), 640, 400 + 104 * i, 10, 5);
            print(page, i % 2 ? "Harbour" : "Ballast", 300, 400 + 104 * i);
        }
        textsOf(page);
        EXPECT_TRUE(textsSideBySide(halved(halved(Eng_PageImage())), {}).empty()) << end;
        endPage();
    }
}

// They stand in the white between paragraphs, and within no sentence.
TEST_F(RegionFinding, KeepsHeadingsAboveTerms) {
    const std::string line = "the ships lay still before the harbour, and nobody spoke of the storm\n";
    BitImage page = blankPage();
    for (int top = 400; top < 1600; top += 208) {
        print(page, "Harbour\nBallast", 300, top);
        print(page, line + line + "any more.", 640, top + 52, 10, 5);
    }
    textsOf(page);
    EXPECT_TRUE(textsSideBySide(halved(halved(Eng_PageImage())), {}).empty());
}

// Some names stand beside the second line, some in the white below it.
TEST_F(RegionFinding, PartsATextFromTheListsInItsMargin) {
    BitImage page = blankPage();
    for (int i = 0; i < 7; i++) {
        if (i % 2 == 0) print(page, "Harbour\nBallast\nCaptain", 300, 400 + 208 * i);
        const std::string full = "the ships lay still before the harbour, and nobody spoke of the storm";
        print(page, full + "\nany more.", 640, 400 + 208 * i, 10, 5);
    }
    textsOf(page);
    EXPECT_EQ(textsSideBySide(halved(halved(Eng_PageImage())), {}).size(), 2u);
}

// They interrupt no sentence, and a heading may reach over the margin. Labels beside all lines are no notes.
TEST_F(RegionFinding, PartsShortSectionsFromTheNotesInTheirMargin) {
    for (const auto& [heading, end, parts] :
         {std::tuple(0, "\nany more.", 2u), {420, "\nany more.", 3u}, {700, "", 0u}}) {
        BitImage page = blankPage();
        if (heading) print(page, "Harbourmasters and their ships", heading, 280, 14, 6);
        for (int i = 0; i < 8; i++) {
            const std::string full = "the ships lay still before the harbour, and nobody spoke of the storm";
            print(page, full + end, 640, 400 + 104 * i, 10, 5);
            print(page, i % 2 ? "Harbour" : "Ballast", 300, 400 + 104 * i, 7);
        }
        textsOf(page);
        EXPECT_EQ(textsSideBySide(halved(halved(Eng_PageImage())), {}).size(), parts);
        endPage();
    }
}

// Some stand between its lines, as notes do.
TEST_F(RegionFinding, KeepsTheNamesOfItsPartsBesideAListing) {
    BitImage page = blankPage();
    std::string listing = "the ships lay still before the harbour, and nobody spoke of the storm";
    for (int i = 0; i < 14; i++) listing += '\n' + paragraphFrom(11 * i).substr(0, 20);
    print(page, listing, 640, 400, 10, 5);
    for (const int top : {430, 700}) print(page, "Ballast", 300, top);
    textsOf(page);
    EXPECT_TRUE(textsSideBySide(halved(halved(Eng_PageImage())), {}).empty());
}

TEST_F(RegionFinding, KeepsATitleWithTheTextBelowItsEnd) {
    BitImage page = blankPage();
    print(page, "Anderson & Sons", 300, 400, 22, 5);
    print(page, "14 Mill Street\nEastwick 81666\nHarbour Master", 1500, 500);
    textsOf(page);
    EXPECT_TRUE(textsSideBySide(halved(halved(Eng_PageImage())), {}).empty());
}

// Its last word stands beside none of the lines below.
TEST_F(RegionFinding, KeepsALargeTitleWhole) {
    const std::string programme = "18.15  Concert of the choir in the old abbey\n18.45  A walk round the castle\n"
                                  "17.30  Supper with the choir\n8.30  Songs for all who like to sing\n"
                                  "19.00  Quartet for strings\n20.30  The end of it all";
    BitImage page = blankPage();
    print(page, "Days of music in spring", 480, 400, 28, 7);
    print(page, programme, 300, 560, 12, 7);
    textsOf(page);
    EXPECT_TRUE(textsSideBySide(halved(halved(Eng_PageImage())), {}).empty());
}

// One begins a line lower.
TEST_F(RegionFinding, PartsTheCaptionsBelowTwoColumns) {
    BitImage page = blankPage();
    print(page, paragraph.substr(0, 150), 200, 400, 8, 3.2);
    print(page, paragraph.substr(40, 80), 1250, 433, 8, 3.2);
    textsOf(page);
    EXPECT_EQ(textsSideBySide(halved(halved(Eng_PageImage())), {}).size(), 2u);
}

// There are too few for a gutter, as on the last page of a paper. Cells leave out lines beside higher ones.
TEST_F(RegionFinding, PartsTheLastLinesOfTwoColumns) {
    const std::string line = "The ships lay still before the harbour, and nobody\n", two = line + line;
    for (const auto& [leftOut, parts] : {std::pair(0, 2u), {1, 0u}}) {
        constexpr int top = 400, right = 1400, step = 52;
        BitImage page = blankPage();
        print(page, two + two + two + two, 300, top, 10, 4);
        print(page, two + line, right, top, 10, 4);
        print(page, two, right, top + (3 + leftOut) * step, 10, 4);
        print(page, line, right, top + (5 + 2 * leftOut) * step, 10, 4);
        textsOf(page);
        EXPECT_EQ(textsSideBySide(halved(halved(Eng_PageImage())), {}).size(), parts) << leftOut;
    }
}

// The left one hangs together with the paragraphs above and below.
TEST_F(RegionFinding, PartsTextsSideBySideBetweenParagraphs) {
    BitImage page = blankPage();
    print(page, paragraph.substr(9, 150), 200, 300, 8, 6.8);
    print(page, paragraph.substr(0, 150), 200, 406, 8, 3.2);
    print(page, paragraph.substr(40, 120), 1250, 406, 8, 3.2);
    print(page, paragraph.substr(20, 200), 200, 588, 8, 6.8);
    print(page, paragraph.substr(0, 200), 200, 694, 8, 6.8);
    EXPECT_TRUE(std::ranges::any_of(textsOf(page), [](const Box& text) { return text.left > 1200; }));
}

// The first number stands beside the first line of a paragraph, as a mark would.
TEST_F(RegionFinding, KeepsContentsApartFromTheTextBeside) {
    BitImage page = blankPage();
    for (int i = 0; i < 12; i++) {
        print(page, i % 3 ? "Ships of the island" : "A long walk round the harbour", 200 + i % 2 * 60, 300 + 110 * i);
        print(page, std::to_string(i + 1), 1130, 300 + 110 * i);
    }
    print(page, paragraph + " " + paragraph + " " + paragraph + " " + paragraph, 1240, 300, 10, 3.2);
    for (const Box& text : textsOf(page)) EXPECT_TRUE(text.right < 1220 || text.left > 1200) << text.top;
}

// Those of a transcript count its lines, those of a list belong to its items.
TEST_F(RegionFinding, PartsOnlyTheNumbersOfLinesFromTheText) {
    const struct {
        const char *name, *stop;
        double points;
        std::vector<int> columns; // of numbers
        bool areApart;
        int before = 0; // lines on earlier pages
        double ofNumbers = points;
    } cases[] = {{"transcript", "", 12, {200}, true},
                 {"two pages of one", "", 8, {200, 1350}, true},
                 {"later page of a manuscript", "", 12, {200}, true, 300, 6},
                 {"list", ".", 12, {200}, false}};
    for (const auto& [name, stop, points, columns, areApart, before, ofNumbers] : cases) {
        SCOPED_TRACE(name);
        BitImage page = blankPage();
        for (const int left : columns)
            for (int line = 0; line < 20; line++) {
                const int top = 300 + 110 * line;
                const int number = before + line + 1;
                print(page, std::to_string(number) + stop, number < 10 ? left + 2 * int(points) : left, top, ofNumbers);
                print(page, paragraph.substr(size_t(7 * line), 44), left + (line % 3 ? 130 : 200), top, points, 7);
            }
        for (const Box& text : textsOf(page))
            for (const int numbers : columns)
                EXPECT_EQ(text.right < numbers + 100 || text.left > numbers + 50, areApart);
        endPage();
    }
}

// A text that begins right of the last line seems to go on from the line before.
TEST_F(RegionFinding, KeepsTheLinesOfAHeadlineTogether) {
    BitImage page = blankPage();
    const char* lines[] = {"Elections mark start", "of the next chapter", "it"};
    for (int i = 0; i < 3; i++) print(page, lines[i], 200, 300 + 170 * i, 26, 5);
    print(page, "TIDE\n1963", 200, 850, 30, 2);
    for (int i = 0; i < 4; i++) {
        print(page, paragraph, 800, 820 + 230 * i, 10, 3);
        print(page, paragraph, 1850, 320 + 400 * i, 9, 1.6);
    }
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 4u);
    EXPECT_NEAR(texts[0].bottom, 751, 20);
}

TEST_F(RegionFinding, KeepsTheHeadlinesOfTwoArticlesApart) {
    BitImage page = blankPage();
    print(page, "Salt over the Pass and Back", 200, 300, 22, 4.6);
    print(page, "White Spot\non Sheet", 1650, 300, 22, 2.4);
    for (int column = 0; column < 3; column++)
        for (int i = 0; i < 4; i++) print(page, paragraph, 200 + 725 * column, 550 + 420 * i, 10, 2.2);
    const std::vector<Box> texts = textsOf(page);
    ASSERT_EQ(texts.size(), 4u);
    EXPECT_LT(texts[0].right, 1600);
    EXPECT_LT(texts[3].top, 400); // the second headline is one with its only column
}

// Once the page is reduced, the strokes of small letters differ by fractions of a pixel.
TEST_F(RegionFinding, TakesNoSmallPrintForAHeadline) {
    for (const double points : {4.5, 4.75}) {
        BitImage page = blankPage();
        for (int column = 0; column < 3; column++) {
            print(page, "Salt over the Pass", 200 + 620 * column, 300, 11, 2);
            for (int i = 0; i < 3; i++)
                print(page, paragraphFrom(20 * i), 200 + 620 * column, 360 + 300 * i, points, 2);
        }
        EXPECT_LT(textsOf(page).front().right, 820) << "joined across the columns at " << points << " points";
        endPage();
    }
}

// Bullets stand by themselves, and are still part of the text beside them.
TEST_F(RegionFinding, PutsBulletsToTheirText) {
    BitImage page = blankPage();
    for (int i = 0; i < 4; i++) {
        print(page, paragraph, 400, 400 + 400 * i, 10, 5);
        fill(page, {.left = 320, .top = 410 + 400 * i, .right = 339, .bottom = 429 + 400 * i});
    }
    for (const Box& text : textsOf(page)) EXPECT_LE(text.left, 320);
}

} // namespace
