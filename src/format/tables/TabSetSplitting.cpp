/*
 * Finds the line at which a set of table lines stops sharing its columns. Fa_SplitTabSet tries the
 * lines from the second on as the start of a lower set and weighs how well the lower lines align
 * by themselves against the alignment scores of the whole set, where a lower score is the better
 * one. A clear break hands that line back and leaves the set as it was. In weaker cases the set
 * itself is shortened by endAbove and the result is null, so a caller has to read lastLine again
 * even when nothing was split.
 */
#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/tables/SpanAlignment.h"
#include "format/tables/TabSetColumns.h"
#include "format/tables/TabSetSearch.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {

enum class Cut { None, Split, EndAbove };

// Needs at least one entry, since the search starts at begin() + 1; Fa_SplitTabSet turns away sets
// of fewer than two.
bool hasTextBehindFirst(PageLine& line, const TabSet& set) {
    return std::any_of(set.entries.begin() + 1, set.entries.end(), [&](const TabEntry& entry) {
        SpanCursor cursor;
        Fa_LineSpanCursor(entry, line, cursor);
        return !isEmpty(cursor);
    });
}

// Compares the lines from the first one down to the one above lower with those from lower on. One
// part must lie wholly beside the other, and bounds that touch do not count. lower must not be the
// first line of the set, as the line before it is dereferenced.
bool standApart(const TabSet& set, const PageLine& lower) {
    const int above = Fa_PrevLine(&lower)->index, last = set.lastLine->index;
    return Fa_ColumnRightBound(*set.firstLine, above) < Fa_ColumnLeftBound(lower, last) ||
           Fa_ColumnLeftBound(*set.firstLine, above) > Fa_ColumnRightBound(lower, last);
}

// The column as the lower lines alone have it
std::optional<TabEntry> columnOfLower(const TabEntry& entry, PageLine& lower, int lastIndex) {
    // The bounds start out swapped so that the first text found sets both: for a column 100..200
    // they start as 200..100, and texts at 120..150 and 110..160 make them 110..160. Without any
    // text left stays at or above right, which the check below rejects.
    TabEntry own{.left = entry.right, .right = entry.left};
    int lines = 0;
    for (PageLine* line = &lower; line && line->index <= lastIndex; line = Fa_NextLine(line)) {
        SpanCursor text;
        Fa_LineSpanCursor(entry, *line, text);
        // Text that sticks out of the column, as a heading across several columns does, would
        // widen the bounds and is passed over.
        if (isEmpty(text) || text.left < entry.left || text.right > entry.right) continue;
        lines++;
        own.left = std::min(own.left, text.left);
        own.right = std::max(own.right, text.right);
    }
    // One line lines up with itself in any alignment, so it tells nothing.
    if (lines < 2 || own.left >= own.right) return std::nullopt;
    Fa_ChooseAlignment(own, lower, lastIndex);
    return own;
}

// Lines that stand as well in the alignment of all lines may have another one by chance.
bool isAlignmentOfItsOwn(const TabEntry& own, const TabEntry& entry, PageLine& lower, int lastIndex) {
    constexpr int chance = 5;
    if (own.alignment == entry.alignment || own.score > entry.score) return false;
    TabEntry asAll = entry;
    Fa_ScoreAlignment(asAll, lower, entry.alignment, lastIndex);
    // The lower lines are scored again in the alignment of the whole set, and their own must win
    // by more than 5: with 3 of its own, 9 is enough and 8 is not.
    return own.score + chance < asAll.score;
}

// A column that aligns badly as a whole can split the set; one that aligns well can at most cut
// the lower lines off.
Cut cutOfColumn(const TabEntry& entry, const TabEntry& own, PageLine& lower, int lastIndex) {
    if (entry.score >= 11) {
        const bool isNumberColumn = own.alignment == TabAlignment::Decimal && entry.alignment != TabAlignment::Decimal;
        // With 14 for all lines, 4 for the lower ones splits and 5 does not, unless the lower ones
        // alone form a decimal column; then anything up to 14 will do.
        const bool isBetter = own.score + 10 <= entry.score || (isNumberColumn && own.score <= entry.score);
        return isBetter ? Cut::Split : Cut::None;
    }
    const bool isNoLongerCentred = entry.alignment == TabAlignment::Centre && own.alignment != TabAlignment::Centre;
    return isNoLongerCentred && isAlignmentOfItsOwn(own, entry, lower, lastIndex) ? Cut::EndAbove : Cut::None;
}

Cut cutByColumns(const TabSet& set, PageLine& lower) {
    for (const TabEntry& entry : set.entries) {
        // This column and those to its right are not looked at; before it, the leftmost column
        // with a verdict decides.
        if (entry.gapFlags & GapFlag::AfterLabel) break;
        if (const std::optional<TabEntry> own = columnOfLower(entry, lower, set.lastLine->index))
            if (const Cut cut = cutOfColumn(entry, *own, lower, set.lastLine->index); cut != Cut::None) return cut;
    }
    return Cut::None;
}

// The first column of the lower lines starts in one place, unlike that of all lines.
bool startsLeftColumn(const TabSet& set, PageLine& lower) {
    const TabEntry& first = set.entries.front();
    const int lastIndex = set.lastLine->index;
    // The last line by itself would fit a left alignment by chance.
    if (first.alignment == TabAlignment::Left || lower.index == lastIndex) return false;
    TabEntry own{.left = Fa_ColumnLeftBound(lower, lastIndex), .right = first.right};
    if (own.left >= own.right) return false;
    Fa_ChooseAlignment(own, lower, lastIndex);
    return own.alignment == TabAlignment::Left && isAlignmentOfItsOwn(own, first, lower, lastIndex);
}

// Whether the last line, a sum perhaps, has its numbers elsewhere than the others.
bool lastLineDiffers(const TabSet& set) {
    PageLine& line = *set.lastLine;
    // allMoved survives only if the numbers of all columns behind the first are decimal in both
    // and have moved by 4 units or more; isFar needs just one that moved by more than 12. Shifts
    // of 5 and 6 cut the line off, 5 and 2 do not, 13 and 0 do.
    bool allMoved = true, isFar = false, centredHoldNumbers = true;
    for (size_t i = 1; i < set.entries.size(); i++) {
        const TabEntry& entry = set.entries[i];
        TabEntry own = entry;
        Fa_ChooseAlignment(own, line, line.index);
        const bool isDecimal = own.alignment == TabAlignment::Decimal;
        if (isDecimal && entry.alignment == TabAlignment::Decimal) {
            const int distance = Fa_ScaleToUnit(std::abs(own.decimal - entry.decimal), line.formatFont);
            allMoved &= distance >= 4;
            isFar |= distance > 12;
        } else {
            allMoved = false;
        }
        if (entry.alignment != TabAlignment::Centre) continue;
        // Fires when the last column is centred and holds a number here, while a centred column
        // before it does not. A lone centred column never gets here with the flag cleared.
        if (isDecimal && i + 1 == set.entries.size() && !centredHoldNumbers) return true;
        centredHoldNumbers &= isDecimal;
    }
    if (allMoved || isFar) return true;
    return !hasTextBehindFirst(line, set) && Fa_LineJoinsNext({.firstLine = &line, .entries = set.entries});
}

// The bounds are measured anew because a line that goes may have been the outermost one; the
// entries keep their values. line must not be the first of the set.
void endAbove(TabSet& set, const PageLine& line) {
    set.lastLine = Fa_PrevLine(&line);
    set.left = Fa_ColumnLeftBound(*set.firstLine, set.lastLine->index);
    set.right = Fa_ColumnRightBound(*set.firstLine, set.lastLine->index);
}

} // namespace

PageLine* Fa_SplitTabSet(TabSet& set) {
    if (set.firstLine == set.lastLine || set.entries.size() < 2) return nullptr;
    PageLine* second = Fa_NextLine(set.firstLine);
    // A first line with text in its first column only is parted from the rest at once.
    if (!hasTextBehindFirst(*set.firstLine, set)) return second;
    const int firstIndex = set.firstLine->index, lastIndex = set.lastLine->index;
    const int lastOfColumns = std::min((firstIndex + lastIndex) / 2 + 1, firstIndex + 15);
    for (PageLine* line = second; line && line->index <= lastIndex; line = Fa_NextLine(line)) {
        if (standApart(set, *line)) return line;
        const Cut cut = line->index <= lastOfColumns ? cutByColumns(set, *line) : Cut::None;
        if (cut == Cut::EndAbove) {
            endAbove(set, *line);
            return nullptr;
        }
        if (cut == Cut::Split || startsLeftColumn(set, *line)) return line;
    }
    // Reached only when no line split the set. The last line is not the first one here, so at
    // least one line stays.
    if (lastLineDiffers(set)) endAbove(set, *set.lastLine);
    return nullptr;
}
