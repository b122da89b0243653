/*
 * Checks the blanks and widths that a table line gets from the alignment of its columns. The
 * fixture recognises a page of two lines, then turns the second into a table row by hand: it marks
 * the line and its gap, and hangs a tab set with two columns on the block. Each call of textWith
 * puts other entries into that same set and cuts the row out of the page's text.
 */
#include "engine/Parameters.h"
#include "format/FormatRecords.h"
#include "format/tables/TabStyles.h"
#include "tools/PageSession.h"

namespace {

// Positions count from the left edge of the block.
constexpr int blockLeft = 120;
// Converts pixels at 300 to the inch into tenths of a millimetre; adding 150, half the divisor,
// rounds to the nearest. For 120 this gives 30630 / 300 = 102.
constexpr int tenths(int pixels) { return (pixels * 254 + 150) / 300; }
constexpr int position(int column) { return tenths(column) - tenths(blockLeft); }

class TabCells : public PageSession {
protected:
    TabCells() {
        for (Param param : {Param::WriteConfidence, Param::WriteCharBoxes, Param::WriteWordBoxes})
            Eng_SetParam(param, 0);
        words.fonts[1] = {};
        words.fonts[1].charWidth = 20 * 25400 / dpi; // as wide as the made-up letters
        words.startLine(zone, 140);
        // This word starts at the block's left edge, from which the positions count; the table row
        // itself starts 60 pixels further in.
        words.addWord("text", blockLeft, 800, 1);
        words.startLine(zone, 200);
        words.addWord("ab", 180, 800, 1);
        words.addWord("12.5\x02", 600, 800, 1);
        recognise(words);
        PageLine& line = *Out_PageModel().blocks.first->lines.last;
        line.formatFlags |= FormatFlag::NotText;
        line.markup.first->gapFlags = GapFlag::Tab;
        table = Fa_NewTabSet();
        table->firstLine = table->lastLine = &line;
        table->left = position(blockLeft);
        table->description = newTabDescription();
        for (size_t i = 0; i < 2; i++) table->description->columns[i] = Fa_NewTpdCol();
        table->description->columnCount = 2;
        line.block->tabSets = Fa_NewTabSetArray();
        line.block->tabSets->sets = {table};
    }

    std::string textWith(const TabEntry& first, const TabEntry& second) {
        table->entries = {first, second};
        const std::string pageText = text(4);
        const size_t start = pageText.find("[z");
        return pageText.substr(start, pageText.find("[N", start) - start);
    }

    MadeUpWords words;
    int zone = addZone(100, 100, 1900, 2900);
    TabSet* table = nullptr; // of the page, which begins with its words
};

}

TEST_F(TabCells, BlanksBringTheTextToWhereItsColumnIsAligned) {
    const TabEntry left{.left = position(blockLeft), .right = position(280), .alignment = TabAlignment::Left};
    const TabEntry right{.left = position(blockLeft), .right = position(262), .alignment = TabAlignment::Right};
    const TabEntry decimal{.left = position(500),
                           .right = position(720),
                           .decimal = position(640),
                           .gapFlags = GapFlag::Tab,
                           .alignment = TabAlignment::Decimal};
    // "ab" starts 180 - 120 = 60 pixels into its column, which makes three blanks at 20 pixels a
    // letter, and 3 + 2 gives the 5 in the code. Aligned on the right, the blanks go behind it.
    EXPECT_EQ(textWith(left, decimal), R"([z;1;"";5;5]   ab[z;2;"";2;2]12.5[E)");
    EXPECT_EQ(textWith(right, decimal), R"([z;1;"";4;4]ab  [z;2;"";2;2]12.5[E)");
    const TpdColumn &first = *table->description->columns[0], &second = *table->description->columns[1];
    // The widths are read after both texts, and 5 is the count from the first, not the 4 of the
    // second.
    EXPECT_EQ(first.widths.toStop, 5);
    EXPECT_EQ(first.widths.withNext[0], 5 + 2);
    EXPECT_EQ(second.widths.whole, 5);
    // The unread sign \x02 counts in the whole width, 5, but not among the 4 characters read.
    EXPECT_EQ(second.widthsOfRead.whole, 4);
    EXPECT_EQ(second.widths.afterStop, 3);
}
