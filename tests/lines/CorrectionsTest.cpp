// Words that were read, and become others by what stands around them.

#include "classify/languages/WordVerification.h"
#include "lines/MadeLine.h"
#include "lines/corrections/CorrectionSteps.h"
#include "lines/corrections/JoiningSteps.h"
#include "lines/flow/LaterPasses.h"
#include "text/PendingWords.h"
#include "text/Ranges.h"

namespace {

// Makes lines of words whose boxes and readings are set by hand, so that each test can run the
// lexicon check and the corrections on just the case it needs. The words come already marked as
// chunked and looked up.
class Corrections : public MadeLine {
protected:
    // Words with gaps before them, in pixels. Letters lie 4 apart, words 10 or more.
    struct Spaced {
        std::string text;
        int gap;
    };

    // Each gap counts from the right edge of the word before, and the first from pixel 100. The
    // words are also appended to the pending ones in reading order. The return value is the first
    // word of the new line.
    WordChunk* addWords(const std::vector<Spaced>& words) {
        newLine();
        int right = 100;
        for (const Spaced& spaced : words) {
            WordChunk* word = addWord(spaced.text, right + spaced.gap, Pass::Chunked | Pass::LexiconDone);
            right = word->box.right;
            appendPending(word);
        }
        return line->firstWord;
    }

    // The line after the pass has seen each word once.
    std::string corrected(const std::vector<Spaced>& words, Visit visit = Visit::Again) {
        return corrected(addWords(words), visit);
    }
    std::string corrected(WordChunk* word, Visit visit) {
        // All words are checked before the first is corrected, since a correction may depend on
        // what is known of the word after it. The second loop follows the links as the corrections
        // leave them.
        for (WordChunk* other = word; other; other = other->next) Lex_PassWordCheck(other, visit);
        for (; word; word = word->next) Wd_PassWordCorrections(word, visit);
        return text();
    }

    // Places count from 0 and must lie inside the word, as nothing stops the walk at its end.
    void addReading(WordChunk* word, int place, const char* name, int score) {
        SChunk* chunk = word->schunks;
        while (place-- > 0) chunk = chunk->next;
        Lex_InsertGuess(chunk, name, nullptr, score);
    }
};

}

TEST_F(Corrections, PartsOfWordsJoinAcrossSmallGaps) {
    // The gap alone doesn't decide. "har" and "bour" join at 7 pixels but not at 24, and two
    // digits still join at 11, where "to" and "day" stay apart.
    const struct {
        std::vector<Spaced> words;
        std::string text;
    } cases[] = {
        {{{"the", 0}, {"har", 20}, {"bour", 7}}, "the harbour"},
        {{{"the", 0}, {"har", 20}, {"bour", 24}}, "the har bour"},
        {{{"in", 0}, {"2", 20}, {"7", 11}, {"days", 20}}, "in 27 days"},
        {{{"ships", 0}, {";", 12}, {"the", 20}}, "ships; the"},
        {{{"and", 0}, {"(", 20}, {"the", 9}}, "and (the"},
        {{{"to", 0}, {"day", 11}, {"is", 20}}, "to day is"}, // each is a word by itself
        {{{"VOTE", 0}, {"%", 15}, {"the", 40}}, "VOTE % the"},
    };
    for (const auto& c : cases) EXPECT_EQ(corrected(c.words), c.text);
}

TEST_F(Corrections, NumbersStayTwoWhereAOneIsNarrow) {
    constexpr int narrower = 12;
    WordChunk* first = addWords({{"2468", 0}, {"11", 20}, {"11", 12}});
    int toLeft = 0;
    for (WordChunk& word : wordsOf(*line)) {
        for (SChunk& chunk : chunksOf(word)) {
            // Each 1 gets 12 pixels narrower and all that follows moves up, also in the next word.
            // The first 1 keeps its left edge and loses 12 on the right; the second moves by 12
            // and ends 24 further left. The gap between the two numbers stays as it was.
            chunk.box.left -= toLeft;
            if (isReadAs(chunk, '1')) toLeft += narrower;
            chunk.box.right -= toLeft;
        }
        // The word's box has to follow its chunks, or the gaps between words would still be
        // measured from the old edges.
        Wc_BoxFromSChunks(&word);
    }
    EXPECT_EQ(corrected(first, Visit::Again), "2468 11 11");
}

TEST_F(Corrections, LongWordsPartAtGapsThatStandOut) {
    newLine();
    WordChunk* word = addWord("oldyellow", 100, Pass::Chunked | Pass::LexiconDone);
    // From the fourth letter on all moves by 10, so the gap after "old" is 14 pixels and the
    // others stay at 4.
    for (SChunk* chunk = word->schunks->next->next->next; chunk; chunk = chunk->next) {
        chunk->box.left += 10;
        chunk->box.right += 10;
    }
    Wc_BoxFromSChunks(word);
    appendPending(word);
    Wd_PassWordCorrections(word, Visit::Again);
    ASSERT_EQ(text(), "old yellow");
    // The new half has to be in the pending list right after the first and must become the last
    // word of the line. Otherwise later steps would miss it.
    EXPECT_EQ(word->nextPending, word->next);
    EXPECT_EQ(line->lastWord, word->next);
    EXPECT_GT(word->next->box.left, word->box.right);
}

// "hovedtjener" and "old yellow": a gap that is only the widest one parts no word of which a half is unknown.
TEST_F(Corrections, CompoundsStayWhole) {
    WordChunk* word = addWords({{"the", 0}, {"hovdyellow", 24}, {"old", 24}})->next;
    // The gap after "hovd" grows to 11 pixels, more than any other in the word, but "hovd" is the
    // half that isn't known.
    for (SChunk* chunk = word->schunks->next->next->next->next; chunk; chunk = chunk->next) {
        chunk->box.left += 7;
        chunk->box.right += 7;
    }
    Wc_BoxFromSChunks(word);
    Lex_PassWordCheck(word, Visit::Again);
    Wd_PassWordCorrections(word, Visit::Again);
    EXPECT_EQ(text(), "the hovdyellow old");
}

// French has a space on either side of its quotation marks.
TEST_F(Corrections, MarksBetweenEqualSpacesStandAlone) {
    // With 17 and 18 pixels the mark stands alone. With 10 and 18 it belongs to the word it is
    // nearer to.
    EXPECT_EQ(corrected({{"the", 0}, {":", 17}, {"old", 18}}, Visit::Last), "the : old");
    EXPECT_EQ(corrected({{"the", 0}, {":", 10}, {"old", 18}}, Visit::Last), "the: old");
}

TEST_F(Corrections, DoubtfulNumbersFollowTheirDigits) {
    WordChunk* word = addWords({{"l8O4", 0}});
    addReading(word, 0, "1", 690);
    addReading(word, 2, "0", 690);
    Lex_PassWordCheck(word, Visit::Again);
    // Sets by hand that the word is neither in the lexicon nor surely a number, whatever the check
    // has found. Only then is the decision left to the correction.
    word->passFlags = (word->passFlags & ~(Pass::InLexicon | Pass::Numeric)) | Pass::MaybeNumeric;
    Wd_PassWordCorrections(word, Visit::Again);
    EXPECT_EQ(text(), "1804");
    EXPECT_TRUE(word->passFlags & Pass::Numeric);
}

TEST_F(Corrections, ALetterAmongManyDigitsIsADigit) {
    WordChunk* word = addWords({{"46o8", 0}, {"the", 20}});
    // The digit gets a score of just 500, so it is the three digits around the letter that must
    // decide.
    addReading(word, 2, "0", 500);
    Lex_PassWordCheck(word->next, Visit::Again);
    word->passFlags = (word->passFlags & ~(Pass::InLexicon | Pass::Numeric)) | Pass::MaybeNumeric;
    Wd_DecideNumeric(*word);
    EXPECT_EQ(text(), "4608 the");
}

TEST_F(Corrections, SpecksAmongWordsAreNoText) {
    WordChunk* word = addWords({{"the", 0}, {"?", 20}, {"harbour", 20}});
    WordChunk* speck = word->next;
    // Edges are inclusive, so the speck is 3 pixels wide and 2 high, about as high above the base
    // as the middle of a letter.
    speck->schunks->box = {
        .left = speck->box.left, .top = baseRow - 20, .right = speck->box.left + 2, .bottom = baseRow - 19};
    Wc_BoxFromSChunks(speck);
    for (WordChunk* other : {word, word->next->next}) Lex_PassWordCheck(other, Visit::Again);
    Wd_PassWordCorrections(speck, Visit::Again);
    ASSERT_TRUE(speck->schunks->guesses);
    // A first reading with the character 1 marks a chunk as no text. The chunk itself stays in the
    // word.
    EXPECT_EQ(speck->schunks->guesses->name[0], 1);
}

TEST_F(Corrections, MarksAreTextOnlyWherePrintHasThem) {
    // The marks that aren't text fail for different reasons: 3 pixels is too small, 28 above the
    // base is too high, and -9 lies below it.
    const struct {
        int size, aboveBase; // of its middle
        bool isText;
    } cases[] = {{14, 15, true}, {17, 11, true}, {6, 12, true}, {6, 3, true},
                 {3, 12, false}, {8, 28, false}, {6, -9, false}};
    for (const auto& [size, above, isText] : cases) {
        WordChunk* word = addWords({{"the", 0}, {".", 20}, {"harbour", 20}});
        WordChunk* dot = word->next;
        // Size 14 with its middle at 15 gives a top 22 pixels above the base and, edges included,
        // a bottom 9 above it.
        const int top = baseRow - above - size / 2;
        dot->schunks->box = {
            .left = dot->box.left, .top = top, .right = dot->box.left + size - 1, .bottom = top + size - 1};
        Lex_InsertGuess(dot->schunks, "\x95", nullptr, 690);
        Wc_BoxFromSChunks(dot);
        for (WordChunk* other : {word, word->next->next}) Lex_PassWordCheck(other, Visit::Again);
        Wd_PassWordCorrections(dot, Visit::Again);
        EXPECT_EQ(dot->schunks->guesses->name[0] != 1, isText) << size << " pixels, " << above << " above";
    }
}

TEST_F(Corrections, ABoldHyphenIsNoDot) {
    WordChunk* word = addWords({{"the", 0}, {".", 20}, {"harbour", 20}});
    WordChunk* hyphen = word->next;
    // The mark is 9 pixels wide and 6 high. This shape has to win for the hyphen, though its
    // reading has only 500 against 690.
    hyphen->schunks->box = {
        .left = hyphen->box.left, .top = baseRow - 17, .right = hyphen->box.left + 8, .bottom = baseRow - 12};
    addReading(hyphen, 0, "\x95", 690);
    addReading(hyphen, 0, "-", 500);
    Wc_BoxFromSChunks(hyphen);
    EXPECT_EQ(corrected(word, Visit::Again), "the - harbour");
}

// As letters in the cells of a table do.
TEST_F(Corrections, ALetterThatStandsAloneIsNoSign) {
    // The letter holds against a sign that scores 400, but gives way to one with 650.
    for (const auto& [score, text] : {std::pair(400, "B"), std::pair(650, "&")}) {
        WordChunk* word = addWords({{"B", 0}});
        addReading(word, 0, "&", score);
        EXPECT_EQ(corrected(word, Visit::Again), text);
    }
}

// Such lines of a program may be regions of their own.
TEST_F(Corrections, BracketsThatEndABlockAreText) {
    for (const auto& [signs, isText] :
         {std::pair("},", true), {"})'", true}, {"]", true}, {",}", false}, {"},,", false}}) {
        WordChunk* word = addWords({{signs, 0}});
        // All signs get the same score, so only which signs they are and their order can make the
        // cases differ.
        for (SChunk& chunk : chunksOf(*word)) chunk.guesses->score = 690;
        EXPECT_EQ(!Wd_IsNoiseWord(*word, Visit::Last), isText) << signs;
    }
}

TEST_F(Corrections, ALeaderIsOfOneMark) {
    WordChunk* leader = addWords({{"Preface", 0}, {"......", 20}})->next;
    // The star outscores the second dot and shows up in the text. Wd_FindLeaderRun not only finds
    // the leader but also sets this mark back to a dot.
    Lex_InsertGuess(leader->schunks->next, "*", nullptr, 800);
    ASSERT_EQ(text(), "Preface .*....");
    EXPECT_TRUE(Wd_FindLeaderRun(*leader));
    EXPECT_EQ(text(), "Preface ......");
}

TEST_F(Corrections, AWordThatLostItsLineGetsANewOne) {
    WordChunk* word = addWords({{"harbour", 0}});
    word->line = nullptr;
    // Both directions are cut: the word knows no line, and the line no longer holds the word.
    line->firstWord = line->lastWord = nullptr;
    Wd_PassWordCorrections(word, Visit::Again);
    ASSERT_TRUE(word->line);
    EXPECT_EQ(word->line->firstWord, word);
    EXPECT_EQ(word->line->box.right, word->box.right);
    EXPECT_TRUE(word->line->flags & LineFlag::Filed);
}

TEST_F(Corrections, WordsGoOnInTheNextLine) {
    const struct {
        const char *first, *second;
        bool isOne;
    } cases[] = {{"har-", "bour", true}, {"well-", "known", false}, {"a-", "way", false}};
    for (const auto& c : cases) {
        WordChunk* first = addWords({{c.first, 0}});
        // The second call of addWords starts a new line and replaces this pointer. The two lines
        // are linked by hand below, as only then can the correction see the word above.
        TextLine* above = line;
        WordChunk* second = addWords({{c.second, 0}, {"lies", 20}});
        above->next = line;
        line->prev = above;
        above->flags = line->flags = LineFlag::Filed;
        Wd_PassWordCorrections(second, Visit::Again);
        // The second word was never given to the lexicon check, so the flag can come only from
        // joining it with the part above. "well" and "known" are words by themselves and stay two.
        EXPECT_EQ(bool(second->passFlags & Pass::InLexicon), c.isOne) << c.first;
        const SChunk* hyphen = first->schunks;
        while (hyphen->next) hyphen = hyphen->next;
        // Joining also changes the line above: its hyphen gets another character, while a hyphen
        // between two words remains.
        EXPECT_EQ(hyphen->guesses->name[0], c.isOne ? 0xAD : '-') << c.first;
    }
}
