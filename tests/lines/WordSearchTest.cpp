// Doubtful words are looked for in the lexicons and in a partner's list, and the ink decides.

#include "lines/search/WordSearch.h"
#include "bridge/WordSearchPartner.h"
#include "imaging/bitmap/ByteRaster.h"
#include "imaging/rects/BoxSize.h"
#include "lines/MadeLine.h"
#include "text/Ranges.h"

#include <algorithm>
#include <set>
#include <string>
#include <string_view>

namespace {

struct FewWords final : hostara::WordChecker {
    const std::set<std::u16string_view> known{u"Quorvos", u"Quorvas", u"lerrost"};
    int find(const hostara::Page&, int, std::u16string_view word) override { return known.contains(word) ? 0 : -1; }
};

class WordSearching : public MadeLine {
protected:
    void SetUp() override {
        MadeLine::SetUp();
        pictures.learn(*print("Quorvastel", "Quorvastel"));
        pictures.learn(*print("bucks", "bucks"));
    }

    // Every letter has a pattern of its own, so the ink shows what is printed, whatever was read.
    WordChunk* print(const std::string& printed, const std::string& read) {
        newLine();
        WordChunk* word = addWord(read, 100);
        auto letter = printed.begin();
        for (SChunk& chunk : chunksOf(*word)) {
            Sc_NewRaster(&chunk, Box_Width(chunk.box), Box_Height(chunk.box));
            uint32_t pattern = uint32_t(*letter++) * 2654435761u;
            for (uint8_t& pixel : chunk.raster->pixels) {
                pattern = pattern * 1664525u + 1013904223u;
                pixel = pattern >> 31;
            }
        }
        return word;
    }

    std::string searched(const std::string& printed, const std::string& read, int score = 700) {
        WordChunk* word = print(printed, read);
        for (SChunk& chunk : chunksOf(*word)) chunk.guesses->score = score;
        Wd_SearchWord(*word, pictures);
        return text();
    }

    LetterPictures pictures;
};

}

TEST_F(WordSearching, AnswersFitOntoTheChunks) {
    newLine();
    WordChunk* word = addWord("surnme?", 100);
    const Box box = word->box;
    ASSERT_TRUE(Wd_ApplySearchAnswer(word->schunks, nullptr, "summer"));
    EXPECT_EQ(text(), "summer");
    EXPECT_EQ(Wc_CountSChunks(word), 6);
    Wc_BoxFromSChunks(word);
    EXPECT_EQ(word->box.right, box.right);

    for (const std::string& misfit : {std::string(), std::string("s"), std::string(1000, 's')})
        EXPECT_FALSE(Wd_ApplySearchAnswer(word->schunks, nullptr, misfit)) << misfit.size();
    EXPECT_EQ(text(), "summer");
}

// An o and an m in two parts, of which the second one looks like an m by itself.
TEST_F(WordSearching, OfEquallyGoodWaysToFitTheMostEvenOneIsTaken) {
    newLine();
    WordChunk* word = addWord("orm", 100);
    const int endOfO = word->schunks->box.right;
    SChunk* part = word->schunks->next;
    part->box.right -= 5;
    part->next->box.left -= 5;
    part->next->box.right -= 8;
    ASSERT_TRUE(Wd_ApplySearchAnswer(word->schunks, nullptr, "om"));
    EXPECT_EQ(word->schunks->box.right, endOfO);
}

TEST_F(WordSearching, KnownWordsTakeThePlaceOfOthersWhereTheInkFits) {
    EXPECT_EQ(searched("rebuke", "rcbuke"), "rebuke");
    EXPECT_EQ(searched("\"rebuke,", "\"rcbuhe,"), "\"rebuke,");
    EXPECT_EQ(searched("rebuke/create", "rcbuke/creatc"), "rebuke/create");
    EXPECT_EQ(searched("rcbuke", "rcbuke"), "rcbuke"); // a name
    EXPECT_EQ(searched("bucks", "backs"), "backs");    // known as it is
    EXPECT_EQ(searched("bucks", "backs", 500), "bucks");
    EXPECT_EQ(searched(std::string(101, 'a'), std::string(101, 'e')), std::string(101, 'e'));
}

TEST_F(WordSearching, WornLettersOfTypewritersFitLess) {
    for (const bool isTyped : {false, true}) {
        WordChunk* word = print("rebuke", "rcbuke");
        if (isTyped) line->metrics.grid = {float(letterPitch), 0};
        for (SChunk& chunk : chunksOf(*word)) {
            auto& pixels = chunk.raster->pixels;
            std::fill_n(pixels.begin(), pixels.size() / 4, uint8_t(0));
            chunk.guesses->score = 600;
        }
        Wd_SearchWord(*word, pictures);
        EXPECT_EQ(text(), isTyped ? "rebuke" : "rcbuke");
    }
}

TEST_F(WordSearching, HalvesAreSearchedTogether) {
    print("obsta", "obst-");
    TextLine* above = line;
    WordChunk* below = print("acles", "actes");
    above->next = line;
    line->prev = above;
    Wd_SearchWord(*below, pictures);
    EXPECT_EQ(text(), "acles");
    above->next = line->prev = nullptr;
}

TEST_F(WordSearching, APartnerKnowsOtherWords) {
    EXPECT_EQ(searched("Quorvos", "Quorvcs"), "Quorvcs"); // nobody is asked
    FewWords words;
    const hostara::Page page{};
    const WordSearchPartner partner(page, &words);
    EXPECT_EQ(searched("Quorvos", "Quorvcs"), "Quorvcs"); // c and o are not alike
    EXPECT_EQ(searched("Quorvos", "Quorves"), "Quorvos");
    EXPECT_EQ(searched("Quorvas", "Quorvos"), "Quorvos"); // known as it is
    WordChunk* two = print("Quorvoslerrost", "Quorvoslerrost");
    const std::vector<SChunk*> ends = Wd_SearchBlanks(*two, 0);
    ASSERT_EQ(ends.size(), 1u);
    EXPECT_TRUE(isReadAs(*ends[0]->next, 'l'));
}

// A narrow l may look less like others than like an i whose point stands close.
TEST_F(WordSearching, PicturesChangeNoStrokeOfAKnownWord) {
    for (int times = 0; times < 3; ++times) pictures.learn(*print("li", "li"));
    for (const bool isKnown : {false, true}) {
        WordChunk* word = print("couid", "could");
        SChunk& stroke = *word->schunks->next->next->next;
        Lex_InsertGuess(&stroke, "i", nullptr, 690);
        if (isKnown) word->passFlags |= Pass::InLexicon;
        Wd_ReadByPictures(*word, pictures);
        EXPECT_EQ(text(), isKnown ? "could" : "couid");
    }
}

// Lexicons know no case, and take a capital I for an i.
TEST_F(WordSearching, AnIThatLooksLikeAnLIsOneOrACapital) {
    for (int times = 0; times < 3; ++times) pictures.learn(*print("still", "still"));
    const struct {
        const char *printed, *read, *settled;
    } cases[] = {{"lnside", "inside", "Inside"}, {"inside", "inside", "inside"}, {"Illan", "Ilian", "Illan"}};
    for (const auto& c : cases) {
        WordChunk* word = print(c.printed, c.read);
        word->passFlags = Pass::InLexicon;
        for (SChunk& chunk : chunksOf(*word))
            if (isReadAs(chunk, "i")) Lex_InsertGuess(&chunk, "l", nullptr, 690);
        Wd_ReadByPictures(*word, pictures);
        EXPECT_EQ(text(), c.settled);
    }
}
