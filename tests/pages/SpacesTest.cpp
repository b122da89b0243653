// Which white parts words, where letters lean over it or have much of their own.

#include "pages/LinesInManyFaces.h"
#include "tools/Ink.h"

// Prints known text to an image, reads it back and compares the strings, so a space lost or added
// fails the test. The first two tests hand their lines or checks to shared helpers. The last two
// name one font themselves, set the data directory before they read and end with QuorvexQuit.
TEST(Spaces, ArePartedFromTheWhiteOfLetters) {
    expectLinesRead({
        "The 14th of May (1st ed.) in 1910. 25 men came.\n",
        "He paid $341.39 at 02:51:40 for all of it.\n",
        "See www.mill.org, where Lilly & Co. and R&D are.\n",
        "Of the licence(s) of Karla (1998) he knew.\n",
        "It is by James or S. J. Miller, 101, 1000.\n",
        "You’re in pre- and post-war print.\n",
        "See the DocsTeach, PatentsView and SFTTrainer pages.\n",
        "Choose A B C D or E.\n",
        "ACT V\n",
        "VOTE %\n",
        "Write down the missing one.\n7 8 9\n",
    });
}

TEST(Spaces, ReferencesStandRaisedBehindTheirWords) {
    inManyFaces([](const std::string& face) {
        std::vector<WordToPrint> words;
        for (const char* word : {"He", "had", "been", "there", "before", "the", "war."})
            words.push_back({word, face, 11});
        // Index 3 is "there". The mark is expected straight after its word, with no space between.
        words[3].mark = "[2]";
        words[4] = {"before,", face, 11, false, "[57]"};
        EXPECT_EQ(textOnPage(printWords(words, {})), "He had been there[2] before,[57] the war.\n") << face;
    });
}

// Old-style figures may be wider than high.
TEST(Spaces, PartNoLowFigures) {
    const std::string lines =
        "Peel, W. (1954). The harbour, vol. 39, pp. 47-57.\nFane, R. (1953). The journal 75, no. 11, pp. 115-211.\n";
    const TypeSetting setting{.font = "/usr/share/fonts/truetype/fanwood/FanwoodText.otf", .points = 10};
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    EXPECT_EQ(textOnPage(printPage(lines, setting)), lines);
    QuorvexQuit();
}

// Wide letter spacing and ruled boxes hold the digits apart, yet the date must come back as one
// word.
TEST(Spaces, PartNoFiguresInTheBoxesOfForms) {
    PrintedPage page =
        printPage("28121991\n\n", {.font = "/usr/share/fonts/truetype/paratype/PTS55F.ttf", .letterSpace = 9});
    const hostara::PixelRect first = page.letters[0].ink, last = page.letters[7].ink;
    // Eight digits have seven gaps: with left edges at 100 and 450 the step is 50, and the boxes
    // run from 88 to 488.
    const int step = (last.left - first.left) / 7, left = first.left - step / 4, right = left + 8 * step;
    // Each stroke is 3 pixels thick; going on to right + 3 draws the ninth upright, which closes
    // the last box.
    for (int y = first.top - 15; y <= first.bottom + 15; ++y)
        for (int x = left; x < right + 3; ++x)
            if ((x - left) % step < 3 || y < first.top - 12 || y > first.bottom + 12) setInk(page.image, x, y);
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    EXPECT_EQ(textOnPage(page), "28121991\n");
    QuorvexQuit();
}
