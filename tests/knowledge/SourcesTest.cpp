// What the maker of the knowledge files does with its sources.

#include "AffixDictionary.h"
#include "LetterPress.h"
#include "WordLexicon.h"
#include "WordList.h"
#include "bridge/module/ByteStreams.h"
#include "classify/languages/LexiconFile.h"
#include "tools/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>

namespace {

using namespace maker;

class Sources : public testing::Test {
protected:
    // The stream is a temporary that closes at the end of its statement, so the content is on disk
    // before the path is returned. Binary mode keeps the bytes as they are given.
    std::string write(const std::string& name, const std::string& content) {
        std::ofstream(folder / name, std::ios::binary) << content;
        return folder / name;
    }

    TemporaryFolder folder;
};

// An empty answer means that the source was accepted. Exceptions other than runtime errors pass
// through and fail the test.
std::string complaintAbout(const WordSource& source) {
    Language language{"test", 1, Script::Western};
    language.wordLists = {source};
    try {
        readWords(language);
    } catch (const std::runtime_error& error) {
        return error.what();
    }
    return "";
}

TEST_F(Sources, ThatAreDamagedAreNamed) {
    // 20000 lines of 5 bytes make 100000 bytes. The first 5000 of them, 1000 words, are refused as
    // too short, while the whole is accepted below under the name "sound".
    std::string words;
    for (int i = 0; i < 20000; ++i) words += "word\n";
    // "binary" ends in two lead bytes without what must follow them in UTF-8. "stems.dic" has the
    // very content that passes as "sound", so there the name decides.
    const struct {
        std::string name, content;
    } cases[] = {
        {"short", words.substr(0, 5000)}, {"binary", words + "\xC3\xC3\n"}, {"empty", ""}, {"stems.dic", words}};
    for (const auto& [name, content] : cases) {
        const std::string path = write(name, content), complaint = complaintAbout({path});
        EXPECT_NE(complaint.find(path), std::string::npos) << complaint;
        EXPECT_NE(complaint.find("damaged"), std::string::npos) << complaint;
    }
    EXPECT_NE(complaintAbout({folder / "none"}).find("is missing"), std::string::npos);
    EXPECT_EQ(complaintAbout({write("sound", words)}), "");

    const std::string font = write("font.ttf", words);
    EXPECT_THROW(LetterPress({FontUse::Train, Strokes::Serif, false, font}), std::runtime_error);
}

TEST_F(Sources, DictionariesOfStemsSpellOutTheirForms) {
    // S turns city into cities, as a t stands before the y, but day into days, as an a does. The Y
    // of both P and S lets them combine, which gives unties. N keeps form itself out and leaves
    // formation, and X bars bad with its forms.
    write("d.aff", "SET UTF-8\nFORBIDDENWORD X\nNEEDAFFIX N\n"
                   "PFX P Y 1\nPFX P 0 un .\n"
                   "SFX S Y 3\nSFX S y ies [^aeiou]y\nSFX S 0 s [aeiou]y\nSFX S 0 s [^y]\n"
                   "SFX T N 1\nSFX T 0 ation .\n");
    // The first line is the number of entries. Only this path is passed on, so d.aff has to be
    // found by its name beside it.
    const std::string path = write("d.dic", "6\nday/S\ncity/S\ntie/SP\nform/NT\nbad/XS\nüber\n");
    const auto sorted = [&](AffixUse use) {
        std::vector<std::u32string> words = readAffixDictionary(path, use);
        std::ranges::sort(words);
        return words;
    };
    EXPECT_EQ(sorted(AffixUse::All), (std::vector<std::u32string>{U"cities", U"city", U"day", U"days", U"formation",
                                                                  U"tie", U"ties", U"untie", U"unties", U"über"}));
    // The short use drops formation and unties, but keeps untie and cities, which have one short
    // affix each.
    EXPECT_EQ(sorted(AffixUse::Short),
              (std::vector<std::u32string>{U"cities", U"city", U"day", U"days", U"tie", U"ties", U"untie", U"über"}));
}

// No word of the list has the j of "j'ai".
TEST_F(Sources, ShortListsKeepTheirWords) {
    Language language{"test", 1, Script::Western};
    // The l makes "l'cf" a word although the list has only "cf".
    language.shortenedWords = U"j l";
    CIoFileObj file;
    ASSERT_TRUE(file.Open(write("words", wordLexicon(language, {U"Mlle", U"cf"})), FileMode::Read));
    KnowledgeReader reader(*file.callbacks());
    const std::unique_ptr<LexiconFile> lexicon = Lex_ReadBlockFile(reader);
    LexCursor start;
    // The check for null must come first, as the lexicon is dereferenced after it.
    ASSERT_TRUE(lexicon && Lex_GetEntryCursor(start, 0, *lexicon));
    for (const char* word : {"Mlle", "cf", "l'cf"}) EXPECT_TRUE(Lex_IsWord(word, start)) << word;
}

}
