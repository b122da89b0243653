// A wrong number looks as good as the right one, and no lexicon tells them apart.

#include "pages/LinesInManyFaces.h"
#include "tools/ScannedPage.h"

#include <regex>
#include <sstream>

namespace {

const std::string fonts = "/usr/share/fonts/truetype/";

std::string readScan(const hostara::BitImage& print,
                     const ScanWear& wear = {.blur = 0.5, .noise = 0.01, .threshold = 0.4}) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    PrintedPage scan;
    scan.image = scannedPage(print, wear);
    const std::string text = textOnPage(scan);
    QuorvexQuit();
    return text;
}

// The heading is set in another face: the l of the labels looks more like a 1 of the table than its own 1 does.
TEST(Numbers, HoldNoLetters) {
    const std::string rows =
        "All of Mali 821\nAll the small islands 461\nMalawi, still falling 81\nAlgeria, total 491\n"
        "Seychelles, total 181\nLesotho, until July 361\nSwaziland will fall 21\n";
    struct Face {
        const char* file;
        double points;
        int dpi;
    };
    for (const auto& [file, points, dpi] :
         {Face{"cmu/cmunrm.ttf", 10, 300}, {"crosextra/Caladea-Regular.ttf", 7, 150}}) {
        std::vector<WordToPrint> words;
        for (const char* text : {"Population", "2001", "to", "2011,", "1961", "and", "1971"})
            words.push_back({.text = text, .font = fonts + "liberation2/LiberationSans-Bold.ttf", .points = points});
        std::istringstream lines(rows);
        for (std::string line; std::getline(lines, line);)
            words.push_back({.text = line, .font = fonts + file, .points = points, .startsParagraph = true});
        const std::string text = readScan(printWords(words, {.dpi = 2 * dpi}).image);
        EXPECT_EQ(text.substr(text.find('\n') + 1), rows) << file;
    }
}

TEST(Numbers, KeepTheirBlanksAndMarks) {
    struct Column {
        const char* file;
        double points, letterSpace;
        std::string rows;
    };
    for (const auto& [file, points, letterSpace, rows] :
         {Column{"liberation2/LiberationSerif-Regular.ttf", 9, -0.1,
                 "14 235\n14 014\n12 321\n11 235\n10 711\n12 381\n14 417\n12 011\n15 114\n"},
          // Points that touch the feet of the figures before them hardly show.
          Column{"crosextra/Carlito-Regular.ttf", 9, -0.8,
                 "1967 38829 2.2\n1968 40688 2.2\n1980 41663 1.9\n1988 64270 1.9\n1994 89195 1.8\n"
                 "1998 104713 1.6\n2004 113697 1.6\n2006 118112 1.5\n2008 125017 1.4\n2012 135445 1.0\n"},
          // The numbers of lists are no thousands.
          Column{"paratype/PTF55F.ttf", 7, 0, "Ashford, 35, 98, 112, 324\nCarver, 41, 101, 104\nBarlow, 217, 394\n"},
          // By chance, some of these letters stand as far apart as typed ones.
          Column{"crosextra/Caladea-Regular.ttf", 10, 0,
                 "Brampton, 316, 375\nPembroke, 150, 187, 215, 246\nLangley, 336\nAshford, 217, 318, 399\n"
                 "Easthaven, 254, 309\nCarver, 13\nThornton, 109, 230, 313\nBrampton, 45, 100, 169, 216, 282\n"
                 "Ashford, 231, 317, 364\nYardley, 91, 162, 172\n"},
          // A comma and the blank behind it are as wide as a figure.
          Column{"../opentype/linux-libertine/LinLibertine_R.otf", 9, 0,
                 "lamp, 11, 28-35, 127, 133-142, 265-269\nbottle, 140-147, 212, 236-240, 345, 358-365\n"
                 "ladder, ordinary, 78-86, 101, 107-112, 172-177, 183\n"},
          // Each 0 is as wide as an O.
          Column{"../opentype/cabin/Cabin-Regular.otf", 10, 0,
                 "10 Sep 1,970.60\n05 Sep 1,129.12\n08 Nov 904.53\n03 Jan 3,637.04\n05 Feb 4,516.61\n"},
          Column{"../opentype/courier-prime/Courier Prime.otf", 9, 0,
                 "18,469\n64,175\n92,589\n96,719\n25,285\n88,038\n53,110\n"},
          // The white behind a typed comma is part of its place.
          Column{"../opentype/b612/B612Mono-Regular.otf", 9, 0,
                 "Amounts in pounds and pence\n62,694 12:18 81.04\n38,431,484 7:26 238.15\n214,080 4:37 1,382.13\n"},
          // A 1 stands left of the middle of its place: the blank before it looks narrow.
          Column{"roboto/unhinted/RobotoTTF/Roboto-Regular.ttf", 10, 0,
                 "906326 12:29\n930729 5:59\n832382 27:27\n959396 46:36\n569723 14:52\n760927 18:32\n"},
          // Behind a figure, a euro looks like one, most of all a slanted one.
          Column{"lato/Lato-Light.ttf", 14, 0, "60.918,51€\n8,96€\n608€\n920€\n"},
          Column{"crosextra/Carlito-Italic.ttf", 10, 0,
                 "Paid 151 152€\nPaid 33 183€\nPaid 4,47€\nPaid 252€\nPaid 2526\n"},
          // Commas that touch old-style figures look like points.
          Column{"vollkorn/Vollkorn-Regular.ttf", 7, -0.5,
                 "3,737\n1,688\n4,411\n1,556\n3,681\n2,292\n5,474\n2,167\n7,494\n34,453\n26,610\n453,515\n"}}) {
        const TypeSetting setting{.font = fonts + file, .points = points, .dpi = 400, .letterSpace = letterSpace};
        EXPECT_EQ(readScan(printPage(rows, setting).image), rows) << file;
    }
}

// As British prices have them. The first one may still be in doubt.
TEST(Numbers, KeepRaisedPoints) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    std::string text = textOnPage(printPage("Oak 8·31\nAsh 6·90\nElm 9·46\nYew 7·35\n",
                                            {.font = fonts + "liberation2/LiberationSerif-Regular.ttf", .points = 12}));
    QuorvexQuit();
    for (size_t at; (at = text.find("·")) != text.npos;) text.replace(at, std::string("·").size(), ".");
    EXPECT_TRUE(text.ends_with("Ash 6.90\nElm 9.46\nYew 7.35\n")) << text;
}

// The white behind a 1 looks like a blank in short lines.
TEST(Numbers, KeepWhatStandsClose) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const std::string text = "List item 1.2\nList item 1.3\nList item 2\n";
    EXPECT_EQ(textOnPage(printPage(text, {.font = fonts + "open-sans/OpenSans-Regular.ttf", .points = 10, .dpi = 400})),
              text);
    QuorvexQuit();
}

// There is no ink where the network saw points.
TEST(Numbers, HaveNoPointsForBlanks) {
    const std::string rows = "33 913\n34 701\n35 516\n38 140\n41 010\n17 713\n15 995\n72 901\n34 040\n37 195\n";
    const TypeSetting setting{.font = fonts + "liberation2/LiberationSerif-Regular.ttf", .points = 8, .dpi = 400};
    const std::string text = readScan(printPage(rows, setting).image, {.blur = 0.9, .noise = 0.1, .threshold = 0.6});
    EXPECT_EQ(text.find('.'), text.npos) << text;
}

TEST(Numbers, HaveNoPointsBehindAnL) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    const std::string text = "Ashford L29 5BJ\nMillbrook L20 8AH\nWexley L7 6DN\nFairview L15 8EQ\nOverton L28 9DQ\n";
    EXPECT_EQ(textOnPage(printPage(text, {.font = fonts + "liberation2/LiberationSerif-Regular.ttf", .points = 11})),
              text);
    QuorvexQuit();
}

TEST(Numbers, KeepSwissMarksOfThousands) {
    const std::string rows = "7’089.76\n6’796.80\n25’610.26\n8’292.31\n";
    const TypeSetting setting{
        .font = "/usr/share/fonts/opentype/urw-base35/URWGothic-Book.otf", .points = 7.5, .dpi = 600};
    EXPECT_EQ(readScan(printPage(std::regex_replace(rows, std::regex("’"), "'"), setting).image), rows);
}

// Hardly any face had its thirds and eighths compared.
TEST(Numbers, BesideSlashesMakeFractions) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    for (const char* face : {"liberation2/LiberationSans-Regular.ttf", "crosextra/Carlito-Regular.ttf",
                             "liberation2/LiberationSerif-Regular.ttf"})
        EXPECT_EQ(textOnPage(printPage("Take ⅓ cup, 1⅔ cups or 2⅝ cups, 7.5% of ⅞.", {.font = fonts + face})),
                  "Take ⅓ cup, 1⅔ cups or 2 5/8 cups, 7.5% of 7/8.\n")
            << face;
    QuorvexQuit();
}

TEST(Numbers, AreOfAThousand) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    for (const char* face :
         {"truetype/liberation2/LiberationSans-Regular.ttf", // the ring of ‰ stands apart
          "truetype/liberation2/LiberationSerif-Regular.ttf", "opentype/linux-libertine/LinLibertine_R.otf"})
        EXPECT_EQ(textOnPage(printPage("The salt was 35 ‰ in 2019, not 35%.",
                                       {.font = "/usr/share/fonts/" + std::string(face)})),
                  "The salt was 35 ‰ in 2019, not 35%.\n")
            << face;
    QuorvexQuit();
}

TEST(Numbers, KeepLongDashesBetweenThem) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    for (const char* face : {"liberation2/LiberationSerif-Regular.ttf", "cmu/cmunrm.ttf"})
        EXPECT_EQ(textOnPage(printPage("between 30%—40% for the cycles", {.font = fonts + face, .points = 12})),
                  "between 30%-40% for the cycles\n")
            << face;
    QuorvexQuit();
}

// The row of ink that they make is as straight as a ruling.
TEST(Numbers, StayWholeWhereFiguresTouch) {
    const std::string rows = "2003 12288\n2002 10506\n2008 12228\n1988 22282\n2000 12022\n2032 11228\n2005 25389\n";
    const TypeSetting setting{
        .font = fonts + "crosextra/Carlito-Regular.ttf", .points = 9, .dpi = 250, .letterSpace = -1.1};
    EXPECT_EQ(readScan(printPage(rows, setting).image), rows);
}

// The white between thin ones is as wide as a blank.
TEST(Numbers, StayWholeBesideOnes) {
    const std::string rows = "Edge 821-11/2013-DS\nBlaze Net 821-13/2013-DS\nBittel 821-15/2013-DS\n";
    const TypeSetting setting{.font = fonts + "dejavu/DejaVuSerif.ttf", .points = 8, .dpi = 250};
    EXPECT_EQ(readScan(printPage(rows, setting).image), rows);
}

// As indexes have them, where lines are tight: U+2009 is a thin space.
TEST(Numbers, OfListsPartAtNarrowBlanks) {
    for (const char* face : {"dejavu/DejaVuSerif.ttf", "liberation2/LiberationSerif-Regular.ttf"}) {
        const std::string print = "lamp 544,\u2009547,\u2009574\nbottle 49,\u200951,\u200962\nladder 12,500\n";
        const TypeSetting setting{.font = fonts + face, .points = 10};
        EXPECT_EQ(readScan(printPage(print, setting).image), std::regex_replace(print, std::regex("\u2009"), " "))
            << face;
    }
    // All blanks of an index are as narrow.
    const std::string index =
        "lamp,\u2009130,\u2009259,\u2009260\nbottle,\u200958,\u2009196,\u2009202\nladder,\u200935,\u2009204\n";
    for (const char* face : {"dejavu/DejaVuSerif-Italic.ttf", "lato/Lato-Italic.ttf"})
        EXPECT_EQ(readScan(printPage(index, {.font = fonts + face, .points = 10}).image),
                  std::regex_replace(index, std::regex("\u2009"), " "))
            << face;
}

// A slanted 7 leans over its comma, and typed ones have a letter's place for themselves.
TEST(Numbers, KeepTheirCommasInSlantedAndTypedPrint) {
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    for (const std::string rows :
         {"Rent 25,7 13,7\nMaps 57,3 49,7\nWater 0,7 88,6\nTravel 37,7 20,9\nParks 47,9 65,4\n",
          "He ran, for 700,000 came.\n"})
        for (const char* face : {"open-sans/OpenSans-Italic.ttf", "liberation2/LiberationMono-Regular.ttf"})
            EXPECT_EQ(textOnPage(printPage(rows, {.font = fonts + face, .points = 8})), rows) << face;
    QuorvexQuit();
}

TEST(Numbers, KeepTheirCommasWhereFormsAreFilledIn) {
    std::vector<WordToPrint> words;
    std::string rows;
    for (const auto& [label, amount] :
         {std::pair("Wages", "502,213."), std::pair("Interest", "24,800"), std::pair("Rent", "479,531.")}) {
        const std::string print = fonts + "liberation2/Liberation";
        words.push_back({.text = label, .font = print + "Sans-Regular.ttf", .points = 9, .startsParagraph = true});
        words.push_back({.text = amount, .font = print + "Mono-Regular.ttf", .points = 10});
        rows += std::string(label) + " " + amount + "\n";
    }
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    EXPECT_EQ(textOnPage(printWords(words, {})), rows);
    QuorvexQuit();
}

// In a listing they are lower than its small letters: 855 looks like "ass".
TEST(Numbers, MayBeSmallBeforeTheirLines) {
    std::vector<WordToPrint> words;
    std::string rows;
    for (const auto& [number, line] :
         {std::pair("805", "constitute a body of doctrine"), std::pair("822", "can thereby determine in its totality"),
          std::pair("830", "noumena. As is evident upon"),
          std::pair("855", "still, the Categories, when thus treated")}) {
        const std::string withBlank = number + std::string("\u00A0");
        words.push_back({.text = withBlank, .font = fonts + "cmu/cmunss.ttf", .points = 5, .startsParagraph = true});
        std::istringstream texts(line);
        for (std::string text; texts >> text;)
            words.push_back({.text = text, .font = fonts + "cmu/cmuntt.ttf", .points = 10});
        rows += std::string(number) + " " + line + "\n";
    }
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    EXPECT_EQ(textOnPage(printWords(words, {.dpi = 300})), rows);
    QuorvexQuit();
}

}

// They stand further apart than the others of their line, but hold no points.
TEST(Numbers, OfFormsMayBeLarge) {
    std::vector<WordToPrint> words;
    const std::string line = "Catalog Number 52121E, Form 13614-C (Rev. 10-2020)";
    std::istringstream texts(line);
    for (std::string text; texts >> text;) {
        const bool isLarge = text == "13614-C";
        words.push_back({.text = text,
                         .font = fonts + "liberation2/LiberationSans-" + (isLarge ? "Bold" : "Regular") + ".ttf",
                         .points = isLarge ? 12.0 : 8.0});
    }
    hostara::setDataDirectory(KNOWLEDGE_DIR);
    EXPECT_EQ(textOnPage(printWords(words, {})), line + "\n");
    QuorvexQuit();
}
