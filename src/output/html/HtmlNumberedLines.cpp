/*
 * Writes line numbers and the text beside them as a table, with one table row for each row of
 * print. A first pass over the text finds its leftmost edge; the second goes through the rows and
 * indents each line by its distance from that edge. Lines are marked as Written on the way, since
 * they do not go through Html_WriteBlock here.
 */
#include "format/CharacterWidths.h"
#include "output/NumberedLines.h"
#include "output/html/HtmlBlocks.h"
#include "output/html/HtmlText.h"
#include "output/html/HtmlWords.h"
#include "output/plain/TextCells.h"
#include "output/plain/TextCharacters.h"

#include <algorithm>
#include <climits>

namespace {

int leftOnPage(const PageLine& line) { return line.block->originX + line.left; }

void writeNumber(const PageLine& line) {
    const HtmlElement cell("td", attribute("style", "text-align:right"));
    for (const PageChar& digit : charsOf(line)) putCharacter(Txt_CodePageToUnicode(digit.code, line.block->codePage));
}

void writeLine(const PageLine& line, int textLeft, const HtmlStyles& styles) {
    // The 1 keeps text off its number: a line at textLeft gets 1ch, and one that begins four
    // character widths further in gets 5ch.
    const int font = styles.fontOf(line),
              depth = 1 + Fa_GapInCharWidths(textLeft, leftOnPage(line), false, line.formatFont);
    const std::string style = styles.blockStyle(font) + "padding-left:" + std::to_string(depth) + "ch";
    const HtmlElement cell("td", attribute("class", styles.blockClass(font)) + attribute("style", style));
    HtmlWords words(*line.block, styles);
    words.start(font);
    words.startLineOfCell(line, line.firstChar);
    words.writeAllWords();
    words.endLine(false);
    words.finish();
}

} // namespace

void writeNumberedLines(Blocks blocks, const HtmlStyles& styles) {
    // Stays at this value if there are only numbers, and then writeLine, which uses it, is not
    // called.
    int textLeft = INT_MAX;
    for (const TextBlockRecord* text : blocks) {
        if (areNumbers(*text)) continue;
        for (const PageLine* line = Fa_FirstLine(text); line; line = Fa_NextLine(line))
            textLeft = std::min(textLeft, leftOnPage(*line));
    }
    const HtmlElement table("table", attribute("class", "apart"));
    for (const TextRow& row : rowsOf(blocks)) {
        const HtmlElement element("tr");
        // An element that ends at once: the empty cell keeps the text out of the column of
        // numbers.
        if (!areNumbers(*row.cells.front().line->block)) HtmlElement("td");
        const PageLine* written = nullptr;
        for (const TextCell& cell : row.cells) {
            // A line may be split into several cells of the row, but it is written whole at the
            // first of them.
            if (cell.line == written) continue;
            written = cell.line;
            cell.line->formatFlags |= FormatFlag::Written;
            if (areNumbers(*written->block))
                writeNumber(*written);
            else
                writeLine(*written, textLeft, styles);
        }
    }
}
