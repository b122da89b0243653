// Strokes, rings and marks of one picture, or nearly: each line by itself tells what they are.

#include "pages/LinesInManyFaces.h"
#include "pages/SampleText.h"
#include "tools/Ink.h"

TEST(Lookalikes, AreWhatTheirLineMakesOfThem) {
    expectLinesRead({
        "On 22Oct2002 I wrote to MiTek.\n",
        "On the 1st, 10th and 11th he was loth to go.\n",
        "It took the 10, then the IOU.\n",
        "She sells services to McIntosh.\n",
        "Then I had the boat.\n",
        "Of them 1 had a boat.\n",
        "Of them 0 had a boat.\n",
        "It weighs 1 lb. or more.\n",
        "The small hall will sell 5l of milk.\n",
        "See also [7] and (7).\n",
        "A room of 12 m² by a lake of 3 km².\n",
        "The price per m² has gone up.\n",
        "Is x² + z² a circle?\n",
        "The water has 12 mg/l of iron.\n",
        "It comes in sizes M/L/XL.\n",
        "Sail to 11° 15’ W.\n",
        "Class 12B meets on the 1st floor.\n",
        "Flat 21A, 1st floor\n",
        "He said «non» to them.\n",
        "It calls ((non)) here.\n",
        "‘Is it ill?’ he said.\n",
        "The RAID-1 of 10.10.2011 cost $101 or 110.\n",
        "Suddenly Oscar saw a very small zoo.\n",
        "The UEFI needs all 101 APIs.\n",
        "George III and Richard III had died.\n",
        "Napoleon III\n",
        "Ill men had no luck.\n",
        "See Ill. 4 of the Ill valley.\n",
        "To Ian T. Hill and Ilse Illing I gave all.\n",
        "YOU WILL SEE IT\n",
        "All of dell’Intesa: julia.li@millfield.it\n",
        "The OLMo and the BoFA sold H2O.\n",
        "From 2Q, 2013 to 3Q, 2014 it fell by 30.\n",
        "Pay SRX026944 to NL50INGB0683251309.\n",
        "By § 12 and §§ 13, 14 it costs $15.\n",
        "Add 20 µL of 5 µm beads.\n",
        "Set it to 0mm, 1kg or 10px.\n",
        "They sold both loin and loom.\n",
        "This is form OMB No. 1545.\n",
        "The RAMCloud has a UI in MI.\n",
        "The use of AI on Al Jazeera has grown.\n",
        "The LlamaIndex is new to all eInterns.\n",
        "By 2011 forms I-94 and 335-I had 12 pages.\n",
        "In 2011 the HMI2 cost 12.\n",
        "In 2011 the -l option was new.\n",
        "The tag w:sdt is here.\n",
        "We asked GPT-4o about lines 10i and 10k.\n",
        "We asked the o1-mini in 2010.\n",
        "Pay 80€ or 1’250.60 francs.\n",
        "Kirby Hldgs rose, Vickers Hldgs fell.\n",
        "Load fontenc, xltxtra and color.\n",
        "It prints a %d here.\n",
        "The iPhones and iBooks are sold.\n",
        "It pays M&IE rates.\n",
        "They sell it as SaaS.\n",
    });
}

TEST(Lookalikes, WithFourSerifsAreCapitals) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const char* line = "The MenuItem and its nodeId are new.\n";
    for (const char* face : {"liberation2/LiberationSerif-Regular.ttf", "crosextra/Caladea-Regular.ttf",
                             "paratype/PTF55F.ttf", "cmu/cmunrm.ttf"})
        EXPECT_EQ(textOnPage(printPage(line, {.font = std::string("/usr/share/fonts/truetype/") + face})), line)
            << face;
    QuorvexQuit();
}

// In bold print they lean less, and in slanted print all letters do.
TEST(Lookalikes, WithALeanAreSlashes) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const char* line = "Date signed (mm/dd/yyyy) on\n";
    for (const char* face : {"truetype/liberation2/LiberationSans-Bold.ttf", "opentype/urw-base35/P052-BoldItalic.otf"})
        EXPECT_EQ(textOnPage(printPage(line, {.font = std::string("/usr/share/fonts/") + face, .points = 8})), line)
            << face;
    QuorvexQuit();
}

// "o" is a word in Italian, and as narrow as a 0 here.
TEST(Lookalikes, AreWordsInNarrowFaces) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const char* line = "Da Luca: pane o vino, carne o pesce.\n";
    EXPECT_EQ(textOnPage(printPage(line, {.font = "/usr/share/fonts/truetype/paratype/PTN57F.ttf", .points = 9})),
              line);
    QuorvexQuit();
}

// "lin" may be a word, but hardly behind an equal sign.
TEST(Lookalikes, AreFiguresInMeasures) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const char* line = "Take width=”1in” for this.\n";
    for (const char* face :
         {"crosextra/Caladea-Regular.ttf", "cmu/cmunrm.ttf", "liberation2/LiberationSans-Regular.ttf"})
        EXPECT_EQ(textOnPage(printPage(line, {.font = std::string("/usr/share/fonts/truetype/") + face})), line)
            << face;
    QuorvexQuit();
}

// In some faces the tail of a Q is a mere foot.
TEST(Lookalikes, ToldByAFootAreQuarters) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    for (const char* face : {"paratype/PTN57F.ttf", "liberation2/LiberationSans-Regular.ttf", "cmu/cmunss.ttf"}) {
        PrintedPage page =
            printPage("4011 1012 2012 2013\n", {.font = std::string("/usr/share/fonts/truetype/") + face});
        for (const size_t zero : {1, 5, 9}) {
            const hostara::PixelRect& ring = page.letters[zero].ink;
            for (int y = ring.bottom - 4; y < ring.bottom; ++y)
                for (int x = (ring.left + ring.right) / 2; x <= ring.right; ++x) setInk(page.image, x, y);
        }
        EXPECT_EQ(textOnPage(page), "4Q11 1Q12 2Q12 2013\n") << face;
    }
    QuorvexQuit();
}

// Papers set the name so close that a + stands between the ends of the C.
TEST(Lookalikes, ArePlusesBehindAC) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const char* line = "We wrote it in C++, then in C++ once more.\n";
    const TypeSetting prints[] = {
        {.font = "/usr/share/fonts/opentype/urw-base35/NimbusRoman-Regular.otf", .points = 10, .letterSpace = -0.9},
        {.font = "/usr/share/fonts/truetype/liberation2/LiberationSerif-Regular.ttf",
         .points = 11,
         .letterSpace = -0.9}};
    for (const TypeSetting& print : prints) EXPECT_EQ(textOnPage(printPage(line, print)), line) << print.font;
    QuorvexQuit();
}

TEST(Lookalikes, KeepTheMarksOfForeignNames) {
    expectLinesRead({
        "Søren and Håkon sailed from Tromsø to São Paulo.\n",
        "The façade of Sacré-Cœur was new to Zoë.\n",
        "Åse Vik wrote to Núñez about Læsø.\n",
    });
}

TEST(Lookalikes, HeadThePartsOfAnIndexAsCapitals) {
    const std::string text = "Upton, Anna, 17, 204\n\nV\n\nVincent, Paul, 31\n\nW\n\nWalker, Mary, 85\n";
    const auto withoutBlankLines = [](std::string lines) {
        for (size_t at = 0; (at = lines.find("\n\n", at)) != lines.npos;) lines.erase(at, 1);
        return lines;
    };
    inManyFaces([&](const std::string& face) {
        EXPECT_EQ(withoutBlankLines(textOnPage(printPage(text, {.font = face}))), withoutBlankLines(text)) << face;
    });
}

TEST(Lookalikes, AreSmallInAColumnOfMarks) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const std::string column = "The nurses on duty from Monday to Friday, with those who are on call, and the doctors "
                               "of the night who may be woken in their rooms\nL\nE\nx\nN\nF\nx\nE\n";
    const PrintedPage page = printPage(
        column, {.font = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf", .points = 8, .dpi = 200});
    EXPECT_EQ(textOnPage(page), page.text);
}

// As the lines of a form are numbered
TEST(Lookalikes, AreAsTallAsTheFiguresBeforeThem) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const std::string font = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf";
    for (const char* number : {"1C", "3C", "4V", "3c"}) {
        const std::string text = "Add what you gave to the harbour office.\n" + std::string(number) + "\n";
        EXPECT_EQ(textOnPage(printPage(text, {.font = font, .points = 8})), text);
    }
    QuorvexQuit();
}

TEST(Lookalikes, AreNoDirtInSmallPrint) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const std::string text = "The boats came home at nine.\n‘I wish they had not gone.’\n";
    const std::string font = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf";
    EXPECT_EQ(textOnPage(printPage(text, {.font = font, .points = 6})), text);
    QuorvexQuit();
}

// Their letters stand so close that the @ seems to stand apart.
TEST(Lookalikes, AddressesOfNarrowFacesAreWhole) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const char* line = "Write to sales@oldmill.co.uk or call.\n";
    EXPECT_EQ(
        textOnPage(printPage(line, {.font = "/usr/share/fonts/opentype/urw-base35/NimbusSansNarrow-Regular.otf"})),
        line);
    QuorvexQuit();
}

// An o that a typewriter sets too high looks like a capital. The other ones have taught the page what it is.
TEST(Lookalikes, StaySmallWhereTheyStandTooHigh) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    hostara::setSetting("Kernel.Ocr.QVR.Proofreading", "0");
    const std::string text = textOnPage(printPage(
        sampleText, {.font = "/usr/share/fonts/truetype/paratype/PTM55F.ttf", .points = 12, .unevenness = 1.5}));
    for (const char* word : {"stubborn", "Nobody"}) EXPECT_NE(text.find(word), text.npos) << text;
    hostara::setSetting("Kernel.Ocr.QVR.Proofreading", "1");
    QuorvexQuit();
}
