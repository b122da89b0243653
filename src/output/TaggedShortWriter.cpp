/*
 * Writes a page as short tagged text, word by word as it was received, without paragraph groups or
 * column sets. After the opening records, each block gives its languages and layout and then its
 * lines, where every word has its confidence and box ahead of its characters. Table cells go the
 * same way, but within a TableGridWriter that lives from the first cell to the last. Lines are
 * marked as they are written, and marked ones are passed over.
 */
#include "format/LineWalkers.h"
#include "output/OutputDocument.h"
#include "output/PageWriters.h"
#include "output/TableGridWriter.h"
#include "output/TaggedPageRecords.h"
#include "output/TaggedRecordText.h"
#include "output/TaggedWords.h"
#include "pagetext/FontTable.h"

#include <optional>

namespace {

constexpr OpeningRecords opening{'L', Due::ShortHeader, Due::ShortPage};

void writeBox(const WordValues& word) {
    // The last field tells the box of a word, 0, from that of a leader, 1.
    writeRecord('b', word.box.left, word.box.top, word.box.right, word.box.bottom, word.baseline, 0);
}

// As it was received, without what format analysis made of it.
void writeLayoutRecord(const TextBlockRecord& block) {
    const LayoutValues& layout = block.layout;
    std::vector<int> points;
    for (const ColumnSpan& column : layout.points) points.insert(points.end(), {column.first, column.last});
    writeRecord('G', block.linkZoneId, layout.kind, layout.pointCount, layout.reference, layout.columnValue,
                layout.startColumn, layout.endColumn, layout.startRow, layout.endRow, layout.columnIndex,
                int(layout.flags), std::span<const int>(points));
}

void writeGap(const WhiteMarkup& gap) {
    const int width = gap.gapRight - gap.gapLeft;
    // White without a leader needs one record. A leader gets its box first, then its characters.
    if (!gap.leader[0]) return writeRecord('h', gap.gapLeft, width, gap.sequence);
    const char leader[] = {char(gap.leader[0]), char(gap.leader[1])};
    const Rect& box = gap.leaderBox;
    writeRecord('b', box.left, box.top, box.right, box.bottom, 0, 1);
    // A 0 in second place means that the leader has one character.
    writeRecord('l', std::string_view(leader, gap.leader[1] ? 2 : 1), gap.gapLeft, width, gap.sequence);
}

void writeLine(const PageLine& line, TaggedWords& words) {
    const TextBlockRecord& block = *line.block;
    writeLineEnd();
    // The indent counts from the left edge of the block, which writeZoneRecords has filled in if
    // it was unset: 260 in a block from 200 gives 60.
    writeRecord('s', block.objectId, block.text.left, line.textLeft - block.text.left, line.sequence, line.baseline);
    if (const LineBox* box = line.lineBox)
        writeRecord('u', box->box.top, box->box.left, box->box.right, box->box.bottom, box->kind, unset);
    words.startLine(line);
    LineWord word = firstWordOf(line);
    do {
        // The values of a word are kept with the white before it; the first word has none before
        // it, so the line keeps them.
        const WordValues& values = word.gapBefore ? word.gapBefore->word : line.firstWord;
        if (word.gapBefore) writeGap(*word.gapBefore);
        writeRecord('w', values.confidence);
        words.startWord(values);
        words.writeFontAt(word.firstChar);
        writeBox(values);
        words.Out_WriteWordChars(word, false);
    } while (moveToNextWord(line, word));
    words.endLine(line, false);
    writeRecord('y', block.text.right, block.text.right - line.right, line.baseline);
}

void writeBlock(TextBlockRecord& block) {
    writeRecord('e', block.objectId);
    writeLineEnd();
    writeLanguageRecord(block);
    writeLayoutRecord(block);
    // One for all lines, so that what it keeps lasts from line to line.
    TaggedWords words(block);
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        if (line->formatFlags & FormatFlag::Written) continue;
        // Set before the line is written, and it stays set, so a later pass skips the line unless
        // Out_SetWriteMode has cleared it.
        line->formatFlags |= FormatFlag::Written;
        writeLine(*line, words);
    }
}

// `table` belongs to the caller, as it has to outlast the call: the first cell fills it and the
// last empties it, ready for another table. The last is known by the next block's zoneRecord, so
// cells of a table must be neighbours in the list.
void writeTableCell(const PageContext& page, TextBlockRecord& cell, std::optional<TableGridWriter>& table) {
    if (!table) table.emplace(page, cell, TableGridWriter::Positions::OfPage);
    table->Out_TableCellStart(cell);
    writeBlock(cell);
    const bool isLast = !cell.next || cell.next->zoneRecord != cell.zoneRecord;
    table->Out_TableCellEnd(cell, isLast);
    if (isLast) table.reset();
}

} // namespace

void Tavo_WritePageShort(PageContext& page, std::span<const BlockSelection> selection) {
    writeHeaderWhenDue(opening);
    writePageRecordWhenDue(opening, page, false);
    // Before any block, since lines are measured from the text edges that this fills in.
    writeZoneRecords(page, selection);
    writeRegionRecords(page, selection);
    writeRulingRecords(page);
    writeFontRecords();
    std::optional<TableGridWriter> table;
    // The selection only filters here; blocks come in page order, whatever its own order is, and
    // each at most once.
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next) {
        if (!isSelected(*block, selection)) continue;
        if (isTableCell(*block))
            writeTableCell(page, *block, table);
        else
            writeBlock(*block);
    }
    const Rect& text = page.text;
    writeLineEnd();
    writeRecord('g', page.skew, text.left, text.top, text.right, text.bottom);
    writeLineEnd();
}
