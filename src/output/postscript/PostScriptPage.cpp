// Writes a page as PostScript. The page's upper left corner is the origin: it reaches down from there.

#include "engine/Parameters.h"
#include "format/LineWalkers.h"
#include "imaging/rects/BoxUnion.h"
#include "output/OutputDocument.h"
#include "output/PagePrinting.h"
#include "output/PageWriters.h"
#include "output/WordPlaces.h"
#include "output/postscript/PostScriptParts.h"
#include "output/postscript/PostScriptWords.h"
#include "output/tagged/TaggedPageRecords.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Zones may reach beyond the text, and HangFromTop has to know the full extent to shrink the page
// enough. The least size of 10, a millimetre, keeps its divisions away from zero.
void placeOnPaper(const PageContext& page) {
    int right = page.text.right, bottom = page.text.bottom;
    for (const ZoneEntry& zone : page.zoneEntries) {
        right = std::max(right, zone.box.right);
        bottom = std::max(bottom, zone.box.bottom);
    }
    printLine(pointsOf(std::max(right, 10)), pointsOf(std::max(bottom, 10)), "HangFromTop");
}

// Beside all text, with no ruling across that meets it, as a frame has. A bar that marks some lines stands further
// inside the page and ends with the text.
bool isEdgeOfPaper(const PageRuling& ruling, const PageContext& page) {
    // A ruling less than 100 tenths, or 1 cm, from the page's side, or reaching more than that
    // above or below the text, may be the paper's edge. near is how far a ruling across may miss
    // it and still count as meeting it.
    constexpr int near = 20, margin = 100;
    if (ruling.horizontal) return false;
    Box text;
    for (const TextBlockRecord* block = page.blocks.first; block; block = block->next)
        if (Fa_FirstLine(block)) Box_Union(text, block->text);
    if (text.left < ruling.x && ruling.x < text.right) return false;
    const int half = ruling.length / 2;
    const bool isAtBorder = std::min(ruling.x, page.text.right - ruling.x) < margin,
               passesText = ruling.y - half < text.top - margin || ruling.y + half > text.bottom + margin;
    if (!isAtBorder && !passesText) return false;
    // x and y are a ruling's middle, so distances are doubled to compare them with whole lengths.
    // A ruling across from 200 to 800 has its middle at 500; an upright one at 190 is 310 away,
    // and 620 < 600 + 40 means that they meet if their heights fit too.
    return std::ranges::none_of(page.rulings, [&](const PageRuling& other) {
        return other.horizontal && 2 * std::abs(other.x - ruling.x) < other.length + 2 * near &&
               2 * std::abs(other.y - ruling.y) < ruling.length + 2 * near;
    });
}

void drawRulings(const PageContext& page, bool alsoInText) {
    for (const PageRuling& ruling : page.rulings) {
        // Rulings in the text are left out unless asked for, and those that are part of a line
        // even then.
        if ((ruling.inText && (!alsoInText || isPartOfLine(ruling))) || isEdgeOfPaper(ruling, page)) continue;
        const double x = pointsOf(ruling.x), y = -pointsOf(ruling.y), half = pointsOf(ruling.length) / 2;
        const double across = ruling.horizontal ? half : 0, down = ruling.horizontal ? 0 : half;
        printLine(pointsOf(ruling.thickness), "setlinewidth", x - across, y - down, "moveto", x + across, y + down,
                  "lineto stroke");
    }
    // The frames that notePage strokes next rely on this width.
    printLine(1, "setlinewidth");
}

}

void Ps_WritePage(PageContext& page, std::span<const BlockSelection> selection) {
    const PostScriptSettings settings{Eng_GetParam(Param::ZonePictures) != 0, Eng_GetParam(Param::FitWords) != 0,
                                      Eng_GetParam(Param::WordPictures) != 0};
    uint32_t& due = Out_Document().due;
    // Must come before placeOnPaper, which already uses a procedure of the prolog. Clearing the
    // bit keeps the next page from writing it again.
    if (due & Due::Prolog) writePostScriptProlog();
    due &= ~uint32_t(Due::Prolog);
    printLine("%%Page:", page.pageNumber, page.pageNumber);
    placeOnPaper(page);
    // Later paint covers earlier paint, so rulings, regions and notes go down before the words.
    drawRulings(page, settings.zonePictures);
    if (settings.zonePictures)
        for (const ZoneEntry& zone : page.zoneEntries) drawRegion(zone.objectId);
    else
        notePage(page);
    // Made anew for each page, so that it does not rely on a font chosen on another one.
    PostScriptWords words(settings);
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next)
        if (isSelected(*block, selection)) words.writeBlock(*block);
    printLine("showpage");
}
