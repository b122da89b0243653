/*
 * Builds chunks with known boxes and readings and checks which rows the estimate derives for the
 * baseline, the letter tops and the descent. Est_Merge gathers letters into the estimate of a
 * line, and Est_BuildLineEstimate makes one for a word, with help from its line if it has one.
 * Est_ValueAt then gives the row at a column and, through its last argument, a confidence. The
 * estimates and chunks made here are destroyed in the tests, because the fixture counts what is
 * left.
 */
#include "classify/PoolsForTests.h"
#include "classify/languages/CharLookups.h"
#include "classify/referencelines/LineSlope.h"
#include "engine/PageImage.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <cmath>

namespace {

// Letters of a line at a known slope: x rests on the baseline, T reaches the top, p descends.
class ReferenceLines : public WithPools {
protected:
    void SetUp() override {
        WithPools::SetUp();
        Eng_EditPage().xDpi = Eng_EditPage().yDpi = 300;
        Est_PageStartLimits();
        // The shape class ties the edges of a box to reference lines. Only x, T and p are
        // described, so a test that needs another character must add it.
        const auto describe = [](int code, int shapeClass) {
            activeChars[code] = {.enabled = true, .known = true, .pieces = 1, .shapeClass = uint16_t(shapeClass)};
        };
        describe('x', Shape::TopX | Shape::OnBase);
        describe('T', Shape::TopCap | Shape::OnBase);
        describe('p', Shape::TopX | Shape::Descends);
    }
    void TearDown() override {
        std::fill(std::begin(activeChars), std::end(activeChars), ActiveChar{});
        WithPools::TearDown();
    }

    // Rows grow downwards and box edges are inclusive. At row 500 an x spans 481 to 500, a T 471
    // to 500 and a p 481 to 510.
    static constexpr int base = 500, xHeight = 20, capHeight = 30, descent = 10, width = 20;

    // A chunk with its reading, at a column, on a line that falls by `slope` rows a column.
    SChunk* letter(char code, int column, double slope, int score = 900) {
        // The row is taken at the left column and holds for the whole letter. At a slope of
        // -0.0175 and column 100 it is 500 - 2 = 498.
        const int row = base + int(std::lround(slope * column));
        SChunk* chunk = Sc_Alloc();
        chunk->pieces = 1;
        chunk->box = {.left = column,
                      .top = row - (code == 'T' ? capHeight : xHeight) + 1,
                      .right = column + width - 1,
                      .bottom = row + (code == 'p' ? descent : 0)};
        const char name[] = {code, 0};
        Lex_InsertGuess(chunk, name, nullptr, score, Evidence::Matcher);
        return chunk;
    }
};

TEST_F(ReferenceLines, FollowTheSlopeOfALine) {
    for (const double slope : {0.0, 0.0087, -0.0175}) { // half a degree down, a degree up
        WordChunk word{};
        Estimate* line = Est_New();
        const std::string letters = "Txpxx";
        // The last letter starts at column 1975 and ends at 1994, so the columns asked for below,
        // up to 1990, lie within the line.
        for (int i = 0; i < 80; ++i) {
            SChunk* chunk = letter(letters[size_t(i) % letters.size()], 25 * i, slope);
            Est_Merge(&word, chunk, line);
            // The chunk goes right after the merge, so the line's estimate has to stand without
            // it.
            Sc_Destroy(chunk);
        }
        EXPECT_NEAR(Est_LineHeight(*line), capHeight, 2) << slope;
        for (const int x : {0, 1000, 1990}) {
            const double expected = base + slope * x;
            int confidence;
            // Rows are whole numbers and each letter is level, so the fitted line can miss the
            // ideal one by a fraction of a row. The tolerance leaves room for that.
            EXPECT_NEAR(Est_ValueAt(RefLine::Base, *line, x, confidence), expected, 1.5) << slope << " at " << x;
            EXPECT_GE(confidence, 2);
            EXPECT_NEAR(Est_ValueAt(RefLine::SmallTop, *line, x, confidence), expected - xHeight + 1, 1.5) << slope;
            EXPECT_NEAR(Est_ValueAt(RefLine::Descent, *line, x, confidence), expected + descent, 1.5) << slope;
        }
        Est_Destroy(line);
    }
}

TEST_F(ReferenceLines, ReadingsThatDisagreeSayNothing) {
    WordChunk word{.schunks = letter('x', 0, 0)};
    // x and T both rest on the baseline but have different tops. The baseline therefore keeps its
    // confidence, while both top lines drop to 0.
    Lex_InsertGuess(word.schunks, "T", nullptr, 850, Evidence::Matcher);
    word.box = word.schunks->box;
    Estimate* estimate = nullptr;
    ASSERT_TRUE(Est_BuildLineEstimate(&estimate, &word));
    int confidence;
    EXPECT_EQ(Est_ValueAt(RefLine::Base, *estimate, 5, confidence), base);
    EXPECT_EQ(confidence, 4);
    Est_ValueAt(RefLine::SmallTop, *estimate, 5, confidence);
    EXPECT_EQ(confidence, 0);
    Est_ValueAt(RefLine::CapitalTop, *estimate, 5, confidence);
    EXPECT_EQ(confidence, 0);
    Est_Destroy(estimate);
    Sc_Destroy(word.schunks);
}

TEST_F(ReferenceLines, ASignBeforeLettersSaysNothing) {
    // Only x is marked as a letter. The colon copies the entry of T, which has no such flag, and
    // so counts as a sign.
    activeChars['x'].flags = Char::Letter;
    SChunk* colon = letter('x', 0, 0);
    Lex_SetGuessName(colon->guesses, ":");
    activeChars[':'] = activeChars['T'];
    // The box moves up ten rows to 471 to 490. If the colon were believed, the baseline would come
    // out at 490 instead of the 500 that the x gives.
    colon->box.top -= xHeight / 2;
    colon->box.bottom -= xHeight / 2;
    colon->next = letter('x', 25, 0);
    WordChunk word{.box = colon->box, .schunks = colon};
    Estimate* estimate = nullptr;
    ASSERT_TRUE(Est_BuildLineEstimate(&estimate, &word));
    int confidence;
    EXPECT_EQ(Est_ValueAt(RefLine::Base, *estimate, 0, confidence), base);
    Est_Destroy(estimate);
    Sc_DestroyChain(colon);
}

TEST_F(ReferenceLines, TheLineHelpsAWordThatSaysLittle) {
    // A p alone shows the top of small letters and the descent, but its box touches neither the
    // baseline nor the capital top. Those must come from the x, T and x merged into the line.
    WordChunk word{.schunks = letter('p', 80, 0)};
    word.box = word.schunks->box;
    TextLine line{};
    line.estimate = Est_New();
    word.line = &line;
    for (int i = 0; i < 3; ++i) {
        SChunk* chunk = letter(i % 2 ? 'T' : 'x', 25 * i, 0);
        Est_Merge(&word, chunk, line.estimate);
        Sc_Destroy(chunk);
    }
    Estimate* estimate = nullptr;
    ASSERT_TRUE(Est_BuildLineEstimate(&estimate, &word));
    int confidence;
    EXPECT_EQ(Est_ValueAt(RefLine::Base, *estimate, 80, confidence), base);
    EXPECT_EQ(Est_ValueAt(RefLine::CapitalTop, *estimate, 80, confidence), base - capHeight + 1);
    EXPECT_EQ(Est_ValueAt(RefLine::Descent, *estimate, 80, confidence), base + descent);
    Est_Destroy(estimate);

    // A word from another line keeps to itself, unless the line is sure.
    SChunk* stranger = letter('x', 80, 0.1);
    WordChunk other{.box = stranger->box, .line = &line, .schunks = stranger};
    ASSERT_TRUE(Est_BuildLineEstimate(&estimate, &other));
    // The stranger's own bottom is at row 508, since 0.1 * 80 = 8. The answer 500 shows that the
    // line has prevailed.
    EXPECT_EQ(Est_ValueAt(RefLine::Base, *estimate, 80, confidence), base);
    Est_Destroy(estimate);
    Est_Destroy(line.estimate);
    Sc_Destroy(stranger);
    Sc_Destroy(word.schunks);
}

}
