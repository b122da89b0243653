/*
 * Lays made-up words at chosen pixel positions in zones, lets recognise build a page from them and
 * compares what text returns for an output format. Left edges, row distances and zone boxes are
 * the evidence for columns, indents, blank lines and reading order, so moving one number can
 * change what a test proves. Zones are added before words are started in them; changes to the page
 * model or to the output parameters come after recognise and before text. The fixture holds one
 * set of words and one main zone, and tests that recognise several pages make a fresh set for
 * each.
 */
#include "engine/Parameters.h"
#include "output/OutputFormat.h"
#include "pagetext/PageTextModel.h"
#include "tools/PageSession.h"

namespace {

class PlainText : public PageSession {
protected:
    PlainText() {
        words.fonts[1] = {};
        // This is 24 pixels in thousandths of a millimetre, of which an inch has 25400.
        // Multiplying first keeps the integer division from dropping a fraction for each pixel.
        words.fonts[1].charWidth = 24 * 25400 / dpi;
        words.fonts[1].size = 10;
    }

    // Starts one line at the given row and puts each cell at its own left edge, in font 1. The
    // line goes to the zone that the fixture holds at the time of the call.
    void addLine(int row, std::initializer_list<std::pair<const char*, int>> cells) {
        words.startLine(zone, row);
        for (const auto& [text, left] : cells) words.addWords(text, left, 1);
    }

    MadeUpWords words;
    int zone = addZone(100, 100, 1900, 2900);
};

}

// The first column is as wide as its longest cell and three blanks, 18 + 3 = 21 characters. The
// prices start 20 pixels further right for each character they lack (980, 1000, 1020 for six, five
// and four), so they count as aligned on the right and all end at character 53. Rows are 40 pixels
// apart, so the step of 80 before the last line becomes one empty line, and its indent of 50
// pixels becomes two blanks.
TEST_F(PlainText, TablesKeepTheirColumns) {
    addLine(200, {{"Rope", 120}, {"Where it is kept", 500}, {"Price", 1000}});
    addLine(240, {{"Umbrella", 120}, {"yard", 500}, {"7.50", 1020}});
    addLine(280, {{"A very long handle", 120}, {"drawer", 500}, {"104.00", 980}}); // it needs more room
    addLine(360, {{"An empty line stands above", 170}});
    recognise(words);
    EXPECT_EQ(text(OutputFormat::ByteText), "Rope                 Where it is kept           Price\n"
                                            "Umbrella             yard                        7.50\n"
                                            "A very long handle   drawer                    104.00\n"
                                            "\n"
                                            "  An empty line stands above\n"
                                            "\n");
}

// Two rows are enough for a column when their second words share the left edge 280. The blanks
// follow from the cells: five characters and three blanks put the second column at character 8,
// counted from 0.
TEST_F(PlainText, ARowOfTwoWordsKeepsItsColumn) {
    addLine(200, {{"10.00", 120}, {"Tour of the mill", 280}});
    addLine(240, {{"13.00", 120}, {"Workshop", 280}});
    recognise(words);
    EXPECT_EQ(text(OutputFormat::ByteText), "10.00   Tour of the mill\n13.00   Workshop\n\n");
}

// Neither the even steps of the first line nor the leader of the second may widen the blanks. The
// leader spans 184 pixels and is expected as eight dots with a single blank on either side.
TEST_F(PlainText, JustifiedLinesAndLeadersHaveNoColumns) {
    words.startLine(zone, 200);
    for (const int left : {120, 200, 280}) words.addWord("ab", left, 800, 1);
    words.startLine(zone, 240);
    words.addWord("Salt", 120, 800, 1);
    words.addLeader('.', 216, 400);
    words.addWord("17", 416, 800, 1);
    recognise(words);
    EXPECT_EQ(text(OutputFormat::ByteText), "ab ab ab\nSalt ........ 17\n\n");
}

// The next word is too long for a line whose few words fill the column, or all of it but the indent of a paragraph.
TEST_F(PlainText, WideBlanksOfAStretchedLineAreNoColumns) {
    int top = 160;
    for (const std::vector<int>& line : std::vector<std::vector<int>>{{160, 340, 520},
                                                                      {120, 200, 280, 360, 440, 520},
                                                                      {120, 320, 520},
                                                                      {120, 200, 280, 360, 440, 520},
                                                                      {120, 520},
                                                                      {120, 200, 280, 360, 440, 520}}) {
        words.startLine(zone, top += 40);
        for (const int left : line) words.addWord("abcde", left, 800, 1);
    }
    recognise(words);
    const std::string full = "abcde abcde abcde abcde abcde abcde\n";
    EXPECT_EQ(text(OutputFormat::ByteText),
              "  abcde abcde abcde\n" + full + "abcde abcde abcde\n" + full + "abcde abcde\n" + full + "\n");
}

// The second line also starts at 260, so the white below the capital could pass for the gap
// between two columns. The flags on the W must be set before recognise, and they let it join "hen"
// without a blank.
TEST_F(PlainText, WhiteBehindADropCapitalPartsNoCells) {
    words.startLine(zone, 200);
    words.addWord("W", 120, 800, 1).passFlags |= Pass::DropCapital | Pass::JoinedToCapital;
    words.addWords("hen the boat came we were still asleep", 260, 1);
    addLine(240, {{"and nobody saw it but the old man who", 260}});
    recognise(words);
    EXPECT_TRUE(text(OutputFormat::ByteText).starts_with("When the boat came")) << text(OutputFormat::ByteText);
}

TEST_F(PlainText, NumbersOfLinesStandBeforeThem) {
    const int numbers = addZone(100, 100, 170, 2900);
    // addLine writes to the fixture's zone, so replacing the id sends the text to the right of the
    // numbers.
    zone = addZone(180, 100, 1900, 2900);
    for (int i = 0; i < 10; i++) {
        words.startLine(numbers, 200 + 40 * i);
        // One digit starts 20 pixels further right than two, which aligns the numbers on the
        // right. That is why 1 to 9 come out with a blank before them.
        words.addWord(std::to_string(i + 1), i < 9 ? 140 : 120, 800, 1);
    }
    for (int i = 0; i < 10; i++) addLine(200 + 40 * i, {{i % 2 ? "Yes." : "Is it?", i % 2 ? 200 : 240}});
    recognise(words);
    EXPECT_EQ(text(OutputFormat::ByteText).substr(0, 30), " 1    Is it?\n 2  Yes.\n 3    Is");
    // The indent of a question, 240 - 200 = 40 pixels, must survive in both formats: as two more
    // blanks in the text and as padding of 2ch in the cell.
    EXPECT_NE(text(OutputFormat::Html).find(">1</td>\n<td style=\"padding-left:2ch\">Is it?</td>"), std::string::npos);
}

TEST_F(PlainText, NumbersOfTwoPagesMayStandBesideOneText) {
    // The boundary at 690 falls between the tenth row at 650 and the eleventh at 700, so each zone
    // gets the numbers 10 to 19 while the text stays in one zone.
    const int upper = addZone(100, 100, 170, 690), lower = addZone(100, 691, 170, 2900);
    zone = addZone(180, 100, 1900, 2900);
    for (int i = 0; i < 20; i++) {
        words.startLine(i < 10 ? upper : lower, 200 + 50 * i);
        words.addWord(std::to_string(10 + i % 10), 120, 800, 1);
    }
    for (int i = 0; i < 20; i++) addLine(200 + 50 * i, {{i % 2 ? "Yes." : "Is it?", 200}});
    recognise(words);
    EXPECT_NE(text(OutputFormat::ByteText).find("19   Yes.\n10   Is it?"), std::string::npos);
    const std::string html = text(OutputFormat::Html);
    // The first 10 stands before the first 19, so searching from there can only find the number of
    // the lower zone. If 19 is missing, the inner find returns npos and the outer one finds
    // nothing either.
    EXPECT_NE(html.find("right\">10</td>", html.find(">19</td>")), std::string::npos);
}

TEST_F(PlainText, NumbersOfLinesJoinNoColumns) {
    const int numbers = addZone(100, 100, 170, 2900), left = addZone(180, 100, 900, 2900);
    const int right = addZone(1000, 100, 1900, 2900);
    // The first pair fixes the element type, which lets the others be plain braces.
    for (const auto& [column, x] : {std::pair(numbers, 120), {left, 200}, {right, 1020}})
        for (int i = 0; i < 20; i++) {
            words.startLine(column, 200 + 40 * i);
            words.addWord(column == numbers ? std::to_string(10 + i) : column == left ? "left" : "right", x, 800, 1);
        }
    recognise(words);
    const std::string read = text(OutputFormat::ByteText);
    // The last word of the left column must come before the first of the right one. Rows read
    // straight across would mix them, although the numbers stand at the same heights as both.
    EXPECT_LT(read.rfind("left"), read.find("right"));
}

// They are a block of their own, behind the text, which may be two.
TEST_F(PlainText, NotesInTheMarginComeBeforeTheirParagraphs) {
    const int lower = addZone(480, 440, 1900, 2900), notes = addZone(100, 100, 400, 2900);
    const std::string full = "words words words words words words words words";
    for (const int second : {zone, lower}) {
        MadeUpWords page;
        page.fonts[1] = words.fonts[1];
        for (int line = 0; line < 10; line++) {
            page.startLine(line < 5 ? zone : second, 200 + 50 * line);
            page.addWords(line % 5 < 4 ? full : "end.", 500, 1);
        }
        // The first two rows stand beside the end of the first paragraph (350 and 400), the third
        // beside the second paragraph (450 to 650). One zone of notes is therefore expected to be
        // split in two.
        for (const auto& [note, row] : {std::pair("A note of", 350), {"two lines", 390}, {"Other", 530}}) {
            page.startLine(notes, row);
            page.addWords(note, 120, 1);
        }
        recognise(page);
        const std::string paragraph = full + "\n" + full + "\n" + full + "\n" + full + "\nend.\n\n";
        EXPECT_EQ(text(OutputFormat::ByteText), "A note of\ntwo lines\n\n" + paragraph + "Other\n\n" + paragraph);
    }
}

TEST_F(PlainText, OtherTextsBesideAParagraphComeBehindIt) {
    const int beside = addZone(100, 100, 950, 2900);
    const struct {
        const char *name, *line;
        int left, top, lines;
        bool isNote;
        int pitch = 50;
    } cases[] = {{"a note", "A note of", 700, 200, 2, true},
                 {"ending below", "A note of", 700, 600, 5, true},
                 {"wide", "A text as wide as this", 120, 200, 2, false},
                 {"long", "A note of us", 700, 200, 12, false},
                 {"from above", "A note of", 700, 120, 3, false},
                 {"going on below", "A note of", 700, 700, 4, false},
                 {"a list of links", "A link", 1760, 200, 6, false, 65},
                 {"a menu", "A link", 700, 200, 6, true, 65},
                 {"labels of lines", "A label", 700, 200, 6, true, 100}};
    for (const auto& [name, line, left, top, lines, isNote, pitch] : cases) {
        MadeUpWords page;
        page.fonts[1] = words.fonts[1];
        for (int i = 0; i < 12; i++) {
            page.startLine(zone, 200 + 50 * i);
            page.addWords("words words words words words words", 1000, 1);
        }
        for (int i = 0; i < lines; i++) {
            page.startLine(beside, top + pitch * i);
            page.addWords(line, left, 1);
        }
        recognise(page);
        const std::string told = text(OutputFormat::ByteText);
        // A note comes first, so its "A " stands in the first line of the output. Otherwise that
        // line holds words of the paragraph and ends before any "A ".
        EXPECT_EQ(told.find("A ") < told.find('\n'), isNote) << name;
    }
}

// An advertisement may stand beside an article.
TEST_F(PlainText, NotesHaveNoHeadlineBesideThem) {
    const int article = addZone(960, 300, 1900, 2900), beside = addZone(100, 100, 950, 2900);
    words.fonts[2] = words.fonts[1];
    words.fonts[2].size = 20;
    words.startLine(zone, 200);
    words.addWords("A HEADLINE IN LARGE CAPITAL LETTERS", 1000, 2);
    for (int i = 0; i < 8; i++) {
        words.startLine(article, 320 + 50 * i);
        words.addWords("words words words words words words", 1000, 1);
    }
    // The first name stands level with the headline and the second beside the article, so the
    // second alone could pass for a note. Both must follow the last line of the article.
    for (const int row : {200, 350}) {
        words.startLine(beside, row);
        words.addWords("Smith", 700, 1);
    }
    recognise(words);
    const std::string read = text(OutputFormat::ByteText);
    EXPECT_TRUE(read.starts_with("A HEADLINE")) << read;
    EXPECT_GT(read.find("Smith"), read.rfind("words")) << read;
}

TEST_F(PlainText, NoSignIsLost) {
    addLine(200, {{"\x80\x10\x8E\x96[\x02", 120}});
    recognise(words);
    // The code page belongs to a block, which exists only after recognise. In 1252 the bytes 80,
    // 8E and 96 are the euro sign, Z with caron and the en dash: ByteText keeps them, WesternText
    // spells them in ASCII and UTF-16 uses their own code points.
    Out_PageModel().blocks.first->codePage = 1252;
    EXPECT_EQ(text(OutputFormat::ByteText), "\x80!=\x8E\x96[~\n\n");
    EXPECT_EQ(text(OutputFormat::WesternText), "EUR!=Z-[~\n\n");
    const std::u16string expected = u"\uFEFF\u20AC\u2260\u017D\u2013[~\r\r";
    // The string is compared as bytes in the machine's own order, two for each unit, with the byte
    // order mark in front.
    EXPECT_EQ(text(OutputFormat::Utf16TextWithMark),
              std::string(reinterpret_cast<const char*>(expected.data()), 2 * expected.size()));
}

TEST_F(PlainText, BlocksMayBeChosenAndMarked) {
    const int other = addZone(100, 1000, 1900, 2000);
    words.startLine(zone, 200);
    words.addWord("sure", 120, 800, 1);
    words.startLine(other, 1100);
    words.addWord("no", 120, 100, 1);
    recognise(words);
    Eng_SetParam(Param::MarkFields, 1);
    Eng_SetParam(Param::SuspectBelow, 500);
    // Selecting the last block leaves out "sure". The letters of "no" have confidence 100, below
    // the limit of 500, so each gets its own mark.
    const BlockSelection selection{Out_PageModel().blocks.last->objectId, 1};
    EXPECT_EQ(text(OutputFormat::ByteText, {&selection, 1}), "<beginfield>\n~n~o\n<endfield>\n\n");
}

TEST_F(PlainText, ANoteAndTheCellsOfATableAreFieldsOfTheirOwn) {
    const int notes = addZone(100, 100, 400, 900), table = addTable({100, 700, 1300}, {1000, 1100});
    std::string paragraph;
    for (int line = 0; line < 5; line++) {
        addLine(200 + 50 * line, {{"words words words words words words words words", 500}});
        paragraph += "words words words words words words words words\n";
    }
    words.startLine(notes, 300);
    words.addWords("A note", 120, 1);
    words.startLine(table, 1070);
    words.addWords("Rope", 120, 1);
    words.addWords("7.50", 730, 1);
    recognise(words);
    Eng_SetParam(Param::MarkFields, 1);
    const auto field = [](const std::string& lines) { return "<beginfield>\n" + lines + "<endfield>\n\n"; };
    EXPECT_EQ(text(OutputFormat::ByteText),
              field(paragraph) + field("A note\n") + field("") + field("Rope\n") + field("7.50\n"));
}
