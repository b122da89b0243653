/*
 * Builds a small language file in memory and checks which words the lexicon accepts and which
 * readings it moves to the top. Each test makes a word of chunks with ranked readings. It passes
 * the word either to Lex_CheckWordCopy, which returns flags and leaves the word's own flags alone,
 * or to Lex_PassWordCheck, which writes flags and the new order of readings into the word.
 */
#include "KnowledgeWriter.h"

#include "classify/languages/CharLookups.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/LanguageSets.h"
#include "classify/languages/Lexicons.h"
#include "classify/languages/WordVerification.h"
#include "engine/EngineState.h"
#include "engine/Memory.h"
#include "engine/ObjectTable.h"
#include "text/ReadingList.h"
#include "text/SChunk.h"
#include "text/WordChunk.h"

#include <gtest/gtest.h>

#include <array>
#include <deque>

namespace {

// These are bit numbers, so a category is compared as a shift: lettor has 1 << 19.
constexpr int word = 6, numeric = 1, lastResort = 19, ifListed = 24; // bits of the lexicon's categories

std::vector<CharInfo> characters() {
    std::vector<CharInfo> records;
    const auto add = [&](int code, uint32_t flags) {
        // Setting bit 0x20 turns A, 0x41, into a, 0x61; small letters, digits, dot and hyphen have
        // it already and stay as they are. Only o gets TopX, so even a counts as TopCap here.
        records.push_back({.code = code,
                           .flags = flags | Char::Enabled,
                           .shapeClass = uint32_t(code == 'o' ? Shape::TopX : Shape::TopCap),
                           .caselessCode = uint8_t(code | 0x20)});
    };
    for (int code = 'a'; code <= 'z'; ++code) add(code, Char::Small);
    for (int code = 'A'; code <= 'Z'; ++code) add(code, Char::Capital);
    for (int code = '0'; code <= '9'; ++code) add(code, Char::Digit | Char::Numeric);
    add('.', Char::ClosesWord | Char::Leader | Char::Sign);
    add('-', Char::InsideWord | Char::Hyphen | Char::Sign);
    return records;
}

struct Reading {
    const char* name;
    int score;
};

// A word whose chunks each have some readings, best first.
struct TestWord : WordChunk {
    // Deques, because chunks and guesses are linked by address and emplace_back on a deque leaves
    // earlier elements where they are. A copied word would still point into the chunks of the
    // first, so words are built in place.
    std::deque<SChunk> chunks;
    std::deque<Guess> readings;

    explicit TestWord(const std::vector<std::vector<Reading>>& content) : WordChunk{} {
        // Points at the link to fill next, at first the word's own, then that of the last chunk,
        // so the start of the chain needs no case of its own.
        SChunk** nextChunk = &schunks;
        for (const std::vector<Reading>& ofChunk : content) {
            *nextChunk = &chunks.emplace_back();
            Guess** next = &chunks.back().guesses;
            for (const Reading& reading : ofChunk) {
                *next = &readings.emplace_back(Guess{.score = reading.score});
                // The letters are copied, so the names passed in need not outlive the constructor,
                // but they must fit the name field.
                std::strcpy(reinterpret_cast<char*>((*next)->name), reading.name);
                next = &(*next)->next;
            }
            nextChunk = &chunks.back().next;
        }
    }
    std::string text() const {
        // Takes the top reading of each chunk, so every chunk needs at least one.
        std::string all;
        for (const SChunk& chunk : chunks) all += reinterpret_cast<const char*>(chunk.guesses->name);
        return all;
    }
};

TestWord plainWord(const std::string& letters) {
    std::vector<std::vector<Reading>> content;
    // Holds the letters while the readings point to them; a vector could move its strings as it
    // grows and spoil the earlier pointers.
    std::deque<std::string> names;
    for (const char letter : letters) content.push_back({{names.emplace_back(1, letter).c_str(), 900}});
    return TestWord(content);
}

class WordVerification : public testing::Test {
protected:
    void SetUp() override {
        Lang_Startup();
        LexiconWriter lexicon;
        for (const char* entry : {"letter", "lake", "dewitt", "time", "a", "lo", "quorvix"}) lexicon.add(entry, word);
        lexicon.add("1984", numeric);
        lexicon.add("lettor", lastResort);
        for (const char* entry : {"dummy", "tummy"}) lexicon.add(entry, ifListed); // the file's list has the first
        ASSERT_EQ(Lang_LoadLanguageFile(MemoryStream(languageFile(1, characterSection(characters()), lexicon))), 1);
        // The specification names the set, the region names the specification, and choosing the
        // lexicons starts from the region, so each step needs the number the one before returned.
        const int set = Lang_RegisterLanguageSet(std::array{1});
        const int spec =
            Lang_RegisterCharSetSpec(std::array{SpecEntry{SpecKind::LanguageSet, set}}, LexiconMode::OfLanguages);
        Obj_CreateTable();
        region = Obj_SetAttr(Select::NewHandle, ObjectAttribute::CharSetSpec, spec);
        ASSERT_TRUE(Lex_SelectRegionLexicons(region));
    }
    void TearDown() override { Lang_Shutdown(); }

    int region = 0;
};

TEST_F(WordVerification, TellsWordsOfTheLexiconFromOthers) {
    // The visit matters: leTter is a weak find at first and a full one on the last visit, and 1984
    // is weak at first and numeric when seen again. 1985 is not listed, yet it earns MaybeNumeric.
    const struct {
        const char* text;
        Visit visit;
        uint32_t flags;
    } cases[] = {{"letter", Visit::First, Pass::InLexicon}, {"Letter", Visit::First, Pass::InLexicon},
                 {"LETTER", Visit::First, Pass::InLexicon}, {"leTter", Visit::First, Pass::FoundWeakly},
                 {"leTter", Visit::Last, Pass::InLexicon},  {"lettre", Visit::Last, 0},
                 {"1984", Visit::First, Pass::FoundWeakly}, {"1984", Visit::Again, Pass::InLexicon | Pass::Numeric},
                 {"1985", Visit::Again, Pass::MaybeNumeric}};
    for (const auto& [text, visit, flags] : cases) {
        const TestWord word = plainWord(text);
        EXPECT_EQ(Lex_CheckWordCopy(&word, visit), flags | Pass::LexiconDone) << text << " on visit " << int(visit);
        EXPECT_EQ(word.passFlags, 0u);
    }
}

TEST_F(WordVerification, SomeWordsCountOnlyOnConditions) {
    // lettor is found and gets its category, but not the flag of a known word; tummy gets no
    // category at all.
    const struct {
        const char* text;
        int category;
        bool isKnown;
    } cases[] = {{"lettor", 1 << lastResort, false}, {"dummy", 1 << ifListed, true}, {"tummy", 0, false}};
    for (const auto& [text, category, isKnown] : cases) {
        TestWord word = plainWord(text);
        word.region = region;
        WordChunk* checked = &word;
        Lex_PassWordCheck(checked, Visit::Last);
        EXPECT_EQ(word.lexiconCategories, category) << text;
        EXPECT_EQ(bool(word.passFlags & Pass::InLexicon), isKnown) << text;
    }
}

TEST_F(WordVerification, PutsTheFoundReadingsOnTop) {
    // The best readings spell lolcc; lake needs the second reading of three chunks.
    TestWord word({{{"l", 900}}, {{"o", 800}, {"a", 700}}, {{"lc", 600}, {"k", 590}}, {{"c", 900}, {"e", 880}}});
    WordChunk* holder = &word;
    Lex_PassWordCheck(holder, Visit::First);
    EXPECT_TRUE(word.passFlags & Pass::InLexicon);
    EXPECT_EQ(word.text(), "lake");
    // The reading moved up takes the score of the one it passed: a had 700 and now has 800.
    EXPECT_EQ(word.chunks[1].guesses->score, 800);
}

// The writer lists "quorvex" beside the lexicon, as abbreviations are.
TEST_F(WordVerification, AnAbbreviationThatFitsIsNoOtherWord) {
    // Both spellings are known, so the better reading has to stay, though the other is only 50
    // behind.
    for (const auto& [best, second] : {std::pair("e", "i"), {"i", "e"}}) {
        TestWord word({{{"q", 900}},
                       {{"u", 900}},
                       {{"o", 900}},
                       {{"r", 900}},
                       {{"v", 900}},
                       {{best, 900}, {second, 850}},
                       {{"x", 900}}});
        word.region = region;
        WordChunk* holder = &word;
        Lex_PassWordCheck(holder, Visit::Again);
        EXPECT_TRUE(word.passFlags & Pass::InLexicon);
        EXPECT_EQ(word.text(), std::string("quorv") + best + "x");
    }
}

// A clear letter speaks against a number, but not one that looks like a digit.
TEST_F(WordVerification, StrokesBesideDigitsAreDigits) {
    for (const auto& [letter, text] : {std::pair("l", "1984"), {"I", "1984"}, {"T", "T984"}}) {
        TestWord word({{{letter, 664}, {"1", 413}}, {{"9", 900}}, {{"8", 900}}, {{"4", 900}}});
        WordChunk* holder = &word;
        Lex_PassWordCheck(holder, Visit::Last);
        EXPECT_EQ(word.text(), text);
    }
}

// As tall as a stroke beside it, a ring is no o.
TEST_F(WordVerification, TallRingsAreZeros) {
    // With its top at 10 the ring is lower than the stroke, and lo stands. With both tops at 0 the
    // digits win, although they score 2 and 4 points less.
    for (const auto& [top, text] : {std::pair(10, "lo"), {0, "10"}}) {
        TestWord word({{{"l", 900}, {"1", 898}}, {{"o", 900}, {"0", 896}}});
        word.chunks[0].box = {.left = 0, .top = 0, .right = 9, .bottom = 29};
        word.chunks[1].box = {.left = 12, .top = top, .right = 29, .bottom = 29};
        WordChunk* holder = &word;
        Lex_PassWordCheck(holder, Visit::Last);
        EXPECT_EQ(word.text(), text);
    }
}

// A reading that stands in for another one says nothing about the next chunk.
TEST_F(WordVerification, SubstitutedReadingsLoseNoLetter) {
    // tire is not in the lexicon and time is, so m has to be taken from one point behind.
    TestWord word({{{"t", 900}}, {{"i", 900}}, {{"r", 800}, {"m", 799}}, {{"e", 900}}});
    word.chunks[2].guesses->next->evidence = Evidence::Substituted;
    WordChunk* holder = &word;
    Lex_PassWordCheck(holder, Visit::Last);
    EXPECT_EQ(word.text(), "time");
}

TEST_F(WordVerification, KnowsNamesOfTwoParts) {
    uint32_t flags = 0;
    // The lexicon has dewitt in small letters. The last visit raises no flag for the capital
    // inside, while Visit::Again reports a fault of case.
    const TestWord name = plainWord("DeWitt");
    Lex_CheckWordCopy(&name, Visit::Last, nullptr, &flags);
    EXPECT_EQ(flags, 0u);
    Lex_CheckWordCopy(&name, Visit::Again, nullptr, &flags);
    EXPECT_TRUE(flags & LexFlag::CaseFault);
}

TEST_F(WordVerification, LeavesLongOrUnreadWordsAlone) {
    // Both words come back with LexiconDone alone. The unread one would be found if it had its
    // reading, since a is in the lexicon.
    const TestWord tooLong = plainWord(std::string(70, 'a'));
    TestWord unread = plainWord("a");
    unread.chunks[0].guesses = nullptr;
    EXPECT_EQ(Lex_CheckWordCopy(&tooLong, Visit::Last), Pass::LexiconDone);
    EXPECT_EQ(Lex_CheckWordCopy(&unread, Visit::Last), Pass::LexiconDone);
}

TEST_F(WordVerification, PrefersTheLeaderInALineOfDots) {
    TestWord word({{{"r", 900}, {"l", 800}, {".", 700}}});
    word.wordFlags = Word::Leader;
    WordChunk* holder = &word;
    Lex_PassWordCheck(holder, Visit::First);
    EXPECT_EQ(word.text(), ".");
    // The scores 900 and 800 come out 201 lower, which puts the first one below the dot's 700 and
    // keeps the 100 between them.
    EXPECT_EQ(word.chunks[0].guesses->next->score, 699);
    EXPECT_EQ(word.chunks[0].guesses->next->next->score, 599);
}

TEST_F(WordVerification, WithoutALexiconEveryWordCounts) {
    // Choosing again after unloading leaves the region without a lexicon. The check on a copy then
    // returns no flag, not even LexiconDone, while the pass marks the word as found.
    Lang_UnloadLanguages();
    Lex_SelectRegionLexicons(region);
    TestWord word = plainWord("xqz");
    EXPECT_EQ(Lex_CheckWordCopy(&word, Visit::First), 0u);
    WordChunk* holder = &word;
    Lex_PassWordCheck(holder, Visit::First);
    EXPECT_EQ(word.passFlags, uint32_t(Pass::LexiconDone | Pass::InLexicon));
}

}
