/*
 * Tests the small measures that the layout analysis rests on: classes of tokens, ramps, averages
 * of nearby samples, shared descriptions of paragraphs and tables, and the alignment of columns.
 * Some tests call a function with bare numbers; others lay out one word a line with blockOf and
 * work on the lines that come back. The flags of characters that the fixture sets are shared
 * state, as are the chains of kept descriptions.
 */
#include "classify/languages/CharLookups.h"
#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LinePositions.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "format/tables/SpanAlignment.h"
#include "format/tables/TabStyles.h"
#include "output/records/PageRecords.h"
#include "tools/PageSession.h"

namespace {

class FormatMeasures : public PageSession {
protected:
    // Tokens are told by the flags of their characters, so digits and both cases of letters must
    // have theirs before a test body runs.
    FormatMeasures() {
        for (int code = '0'; code <= '9'; code++) activeChars[code].flags = Char::Digit;
        for (int code = 'A'; code <= 'Z'; code++) {
            activeChars[code].flags = Char::Capital;
            activeChars[code - 'A' + 'a'].flags = Char::Small;
        }
    }
    // The table outlives the fixture, and flags left in it would reach the tests that run later.
    ~FormatMeasures() override {
        for (ActiveChar& character : activeChars) character = {};
    }

    // One word a line, between columns 100 and 1900
    TextBlockRecord& blockOf(const std::vector<std::pair<std::string, int>>& wordsAndPlaces) {
        MadeUpWords words;
        int row = 200;
        for (const auto& [text, left] : wordsAndPlaces) {
            words.startLine(zone_, row += 60);
            words.addWord(text, left);
        }
        recognise(words);
        return *Out_PageModel().blocks.first;
    }

private:
    int zone_ = addZone(100, 100, 1900, 2900);
};

int tokenOf(const std::string& text) {
    std::vector<PageChar> characters;
    for (const char c : text) characters.push_back({uint8_t(c), 0, {}});
    return Fa_TokenClass(characters);
}

}

TEST_F(FormatMeasures, TokensAreToldFromWords) {
    const std::pair<const char*, int> tokens[] = {
        {"1.", Token::Enumerator},  {"a)", Token::Enumerator},   {"(12)", Token::Enumerator}, {"iv", Token::Enumerator},
        {"2.1", Token::Enumerator}, {"12-3", Token::Enumerator}, {"II.", Token::Enumerator},  {"o", Token::Bullet},
        {"***", Token::Stars},      {"1984", Token::None},       {"12.345", Token::Number},   {"Note:", Token::Label},
        {"word", Token::None},      {"J.R.", Token::None},       {"I", Token::None},          {"", Token::None}};
    for (const auto& [text, expected] : tokens) EXPECT_EQ(tokenOf(text), expected) << text;
}

// The ramp gives 0 at the second argument and the fourth argument at the third. With 10 and 0 it
// falls, with 0 and 10 it rises, and 30, beyond the end, stays at 100.
TEST_F(FormatMeasures, RampsRunBothWays) {
    EXPECT_EQ(Fa_LinearRamp(5, 10, 0, 100), 50);
    EXPECT_EQ(Fa_LinearRamp(0, 10, 0, 100), 100);
    EXPECT_EQ(Fa_LinearRamp(10, 10, 0, 100), 0);
    EXPECT_EQ(Fa_LinearRamp(30, 0, 10, 100), 100);
}

// 96 and 100 share an average although their measures differ, with the mean (96 + 100) / 2 = 98.
// 140 is too far off and gets its own, so it leaves that mean alone.
TEST_F(FormatMeasures, SamplesJoinTheAverageNearThem) {
    FuzzyAverage* average = Fa_AddFuzzySample(96, Measure::FirstLeft, 0);
    EXPECT_EQ(Fa_AddFuzzySample(100, Measure::OtherLeft, 0), average);
    EXPECT_NE(Fa_AddFuzzySample(140, Measure::FirstLeft, 0), average);
    EXPECT_EQ(Fa_RoundedMean(*average), 98);
}

TEST_F(FormatMeasures, KeptParagraphsAreFoundAgain) {
    TextBlockRecord& block = blockOf({{"first", 200}, {"first", 200}, {"deep", 600}});
    Fa_ResetChains(); // of what the page's own analysis has kept
    block.paragraphs = nullptr;
    PageLine* line = Fa_FirstLine(&block);
    PpdRecord* kept = Fa_NewParagraph(*line, ParagraphType::LeftAligned);
    Fa_KeepPpd(*kept);
    PpdRecord* same = Fa_NewParagraph(*line->next, ParagraphType::LeftAligned);
    // Made equal by hand, so that this distance cannot keep the two descriptions apart.
    same->toSecondLine = kept->toSecondLine;
    EXPECT_EQ(Fa_FindEqualPpd(*same), kept);
    Fa_MergePpdAndFree(*same, *kept);
    EXPECT_EQ(kept->uses, 2);
    // Both samples from 200 are in one average now, and after the merge only the kept description
    // still refers to it.
    EXPECT_EQ(kept->slots[Measure::FirstLeft]->count, 2);
    EXPECT_EQ(kept->slots[Measure::FirstLeft]->keptRefs, 1);
    EXPECT_EQ(kept->slots[Measure::FirstLeft]->pageRefs, 0);
    EXPECT_EQ(Fa_FindEqualPpd(*Fa_NewParagraph(*line->next->next, ParagraphType::LeftAligned)), nullptr);
}

TEST_F(FormatMeasures, TablesOfOneKindShareItUntilTheLastIsGone) {
    // Builds a description with one use and a single filled column, so that the two tables below
    // fill different columns and can be merged.
    const auto tableWith = [](int column, int left, int right) {
        TpdRecord* table = newTabDescription();
        table->uses = 1;
        table->columns[size_t(column)] = Fa_NewTpdCol();
        table->columns[size_t(column)]->left = left;
        table->columns[size_t(column)]->right = right;
        Fa_NewTabSample(left, *table, column, 0);
        return table;
    };
    TpdRecord &kept = *tableWith(1, 800, 1100), &other = *tableWith(0, 300, 900);
    Fa_KeepTpd(kept);
    // Copied now, because kept must not be read once the last set has left it.
    const int id = kept.id;
    Fa_MergeTpdAndFree(other, kept);
    // The merged column ran from 300 to 900, but column 1 begins at 800, so its right edge is cut
    // back to there.
    EXPECT_EQ(kept.columns[0]->right, 800) << "where the next column begins";
    // The merge brings the uses to 1 + 1 = 2, and these two sets stand for them: the description
    // outlives the first that leaves, not the second.
    TabSet first{.description = &kept}, last = first;
    leaveTabDescription(first);
    EXPECT_EQ(keptTable(id), &kept);
    leaveTabDescription(last);
    EXPECT_EQ(keptTable(id), nullptr);
}

TEST_F(FormatMeasures, ColumnsShowHowTheyAreAligned) {
    // Lines before and behind keep the block's borders away from the column.
    const auto alignmentOf = [this](std::vector<std::pair<std::string, int>> column) {
        column.insert(column.begin(), {"abcdefghijklmnopqrstuvwxyzabcdefghijklmnopqrstuvwxyzabc", 150});
        column.push_back(column.front());
        TextBlockRecord& block = blockOf(column);
        PageLine& first = *block.lines.first->next;
        const int lastIndex = block.lines.last->index - 1;
        // The edges start inside out, so that the first line measured replaces both.
        TabEntry entry{.left = 10000, .right = 0};
        for (const PageLine* line = &first; line->index <= lastIndex; line = line->next) {
            entry.left = std::min(entry.left, line->left);
            entry.right = std::max(entry.right, line->right);
        }
        Fa_ChooseAlignment(entry, first, lastIndex);
        return entry.alignment;
    };
    EXPECT_EQ(alignmentOf({{"ab", 400}, {"abcdef", 400}, {"abcd", 400}}), TabAlignment::Left);
    // Counted at 20 a character, these words all end at 520, those of the next case have their
    // middle at 500, and the numbers of the last have their point at 460.
    EXPECT_EQ(alignmentOf({{"ab", 480}, {"abcdef", 400}, {"abcd", 440}}), TabAlignment::Right);
    EXPECT_EQ(alignmentOf({{"ab", 480}, {"abcdefghij", 400}, {"abcdef", 440}}), TabAlignment::Centre);
    EXPECT_EQ(alignmentOf({{"1.5", 440}, {"112.25", 400}, {"12.125", 420}, {"2.5", 440}}), TabAlignment::Decimal);
}
