/*
 * Starts the cells of a table line and measures their text in characters. A cell is measured
 * before anything of it is written, because its record carries the width and its padding depends
 * on the alignment. Blanks behind its text are not written at once but handed to the next call
 * through the pad argument. The same measurements raise maxima in the description of the column,
 * so those are complete only after the last line of the set.
 */
#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "output/OutputText.h"
#include "output/tagged/TaggedGaps.h"
#include "output/tagged/TaggedRecordText.h"
#include "pagetext/FontTable.h"

#include <algorithm>

namespace {

// In characters; the second without unread ones
struct CellWidth {
    int all, read;

    CellWidth operator-(const CellWidth& other) const { return {all - other.all, read - other.read}; }
    CellWidth operator+(const CellWidth& other) const { return {all + other.all, read + other.read}; }
};

// Together with behind this splits a width at a limit: 10 at a limit of 6 gives 6 and 4. The two
// counts are split separately, so 5 read ones give 5 and 0.
CellWidth upTo(int limit, const CellWidth& width) { return {std::min(width.all, limit), std::min(width.read, limit)}; }
CellWidth behind(int limit, const CellWidth& width) { return width - upTo(limit, width); }

struct TabCellText {
    const WhiteMarkup* nextGap; // in front of the next cell of the line
    int nextColumn;             // -1: the line ends here
    int blanksBefore, blanksBehind;
    CellWidth whole, toSeparator; // of a decimal cell up to the decimal separator
};

// From the side of the column that its text is aligned with
int Out_TabCellPad(const TabEntry& column, const WhiteMarkup* gap, const PageLine& line) {
    const auto fontAt = [&line](int charIndex) { return Out_FontAtPosition(line, charIndex); };
    switch (column.alignment) {
    case TabAlignment::Left:
    case TabAlignment::Centre:
        // Without a gap the cell begins the line, and the edge and first character of the line
        // stand in for it.
        return Fa_GapInCharWidths(column.left, gap ? gap->gapRight : line.left, false,
                                  fontAt(gap ? gap->charIndex : line.firstChar));
    case TabAlignment::Right:
        // Here the gap is the one behind the text, so the font is that of the character before it.
        return Fa_GapInCharWidths(gap ? gap->gapLeft : line.right, column.right, false,
                                  fontAt(gap ? gap->charIndex - 1 : line.lastChar));
    // Other alignments, the decimal one among them, get no blanks.
    default: return 0;
    }
}

CellWidth widthOf(const PageLine& line, int first, int last) {
    // Both ends count: 4 to 9 are six positions, to which the characters found by Fa_CharsInRange
    // are added.
    const int characters = last - first + 1 + Fa_CharsInRange(line, first, last);
    return {characters, characters - Fa_CountRejectChars(line, first, last)};
}

CellWidth widthFromSeparator(const PageLine& line, int first, int last) {
    // The search runs backwards, so the last separator counts, and it belongs to the part behind.
    // Without one the result is zero and the whole cell lies before the separator.
    for (int i = last; i >= first; i--)
        if (Fa_CharAt(line, i) == decimalSeparator()) return widthOf(line, i, last);
    return {};
}

TabCellText Out_MeasureTabCell(const TabSet& set, PageLine& line, const WhiteMarkup* gap, int column) {
    const TabEntry& entry = set.entries[size_t(column)];
    SpanCursor cursor{};
    Fa_LineSpanCursor(entry, line, cursor);
    TabCellText cell{.nextGap = cursor.endGap, .nextColumn = -1};
    // Passes over gaps that lead to no tab stop, as they lie within the text of the cell. If none
    // leads to one, the column stays negative and the cell runs to the end of the line.
    while (cell.nextGap && (cell.nextColumn = Fa_NextTabStop(cell.nextGap, line, &set)) < 0)
        cell.nextGap = cell.nextGap->next;
    const int first = gap ? std::max(gap->charIndex, line.firstChar) : line.firstChar;
    const int last = cell.nextGap ? cell.nextGap->charIndex - 1 : line.lastChar;
    // The last cell of a line owes no blanks, since nothing follows that they would have to move.
    if (entry.alignment == TabAlignment::Right)
        cell.blanksBehind = cell.nextGap ? Out_TabCellPad(entry, cell.nextGap, line) : 0;
    else
        cell.blanksBefore = Out_TabCellPad(entry, gap, line);
    const int blanks = cell.blanksBefore + cell.blanksBehind;
    cell.whole = widthOf(line, first, last) + CellWidth{blanks, blanks};
    cell.toSeparator = cell.whole;
    // A whole width of 9 with 3 from the separator on leaves 6.
    if (entry.alignment == TabAlignment::Decimal) cell.toSeparator = cell.whole - widthFromSeparator(line, first, last);
    return cell;
}

void raise(int& most, int value) { most = std::max(most, value); }

void noteWidths(TpdColumn& column, const TabSet& set, PageLine& line, int index, const TabCellText& cell) {
    const TabEntry& entry = set.entries[size_t(index)];
    const int anchor = entry.alignment == TabAlignment::Decimal ? entry.decimal : entry.right;
    // Divides by four and rounds: 9 gives 2, 10 gives 3.
    const int columnsToAnchor = (Fa_ScaleToUnit(anchor - set.left, line.formatFont) + 2) / 4;
    const auto note = [&column](int ColumnWidths::*most, const CellWidth& width) {
        raise(column.widths.*most, width.all);
        raise(column.widthsOfRead.*most, width.read);
    };
    // The part of this cell that takes up room in front of the next stop. For a left-aligned cell
    // that is all of it.
    CellWidth beforeNext = cell.whole;
    switch (entry.alignment) {
    case TabAlignment::Decimal: {
        // With 5 characters up to the anchor, 9 in the whole cell and 6 before the separator, 5
        // count up to the stop and 4 after it.
        const CellWidth toStop = upTo(columnsToAnchor, cell.toSeparator);
        beforeNext = cell.whole - toStop;
        note(&ColumnWidths::toStop, toStop);
        note(&ColumnWidths::whole, cell.whole);
        note(&ColumnWidths::afterStop, beforeNext);
        break;
    }
    // Only what doesn't fit before the anchor is left over: 12 characters with room for 10 leave
    // 2.
    case TabAlignment::Right: beforeNext = behind(columnsToAnchor, cell.whole); [[fallthrough]];
    default: note(&ColumnWidths::toStop, cell.toSeparator);
    }
    if (cell.nextColumn < 0) return;
    // Counts the columns skipped: from column 1 to column 4 there are 2. Larger distances share
    // the last element of the array.
    const size_t between = size_t(std::clamp(cell.nextColumn - index - 1, 0, int(column.widths.withNext.size()) - 1));
    raise(column.farthestNext, int(between));
    const int nextAlignment = set.entries[size_t(cell.nextColumn)].alignment;
    // A next cell aligned right or at its separator extends back from its stop, so its text needs
    // room in the same stretch. Others add nothing.
    CellWidth next{};
    if (nextAlignment == TabAlignment::Right || nextAlignment == TabAlignment::Decimal)
        next = Out_MeasureTabCell(set, line, cell.nextGap, cell.nextColumn).toSeparator;
    raise(column.widths.withNext[between], beforeNext.all + next.all);
    raise(column.widthsOfRead.withNext[between], beforeNext.read + next.read);
}

void putBlanks(int count) {
    for (; count > 0; count--) Out_PutChar(' ');
}

}

void Out_WriteTabCell(const TabSet& set, PageLine& line, const WhiteMarkup* gap, int column, int& pad) {
    const TabEntry& entry = set.entries[size_t(column)];
    const TabCellText cell = Out_MeasureTabCell(set, line, gap, column);
    Record::TabCell record{
        .column = column + 1, .leader = {}, .widthOfRead = cell.toSeparator.read, .width = cell.toSeparator.all};
    // The characters come from the column, but whether there is a leader is decided by the gap in
    // this line.
    if (gap && gap->leader[0])
        for (const uint8_t character : entry.leader)
            if (character) record.leader += char(character);
    // These blanks belong to the cell before, so they must go out ahead of the new record.
    putBlanks(pad);
    writeRecord(record);
    putBlanks(cell.blanksBefore);
    // Replaces the debt just paid, with 0 unless this cell is right-aligned and another follows.
    pad = cell.blanksBehind;
    TpdColumn* description = set.description ? set.description->columns[size_t(column)] : nullptr;
    if (description) noteWidths(*description, set, line, column, cell);
}
