/*
 * Turns the page's descriptive data into records: header, page, zones, regions, rulings, fonts and
 * languages. The header and page records depend on bits in the shared document's due mask, which
 * are cleared as they are used, so repeated calls write nothing more until the bits are set again.
 * Zones and regions are filtered by the selection, and their order numbers come from the page when
 * it is empty and from the place in the selection otherwise. Writing a zone also fills in missing
 * text edges of its block, which later steps can rely on.
 */
#include "output/tagged/TaggedPageRecords.h"

#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "output/OutputDocument.h"
#include "output/tagged/TaggedRecordText.h"
#include "output/tagged/TaggedWords.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr int blockKind = 1, regionKind = 2; // of a selection

// Tests and clears in one step. With several bits in the section, one that is set is enough, and
// all of them are cleared.
bool takeDue(uint32_t section) {
    uint32_t& due = Out_Document().due;
    const bool isDue = due & section;
    due &= ~section;
    return isDue;
}

// Values count from 1, and one outside the range falls back to the first letter: with "RBIT", 3
// gives 'I' while 0 and 9 give 'R'. The letters must not be empty.
char letterOf(std::string_view letters, int value) {
    return value >= 1 && value <= int(letters.size()) ? letters[size_t(value) - 1] : letters[0];
}

// Counted from 1. 0: neither the block nor its table is in the selection.
int placeIn(std::span<const BlockSelection> selection, const TextBlockRecord& block) {
    const auto names = [&block](const BlockSelection& selected) {
        // A cell answers to its own id and to that of its table, so selecting the table selects
        // its cells.
        const bool isItsTable = isTableCell(block) && selected.objectId == block.linkZoneId;
        return selected.kind == blockKind && (selected.objectId == block.objectId || isItsTable);
    };
    // The first match counts, so a block that is named twice has the place of its first mention.
    const auto found = std::ranges::find_if(selection, names);
    return found == selection.end() ? 0 : int(found - selection.begin()) + 1;
}

// The text flag wins over the cell flag: a block with both is 'T'.
char kindLetter(const TextBlockRecord& block) {
    if (block.layout.flags & LayoutFlag::Text) return 'T';
    return block.layout.flags & LayoutFlag::Cell ? 'c' : 'C';
}

// The edges that are unset are taken from the page frame and stay in the block, which is why it is
// not const. The block frame written later computes its width from them, so zone records have to
// come before the blocks.
void writeZoneRecord(const PageContext& page, TextBlockRecord& block, int sequence) {
    if (block.text.left == unset) block.text.left = page.frame.left;
    if (block.text.right == unset) block.text.right = page.frame.right;
    const Box& box = block.box;
    writeLineEnd();
    writeRecord(Record::ZoneStart{.zone = block.objectId,
                                  .order = sequence,
                                  .top = block.text.top,
                                  .height = block.text.bottom - block.text.top,
                                  .kind = kindLetter(block),
                                  .label = block.label,
                                  .remark = block.remark,
                                  .name = block.name,
                                  .box = {box},
                                  .borders = block.borders,
                                  .isInverted = block.isInverted});
}

void writeRegionRecord(const ZoneEntry& region, int order) {
    writeLineEnd();
    writeRecord(Record::Region{.region = region.objectId,
                               .order = order,
                               .imageCoding = region.imageCoding,
                               .box = region.box,
                               .name = region.name,
                               .layoutBox = region.layoutBox});
}

// The number is the font's index in the table. The three heights are divided by 100 and lose their
// fraction, so 1250 becomes 12, while the point size goes out as it is.
void writeFontRecord(int number, const FontTableEntry& font) {
    writeLineEnd();
    writeRecord(Record::Font{.number = number,
                             .name = font.name,
                             .style = letterOf("RBIT", font.style),
                             .face = letterOf("stqr", font.fontClass),
                             .width = font.width,
                             .pitch = font.pitch == variablePitch ? 'V' : 'F',
                             .capHeight = font.capHeight / 100,
                             .descenderHeight = font.descenderHeight / 100,
                             .xHeight = font.xHeight / 100,
                             .pointSize = font.pointSize,
                             .widthRatio = font.widthRatio});
}

} // namespace

void writeHeaderWhenDue(const OpeningRecords& opening) {
    // The bits are given up before anything is written, and the document name depends on the same
    // ones, so both records come together or not at all.
    if (!takeDue(opening.headerDue)) return;
    writeLineEnd();
    writeRecord(Record::Header{.form = opening.form});
    writeLineEnd();
    writeRecord(Record::DocumentName{Out_Document().name});
}

// The result tells the caller whether the record was written, so that a record belonging to it can
// follow directly.
bool writePageRecordWhenDue(const OpeningRecords& opening, const PageContext& page, bool joinsBlocks) {
    if (!takeDue(opening.pageDue)) return false;
    // A parameter counts as on at exactly 1; any other value is off.
    const auto isOne = [](Param param) { return Eng_GetParam(param) == 1; };
    // The options are read here together with the page record. When the record is not due, this
    // call leaves them as they were.
    readTaggedOptions();
    writeLineEnd();
    writeRecord(Record::PageStart{.number = page.pageNumber,
                                  .orientation = char(page.orientation),
                                  .joinsBlocks = joinsBlocks,
                                  .style = page.pageStyle == PageStyle::Draft ? 'F' : 'S',
                                  .skewCorrections = page.deskew,
                                  .senderValue = page.senderValue,
                                  .xDpi = page.xResolution,
                                  .yDpi = page.yResolution,
                                  .text = page.text,
                                  .hasReducedLayout = !Eng_Page().hasFoundZones && isOne(Param::ReducedLayout),
                                  .hasCallerZones = !Eng_Page().hasFoundZones && isOne(Param::CallerZones),
                                  .wordBoxUnit = isOne(Param::BoxesInPixels) ? 2 : 1});
    return true;
}

// The flag alone is not enough. A block without a zone record has no table to be matched with and
// is treated as an ordinary block.
bool isTableCell(const TextBlockRecord& block) { return block.layout.flags & LayoutFlag::Cell && block.zoneRecord; }

bool isSelected(const TextBlockRecord& block, std::span<const BlockSelection> selection) {
    return selection.empty() || placeIn(selection, block) > 0;
}

// The records follow the order of the page's block list; only their numbers follow the selection.
// If the second item selected is a table, all its cells that are not also named earlier get the
// number 2.
void writeZoneRecords(PageContext& page, std::span<const BlockSelection> selection) {
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next)
        if (isSelected(*block, selection))
            writeZoneRecord(page, *block, selection.empty() ? block->zoneSequence : placeIn(selection, *block));
}

void writeRegionRecords(const PageContext& page, std::span<const BlockSelection> selection) {
    if (selection.empty())
        for (const ZoneEntry& region : page.zoneEntries) writeRegionRecord(region, region.order);
    // The position counts every item of the selection, also blocks and ids that match no region. A
    // region behind two blocks is therefore written with order 3, and the numbers of blocks and
    // regions do not collide.
    int position = 0;
    for (const BlockSelection& selected : selection) {
        position++;
        const auto region = std::ranges::find(page.zoneEntries, selected.objectId, &ZoneEntry::objectId);
        if (selected.kind == regionKind && region != page.zoneEntries.end()) writeRegionRecord(*region, position);
    }
}

// Each ruling starts on a line of its own; a style outside 1 to 3 is written as 's'.
void writeRulingRecords(const PageContext& page) {
    for (const PageRuling& ruling : page.rulings) {
        writeLineEnd();
        writeRecord(Record::Ruling{.x = ruling.x,
                                   .y = ruling.y,
                                   .direction = ruling.horizontal ? 'H' : 'V',
                                   .length = ruling.length,
                                   .style = letterOf("sdt", ruling.style),
                                   .thickness = ruling.thickness,
                                   .gap = ruling.gap,
                                   .sequence = ruling.sequence,
                                   .place = ruling.inRegion ? 'I' : 'R',
                                   .inText = ruling.inText});
    }
}

// Undefined fonts are left out without renumbering the rest, so the numbers stay indexes into the
// table: with font 2 undefined, 0, 1 and 3 are written. Font 0 is written even when it is
// undefined, as it is the one that other code falls back to.
void writeFontRecords() {
    const auto fonts = Out_FontTable();
    for (size_t number = 0; number < fonts.size(); number++)
        if (number == 0 || fonts[number].isDefined) writeFontRecord(int(number), fonts[number]);
}

// The record needs at least one language, so an empty list is written as a single 0. Of a longer
// list the first 90 are kept; the block's own list is not changed.
void writeLanguageRecord(const TextBlockRecord& block) {
    constexpr size_t most = 90;
    Record::Languages record{block.codePage, block.languages};
    if (record.languages.empty()) record.languages = {0};
    if (record.languages.size() > most) record.languages.resize(most);
    writeRecord(record);
}
