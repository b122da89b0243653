/*
 * Finds where the text of each block stands, derives the extents of the page from that, and then
 * makes line positions count from the block's own origin. PrepareTextBlock sets the order: leaning
 * lines are straightened first because the frames are taken from them, then come frames, page
 * extents, column sets and the widening of single columns, and at the end the shift to relative
 * positions. Block frames stay in page positions throughout. The page's isRelative flag keeps the
 * shifts from being applied twice.
 */
#include "engine/PageGeometry.h"
#include "format/CharacterWidths.h"
#include "format/LineWalkers.h"
#include "format/PageSteps.h"
#include "imaging/rects/BoxUnion.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

namespace {

constexpr Box none{.left = -1, .top = -1, .right = -1, .bottom = -1};

int sizeOf(const PageLine& line) { return Fa_Font(line.formatFont).pointSize; }

// The block must have a line, since the first and the last are used directly. The sides are the
// extremes of all lines, while top and bottom depend on the first and the last line alone.
Box frameOfLines(const TextBlockRecord& block) {
    Box frame;
    const PageLine &first = *Fa_FirstLine(&block), &last = *Fa_LastLine(&block);
    for (const PageLine* line = &first; line; line = Fa_NextLine(line)) {
        frame.left = std::min(frame.left, line->left);
        frame.right = std::max(frame.right, line->right);
    }
    // A baseline of 30 with an x-height of 40 gives 0 and not -10.
    frame.top = std::max(first.baseline - Fa_XHeightFromSize(sizeOf(first)), 0);
    frame.bottom = last.baseline + Fa_AscentFromSize(sizeOf(last));
    return frame;
}

void setFrame(TextBlockRecord& block, const Box& frame) {
    block.text = frame;
    block.minLineLeft = frame.left;
    block.maxLineRight = frame.right;
}

// Light print in the middle of a dark bar: the bar is its frame. A label or a tab is none, it stands somewhere itself.
bool isCentredTitle(const Box& lines, const Box& ground, const Box& page) {
    constexpr int same = 20; // tenths of a millimetre
    const int before = lines.left - ground.left, behind = ground.right - lines.right,
              width = ground.right - ground.left;
    // On a page 2000 wide with a ground from 0 to 1000, lines from 300 to 690 pass: the margins
    // 300 and 310 differ by 10, 3000 exceeds 1000, and 5000 exceeds 4000. A ground 800 wide fails
    // the last test.
    return std::abs(before - behind) < same && 10 * before > width && 5 * width > 2 * (page.right - page.left);
}

void measureBlock(TextBlockRecord& block) {
    const bool isTable = block.layout.flags & LayoutFlag::Text && block.next && block.next->zoneRecord;
    // The zone's box matters only to a block without lines, an inverted one or a cell. For others
    // the last step of this function puts the text frame in its place.
    if (isTable) block.box = block.next->zoneRecord->box;
    if (!Fa_FirstLine(&block)) return setFrame(block, block.box);
    const Box lines = frameOfLines(block);
    setFrame(block, block.isInverted && isCentredTitle(lines, block.box, Out_PageModel().text) ? block.box : lines);
    // Inverted blocks and cells keep their box, so that the space between box and text can still
    // be measured, as Fa_BlockAlignment does.
    if (!block.isInverted && !(block.layout.flags & LayoutFlag::Cell)) block.box = block.text;
}

template<class Use> void forEachBlock(PageContext& page, Use use) {
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next) use(*block);
}

// Of all that is written in columns, above them and below
void measureParts(PageContext& page) {
    Box all, columns, side, foot;
    // Zones can only widen these bounds, so page.frame has to be complete by now.
    page.columnLeft = page.frame.left;
    page.columnRight = page.frame.right;
    forEachBlock(page, [&](const TextBlockRecord& block) {
        const int kind = block.layout.kind;
        Box_Union(all, block.text);
        if (kind == LayoutKind::Text || kind == LayoutKind::Headline) Box_Union(columns, block.text);
        if (kind >= LayoutKind::Header && kind < LayoutKind::Footer) Box_Union(side, block.text);
        if (kind >= LayoutKind::Footer && kind <= LayoutKind::LastFooter) Box_Union(foot, block.text);
        if (!block.zoneRecord) return;
        page.columnLeft = std::min(page.columnLeft, block.zoneRecord->box.left);
        page.columnRight = std::max(page.columnRight, block.zoneRecord->box.right);
    });
    // A part to which no block belongs is known by its negative bottom, and its top is then
    // reported as -1.
    const auto topOf = [](const Box& part) { return part.bottom < 0 ? -1 : part.top; };
    page.blocksTop = topOf(all);
    page.blocksBottom = all.bottom;
    page.columnsTop = topOf(columns);
    page.columnsBottom = columns.bottom;
    page.sideTop = topOf(side);
    page.footBottom = foot.bottom;
}

void measurePage(PageContext& page) {
    page.frame = page.zones = {};
    for (const ZoneEntry& region : page.zoneEntries) Box_Union(page.zones, region.box);
    forEachBlock(page, [&](const TextBlockRecord& block) { Box_Union(page.frame, block.text); });
    Box_Union(page.frame, page.zones);
    // The frame and the zones were started anew above, but page.text keeps what it held and is
    // only extended.
    Box_Union(page.text, page.frame);
    // This comes after the unions, so that the -1 values do not enter the frame.
    if (page.zoneEntries.empty()) page.zones = none;
    measureParts(page);
}

// Only rows are compared, not left and right. Boxes that merely touch are not beside each other:
// 100 to 200 and 200 to 300 give false.
bool standsBeside(const Box& a, const Box& b) { return a.top < b.bottom && b.top < a.bottom; }

bool hasNeighbour(PageContext& page, const TextBlockRecord& block) {
    bool isBeside = std::ranges::any_of(page.zoneEntries,
                                        [&](const ZoneEntry& region) { return standsBeside(region.box, block.text); });
    forEachBlock(page, [&](const TextBlockRecord& other) {
        isBeside |= &other != &block && standsBeside(other.text, block.text);
    });
    return isBeside;
}

bool mayBeOnlyColumn(const TextBlockRecord& block) {
    const int kind = block.layout.kind;
    const bool isInColumn = kind == LayoutKind::Text || kind == LayoutKind::Headline ||
                            (kind >= LayoutKind::Header && kind < LayoutKind::Footer);
    return block.layout.pointCount == 1 && isInColumn && !(block.layout.flags & (LayoutFlag::Cell | LayoutFlag::Text));
}

// A single column reaches from one side of the page's text to the other. It is none when something stands beside it, or
// beside the text that it heads.
void widenOnlyColumns(PageContext& page) {
    constexpr int near = 20; // tenths of a millimetre
    Box text;
    std::vector<TextBlockRecord*> alone;
    std::vector<int> columns; // their left edges
    // Nothing is widened in this pass, because the page's text and the list of column edges are
    // complete only after the last block.
    forEachBlock(page, [&](TextBlockRecord& block) {
        if (!Fa_FirstLine(&block)) return;
        Box_Union(text, block.text);
        if (hasNeighbour(page, block))
            columns.push_back(block.text.left);
        else if (mayBeOnlyColumn(block))
            alone.push_back(&block);
    });
    for (TextBlockRecord* block : alone) {
        const auto isEdge = [&](int column) { return std::abs(column - block->text.left) < near; };
        // With the page's text starting at 100, a block at 900 above a column at 890 is left as it
        // is, for it heads that column. A block at 110 is widened even if a column starts there
        // too, since it already begins at the page's left edge.
        if (block->text.left - text.left > near && std::ranges::any_of(columns, isEdge)) continue;
        block->minLineLeft = block->text.left = text.left;
        block->maxLineRight = block->text.right = text.right;
    }
}

// Gap positions are on the same scale as the line's edges and have to move with them. Those that
// are unset must keep that value, or they would look like real positions.
void moveLine(PageLine& line, int right) {
    line.left += right;
    line.right += right;
    line.textLeft = line.left;
    for (WhiteMarkup* gap = line.markup.first; gap; gap = gap->next)
        for (int* position : {&gap->gapLeft, &gap->gapRight, &gap->leaderLeft, &gap->leaderRight})
            if (*position != unset) *position += right;
}

// The starts of lines that fall or rise lean. Nothing moves to the left, where the page may end.
void PrepareFormatAnalysis(PageContext& page) {
    if (std::abs(page.skew) >= noSkew) return;
    // Skew is the number of rows per unit of sideways shift, so a small value is a strong lean.
    // With skew 50, row 1000 moves by 20. With skew -50 and a text bottom of 3000, it moves by
    // -2000 / -50 = 40, again to the right.
    const int start = page.skew < 0 ? page.text.bottom : 0;
    const auto distanceAt = [&](int row) { return int(std::lround(double(row - start) / page.skew)); };
    for (PageRuling& ruling : page.rulings) ruling.x += distanceAt(ruling.y);
    forEachBlock(page, [&](TextBlockRecord& block) {
        for (PageLine* line = block.lines.first; line; line = line->next) moveLine(*line, distanceAt(line->baseline));
    });
}

// The origin is fixed before any line moves, and it is lowered to the leftmost line so that no
// such line gets a negative left. With an origin of 300 and 1200, a line at 340 with baseline 1250
// ends up at 40 and 50.
void makeRelative(TextBlockRecord& block) {
    for (const PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line))
        block.minLineLeft = std::min(block.minLineLeft, line->left);
    block.originX = block.minLineLeft;
    block.originY = block.text.top;
    for (PageLine* line = block.lines.first; line; line = line->next) {
        moveLine(*line, -block.originX);
        line->baseline -= block.originY;
    }
}

// A column set reaches down to the next one.
void measureColumnSets(PageContext& page) {
    TextBlockRecord* head = nullptr;
    forEachBlock(page, [&](TextBlockRecord& block) {
        block.groupTop = block.text.top;
        block.groupBottom = block.text.bottom;
        if (startsColumnSet(block)) head = &block;
        // Blocks before the first head keep their own rows. Later ones extend only the head: a
        // head from 200 to 400 with a block down to 900 gets 200 to 900.
        if (!head) return;
        head->groupTop = std::min(head->groupTop, block.groupTop);
        head->groupBottom = std::max(head->groupBottom, block.groupBottom);
    });
}

} // namespace

// Lines must still hold page positions here, because their extremes are stored as the block's page
// frame.
void Fa_MeasureTextBlocks(PageContext& page) { forEachBlock(page, measureBlock); }

void PrepareTextBlock(PageContext& page) {
    if (page.isRelative) return;
    // Set before the work starts; a second run would subtract each origin again.
    page.isRelative = true;
    PrepareFormatAnalysis(page);
    Fa_MeasureTextBlocks(page);
    Fa_MarkIntrusions(page);
    measurePage(page);
    measureColumnSets(page);
    widenOnlyColumns(page);
    forEachBlock(page, [](TextBlockRecord& block) {
        makeRelative(block);
        moveLinesBesideBoxes(block);
    });
}
