// The files that the build has made, read by the engine.

#include "bridge/module/ByteStreams.h"
#include "classify/languages/CharLookups.h"
#include "classify/languages/CharsetTableFile.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/LanguageSets.h"
#include "classify/languages/Lexicons.h"
#include "classify/templates/ShapeTemplates.h"
#include "engine/EngineState.h"

#include <gtest/gtest.h>

namespace {

// Starts and shuts down the language engine around each test. The file is a member, so that the
// callbacks handed out by open still have it while a loader reads.
class KnowledgeFiles : public testing::Test {
protected:
    void SetUp() override { Lang_Startup(); }
    void TearDown() override { Lang_Shutdown(); }

    // A missing file is reported but doesn't end the test here, as ASSERT can't be used in a
    // function that returns a value. There is one file object, so a further call opens the next
    // file in the same place.
    const IoCallbacks& open(const std::string& name) {
        EXPECT_TRUE(file.Open(std::string(KNOWLEDGE_DIR) + "/" + name, FileMode::Read)) << name << " is not built";
        return *file.callbacks();
    }
    CIoFileObj file;
};

// Being able to step through the text isn't enough. "wher" can be followed as the start of
// "where", and only its lack of categories tells that it is no word.
bool isWord(const LexiconHandle& lexicon, std::string_view text) {
    LexCursor cursor = lexicon.words;
    for (const char character : text)
        if (!Lex_StepChar(uint8_t(character), cursor)) return false;
    return Lex_WordCategories(cursor) != 0;
}

TEST_F(KnowledgeFiles, BringTheLettersAndWordsOfTheirLanguages) {
    struct Case {
        const char* file;
        int language;
        std::vector<std::string> words, others;
    };
    // The texts are in the page's codes. A hex escape takes in all hex digits after it, so \xFC
    // has to end its literal before the b of "ber".
    const Case cases[] = {
        {"english.lng",
         1,
         {"the", "The", "THE", "recognise", "recognize", "don't", "(where",
          "\x93"
          "where\x94",
          "where.\x94", "where,", "well-known", "a"},
         {"hte", "whree", "wher", "thequick", "xq", "ln", "the.quick"}},
        {"german.lng",
         2,
         {"\xFC"
          "ber",
          "\xDC"
          "ber",
          "Stra\xDF"
          "e",
          "\x84"
          "Haus\x93"},
         {"ueberr", "Strass\xDF", "hausx"}},
    };
    for (const Case& one : cases) {
        // A language file answers with the number of its language, where a shape file answers 0.
        // German is loaded on top of English, with no unloading between them.
        ASSERT_EQ(Lang_LoadLanguageFile(open(one.file)), one.language) << one.file;
        const LexiconHandle* lexicon = Lex_FindLexicon(one.language);
        ASSERT_NE(lexicon, nullptr);
        for (const std::string& word : one.words) EXPECT_TRUE(isWord(*lexicon, word)) << one.file << ": " << word;
        for (const std::string& word : one.others) EXPECT_FALSE(isWord(*lexicon, word)) << one.file << ": " << word;
        for (const char letter : std::string_view("azAZ09.,-'"))
            EXPECT_TRUE(Lang_CharIsEnabled(uint8_t(letter))) << letter;
        EXPECT_EQ(Lang_OtherCaseChar('a'), 'A');
        EXPECT_FALSE(Lang_GetSubstitutes().empty());
    }
}

TEST_F(KnowledgeFiles, BringLetterShapes) {
    ASSERT_EQ(Lang_LoadShapeFile(open("latin1.shp")), 0);
    for (int table = 0; table < TemplateTable::Count; ++table)
        EXPECT_GT(shapeTemplates(table).templates.size(), 3000u) << table;
    // No language file is loaded in this test, so the numbers must have their lexicon without one.
    EXPECT_NE(Lex_FindLexicon(LexiconId::Numbers), nullptr);
}

TEST_F(KnowledgeFiles, ListTheLettersOfLanguagesWithoutAFile) {
    ASSERT_EQ(Lang_ReadCharsetTable(open("charsettable.chr")), 0);
    for (int language : {37, 40, 49, 38, 66}) {
        const std::vector<uint8_t> letters = Lang_GetCharsetLists(language).letters;
        EXPECT_TRUE(std::ranges::count(letters, 'a')) << language;
        EXPECT_GT(letters.size(), 60u) << language;
    }
    // Keeps the flag from staying set for a later test in the same process.
    Eng_ClearFlags(Engine::HasCharsets);
}

}
