/*
 * Checks that page layout changes never lose, duplicate or alter a word. Each seed builds a random
 * page of zones and words, emits it as page records, lets a test-supplied change work on the page
 * model, then prepares the page text and compares its words with those generated. The regions and
 * page model are cleared before the next seed.
 */
#include "layout/LayoutPasses.h"

#include "control/EngineApi.h"
#include "engine/EngineResult.h"
#include "engine/ObjectTable.h"
#include "layout/page/PageModelAccess.h"
#include "output/records/PageRecords.h"
#include "output/records/WordSupply.h"
#include "pagetext/PageTextModel.h"
#include "tools/PageSession.h"

#include <random>
#include <set>
#include <sstream>

namespace {

// Blocks of one to eight lines in random columns, with words that are all different.
class RandomText {
public:
    explicit RandomText(unsigned seed) : random_(seed) {}

    MadeUpWords words;
    std::multiset<std::string> expected;

    void fillPage(auto addZone) {
        const int columns = 1 + below(4), columnWidth = 1800 / columns;
        for (int column = 0; column < columns; column++)
            for (int top = 100 + below(3) * 7; top < 2500;) {
                // The sideways shift is at most 20 and full blocks are 60 narrower than their
                // column, so blocks of neighbouring columns stay at least 40 apart.
                const int left = 100 + column * columnWidth + below(3) * 10, lines = 1 + below(8);
                const int width = below(5) == 0 ? columnWidth / 2 : columnWidth - 60;
                const int zone = addZone(left, top, left + width, top + 50 * lines);
                for (int line = 0; line < lines; line++) addLine(zone, left, left + width, top + 50 * line + 40);
                top += 50 * lines + 10 + below(4) * 30;
            }
    }

private:
    // Plain modulo on a seeded mt19937 repeats the same page for a seed; limit must be above zero.
    int below(int limit) { return int(random_() % unsigned(limit)); }

    void addLine(int zone, int left, int right, int baseRow) {
        constexpr int wordWidth = 80;
        words.startLine(zone, baseRow);
        const int gap = 10 + below(2) * 60;
        int count = 1 + below(6);
        for (int x = left; count > 0 && x + wordWidth <= right; x += wordWidth + gap, count--) {
            std::string word;
            // Writes the running word count as four base-20 digits, lowest first: word 25 becomes
            // "fbaa". Words stay distinct up to 160000, provided each is inserted before the next
            // is made.
            for (int rest = int(expected.size()), i = 0; i < 4; i++, rest /= 20)
                word += "abcdefghijkmnopqrstu"[rest % 20];
            words.addWord(word, x);
            expected.insert(word);
        }
    }

    std::mt19937 random_;
};

// Narrows each character to a char, enough for the plain letters generated here. The multiset
// ignores reading order but still shows missing or repeated words.
std::multiset<std::string> wordsOf(const std::u16string& text) {
    std::istringstream letters(std::string(text.begin(), text.end()));
    return {std::istream_iterator<std::string>(letters), {}};
}

class RecognisedPages : public PageSession {
protected:
    // After any change of the page all its words are there once.
    void expectAllWordsAfter(auto change) {
        // Stops at the first failing seed, which the trace names.
        for (unsigned seed = 0; seed < 100 && !HasFailure(); seed++) {
            SCOPED_TRACE(seed);
            RandomText random(seed);
            random.fillPage([&](auto... sides) { return addZone(sides...); });
            emitPageRecords(random.words);
            change(*pageModelAccess(Out_PageModel()), seed);
            EXPECT_EQ(D_PreparePageText(), Result::Ok);
            EXPECT_EQ(wordsOf(lettersOf(text()).text()), random.expected);
            D_DeleteRegions(allRegions);
            Out_ResetPageModel();
        }
    }
};

} // namespace

TEST_F(RecognisedPages, KeepTheirWordsWhenAnalysed) {
    expectAllWordsAfter([](PageAccessTable& page, unsigned seed) {
        // Seeds 0 to 3 already cover all four combinations of the two options.
        const LaOptions options{.joinsByBands = seed % 3 == 0, .findsArticles = seed % 2 == 0};
        La_RunLayoutAnalysis(page, options, &Out_PageModel());
    });
}

TEST_F(RecognisedPages, KeepTheirWordsWhenBlocksArePartedAndJoined) {
    expectAllWordsAfter([](PageAccessTable& page, unsigned seed) {
        std::mt19937 random(seed);
        for (int step = 0; step < 40; step++) {
            // Fetched anew each step, since splits and joins change the blocks.
            const std::vector<PageBlock> blocks = page.Blocks();
            // Both picks may be the same block, and the split positions below may lie outside it.
            const int block = blocks[random() % blocks.size()].id, other = blocks[random() % blocks.size()].id;
            switch (random() % 3) {
            case 0: page.SplitBlock(block, SplitAt::Line, int(random() % 8)); break;
            case 1: page.SplitBlock(block, SplitAt::Column, page.GetBlockBox(block)->left + int(random() % 400)); break;
            default: page.JoinBlocks(block, other);
            }
        }
    });
}
