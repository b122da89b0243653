#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "output/MarkupReader.h"
#include "output/OutputDocument.h"
#include "output/OutputFormat.h"
#include "pagetext/PageTextModel.h"
#include "text/ActiveChars.h"
#include "text/CharTable.h"
#include "tools/PageSession.h"

#include <algorithm>
#include <regex>
#include <vector>

namespace {

class Html : public PageSession {
protected:
    Html() {
        for (int number = 1; number <= 3; number++) {
            words.fonts[number] = {};
            words.fonts[number].charWidth = 24 * 25400 / dpi;
            words.fonts[number].size = number == 3 ? 20 : 10;
        }
        words.fonts[2].flags = FontFlag::Bold;
    }

    MadeUpWords words;
    int zone = addZone(100, 100, 1900, 2900);
};

}

TEST_F(Html, ShowsHeadingsParagraphsAndWhatStandsOut) {
    words.startLine(zone, 200);
    words.addWord("Fog", 120, 800, 3);
    words.startLine(zone, 300);
    words.addWord("a<b", 120, 800, 1);
    words.addWord("bold", 210, 800, 2).wordFlags |= Word::Underlined;
    words.addWord("cut\xAD", 320, 800, 1);
    words.startLine(zone, 340);
    words.addWord("ting\x80", 120, 800, 1);
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    const ReadMarkup read = readMarkup(html);
    EXPECT_EQ(read.fault, "");
    EXPECT_EQ(read.elements, "div h1 p b u") << html;
    EXPECT_EQ(read.text, "Fog\na<b bold cutting€\n\n") << html;
}

TEST_F(Html, OnlyCompoundsKeepTheHyphenAtTheEndOfTheirLine) {
    const std::vector<ActiveChar> before(activeChars, activeChars + CharCode::Count);
    for (int code = 'a'; code <= 'z'; code++) {
        activeChars[code] = {.caselessCode = uint8_t(code), .flags = Char::Small};
        activeChars[code - 'a' + 'A'] = {.caselessCode = uint8_t(code), .flags = Char::Capital};
    }
    Out_Document().language = "de";
    for (int row = 200; const char* line :
                        {"Eine neue und sehr bunte Lichter-", "kette geht abends von selbst ein-",
                         "und aus. Dazu braucht sie die IP-", "adresse, steht im E-Book. Das E-", "book liegt bei."}) {
        words.startLine(zone, row += 40);
        words.addWords(line, 120, 1);
    }
    recognise(words);
    const std::string read = readMarkup(text(OutputFormat::Html)).text;
    std::ranges::copy(before, activeChars);
    EXPECT_EQ(read, "Eine neue und sehr bunte Lichterkette geht abends von selbst ein- und aus. Dazu braucht sie die "
                    "IP-adresse, steht im E-Book. Das E-book liegt bei.\n\n");
}

TEST_F(Html, KeepsWhatStandsAtTheRightThere) {
    auto addLine = [this, row = 160](int left, const std::vector<std::string_view>& line) mutable {
        row += 40;
        if (!line.empty()) words.startLine(zone, row);
        for (const std::string_view word : line) {
            words.addWord(std::string(word), left, 800, 1);
            left += 20 * int(word.size()) + 20;
        }
    };
    addLine(120, {"You", "may", "bring", "with", "you", "to", "the", "boat", "on", "Sunday"});
    addLine(180, {"\x95", "an", "umbrella"});
    addLine(180, {"\x95", "bread"});
    addLine(120, {});
    addLine(980, {"Harbour", "Road", "14"});
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    const ReadMarkup read = readMarkup(html);
    EXPECT_EQ(read.fault, "");
    EXPECT_EQ(read.elements, "div p p span p span p") << html;
    EXPECT_EQ(read.text, "You may bring with you to the boat on Sunday\n• an umbrella\n• bread\nHarbour Road 14\n\n")
        << html;
    EXPECT_NE(html.find("text-align:right;\">Harbour"), std::string::npos) << html;
}

TEST_F(Html, APictureStandsWhereItsColumnHasIt) {
    for (const int row : {200, 900}) {
        words.startLine(zone, row);
        words.addWord(row == 200 ? "above" : "below", 120, 800, 1);
    }
    recognise(words);
    Out_PageModel().zoneEntries.push_back(
        {.order = 9, .box = {.left = 150, .top = 250, .right = 900, .bottom = 700}, .name = "boat"});
    const std::string html = text(OutputFormat::Html);
    const size_t picture = html.find("boat.jpg");
    EXPECT_LT(html.rfind("above"), picture) << html;
    EXPECT_LT(picture, html.rfind("below")) << html;
}

TEST_F(Html, TextRunsAroundAPicture) {
    const auto addLine = [this](int row, std::string_view text) {
        words.startLine(zone, row);
        words.addWords(text, 120, 1);
    };
    addLine(200, "The ferry to the islands leaves at nine and comes back before dark on all days but one");
    addLine(300, "The old one was sold");
    addLine(340, "and lies in the mud.");
    addLine(900, "Nobody has seen the man who bought her since the winter when the harbour froze over");
    recognise(words);
    Out_PageModel().zoneEntries.push_back(
        {.order = 9, .box = {.left = 1000, .top = 250, .right = 1500, .bottom = 700}, .name = "boat"});
    const std::string html = text(OutputFormat::Html);
    const size_t picture = html.find("boat.jpg");
    EXPECT_TRUE(html.rfind("dark") < html.find("float:right") && picture < html.rfind("old one")) << html;
    EXPECT_TRUE(html.rfind("mud") < html.find("class=\"below\"") && html.rfind("below\"") < html.find("Nobody"))
        << html;
}

TEST_F(Html, APictureAtTheFootOfAColumnStaysThere) {
    const int columns[] = {addZone(100, 100, 900, 2900), addZone(1000, 100, 1900, 2900)};
    for (const int column : columns) {
        words.startLine(column, 200);
        words.addWord(column == columns[0] ? "before" : "behind", column == columns[0] ? 120 : 1020, 800, 1);
    }
    recognise(words);
    Out_PageModel().zoneEntries.push_back(
        {.order = 9, .box = {.left = 100, .top = 250, .right = 700, .bottom = 700}, .name = "boat"});
    const std::string html = text(OutputFormat::Html);
    EXPECT_LT(html.rfind("before"), html.find("boat.jpg")) << html;
    EXPECT_LT(html.find("boat.jpg"), html.rfind("behind")) << html;
}

TEST_F(Html, ThePageNumberIsNoTitle) {
    for (const uint8_t letter : {'b', 'o', 'a', 't'}) activeChars[letter].flags = Char::Small;
    for (const int row : {200, 300}) {
        words.startLine(zone, row);
        if (row == 200) words.addWord("12", 900, 800, 1);
    }
    words.addWord("b", 900, 800, 1).passFlags |= Pass::DropCapital | Pass::JoinedToCapital;
    words.addWord("oat", 950, 800, 1);
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    for (const uint8_t letter : {'b', 'o', 'a', 't'}) activeChars[letter] = {};
    EXPECT_NE(html.find("<title>boat</title>"), html.npos) << html;
}

TEST_F(Html, TheNumberOfAFootnoteIsRaised) {
    words.startLine(zone, 200);
    words.addWord("12", 120, 800, 1).box.bottom -= 14;
    words.addWords("See page 14 of the minutes", 170, 1);
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    EXPECT_TRUE(html.find("<sup>12</sup>") != html.npos && html.find("<sup>14") == html.npos) << html;
}

TEST_F(Html, ALeaderMayBeADash) {
    words.startLine(zone, 200);
    words.addWord("one", 120, 800, 1);
    words.addLeader('\x97', 200, 270);
    words.addWord("2", 300, 800, 1);
    recognise(words);
    EXPECT_TRUE(readMarkup(text(OutputFormat::Html)).text.starts_with("one —————"));
}

TEST_F(Html, EntriesOfContentsAreSetInAndApartAsOnThePage) {
    int row = 200;
    for (const auto& [left, step] : {std::pair(120, 40), {200, 40}, {200, 40}, {120, 80}, {200, 40}, {120, 40}}) {
        words.startLine(zone, row += step);
        words.addWord("Chapter", left, 800, 1);
        words.addLeader('.', left + 160, 1000);
        words.addWord("17", 1020, 800, 1);
    }
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    EXPECT_EQ(readMarkup(html).fault, "");
    const auto count = [&html](std::string_view part) {
        int times = 0;
        for (size_t at = html.find(part); at != html.npos; at = html.find(part, at + 1)) times++;
        return times;
    };
    EXPECT_EQ(count("style=\"padding-left:"), 3) << html;
    EXPECT_EQ(count("<tr class=\"apart\">"), 1) << html;
}

TEST_F(Html, ATableKeepsItsPlaceAndItsRules) {
    words.startLine(zone, 200);
    words.addWords("The rain that fell at our stations in the last year of the war was as follows", 120, 1);
    for (const int row : {300, 360, 420}) {
        words.startLine(zone, row);
        words.addWord("Eastwick", 420, 800, 1);
        words.addWord("1902", 1000, 800, 1);
    }
    recognise(words);
    Out_PageModel().rulings.push_back({.x = 650, .y = 270, .length = 700, .horizontal = true});
    std::string html = text(OutputFormat::Html);
    EXPECT_TRUE(
        std::regex_search(html, std::regex("<table class=.apart. style=.margin-left:clamp.*,[5-9].*;width:1[0-9]")))
        << html;
    EXPECT_NE(html.find("<tr class=\"below-rule\">"), html.npos) << html;
    Out_PageModel().rulings.push_back({.x = 700, .y = 300, .length = 200});
    html = text(OutputFormat::Html);
    EXPECT_NE(html.find("<table class=\"ruled\""), html.npos) << html;
}

TEST_F(Html, BoxesToWriteInAreAsHighAsOnThePage) {
    const int table = addTable({100, 700, 1300}, {100, 200, 600, 700});
    for (const auto& [text, row] : {std::pair("Name", 170), {"Remarks", 270}, {"Date", 670}}) {
        words.startLine(table, row);
        words.addWords(text, 120, 1);
    }
    recognise(words);
    Out_PageModel().rulings.push_back({.x = 593, .y = 339, .length = 508});
    const std::string html = text(OutputFormat::Html);
    EXPECT_TRUE(
        std::regex_search(html, std::regex("<tr><td>[^]*Name[^]*<tr style=.height:[^]*Remarks[^]*<tr><td>[^]*Date")))
        << html;
}

// Dots end at the right edge of their cell, and long texts fill theirs: neither says how these stand in it.
TEST_F(Html, TextInCellsStandsAtTheLeft) {
    const int table = addTable({100, 700, 1300}, {100, 200, 300, 400});
    const char* labels[] = {"Arson", "Fraud and more", "All other things"};
    for (int row = 0; row < 3; row++) {
        words.startLine(table, 170 + 100 * row);
        words.addWords(labels[row], 120 + 15 * row, 1);
        words.addLeader('.', 450, 690);
        words.addWords("words words words words words", 730, 1);
    }
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    EXPECT_EQ(html.find("text-align"), html.npos) << html;
    EXPECT_NE(html.find("<p class=\"leader\">Arson</p>"), html.npos) << html;
}

// A little off the middle of their column, but all of them alike
TEST_F(Html, CentredNumbersStandInTheMiddle) {
    const int table = addTable({100, 700, 1300}, {100, 200, 300, 400, 500});
    int row = 170;
    for (const std::string number : {"4", "1118", "12", "19118"}) {
        words.startLine(table, row);
        words.addWords("Harbour", 120, 1);
        words.addWords(number, 1020 - 10 * int(number.size()), 1);
        row += 100;
    }
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    for (const char* number : {"4", "1118", "12", "19118"})
        EXPECT_NE(html.find("center;\"><p>" + std::string(number)), html.npos) << html;
}

TEST_F(Html, CellsThatShareNoPlaceStandEachAtItsOwn) {
    const int table = addTable({100, 900}, {100, 200, 300, 400});
    const std::pair<const char*, int> texts[] = {{"Port", 460}, {"Masters of ships", 120}, {"Dues", 795}};
    for (int row = 170; const auto& [text, left] : texts) {
        words.startLine(table, std::exchange(row, row + 100));
        words.addWords(text, left, 1);
    }
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    for (const char* part : {"center;\"><p>Port", "<p>Masters", "right;\"><p>Dues"})
        EXPECT_NE(html.find(part), html.npos) << part << '\n' << html;
}

TEST_F(Html, CellsKeepTheSizesOfTheirLines) {
    words.fonts[4] = words.fonts[1];
    words.fonts[4].size = 7;
    int row = 200;
    const auto addDish = [&](const char* dish, int font, const char* below) {
        words.startLine(zone, row += 60);
        words.addWords(dish, 120, font);
        words.addWord("5.50", 1000, 800, 1);
        words.startLine(zone, row += 40);
        words.addWords(below, 120, 4);
    };
    addDish("Soup", 3, "with bread");
    addDish("Fish from the harbour", 1, "and peas");
    addDish("Steak and ale pie", 1, "and greens");
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    for (const char* part :
         {"<div style=\"font-size:200%;\">Soup</div>\n<div style=\"font-size:70%;\">with bread</div>",
          "<td>Fish from the harbour<div style=\"font-size:70%;\">and peas</div>"})
        EXPECT_NE(html.find(part), html.npos) << html;
}

TEST_F(Html, ABlockOfOneLineStandsWhereThePageHasIt) {
    const int foot = addZone(800, 2920, 1000, 2990);
    words.startLine(zone, 200);
    words.addWords("The rain that fell at our stations in the last year of the war was as follows", 120, 1);
    words.startLine(foot, 2970);
    words.addWord("17", 800, 800, 1);
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    EXPECT_NE(html.find("text-align:center;\">17"), html.npos) << html;
}

TEST_F(Html, ALightTitleStandsInTheMiddleOfItsDarkGround) {
    Obj_At(zone)->mark = ObjectMark::Inverted;
    words.startLine(zone, 200);
    words.addWords("Fares and tides", 860, 1);
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    EXPECT_NE(html.find("text-align:center;\">Fares"), html.npos) << html;
}

TEST_F(Html, WhatStandsAtTheRightOfALetterStaysThere) {
    words.startLine(zone, 200);
    words.addWords("We hope that you will come to see the boats before they leave for the islands", 120, 1);
    words.startLine(zone, 1040);
    words.addWord("Yours", 1120, 800, 1);
    recognise(words);
    Out_PageModel().zoneEntries.push_back(
        {.order = 9, .box = {.left = 950, .top = 900, .right = 1150, .bottom = 980}, .name = "signature"});
    const std::string html = text(OutputFormat::Html);
    EXPECT_TRUE(std::regex_search(html, std::regex("margin-left:[1-9][0-9]%[^>]*>Yours"))) << html;
    EXPECT_TRUE(std::regex_search(html, std::regex("signature.jpg.*margin-left:clamp"))) << html;
}

TEST_F(Html, ShortWordsTakeTheStyleOfThoseAroundThem) {
    for (int code = 'a'; code <= 'z'; code++) activeChars[code].flags = Char::Small;
    words.startLine(zone, 200);
    words.addWord("2", 120, 800, 1);
    words.addWord("minutes", 160, 800, 2);
    words.startLine(zone, 300);
    words.addWord("4", 120, 800, 1);
    words.addWord("boats", 160, 800, 1);
    words.addWord("came", 280, 800, 2);
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    for (int code = 'a'; code <= 'z'; code++) activeChars[code] = {};
    EXPECT_NE(html.find("<b>2 minutes</b>"), html.npos) << html;
    EXPECT_NE(html.find("4 boats <b>came</b>"), html.npos) << html;
}

TEST_F(Html, WordsInTheMarginLeaveTheirParagraphWhole) {
    activeChars['w'].flags = Char::Small;
    for (int line = 0; line < 9; line++) {
        words.startLine(zone, 200 + 50 * line);
        if (line == 2 || line == 6) words.addWord("Note", 120, 800, 2);
        words.addWords("words words words words words words words words words", 500, 1);
    }
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    activeChars['w'] = {};
    EXPECT_EQ(readMarkup(html).elements, "div p span b span b") << html;
    EXPECT_NE(html.find("float:left"), html.npos);
}

TEST_F(Html, TheFirstLineOfACentredParagraphMayBeFull) {
    const std::string full = "words words words words words words words words words words words words words words";
    words.startLine(zone, 250);
    words.addWords(full, 120, 1);
    words.startLine(zone, 300);
    words.addWord("words", 858, 800, 1);
    for (const int row : {400, 450}) {
        words.startLine(zone, row);
        words.addWords(full + " w", 120, 1);
    }
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    EXPECT_NE(html.find("words<br> words</p>"), html.npos) << html;
}

TEST_F(Html, ACentredHeadlineOfTwoLinesIsOne) {
    int row = 200;
    for (const char* first : {"words words words words", "words words"}) { // the second leaves room for the next word
        words.startLine(zone, row);
        words.addWords(first, row == 200 ? 228 : 336, 3);
        words.startLine(zone, row += 80);
        words.addWord("wordswords", 340, 800, 3);
        row += 30;
        for (int line = 0; line < 5; line++) {
            words.startLine(zone, row += 50);
            words.addWords("words words words words words words", 120, 1);
        }
        row += 100;
    }
    recognise(words);
    EXPECT_EQ(readMarkup(text(OutputFormat::Html)).elements, "div h1 br p h1 h1 p");
}

TEST_F(Html, LabelsWithTheirTextsBesideThemAreATable) {
    for (int row = 0; row < 8; row++) {
        words.startLine(zone, 200 + 50 * row);
        if (row % 2 == 0) words.addWord("Label", 120, 800, 1);
        words.addWords(row % 2 == 0 ? "Words words words words words words words words" : "words.", 500, 1);
    }
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    EXPECT_EQ(readMarkup(html).elements, "div table tr td td tr td td tr td td tr td td") << html;
}

TEST_F(Html, NotesInAMarginStandBesideTheirParagraphs) {
    const auto addTextWithNotes = [&](int top, int left, int margin) {
        const int column = addZone(left, top, left + 920, top + 1000),
                  notes = addZone(margin, top, margin + 400, top + 1000);
        for (const int row : {top + 100, top + 500})
            for (int line = 0; line < 6; line++) {
                words.startLine(column, row + 50 * line);
                words.addWords(line < 5 ? "words words words words words words words words" : "end.", left + 20, 1);
            }
        for (const int row : {100, 150, 200, 550}) {
            words.startLine(notes, top + row);
            words.addWord("Note", margin + 20, 800, 1);
            if (row < 550) words.addWord("12", margin + 300, 800, 1);
        }
    };
    addTextWithNotes(100, 100, 1050);
    addTextWithNotes(1500, 500, 100);
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    const std::string textWithNotes = " div div table col col tr td td tr td td tr td td p div p p";
    EXPECT_EQ(readMarkup(html).elements, "div" + textWithNotes + textWithNotes) << html;
}

// It stands on the third line, where the estimate of its own line then lies, or on the second, with white below it.
TEST_F(Html, ADropCapitalLeavesItsParagraphWhole) {
    const auto addParagraph = [this](int row, int bottom) {
        for (int line = 0; line < 5; line++) {
            words.startLine(zone, row + 50 * line);
            if (line == 0) {
                WordChunk& capital = words.addWord("T", 120, 800, 1);
                capital.passFlags |= Pass::DropCapital | Pass::JoinedToCapital;
                capital.box.right = 220;
                capital.box.bottom = capital.line->box.bottom = capital.schunks->box.bottom = bottom;
            }
            if (line >= 3) words.addWord("words", 120, 800, 1);
            words.addWords("words words words words words words words", 230, 1);
        }
    };
    addParagraph(200, 300);
    addParagraph(600, 650);
    recognise(words);
    const ReadMarkup read = readMarkup(text(OutputFormat::Html));
    EXPECT_EQ(read.elements, "div p p");
    Eng_SetParam(Param::PdfMode, PdfMode::InvisibleText);
    EXPECT_NE(text(OutputFormat::Pdf).find("(Twords "), std::string::npos);
}

TEST_F(Html, AParagraphGoesOnInTheNextColumn) {
    activeChars['w'].flags = Char::Small;
    const int column = addZone(1000, 100, 1900, 900);
    const auto addLines = [this](int region, int left, int count) {
        for (int row = 200; count > 0; row += 50, count--) {
            words.startLine(region, row);
            for (int word = 0; word < 6; word++) words.addWord("words", left + 120 * word, 800, 1);
        }
    };
    words.startLine(zone, 130);
    words.addWord("Title", 120, 800, 2);
    addLines(zone, 120, 5);
    words.fonts[4] = words.fonts[1];
    words.fonts[4].size = 7;
    words.startLine(zone, 500);
    words.addWords("A footnote", 120, 4);
    addLines(column, 1020, 3);
    recognise(words);
    const ReadMarkup read = readMarkup(text(OutputFormat::Html));
    activeChars['w'] = {};
    EXPECT_EQ(read.elements, "div h3 b p p");
    EXPECT_EQ(std::ranges::count(read.text, ' '), 8 * 6);
    EXPECT_TRUE(read.text.find("words\nA footnote\n\n") != read.text.npos) << read.text;
}

TEST_F(Html, AParagraphMayEndWithItsColumn) {
    for (const char letter : std::string_view("adilorstw")) activeChars[uint8_t(letter)].flags = Char::Small;
    activeChars['.'].flags = Char::EndsSentence;
    const int column = addZone(1000, 100, 1900, 900);
    constexpr int few = 4, enough = 8; // lines, to show that they are justified
    const std::tuple<int, const char*, const char*, bool> columns[] = {
        {few, "words", "words", true}, {few, "words", "it.", true},      {few, "words.", "words", false},
        {few, "words", "ill", true},   {few, "words", "a,", true},       {few, "words:", "a)", false},
        {few, "words", "ii.", false},  {enough, "words.", "words", true}};
    for (const auto& [lines, last, first, goesOn] : columns) {
        MadeUpWords page;
        page.fonts[1] = words.fonts[1];
        const auto addColumn = [&, lines = lines](int region, int left, const char* start, const char* end) {
            for (int line = 1; line <= lines; line++) {
                page.startLine(region, 150 + 50 * line);
                page.addWord(line == 1 ? start : "words", left, 800, 1);
                for (int word = 1; word < 5; word++) page.addWord("words", left + 120 * word, 800, 1);
                page.addWord(line == lines ? end : "words", left + 600, 800, 1);
            }
        };
        addColumn(zone, 120, "words", last);
        addColumn(column, 1020, first, "words");
        recognise(page);
        EXPECT_EQ(readMarkup(text(OutputFormat::Html)).elements == "div p", goesOn) << last << ' ' << first;
    }
    for (ActiveChar& character : activeChars) character = {};
}

TEST_F(Html, ColumnsPicturesAndRulingsStandWhereThePageHasThem) {
    const int column = addZone(1000, 100, 1900, 900);
    words.startLine(zone, 200);
    words.addWord("left", 120, 800, 1);
    words.startLine(column, 200);
    words.addWord("right", 1020, 800, 1);
    recognise(words);
    PageContext& model = Out_PageModel();
    model.rulings.push_back({.x = 500, .y = 300, .length = 400, .thickness = 3, .horizontal = true});
    model.zoneEntries.push_back({.box = {.left = 100, .top = 400, .right = 500, .bottom = 700}, .name = "\"ship\""});
    LayoutValues &first = model.blocks.first->layout, &second = model.blocks.first->next->layout;
    first.flags |= LayoutFlag::OrderStart;
    first.points = {{100, 400}, {500, 1400}};
    second.flags &= ~LayoutFlag::OrderStart;
    second.columnIndex = first.columnIndex + 1;

    const std::string html = text(OutputFormat::HtmlWithColumns);
    EXPECT_EQ(readMarkup(html).elements, "div table tr td p img td p");
    EXPECT_TRUE(std::regex_search(html, std::regex("width:25%[^]*left[^]*width:75%[^]*right"))) << html;
    const std::string placed = text(OutputFormat::HtmlPlaced);
    for (const char* part : {"left:85.0pt;top:85.0pt;width:113.4pt;height:0.9pt;background:black",
                             "<img src=\"%22ship%22.jpg\" alt=\"\" style=\"position:absolute;left:28.3pt;top:113.4pt;",
                             "max-width:none;margin:0", "text-align-last:justify;height:"})
        EXPECT_NE(placed.find(part), std::string::npos) << part << '\n' << placed;
}

// In reading order the inset comes before its column. The bridge lies below both.
TEST_F(Html, PicturesAndInsetsStandInTheirColumnAtTheirHeight) {
    words.startLine(zone, 200);
    words.addWord("left", 120, 800, 1);
    for (const auto& [text, row] : {std::pair("inset", 1200), {"top", 200}, {"foot", 2000}}) {
        words.startLine(addZone(1000, row - 100, 1900, row + 100), row);
        words.addWord(text, 1020, 800, 1);
    }
    recognise(words);
    PageContext& model = Out_PageModel();
    model.zoneEntries.push_back({.box = {.left = 850, .top = 300, .right = 1500, .bottom = 700}, .name = "boat"});
    model.zoneEntries.push_back({.box = {.left = 100, .top = 1900, .right = 1600, .bottom = 2400}, .name = "bridge"});
    TextBlockRecord *first = model.blocks.first, *inset = first->next;
    for (TextBlockRecord* block = first; block; block = block->next) {
        block->layout.flags &= ~LayoutFlag::OrderStart;
        block->layout.columnIndex = block != first && block != inset;
    }
    first->layout.flags |= LayoutFlag::OrderStart;
    first->layout.points.resize(2);
    inset->layout.kind = LayoutKind::CaptionOrInset;
    const std::string html = text(OutputFormat::HtmlWithColumns);
    const ReadMarkup read = readMarkup(html);
    EXPECT_EQ(read.elements, "div table tr td p td img p p p img") << html;
    EXPECT_TRUE(read.text.find("top\ninset\nfoot\n") != read.text.npos) << read.text;
}

// The third column opens with the ship and is a set of its own.
TEST_F(Html, TitlesStandAboveTheirColumnsAndPicturesInTheirs) {
    const int zones[] = {zone, addZone(100, 900, 600, 2000), addZone(700, 900, 1200, 2000),
                         addZone(1300, 1500, 1800, 2000)};
    for (const int column : zones) {
        const Box& place = Obj_At(column)->outline.box;
        words.startLine(column, place.top + 100);
        words.addWords(column == zone ? "The boats that came over the mountain" : "text", place.left + 20, 1);
    }
    recognise(words);
    PageContext& model = Out_PageModel();
    int column = 0;
    for (TextBlockRecord* block = model.blocks.first; block; block = block->next, column++) {
        const bool startsSet = column == 0 || column == 3;
        block->layout.flags = startsSet ? LayoutFlag::OrderStart : 0;
        block->layout.points.resize(startsSet ? 2 : 0);
        block->layout.columnIndex = column == 2;
    }
    model.blocks.first->layout.kind = LayoutKind::Headline;
    model.zoneEntries.push_back({.box = {.left = 100, .top = 400, .right = 1000, .bottom = 700}, .name = "bridge"});
    model.zoneEntries.push_back({.box = {.left = 1100, .top = 700, .right = 1500, .bottom = 970}, .name = "ship"});
    const std::string html = text(OutputFormat::HtmlWithColumns);
    EXPECT_EQ(readMarkup(html).elements, "div h2 img table tr td p td p img p") << html;
}

TEST_F(Html, PagesInFilesOfTheirOwnNameTheirNeighbours) {
    words.startLine(zone, 200);
    words.addWord("text", 120, 800, 1);
    recognise(words);
    const auto set = [](Param parameter, std::string_view value) {
        Eng_SetParamEntry({.id = int(parameter), .length = int(value.size()), .pointer = value.data()});
    };
    set(Param::HtmlDirectory, "book");
    set(Param::HtmlStyleSheet, "fonts.css");
    set(Param::HtmlFile, "1.html");
    EXPECT_EQ(text(OutputFormat::Html).find("<a "), std::string::npos);
    set(Param::HtmlFile, "2.html");
    set(Param::HtmlNextFile, "3.html");
    const std::string second = text(OutputFormat::Html);
    for (const char* part : {"name=\"generator\" content=\"Quorvex\"", "href=\"book/fonts.css\"", "href=\"1.html\"",
                             "href=\"book/3.html\"", "<td>2</td>", "<p class=\"f1 apart\">text</p>"})
        EXPECT_NE(second.find(part), std::string::npos) << part << '\n' << second;
    EXPECT_EQ(second.find("As "), std::string::npos);
    set(Param::HtmlFirstDirectory, "..");
    set(Param::HtmlPlacedFile, "2p.html");
    EXPECT_NE(text(OutputFormat::HtmlWithPlacedPage).find("<a href=\"book/2p.html\">As printed"), std::string::npos);
    const std::string placed = text(OutputFormat::HtmlPlaced);
    EXPECT_NE(placed.find("<a href=\"../2.html\">As text"), std::string::npos) << placed;
    EXPECT_NE(placed.find("left:28.9pt"), std::string::npos) << placed; // 120 pixels
    EXPECT_EQ(readMarkup(placed).fault, "");
}
