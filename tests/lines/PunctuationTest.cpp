/*
 * Runs the punctuation pass, and the zone estimates that judge marks by their height, over lines
 * made by hand and compares the text that results. A typical test builds a line, changes boxes or
 * adds strokes, runs the pass and reads text(). Page lore, stroke lists, rulings and the quotation
 * marks of the language outlive newLine, so a test with several lines must clear what the next one
 * should not meet. Codes such as 0x91 to 0x94 are quotation marks of Windows-1252.
 */
#include "classify/KnowledgeWriter.h"
#include "classify/languages/KnowledgeFile.h"
#include "engine/Memory.h"
#include "engine/RuleLists.h"
#include "engine/Rulings.h"
#include "fragments/ScanFragment.h"
#include "lines/MadeLine.h"
#include "lines/PageLore.h"
#include "lines/chunking/TwinMarks.h"
#include "lines/flow/LaterPasses.h"
#include "lines/heights/LineZonePass.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"

namespace {

class Punctuation : public MadeLine {
protected:
    std::string corrected(const std::vector<std::string>& words) {
        newLine();
        int left = 100;
        for (const std::string& word : words) left = addWord(word, left)->box.right + letterWidth;
        Ln_PunctuationPass(*line);
        return text();
    }
};

// Of a language: opening and closing, single and double.
void useMarks(std::initializer_list<int> quotationMarks) {
    // Each field is a decimal number written as text: '.' goes in as 46, ',' as 44. With four
    // marks six fields are filled, and resize pads the section to 23 fields of 16 bytes.
    Bytes constants = ::text(std::to_string('.'), 16) + ::text(std::to_string(','), 16);
    for (const int mark : quotationMarks) constants = constants + ::text(std::to_string(mark), 16);
    constants.resize(23 * 16);
    MemoryStream stream(constants);
    KnowledgeReader reader(stream);
    ASSERT_EQ(Kf_LoadSectionQ(reader), 0);
}

void addStroke(int left, int right, int row) {
    // Ln_AddRule takes the segment into the stroke lists, which Ln_FreeRuleLists clears; the
    // caller keeps no pointer.
    RuleSegment* rule = Mem_New<RuleSegment>();
    *rule = {.x1 = left, .y1 = row, .x2 = right, .y2 = row, .thickness = 3};
    Ln_AddRule(rule);
}

}

TEST_F(Punctuation, QuotesTakeTheFormsOfTheLanguage) {
    // Three strokes before a word make a double mark with a single one inside it, and an unread
    // chunk stays as it is. Literals are split before A and B, which would otherwise count as
    // digits of the hex escape.
    const struct {
        std::string read, corrected;
    } cases[] = {
        {"\"So", "\x93So"},
        {"So.\"", "So.\x94"},
        {"''So''", "\x93So\x94"},
        {"'So'", "\x91So\x92"},
        {"it's", "it\x92s"},
        {"'''So", "\x93\x91So"},
        {"So\x82", "So,"},
        {"\"'So'\"", "\x93\x91So\x92\x94"},
        {"?So", "?So"},
        {"\"A\"/\"B\"", "\x93"
                        "A\x94/\x93"
                        "B\x94"},
    };
    for (const auto& c : cases) EXPECT_EQ(corrected({c.read}), c.corrected) << c.read;
}

// Spanish has «», but many a text has the marks of English.
TEST_F(Punctuation, StrokesAreNoAngles) {
    useMarks({0x91, 0x92, 0xAB, 0xBB});
    EXPECT_EQ(corrected({"\"So\""}), "\x93So\x94");
    EXPECT_EQ(corrected({"\xABSo\xBB"}), "\xABSo\xBB");
}

// A text in German or Danish may have the marks of English, and marks that open a word tell those that close another.
TEST_F(Punctuation, WordsCloseAsTheyOpen) {
    useMarks({0x82, 0x91, 0x84, 0x93});
    // The opening 0x93 belongs to the English pair, so the word behind closes with 0x94, not with
    // the 0x93 loaded for German.
    EXPECT_EQ(corrected({"\x91\x91So", "it''"}), "\x93So it\x94");
    EXPECT_EQ(corrected({",,So", "it''"}), "\x84So it\x93");
    EXPECT_EQ(corrected({"it's"}), "it\x92s") << "an apostrophe closes nothing";
    EXPECT_EQ(corrected({"5", "%,"}), "5 %,") << "no mark opens behind a sign";
    EXPECT_EQ(corrected({"(\x82\x82So", "it'')"}), "(\x84So it\x93)");
    // The stroke after Max comes before any opening mark and turns into an apostrophe; the last
    // one closes the 0x82 and becomes 0x91.
    EXPECT_EQ(corrected({"Max'", "hat", "\x82So", "it'"}), "Max\x92 hat \x82So it\x91");
    useMarks({0x92, 0x92, 0x94, 0x94});
    EXPECT_EQ(corrected({"''So", "it''"}), "\x94So it\x94");
    EXPECT_EQ(corrected({"\x91\x91So", "it''"}), "\x93So it\x94");
    useMarks({0x92, 0x92, 0x84, 0x94}); // Hungarian
    // The opening mark loaded here, 0x84, stands low; high strokes before a word open as 0x93
    // instead.
    EXPECT_EQ(corrected({"''So", "it''"}), "\x93So it\x94");
}

TEST_F(Punctuation, BothStrokesOfAMarkReadAlike) {
    newLine();
    WordChunk* word = addWord("~'So'?", 100); // the last one is a letter
    // The first stroke is unread and takes its reading from its neighbour; the last chunk has the
    // box of a letter and stays unread.
    readHighMarks(*word);
    EXPECT_EQ(text(), "''So'?");

    newLine();
    // The body is 20 rows high and starts at row 481, just beneath the stroke, which ends at 480.
    line->groupStats = {.valid = true, .baseRow = baseRow, .bodyHeight = 2 * letterHeight / 3};
    readHighMarks(*addWord("~So", 100));
    EXPECT_EQ(text(), "'So") << "before a word it is a mark, whatever it looks like";
}

TEST_F(Punctuation, StrokesThatTouchAreOneDoubleMark) {
    newLine();
    WordChunk* word = addWord("'So'", 100);
    word->schunks->box.right = word->schunks->box.left + 16;
    Ln_PunctuationPass(*line);
    EXPECT_EQ(text(), "\x93So\x92");

    newLine();
    SChunk* apostrophe = addWord("it's", 100)->schunks->next->next;
    apostrophe->box.left = apostrophe->box.right - 16;
    Ln_PunctuationPass(*line);
    EXPECT_EQ(text(), "it\x92s") << "between letters it is a fat apostrophe";
}

TEST_F(Punctuation, ALeaningApostropheIsOneStroke) {
    newLine();
    WordChunk* word = addWord("it's", 100);
    // The chunks are given a slant, for the 15 columns set below are then the lean of one stroke,
    // not two side by side.
    for (SChunk& chunk : chunksOf(*word)) chunk.guesses->codePair.slant = 1;
    SChunk& apostrophe = *word->schunks->next->next;
    apostrophe.box.right = apostrophe.box.left + 14;
    Ln_PunctuationPass(*line);
    EXPECT_EQ(text(), "it\x92s");
}

// The closing mark of "it," stands above the comma.
TEST_F(Punctuation, HalvesOfADoubleMarkStayTogether) {
    newLine();
    line->groupStats = {.valid = true, .baseRow = baseRow, .bodyHeight = line->metrics.charHeight};
    WordChunk* word = addWord("it", 100);
    ScanFragment comma{.box{.left = 150, .top = 496, .right = 156, .bottom = 506}};
    ScanFragment first{.box{.left = 153, .top = 462, .right = 159, .bottom = 473}};
    ScanFragment second{.box{.left = 162, .top = 462, .right = 168, .bottom = 473}};
    comma.next = &first;
    first.next = &second;
    word->fragments = &comma;
    // The comma covers columns 150 to 156 and reaches under the first stroke only, which starts at
    // 153; the second starts at 162.
    EXPECT_TRUE(isHalfOfDoubleMark(*word, first.box, comma));
    EXPECT_FALSE(isHalfOfDoubleMark(*word, first.box, second));
    comma.box.right = second.box.right; // as beneath the dots of an umlaut
    EXPECT_FALSE(isHalfOfDoubleMark(*word, first.box, comma));
    // The fragments live on the stack, so the word must let go of them before it is destroyed.
    word->fragments = nullptr;
}

TEST_F(Punctuation, RingsAroundASlashAreAPercentSign) {
    for (const char* read : {"5o/o", "5?/0", "5\xB0/?", "5?/?"}) {
        newLine();
        WordChunk* word = addWord(read, 100);
        SChunk &upper = *word->schunks->next, &slash = *upper.next, &lower = *slash.next;
        upper.box = {.left = 130, .top = 471, .right = 142, .bottom = 485};
        slash.box = {.left = 138, .top = 470, .right = 152, .bottom = 500};
        lower.box = {.left = 148, .top = 486, .right = 160, .bottom = 500};
        Ln_PunctuationPass(*line);
        // With both rings unread nothing tells a percent sign, and the text stays. std::string
        // makes this a comparison of characters, not of addresses.
        EXPECT_EQ(text(), read == std::string("5?/?") ? read : "5%");
    }
    EXPECT_EQ(corrected({"5o/o"}), "5o/o"); // as tall as the line
}

TEST_F(Punctuation, PointsOfASlantedColonStandApart) {
    for (const int rise : {0, 20}) {
        newLine();
        WordChunk* word = addWord("so.\xB7", 100);
        SChunk *point = lastChunk(*word), *stop = word->schunks->next->next;
        // addWord gives the middle dot a full letter box, so both dots are cut to 7 rows first; a
        // rise of 20 then puts the upper one at rows 474 to 480.
        for (SChunk* dot : {stop, point}) dot->box.top = dot->box.bottom - 6;
        point->box.top -= rise;
        point->box.bottom -= rise;
        Ln_PunctuationPass(*line);
        EXPECT_EQ(text(), rise ? "so:" : "so.\xB7");
    }
}

TEST_F(Punctuation, BordersOfCellsAreNoLinesToWriteOn) {
    for (const bool isCell : {false, true}) {
        newLine();
        const int right = addWord("Name", 100)->box.right, row = line->box.bottom;
        addStroke(right + 20, right + 220, row);
        // The word ends at 188 and the stroke runs from 208 to 408, so rulings at 200 and 418
        // enclose it like a cell.
        for (const int side : {right + 12, right + 230})
            if (isCell) Eng_AddVerticalRuling(row - 100, row + 100, side, 3);
        Ln_PunctuationPass(*line);
        EXPECT_EQ(text() == "Name", isCell);
        // Strokes and rulings would otherwise still lie there for the next round.
        Ln_FreeRuleLists();
        Eng_FreeRulings();
    }
}

TEST_F(Punctuation, UnderlinesInABoxBesideATextAreNoLinesToWriteOn) {
    const int right = addWord("Name", 100)->box.right;
    // Neither rectangle holds the stroke: the first ends at column 188, where the word ends, and
    // the second begins below row 550.
    Obj_At(region)->outline.rects = {{.left = 0, .top = 0, .right = right, .bottom = baseRow + 50},
                                     {.left = 0, .top = baseRow + 51, .right = 1999, .bottom = 999}};
    addStroke(right + 20, right + 220, baseRow);
    Ln_PunctuationPass(*line);
    EXPECT_EQ(text(), "Name");
}

TEST_F(Punctuation, SpecksBesideAnUnderlineDoNotWriteOnIt) {
    const int right = addWord("Name", 100)->box.right;
    addStroke(100, right, baseRow + 3);
    Ln_PunctuationPass(*line);
    // The stroke list is not cleared, so the underline of the first line is still there when the
    // speck, 200 columns to its right, is judged.
    newLine();
    addWord(".", right + 200);
    Ln_PunctuationPass(*line);
    EXPECT_EQ(text(), ".");
}

TEST_F(Punctuation, DashesAndSoftHyphens) {
    newLine();
    WordChunk* word = addWord("a---b-c", 100);
    // Each hyphen is stretched to touch the next chunk, so the three make one long stroke; the
    // loop ends at b.
    for (SChunk* chunk = word->schunks->next; chunk->guesses->name[0] == '-'; chunk = chunk->next)
        chunk->box.right = chunk->next->box.left - 1;
    Ln_PunctuationPass(*line);
    EXPECT_EQ(text(), "a\x97"
                      "b-c");

    // At the end of a line a hyphen after letters turns soft; after digits, or in a word found in
    // the lexicon, it stays hard.
    EXPECT_EQ(corrected({"a", "know-"}), "a know\xAD");
    EXPECT_EQ(corrected({"17-"}), "17-");
    newLine();
    addWord("well-", 100, Pass::InLexicon);
    Ln_PunctuationPass(*line);
    EXPECT_EQ(text(), "well-");

    for (const char* next : {"12", "l914", "Jones", "jones"}) {
        newLine();
        SChunk* hyphen = lastChunk(*addWord("Smith-", 100));
        Lex_SetGuessCode(hyphen->guesses, 0xAD);
        TextLine* above = line;
        newLine();
        addWord(next, 100);
        // The reading of the hyphen depends on the first word of the next line, so the lines must
        // be linked before the pass runs. Only jones keeps the soft hyphen; l914 starts with a
        // small letter too, but goes on in digits.
        above->next = line;
        Ln_PunctuationPass(*above);
        EXPECT_EQ(isReadAs(*hyphen, "-"), *next != 'j') << next;
    }
}

TEST_F(Punctuation, StrokesUnderWordsAndBetweenThem) {
    newLine();
    WordChunk *first = addWord("one", 100), *second = addWord("two", 200), *third = addWord("three", 300);
    addStroke(100, second->box.right, baseRow + 6);
    Ln_PunctuationPass(*line);
    EXPECT_TRUE(first->wordFlags & Word::Underlined);
    EXPECT_TRUE(second->wordFlags & Word::Underlined);
    EXPECT_FALSE(third->wordFlags & Word::Underlined);
    Ln_FreeRuleLists();

    newLine();
    WordChunk* ruledOff = addWord("any", 100);
    ruledOff->baseRow = baseRow;
    ruledOff->box.bottom += letterHeight / 3;
    // Row 520, while the word itself reaches down to 510: too far below to be its underline.
    addStroke(100, ruledOff->box.right, baseRow + 2 * letterHeight / 3);
    Ln_PunctuationPass(*line);
    EXPECT_FALSE(ruledOff->wordFlags & Word::Underlined);
    Ln_FreeRuleLists();

    newLine();
    WordChunk* left = addWord("snake", 100);
    addWord("case", left->box.right + 2 * letterWidth);
    // Fills the gap from column 213 to 249 between the words, which then become one with an
    // underscore.
    addStroke(left->box.right + 2, left->box.right + 2 * letterWidth - 2, baseRow + 6);
    Ln_PunctuationPass(*line);
    EXPECT_EQ(text(), "snake_case");
    Ln_FreeRuleLists();

    newLine();
    WordChunk* label = addWord("Name:", 100);
    addStroke(label->box.right + letterWidth, label->box.right + letterWidth + 250, baseRow);
    Ln_PunctuationPass(*line);
    // The stroke of 250 columns becomes a word of ten underscores, and line->box has to grow to
    // include it.
    EXPECT_EQ(text(), "Name: __________");
    EXPECT_EQ(line->box.right, line->lastWord->box.right);
}

TEST_F(Punctuation, HeadsWithStrokesOfTheirOwnHaveNoBlanks) {
    newLine();
    const WordChunk *price = addWord("price", 400), *weight = addWord("weight", 700);
    for (const int left : {100, price->box.left, weight->box.left}) addStroke(left, left + 200, baseRow);
    Ln_PunctuationPass(*line);
    EXPECT_EQ(text(), "price weight");
}

TEST_F(Punctuation, CommasOfTypewritersHaveLongTails) {
    for (const int tail : {0, letterWidth}) {
        newLine();
        line->metrics.grid = {float(letterPitch), 0};
        SChunk& mark = *lastChunk(*addWord("names,", 100));
        // The top is set from the untouched bottom, giving 20 rows; the tail then adds 20 more
        // below the base row.
        mark.box.top = mark.box.bottom - letterWidth + 1;
        mark.box.bottom += tail;
        Ln_PunctuationPass(*line);
        EXPECT_EQ(text(), tail ? "names," : "names.");
    }
}

TEST_F(Punctuation, EmptyPlacesOfTypewritersPartWords) {
    for (const bool isLetterSpaced : {false, true}) {
        newLine();
        line->metrics.grid = {float(letterPitch), 0};
        line->metrics.isLetterSpaced = isLetterSpaced;
        WordChunk* word = addWord("agreat", 100);
        for (SChunk* chunk = word->schunks->next; chunk; chunk = chunk->next) {
            chunk->box.left += letterPitch;
            chunk->box.right += letterPitch;
        }
        Ln_PunctuationPass(*line);
        EXPECT_EQ(text(), isLetterSpaced ? "agreat" : "a great");
    }
}

TEST_F(Punctuation, PointsOfTypewritersAreThick) {
    WordChunk* word = addWord("common.", 100);
    SChunk* point = word->schunks;
    while (point->next) point = point->next;
    point->box.top = point->box.bottom - letterHeight / 2 + 1;
    LineZones zones;
    // Zones must be estimated before the penalties, which take them as input.
    Ln_EstimateZones(word, true, zones);
    Ln_ApplyZonePenalties(word, word->schunks, 100, zones, false, false);
    EXPECT_EQ(text(), "common.");
}

TEST_F(Punctuation, SmallLettersWithoutRoomHaveNoAccent) {
    for (const bool isTall : {false, true}) {
        newLine();
        WordChunk* word = addWord("hereon", 100);
        SChunk& letter = *word->schunks->next;
        if (isTall) letter.box.top -= letterHeight / 3;
        Lex_SetGuessCode(letter.guesses, 0xE9);
        LineZones zones;
        Ln_EstimateZones(word, true, zones);
        Ln_ApplyZonePenalties(word, word->schunks, 100, zones, false, false);
        EXPECT_EQ(text(), isTall ? "h\xE9reon" : "hereon");
    }
}

TEST_F(Punctuation, SlenderMarksThatHangAreCommas) {
    for (const int below : {0, 4}) {
        newLine();
        WordChunk* word = addWord("seen.", 100);
        SChunk& mark = *word->schunks->next->next->next->next;
        // From row 497 the mark is 4 rows tall when it ends on the base row, and 8 when it hangs.
        mark.box.top = baseRow - 3;
        mark.box.bottom = baseRow + below;
        Lex_InsertGuess(&mark, ",", nullptr, 680);
        LineZones zones;
        Ln_EstimateZones(word, true, zones);
        Ln_ApplyZonePenalties(word, word->schunks, 100, zones, false, false);
        EXPECT_EQ(text(), below ? "seen," : "seen.");
    }
}

// "U" and "u" are words of Dutch.
TEST_F(Punctuation, ALoneLetterIsAsTallAsItsCase) {
    newLine();
    WordChunk* word = addWord("U", addWord("Hence", 100)->box.right + letterWidth, Pass::InLexicon);
    addWord("harbour", word->box.right + letterWidth);
    for (WordChunk& other : wordsOf(*line))
        for (SChunk& chunk : chunksOf(other))
            if (std::strchr("aceonru", chunk.guesses->name[0])) chunk.box.top += letterHeight / 3;
    // Inserted after the loop, which looks at guesses->name and could otherwise shorten the U as a
    // small letter.
    Lex_InsertGuess(word->schunks, "u", nullptr, 702);
    Ln_ZonePass(word, Visit::Last);
    EXPECT_EQ(text(), "Hence U harbour");
}

TEST_F(Punctuation, OldFiguresHangButAreNotLowered) {
    for (const bool isSmall : {false, true}) {
        newLine();
        WordChunk* word = addWord("8858", 100);
        SChunk& five = *word->schunks->next->next;
        // The small figure covers rows 489 to 508, 20 in all; the other one keeps its 30, from 479
        // to 508.
        five.box.top += isSmall ? 18 : 8;
        five.box.bottom += 8;
        LineZones zones;
        Ln_EstimateZones(word, true, zones);
        EXPECT_EQ(bool(five.guesses->marks & Mark::Lowered), isSmall);
    }
}

TEST_F(Punctuation, ApostrophesBeforeWordsStayWhereMarksAreCurved) {
    EXPECT_EQ(corrected({"'80s"}), "\x91"
                                   "80s");
    // Curved marks on the line show that a straight stroke before 80s is an apostrophe; with
    // straight ones alone, as in the next case, it opens a quotation.
    EXPECT_EQ(corrected({"\x91\x91So", "'80s"}), "\x93So \x92"
                                                 "80s");
    EXPECT_EQ(corrected({"''So", "''So", "'80s"}), "\x93So \x93So \x91"
                                                   "80s");
    EXPECT_EQ(corrected({"'t", "'s-Hage", "'s"}), "\x92t \x92s-Hage \x92s"); // Dutch
    EXPECT_EQ(corrected({"'A", "''t"}), "\x91"
                                        "A \x93t");
}

// As in the manuals of commands, whose hyphens are minus signs
TEST_F(Punctuation, SomeWordsShowThatWideStrokesAreHyphens) {
    const auto read = [&](const char* letters) {
        newLine();
        // 18 columns, wide enough to pass for a dash between digits until the page has shown
        // otherwise.
        for (SChunk& chunk : chunksOf(*addWord(letters, 100)))
            if (isReadAs(chunk, "-")) chunk.box.right = chunk.box.left + letterWidth - 3;
        Ln_PunctuationPass(*line);
        return text();
    };
    const struct {
        const char* word;
        bool showsHyphen;
    } cases[] = {{"--All", true}, {"[-l", true},    {"-D", true},  {"-name", true}, {"out-of-date", true},
                 {"-So", false},  {"A-B-C", false}, {"-5", false}, {"1-2", false}};
    for (const auto& [word, showsHyphen] : cases) {
        // The lore is reset for each case, then the word is read for what it leaves there; the
        // second reading shows whether it left anything.
        pageLore() = {};
        read(word);
        EXPECT_EQ(read("1-2"), showsHyphen ? "1-2"
                                           : "1\x96"
                                             "2")
            << word;
    }
}

TEST_F(Punctuation, TheWidthOfAStrokeTellsTheDash) {
    LetterGrid grid{};
    int charWidth = letterWidth;
    // grid and charWidth are captured by reference, so the assignments further down change what
    // read does from there on.
    const auto read = [&](const char* letters, int width) {
        newLine();
        line->metrics.grid = grid;
        line->metrics.charWidth = charWidth;
        WordChunk* word = addWord(letters, 100);
        SChunk& stroke = word->schunks->next ? *word->schunks->next : *word->schunks;
        stroke.box.right = stroke.box.left + width - 1;
        Ln_PunctuationPass(*line);
        return text();
    };
    EXPECT_EQ(read("a-b", letterWidth / 2), "a-b");
    EXPECT_EQ(read("a-b", letterWidth), "a\x96"
                                        "b");
    EXPECT_EQ(read("a-b", 2 * letterWidth), "a\x97"
                                            "b");
    EXPECT_EQ(read("a-b", 5 * letterWidth / 6), "a-b");
    EXPECT_EQ(read("-", 5 * letterWidth / 6), "\x96");

    for (const int smallLetters : {0, letterWidth}) { // of the lines before, where it is alone in its cell
        pageLore().smallLetters = smallLetters;
        newLine();
        line->groupStats.isRowOfSigns = true;
        // The stroke gets 40 columns; without a letter width from earlier lines there is nothing
        // to measure it by, and it stays a hyphen.
        SChunk& stroke = *addWord("-", 100)->schunks;
        stroke.box.right = stroke.box.left + 2 * letterWidth - 1;
        Ln_PunctuationPass(*line);
        EXPECT_EQ(text(), smallLetters ? "\x97" : "-");
    }

    charWidth = letterHeight / 3; // most letters are as narrow as in "E-mail: bill.ill@illini.it"
    EXPECT_EQ(read("E-m", letterHeight / 2), "E-m");
    newLine();
    line->metrics.charWidth = charWidth;
    for (SChunk& chunk : chunksOf(*addWord("n-n", 100))) // an n may be much broader
        chunk.box.right = chunk.box.left + (isReadAs(chunk, "-") ? 16 : 24);
    Ln_PunctuationPass(*line);
    EXPECT_EQ(text(), "n-n");

    // The pitch is 26 columns, and charWidth is still 10. A stroke that fills the pitch is a dash
    // between digits, but not between letters.
    grid.pitch = 1.3F * float(letterWidth); // in "1945-02" the letters that tell their width are narrow
    EXPECT_EQ(read("5-0", letterWidth), "5-0");
    EXPECT_EQ(read("5-0", 4 * letterWidth / 3), "5\x97"
                                                "0");
    EXPECT_EQ(read("a-b", 6 * letterWidth / 5), "a-b");
    EXPECT_EQ(read("a-b", 4 * letterWidth / 3), "a-b"); // on such a typewriter
}

TEST_F(Punctuation, BehindAStopALowerMarkIsAComma) {
    for (const int lower : {0, 1}) {
        newLine();
        // One row is enough: the last point then ends at 501, below the stop before it at 500.
        lastChunk(*addWord("Co..", 100))->box.bottom += lower;
        Ln_PunctuationPass(*line);
        EXPECT_EQ(text(), lower ? "Co.," : "Co..");
    }
}
