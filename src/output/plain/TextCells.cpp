/*
 * Turns the lines of blocks into rows of cells, from which the columns of plain text are worked
 * out. A line is cut where a gap is wide enough, unless it belongs to a listing, which stays
 * whole, or to a table with tabs, which has its own cells. Blocks that stand side by side are
 * first merged into rows by their baselines. At the end, cells that lie beneath each other have
 * their edges evened out, so that small shifts in the print do not become shifts of a column.
 * Lines already flagged as written are left out.
 */
#include "output/plain/TextCells.h"

#include "output/Listings.h"
#include "output/PageUnits.h"
#include "output/TabRow.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <map>
#include <utility>

namespace {

bool isWritten(const PageLine& line) { return line.formatFlags & FormatFlag::Written; }

// Font widths are in hundredths of a pixel; this is in pixels.
double characterWidth(const PageLine& line) { return Fa_Font(line.formatFont).width / 100.0; }

// Needs at least one word, whose places within the block become places on the page.
void addCell(TextRow& row, PageLine& line, std::vector<LineWord> words) {
    const int origin = line.block->originX;
    // Every word is counted with a blank before it, and the -1 takes back the first: words of 4
    // and 3 characters give -1 + 5 + 4 = 8.
    int length = -1;
    for (const LineWord& word : words) length += 1 + word.lastChar - word.firstChar + 1;
    row.cells.push_back(
        {.line = &line, .left = origin + words.front().left, .right = origin + words.back().right, .length = length});
    row.cells.back().words = std::move(words);
}

void addCells(TextRow& row, PageLine& line) {
    const int cellGap = leastCellGap(line);
    std::vector<LineWord> words;
    LineWord word = firstWordOf(line);
    do {
        const WhiteMarkup* gap = word.gapBefore;
        // The gap behind a drop capital does not split the line, however wide it is, as the
        // capital belongs to the word behind it.
        const bool isBehindCapital = line.lineBox && gap == line.markup.first;
        if (gap && !isBehindCapital && gap->gapRight - gap->gapLeft >= cellGap)
            addCell(row, line, std::exchange(words, {}));
        words.push_back(word);
    } while (moveToNextWord(line, word));
    addCell(row, line, std::move(words));
}

// Both the first and the last line of a set belong to it. Gives null if the line is in none.
const TabSet* tableOf(const PageLine& line) {
    if (!line.block->tabSets) return nullptr;
    const std::vector<TabSet*>& sets = line.block->tabSets->sets;
    const auto set = std::ranges::find_if(sets, [&line](const TabSet* each) {
        return each->firstLine->index <= line.index && line.index <= each->lastLine->index;
    });
    return set == sets.end() ? nullptr : *set;
}

// Cells one beneath the other, in rows that follow each other
struct CellColumn {
    // These point into the rows, so no row or cell may be added or moved while columns are in use.
    std::vector<TextCell*> cells;

    // Moves edges to where most are, when they are near. Gives their number.
    int straighten(int TextCell::*edge) {
        // Half a character either way counts as near. With characters 10 wide, edges at 100, 102
        // and 130 have 102 as the usual one: the first moves there, the last stays, and the result
        // is 2.
        const double near = characterWidth(*cells.front()->line) / 2;
        std::vector<int> places;
        for (const TextCell* cell : cells) places.push_back(cell->*edge);
        const int usual = lowerMedian(places);
        int count = 0;
        for (TextCell* cell : cells) {
            if (std::abs(cell->*edge - usual) >= near) continue;
            cell->*edge = usual;
            count++;
        }
        return count;
    }
};

// Cells that merely touch do not overlap.
bool overlap(const TextCell& a, const TextCell& b) { return a.left < b.right && b.left < a.right; }

// Follows columns down the rows. A cell joins the open column whose last cell it overlaps, or
// starts a new one.
void alignCells(std::vector<TextRow>& rows) {
    std::vector<CellColumn> finished, open;
    for (TextRow& row : rows) {
        std::vector<CellColumn> columns;
        for (TextCell& cell : row.cells) {
            const auto above = std::ranges::find_if(open, [&](const CellColumn& column) {
                return !column.cells.empty() && overlap(*column.cells.back(), cell);
            });
            // The column is left empty in the open list, so a second cell of this row cannot join
            // it too. Those empty ones are skipped at the end.
            columns.push_back(above == open.end() ? CellColumn{} : std::exchange(*above, {}));
            columns.back().cells.push_back(&cell);
        }
        std::ranges::move(open, std::back_inserter(finished));
        // A row with a single cell, or one with a large space behind it, still joins the columns
        // above but ends them.
        const bool goesOn = row.cells.size() > 1 && row.lineEnds < mostLineEnds;
        if (!goesOn) std::ranges::move(columns, std::back_inserter(finished));
        open = goesOn ? std::move(columns) : std::vector<CellColumn>();
    }
    std::ranges::move(open, std::back_inserter(finished));
    for (CellColumn& column : finished) {
        if (column.cells.empty()) continue;
        // Both edges are evened out, and the one shared by more cells decides the alignment. A
        // tie, as with a column of one cell, counts as left.
        const bool isRightAligned = column.straighten(&TextCell::right) > column.straighten(&TextCell::left);
        for (TextCell* cell : column.cells) cell->isRightAligned = isRightAligned;
    }
}

std::vector<int> gapsOf(const PageLine& line) {
    std::vector<int> widths;
    for (const WhiteMarkup* gap = line.markup.first; gap; gap = gap->next)
        widths.push_back(gap->gapRight - gap->gapLeft);
    return widths;
}

// Two and a half usual gaps, held between 1.6 and 2.8 characters. With characters 10 wide, usual
// gaps of 5, 8 and 15 give 16, 20 and 28.
int cellGapAmong(std::vector<int> widths, double characterWidth) {
    return int(std::clamp(2.5 * lowerMedian(widths), 1.6 * characterWidth, 2.8 * characterWidth));
}

// Whether a line fills its column as the text above or below it does, so that all of its blanks may be wide. The first
// line of a paragraph may begin further right.
bool isStretchedAs(const PageLine* text, const PageLine& line) {
    // Against the text below, this line may be the indented first one of its paragraph, so up to
    // five characters are allowed instead of one.
    const double width = characterWidth(line), widestIndent = text == Fa_NextLine(&line) ? 5 * width : width;
    if (!text || std::abs(text->right - line.right) >= width) return false;
    const int indent = line.left - text->left;
    if (indent <= -width || indent >= widestIndent) return false;
    const std::vector<int> ofText = gapsOf(*text), ofLine = gapsOf(line);
    // Fewer than three gaps say too little about whether the other line is running text.
    if (ofText.size() < 3 || ofLine.empty()) return false;
    const auto [narrowest, widest] = std::ranges::minmax(ofLine);
    // The other line must have no gap that would split it, and the gaps here must be alike, the
    // widest at most one and a half times the narrowest: 30 and 44 pass, 30 and 46 do not.
    return std::ranges::max(ofText) < cellGapAmong(ofText, width) && 2 * widest <= 3 * narrowest;
}

void addLine(TextRow& row, PageLine& line, const Listing& listing) {
    std::vector<LineWord> words{firstWordOf(line)};
    for (LineWord word = words[0]; moveToNextWord(line, word);) words.push_back(word);
    addCell(row, line, std::move(words));
    // All lines of a listing start at its left edge, and the indent of a line is kept by the
    // places of its words.
    row.cells.back().left = line.block->originX + int(listing.left);
    row.cells.back().places = listing.placesOf(line);
}

} // namespace

int leastCellGap(const PageLine& line) {
    std::vector<int> widths = gapsOf(line);
    // The gaps of the lines above and below then help to tell what is usual.
    const bool hasOneGap = widths.size() == 1; // of which nobody knows whether it is a usual blank
    for (const PageLine* other : {Fa_PrevLine(&line), Fa_NextLine(&line)}) {
        if (!hasOneGap || !other) continue;
        const std::vector<int> beside = gapsOf(*other);
        widths.insert(widths.end(), beside.begin(), beside.end());
    }
    const int textsAround = isStretchedAs(Fa_PrevLine(&line), line) + isStretchedAs(Fa_NextLine(&line), line);
    const bool isStretched = textsAround >= (hasOneGap ? 2 : 1); // "Rope    8.40" may be as wide as the text above it
    // One more than the widest gap, so that no gap of a stretched line splits it. There is at
    // least one gap in that case, as isStretchedAs refuses a line without any.
    return isStretched ? std::ranges::max(widths) + 1 : cellGapAmong(widths, characterWidth(line));
}

std::vector<TextRow> rowsOf(const TextBlockRecord& block) {
    std::vector<TextRow> rows;
    const int pitch = linePitch(block);
    Listing listing;
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        if (isWritten(*line)) continue;
        const PageLine* next = Fa_NextLine(line);
        rows.push_back({{}, next ? lineEndsBetween(*line, *next, pitch) : 1});
        // A listing found once serves until its last line is passed. Without one, each line is
        // tried as the start of a new one.
        if (!listing || listing.lines.back()->index < line->index) {
            listing = listingFrom(*line);
            straightenMarks(listing);
        }
        if (listing)
            addLine(rows.back(), *line, listing);
        else if (const TabSet* table = tableOf(*line))
            for (TabRowCell& cell : tabRowOf(*line, *table))
                addCell(rows.back(), *line, std::move(cell.lines[0].words));
        else
            addCells(rows.back(), *line);
    }
    // Comes after the last row is added, because it keeps pointers to cells.
    alignCells(rows);
    return rows;
}

// Needs at least one block. A row takes at most one line from each block.
std::vector<TextRow> rowsOf(Blocks sideBySide) {
    struct Placed {
        PageLine* line;
        int baseline;
    };
    std::vector<Placed> lines;
    const int pitch = linePitch(*sideBySide.front());
    std::map<int, int> ofOneLine; // by the row of the grid. The other cells there may have more, above and below.
    for (const TextBlockRecord* cell : sideBySide)
        for (PageLine* line = Fa_FirstLine(cell); line; line = Fa_NextLine(line)) {
            if (isWritten(*line)) continue;
            lines.push_back({line, baselineOnPage(*line)});
            const LayoutValues& place = cell->layout;
            // Goes on just for a cell of a grid that lies in one row and has a single line. Such a
            // line may be printed a little higher or lower than its neighbours.
            if (!cell->zoneRecord || place.startRow != place.endRow || line != Fa_FirstLine(cell) || Fa_NextLine(line))
                continue;
            int& baseline = lines.back().baseline;
            const int first = ofOneLine.try_emplace(place.startRow, baseline).first->second;
            // With a pitch of 40 and a first baseline of 500, one at 530 is set to 500, while one
            // at 590 keeps its place.
            if (baseline - first < 2 * pitch) baseline = first; // but for what stands at the foot of the row
        }
    // Lines with equal baselines stay in the order of their blocks.
    std::ranges::stable_sort(lines, {}, &Placed::baseline);
    std::vector<TextRow> rows;
    int rowBaseline = 0;
    for (const auto& [line, baseline] : lines) {
        const auto isOfSameBlock = [line](const TextCell& cell) { return cell.line->block == line->block; };
        // Measured from the line that opened the row, so a run of slightly lower lines cannot drag
        // the row down.
        const bool startsRow = rows.empty() || baseline - rowBaseline > Fa_Font(line->formatFont).lineHeight / 2 ||
                               std::ranges::any_of(rows.back().cells, isOfSameBlock);
        if (startsRow) {
            const bool isInGrid = line->block->zoneRecord;
            // Rows of a grid stay one line end apart; elsewhere the distance on the page decides.
            if (!rows.empty() && !isInGrid) rows.back().lineEnds = lineEnds(baseline - rowBaseline, pitch);
            rowBaseline = baseline;
            rows.push_back({{}, 1});
        }
        addCells(rows.back(), *line);
    }
    // Cells came in by baseline and must be put from left to right before alignCells takes
    // pointers to them.
    for (TextRow& row : rows) std::ranges::stable_sort(row.cells, {}, &TextCell::left);
    alignCells(rows);
    return rows;
}
