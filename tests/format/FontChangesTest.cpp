/*
 * Lays out small texts of digits and checks which font changes the analysis records for them and
 * which font it takes as the main one. blockOf puts the words on a page, has it recognised and
 * hands back the first block; changesOf reads that block's chain of changes into a string that a
 * test can compare, and checks the lines' own pointers into the chain on the way.
 */
#include "format/LineWalkers.h"
#include "pagetext/FontTable.h"
#include "tools/PageSession.h"

namespace {

// Every word stands in the font that its digit names, and a bullet in 1. 4 looks like 1, 5 is twice as wide.
class FontChanges : public PageSession {
protected:
    TextBlockRecord& blockOf(const std::vector<std::string>& lines) {
        MadeUpWords words;
        for (int font = 1; font <= 5; font++)
            words.fonts[font] = {.size = font < 4 ? 10 + font : 11, .charWidth = font < 5 ? 2000 : 4000};
        int row = 200;
        for (const std::string& line : lines) {
            words.startLine(zone_, row += 60);
            for (size_t i = 0; i < line.size(); i++)
                if (line[i] == '*')
                    words.addWord("\x95", 200 + 100 * int(i), 800, 1);
                else
                    words.addWord(std::string(3, line[i]), 200 + 100 * int(i), 800, line[i] - '0');
        }
        recognise(words);
        return *Out_PageModel().blocks.first;
    }

    // The fonts that each line changes to
    static std::string changesOf(const TextBlockRecord& block) {
        std::string fonts;
        const TextChange* change = block.fontChanges.first;
        for (const PageLine* line = block.lines.first; line; line = line->next) {
            // One chain runs through the whole block, so a line's first change must be the one the
            // walk has reached.
            EXPECT_TRUE(!line->fontChanges.first || line->fontChanges.first == change);
            for (; change && change->line == line; change = change->next) {
                fonts += char('0' + change->value);
                // The line's last is this change just when the chain ends here or goes on in
                // another line.
                EXPECT_EQ(line->fontChanges.last == change, !change->next || change->next->line != line);
            }
            fonts += '|';
        }
        return fonts;
    }

private:
    int zone_ = addZone(100, 100, 1900, 2900);
};

}

// A change counts against the word before it, across line ends too: in 1213 over 31 the opening 1
// gives nothing and the 3 below goes on from the 3 above, which leaves 213 and 1.
TEST_F(FontChanges, HappenBetweenLooks) {
    const struct {
        std::vector<std::string> lines;
        const char* changes;
    } cases[] = {{{"1213", "31"}, "213|1|"}, {{"1414", "44"}, "||"}, {{"2", "*3", "1*3"}, "|3|13|"}, {{"15"}, "5|"}};
    for (const auto& [lines, changes] : cases) EXPECT_EQ(changesOf(blockOf(lines)), changes) << lines[0];
}

TEST_F(FontChanges, TellTheFontOfMostLines) {
    // With one line each for 1 and 3 the answer wanted is 1.
    const std::pair<std::vector<std::string>, int> cases[] = {{{"12", "21", "22"}, 2}, {{"1", "3"}, 1}, {{"3"}, 3}};
    for (const auto& [lines, font] : cases) {
        const TextBlockRecord& block = blockOf(lines);
        EXPECT_EQ(Fa_DominantFont(block), font);
        EXPECT_EQ(Fa_FirstFontIsOne(&block), lines.front().front() == '1');
    }
}
