#include "format/LineWalkers.h"
#include "pagetext/FontTable.h"
#include "tools/PageSession.h"

namespace {

// Every word stands in the font that its digit names.
class FontChanges : public PageSession {
protected:
    TextBlockRecord& blockOf(const std::vector<std::string>& lines) {
        MadeUpWords words;
        for (int font = 1; font <= 4; font++) words.fonts[font].charWidth = 2000;
        int row = 200;
        for (const std::string& line : lines) {
            words.startLine(zone_, row += 60);
            for (size_t i = 0; i < line.size(); i++)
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
            EXPECT_TRUE(!line->fontChanges.first || line->fontChanges.first == change);
            for (; change && change->line == line; change = change->next) {
                fonts += char('0' + change->value);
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

TEST_F(FontChanges, GoWithThoseThatTheyMakeNeedless) {
    const struct {
        std::vector<std::string> lines;
        int removed; // the change to this font
        const char *left, *next;
    } cases[] = {{{"1213", "33"}, 2, "3||", "3"}, // the way back to 1 is no change any more
                 {{"1234", "44"}, 3, "24||", "4"},
                 {{"12", "32"}, 3, "2||", ""},
                 {{"112", "34"}, 2, "|34|", "3"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.left);
        TextBlockRecord& block = blockOf(c.lines);
        TextChange* change = block.fontChanges.first;
        while (change->value != c.removed) change = change->next;
        Fa_RemoveFontChange(block, change);
        EXPECT_EQ(change ? std::to_string(change->value) : "", c.next);
        EXPECT_EQ(changesOf(block), c.left);
    }
}

TEST_F(FontChanges, TellTheFontOfMostLines) {
    const std::pair<std::vector<std::string>, int> cases[] = {{{"12", "21", "22"}, 2}, {{"1", "3"}, 1}, {{"3"}, 3}};
    for (const auto& [lines, font] : cases) {
        const TextBlockRecord& block = blockOf(lines);
        EXPECT_EQ(Fa_DominantFont(block), font);
        EXPECT_EQ(Fa_FirstFontIsOne(&block), lines.front().front() == '1');
    }
}

TEST_F(FontChanges, FindTheLineOfAPosition) {
    PageLine* line = Fa_FirstLine(&blockOf({"12", "3"}));
    int index = line->lastChar;
    EXPECT_TRUE(Fa_AdvanceToLine(line, index));
    EXPECT_EQ(index, 0);
    index = line->lastChar + 1;
    EXPECT_TRUE(Fa_AdvanceToLine(line, index));
    EXPECT_EQ(line->index, 1);
    EXPECT_EQ(index, line->firstChar);
    index = line->lastChar + 1;
    EXPECT_FALSE(Fa_AdvanceToLine(line, index));
}
