/*
 * Writes a page as boxes with absolute positions, measured from the page element around them.
 * Rulings come first, then pictures, then text; boxes placed like this are painted in the order of
 * the document, so text stays visible where they overlap. Text goes block by block through rows
 * and cells, with one HtmlWords for the whole block, because a line may go on from one cell to the
 * next.
 */
#include "engine/Interaction.h"
#include "output/PagePrinting.h"
#include "output/html/HtmlBlocks.h"
#include "output/html/HtmlStyles.h"
#include "output/html/HtmlText.h"
#include "output/html/HtmlWords.h"
#include "output/plain/TextCells.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int percentAboveBaseline = 84; // of the size of a font, in a line as high as it

std::string css(std::string_view property, int tenthsOfMm) {
    // Rounded to a tenth of a point and put together from whole numbers, so the decimal mark is a
    // point in any locale. An inch, 254 tenths of a millimetre, gives 72.0pt.
    const int tenthsOfPoint = int(std::lround(10 * pointsOf(tenthsOfMm)));
    return std::string(property) + ':' + std::to_string(tenthsOfPoint / 10) + '.' +
           std::to_string(std::abs(tenthsOfPoint % 10)) + "pt;";
}

std::string placeOf(int left, int top, int width) {
    return "position:absolute;" + css("left", left) + css("top", top) + css("width", width);
}

void writeRuling(const PageRuling& ruling) {
    constexpr int thinnest = 2;
    // The place of a ruling is the middle of its length: a horizontal one at 500 with a length of
    // 300 begins at 350.
    const int half = ruling.length / 2, thickness = std::max(ruling.thickness, thinnest);
    const std::string place = ruling.horizontal
                                  ? placeOf(ruling.x - half, ruling.y, ruling.length) + css("height", thickness)
                                  : placeOf(ruling.x, ruling.y - half, thickness) + css("height", ruling.length);
    const HtmlElement element("div", attribute("style", place + "background:black"));
}

// It is as wide as on the page, whatever font the browser has.
void writeCell(const TextCell& cell, const HtmlStyles& styles, HtmlWords& words) {
    const PageLine& line = *cell.line;
    const int font = styles.fontOf(line), size = Fa_Font(font).pointSize * tenthsOfMmPerInch / pointsPerInch;
    // A font of 12 points is 42 tenths of a millimetre high, and its box begins 35 above the
    // baseline.
    const int top = line.block->originY + line.baseline - size * percentAboveBaseline / 100;
    // The width works together with text-align-last:justify from pageStyle, which stretches the
    // words to fill it.
    const HtmlElement element(
        "div", attribute("class", styles.blockClass(font)) +
                   attribute("style", placeOf(cell.left, top, cell.right - cell.left) + styles.blockStyle(font)));
    words.start(font);
    for (const LineWord& word : cell.words) {
        // The gap before the first word is left out, since the left edge of the box already allows
        // for it. The comparison is of addresses, so word has to be a reference.
        if (&word != &cell.words.front()) words.writeGap(*word.gapBefore);
        words.writeWord(word);
    }
    // A gap after the last word means that the line goes on in another cell, so it is not ended
    // yet.
    if (!cell.words.back().gapAfter) words.endLine(false);
    words.finish();
}

void writeBlock(const TextBlockRecord& block, const HtmlStyles& styles) {
    HtmlWords words(block, styles);
    const PageLine* line = nullptr;
    for (const TextRow& row : rowsOf(block)) {
        for (const TextCell& cell : row.cells) {
            // A line split into several cells is started once.
            if (cell.line != line) words.startLine(*cell.line);
            line = cell.line;
            cell.line->formatFlags |= FormatFlag::Written;
            writeCell(cell, styles, words);
        }
    }
}

} // namespace

void writePlacedPage(const PageContext& page, const HtmlStyles& styles) {
    for (const PageRuling& ruling : page.rulings) writeRuling(ruling);
    for (const ZoneEntry& region : page.zoneEntries) {
        const Box& box = region.box;
        // The end of the style undoes what the built-in sheet sets for pictures, which would
        // shrink or shift this one.
        writePicture(region, placeOf(box.left, box.top, box.right - box.left) + css("height", box.bottom - box.top) +
                                 "max-width:none;margin:0");
    }
    for (const TextBlockRecord* block = page.blocks.first; block && Eng_IsPageTextWanted(); block = block->next)
        writeBlock(*block, styles);
}
