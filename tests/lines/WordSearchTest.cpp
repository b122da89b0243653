// Doubtful words go to a partner outside, and his answer to the word's chunks.

#include "lines/search/WordSearch.h"
#include "bridge/WordSearchPartner.h"
#include "lines/MadeLine.h"

#include <set>
#include <string>
#include <string_view>

namespace {

struct FewWords final : hostara::WordChecker {
    const std::set<std::u16string_view> known{u"summer", u"harbour", u"letter", u"latter"};
    int find(const hostara::Page&, int, std::u16string_view word) override { return known.contains(word) ? 0 : -1; }
};

class WordSearching : public MadeLine {
protected:
    std::string searched(const std::string& text, uint32_t passFlags = 0) {
        newLine();
        Wd_SearchWord(*addWord(text, 100, passFlags));
        return this->text();
    }
};

}

TEST_F(WordSearching, AnswersFitOntoTheChunks) {
    WordChunk* word = addWord("surnme?", 100);
    const Box box = word->box;
    ASSERT_TRUE(Wd_ApplySearchAnswer(*word, "summer"));
    EXPECT_EQ(text(), "summer");
    EXPECT_EQ(Wc_CountSChunks(word), 6);
    Wc_BoxFromSChunks(word);
    EXPECT_EQ(word->box.right, box.right);

    for (const std::string& misfit : {std::string(), std::string("s"), std::string(1000, 's')})
        EXPECT_FALSE(Wd_ApplySearchAnswer(*word, misfit)) << misfit.size();
    EXPECT_EQ(text(), "summer");
    EXPECT_FALSE(Wd_BuildWordString(*addWord(std::string(101, 'a'), 300)));
}

TEST_F(WordSearching, DictionariesMendOneLookAlike) {
    EXPECT_EQ(searched("surnmer"), "surnmer"); // nobody is asked
    FewWords words;
    const hostara::Page page{};
    const WordSearchPartner partner(page, &words);
    EXPECT_EQ(searched("sumrner"), "summer");
    EXPECT_EQ(searched("\"harbcur,"), "\"harbcur,"); // c and u are not alike
    EXPECT_EQ(searched("\"hsrbour,"), "\"harbour,");
    EXPECT_EQ(searched("lotter"), "lotter"); // like two words
    EXPECT_EQ(searched("letter"), "letter");
    EXPECT_EQ(searched("sumrner", Pass::InLexicon), "sumrner");
}
