// Writes a page as the content of a PDF page. The page's upper left corner is the origin: it reaches down from there.

#include "engine/Parameters.h"
#include "output/OutputDocument.h"
#include "output/PagePrinting.h"
#include "output/PageTitle.h"
#include "output/PageWriters.h"
#include "output/pdf/PdfWords.h"
#include "output/tagged/TaggedPageRecords.h"

namespace {

struct Corner {
    double x, y;
};
// PDF counts y upward, so what lies further down the page gets a lower, negative y.
Corner cornerAt(int x, int y) { return {pointsOf(x), -pointsOf(y)}; }

void writeRulings(const PageContext& page) {
    for (const PageRuling& ruling : page.rulings) {
        if (ruling.inText) continue;
        // The place of a ruling is its middle, and half its length goes to either side: at x 300 a
        // horizontal one of length 200 runs from 200 to 400.
        const int half = ruling.length / 2, across = ruling.horizontal ? half : 0, down = ruling.horizontal ? 0 : half;
        const Corner start = cornerAt(ruling.x - across, ruling.y - down),
                     end = cornerAt(ruling.x + across, ruling.y + down);
        printLine(pointsOf(ruling.thickness), "w");
        printLine(start.x, start.y, "m");
        printLine(end.x, end.y, "l");
        printLine("S");
    }
}

void writeBorders(const TextBlockRecord& block) {
    const Box& box = block.box;
    const Corner topLeft = cornerAt(box.left, box.top), bottomRight = cornerAt(box.right, box.bottom);
    // The outline is walked from corner to corner. A side that is not drawn becomes a move instead
    // of a line, so the next one still starts at its own corner.
    const auto side = [](bool isDrawn, double x, double y) { printLine(x, y, isDrawn ? "l" : "m"); };
    printLine(1, "w");
    printLine(topLeft.x, topLeft.y, "m");
    side(block.borders.left, topLeft.x, bottomRight.y);
    side(block.borders.bottom, bottomRight.x, bottomRight.y);
    side(block.borders.right, bottomRight.x, topLeft.y);
    side(block.borders.top, topLeft.x, topLeft.y);
    printLine("S");
}

void writeBlackBox(const TextBlockRecord& block) {
    // "re" builds a box to the right and upward, so it is given the lower left corner.
    const Corner corner = cornerAt(block.box.left, block.box.bottom);
    printLine(corner.x, corner.y, pointsOf(block.box.right - block.box.left),
              pointsOf(block.box.bottom - block.box.top), "re");
    printLine("f");
}

void writeContent(const PageContext& page, std::span<const BlockSelection> selection, const PdfSettings& settings) {
    const bool isVisible = settings.mode != PdfMode::InvisibleText;
    // Paths may not be drawn within a text object, so they come before BT. Black boxes must also
    // be painted before the white letters that stand on them.
    if (isVisible) {
        writeRulings(page);
        for (const TextBlockRecord* block = page.blocks.first; block; block = block->next) {
            if (block->isInverted) writeBlackBox(*block);
            if (block->zoneRecord) writeBorders(*block);
        }
    }
    printLine("BT");
    printLine(isVisible ? 0 : 3, "Tr");
    // One writer serves the whole page, as it remembers the font, place and stretch that the
    // reader has reached.
    PdfWords words(settings);
    for (const TextBlockRecord* block = page.blocks.first; block; block = block->next) {
        if (!isSelected(*block, selection)) continue;
        if (block->isInverted) printLine(1, "g"); // white
        words.writeBlock(*block);
        if (block->isInverted) printLine(0, "g");
    }
    printLine("ET");
}

}

void Pdf_WritePage(PageContext& page, std::span<const BlockSelection> selection) {
    const PdfSettings settings{Eng_GetParam(Param::PdfMode), Eng_GetParam(Param::PdfLeastConfidence),
                               Eng_GetParam(Param::PdfFiguresOnly) != 0};
    if (settings.mode == PdfMode::Nothing || !page.blocks.first) return;
    if (Out_Document().title.empty()) Out_Document().title = titleOf(page);
    int& object = Out_Document().pdfObjects;
    // The length is known only once the content is written, so it gets an object of its own behind
    // the stream. If the next free number is 5, the stream is object 5, its length is object 6,
    // and the next page starts at 7.
    printLine(object, 0, "obj");
    printLine("<< /Length", object + 1, "0 R >>");
    printLine("stream");
    const size_t start = Out_Text().size();
    writeContent(page, selection, settings);
    const size_t length = Out_Text().size() - start;
    printLine("endstream");
    printLine("endobj");
    printLine(object + 1, 0, "obj");
    printLine(int(length));
    printLine("endobj");
    object += 2;
}
