/*
 * Writes language files into memory, loads them and asks the character tables and lexicons what
 * arrived. Good files must load whole; wrong or cut ones must be refused and must not keep a good
 * one from loading next. The loaded languages are state shared by the whole engine, so the fixture
 * starts and shuts them down around each test, and tests that load in a loop unload after each
 * round.
 */
#include "KnowledgeWriter.h"

#include "classify/languages/CharLookups.h"
#include "classify/languages/CharTables.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/LanguageSets.h"
#include "classify/languages/LexiconConstants.h"
#include "classify/languages/Lexicons.h"
#include "engine/EngineState.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace {

std::vector<CharInfo> alphabet() {
    std::vector<CharInfo> records;
    for (int code = 'a'; code <= 'z'; ++code) records.push_back({.code = code, .flags = Char::Small | Char::Enabled});
    return records;
}

Bytes smallLanguage() {
    LexiconWriter lexicon;
    for (const char* word : {"letter", "letters", "later", "a"}) lexicon.add(word, 6);
    return languageFile(1, characterSection(alphabet()), lexicon);
}

// The stream is a temporary and lives until the call returns. A good file gives 1 here, a cut one
// a negative number.
int load(const Bytes& file) { return Lang_LoadLanguageFile(MemoryStream(file)); }

// Follows the word letter by letter and then asks whether a word ends there: where only "letter"
// is stored, "lett" has a path but no category.
bool holds(const LexiconHandle& lexicon, const std::string& word) {
    LexCursor cursor = lexicon.words;
    for (const char character : word)
        if (!Lex_StepChar(uint8_t(character), cursor)) return false;
    return Lex_WordCategories(cursor) != 0;
}

class Languages : public testing::Test {
protected:
    void SetUp() override { Lang_Startup(); }
    void TearDown() override { Lang_Shutdown(); }
};

TEST_F(Languages, LoadsWhatALanguageFileHolds) {
    ASSERT_EQ(load(smallLanguage()), 1);
    EXPECT_TRUE(Lang_CharHasFlags('e', Char::Small));
    EXPECT_FALSE(Lang_CharIsEnabled('E'));
    EXPECT_EQ(Lang_GetSubstitutes().size(), 6u);
    EXPECT_EQ(Lang_LexiconConstants().decimalMark(), '.');
    EXPECT_TRUE(Lex_FindInWordList("dummy"));
    EXPECT_EQ(Eng_GetState(State::HasLexicon), 1);
    Lang_UnloadLanguages();
    EXPECT_FALSE(Lang_CharIsKnown('e'));
    EXPECT_EQ(Eng_GetState(State::HasLexicon), 0);
}

TEST_F(Languages, FindsExactlyItsWords) {
    std::mt19937 random(7);
    const auto randomWord = [&] {
        std::string word;
        // Lengths 1 to 6 from five letters: with only 5 possible words of one letter and 25 of
        // two, the random words below hit the lexicon as well as miss it.
        for (size_t length = 1 + random() % 6; word.size() < length;) word += char('a' + random() % 5);
        return word;
    };
    std::set<std::string> words;
    while (words.size() < 800) words.insert(randomWord());
    LexiconWriter writer;
    for (const std::string& word : words) writer.add(word, 6);
    for (const bool isDense : {false, true}) {
        writer.isDense = isDense;
        ASSERT_EQ(load(languageFile(1, characterSection(alphabet()), writer)), 1);
        const LexiconHandle lexicon = *Lex_FindLexicon(1);
        for (const std::string& word : words) EXPECT_TRUE(holds(lexicon, word)) << word;
        for (int i = 0; i < 20000; ++i) {
            const std::string word = randomWord();
            EXPECT_EQ(holds(lexicon, word), words.contains(word)) << word;
        }
        // No word begins with f, so its place in the dense list holds zeros.
        EXPECT_FALSE(holds(lexicon, "fa"));
        Lang_UnloadLanguages();
    }
}

TEST_F(Languages, MayHaveAnyNumberOfWordsWithTheSameFirstLetter) {
    LexiconWriter writer;
    writer.isInPlace = true;
    // 676 words of 103 letters. Written in place, they put about 71,000 bytes between a and b in
    // the first list, more than 16 bits can count.
    for (char second = 'a'; second <= 'z'; ++second)
        for (char third = 'a'; third <= 'z'; ++third)
            writer.add(std::string{'a', second, third} + std::string(100, 'a'), 6);
    writer.add("b", 6);
    ASSERT_EQ(load(languageFile(1, characterSection(alphabet()), writer)), 1);
    EXPECT_TRUE(holds(*Lex_FindLexicon(1), "b"));
}

TEST_F(Languages, TellsWhatIsWrongWithAFileAndLoadsTheRightOneAfterwards) {
    const Bytes good = smallLanguage();
    Bytes foreign = good, wrongSection = good, wrongVersion = good;
    LexiconWriter lexicon;
    lexicon.add("a", 6);
    // Byte 7 ends the second number of the header, 125; byte 27 is the letter s that opens the
    // first section; byte 28 is that section's leading 2.
    foreign[7] = 124;
    wrongSection[27] = 't';
    wrongVersion[28] = 1;
    const std::pair<const char*, Bytes> cases[] = {
        {"empty", {}},
        {"a shape file's header", foreign},
        {"only the header", Bytes(good.begin(), good.begin() + 24)},
        {"a section of shape files", wrongSection},
        {"characters of another version", wrongVersion},
        {"only the lexicons", languageHeader(1) + lexiconSection(1, lexicon)}};
    for (const auto& [name, file] : cases) {
        EXPECT_EQ(load(file), KnowledgeError::BadFile) << name;
        EXPECT_EQ(Eng_GetState(State::HasLexicon), 0) << name;
        EXPECT_EQ(load(good), 1) << "after " << name;
        Lang_UnloadLanguages();
    }
}

TEST_F(Languages, SurvivesDamagedFiles) {
    const Bytes good = smallLanguage();
    std::mt19937 random(3);
    for (int i = 0; i < 400; ++i) {
        Bytes damaged = good;
        const size_t place = random() % good.size();
        // Odd rounds cut the file, and a cut file must fail. Even rounds change one byte, which
        // may do no harm, so their result is left open and the lookups below only have to come to
        // an end.
        if (i % 2)
            damaged.resize(place);
        else
            damaged[place] = uint8_t(random());
        const int result = load(damaged);
        if (i % 2) {
            EXPECT_LT(result, 0) << "cut at " << place;
        }
        for (const LexiconHandle& lexicon : Lex_AllLexicons())
            for (const char* word : {"letters", "latter", "quorvex", "zz"}) holds(lexicon, word);
        Lang_UnloadLanguages();
    }
    EXPECT_EQ(load(good), 1);
}

// There is no unload between the two, so the second load meets a language that is already there.
TEST_F(Languages, ReadsASecondFileOfTheSameLanguageToItsEnd) {
    ASSERT_EQ(load(smallLanguage()), 1);
    EXPECT_EQ(load(smallLanguage()), 1);
}

}
