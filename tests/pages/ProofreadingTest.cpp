// Print so bad that the first reader alone fails at it, in faces that nothing was learnt from.

#include "bridge/Quorvex.h"
#include "host/HostSettings.h"
#include "host/Utf8.h"
#include "pages/EnglishPage.h"
#include "pages/SampleText.h"
#include "tools/PrintedPage.h"
#include "tools/ScannedPage.h"
#include "tools/TextDistance.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <regex>

using namespace hostara;

namespace {

// Absolute paths that go unchanged into the type settings below, so these tests depend on the
// three files lying at these places.
constexpr const char *serif = "/usr/share/fonts/truetype/paratype/PTF55F.ttf",
                     *sans = "/usr/share/fonts/truetype/paratype/PTS55F.ttf",
                     *typewriter = "/usr/share/fonts/truetype/paratype/PTM55F.ttf";

// KeepsToTheCharactersOfTheZone looks for the amount 29.80 in what is read of this text, so that
// figure has to stay in it when the bill is changed.
constexpr const char* bill = "2 X 14.90 29.80 CUSHION 43CM 9032550\n1 X 5.90 5.90 COLANDER 6934091490607\n"
                             "TOTAL INCL. TAX 64.70 CASH 100.00\nCHANGE 35.30 08-01-16 11:55 NO. 0805582\n"
                             "3 X 13.50 40.50 POT HOLDER 9067846\nROUNDING -0.02 ITEMS 6 DISCOUNT 8.65";

// One way to spoil a page: the text is printed with the setting, then worn, then read. The name
// goes into the log and the failure messages.
struct BadPrint {
    const char *what, *text;
    TypeSetting setting; // in twice the resolution of the scan
    ScanWear wear;
    // In percent as percentWrong counts it, and compared with "less than", so a reading that
    // reaches exactly this value fails.
    double mostPercentWrong;
};

// Order matters here. LettersHaveTheirBoxes takes the first two entries, and
// KeepsToTheCharactersOfTheZone takes the bill by its index 3. New entries therefore belong at the
// end.
const BadPrint badPrints[] = {{"letters that run together",
                               sampleText,
                               {.font = serif, .points = 8, .dpi = 400, .letterSpace = -0.35},
                               {.blur = 0.9, .noise = 0.06, .threshold = 0.17},
                               2.5},
                              {"letters in pieces",
                               sampleText,
                               {.font = serif, .points = 8, .dpi = 500},
                               {.blur = 0.5, .noise = 0.12, .threshold = 0.76, .patchiness = 0.15},
                               1.5},
                              {"typescript",
                               sampleText,
                               {.font = typewriter, .points = 10, .dpi = 400, .unevenness = 0.5},
                               {.blur = 0.6, .noise = 0.15, .threshold = 0.55, .patchiness = 0.3},
                               1.5},
                              {"a pale bill",
                               bill,
                               {.font = sans, .points = 9, .dpi = 400},
                               {.blur = 0.5, .noise = 0.15, .threshold = 0.62, .patchiness = 0.25},
                               4}};

// Reads the page once and hands back its letters. By default the proofreading is on and no word
// list of the host is given, so a test that wants the first reader alone passes false.
LetterContainer lettersOf(Page& page, bool proofreads = true, WordChecker* words = nullptr) {
    setDataDirectory(KNOWLEDGE_DIR);
    setSetting("Kernel.Ocr.QVR.Proofreading", proofreads ? "1" : "0");
    LetterContainer letters;
    QuorvexRec(&page, words, nullptr, nullptr, &letters, 0, 0);
    QuorvexQuit();
    // The switch is set for the program and not for one call. It goes back to "1", whatever it was
    // before, so that a reading without proofreading does not leak into the next one.
    setSetting("Kernel.Ocr.QVR.Proofreading", "1");
    return letters;
}

// Brings printed and read text to one form before they are compared: a run of white, line breaks
// included, becomes one space, and curly quotation marks become straight. The space added at the
// end makes "a\nb" and "a\nb\n" both "a b ". The marks are given as alternatives and not as a
// class in brackets, since this regex works on single bytes and a class would match parts of their
// UTF-8 sequences.
std::u16string plain(const std::string& text) {
    return fromUtf8(std::regex_replace(
        std::regex_replace(std::regex_replace(text + ' ', std::regex("\\s+"), " "), std::regex("‘|’"), "'"),
        std::regex("“|”"), "\""));
}

// The distance between both texts as a share of the printed length: a distance of 6 in a text of
// 400 gives 1.5. Much that is read in excess can push it above 100. The printed text must not be
// empty, as its size is the divisor.
double percentWrong(const PrintedPage& printed, const LetterContainer& letters) {
    return 100.0 * textDistance(plain(printed.text), plain(toUtf8(letters.text()))) / double(printed.text.size());
}

TEST(Proofreading, MendsMostMistakesOfBadPrint) {
    for (const BadPrint& print : badPrints) {
        const PrintedPage printed = printPage(print.text, print.setting);
        // Worn once and then read twice, so that both figures belong to the same page and differ
        // by the proofreading alone.
        const OwnedPage page = englishPage(scannedPage(printed.image, print.wear));
        const double alone = percentWrong(printed, lettersOf(*page, false)),
                     both = percentWrong(printed, lettersOf(*page));
        // Written on success too, so that a slow drift towards the bounds can be seen in the log.
        std::printf("%5.2f %% wrong, %5.2f %% without proofreading: %s\n", both, alone, print.what);
        EXPECT_LT(both, print.mostPercentWrong) << print.what;
        // A second bound, relative to the first reader: if that gets 2.8 percent wrong, both
        // together must stay below 1.4. It also fails if the first reader makes no mistake, so the
        // print has to stay bad enough.
        EXPECT_LT(both, alone / 2) << print.what;
    }
}

// Stands in for the word list of a host. Its names are also the text of the test below, one to a
// line.
struct Guests final : WordChecker {
    static constexpr std::u16string_view names[] = {u"Fjandolier", u"Hivernault",  u"Brunkelmatz", u"Tremielle",
                                                    u"Cornalhoe",  u"Skeltharine", u"Orvendicle",  u"Mourilhe"};
    int find(const Page&, int, std::u16string_view word) override {
        // The whole word has to match, with its capital: "Fjandolier" gives 0, "fjandolier" gives
        // -1.
        return std::ranges::find(names, word) == std::end(names) ? -1 : 0;
    }
};

TEST(Proofreading, KnowsTheHostsWords) {
    std::string text;
    for (const std::u16string_view name : Guests::names) text += "We thank " + toUtf8(name) + " for the letter.\n";
    const PrintedPage printed = printPage(text, {.font = sans, .points = 8, .dpi = 300});
    const OwnedPage page = englishPage(scannedPage(printed.image, {.blur = 0.9, .noise = 0.2, .threshold = 0.3}));
    Guests guests;
    // Proofreading is on in both readings, and the list is the one thing that differs. Without it
    // there must be some mistakes left, or the bound of half their share cannot be met.
    const double alone = percentWrong(printed, lettersOf(*page)),
                 withList = percentWrong(printed, lettersOf(*page, true, &guests));
    std::printf("%5.2f %% wrong, %5.2f %% without the host's list\n", withList, alone);
    EXPECT_LT(withList, alone / 2);
}

TEST(Proofreading, LettersHaveTheirBoxes) {
    // The first two kinds only, as they stand in badPrints.
    for (const BadPrint& print : std::span(badPrints).first(2)) {
        const PrintedPage printed = printPage(print.text, print.setting);
        const LetterContainer read = lettersOf(*englishPage(scannedPage(printed.image, print.wear)));
        ptrdiff_t placed = 0;
        for (const Letter& letter : read.letters()) {
            placed += std::ranges::any_of(printed.letters, [&](const LetterOnPage& own) {
                // The middle of the box in the pixels of the print, which has twice the
                // resolution: left 100 and width 11 give 2 * 105.5 = 211.
                const int x = 2 * letter.left + letter.width, y = 2 * letter.top + letter.height;
                // A code above 0x2000, where curly quotation marks and dashes lie, counts whatever
                // was printed there, since the reader may choose another form of such a sign. The
                // width is in scan pixels and the ink in print pixels, so a box may be nearly
                // twice as wide as its letter: ink of 20, or 10 in the scan, admits widths up to
                // 23.
                return (own.code == letter.code || letter.code > 0x2000) && own.ink.contains(x, y) &&
                       letter.width < own.ink.right - own.ink.left + 4;
            });
        }
        // Measured against the letters printed, so missed letters count against the result as
        // misplaced ones do. Of 1000 printed, at least 961 must be found in their place.
        EXPECT_GT(100 * placed, 96 * std::ssize(printed.letters)) << print.what;
    }
}

// Word processors raise such endings by themselves.
TEST(Proofreading, ReadsRaisedEndingsAndNotes) {
    const std::pair<const char*, const char*> parts[] = {
        {"On", ""},  {"the", ""},       {"21", "st"}, {"and", ""},  {"22", "nd"},  {"of", ""},       {"May", ""},
        {"the", ""}, {"3", "rd"},       {"and", ""},  {"14", "th"}, {"boats", ""}, {"left,", "2,5"}, {"as", ""},
        {"is", ""},  {"known.”", "12"}, {"1", "er"},  {"XIX", "e"}, {"XX", "e"}};
    for (const char* font : {serif, sans}) {
        std::vector<WordToPrint> words;
        for (const auto& [text, mark] : parts)
            words.push_back({.text = text, .font = font, .points = 11, .mark = mark});
        // The expected text has each mark right behind its word, without a space and at normal
        // height, even where this gives "left,2,5".
        EXPECT_EQ(toUtf8(lettersOf(*englishPage(printWords(words, {}).image)).text()),
                  "On the 21st and 22nd of May the 3rd and 14th boats left,2,5 as is known.”12 1er XIXe XXe\n");
        words = {{.text = "Dear", .font = font, .points = 11},
                 {.text = "M", .font = font, .points = 11, .mark = "lle"},
                 {.text = "Hansen", .font = font, .points = 11, .mark = "†"}};
        EXPECT_EQ(toUtf8(lettersOf(*englishPage(printWords(words, {}).image)).text()), "Dear Mlle Hansen†\n");
    }
}

TEST(Proofreading, LeavesNumbersWholeThatAreLargerThanTheirLine) {
    std::vector<WordToPrint> words;
    for (const char* word : {"SENIOR", "DOE,", "203", "SHOWN", "BY", "30", "MEN", "OF", "90"})
        words.push_back({.text = word, .font = sans, .points = std::isdigit(word[0]) ? 14.0 : 8.5});
    EXPECT_EQ(toUtf8(lettersOf(*englishPage(printWords(words, {}).image)).text()),
              "SENIOR DOE, 203 SHOWN BY 30 MEN OF 90\n");
}

// Neither reader knows the sign of the rupee. A number without it is better than one with another figure.
TEST(Proofreading, TakesNoUnknownSignForAFigure) {
    const PrintedPage page = printPage("Of ₹7,92,756 crore ₹1,186 went to them, and ₹12,500 to us.\n",
                                       {.font = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf"});
    EXPECT_EQ(toUtf8(lettersOf(*englishPage(page.image)).text()),
              "Of 7,92,756 crore 1,186 went to them, and 12,500 to us.\n");
}

// The raised mark is all that their line has when they are cut.
TEST(Proofreading, ReadsNotesBehindTheirMarks) {
    for (const double points : {7.0, 8.0, 9.0, 10.0}) {
        std::vector<WordToPrint> words;
        std::string expected;
        // The type of the list is deduced from the first entry, which is why that one alone is
        // spelled as a pair.
        for (const auto& [mark, note] : {std::pair("1", "Data of the first year only."),
                                         {"IX", "Offices of the harbour"},
                                         {"2", "https://harbour.org/boats-and-sails/HarbourLists/tree/v0.2"}}) {
            // A word without text carries the mark, so nothing of normal height stands before it.
            // The note is a word of its own, and a space is expected between them.
            words.push_back({.text = "", .font = sans, .points = points, .startsParagraph = true, .mark = mark});
            words.push_back({.text = note, .font = sans, .points = points});
            expected += std::string(mark) + ' ' + note + '\n';
        }
        EXPECT_EQ(toUtf8(lettersOf(*englishPage(printWords(words, {}).image)).text()), expected) << points;
    }
}

// But 11 is still taken for a quotation mark, and 19 for a trade mark.
TEST(Proofreading, ReadsTheNumbersOfVerses) {
    for (const auto& [first, last] : {std::pair(1, 10), {12, 18}, {20, 40}})
        for (const double points : {9.0, 11.0}) {
            std::vector<WordToPrint> words;
            std::string expected;
            for (int verse = first; verse <= last; ++verse) {
                const std::string number = std::to_string(verse);
                for (const char* word : {"", "The", "boats", "came", "home."})
                    words.push_back({.text = word, .font = serif, .points = points});
                // Five words were just added, so these two are the empty one that carries the
                // number and "The" behind it: after the second verse there are 10, and they are
                // words 5 and 6.
                words[words.size() - 5].mark = number;
                words[words.size() - 4].standsClose = true;
                expected += number + " The boats came home. ";
            }
            std::string text = toUtf8(lettersOf(*englishPage(printWords(words, {.dpi = 600}).image)).text());
            // Where the lines break depends on the point size, so breaks count as spaces.
            std::ranges::replace(text, '\n', ' ');
            EXPECT_EQ(text, expected) << points;
        }
}

TEST(Proofreading, TellsARaisedEFromADegree) {
    constexpr const char* times = "/usr/share/fonts/opentype/urw-base35/NimbusRoman-Regular.otf";
    std::vector<WordToPrint> words;
    for (const auto& [text, mark] :
         {std::pair("The", ""), {"12", "e"}, {"and", ""}, {"the", ""}, {"20", "e"}, {"boat", ""}})
        words.push_back({.text = text, .font = times, .points = 11, .mark = mark});
    // True degree signs stand on the same page and in the same face as the raised e, so favouring
    // one of them throughout fails. The raised ª is expected as a plain a.
    words.push_back({.text = "at 40° in n° 5, 1.ª", .font = times, .points = 11});
    EXPECT_EQ(toUtf8(lettersOf(*englishPage(printWords(words, {}).image)).text()),
              "The 12e and the 20e boat at 40° in n° 5, 1.a\n");
}

TEST(Proofreading, KeepsSignsThatStandAloneInAListing) {
    const std::string listing = "def count_boats(harbour):\n\"\"\"\nCounts the boats that came home.\n\"\"\"\n"
                                "boats = list(harbour.boats,\nsorted_by=name\n],\nreturn len(boats)\n";
    const PrintedPage printed = printPage(listing, {.font = typewriter, .points = 10});
    EXPECT_EQ(toUtf8(plain(toUtf8(lettersOf(*englishPage(printed.image)).text()))), toUtf8(plain(listing)));
}

TEST(Proofreading, TakesNoSmallPrintBelowATypedHeadingForSigns) {
    std::vector<WordToPrint> words;
    for (const char* text : {"HARBOUR", "OFFICE", "AND", "FERRY"})
        words.push_back({.text = text, .font = typewriter, .points = 18});
    // The size is taken before the word is added, so "Open" alone starts a paragraph. The 4 is the
    // number of words in the heading and has to change with it.
    for (const char* text : {"Open", "on", "all", "days", "but", "Sundays"})
        words.push_back({.text = text, .font = sans, .points = 7, .startsParagraph = words.size() == 4});
    EXPECT_EQ(toUtf8(plain(toUtf8(lettersOf(*englishPage(printWords(words, {}).image)).text()))),
              "HARBOUR OFFICE AND FERRY Open on all days but Sundays ");
}

TEST(Proofreading, KeepsToTheCharactersOfTheZone) {
    const BadPrint& print = badPrints[3];
    const OwnedPage page = englishPage(scannedPage(printPage(print.text, print.setting).image, print.wear));
    page->characterSets[2] = u"0123456789.";
    // The zone names its set by the index filled just above.
    page->zones[0].characterSet = 2;
    const std::u16string text = lettersOf(*page).text();
    EXPECT_NE(text.find(u"29.80"), text.npos) << toUtf8(text);
    // Letters of the bill may be missing or come out as U+FFFD, the replacement character, but not
    // as themselves or as figures' neighbours such as the hyphen of its date.
    EXPECT_EQ(text.find_first_not_of(u"0123456789. \n\uFFFD"), text.npos) << toUtf8(text);
}

}
