/*
 * Writes the full tagged text of one page, plain or formatted according to the output format. The
 * opening records come first, then the zones, regions and fonts, then the blocks, and the page end
 * last. Each block passes through writeBlock, which finishes or opens a table grid around it and
 * starts a column set where one begins, and then through writeContents, which frames the text that
 * writeBlockText produces. The paragraph group, the open table, the bottom of the last text column
 * set and the last default font are carried from block to block, so the order of the blocks
 * matters.
 */
#include "engine/Parameters.h"
#include "format/CharacterWidths.h"
#include "format/LineWalkers.h"
#include "output/OutputDocument.h"
#include "output/OutputFormat.h"
#include "output/PageWriters.h"
#include "output/records/PageRecords.h"
#include "output/tagged/TableGridWriter.h"
#include "output/tagged/TaggedBlockWriter.h"
#include "output/tagged/TaggedPageRecords.h"
#include "output/tagged/TaggedRecordText.h"
#include "output/tagged/TaggedWords.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <optional>

namespace {

// Each form has its own due bits, so writing the plain text does not use up the header or page
// record of the formatted one.
constexpr OpeningRecords plain{'E', Due::Header, Due::Page}, formatted{'P', Due::FormattedHeader, Due::FormattedPage};

// Blocks are written sorted by what they are; unknown ones count as text.
enum class Part { Headers, Stamps, Text, Captions, Footers };
// Both orders have to name every part once: a part left out would lose its blocks, and one named
// twice would write them again.
constexpr Part joinedOrder[] = {Part::Captions, Part::Headers, Part::Footers, Part::Stamps, Part::Text};
constexpr Part usualOrder[] = {Part::Headers, Part::Stamps, Part::Text, Part::Captions, Part::Footers};

// The header kinds run up to, but not including, the first footer kind, while the last footer kind
// is included.
Part partOf(const TextBlockRecord& block) {
    const int kind = block.layout.kind;
    if (kind >= LayoutKind::Header && kind < LayoutKind::Footer) return Part::Headers;
    if (kind >= LayoutKind::Footer && kind <= LayoutKind::LastFooter) return Part::Footers;
    if (kind == LayoutKind::TimeStamp) return Part::Stamps;
    return kind == LayoutKind::CaptionOrInset ? Part::Captions : Part::Text;
}

// Holds the state of one pass over one page. The page is kept by reference and has to outlive the
// object.
class FullText {
public:
    // The space above the first text column set is measured from the top of the page frame.
    explicit FullText(PageContext& context) : context_(context), previousBottom_(context.frame.top) {
        page_.isFormatted = Out_Format() == OutputFormat::FormattedTaggedText;
        // The marks of earlier writing are cleared before the first block is reached.
        if (Eng_GetParam(Param::RewriteLines)) Out_SetWriteMode();
    }

    void write(std::span<const BlockSelection> selection) {
        const OpeningRecords& opening = page_.isFormatted ? formatted : plain;
        // Blocks are joined only when the whole page is written; with a selection the flag of the
        // page is ignored.
        const bool joins = selection.empty() && context_.pageFlags & PageFlag::JoinsBlocks;
        writeHeaderWhenDue(opening);
        // The page format depends on the page record, so it is left out when that record was
        // already written.
        if (writePageRecordWhenDue(opening, context_, joins) && page_.isFormatted) writePageFormat();
        writeZoneRecords(context_, selection);
        writeRegionRecords(context_, selection);
        if (!page_.isFormatted) writeRulingRecords(context_);
        writeFontRecords();
        if (selection.empty())
            writeWholePage(joins ? std::span(joinedOrder) : std::span(usualOrder));
        else
            writeSelected(selection);
        // A table is otherwise finished when a block from elsewhere follows, and a group is closed
        // by later paragraphs. The last ones on the page have no such successor and must be ended
        // here, before the page end.
        finishTable();
        closeParagraphGroup(page_);
        writePageEnd();
    }

private:
    void writePageFormat() const {
        const Box& zones = context_.zones;
        writeLineEnd();
        writeRecord(Record::PageFormat{.zonesTop = zones.top,
                                       .zonesBottom = zones.bottom,
                                       .zonesLeft = zones.left,
                                       .zonesRight = zones.right,
                                       .blocksTop = context_.blocksTop,
                                       .blocksBottom = context_.blocksBottom,
                                       .columnLeft = context_.columnLeft,
                                       .columnRight = context_.columnRight,
                                       .columnsTop = context_.columnsTop,
                                       .columnsBottom = context_.columnsBottom});
    }

    // Goes through the block list once for each part, so blocks of the same part keep their order
    // on the page.
    void writeWholePage(std::span<const Part> order) {
        for (const Part part : order)
            for (TextBlockRecord* block = context_.blocks.first; block; block = block->next)
                if (partOf(*block) == part) writeBlock(*block);
    }

    // The selection is the outer loop, so the blocks follow its order and not that of the page.
    // Asking for one item at a time also means that a cell named both by itself and by its table
    // is passed on twice.
    void writeSelected(std::span<const BlockSelection> selection) {
        for (size_t i = 0; i < selection.size(); i++)
            for (TextBlockRecord* block = context_.blocks.first; block; block = block->next)
                if (isSelected(*block, selection.subspan(i, 1))) writeBlock(*block);
    }

    // Does nothing when no table is open. The reset lets the next cell open a grid of its own.
    void finishTable() {
        if (table_) table_->finish();
        table_.reset();
    }

    void writeBlock(TextBlockRecord& block) {
        // This comes first so that the column set and the contents of a block from elsewhere do
        // not land inside the open grid.
        if (table_ && !table_->isOf(block.zoneRecord)) finishTable();
        if (block.layout.flags & LayoutFlag::OrderStart) writeColumnSet(block);
        if (!isTableCell(block)) return writeContents(block);
        // The first cell opens the grid, and the cells after it with the same zone record go on in
        // it.
        if (!table_) table_.emplace(context_, block, TableGridWriter::Positions::OfTable);
        table_->Out_TableCellStart(block);
        writeContents(block);
        table_->Out_TableCellEnd(block);
    }

    void writeContents(TextBlockRecord& block) {
        // Decided once, so that the mark in front of the block and the one behind it come as a
        // pair.
        const bool isMarked = block.layout.kind == LayoutKind::Headline && taggedOptions().headlineMarks;
        if (isMarked) writeTag('M');
        if (page_.isFormatted)
            writeBlockFrame(block);
        else
            writeRecord(Record::BlockStart{block.objectId});
        writeLanguageRecord(block);
        // The font of the block's last character is kept for the next column set, whose space
        // above is measured with it. Blocks that are not plain text, or have no lines, leave font
        // 0.
        if (const PageLine* last = Fa_LastLine(&block); last && block.layout.kind == LayoutKind::Text)
            defaultFont_ = Out_FontAtPosition(*last, last->lastChar);
        else
            defaultFont_ = 0;
        writeBlockText(page_, block);
        if (isMarked) writeTag('M');
        // Captions are written in a pass of their own, so they do not count as what follows this
        // block in the text.
        const TextBlockRecord* next = block.next;
        while (next && partOf(*next) == Part::Captions) next = next->next;
        // The break is written when another block follows in the same column set. At the end of
        // the page, or before a new column set, none is needed.
        const bool endsFlow = next && !startsColumnSet(*next);
        if (block.layout.kind == LayoutKind::Text && !block.zoneRecord && endsFlow)
            writeRecord(Record::FlowBreak{block.layout.flags & LayoutFlag::BreakBefore ? 1 : 2});
    }

    static void writeBlockFrame(const TextBlockRecord& block) {
        // Both edges belong to the block, so left 100 and right 299 give a width of 200. A
        // negative top is written as unset, and a negative bottom makes the height unset.
        const Box& text = block.text;
        writeLineEnd();
        writeRecord(Record::BlockFrame{.order = block.zoneSequence,
                                       .left = text.left,
                                       .top = text.top < 0 ? unset : text.top,
                                       .width = text.right - text.left + 1,
                                       .height = text.bottom < 0 ? unset : text.bottom - text.top + 1,
                                       .box = block.box,
                                       .borders = block.borders});
        writeLineEnd();
    }

    // In lines, down from the column set before
    int spaceAbove(const TextBlockRecord& block) const {
        // A column set that begins at or above the bottom of the one before, such as one beside
        // it, has no space above.
        if (previousBottom_ >= block.groupTop) return 0;
        const auto between = std::ranges::find(context_.zoneEntries, block.layout.columnValue, &ZoneEntry::objectId);
        // The height of the zone named by the layout is not counted as white. With the previous
        // bottom at 1000, the group's top at 1600 and a zone 200 high, 400 remain; a zone higher
        // than the distance gives 0.
        const int covered = between == context_.zoneEntries.end() ? 0 : between->box.bottom - between->box.top;
        const int space = std::max(0, block.groupTop - previousBottom_ - covered);
        // The column set is written before the block's own contents, so this is still the font
        // left by the block written before.
        return Fa_TwiceRatioRounded(space, Fa_Font(defaultFont_).lineHeight);
    }

    void writeColumnSet(const TextBlockRecord& block) {
        const LayoutValues& layout = block.layout;
        const auto has = [&layout](uint32_t flag) { return (layout.flags & flag) != 0; };
        // Each column adds its two edges in turn: columns from 100 to 500 and from 600 to 1000
        // become 100, 500, 600, 1000.
        std::vector<int> columns;
        for (const ColumnSpan& column : layout.points) columns.insert(columns.end(), {column.first, column.last});
        writeLineEnd();
        switch (partOf(block)) {
        case Part::Text:
            writeRecord(Record::ColumnSet{.part = 'T',
                                          .columnCount = layout.pointCount,
                                          .reference = layout.reference,
                                          .isMarked = has(LayoutFlag::Ruled),
                                          .spaceAbove = spaceAbove(block),
                                          .textFlowsOn = has(LayoutFlag::TextFlowsOn),
                                          .firstColumnIsFull = has(LayoutFlag::FirstColumnIsFull),
                                          .columns = columns});
            // Set after spaceAbove has used the old value. The other parts leave it alone, so the
            // distance is taken between column sets of the text.
            previousBottom_ = block.groupBottom;
            break;
        case Part::Captions:
            writeRecord(Record::ColumnSet{
                .part = 'C', .reference = layout.reference, .isMarked = has(LayoutFlag::CaptionAbove)});
            break;
        case Part::Stamps:
            writeRecord(
                Record::ColumnSet{.part = 'S', .columnCount = layout.pointCount, .reference = layout.reference});
            break;
        case Part::Headers: writeEdgeColumns('H', layout, LayoutKind::Header, columns); break;
        case Part::Footers: writeEdgeColumns('F', layout, LayoutKind::Footer, columns); break;
        }
        writeLineEnd();
    }

    // The reference is the place of the kind within its range, counted from 1: the first header
    // kind gives 1 and the one after it 2.
    static void writeEdgeColumns(char part, const LayoutValues& layout, int firstKind,
                                 const std::vector<int>& columns) {
        writeRecord(Record::ColumnSet{.part = part,
                                      .columnCount = layout.pointCount,
                                      .reference = layout.kind - firstKind + 1, // left, middle or right
                                      .columns = columns});
    }

    void writePageEnd() const {
        writeLineEnd();
        writeRecord(Record::PageEnd{
            .skew = context_.skew, .text = context_.text, .endMark = context_.paragraphIsClosed ? 'R' : 'O'});
        writeLineEnd();
    }

    PageContext& context_;
    TaggedPage page_;
    std::optional<TableGridWriter> table_;
    int previousBottom_, defaultFont_ = 0;
};

} // namespace

// Clears the mark on every line of the page model and leaves the other format flags as they are.
void Out_SetWriteMode() {
    for (TextBlockRecord* block = Out_PageModel().blocks.first; block; block = block->next)
        for (PageLine* line = block->lines.first; line; line = line->next)
            line->formatFlags &= ~uint32_t(FormatFlag::Written);
}

// Each call starts with fresh state, so nothing of a table or paragraph group reaches the next
// page.
void Tavo_WritePage(PageContext& page, std::span<const BlockSelection> selection) { FullText(page).write(selection); }
