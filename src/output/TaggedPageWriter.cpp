/*
 * Writes a page as tagged text in full, either plain or formatted. After the opening records the
 * blocks follow, sorted by kind for a whole page or in the order of the selection, and the page
 * end record closes it. Each block passes through column set, table cell and contents. FullText
 * carries what outlasts a block: the open table, the paragraph state, the bottom of the last text
 * column set and the font for measuring the space to the next.
 */
#include "engine/EngineState.h"
#include "engine/Parameters.h"
#include "format/CharacterWidths.h"
#include "format/LineWalkers.h"
#include "output/OutputDocument.h"
#include "output/OutputFormat.h"
#include "output/PageRecords.h"
#include "output/PageWriters.h"
#include "output/ParagraphGroups.h"
#include "output/TableGridWriter.h"
#include "output/TaggedBlockWriter.h"
#include "output/TaggedPageRecords.h"
#include "output/TaggedRecordText.h"
#include "output/TaggedWords.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <optional>

namespace {

// Each form has its own due bits, so writing one leaves the header and page record of the other
// due.
constexpr OpeningRecords plain{'E', Due::Header, Due::Page}, formatted{'P', Due::FormattedHeader, Due::FormattedPage};

// Blocks are written sorted by what they are; unknown ones count as text.
enum class Part { Headers, Stamps, Text, Captions, Footers };
constexpr Part joinedOrder[] = {Part::Captions, Part::Headers, Part::Footers, Part::Stamps, Part::Text};
constexpr Part usualOrder[] = {Part::Headers, Part::Stamps, Part::Text, Part::Captions, Part::Footers};

// Goes by the numeric order of the kinds: everything from Header up to just before Footer is a
// header. A new kind put between them would become one, too.
Part partOf(const TextBlockRecord& block) {
    const int kind = block.layout.kind;
    if (kind >= LayoutKind::Header && kind < LayoutKind::Footer) return Part::Headers;
    if (kind >= LayoutKind::Footer && kind <= LayoutKind::LastFooter) return Part::Footers;
    if (kind == LayoutKind::TimeStamp) return Part::Stamps;
    return kind == LayoutKind::CaptionOrInset ? Part::Captions : Part::Text;
}

// For one page and one call of write, since its state is not reset.
class FullText {
public:
    // The space above the first column set is measured from the top of the page frame. Lines
    // marked as written are made writable again only if the parameter asks for it.
    explicit FullText(PageContext& context) : context_(context), previousBottom_(context.frame.top) {
        page_.isFormatted = Out_Format() == OutputFormat::FormattedTaggedText;
        if (Eng_GetParam(Param::RewriteLines)) Out_SetWriteMode();
    }

    void write(std::span<const BlockSelection> selection) {
        const OpeningRecords& opening = page_.isFormatted ? formatted : plain;
        // Blocks are joined only on a whole page; a selection keeps its own order.
        const bool joins = selection.empty() && context_.pageFlags & PageFlag::JoinsBlocks;
        writeHeaderWhenDue(opening);
        // The page record has to stand left of the &&, as it is written in both forms, and its
        // format record only in one.
        if (writePageRecordWhenDue(opening, context_, joins) && page_.isFormatted) writePageFormat();
        writeZoneRecords(context_, selection);
        writeRegionRecords(context_, selection);
        if (!page_.isFormatted) writeRulingRecords(context_);
        writeFontRecords();
        if (selection.empty())
            writeWholePage(joins ? std::span(joinedOrder) : std::span(usualOrder));
        else
            writeSelected(selection);
        // page_ is handed from block to block, so a group that is still open after the last one
        // must be closed before the page end.
        closeParagraphGroup(page_);
        writePageEnd();
    }

private:
    void writePageFormat() const {
        const Rect& zones = context_.zones;
        writeLineEnd();
        writeRecord('m', zones.top, zones.bottom, zones.left, zones.right, context_.blocksTop, context_.blocksBottom,
                    context_.columnLeft, context_.columnRight, context_.columnsTop, context_.columnsBottom);
    }

    // One pass for each part, so blocks of a part keep their page order. Each block has just one
    // part, and both orders name all five, so none is left out or comes twice.
    void writeWholePage(std::span<const Part> order) {
        for (const Part part : order)
            for (TextBlockRecord* block = context_.blocks.first; block; block = block->next)
                if (partOf(*block) == part) writeBlock(*block);
    }

    void writeSelected(std::span<const BlockSelection> selection) {
        for (size_t i = 0; i < selection.size(); i++)
            for (TextBlockRecord* block = context_.blocks.first; block; block = block->next)
                if (isSelected(*block, selection.subspan(i, 1))) writeBlock(*block);
    }

    void writeBlock(TextBlockRecord& block) {
        if (block.layout.flags & LayoutFlag::OrderStart) writeColumnSet(block);
        if (!isTableCell(block)) return writeContents(block);
        // Made at the first cell and kept for the following ones, which have to stand next to each
        // other in the list of blocks. With three cells of one zoneRecord, the third finds another
        // record or no block behind it and ends the table.
        if (!table_) table_.emplace(context_, block, TableGridWriter::Positions::OfTable);
        table_->Out_TableCellStart(block);
        writeContents(block);
        const bool isLast = !block.next || block.next->zoneRecord != block.zoneRecord;
        table_->Out_TableCellEnd(block, isLast);
        if (isLast) table_.reset();
    }

    void writeContents(TextBlockRecord& block) {
        // Kept, so that the marks before and after the headline come as a pair.
        const bool isMarked = block.layout.kind == LayoutKind::Headline && taggedOptions().headlineMarks;
        if (isMarked) writeRecord('M');
        if (page_.isFormatted)
            writeBlockFrame(block);
        else
            writeRecord('e', block.objectId);
        writeLanguageRecord(block);
        // A block without lines has no last character and falls back to font 0, as do blocks that
        // aren't body text.
        if (const PageLine* last = Fa_LastLine(&block); last && block.layout.kind == LayoutKind::Text)
            defaultFont_ = Out_FontAtPosition(block, last->lastChar);
        else
            defaultFont_ = 0;
        writeBlockText(page_, block);
        if (isMarked) writeRecord('M');
        const bool endsFlow = block.next && !(block.next->layout.flags & LayoutFlag::OrderStart);
        // Only for body text outside tables whose next block in the page's list doesn't begin a
        // column set. The number comes from the flag of this block, not of the next.
        if (block.layout.kind == LayoutKind::Text && !block.zoneRecord && endsFlow)
            writeRecord('X', block.layout.flags & LayoutFlag::BreakBefore ? 1 : 2);
    }

    static void writeBlockFrame(const TextBlockRecord& block) {
        const Rect &text = block.text, &box = block.box;
        writeLineEnd();
        // Right and bottom edges belong to the text, hence the 1: from 100 to 299 it is 200 wide.
        writeRecord('D', block.zoneSequence, text.left, text.top < 0 ? unset : text.top, text.right - text.left + 1,
                    text.bottom < 0 ? unset : text.bottom - text.top + 1, box.left, box.top, box.right, box.bottom,
                    block.borders);
        writeLineEnd();
    }

    // In lines, down from the column set before
    int spaceAbove(const TextBlockRecord& block) const {
        // Overlapping sets, or ones side by side, have no space between them.
        if (previousBottom_ >= block.groupTop) return 0;
        const auto between = std::ranges::find(context_.zoneEntries, block.layout.columnValue, &ZoneEntry::objectId);
        const int covered = between == context_.zoneEntries.end() ? 0 : between->box.bottom - between->box.top;
        // A region named by columnValue is taken off: from 400 down to 1000 with a region 300 high
        // leaves 300. If it is higher than the space, the result is 0.
        const int space = std::max(0, block.groupTop - previousBottom_ - covered);
        // defaultFont_ is still that of the block written before, as the column set comes ahead of
        // the contents that change it.
        return Fa_TwiceRatioRounded(space, Fa_Font(defaultFont_).lineHeight);
    }

    void writeColumnSet(const TextBlockRecord& block) {
        const LayoutValues& layout = block.layout;
        const auto has = [&layout](uint32_t flag) { return int((layout.flags & flag) != 0); };
        std::vector<int> columns;
        // Pairs in a row: columns 100 to 300 and 350 to 550 become 100, 300, 350, 550.
        for (const ColumnSpan& column : layout.points) columns.insert(columns.end(), {column.first, column.last});
        writeLineEnd();
        switch (partOf(block)) {
        case Part::Text:
            writeRecord('k', 'T', layout.pointCount, layout.reference, has(LayoutFlag::Ruled), spaceAbove(block),
                        has(LayoutFlag::TextFlowsOn), has(LayoutFlag::FirstColumnIsFull),
                        std::span<const int>(columns));
            // Only after spaceAbove has used the old value. Other parts leave it alone, so space
            // is measured from text to text.
            previousBottom_ = block.groupBottom;
            break;
        case Part::Captions: writeRecord('k', 'C', 0, layout.reference, has(LayoutFlag::CaptionAbove), 0, 0, 0); break;
        case Part::Stamps: writeRecord('k', 'S', layout.pointCount, layout.reference, 0, 0, 0, 0); break;
        case Part::Headers: writeEdgeColumns('H', layout, LayoutKind::Header, columns); break;
        case Part::Footers: writeEdgeColumns('F', layout, LayoutKind::Footer, columns); break;
        }
        writeLineEnd();
    }

    // The kind is counted from 1 within its group, so the third header kind gives 3. The zeros
    // keep the fields in the same places as in the record for text.
    static void writeEdgeColumns(char letter, const LayoutValues& layout, int firstKind, std::span<const int> columns) {
        writeRecord('k', letter, layout.pointCount, layout.kind - firstKind + 1, 0, 0, 0, 0, columns);
    }

    void writePageEnd() const {
        const Rect& text = context_.text;
        writeLineEnd();
        writeRecord('g', context_.skew, text.left, text.top, text.right, text.bottom,
                    context_.paragraphIsClosed ? 'R' : 'O');
        writeLineEnd();
    }

    PageContext& context_;
    TaggedPage page_;
    std::optional<TableGridWriter> table_;
    int previousBottom_, defaultFont_ = 0;
};

} // namespace

// Writers skip lines that are marked as written; without this a second pass over the page would
// find nothing to write.
void Out_SetWriteMode() {
    for (TextBlockRecord* block = Out_PageModel().blocks.first; block; block = block->next)
        for (PageLine* line = block->lines.first; line; line = line->next)
            line->formatFlags &= ~uint32_t(FormatFlag::Written);
}

void Tavo_WritePage(PageContext& page, std::span<const BlockSelection> selection) { FullText(page).write(selection); }
