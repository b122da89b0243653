/*
 * Cuts out the part of a line that stands inside a span, and from that tells which column of a set
 * a word starts. Fa_LineSpanCursor is the base: it fills a cursor with characters, edges and the
 * gaps on both sides. Fa_NextTabStop tries the set's columns in their order and takes the first
 * that accepts the word. For right and decimal columns it is called again for the gap behind the
 * cell, so the calls move right until the line has no gap left.
 */
#include "format/LineSpans.h"

#include "format/AnalysisPolls.h"
#include "format/CharacterWidths.h"

#include <algorithm>

namespace {

// A word in a left column starts at it, behind a gap that parts columns.
bool startsLeftColumn(const WhiteMarkup* gap, const PageLine& line, const TabEntry& entry) {
    const int character = Fa_QuartersToDistance(4, line.formatFont);
    if (!gap) return line.left + character > entry.left;
    if (!gap->gapFlags && !(entry.gapFlags & ~uint32_t(GapFlag::Wide))) return false;
    return gap->gapRight + character > entry.left &&
           entry.left - gap->gapLeft > Fa_QuartersToDistance(3, line.formatFont);
}

// One in a right or decimal column ends there, or another column follows.
bool startsRightColumn(const WhiteMarkup* gap, PageLine& line, const TabSet& set, const TabEntry& entry,
                       const WhiteMarkup* end) {
    const int character = Fa_QuartersToDistance(4, line.formatFont);
    if (!end) return line.right - character < entry.right;
    if (Fa_NextTabStop(end, line, &set) < 0 || end->gapLeft - character >= entry.right) return false;
    if (end->gapRight - entry.right > Fa_QuartersToDistance(3, line.formatFont)) return true;
    constexpr uint32_t isNumberOrToken = GapFlag::NumberAfter | GapFlag::TokenAfter; // also as FormatFlag
    return entry.alignment == TabAlignment::Decimal && (gap ? gap->gapFlags : line.formatFlags) & isNumberOrToken;
}

bool startsColumn(const WhiteMarkup* gap, PageLine& line, const TabSet& set, const TabEntry& entry) {
    SpanCursor cursor{};
    Fa_LineSpanCursor(entry, line, cursor);
    // The word must be the first one in the cell; a later word in the same column starts nothing.
    if (isEmpty(cursor) || cursor.first != (gap ? gap->charIndex : line.firstChar)) return false;
    switch (entry.alignment) {
    case TabAlignment::Left: return startsLeftColumn(gap, line, entry);
    case TabAlignment::Right:
    case TabAlignment::Decimal: return startsRightColumn(gap, line, set, entry, cursor.endGap);
    default: return true;
    }
}

} // namespace

LineExtent lineExtent(const TextBlockRecord& block) {
    return {block.minLineLeft - block.originX, block.maxLineRight - block.originX};
}

// An empty cursor has last one below first. If the line lies wholly beside the span, its edges
// stay 0 and its gaps null. The cursor keeps a pointer to the span, which must outlive it.
void Fa_LineSpanCursor(const TabEntry& span, PageLine& line, SpanCursor& cursor) {
    pollInAnalysis();
    cursor = {.span = &span, .line = &line};
    if (line.left >= span.right) {
        cursor.first = line.firstChar;
        cursor.last = cursor.first - 1;
        return;
    }
    if (line.right <= span.left) {
        cursor.last = line.lastChar;
        cursor.first = cursor.last + 1;
        return;
    }
    cursor.first = line.firstChar;
    cursor.left = line.left;
    if (WhiteMarkup* gap = line.markup.first; gap && gap->gapLeft < span.left) {
        while (gap->gapRight < span.left && gap->next && gap->next->gapLeft <= span.left) gap = gap->next;
        cursor.startGap = gap;
        cursor.first = gap->charIndex;
        cursor.left = gap->gapRight;
    }
    cursor.flags = line.formatFlags;
    // A gap that covers the whole span is start and end at once: with a gap from 100 to 300 and a
    // span from 150 to 250, last becomes charIndex - 1, one below first, so the cursor is empty.
    WhiteMarkup* end = cursor.startGap ? cursor.startGap : line.markup.first;
    while (end && end->gapRight <= span.right) end = end->next;
    cursor.endGap = end;
    cursor.last = end ? end->charIndex - 1 : line.lastChar;
    cursor.right = end ? end->gapLeft : line.right;
}

int Fa_NextTabStop(const WhiteMarkup* gap, PageLine& line, const TabSet* set) {
    if (!set) return -1;
    const auto found =
        std::ranges::find_if(set->entries, [&](const TabEntry& entry) { return startsColumn(gap, line, *set, entry); });
    return found == set->entries.end() ? -1 : int(found - set->entries.begin());
}
