/*
 * Draws over a PostScript page what the layout analysis made of it. notePage comes before the
 * words and puts down the document's name, the frames of zones and a label for each block;
 * noteLineEnd follows the words of a line and adds small marks for paragraphs, tabs and breaks.
 * kindOf decides both the label and the colour, which chooseColourOfBlock also gives to the
 * block's text. What is printed here relies on the prolog's F and its fonts, and on an origin at
 * the page's upper left corner.
 */
#include "format/FormatRecords.h"
#include "output/OutputDocument.h"
#include "output/PagePrinting.h"
#include "output/postscript/PostScriptParts.h"

#include <algorithm>

namespace {

namespace Colour {
constexpr std::string_view black = "0 0 0", red = "1 0 0", green = "0 1 0", blue = "0 0 1", yellow = "1 1 0",
                           magenta = "1 0 1", purple = "0.5 0 0.5", teal = "0.3 0.8 0.8", orange = "1 0.5 0";
}

void choose(std::string_view colour) { printLine(colour, "setrgbcolor"); }

// What is drawn meanwhile leaves colour, font and place as they were.
class Aside {
public:
    // The font chosen here is undone by the destructor's grestore. PostScriptWords counts on that:
    // it remembers the font it chose last and does not choose it again after a mark.
    Aside(std::string_view colour) {
        printLine("gsave");
        choose(colour);
        printLine("9 /_Times-Roman F");
    }
    ~Aside() { printLine("grestore"); }
};

void showText(const std::string& text) {
    Out_PutChar('(');
    for (const char character : text) printInString(uint8_t(character));
    printLine(") show");
}

// PostScript's y grows upwards, but the page reaches down from its origin, hence the minus.
void moveTo(int x, int y) { printLine(pointsOf(x), -pointsOf(y), "moveto"); }
void drawTo(int x, int y) { printLine(pointsOf(x), -pointsOf(y), "lineto"); }

// Leaves its colour set and, after stroke, no current point. Callers must choose a colour and move
// again before they show text.
void drawLine(std::string_view colour, Point from, Point to) {
    choose(colour);
    moveTo(from.x, from.y);
    drawTo(to.x, to.y);
    printLine("stroke");
}

// Sides that a ruling makes are black.
void drawFrame(const Box& box, std::string_view colour, const Borders& ruled = {}) {
    const Point topLeft{box.left, box.top}, topRight{box.right, box.top}, bottomLeft{box.left, box.bottom},
        bottomRight{box.right, box.bottom};
    // The borders default to none, so that a frame without rulings has the given colour on its
    // four sides.
    drawLine(ruled.left ? Colour::black : colour, topLeft, bottomLeft);
    drawLine(ruled.bottom ? Colour::black : colour, bottomLeft, bottomRight);
    drawLine(ruled.right ? Colour::black : colour, bottomRight, topRight);
    drawLine(ruled.top ? Colour::black : colour, topRight, topLeft);
}

struct BlockKind {
    std::string_view colour, name;
};

// The array must keep the order of LayoutKind from CaptionOrInset to LastFooter, as the kind's
// distance from the first is its index. A kind in that range wins over the Cell flag.
BlockKind kindOf(const LayoutValues& layout) {
    static constexpr BlockKind kinds[] = {{Colour::teal, "C"},     {Colour::purple, "S"},   {Colour::green, "L"},
                                          {Colour::magenta, "HL"}, {Colour::magenta, "HC"}, {Colour::magenta, "HR"},
                                          {Colour::blue, "FL"},    {Colour::blue, "FC"},    {Colour::blue, "FR"}};
    if (layout.kind >= LayoutKind::CaptionOrInset && layout.kind <= LayoutKind::LastFooter)
        return kinds[layout.kind - LayoutKind::CaptionOrInset];
    if (layout.flags & LayoutFlag::Cell) return {Colour::blue, "E"};
    return {Colour::black, layout.flags & LayoutFlag::Ruled ? "TV" : "T"};
}

// Its zone and number, its kind, and its place in columns or cells.
std::string labelOf(const TextBlockRecord& block) {
    const LayoutValues& layout = block.layout;
    const BlockKind kind = kindOf(layout);
    const auto text = [](int value) { return std::to_string(value); };
    // Zone 2 and object 7 as plain text in the second column give 2-7T2; as a cell in row 1 and
    // columns 2 to 3 they give 2-7Er11c23. The numbers of rows and columns follow each other
    // without a separator.
    std::string label = text(block.zoneSequence) + '-' + text(block.objectId) + std::string(kind.name);
    if (kind.name == "E")
        label +=
            'r' + text(layout.startRow) + text(layout.endRow) + 'c' + text(layout.startColumn) + text(layout.endColumn);
    else if (kind.name == "T" || kind.name == "TV" || kind.name == "L")
        label += text(layout.columnIndex + 1);
    // Appends for example #3. For C the number is the block's reference, with negative ones shown
    // as 0; otherwise it is the count of points.
    if (layout.flags & LayoutFlag::OrderStart)
        label += '#' + text(kind.name == "C" ? std::max(layout.reference, 0) : layout.pointCount);
    return label;
}

void noteColumns(const TextBlockRecord& block) {
    const int top = block.text.top, bottom = block.groupBottom;
    // A red line shows where a span begins and a green one where it ends, down to groupBottom
    // rather than to the end of this block's text.
    for (const ColumnSpan& column : block.layout.points) {
        drawLine(Colour::red, {column.first, top}, {column.first, bottom});
        drawLine(Colour::green, {column.last, top}, {column.last, bottom});
    }
}

void noteBlock(const TextBlockRecord& block) {
    constexpr int corner = 20; // tenths of a millimetre
    const Box& text = block.text;
    if (block.zoneRecord) drawFrame(block.box, Colour::yellow, block.borders);
    drawLine(Colour::green, {text.left, text.top}, {text.left + corner, text.top});
    drawLine(Colour::green, {text.left, text.top}, {text.left, text.top + corner});
    drawLine(Colour::green, {text.right, text.bottom}, {text.right - corner, text.bottom});
    drawLine(Colour::green, {text.right, text.bottom}, {text.right, text.bottom - corner});
    if (block.layout.flags & LayoutFlag::OrderStart && kindOf(block.layout).name != "C") noteColumns(block);
    // The lines before this left another colour and no current point. The label then stands 2
    // points above the text's upper left corner.
    choose(Colour::orange);
    moveTo(text.left, text.top);
    printLine("0 2 rmoveto");
    showText(labelOf(block));
}

// The rise is in points. Since the aside brings the current point back, the marks of a line start
// at one place and are told apart by height: 4 for paragraphs, 0 for tabs, -4 for a break. The
// inner gsave keeps the point that fill would lose.
void markLineEnd(std::string_view colour, int rise, const std::string& text) {
    const Aside aside(colour);
    printLine(0, rise, "rmoveto");
    printLine("gsave 0 3 rlineto 3 0 rlineto 0 -3 rlineto fill grestore 4 0 rmoveto");
    showText(text);
}

}

void notePage(const PageContext& page) {
    const Aside aside(Colour::magenta);
    moveTo(page.text.left, page.text.top);
    printLine("0 12 rmoveto");
    // Shown before the first frame, while the colour of the aside still holds.
    showText(Out_Document().name);
    drawFrame(page.text, Colour::black);
    for (const ZoneEntry& zone : page.zoneEntries) {
        drawFrame(zone.box, Colour::yellow);
        drawFrame(zone.layoutBox, Colour::yellow);
    }
    // Goes through the whole page, whereas Ps_WritePage writes the words of selected blocks only.
    for (const TextBlockRecord* block = page.blocks.first; block; block = block->next) noteBlock(*block);
}

void chooseColourOfBlock(const TextBlockRecord& block) { choose(kindOf(block.layout).colour); }

void noteLineEnd(const PageLine& line) {
    const TextBlockRecord& block = *line.block;
    for (const BlockEntry* entry = block.paragraphs; entry; entry = entry->next) {
        // Lines are compared by address. An entry without references or without a description gets
        // no mark.
        if (!entry->references || entry->references->line != &line || !entry->references->description) continue;
        const PpdRecord& paragraph = *entry->references->description;
        markLineEnd(Colour::red, 4, paragraph.type == ParagraphType::Centred ? "c" : std::to_string(paragraph.id));
    }
    const auto isIn = [&line](const TabSet* set) {
        return set->firstLine->index <= line.index && line.index <= set->lastLine->index;
    };
    if (block.tabSets)
        for (const TabSet* set : block.tabSets->sets)
            if (isIn(set) && set->description) markLineEnd(Colour::magenta, 0, std::to_string(set->description->id));
    // The empty text leaves just the red square.
    if (&line == block.lines.last && block.layout.flags & LayoutFlag::BreakBefore) markLineEnd(Colour::red, -4, "");
}
