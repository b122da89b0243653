/*
 * Checks the reader that turns the engine's page text into letters, and the word check that
 * follows it. The page text is a run of bracketed records with plain characters between them; the
 * helpers below build it, and read wraps it in a head and an end mark. The page's image takes part
 * as well, because leaders and hyphens get their places from its ink. The last tests feed damaged
 * text and try the word check on its own.
 */
#include "bridge/letters/PageLetters.h"
#include "host/CodePages.h"
#include "host/HostSettings.h"
#include "host/Utf8.h"
#include "tools/Ink.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

using namespace hostara;

namespace {

// 254 dpi: a tenth of a millimetre is one pixel.
class PageLettersTest : public testing::Test {
protected:
    PageLettersTest() {
        // 400 pixels need 50 bytes; rows are 52 long, a multiple of four.
        BitImage image{400, 200, 254, 254, 52, 1, std::vector<uint8_t>(52 * 200)};
        page_ = newPage(std::move(image));
        Zone zone;
        zone.box = {0, 0, 400, 200};
        page_->zones = {zone};
    }
    ~PageLettersTest() override { deletePage(page_); }

    void paint(int left, int top, int right, int bottom) {
        // The right column and the bottom row belong to the painted box.
        for (int y = top; y <= bottom; ++y)
            for (int x = left; x <= right; ++x) setInk(page_->image, x, y);
    }

    LetterContainer read(const std::string& body) {
        LetterContainer letters;
        // The record that ends the page is added here, so a body holds nothing but lines.
        EXPECT_TRUE(ParseTAVO(head + body + "[Z", CodePage::Western, page_, letters));
        return letters;
    }

    static constexpr const char* head = "[a\"TAVO.12.0\";e;\"QVX12.6f\"][p;1;P;0;N;400;200;254;254;0;0;0;0;0;0;0]"
                                        "[f;1;\"Times\";B;s;2000;V;42;0;0;12;0][t;7;0;0;0;C;\"\";\"\";\"\";0;0]";
    Page* page_;
};

// A word with boxes 10 wide and 2 apart, standing on row 59.
std::string word(const std::string& text, int left) {
    std::string records;
    for (const char c : text) {
        // A bracket opens a record, so one that is meant as a letter is written twice.
        records += "[q;80][Y;" + std::to_string(left) + ";40;" + std::to_string(left + 9) + ";59]" +
                   (c == '[' ? "[[" : std::string(1, c));
        left += 12;
    }
    return records;
}

constexpr const char* line = "[s;7;10;0;0;59;V;1;0;0]";
constexpr const char* lineEnd = "[y;0;0;0;0;x]";

}

TEST_F(PageLettersTest, GivesLettersWithAllThatIsKnownOfThem) {
    // The first line has a doubled bracket, a word gap and a byte of the Western code page for é.
    // The second has a box whose character was not read.
    LetterContainer letters = read(line + word("a[", 20) + "[h;0;0;0;1;0]" + word("]", 60) +
                                   "[q;445][Y;80;40;89;59]\xE9" + lineEnd + line + "[Y;20;40;29;59][E" + lineEnd);
    // The unread character comes out as U+FFFD. Spaces and line ends are in the text but are not
    // letters, hence five letters below.
    EXPECT_EQ(letters.text(), u"a[ ]é\n\uFFFD\n");
    const auto all = letters.letters();
    ASSERT_EQ(all.size(), 5u);
    EXPECT_EQ(all[0].left, 20);
    // Boxes include their last column and row: 20 to 29 is 10 wide, 40 to 59 is 20 high. The
    // baseline is the row below the box, 60.
    EXPECT_EQ(all[0].width, 10);
    EXPECT_EQ(all[0].height, 20);
    EXPECT_EQ(all[0].baseline, 60);
    EXPECT_EQ(all[0].size, 42);
    EXPECT_EQ(all[0].style,
              unsigned(LetterStyle::Variable | LetterStyle::Bold | LetterStyle::Upright | LetterStyle::Sans));
    EXPECT_EQ(all[0].doubt, 100);
    // The fourth letter has 445 in its q record where the others have 80, and half their doubt.
    EXPECT_EQ(all[3].doubt, 50);
    EXPECT_EQ(all[4].doubt, unreadDoubt);
    // The gap record behind the second letter marks it as the end of a word.
    EXPECT_TRUE(all[1].flags & LetterFlag::EndsWord);
}

TEST_F(PageLettersTest, PassesOverRecordsThatSayNothingOfLetters) {
    // A closing bracket within quotes does not end a record. If it did, the "a" behind it would
    // turn up as a letter.
    for (const char* record : {"[z;1;\"]a\";2;3]", "[X"})
        EXPECT_EQ(read(line + word("a", 20) + record + word("b", 32) + lineEnd).text(), u"ab\n") << record;
}

TEST_F(PageLettersTest, KeepsTheSpaceBetweenTouchingWords) {
    // The second box begins at 28, before the first ends at 29. The space must come from the gap
    // record, as the boxes show none.
    EXPECT_EQ(read(line + word("a", 20) + "[h;0;0;0;1;0]" + word("b", 28) + lineEnd).text(), u"a b\n");
}

TEST_F(PageLettersTest, MeasuresLeadersAndHyphensInTheImage) {
    // Five dots, each 3 by 3 pixels, stand at columns 60, 70, 80, 90 and 100.
    for (int x = 60; x < 110; x += 10) paint(x, 57, x + 2, 59);
    const std::string leader = "[l;\".\";50;60;5;0;0]";
    LetterContainer dots = read(line + word("a", 20) + leader + word("7", 130) + lineEnd);
    EXPECT_EQ(dots.text(), u"a ..... 7\n");
    // The record names column 50, but the first dot is placed where its ink begins, at 60.
    EXPECT_EQ(dots.letters()[1].left, 60);
    EXPECT_EQ(dots.letters()[1].width, 3);
    EXPECT_EQ(dots.letters()[1].top, 57);

    // Nothing is painted from column 200 on, so this leader gives no dots and only the space is
    // left.
    const std::string blankLeader = "[l;\".\";200;60;5;0;0]";
    EXPECT_EQ(read(line + word("a", 20) + blankLeader + word("7", 130) + lineEnd).text(), u"a 7\n");

    // The hyphen's record has no box at all. Its place, 7 wide and 2 high, can only come from this
    // ink, just right of the letter that ends at 29.
    paint(34, 50, 40, 51);
    LetterContainer hyphen = read(line + word("a", 20) + "[H" + lineEnd + line + word("b", 20) + lineEnd);
    EXPECT_EQ(hyphen.text(), u"a-\nb\n");
    EXPECT_EQ(hyphen.letters()[1].left, 34);
    EXPECT_EQ(hyphen.letters()[1].width, 7);
    EXPECT_EQ(hyphen.letters()[1].height, 2);
}

TEST_F(PageLettersTest, ReplacesTypographicCharacters) {
    // In the Western code page these bytes are an en dash, a closing single quote and an opening
    // double quote.
    const std::string signs = line + std::string("[Y;20;40;29;59]\x96[Y;40;40;49;59]\x92[Y;50;40;59;59]\x93") + lineEnd;
    LetterContainer letters = read(signs);
    EXPECT_EQ(letters.text(), u"-’“\n");
    // The dash becomes a plain hyphen, and the character that was really read is kept as an
    // alternative.
    EXPECT_EQ(letters.letters()[0].alternatives, std::vector<char16_t>{0x2013});
    // With the setting off the quotes become straight ones, and the curly forms move to the
    // alternatives.
    setSetting("typographic-quotes", "0");
    letters = read(signs);
    EXPECT_EQ(letters.text(), u"-'\"\n");
    EXPECT_EQ(letters.letters()[1].alternatives, std::vector<char16_t>{u'’'});
    // Settings are not part of the fixture, so the value is put back for the tests that follow.
    setSetting("typographic-quotes", "1");
}

// Bytes changed, cut out or doubled: whatever comes, the reader ends.
TEST_F(PageLettersTest, SurvivesDamagedPageText) {
    const std::string whole =
        head + (line + word("ab[c", 20) + "[H" + lineEnd + line + "[l;\".\";50;60;5;0;0]" + word("x", 100) + lineEnd) +
        "[Z";
    // The fixed seed gives the same damage in every run, so a failure can be repeated.
    std::mt19937 random(7);
    for (int round = 0; round < 100000; ++round) {
        std::string damaged = whole;
        for (int hits = 1 + int(random() % 4); hits > 0; --hits) {
            const size_t place = random() % damaged.size(),
                         length = std::min<size_t>(random() % 9, damaged.size() - place);
            switch (random() % 4) {
            case 0: damaged[place] = char(random()); break;
            case 1: damaged.erase(place, length); break;
            case 2: damaged.insert(place, damaged.substr(place, length)); break;
            // These are characters with a meaning in the format, so that brackets, quotes and
            // numbers break more often than random bytes would make them.
            case 3: damaged[place] = "[];\"-9"[random() % 6]; break;
            }
            // Cutting can empty the text, and the next hit would then divide by a size of zero.
            if (damaged.empty()) damaged = "[";
        }
        LetterContainer letters;
        // The result is ignored, since damaged text may be refused. Whatever letters were made by
        // then still go through the word check.
        ParseTAVO(damaged, CodePage::Western, page_, letters);
        checkWords(*page_, nullptr, letters.letters());
    }
}

namespace {

class FewWords : public WordChecker {
public:
    explicit FewWords(std::set<std::u16string> words) : words_(std::move(words)) {}
    // Stands in for a dictionary: 3 for a listed word and -1 for any other, compared letter by
    // letter without regard to page or language.
    int find(const Page&, int, std::u16string_view word) override {
        return words_.contains(std::u16string(word)) ? 3 : -1;
    }

private:
    std::set<std::u16string> words_;
};

// '|' is a hyphen that ends its line. A letter of a word that was found is a capital in the answer.
std::string checked(const std::string& text, WordChecker* checker) {
    LetterContainer letters;
    for (const char c : text) {
        Letter letter;
        letter.code = c == '|' ? u'-' : char16_t(c);
        letter.flags = c == '|' ? LetterFlag::EndsLine : 0;
        letters.addLetter(letter);
    }
    // The text must not be empty, as its last letter is marked as the end of the word.
    letters.letters().back().flags |= LetterFlag::EndsWord;
    checkWords(Page(), checker, letters.letters());
    std::string answer;
    // The doubt of a letter also carries a flag for words that were not confirmed. Letters without
    // it are written as capitals; hyphens and '|' look the same either way.
    for (size_t i = 0; i < text.size(); ++i)
        answer += letters.letters()[i].doubt & unconfirmedWord ? text[i] : char(std::toupper(text[i]));
    return answer;
}

}

TEST(WordCheck, SplitsWordsAtHyphens) {
    FewWords words({u"well", u"recognition", u"co-op", u"-known"});
    EXPECT_EQ(checked("well", &words), "WELL");
    EXPECT_EQ(checked("wel", &words), "wel");
    // A hyphen at a line end may vanish: the two parts are found as "recognition".
    EXPECT_EQ(checked("recog|nition", &words), "RECOG|NITION");
    // Here the hyphen has to stay, since only "co-op" is listed.
    EXPECT_EQ(checked("co|op", &words), "CO|OP");
    // Parts are judged one by one when the whole is unknown, so "made" alone stays unconfirmed.
    EXPECT_EQ(checked("well-made", &words), "WELL-made");
    // The second part is found together with the hyphen before it, as "-known".
    EXPECT_EQ(checked("well-known", &words), "WELL-KNOWN");
    EXPECT_EQ(checked("anything", nullptr), "ANYTHING");
    // Without a checker words count as confirmed, but not one of 128 letters.
    EXPECT_EQ(checked(std::string(128, 'a'), nullptr), std::string(128, 'a'));
}
