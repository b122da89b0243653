// Letters that were learnt are found again, as long as their page stands.

#include "classify/DrawnInk.h"
#include "classify/WithKnowledge.h"
#include "lines/flow/TemplateStore.h"
#include "lines/learning/LetterLearning.h"
#include "text/ReadingList.h"
#include "text/WordChunk.h"

namespace {

using Rows = std::vector<std::string>;

// Each cell of the picture becomes a square of pixels.
Rows enlarged(const Rows& picture) {
    constexpr int side = 5;
    Rows rows;
    for (const std::string& row : picture) {
        std::string wide;
        for (const char cell : row) wide.append(side, cell);
        rows.insert(rows.end(), side, wide);
    }
    return rows;
}

const Rows hook = enlarged({"..##.", "..##.", "..##.", "..##.", "####.", "###.."});
const Rows ring = enlarged({".###.", "##.##", "#...#", "#...#", "##.##", ".###."});

class LetterStore : public WithKnowledge {
protected:
    void TearDown() override {
        Mpd_EndSession();
        WithKnowledge::TearDown();
    }

    void learn(const Rows& picture, const char* name, KnownBy proof = KnownBy::LexiconWord) {
        SChunk* chunk = Sc_NewFromFragment(ink.fragment(picture));
        Guess* reading = Lex_InsertGuess(chunk, name, nullptr, 900);
        Mpd_LearnChunk(*chunk, *reading, proof, 1);
        Sc_Destroy(chunk);
    }

    // The best learnt reading; "" for none.
    std::string read(const Rows& picture) {
        SChunk* chunk = Sc_NewFromFragment(ink.fragment(picture, 300, 200));
        Mpd_CheckCharacter(*chunk, WordChunk{}, 110, Visit::First);
        const std::string name = chunk->guesses ? readingText(*chunk->guesses) : "";
        Sc_Destroy(chunk);
        return name;
    }

    static Rows worn(Rows picture) {
        for (size_t i = 0; i < picture.size(); i += 6) picture[i].back() = picture[i].front() = '.';
        return picture;
    }

private:
    Ink ink;
};

}

TEST_F(LetterStore, FindsLettersAgain) {
    EXPECT_EQ(read(hook), "");
    learn(hook, "J");
    learn(ring, "o");
    EXPECT_EQ(read(hook), "J");
    EXPECT_EQ(read(worn(hook)), "J");
    EXPECT_EQ(read(ring), "o");
    EXPECT_EQ(read(enlarged({"#####", "#....", "####.", "....#", "....#", "####."})), "");
}

TEST_F(LetterStore, BelievesWhatIsReadMoreOften) {
    learn(ring, "c");
    for (int i = 0; i < 5; ++i) learn(ring, "o");
    EXPECT_EQ(read(ring), "o");
}

TEST_F(LetterStore, KeepsOnlyWhatFinishedRunsLearnt) {
    learn(hook, "J");
    Mpd_EndPage();
    learn(ring, "o");
    Mpd_ReleasePage();
    EXPECT_EQ(read(hook), "J");
    EXPECT_EQ(read(ring), "");
    choosePage(200);
    EXPECT_EQ(read(hook), "");
    choosePage(300);
    EXPECT_EQ(read(hook), "J");
    Mpd_EndSession();
    choosePage(300);
    EXPECT_EQ(read(hook), "");
}
