/*
 * Checks the search for table columns on blocks made from strings, in which a character's place
 * gives its column. tablesIn turns the strings into a block, has setsOf run the search and writes
 * the sets it gets as short strings, which the tests compare. The gaps must be marked before
 * regions are looked for, and the regions are taken from top to bottom. The last two tests use
 * random blocks from fixed seeds, to see that odd shapes are got through.
 */
#include "format/tables/TabSetSearch.h"
#include "LinesOfText.h"
#include "format/LineWalkers.h"
#include "format/tables/GapMarks.h"

#include <random>

namespace {

class TabSetSearch : public LinesOfText {
protected:
    // Gathers the sets of all regions in one array. The walk ends when a region reaches the last
    // line or no further one is found.
    static TabSetArray setsOf(TextBlockRecord& block) {
        Fa_MarkGapsAndColumns(block);
        TabSetArray sets{};
        GapRegion region{.firstLine = Fa_FirstLine(&block)};
        while (region.firstLine && Fa_FindGapRegion(*region.firstLine, region, LineSpacing::Even)) {
            // Going on behind the region's last line keeps two regions from sharing a line and
            // moves the walk forward each time.
            PageLine* behind = Fa_NextLine(region.lastLine);
            Fa_BuildRegionTabSets(region, sets);
            region = {.firstLine = behind};
        }
        return sets;
    }

    // "2-7: L0..11 D13..20": the lines of each set, and its columns with their alignment
    std::vector<std::string> tablesIn(const std::vector<std::string>& lines) {
        TextBlockRecord& block = blockOf(lines);
        std::vector<std::string> tables;
        for (const TabSet* set : setsOf(block).sets) {
            std::string& text = tables.emplace_back(std::to_string(set->firstLine->index) + "-" +
                                                    std::to_string(set->lastLine->index) + ":");
            // Alignment 1 gives L, 2 R, 3 D and 4 C. The blank has to be a std::string, because
            // adding a char to a literal would move a pointer.
            for (const TabEntry& entry : set->entries)
                text += std::string(" ") + "?LRDC"[entry.alignment] + std::to_string(columnAt(block, entry.left)) +
                        ".." + std::to_string(columnAt(block, entry.right));
        }
        return tables;
    }
    using Tables = std::vector<std::string>;
};

}

TEST_F(TabSetSearch, FindsTheColumnsOfATable) {
    EXPECT_EQ(tablesIn({
                  "Here are the things and what they cost, for all who care.",
                  "Thing        Place        Number   Price",
                  "Umbrella     yard             12    7.50",
                  "Long handle  cellar          144  112.25",
                  "             kitchen           7    0.99",
                  "Salt         kitchen           1    1.05",
                  "And here the text of many words goes on, without a table.",
              }),
              (Tables{"1-5: L0..11 L13..20 D26..32 R34..40"}));
}

TEST_F(TabSetSearch, KeepsCentredColumns) {
    EXPECT_EQ(tablesIn({"   one       two     three  ", "    a        bb        c    ", "long entry    x   medium one",
                        "  three       y      other  "}),
              (Tables{"0-3: C0..10 C13..16 C18..28"}));
}

// The dollar sign at 17 and the amount ending at 26 are one entry, though two blanks part them in
// the first line.
TEST_F(TabSetSearch, LeavesTheTextOfACellTogether) {
    EXPECT_EQ(tablesIn({"Cash and coins   $  48,677", "Investments         24,487", "Loans               45,866",
                        "Total            $ 119,030"}),
              (Tables{"0-3: L0..14 D17..26"}));
    EXPECT_EQ(tablesIn({"Before June 1941                     2%", "Between June 1941 and June 1945     82%",
                        "After June 1945                     12%", "Not known                            4%"}),
              (Tables{"0-3: L0..31 D36..39"}));
    isTyped = true;
    EXPECT_EQ(tablesIn({"Ruth Underhill", "Account                   From", "NL17 0323 2648 59         12 May"}),
              (Tables{"1-2: L0..17 L26..32"}));
}

// No line fills both middle columns: 36.07 stands at 11..16 and 14.54 at 20..25.
TEST_F(TabSetSearch, TakesEntriesThatExcludeEachOtherForTwoColumns) {
    EXPECT_EQ(tablesIn({"Cheque     36.07             99,878.08", "Cheque     60.93             99,914.15",
                        "Transfer            14.54    99,975.08", "Deposit            400.00   100,775.12",
                        "Cheque     80.04            101,598.46"}),
              (Tables{"0-4: L0..8 D11..16 D19..25 D28..38"}));
}

// No empty line parts the two tables, only the change from three columns to five.
TEST_F(TabSetSearch, PartsTablesOfOtherColumns) {
    EXPECT_EQ(tablesIn({"ab        cdefgh            12", "abcd      cd                 3",
                        "abc       cdefg            140", "one  two    three    four    five",
                        "on   two    thre     four    fiv", "one  two    three    four    five"}),
              (Tables{"0-2: L0..4 L10..16 D27..30", "3-5: L0..3 L5..8 L12..17 L21..25 R29..33"}));
}

TEST_F(TabSetSearch, EndsOnNoise) {
    std::minstd_rand random(24);
    const auto below = [&](unsigned limit) { return random() % limit; };
    std::vector<std::string> lines(2000);
    for (std::string& line : lines)
        while (line.size() < 80) line += std::string(below(12) + 1, ' ') + std::string(below(6) + 1, "a1.-"[below(4)]);
    const TabSetArray array = setsOf(blockOf(lines));
    EXPECT_FALSE(array.sets.empty());
    // Sets must come in order and share no line.
    for (size_t i = 1; i < array.sets.size(); i++)
        EXPECT_LT(array.sets[i - 1]->lastLine->index, array.sets[i]->firstLine->index);
}

// Tables next to each other may compete for a line.
TEST_F(TabSetSearch, TakesBlocksOfAnyShape) {
    std::minstd_rand random(3);
    const auto below = [&](unsigned limit) { return random() % limit; };
    for (int block = 0; block < 500; block++) {
        // Between 6 and 17 lines. Only blockOf is called here, not setsOf.
        std::vector<std::string> lines(6 + below(12));
        for (std::string& line : lines)
            while (line.size() < 40)
                line += std::string(below(5) + 1, ' ') + std::string(below(9) + 1, "a1.-"[below(4)]);
        EXPECT_EQ(Fa_FirstLine(&blockOf(lines))->index, 0);
    }
}
