/*
 * Takes made-up words through the whole recognition and checks which tables come out, both as tab
 * sets of the page model and as cells of the written text or HTML. A test places words with
 * addLines, which moves down the page by itself, then calls recognise, and only then reads tables
 * or text. Changing row between calls widens or narrows the space between lines, and several tests
 * turn on just that. About half of the tests show what is a table, the others where one ends or
 * that there is none.
 */
#include "classify/languages/CharLookups.h"
#include "engine/Parameters.h"
#include "engine/Rulings.h"
#include "format/FormatRecords.h"
#include "output/OutputFormat.h"
#include "tools/PageSession.h"
#include "tools/TimeLimit.h"

#include <random>

namespace {

using Cells = std::vector<std::pair<std::string, int>>; // a text and its left edge

class TablesOfBlocks : public PageSession {
protected:
    TablesOfBlocks() {
        words.fonts[1] = {};
        // The tests count on 20 pixels for a character. So "12.40" at 780 and "9.75" at 800 end at
        // the same place, as numbers in a column do.
        words.fonts[1].charWidth = 20 * 25400 / dpi;
        words.fonts[1].size = 10;
        for (int code = '0'; code <= '9'; code++) activeChars[code].flags = Char::Digit;
    }
    // The character table outlives the fixture, so the digit flags would otherwise reach later
    // tests.
    ~TablesOfBlocks() override {
        for (ActiveChar& character : activeChars) character = {};
    }

    // Row grows before a line is placed, so the first line stands at 200 and the next at 250. It
    // keeps its value between calls, and later lines follow below.
    void addLines(const std::vector<Cells>& lines) {
        for (const Cells& cells : lines) {
            words.startLine(zone, row += 50);
            for (const auto& [text, left] : cells) words.addWords(text, left, 1);
        }
    }

    void addParagraph() {
        addLines({{{"the committee looked at the prices of last year and found that they had", 120}},
                  {{"risen in every town but one as can be seen in the table below which was", 120}},
                  {{"made in the spring", 120}}});
    }

    // The first and last line of each, and how many columns it has
    std::string tables() const {
        std::string found;
        const TabSetArray* array = Out_PageModel().blocks.first->tabSets;
        for (const TabSet* set : array ? array->sets : std::vector<TabSet*>{})
            found += std::to_string(set->firstLine->index) + "-" + std::to_string(set->lastLine->index) + ":" +
                     std::to_string(set->entries.size()) + " ";
        return found;
    }

    MadeUpWords words;
    int zone = addZone(100, 100, 1900, 2900), row = 150;
};

// Shortens the first table to its cells: a slash opens a row, a bar opens a cell, and other tags
// and line breaks vanish. Without a table the first substr throws, which fails the test. A cell
// that spans columns still gives one bar, so spans need a check of their own.
std::string cellsOf(std::string html) {
    html = html.substr(html.find("<table"));
    html = html.substr(0, html.find("</table>"));
    std::string cells;
    for (size_t i = 0; i < html.size(); i++) {
        if (html.compare(i, 4, "<td>") == 0 || html.compare(i, 4, "<td ") == 0) cells += '|';
        if (html.compare(i, 3, "<tr") == 0) cells += '/';
        if (html[i] == '<')
            i = html.find('>', i);
        else if (html[i] != '\n')
            cells += html[i];
    }
    return cells;
}

}

// With the extra 100 the rows are 150 apart instead of 50, and each becomes a set of one line.
TEST_F(TablesOfBlocks, RowsFarApartStandAlone) {
    for (const char* price : {"1.25", "1.10", "0.95", "2.40"}) {
        addLines({{{"town", 120}, {price, 520}, {"9.75", 800}}});
        row += 100;
    }
    recognise(words);
    EXPECT_EQ(tables(), "0-0:3 1-1:3 2-2:3 3-3:3 ");
}

TEST_F(TablesOfBlocks, PricesBetweenParagraphsAreATable) {
    addParagraph();
    addLines({{{"town", 120}, {"bread", 500}, {"meat", 800}},
              {{"hamburg", 120}, {"1.25", 520}, {"12.40", 780}},
              {{"kiel", 120}, {"1.10", 520}, {"9.75", 800}},
              {{"old berlin", 120}, {"0.95", 520}, {"11.05", 780}},
              {{"munich", 120}}});
    // The text below starts 75 under the last row instead of 50.
    row += 25;
    addParagraph();
    recognise(words);
    EXPECT_NE(lettersOf(text()).text().find(u"town               bread          meat\n"
                                            u"hamburg             1.25         12.40\n"
                                            u"kiel                1.10          9.75\n"
                                            u"old berlin          0.95         11.05\n"),
              std::u16string::npos);
    EXPECT_EQ(cellsOf(text(OutputFormat::Html)),
              "/|town|bread|meat/|hamburg|1.25|12.40/|kiel|1.10|9.75/|old berlin|0.95|11.05/|munich");
}

TEST_F(TablesOfBlocks, SumsMayHaveAnEmptyLineAboveThem) {
    addLines({{{"hamburg", 120}, {"1.25", 520}, {"12.40", 780}},
              {{"kiel", 120}, {"1.10", 520}, {"9.75", 800}},
              {{"old berlin", 120}, {"0.95", 520}, {"11.05", 780}}});
    row += 60;
    addLines({{{"33.20", 780}}});
    row += 60;
    addLines({{{"7", 840}}});
    recognise(words);
    EXPECT_EQ(tables(), "0-3:3 ");
}

// The long heading starts at 590, right of where "1.25" ends at 580, and still has to span both
// price columns.
TEST_F(TablesOfBlocks, HeadingsMayStandAboveSeveralColumns) {
    addLines({{{"price", 120}, {"in two ages ago", 590}},
              {{"bread", 120}, {"1.25", 500}, {"12.40", 780}},
              {{"meat", 120}, {"1.10", 500}, {"19.75", 780}},
              {{"coal", 120}, {"0.95", 500}, {"11.05", 780}}});
    recognise(words);
    const std::string html = text(OutputFormat::Html);
    EXPECT_EQ(cellsOf(html), "/|price|in two ages ago/|bread|1.25|12.40/|meat|1.10|19.75/|coal|0.95|11.05");
    EXPECT_NE(html.find("<td colspan=\"2\""), html.npos);
}

TEST_F(TablesOfBlocks, CellsMayHaveSeveralLines) {
    for (const char* town : {"hamburg", "kiel", "old berlin", "munich"}) {
        addLines({{{town, 120}, {"12.40", 600}, {"north of the river", 900}}});
        // Puts the second line of a cell 35 below the first, while the next town follows 50 below
        // that.
        row -= 15;
        addLines({{{"and harbour", 120}}});
    }
    recognise(words);
    EXPECT_EQ(cellsOf(text(OutputFormat::Html)),
              "/|hamburg and harbour|12.40|north of the river/|kiel and harbour|12.40|north of the river"
              "/|old berlin and harbour|12.40|north of the river/|munich and harbour|12.40|north of the river");
}

// "river" ends at 480 and the next cell starts at 498, less than one character further on. The
// ruling at 488 runs between them, and the two must come out as separate columns.
TEST_F(TablesOfBlocks, RulingsPartCellsThatStandAsCloseAsWords) {
    Eng_AddVerticalRuling(100, 2000, 488, 2);
    addLines({{{"anna", 120}, {"river", 380}, {"lower mill", 498}},
              {{"john", 120}, {"field", 380}, {"old town", 498}},
              {{"mary", 120}, {"house", 380}, {"north hall", 498}},
              {{"ruth", 120}, {"tower", 380}, {"the museum", 498}}});
    recognise(words);
    EXPECT_EQ(tables(), "0-3:3 ");
}

TEST_F(TablesOfBlocks, TextIsNoTable) {
    const std::string left = "the river runs through the town from the north";
    addLines({{{"1.", 120}, {"the first reason is that the old house was too small for all of them", 220}},
              {{"2.", 120}, {"the second reason is the price of the coal which had risen since then", 220}},
              {{"3.", 120}, {"the third one was not given", 220}}});
    row += 100;
    // Two columns of running text side by side. Each line drops one more letter on the left and
    // one fewer on the right, so the line ends are ragged on both sides.
    for (int i = 0; i < 6; i++) addLines({{{left.substr(size_t(i)), 120}, {left.substr(size_t(5 - i)), 1000}}});
    recognise(words);
    EXPECT_EQ(tables(), "");
}

// Straight columns, then columns that come and go, then few words anywhere
// A narrow column, justified
TEST_F(TablesOfBlocks, StretchedLinesAreNoTable) {
    addLines({{{"in the table of that house", 120}},
              {{"nobody saw that a student", 130}},
              {{"student", 120}, {"river", 345}, {"kitchen", 530}},
              {{"teacher", 120}, {"money", 345}, {"village", 530}},
              {{"brother", 120}, {"bread", 345}, {"evening", 530}},
              {{"who was there all the day", 130}},
              {{"and went home late at one", 130}},
              {{"when it was dark", 120}}});
    recognise(words);
    EXPECT_EQ(tables(), "");
}

TEST_F(TablesOfBlocks, LongBlocksOfAnyShapeAreReadInTime) {
    std::mt19937 random(7);
    const auto upTo = [&random](int most) { return int(random() % unsigned(most)); };
    for (int line = 0; line < 2000; line++) {
        words.startLine(zone, row++);
        const int step = line < 700 ? 300 : 60 + upTo(line < 1400 ? 200 : 600);
        for (int left = 120; left < 1700; left += step) words.addWord(upTo(2) ? "12.5" : "ab", left, 800, 1);
    }
    // Started after the words are made, so that only recognition is timed. Which tables are found
    // does not matter here.
    const TimeLimit twoSeconds(2);
    recognise(words);
    EXPECT_TRUE(twoSeconds.isKept());
}
