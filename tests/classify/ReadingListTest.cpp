/*
 * Follows the guesses of a single chunk as they are added, merged, promoted and dropped, and
 * compares the list as text after each step. The fixture enables the small letters a to z in the
 * global character table, which decides what the list accepts. Steps within a test build on each
 * other, so a changed score or a moved line alters the expectations after it.
 */
#include "classify/PoolsForTests.h"
#include "classify/languages/CharLookups.h"

#include <algorithm>

namespace {

// "a 600, b 500"
std::string listOf(const SChunk* chunk) {
    std::string text;
    for (Guess* guess = nullptr; Sc_NextGuess(chunk, guess);)
        text += (text.empty() ? "" : ", ") + std::string(readingText(*guess)) + " " + std::to_string(guess->score);
    return text;
}

}

class ReadingLists : public WithPools {
protected:
    SChunk* chunk;
    void SetUp() override {
        // The pools must exist before the first chunk is allocated.
        WithPools::SetUp();
        chunk = Sc_Alloc();
        for (int code = 'a'; code <= 'z'; ++code) activeChars[code].enabled = activeChars[code].known = true;
        activeChars['i'].attributes = Look::Stacked;
    }
    void TearDown() override {
        // The chunk goes before the base class counts the records still alive. The character table
        // is global and is cleared for the next test.
        Sc_Destroy(chunk);
        std::fill(std::begin(activeChars), std::end(activeChars), ActiveChar{});
        WithPools::TearDown();
    }
    Guess* add(const char* name, int score, uint32_t bits = Evidence::Matcher, CodePair pair = {}) {
        return Lex_InsertGuess(chunk, name, &pair, score, bits);
    }
};

TEST_F(ReadingLists, SameNamesStrengthenEachOther) {
    add("a", 500, 1);
    // With the same evidence bit the higher score stays and nothing is added up. The new bit two
    // lines on lifts the score above both, and the bits 1 and 2 join to 3.
    add("a", 600, 1);
    EXPECT_EQ(listOf(chunk), "a 600");
    EXPECT_EQ(add("a", 500, 2)->evidence, 3u);
    EXPECT_EQ(listOf(chunk), "a 800");
    // Serif and sans readings stay apart, as do raised ones.
    add("b", 300, 1, {1, 0});
    add("b", 200, 1, {-1, 0});
    add("c", 100)->marks = Mark::Raised;
    add("c", 90);
    EXPECT_EQ(listOf(chunk), "a 800, b 300, b 200, c 100, c 90");
    // Capitals are not enabled in the fixture, so the guess is refused and the list stays as it
    // is.
    EXPECT_EQ(add("A", 900), nullptr);
    add("ffi", 250);
    add("z", 250);
    EXPECT_EQ(listOf(chunk), "a 800, b 300, ffi 250, z 250, b 200, c 100, c 90");
    // Scores changed in place are put in order by the next reading.
    Lex_FindGuessByName(chunk, "z")->score = 990;
    add("y", 950);
    EXPECT_EQ(listOf(chunk).substr(0, 12), "z 990, y 950");
}

TEST_F(ReadingLists, SeveralPiecesSpeakForStackedCharacters) {
    Sc_AppendComb(chunk, nullptr);
    add("i", 800);
    EXPECT_EQ(listOf(chunk), "i 800");
    Sc_FreeGuesses(chunk);
    // Freeing the guesses leaves the combs, so the chunk now has two. That raises the stacked i
    // from 800 to 900, while l keeps its score.
    Sc_AppendComb(chunk, nullptr);
    add("i", 800);
    add("l", 800);
    EXPECT_EQ(listOf(chunk), "i 900, l 800");
}

TEST_F(ReadingLists, DroppingAndPromoting) {
    add("c", 900), add("o", 450), add("e", 300), add("a", 100);
    // The results fit a cut at the first score below 500 thousandths of the one before. 450 of 900
    // and 300 of 450 hold, 100 of 300 falls. Further down 350 of 900 falls and takes 300 with it.
    Sc_DropTrailingGuesses(500, chunk);
    EXPECT_EQ(listOf(chunk), "c 900, o 450, e 300");
    Sc_FreeGuesses(chunk);
    add("a", 900), add("o", 350), add("e", 300);
    Sc_DropTrailingGuesses(500, chunk);
    EXPECT_EQ(listOf(chunk), "a 900");

    Guess *rival = chunk->guesses, *favoured = add("o", 650);
    rival->score = 700;
    // The favoured guess takes over the rival's 700 and the rival sinks to 560. A second call
    // finds the order already right and lowers nothing more.
    EXPECT_EQ(Sc_PromoteGuess(chunk, favoured, rival, 'o'), 700);
    EXPECT_EQ(listOf(chunk), "o 700, a 560");
    EXPECT_EQ(Sc_PromoteGuess(chunk, favoured, rival, 'o'), 700);
    // Without a favoured guess one is made for the letter, here q, and o as the rival sinks to
    // 560.
    Sc_PromoteGuess(chunk, nullptr, favoured, 'q');
    EXPECT_EQ(listOf(chunk), "q 700, o 560, a 560");
    EXPECT_EQ(Sc_PromoteGuess(chunk, nullptr, chunk->guesses, 'Q'), 700); // the page has no Q
    EXPECT_EQ(listOf(chunk), "q 700, o 560, a 560");
    Sc_PromoteToFront(chunk, favoured);
    EXPECT_EQ(listOf(chunk), "o 1000, q 700, a 560");

    Guess* longName = Lex_AllocGuess();
    Lex_SetGuessName(longName, "abcdefg");
    // A name keeps its first five letters.
    EXPECT_STREQ(readingText(*longName), "abcde");
    Lex_InsertGuessRecord(chunk, longName)->marks = Mark::Unsure;
    Lex_DropFlaggedGuesses(chunk, Mark::Unsure);
    EXPECT_EQ(listOf(chunk), "o 1000, q 700, a 560");
}
