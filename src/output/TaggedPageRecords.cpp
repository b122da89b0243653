/*
 * Writes the records that open a page: header, page, zones, regions, rulings and fonts, and the
 * language record of a block. Both page writers use them, each with its own OpeningRecords, whose
 * bits in the document's `due` say whether header and page record are still to come. A selection
 * limits and numbers the zone and region records; an empty one stands for the whole page. Zone
 * records have to come before the contents of the blocks, because writing them also fills in
 * missing text edges.
 */
#include "output/TaggedPageRecords.h"

#include "engine/Parameters.h"
#include "output/OutputDocument.h"
#include "output/TaggedRecordText.h"
#include "output/TaggedWords.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr int blockKind = 1, regionKind = 2; // of a selection

// Clears the bits as it asks, so a record is written once until its bit is set again.
bool takeDue(uint32_t section) {
    uint32_t& due = Out_Document().due;
    const bool isDue = due & section;
    due &= ~section;
    return isDue;
}

// Values count from 1, and those out of range take the first letter: in "RBIT", 3 gives I, while 0
// and 5 give R.
char letterOf(std::string_view letters, int value) {
    return value >= 1 && value <= int(letters.size()) ? letters[size_t(value) - 1] : letters[0];
}

// Counted from 1. 0: neither the block nor its table is in the selection.
int placeIn(std::span<const BlockSelection> selection, const TextBlockRecord& block) {
    const auto names = [&block](const BlockSelection& selected) {
        const bool isItsTable = isTableCell(block) && selected.objectId == block.linkZoneId;
        return selected.kind == blockKind && (selected.objectId == block.objectId || isItsTable);
    };
    const auto found = std::ranges::find_if(selection, names);
    return found == selection.end() ? 0 : int(found - selection.begin()) + 1;
}

char kindLetter(const TextBlockRecord& block) {
    // Text goes before Cell when a block has both flags.
    if (block.layout.flags & LayoutFlag::Text) return 'T';
    return block.layout.flags & LayoutFlag::Cell ? 'c' : 'C';
}

void writeZoneRecord(const PageContext& page, TextBlockRecord& block, int sequence) {
    // Filled in for good, not just for this record: the block frame and the line records written
    // later count from these edges.
    if (block.text.left == unset) block.text.left = page.frame.left;
    if (block.text.right == unset) block.text.right = page.frame.right;
    const Rect& box = block.box;
    const Borders& borders = block.borders;
    writeLineEnd();
    writeRecord('t', block.objectId, sequence, block.text.top, block.text.bottom - block.text.top, kindLetter(block),
                std::string_view(block.label), std::string_view(block.remark), std::string_view(block.name), box.top,
                box.left, box.right, box.bottom, int(borders.top), int(borders.left), int(borders.bottom),
                int(borders.right), int(block.isInverted));
}

void writeRegionRecord(const ZoneEntry& region, int order) {
    writeLineEnd();
    writeRecord('x', region.objectId, order, region.imageCoding, region.box.left, region.box.top, region.box.right,
                region.box.bottom, std::string_view(region.name), region.layoutBox.left, region.layoutBox.top,
                region.layoutBox.right, region.layoutBox.bottom);
}

void writeFontRecord(int number, const FontTableEntry& font) {
    writeLineEnd();
    // Heights are divided as whole numbers, so 1250 becomes 12.
    writeRecord('f', number, std::string_view(font.name), letterOf("RBIT", font.style),
                letterOf("stqr", font.fontClass), font.width, font.pitch == variablePitch ? 'V' : 'F',
                font.capHeight / 100, font.descenderHeight / 100, font.xHeight / 100, font.pointSize, font.widthRatio);
}

} // namespace

void writeHeaderWhenDue(const OpeningRecords& opening) {
    // Asking already clears the bit, so nothing may return between this and the writing.
    if (!takeDue(opening.headerDue)) return;
    writeLineEnd();
    writeRecord('a', std::string_view("TAVO.12.0"), opening.form, std::string_view("QVX12.6f"));
    writeLineEnd();
    writeRecord('d', std::string_view(Out_Document().name));
}

// True if the record was written, so that the caller can add records that belong right behind it.
bool writePageRecordWhenDue(const OpeningRecords& opening, const PageContext& page, bool joinsBlocks) {
    if (!takeDue(opening.pageDue)) return false;
    const auto isOne = [](Param param) { return int(Eng_GetParam(param) == 1); };
    // Read only when a page record is due; what is written later for the page goes by these
    // options.
    readTaggedOptions();
    writeLineEnd();
    writeRecord('p', page.pageNumber, char(page.orientation), int(joinsBlocks),
                page.pageStyle == PageStyle::Draft ? 'F' : 'S', page.deskew, page.senderValue, page.xResolution,
                page.yResolution, page.text.left, page.text.top, page.text.right, page.text.bottom,
                isOne(Param::ReducedLayout), isOne(Param::CallerZones), isOne(Param::BoxesInPixels) + 1);
    return true;
}

// The flag alone is not enough: without a zoneRecord there is no table to write the cell into, and
// it is treated as a plain block.
bool isTableCell(const TextBlockRecord& block) { return block.layout.flags & LayoutFlag::Cell && block.zoneRecord; }

bool isSelected(const TextBlockRecord& block, std::span<const BlockSelection> selection) {
    return selection.empty() || placeIn(selection, block) > 0;
}

void writeZoneRecords(PageContext& page, std::span<const BlockSelection> selection) {
    // Zones stay in page order even with a selection. Only their numbers then come from it, in
    // place of zoneSequence.
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next)
        if (isSelected(*block, selection))
            writeZoneRecord(page, *block, selection.empty() ? block->zoneSequence : placeIn(selection, *block));
}

void writeRegionRecords(const PageContext& page, std::span<const BlockSelection> selection) {
    if (selection.empty())
        for (const ZoneEntry& region : page.zoneEntries) writeRegionRecord(region, region.order);
    int position = 0;
    for (const BlockSelection& selected : selection) {
        // Blocks are counted, too, so that regions and zones share one numbering: in a selection
        // of block, region, block the region gets 2. Ids the page doesn't have use up a number but
        // write nothing.
        position++;
        const auto region = std::ranges::find(page.zoneEntries, selected.objectId, &ZoneEntry::objectId);
        if (selected.kind == regionKind && region != page.zoneEntries.end()) writeRegionRecord(*region, position);
    }
}

void writeRulingRecords(const PageContext& page) {
    for (const PageRuling& ruling : page.rulings) {
        writeLineEnd();
        writeRecord('r', ruling.x, ruling.y, ruling.horizontal ? 'H' : 'V', ruling.length,
                    letterOf("sdt", ruling.style), ruling.thickness, ruling.gap, ruling.sequence,
                    ruling.inRegion ? 'I' : 'R', int(ruling.inText));
    }
}

void writeFontRecords() {
    const auto fonts = Out_FontTable();
    // Numbers are places in the font table and keep their gaps. Font 0 is written even if
    // undefined, since it also serves blocks without a font of their own.
    for (size_t number = 0; number < fonts.size(); number++)
        if (number == 0 || fonts[number].isDefined) writeFontRecord(int(number), fonts[number]);
}

void writeLanguageRecord(const TextBlockRecord& block) {
    constexpr size_t most = 90;
    constexpr int none[] = {0};
    // A block without languages gets a single 0, so the list is never empty; of a longer list the
    // first 90 are written.
    const std::span<const int> languages = block.languages.empty() ? std::span<const int>(none) : block.languages;
    writeRecord('O', block.codePage, languages.first(std::min(languages.size(), most)));
}
