/*
 * Carries the results held in LA regions over to the blocks of a PageAccessTable.
 * La_WriteBackRegions walks the chains of regions and hands each region once to WriteBack, which
 * writes kind and place at once but only gathers the reading order. The order is passed on in one
 * call at the end, when it is complete. Tables have no block of their own, so their cells stand in
 * for them.
 */
#include "layout/page/RegionImport.h"
#include "pagetext/PageTextModel.h"

#include <set>

namespace {

// The flags that writePlace clears and sets afresh, so that nothing of an earlier write stays.
// Other bits of the block, such as Cell and Text, are left alone.
constexpr uint32_t writtenFlags = LayoutFlag::Ruled | LayoutFlag::BreakAfter | LayoutFlag::TextFlowsOn |
                                  LayoutFlag::FirstColumnIsFull | LayoutFlag::AtRightMargin | LayoutFlag::BreakBefore;

// The reverse of takeKind in the import: a footer with third 2 gives Footer + 1, and third 0 or 1
// both give the first kind. No value means that the block keeps the kind it has.
std::optional<int> kindOf(const LATextRgn& region) {
    const int place = region.third > 1 ? region.third - 1 : 0;
    switch (region.type) {
    case TextType::Footer: return LayoutKind::Footer + place;
    case TextType::Header: return LayoutKind::Header + place;
    case TextType::Caption:
    case TextType::Inset: return LayoutKind::CaptionOrInset;
    case TextType::TimeStamp: return LayoutKind::TimeStamp;
    case TextType::CellTable: return {};
    case TextType::Headline: return LayoutKind::Headline;
    case TextType::Undefined: return LayoutKind::Undefined;
    default: return LayoutKind::Text;
    }
}

// Whether both sides are aligned decides first; only if they are does the last line matter.
int alignmentOf(const LATextRgn& region) {
    if (region.bothSidesAligned == Measured::No) return BlockAlignment::Ragged;
    if (region.bothSidesAligned == Measured::Unknown) return BlockAlignment::Unmeasured;
    switch (region.lastLineFull) {
    case Measured::No: return BlockAlignment::Justified;
    case Measured::Unknown: return BlockAlignment::JustifiedPerhaps;
    default: return BlockAlignment::JustifiedToTheEnd;
    }
}

std::vector<ColumnSpan> columnSpans(const LAColumn& band) {
    std::vector<ColumnSpan> spans;
    for (const TextColumn& column : band.columns) spans.push_back({column.left, column.right});
    return spans;
}

// Call write for each region and then finish once, as the order reaches the page only there.
class WriteBack {
public:
    WriteBack(LA& la, PageAccessTable& page, Written written) : la_(la), page_(page), written_(written) {}

    void write(LATextRgn& region) {
        // Finding a table by the number is not enough, since a text region may bear the same one.
        // Only if the table found is this very object is the region treated as a table.
        const LATableRgn* table = la_.regions.tableById(region.id);
        if (table != &region) table = nullptr;
        if (written_ != Written::Kinds) appendToOrder(region, table);
        if (written_ == Written::All) table ? writeTable(*table) : writePlace(region, region.id);
        if (written_ != Written::Order && !table) writeKind(region);
    }

    void finish() {
        if (written_ != Written::Kinds) page_.SetReadingOrder(order_);
    }

private:
    void appendToOrder(const LATextRgn& region, const LATableRgn* table) {
        if (!table) return order_.push_back(region.id);
        // The page orders blocks, so the table's cells are named in their own order and the
        // table's number is not.
        for (const LACellRgn* cell : table->inOrder) order_.push_back(cell->id);
    }

    void writeKind(const LATextRgn& region) {
        // An owner of 0 means none and is stored as noReference, the value by which the import
        // tells an inset from a caption.
        if (LayoutValues* values = page_.GetBlockValues(region.id))
            values->reference = region.inset.owner ? region.inset.owner : noReference;
        page_.SetBlockFlag(region.id, LayoutFlag::CaptionAbove, region.inset.isAbove);
        if (const std::optional<int> kind = kindOf(region)) page_.SetBlockKind(region.id, *kind);
    }

    // The first cell of a table stands for the whole.
    void writePlace(const LATextRgn& region, int block) {
        LayoutValues* values = page_.GetBlockValues(block);
        if (!values) return;
        values->flags &= ~writtenFlags;
        // A break before the region goes ahead of one after it; the two flags are not set
        // together.
        if (region.breakBefore)
            values->flags |= LayoutFlag::BreakBefore;
        else if (region.breakAfter)
            values->flags |= LayoutFlag::BreakAfter;
        if (region.atRightMargin) values->flags |= LayoutFlag::AtRightMargin;
        const bool startsOrder = region.orderStart && block == region.id;
        page_.SetBlockFlag(block, LayoutFlag::OrderStart, startsOrder);
        values->columnIndex = region.column;
        page_.SetBlockAlignment(block, alignmentOf(region));
        // A region may have no band; then the band's flags and columnValue are not written.
        const LAColumn* band = la_.bandColumn(region.band);
        if (band) writeBand(*band, *values);
        const std::vector<ColumnSpan> spans = band ? columnSpans(*band) : marginExtent(region);
        values->pointCount = int(spans.size());
        // The spans themselves go only to a block that starts an order, and any other block has
        // its points emptied. pointCount is written in both cases, so it can be above 0 while
        // there are no points.
        page_.SetBlockPoints(block, startsOrder ? spans : std::vector<ColumnSpan>{});
    }

    // Only sets flags, and so relies on writePlace having cleared them. A headPicture of 0 is
    // stored as -1.
    static void writeBand(const LAColumn& band, LayoutValues& values) {
        if (band.textFlowsOn) values.flags |= LayoutFlag::TextFlowsOn;
        if (band.firstColumnIsFull) values.flags |= LayoutFlag::FirstColumnIsFull;
        if (band.isRuled) values.flags |= LayoutFlag::Ruled;
        values.columnValue = band.headPicture ? band.headPicture : -1;
    }

    std::vector<ColumnSpan> marginExtent(const LATextRgn& region) const {
        // Headers and footers without a band get one span, the extent measured for all of their
        // sort; other regions get none.
        if (region.type == TextType::Header) return {la_.stats.headerExtent()};
        if (region.type == TextType::Footer) return {la_.stats.footerExtent()};
        return {};
    }

    void writeGrid(const LATableRgn& table) {
        // The record is fetched, changed and put back whole, which keeps its other fields, such as
        // box and kindBits.
        std::optional<ZoneRecord> zone = page_.GetZone(table.id);
        if (!zone || table.inOrder.empty()) return;
        zone->columnBounds = table.columnBounds;
        zone->rowBounds = table.rowBounds;
        // Bounds include both outer edges, so 4 column bounds make 3 columns.
        zone->columnCount = int(table.columnBounds.size()) - 1;
        zone->rowCount = int(table.rowBounds.size()) - 1;
        page_.SetZone(*zone);
    }

    void writeTable(const LATableRgn& table) {
        writeGrid(table);
        for (const LACellRgn* cell : table.inOrder) {
            // The place of the table goes to its first cell alone, while each cell gets its own
            // columns and rows below.
            if (cell == table.inOrder.front()) writePlace(table, cell->id);
            if (LayoutValues* values = page_.GetBlockValues(cell->id)) {
                values->startColumn = cell->firstColumn;
                values->endColumn = cell->lastColumn;
                values->startRow = cell->firstRow;
                values->endRow = cell->lastRow;
            }
        }
    }

    LA& la_;
    PageAccessTable& page_;
    Written written_;
    std::vector<int> order_;
};

} // namespace

void La_WriteBackRegions(LA& la, PageAccessTable& page, Written written) {
    WriteBack back(la, page, written);
    // A region can be listed and also follow another in a chain. The set lets it be written once,
    // at its first turn, and ends a chain that runs back into itself.
    std::set<const LATextRgn*> done;
    // Before an order has been found, the text regions are taken as they are listed.
    for (LATextRgn* first : la.regions.order.empty() ? la.regions.text : la.regions.order)
        for (LATextRgn* region = first; region && done.insert(region).second; region = region->links.next) {
            // Followers take the column of the region that leads the chain. This comes before
            // write, which copies the column into the block's values.
            region->column = first->column;
            back.write(*region);
        }
    back.finish();
}
