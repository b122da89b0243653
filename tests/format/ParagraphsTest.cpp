/*
 * Checks where paragraphs begin, which of them are centred, and how both show in the text that is
 * written. Two kinds of input are used: Paragraphs gives lines by their edges and the space above
 * them, filled with words that mean nothing, so that layout alone decides; SpokenLines gives real
 * wording, where sentences, verse, addresses and marks count as well. Either way the page is laid
 * out first, and then the entries of its first block are read or its text is written out. Later
 * steps work on the page made last.
 */
#include "format/FormatRecords.h"
#include "format/LineWalkers.h"
#include "format/LinesOfText.h"
#include "output/OutputFormat.h"
#include "output/records/PageRecords.h"
#include "tools/PageSession.h"
#include "tools/TimeLimit.h"

#include <regex>

namespace {

// A line of words of five letters
struct TypedLine {
    // The edges are pixels on the page, and spaceAbove comes on top of the usual pitch.
    int left, right, spaceAbove = 0;
    std::string_view label = {};
};

class Paragraphs : public PageSession {
protected:
    // An indent is 60 pixels, three letters of 20.
    static constexpr int left = 150, right = 1750, indent = 210;
    static constexpr int pitch = 50;

    // The numbers of the lines that start paragraphs
    std::vector<int> startsOf(const std::vector<TypedLine>& lines, int moveRight = 0, int moveDown = 0) {
        MadeUpWords words;
        words.fonts[1] = {};
        words.fonts[1].charWidth = 20 * 25400 / dpi;
        words.fonts[1].size = 9;
        int row = 200 + moveDown;
        for (const TypedLine& line : lines) {
            words.startLine(zone_, row += pitch + line.spaceAbove);
            int column = line.left + moveRight;
            if (!line.label.empty()) {
                words.addWord(line.label, column, 800, 1);
                // Text behind a label begins as far in as an indented line: a label at 150 puts it
                // at 210, level with the lines that hang below.
                column += indent - left;
            }
            const int end = line.right + moveRight;
            // A word of five letters takes 100 pixels and the blank 20, hence the step of 120. The
            // loop stops while there is still room for a last word of 5 to 10 letters, which then
            // fills the line to its edge. From 150 to 1750 it sets 12 words, and the last begins
            // at 1590 with (1750 - 1590) / 20 = 8 letters.
            for (; column + 220 <= end; column += 120) words.addWord("words", column, 800, 1);
            // At least one letter is written, so a very narrow line still has a word and keeps its
            // index.
            words.addWord(std::string(size_t(std::max((end - column) / 20, 1)), 'w'), column, 800, 1);
        }
        recognise(words);
        std::vector<int> starts;
        for (const BlockEntry* entry = Out_PageModel().blocks.first->paragraphs; entry; entry = entry->next)
            starts.push_back(entry->line->index);
        return starts;
    }

private:
    int zone_ = addZone(0, 0, 2900, 2900);
};

// Reads the page that startsOf or blockOf made last, so one of them has to run first. It lists
// only lines that begin a paragraph; a centred line that was joined to the one before does not
// appear.
std::vector<int> centredLines() {
    std::vector<int> centred;
    for (const BlockEntry* entry = Out_PageModel().blocks.first->paragraphs; entry; entry = entry->next)
        if (entry->references->description->type == ParagraphType::Centred) centred.push_back(entry->line->index);
    return centred;
}

}

TEST_F(Paragraphs, StartWhereThePageShowsIt) {
    const std::tuple<const char*, std::vector<TypedLine>, std::vector<int>> pages[] = {
        {"indents",
         {{indent, right}, {left, right}, {left, right}, {indent, right}, {left, right}, {left, 900}, {indent, right}},
         {0, 3, 6}},
        {"white above",
         {{left, right}, {left, 1600}, {left, 1700}, {left, 1650, 30}, {left, 1720}, {left, 1500, 30}, {left, 800}},
         {0, 3, 5}},
        {"white above and below lines that stand alone",
         {{left, right}, {left, right}, {left, 700}, {left, 1600, 30}, {left, 500, 30}, {left, right, 60}, {left, 900}},
         {0, 3, 4, 5}},
        {"short last lines",
         {{left, right}, {left, right}, {left, 700}, {left, right}, {left, right}, {left, 400}, {left, right}},
         {0, 3, 6}},
        {"hanging numbers",
         {{left, right, 0, "1."}, {indent, right}, {left, right, 0, "2."}, {indent, right}, {indent, right}},
         {0, 2}},
    };
    for (const auto& [name, lines, starts] : pages) {
        EXPECT_EQ(startsOf(lines), starts) << name;
        // The same lines again, 500 pixels to the right and 700 down. Equal starts show that
        // distances between lines count and not places on the page.
        EXPECT_EQ(startsOf(lines, 500, 700), starts) << name << ", elsewhere on the page";
    }
}

using SpokenLines = LinesOfText;

// Layout says little in most of these blocks, so the wording has to decide whether a line goes on
// from the one above. The numbers are indices of lines without the empty ones: in the letter that
// ends with "Yours faithfully", that line is 2, the name 3 and "Treasurer" 4, although five empty
// rows or texts stand between the first line and the last.
TEST_F(SpokenLines, EndWhereTheirWordsSaySo) {
    // Lines of an address, of verse and of a list of ingredients each stand alone, whether or not
    // they begin at one edge. Sentences cut by the line end go on: "1 September" is followed by
    // "2018", and "no right to use" by "it.". A dash at the start of a line need not begin a
    // paragraph, as the lamp example shows. An open quotation carries on to the next line, while a
    // closed one may end the paragraph even without a full stop. Speakers and headwords begin
    // anew, and their indented lines belong to them.
    const std::pair<std::vector<std::string>, std::vector<int>> blocks[] = {
        {{"Mrs Priya Banerjee", "Flat 4 at Elm Court", "The Old Park Road", "Luton LU1 3BG"}, {0, 1, 2, 3}},
        {{"172 Victoria Terrace,", "Ashford GS1 1WT", "Telephone 01632 960 478", "www.example.org"}, {0, 1, 2, 3}},
        {{"Present: Mr Lindley, Mrs Sharma, Mr Boyce", "Apologies: Dr Vance"}, {0, 1}},
        {{"1.1 The Tenant holds the house for a year from 1 September", "2018"}, {0}},
        {{"When the river rose in spring he would not go over any more",
          "and told those who came to his house in the evening why:", "",
          "     that he had given his boat to the men of the bank", "     and so nobody was left to row it", "",
          "Then he closed the door and went to bed as he always did at", "that time of the day in spring"},
         {0, 2, 4}},
        {{"The tide goes out along the sand,", "   And leaves the boats to lean and dry,",
          "A heron takes its patient stand", "   Beneath a low and level sky"},
         {0, 1, 2, 3}},
        {{"All day the wheel went round and round", "And shook the floor on which we lay,",
          "Till we no longer heard the sound", "And missed it when it went away"},
         {0, 1, 2, 3}},
        {{"You sing before you boil, and then you shout,", "And wake the cat that sleeps upon the stair,",
          "So loud, so early, and with so little doubt.", "", "I know a man or two who do the same.",
          "But you, at least, have something to pour out,", "And ask of none to carry half the blame."},
         {0, 1, 2, 3, 4, 5}},
        {{"The man who had opened the door to them held up his lamp",
          "\x97so they went in, and then he said that they were late"},
         {0}},
        {{"I have received your letter of the", "second, written on behalf of the", "Council, and relating to the",
          "position of those on board the ship", "that lies in the roads"},
         {0}},
        {{"the boats come in", "one after another and low in the water", "and the gulls behind them", "like torn paper",
          "", "nobody speaks on the quay", "where the ropes lie coiled", "and the ice melts slowly in its boxes",
          "until the lamps are lit"},
         {0, 1, 2, 3, 4, 5, 6, 7}},
        {{"Anna. We were in the garden when the lamp went out, and did", "   not see who came.",
          "John. Nobody was at the door when I looked (that was at ten)",
          "Mary. He says that he was at the door, but I saw him in the", "   boat.",
          "Anna. Then who has the letters that came for us this summer,", "   and who read them?", "John. Not I."},
         {0, 2, 3, 5, 7}},
        {{"garden  a place where flowers and trees are grown [from the old", "   word for a wall]",
          "house  a place to live in, or the people who live in it, or any",
          "   other that has a door [nobody knows from where]", "lamp  what gives light",
          "river  water that runs to the sea all summer and winter, and is",
          "   seldom as deep as it looks from the bank [from a word for all]", "sea  where rivers go"},
         {0, 2, 4, 5, 7}},
        {{"A new copy of some or all of the same material is no right to use", "it."}, {0}},
        {{"                 \x96 2 \x96", "", "and the oldest people of the town, who",
          "had seen the river rise before, moved", "their beds to the upper floor"},
         {0, 1}},
        {{"Thank you for the books that you sent to the school last week", "and for the letter that came with them", "",
          "Yours faithfully", "", "", "W. Tennant", "Treasurer"},
         {0, 2, 3, 4}},
        {{"Butter", "Sugar", "Three eggs", "Flour", "Almonds", "Milk", "Ten ripe plums in halves",
          "a handful of flaked almonds", "icing sugar for the top"},
         {0, 1, 2, 3, 4, 5, 6, 7, 8}},
        {{"---------------------------------------", "BE A MEMBER OF OUR CLUB AND SAVE MONEY"}, {0, 1}},
        {{"Have you heard of us from friends or at the school or in ______",
          "I agree to the rules of the club and will pay for lost books", "and for the repair of others"},
         {0, 1}},
        {{"Mary asked why the boat was not back, and John said \x93The wind has",
          "turned, and they will wait for the night\x94", "Anna wrote \x93We have no bread left in the house\x94",
          "Then he called it \x93Off with you\x94",
          "Then she read the letter aloud to all who had come to the house and", "asked \x93Who will go\x94"},
         {0, 2, 3, 4}},
        {{"Each member pays for the use of the boats on the first of May, and",
          "all the others wait for their turn on the bank until he is called.",
          "Nobody may go out alone in winter or in the dark, unless he has as",
          "many lamps as the boat has seats and has told the keeper of it all", "in person.", "",
          "Boats that are not home by nine are looked for by the members of",
          "the club who are at hand then, and by all the men of the old", "Harbour Office in the winter."},
         {0, 5}},
        {{"and then they heard him call from the quay \x93Nobody is left\x94",
          "   They waited until the lamps were lit and the last of the boats",
          "had come in. The harbour was as still as it is in winter, and the",
          "old man stood beside the door and counted them once more before"},
         {0, 1}},
    };
    // Each block is laid out afresh, and the entries are read before the next one replaces it as
    // the page in use.
    for (const auto& [lines, wanted] : blocks) {
        std::vector<int> starts;
        for (const BlockEntry* entry = blockOf(lines).paragraphs; entry; entry = entry->next)
            starts.push_back(entry->line->index);
        EXPECT_EQ(starts, wanted) << lines[0];
    }
}

// The centred lines share the middle of the full ones, (150 + 1750) / 2 = 950: 750 to 1150, 650 to
// 1250, 800 to 1100 and 700 to 1200. Three of them follow one another and still count as three
// paragraphs, and the line after each group begins a new one.
TEST_F(Paragraphs, CentredLinesStandAlone) {
    const std::vector<TypedLine> lines{{750, 1150},   {left, right},       {left, right},   {left, right},
                                       {left, right}, {left, 600},         {650, 1250, 30}, {800, 1100},
                                       {700, 1200},   {indent, right, 30}, {left, right},   {left, right}};
    EXPECT_EQ(startsOf(lines), (std::vector<int>{0, 1, 6, 7, 8, 9}));
    // Uses the page that the call above has just laid out, so the two checks must stay in this
    // order.
    EXPECT_EQ(centredLines(), (std::vector<int>{0, 6, 7, 8}));
}

// Left edges that nearly agree must not hide a common middle. "Company No." and "Telephone" begin
// one column apart, but both lie around column 22, the middle of the text below. The five lines of
// the address all have their middle at 8.5. In the last block "who owns the house" is near the
// middle too, yet it ends the sentence above it, so only the heading is wanted.
TEST_F(SpokenLines, AreCentredAlsoWhereTheyBeginAlike) {
    const std::pair<std::vector<std::string>, std::vector<int>> blocks[] = {
        {{"              Company No. 4471", "             Telephone 220 114", "                  Receipt",
          "The boats went out on the day after, as the", "ice had gone, and came home with a good catch."},
         {0, 1, 2}},
        {{"    Millbrook", "110 Lindon Avenue", "Brampton ST15 7ZF", "  01632 960 232", " office@test.net"},
         {0, 1, 2, 3, 4}},
        {{"                            AGREEMENT", "",
          "between Martin Marlow, who lives in Victoria Terrace, and the man",
          "                        who owns the house"},
         {0}},
    };
    for (const auto& [lines, wanted] : blocks) {
        blockOf(lines);
        EXPECT_EQ(centredLines(), wanted) << lines[0];
    }
}

TEST_F(Paragraphs, AnyCountOfLinesIsSoonDone) {
    std::vector<TypedLine> lines;
    // The edges vary so that neighbouring lines seldom suggest the same thing: the left one runs
    // over 40 pixels, the right one over 800, and the space above over 0, 3, 6, 9 and 12.
    for (int i = 0; i < 2000; i++) lines.push_back({left + i * 7 % 40, 900 + i * 37 % 800, i % 5 * 3});
    // The clock starts after the lines are made, so the limit covers the layout and the analysis.
    const TimeLimit threeSeconds(3);
    EXPECT_FALSE(startsOf(lines).empty());
    EXPECT_TRUE(threeSeconds.isKept());
}

// K and L stand around indented paragraphs.
TEST_F(Paragraphs, ALittleApartAreALineApartInPlainText) {
    startsOf({{left, right}, {left, right}, {left, 700}, {left, 900, 15}, {left, right, 15}, {left, 900}});
    const std::string plain = text(OutputFormat::ByteText);
    // Three lines, an empty one, a single line, an empty one and the next text. The dot matches no
    // line end and .+ needs a character, so an empty line cannot pass for one of the three.
    EXPECT_TRUE(std::regex_search(plain, std::regex("^(.+\r?\n){3}\r?\n.+\r?\n\r?\nwords"))) << plain;
}

TEST_F(Paragraphs, AreMarkedInFormattedText) {
    // The fourth line has its middle at 950 and is centred; the two that begin at 400 stand 250
    // pixels further in than the rest, and the marks K and L enclose them. The starts returned are
    // of no interest here, only the page.
    startsOf({{left, right},
              {left, right},
              {left, 700},
              {750, 1150, 30},
              {400, right, 30},
              {400, right},
              {left, right, 30},
              {left, 800}});
    const std::string formatted = text(OutputFormat::FormattedTaggedText);
    const std::regex mark("\\[([PCKL])");
    std::string marks;
    // The iterator keeps hold of the text and the expression, so both are named variables that
    // outlive the loop. A default one marks the end, and group 1 leaves out the bracket.
    for (std::sregex_iterator found(formatted.begin(), formatted.end(), mark), end; found != end; ++found)
        marks += found->str(1);
    EXPECT_EQ(marks, "PCKPPLP");
}

TEST_F(SpokenLines, InDoubleSpacingHaveNoEmptyLinesBetweenThem) {
    // Four lines in close spacing come first, then a sentence whose lines have an empty row
    // between them. The wide pitch is the normal one there and must not be taken for the gap
    // between paragraphs.
    blockOf({"     It has been decided to apply to the", "     citizens the provisions of the law for",
             "     the protection of labour, and also to", "     encourage those who want to leave", "", "",
             "Five days after the issue of this note the press", "",
             "both here and abroad carried stories to the effect", "",
             "that the government had begun to talk with others", "", "about their going"});
    const std::string plain = text(OutputFormat::ByteText);
    // "effect" and "that" belong to one sentence, so only a line end may stand between them, with
    // or without a carriage return.
    EXPECT_TRUE(std::regex_search(plain, std::regex("effect\r?\nthat"))) << plain;
}

TEST_F(SpokenLines, LoseOnlyDirtBesideThem) {
    // The dash stands at column 0 and the words at column 5 with or without it, so the lines
    // differ by the dash alone.
    const std::string goesOn = "the other bank of the river, where", item = "-    " + goesOn, plain = "     " + goesOn;
    const struct {
        std::vector<std::string> lines;
        int score, dashes;
    } cases[] = {{{plain, plain, item, plain, plain}, 400, 0},
                 {{plain, plain, item, plain, plain}, 600, 1},
                 {{plain, item, plain, plain, plain, plain, plain, item}, 400, 2},
                 {{item, plain, plain, plain, plain}, 400, 1}};
    for (const auto& [lines, score, dashes] : cases) {
        // Has to be set before blockOf, which gives the score to words that are just a dash.
        scoreOfDashes = score;
        blockOf(lines);
        // The sentence has no dash of its own, so each one counted stood beside a line.
        EXPECT_EQ(std::ranges::count(text(OutputFormat::ByteText), '-'), dashes) << lines.size();
    }
}

// Numbers are labels, and so are marks at the start of a text or in a list.
TEST_F(SpokenLines, LoseMarksBesideTheMiddleOfASentence) {
    // The sentence begins with a small letter and breaks off after "where", so any line of it
    // reads as the middle of something.
    const std::string goesOn = "the other bank of the river, where", prose = "     " + goesOn, item = "     bread";
    // A slash far from such a line is dropped on either side. It stays when only one blank parts
    // it from the words, when the line begins with a capital, or when the lines around are short
    // items of a list; the number 1 stays in any case here.
    const struct {
        std::string others, line;
        int signs;
    } cases[] = {{prose, "/    " + goesOn, 0}, {prose, prose + "     /", 0}, {prose, "/ " + goesOn, 1},
                 {prose, "1    " + goesOn, 1}, {prose, "/    The river", 1}, {item, "/    butter", 1}};
    for (const auto& [others, line, signs] : cases) {
        // The line in question is the third of six, so the start of the text cannot speak for its
        // mark.
        blockOf({others, others, line, others, others, others});
        const std::string written = text(OutputFormat::ByteText);
        // Neither sign occurs in the wording itself, so the count tells whether the mark was kept.
        EXPECT_EQ(std::ranges::count_if(written, [](char c) { return c == '/' || c == '1'; }), signs) << line;
    }
}
