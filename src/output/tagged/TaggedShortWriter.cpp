/*
 * Writes one page as tagged records: header and page records when they are due, then zones,
 * regions, rulings and fonts, then the selected blocks in chain order, then the page end. Each
 * block goes line by line and word by word through one TaggedWords, which carries font and
 * underline from line to line. Table cells share one TableGridWriter, opened at the first cell and
 * finished when a selected block is not of that table or the page ends.
 */
#include "format/LineWalkers.h"
#include "output/OutputDocument.h"
#include "output/PageWriters.h"
#include "output/tagged/TableGridWriter.h"
#include "output/tagged/TaggedPageRecords.h"
#include "output/tagged/TaggedRecordText.h"
#include "output/tagged/TaggedWords.h"
#include "pagetext/FontTable.h"

#include <optional>

namespace {

constexpr OpeningRecords opening{'L', Due::ShortHeader, Due::ShortPage};

void writeBox(const WordValues& word) { writeRecord(Record::WordBox{word.box, word.baseline, false}); }

void writeGap(const WhiteMarkup& gap) {
    const int width = gap.gapRight - gap.gapLeft;
    // A first byte of 0 means no leader, so the gap is a plain Space. A leader takes two records,
    // its box and then its text.
    if (!gap.leader[0]) return writeRecord(Record::Space{.left = gap.gapLeft, .width = width, .item = gap.sequence});
    writeRecord(Record::WordBox{gap.leaderBox, 0, true});
    const char leader[] = {char(gap.leader[0]), char(gap.leader[1])};
    writeRecord(Record::Leader{
        .text = std::string(leader, gap.leader[1] ? 2 : 1), .left = gap.gapLeft, .width = width, .item = gap.sequence});
}

void writeLine(const PageLine& line, TaggedWords& words) {
    const TextBlockRecord& block = *line.block;
    writeLineEnd();
    writeRecord(Record::LineStart{.zone = block.objectId,
                                  .zoneLeft = block.text.left,
                                  .indent = line.textLeft - block.text.left,
                                  .item = line.sequence,
                                  .baseline = line.baseline});
    if (line.lineBox) writeDropCapital(*line.lineBox);
    words.startLine(line);
    LineWord word = firstWordOf(line);
    do {
        // The first word has no gap before it, so its values are in the line; a later word's are
        // in the gap that precedes it.
        const WordValues& values = word.gapBefore ? word.gapBefore->word : line.firstWord;
        if (word.gapBefore) writeGap(*word.gapBefore);
        writeRecord(Record::WordConfidence{values.confidence});
        words.startWord(values);
        // The font is settled before the box, or a change at the word's first character would come
        // between the box and the text.
        words.writeFontAt(word.firstChar);
        writeBox(values);
        words.Out_WriteWordChars(word, false);
    } while (moveToNextWord(line, word));
    words.endLine(line, false);
    writeRecord(Record::LineEnd{
        .zoneRight = block.text.right, .toRight = block.text.right - line.right, .baseline = line.baseline});
}

void writeBlock(TextBlockRecord& block) {
    writeRecord(Record::BlockStart{block.objectId});
    writeLineEnd();
    writeLanguageRecord(block);
    writeRecord(Record::ZoneLayout::of(block.layout, block.linkZoneId)); // without what format analysis made of it
    TaggedWords words(block);
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        // The flag stays on the line, so a line that has been written is left out if its block
        // comes round again.
        if (line->formatFlags & FormatFlag::Written) continue;
        line->formatFlags |= FormatFlag::Written;
        writeLine(*line, words);
    }
}

void finishTable(std::optional<TableGridWriter>& table) {
    if (table) table->finish();
    table.reset();
}

void writeTableCell(const PageContext& page, TextBlockRecord& cell, std::optional<TableGridWriter>& table) {
    if (!table) table.emplace(page, cell, TableGridWriter::Positions::OfPage);
    table->Out_TableCellStart(cell);
    writeBlock(cell);
    table->Out_TableCellEnd(cell);
}

} // namespace

void Tavo_WritePageShort(PageContext& page, std::span<const BlockSelection> selection) {
    writeHeaderWhenDue(opening);
    writePageRecordWhenDue(opening, page, false);
    writeZoneRecords(page, selection);
    writeRegionRecords(page, selection);
    writeRulingRecords(page);
    writeFontRecords();
    std::optional<TableGridWriter> table;
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next) {
        if (!isSelected(*block, selection)) continue;
        // Comes before the cell is written, so that the first cell of another table finds no
        // writer and opens its own.
        if (table && !table->isOf(block->zoneRecord)) finishTable(table);
        if (isTableCell(*block))
            writeTableCell(page, *block, table);
        else
            writeBlock(*block);
    }
    finishTable(table);
    writeLineEnd();
    writeRecord(Record::PageEnd{.skew = page.skew, .text = page.text});
    writeLineEnd();
}
