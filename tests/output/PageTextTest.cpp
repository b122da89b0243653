/*
 * Pages are made up from words at known places, sent through the engine and read back from the
 * text it gives, so that letters, boxes and layout can be compared with what was put in. Zones or
 * tables are added first, since a line is started in a zone by its number; then recognise or
 * emitPageRecords fills the page model, and text writes it in the format asked for. Random pages
 * check letters in bulk, and small ones check single cases of layout.
 */
#include "control/EngineApi.h"
#include "engine/EngineResult.h"
#include "engine/Interaction.h"
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "format/FormatRecords.h"
#include "format/LineWalkers.h"
#include "host/CodePages.h"
#include "host/Utf8.h"
#include "output/GrammarReader.h"
#include "output/MarkupReader.h"
#include "output/OutputFormat.h"
#include "output/records/PageRecords.h"
#include "tools/Ink.h"
#include "tools/PageSession.h"

#include <algorithm>
#include <random>

using namespace hostara;

namespace {

// What one letter must come back as. Entries stand in reading order, with unread letters but
// without blanks, so that index i matches the i-th letter read.
struct ExpectedLetter {
    uint8_t code;
    Box box;
    int doubt, font;
    bool isUnderlined;
};

// Pages of random words, with all that page text must quote, in several zones.
class RandomPage {
public:
    // Everything is drawn from the seed, so a failing page can be made again from its number. Base
    // rows start at 200 and 1100 in the first two zones; six lines, 60 apart, reach 500 and 1400,
    // inside the zones that the tests add.
    RandomPage(unsigned seed, const std::vector<int>& zones) : random_(seed) {
        for (int number = 1; number <= 3; number++) {
            FontRecord& font = words.fonts[number] = {};
            font.capHeight.mean = 20 + 10 * number;
            font.charWidth = 2000;
            font.size = 8 + number;
            font.flags = number == 2 ? FontFlag::Bold : FontFlag::Italic | FontFlag::Serif;
        }
        for (size_t zone = 0; zone < zones.size(); zone++) {
            const int lineCount = 1 + below(6);
            for (int line = 0; line < lineCount; line++) addLine(zones[zone], 200 + int(zone) * 900 + line * 60);
        }
    }

    MadeUpWords words;
    std::vector<ExpectedLetter> letters;
    std::u16string text;

private:
    int below(int limit) { return int(random_() % unsigned(limit)); }

    // Expects one blank between words however wide the gap is, and nothing for a leader. The
    // longest line, six words of seven letters with five leaders between them, moves left to 120 +
    // 6 * (140 + 44) + 5 * 75 = 1599; a last leader ends at 1659, still before the zone's edge at
    // 1900.
    void addLine(int zone, int baseRow) {
        words.startLine(zone, baseRow);
        const int wordCount = 1 + below(6);
        int left = 120;
        for (int word = 0; word < wordCount; word++) {
            if (word > 0 && below(6) == 0) {
                words.addLeader('.', left, left + 60);
                left += 75;
            }
            if (word > 0) text += u' ';
            left = addWord(left, baseRow, word == 0) + 5 + below(40);
        }
        if (below(6) == 0) words.addLeader('.', left, left + 60);
        text += u'\n';
    }

    // Adds the word to the page and its letters to what is expected, and returns the place one
    // step of 20 after the last letter's left edge.
    int addWord(int left, int baseRow, bool isFirst) {
        constexpr std::string_view characters = "[]\";_-,.|\\abcEYHZgs019\xE9\xC4\xB0(";
        const int score = below(1001), font = 1 + below(3), length = 1 + below(7);
        std::string word;
        // Seven draws in eight give a known character, the eighth an unread one. A line's first
        // letter is always known, as a zone with nothing read would yield no line.
        for (int i = 0; i < length; i++)
            word += below(8) || (isFirst && i == 0) ? characters[size_t(below(int(characters.size())))] : unreadLetter;
        WordChunk& chunk = words.addWord(word, left, score, font);
        const bool isUnderlined = below(3) == 0;
        if (isUnderlined) chunk.wordFlags |= Word::Underlined;
        for (const char letter : word) {
            // Doubt falls as the score rises: 80 or less gives 100, 445 gives 365 * 100 / 730 =
            // 50, and 810 or more gives 0. An unread letter has a fixed doubt whatever the score.
            const int doubt = letter == unreadLetter ? unreadDoubt : std::clamp((810 - score) * 100 / 730, 0, 100);
            // Both edges belong to the box, so a letter is 18 wide and 30 high.
            letters.push_back({uint8_t(letter),
                               {.left = left, .top = baseRow - 29, .right = left + 17, .bottom = baseRow},
                               doubt,
                               font,
                               isUnderlined});
            left += 20;
            char16_t code = unreadCharacter;
            if (letter != unreadLetter) toUnicode(CodePage::Western, uint8_t(letter), code);
            text += code;
        }
        return left;
    }

    std::mt19937 random_;
};

}

// Wide gaps have several.
static std::u16string withSingleBlanks(std::u16string text) {
    // Only two blanks count as equal, so a run of them shrinks to one while doubled letters stay.
    const auto areBlanks = [](char16_t a, char16_t b) { return a == u' ' && b == u' '; };
    text.erase(std::ranges::unique(text, areBlanks).begin(), text.end());
    return text;
}

// Two readers take the same text apart: lettersOf for sizes, doubts and styles, readLetters for
// codes and underlines, and both for places.
TEST_F(PageSession, EveryLetterArrivesOnceWithAllThatIsKnownOfIt) {
    const std::vector<int> zones{addZone(100, 100, 1900, 900), addZone(100, 1000, 1900, 1800)};
    for (unsigned seed = 0; seed < 500; seed++) {
        RandomPage random(seed, zones);
        recognise(random.words);
        const std::string pageText = text();
        LetterContainer read = lettersOf(pageText);
        ASSERT_EQ(withSingleBlanks(read.text()), random.text) << seed << pageText;
        const std::vector<ReadLetter> readAgain = readLetters(pageText);
        ASSERT_EQ(readAgain.size(), random.letters.size());
        for (size_t i = 0; i < random.letters.size(); i++) {
            const ExpectedLetter& expected = random.letters[i];
            const Letter& letter = read.letters()[i];
            const FontRecord& font = random.words.fonts[expected.font];
            EXPECT_EQ(readAgain[i].code, expected.code);
            EXPECT_EQ(readAgain[i].box.left, expected.box.left);
            EXPECT_EQ(readAgain[i].box.bottom, expected.box.bottom);
            // An underscore is not reported as underlined, even in an underlined word.
            EXPECT_EQ(readAgain[i].isUnderlined, expected.isUnderlined && expected.code != '_');
            EXPECT_EQ(letter.left, expected.box.left);
            EXPECT_EQ(letter.top, expected.box.top);
            EXPECT_EQ(letter.width, 18);
            EXPECT_EQ(letter.height, 30);
            EXPECT_EQ(letter.doubt, expected.doubt);
            // The fonts' cap heights are 30, 40 and 50, so a tolerance of 1 cannot confuse them.
            EXPECT_NEAR(letter.size, font.capHeight.mean, 1);
            EXPECT_EQ((letter.style & LetterStyle::Bold) != 0, (font.flags & FontFlag::Bold) != 0);
        }
        // The checks in the loop go on after a failure, so all that is wrong with a page is
        // reported before the run ends.
        if (HasFailure()) FAIL() << "page " << seed << pageText;
    }
}

// A hyphen that only divides a word at the line's end has no letter of its own in the model.
TEST_F(PageSession, SoftHyphensAndLeadersAreMeasuredInTheImage) {
    const int zone = addZone(100, 100, 1900, 900);
    const auto paint = [this](int left, int right, int top, int bottom) {
        for (int y = top; y <= bottom; y++)
            for (int x = left; x <= right; x++) setInk(page->image, x, y);
    };
    // Five dots, 4 by 4, at 200, 220, 240, 260 and 280 stand on the first line's base row, within
    // the leader from 200 to 299.
    for (int x = 200; x < 300; x += 20) paint(x, x + 3, 197, 200);
    // A bar behind "re", 172 - 164 + 1 = 9 wide. The hyphen in the text must have these edges.
    paint(164, 172, 245, 247);
    MadeUpWords words;
    words.startLine(zone, 200);
    words.addWord("ab", 120);
    words.addLeader('.', 200, 299);
    words.addWord("7", 320);
    words.startLine(zone, 260);
    words.addWord("re\xAD", 120);
    words.startLine(zone, 320);
    words.addWord("ad", 120);
    recognise(words);
    LetterContainer letters = lettersOf(text());
    EXPECT_EQ(letters.text(), u"ab ..... 7\nre-\nad\n");
    // Blanks are not counted among the letters, so 2 is the first dot and 10 the hyphen.
    EXPECT_EQ(letters.letters()[2].left, 200);
    EXPECT_EQ(letters.letters()[10].left, 164);
    EXPECT_EQ(letters.letters()[10].width, 9);
}

// The host is given the same letters as often as it asks.
TEST_F(PageSession, EveryFormOfTheTextHasTheSameLetters) {
    const std::vector<int> zones{addZone(100, 100, 1900, 900), addZone(100, 1000, 1900, 1800)};
    const auto lettersIn = [](const std::string& pageText) {
        std::string codes;
        for (const ReadLetter& letter : readLetters(pageText)) codes += char(letter.code);
        return codes;
    };
    const auto withoutWhiteAndDots = [](std::string text) {
        std::erase_if(text, [](char c) { return c == ' ' || c == '\n' || c == '.'; });
        return text;
    };
    const auto inWesternBytes = [](const std::string& utf8) {
        std::string bytes;
        for (const char16_t character : fromUtf8(utf8))
            if (uint8_t code; fromUnicode(character, CodePage::Western, code)) bytes += char(code);
        return bytes;
    };
    for (unsigned seed = 0; seed < 100; seed++) {
        RandomPage random(seed, zones);
        emitPageRecords(random.words);
        std::string expected;
        for (const ExpectedLetter& letter : random.letters) expected += char(letter.code);
        // Form 3 is taken before the page text is prepared, forms 1 and 4 after it. Form 1 is
        // asked for twice because writing it must not use it up.
        EXPECT_EQ(lettersIn(text(3)), expected);
        ASSERT_EQ(D_PreparePageText(), 0);
        EXPECT_EQ(lettersIn(text(1)), expected);
        EXPECT_EQ(lettersIn(text(1)), expected);
        EXPECT_EQ(lettersIn(text(4)), expected);
        // Texts for people show leaders as dots.
        std::ranges::replace(expected, unreadLetter, '~');
        // Dots of words go as well, since once written they look like a leader's. No random word
        // draws a tilde as a known character, so a tilde here stands for an unread letter.
        std::erase(expected, '.');
        EXPECT_EQ(withoutWhiteAndDots(text(OutputFormat::ByteText)), expected);
        const ReadMarkup html = readMarkup(text(OutputFormat::Html));
        EXPECT_EQ(html.fault, "");
        EXPECT_EQ(withoutWhiteAndDots(inWesternBytes(html.text)), expected);
        if (HasFailure()) FAIL() << "page " << seed;
    }
}

// The capital and "hen" are separate words at 120 and 150, yet the flags on the first join them
// without a blank; "in" keeps its own.
TEST_F(PageSession, ADropCapitalJoinsItsWord) {
    const int zone = addZone(100, 100, 1900, 900);
    MadeUpWords words;
    words.startLine(zone, 200);
    words.addWord("W", 120).passFlags = Pass::DropCapital | Pass::JoinedToCapital;
    words.addWord("hen", 150);
    words.addWord("in", 240);
    recognise(words);
    EXPECT_EQ(lettersOf(text()).text(), u"When in\n");
}

TEST_F(PageSession, PicturesAreNamedWithTheirPlaces) {
    const std::string name = "the \"Ship\"";
    const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = Select::Picture},
                                 {.id = ObjectAttribute::Order, .value = 4},
                                 {.id = ObjectAttribute::Name, .length = int(name.size()), .pointer = name.data()}};
    Outline place;
    place.rects = {{.left = 300, .top = 600, .right = 900, .bottom = 1200}};
    const int picture = D_CreateRegion(Select::NewHandle, entries, &place);
    MadeUpWords words;
    words.startLine(addZone(100, 100, 1900, 500), 200);
    words.addWord("text", 120);
    emitPageRecords(words);
    const BlockSelection itself{picture, 2};
    for (const int format :
         {OutputFormat::ShortTaggedText, OutputFormat::TaggedText, OutputFormat::FormattedTaggedText}) {
        if (format == OutputFormat::TaggedText) D_PreparePageText(); // the short form is had before
        // Without a choice the selection is empty and the picture keeps its order, 4; chosen alone
        // it becomes 1. At 300 dots to the inch its edges 300, 600, 900 and 1200 are 254, 508, 762
        // and 1016 tenths of a millimetre.
        for (const bool isChosen : {false, true}) {
            const std::vector<TextRecord> records = readRecords(text(format, {&itself, size_t(isChosen)}));
            const auto found = std::ranges::find(records, 'x', &TextRecord::tag);
            ASSERT_NE(found, records.end()) << format;
            EXPECT_EQ(found->fields,
                      (std::vector<std::string>{std::to_string(picture), isChosen ? "1" : "4", "1", "254", "508", "762",
                                                "1016", name, "254", "508", "762", "1016"}));
        }
    }
}

// Specks in a picture are no text.
TEST_F(PageSession, AZoneWithoutAnyReadingHasNoLine) {
    const int zone = addZone(100, 100, 1900, 900);
    MadeUpWords words;
    words.startLine(zone, 200);
    words.addWord(std::string(3, unreadLetter), 120);
    recognise(words);
    EXPECT_EQ(lettersOf(text()).text(), u"");
    EXPECT_EQ(words.released, 1);
}

// The base row gives 600 * 254 / 300 = 508. The boxes reach down to 609, which would give 515, so
// the baseline must not be taken from them.
TEST_F(PageSession, LettersMayHangBelowTheirLine) {
    MadeUpWords words;
    words.startLine(addZone(100, 100, 1900, 900), 600);
    WordChunk& word = words.addWord("gyp", 200);
    word.line->box.bottom = word.box.bottom = 609;
    for (SChunk* chunk = word.schunks; chunk; chunk = chunk->next) chunk->box.bottom = 609;
    emitPageRecords(words);
    EXPECT_EQ(Out_PageModel().blocks.first->lines.first->baseline, 508); // tenths of a millimetre
}

TEST_F(PageSession, AStopEndsItsTextAtTheNextBlock) {
    // Static, so that the hook can count in it without capturing anything.
    static int reports;
    const int zones[] = {addZone(100, 100, 1900, 500), addZone(100, 600, 1900, 900), addZone(100, 1000, 1900, 1900)};
    IoCallbacks full{};
    full.isFull = [](void*) { return 1; };
    for (const int format : {OutputFormat::Utf16Text, OutputFormat::Html, OutputFormat::HtmlPlaced}) {
        MadeUpWords words;
        for (const int zone : zones) {
            words.startLine(zone, Obj_At(zone)->outline.box.top + 100);
            words.addWord("text", 120);
        }
        recognise(words);
        reports = 0;
        Eng_SetInteractionHook([](Interaction) {
            // The stop is asked for at the second report, and the count must stay at 2 though a
            // third zone is waiting.
            if (++reports == 2) D_Interrupt();
        });
        EXPECT_EQ(D_GetPageText(full, format, 1), Result::NoPageText) << format;
        EXPECT_EQ(reports, 2) << format;
        // Taken out again so that it cannot interrupt recognise in the next round.
        Eng_SetInteractionHook(nullptr);
    }
}

// The columns are hung into the model by hand.
TEST_F(PageSession, ATableAtTheEndOfABlockIsWritten) {
    const int zone = addZone(100, 100, 1900, 900);
    MadeUpWords words;
    words.startLine(zone, 200);
    words.addWord("text", 120);
    for (int row = 0; row < 2; row++) {
        words.startLine(zone, 260 + 60 * row);
        words.addWord("a", 120);
        words.addWord("12", 900);
    }
    recognise(words);
    TextBlockRecord& block = *Out_PageModel().blocks.first;
    TabSet& table = *Fa_NewTabSet();
    // The table takes the last two lines and leaves "text" before it. Its second column starts
    // where the gap in its first line ends, so the entries agree with the markup.
    table.firstLine = block.lines.first->next;
    table.lastLine = block.lines.last;
    const int secondColumn = table.firstLine->markup.first->gapRight;
    table.entries = {{.left = block.lines.first->left, .right = 600, .alignment = TabAlignment::Left},
                     {.left = secondColumn, .right = 1200, .gapFlags = GapFlag::Tab, .alignment = TabAlignment::Left}};
    block.tabSets = Fa_NewTabSetArray();
    block.tabSets->sets = {&table};
    // Running to the end of the list fits only because the table closes the block; lines after it
    // would be marked too.
    for (PageLine* line = table.firstLine; line; line = line->next) {
        line->formatFlags |= FormatFlag::NotText;
        line->markup.first->gapFlags = GapFlag::Tab;
    }
    // A word's last dots become the leader of the column behind them, in this form only.
    table.entries[1].leader[0] = 'a';
    // Written only for its effect: this form may take the "a" of each row as a leader, and the
    // texts after it must still have that letter.
    text(4);
    const std::string pageText = text();
    EXPECT_EQ(readMarkup(text(OutputFormat::Html)).elements, "div p table col col tr td td tr td td");
    // From the edge of "a", 120 + 18 = 138, to 900 are 762 dots, or 645 tenths of a millimetre.
    // One blank takes 25.4 of these, so 25 fit; each division drops its remainder.
    constexpr int blanks = (900 - 138) * 254 / 300 * 100 / 2540;
    LetterContainer letters = lettersOf(pageText);
    EXPECT_EQ(letters.text(),
              u"text\na" + std::u16string(blanks, u' ') + u"12\na" + std::u16string(blanks, u' ') + u"12\n");
    for (const TextRecord& record : readRecords(pageText)) {
        const bool startsTableLine = record.tag == 's' && record.fields[5] == "t";
        EXPECT_TRUE(!startsTableLine || record.fields[8] == "1");
        EXPECT_TRUE(record.tag != 'h' || record.fields[4] == "1");
    }
}

TEST_F(PageSession, ARuledTableIsWrittenCellByCell) {
    // Three column edges and three row edges make four cells. The last word, "d", stands at row
    // 200 + 200 * 1 = 400 and left 200 + 500 * 1 = 700.
    const int table = addTable({100, 600, 1100}, {100, 300, 500});
    MadeUpWords words;
    for (int cell = 0; cell < 4; cell++) {
        words.startLine(table, 200 + 200 * (cell / 2));
        words.addWord(std::string(1, char('a' + cell)), 200 + 500 * (cell % 2));
    }
    emitPageRecords(words);
    std::string shortLetters;
    for (const ReadLetter& letter : readLetters(text(OutputFormat::ShortTaggedText))) shortLetters += char(letter.code);
    EXPECT_EQ(shortLetters, "abcd");
    ASSERT_EQ(D_PreparePageText(), 0);
    const std::string pageText = text();
    const std::vector<TextRecord> records = readRecords(pageText);
    // The string fixes the order of all records: o comes once for each of the two rows, n once for
    // each of the four cells.
    EXPECT_EQ(tagsOf(records), "adptttttfeOXjoneOscbyneOscbyoneOscbyneOscbyAg") << pageText;
    const auto firstRow = std::ranges::find(records, 'o', &TextRecord::tag);
    EXPECT_EQ(firstRow->fields, (std::vector<std::string>{"0", "1101", "1100"}));
    EXPECT_EQ(lettersOf(pageText).text(), u"a\nb\nc\nd\n");
    EXPECT_EQ(text(OutputFormat::ByteText), "a                             b\nc                             d\n\n");
    const ReadMarkup html = readMarkup(text(OutputFormat::Html));
    // Each cell has a paragraph of its own here, unlike the cells of the table made from tabs.
    EXPECT_EQ(html.elements, "div table col col tr td p td p tr td p td p");
    const std::string pdf = text(OutputFormat::Pdf);
    size_t sides = 0; // as the cells have them: two in the upper row, one in the lower
    // In PDF the operator l draws a line to a point, so each hit is one side: 2 * 2 + 2 * 1 = 6.
    // Stepping one past a hit lets the search move on.
    for (size_t place = 0; (place = pdf.find(" l\n", place)) != pdf.npos; ++place) ++sides;
    EXPECT_EQ(sides, 6U) << pdf;
    const BlockSelection firstCell{Out_PageModel().blocks.first->next->objectId, 1};
    const std::string tags = tagsOf(readRecords(text(1, {&firstCell, 1})));
    // A cell chosen alone is written without the other three, but the closing records still come.
    EXPECT_EQ(std::ranges::count(tags, 'e'), 1) << tags;
    EXPECT_TRUE(tags.ends_with("Ag")) << tags;
}

// "Turn over" below the last answer is no part of the question's first line.
TEST_F(PageSession, WhatStandsAtTheFootOfACellIsWrittenThere) {
    // One row of two tall cells: "a" stands at the top of the first, "b" 400 lower in the second.
    // They must not share a line, and "b" keeps its column.
    const int table = addTable({100, 600, 1100}, {100, 700});
    MadeUpWords words;
    for (int line = 0; line < 2; line++) {
        words.startLine(table, 200 + 400 * line);
        words.addWord(std::string(1, char('a' + line)), 200 + 500 * line);
    }
    emitPageRecords(words);
    ASSERT_EQ(D_PreparePageText(), 0);
    EXPECT_EQ(text(OutputFormat::ByteText), "a\n                              b\n\n");
}

TEST_F(PageSession, AWordBesideAllCellsIsWrittenInTheNearest) {
    const int table = addTable({100, 600, 1100}, {100, 300});
    MadeUpWords words;
    // The words stand at 200, 700 and 1200, but the table ends at 1100. The third goes to the
    // right-hand cell and follows "b" on its line.
    words.startLine(table, 200);
    for (int word = 0; word < 3; word++) words.addWord(std::string(1, char('a' + word)), 200 + 500 * word);
    recognise(words);
    EXPECT_EQ(text(OutputFormat::ByteText), "a                             b                             c\n\n");
}
