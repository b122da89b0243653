/*
 * Finds how the text of a column is aligned, and where a line stands between margins. First a
 * cursor is filled on each line of the stretch, with the part of the line inside the column. The
 * tests and scores then read those cursors, so they must follow the filling and use the same
 * entry. A score is the mean distance of the lines from the alignment tried, and lower is better.
 * Fa_ChooseAlignment tries all four alignments and writes the winner to the entry, while
 * Fa_ScoreAlignment rates one that is given.
 */
#include "format/SpanAlignment.h"

#include "classify/CharLookups.h"
#include "engine/control/Interaction.h"
#include "format/CharacterWidths.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "output/FontTable.h"

#include <algorithm>
#include <cstdlib>

namespace {

// The score of an alignment that failed its test, one above the 100 given to the ramp as its
// limit.
constexpr int rejected = 101;
constexpr int nearInQuarters = 6; // one and a half characters

// Counts the progress calls since restartPolls, so that pollInAnalysis makes at most 100 of them
// however many cursors are filled.
int polls = 0;

// Passes over lines with nothing in the column. It relies on cursors that fillCursors has set for
// this stretch.
template<class Visit> void forLinesWithText(PageLine& first, int lastIndex, Visit visit) {
    for (PageLine* line = &first; line && line->index <= lastIndex; line = Fa_NextLine(line))
        if (!isEmpty(line->spanCursor)) visit(*line);
}

// The cursors point to the entry itself. A later change of its alignment, centre or decimal is
// therefore seen by misalignment without filling them again, and the entry must live as long as
// they are used.
void fillCursors(const TabEntry& entry, PageLine& first, int lastIndex) {
    for (PageLine* line = &first; line && line->index <= lastIndex; line = Fa_NextLine(line))
        Fa_LineSpanCursor(entry, *line, line->spanCursor);
}

int middleOf(const SpanCursor& cursor) { return (cursor.left + cursor.right) / 2; }

// True if the stretch begins with the block's first line or ends with its last one.
bool touchesBlockBorder(const PageLine& first, int lastIndex) {
    return &first == Fa_FirstLine(first.block) || Fa_LastLine(first.block)->index == lastIndex;
}

struct RunningMean {
    int sum = 0, count = 0;
    void add(int value) {
        sum += value;
        count++;
    }
    // Half the count is added to round to the nearest: a sum of 10 over 4 gives 12 / 4 = 3. The
    // count must not be 0, as it is the divisor.
    int value() const { return (sum + count / 2) / count; }
};

// The distance has a sign, which Fa_AlignmentScore drops. For Decimal and Centre it is only
// meaningful after Fa_TestDecimal or Fa_TestCentred has set the positions it compares.
int misalignment(const PageLine& line) {
    const SpanCursor& cursor = line.spanCursor;
    const TabEntry& span = *cursor.span;
    switch (span.alignment) {
    case TabAlignment::Left: return span.left - cursor.left;
    case TabAlignment::Right: return span.right - cursor.right;
    case TabAlignment::Decimal: return span.decimal - line.decimalPos;
    case TabAlignment::Centre: return span.centre - middleOf(cursor);
    default: return 0;
    }
}

// A word in a left column starts at it, behind a gap that parts columns.
bool startsLeftColumn(const WhiteMarkup* gap, const PageLine& line, const TabEntry& entry) {
    const int character = Fa_QuartersToDistance(4, line.formatFont);
    if (!gap) return line.left + character > entry.left;
    // A gap without flags parts columns only if the column itself has a flag other than Wide.
    if (!gap->gapFlags && !(entry.gapFlags & ~uint32_t(GapFlag::Wide))) return false;
    return gap->gapRight + character > entry.left &&
           entry.left - gap->gapLeft > Fa_QuartersToDistance(3, line.formatFont);
}

// One in a right or decimal column ends there, or another column follows.
bool startsRightColumn(const WhiteMarkup* gap, PageLine& line, const TabSet& set, const TabEntry& entry,
                       const WhiteMarkup* end) {
    const int character = Fa_QuartersToDistance(4, line.formatFont);
    // The last cell of a line may run past the column's right edge, but by less than one
    // character.
    if (!end) return line.right - character < entry.right;
    // The nested search begins at a gap further right, so it comes to an end with the line's gaps.
    if (Fa_NextTabStop(end, line, &set) < 0 || end->gapLeft - character >= entry.right) return false;
    if (end->gapRight - entry.right > Fa_QuartersToDistance(3, line.formatFont)) return true;
    constexpr uint32_t isNumberOrToken = GapFlag::NumberAfter | GapFlag::TokenAfter; // also as FormatFlag
    return entry.alignment == TabAlignment::Decimal && (gap ? gap->gapFlags : line.formatFlags) & isNumberOrToken;
}

bool startsColumn(const WhiteMarkup* gap, PageLine& line, const TabSet& set, const TabEntry& entry) {
    SpanCursor cursor{};
    Fa_LineSpanCursor(entry, line, cursor);
    if (isEmpty(cursor) || cursor.first != (gap ? gap->charIndex : line.firstChar)) return false;
    switch (entry.alignment) {
    case TabAlignment::Left: return startsLeftColumn(gap, line, entry);
    case TabAlignment::Right:
    case TabAlignment::Decimal: return startsRightColumn(gap, line, set, entry, cursor.endGap);
    default: return true;
    }
}

// Compares the gap that ends the cell with the first and second gap behind its start. Null equals
// null here, so a cell that runs to the line's end is counted correctly too.
bool holdsOneOrTwoWords(const SpanCursor& cursor) {
    const WhiteMarkup* first = cursor.startGap ? cursor.startGap->next : cursor.line->markup.first;
    return cursor.endGap == first || (first && cursor.endGap == first->next);
}

} // namespace

void restartPolls() { polls = 0; }

void pollInAnalysis() {
    constexpr int whole = 100;
    if (polls >= whole) return;
    polls++;
    Eng_Interact(Interaction::Progress);
}

LineExtent lineExtent(const TextBlockRecord& block) {
    return {block.minLineLeft - block.originX, block.maxLineRight - block.originX};
}

// Takes whole words: one that straddles an edge of the span belongs to it with all its characters.
// Lines wholly to the right or left of the span get an empty cursor at their start or end.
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
    // The walk stops at a gap that reaches the span, or when the next gap begins inside it. With
    // gaps 40 to 50 and 120 to 130 and a span from 100, the first is kept, so the word from 50 to
    // 120 counts as a whole.
    if (WhiteMarkup* gap = line.markup.first; gap && gap->gapLeft < span.left) {
        while (gap->gapRight < span.left && gap->next && gap->next->gapLeft <= span.left) gap = gap->next;
        cursor.startGap = gap;
        cursor.first = gap->charIndex;
        cursor.left = gap->gapRight;
    }
    cursor.flags = line.formatFlags;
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

// Estimates where the decimal separator stands from the number of characters behind it, as the
// cell's right edge is known. Without a separator, the right edge itself is the position. An empty
// cell passes as numeric but not as positioned.
DecimalPlace Fa_DecimalPosition(const SpanCursor& cursor) {
    if (isEmpty(cursor)) return {cursor.right, true, false};
    const PageLine& line = *cursor.line;
    const uint8_t separator = decimalSeparator();
    const Characters text =
        std::span(line.block->chars).subspan(size_t(cursor.first), size_t(cursor.last - cursor.first + 1));
    const int count = int(text.size());
    const bool isSpecial = count > 1 && IsSpecialToken(text);
    int digits = 0, signs = 0, separators = 0, following = 0;
    for (auto c = text.rbegin(); c != text.rend(); ++c) {
        const bool looksLikeDigit = count >= 5 && (c->code == 'l' || c->code == 'o' || c->code == 'O');
        digits += isSpecial || looksLikeDigit || Lang_CharHasFlags(c->code, Char::Digit);
        signs += c->code == '(' || c->code == ')' || c->code == '-' || c->code == '+';
        // Counted before the separator is noted, so the separator itself is included. With a point
        // as separator, 12.50 gives 3.
        following += separators == 0;
        separators += c->code == separator;
    }
    const int width = Fa_Font(line.font).width;
    // The font's width is in hundredths, and 50 rounds. For 3 characters of width 1050 and a right
    // edge of 400, the position is 400 - 3200 / 100 = 368, the separator's left edge.
    const int position = separators ? cursor.right - (following * width + 50) / 100 : cursor.right;
    // At least half of the characters that are neither signs nor separators must be digits. Two
    // separators, a capital in front or a third word rule a number out.
    const bool isNumeric = digits > 0 && separators < 2 && digits * 2 >= count - signs - separators &&
                           !Lang_CharHasFlags(text[0].code, Char::Capital) && holdsOneOrTwoWords(cursor);
    const bool isPositioned = 0 < position && position < cursor.right;
    const bool useRightEdge = (isNumeric && !isPositioned) || position < 0;
    return {useRightEdge ? cursor.right : position, isNumeric, isPositioned};
}

// Looks at the line that ends furthest from the block's right extent, so one short line is enough
// to fail. Without any text in the column the distance stays 0 and the answer is true.
bool Fa_LinesReachBlockEnd(PageLine& first, int lastIndex) {
    const int end = lineExtent(*first.block).right;
    int widest = 0;
    forLinesWithText(first, lastIndex,
                     [&](const PageLine& line) { widest = std::max(widest, end - line.spanCursor.right); });
    return Fa_ScaleToUnit(widest, first.formatFont) <= nearInQuarters;
}

// Each middle is held against the mean of those before it, and the first that is too far off
// settles the test. A single line sets the centre but still gives false, as one line proves no
// alignment.
bool Fa_TestCentred(PageLine& first, TabEntry& entry, int lastIndex) {
    entry.centre = unset;
    RunningMean centres;
    bool agree = true;
    forLinesWithText(first, lastIndex, [&](const PageLine& line) {
        const int centre = middleOf(line.spanCursor);
        const int font = Out_FontAtPosition(*line.block, line.spanCursor.last);
        if (centres.count && Fa_ScaleToUnit(std::abs(centre - centres.value()), font) > nearInQuarters) agree = false;
        if (agree) centres.add(centre);
    });
    if (agree && centres.count) entry.centre = centres.value();
    return agree && centres.count > 1;
}

// Also writes each visited line's decimalPos, which the scoring reads, so it must run before a
// Decimal score is taken. When the positions disagree, entry.decimal stays unset.
bool Fa_TestDecimal(TabEntry& entry, PageLine& first, int lastIndex) {
    entry.decimal = unset;
    RunningMean positioned, numeric;
    int lines = 0;
    bool agree = true;
    forLinesWithText(first, lastIndex, [&](PageLine& line) {
        if (!agree) return;
        lines++;
        const DecimalPlace place = Fa_DecimalPosition(line.spanCursor);
        line.decimalPos = place.position;
        if (!place.isNumeric) return;
        if (place.isPositioned) {
            // Positions are compared only from the fourth line on, and lines that are no number
            // count towards those four.
            if (positioned.count && lines > 3 &&
                Fa_ScaleToUnit(std::abs(place.position - positioned.value()), line.font) > nearInQuarters)
                agree = false;
            positioned.add(place.position);
        }
        numeric.add(place.position);
    });
    if (!agree || !numeric.count) return false;
    // Positions of real separators go before the right edges of whole numbers.
    const int mean = positioned.count ? positioned.value() : numeric.value();
    // Takes the line's position nearest to the mean, not the mean itself: 100, 104 and 111 have
    // the mean 105, and 104 is chosen. Of two equally near, the earlier stays.
    forLinesWithText(first, lastIndex, [&](const PageLine& line) {
        if (entry.decimal == unset || std::abs(line.decimalPos - mean) < std::abs(entry.decimal - mean))
            entry.decimal = line.decimalPos;
    });
    // The half is rounded down: of 5 lines, 2 numbers are enough.
    return numeric.count >= lines / 2;
}

// Distances are measured against half the column's width, so the same offset weighs less in a wide
// column. A column 40 units wide would have a half of 20, which is raised to 24. Without text the
// score is 0.
int Fa_AlignmentScore(PageLine& first, int lastIndex) {
    constexpr int leastHalf = 24;
    RunningMean scores;
    forLinesWithText(first, lastIndex, [&](const PageLine& line) {
        const TabEntry& span = *line.spanCursor.span;
        const int half = std::max(Fa_ScaleToUnit(span.right - span.left, line.font) / 2, leastHalf);
        scores.add(Fa_LinearRamp(Fa_ScaleToUnit(std::abs(misalignment(line)), line.font), 0, half, 100));
    });
    return scores.count ? scores.value() : 0;
}

void Fa_ScoreAlignment(TabEntry& entry, PageLine& first, int alignment, int lastIndex) {
    entry.alignment = alignment;
    fillCursors(entry, first, lastIndex);
    const auto score = [&] { return Fa_AlignmentScore(first, lastIndex); };
    switch (alignment) {
    case TabAlignment::Left: {
        // Lines that run to the block's right extent, at its top or bottom, get no credit as a
        // left column.
        const bool fillsBlock = Fa_LinesReachBlockEnd(first, lastIndex) && touchesBlockBorder(first, lastIndex);
        entry.score = fillsBlock ? 100 : score();
        break;
    }
    case TabAlignment::Right: entry.score = score(); break;
    // The test comes first because it finds the decimal position from which the score is measured.
    case TabAlignment::Decimal: entry.score = Fa_TestDecimal(entry, first, lastIndex) ? score() : 0; break;
    default: entry.score = Fa_TestCentred(first, entry, lastIndex) ? score() : rejected;
    }
}

// The cursors are filled once, as the column's edges do not change between the trials. Each trial
// only sets entry.alignment, so the choice has to be written back at the end.
void Fa_ChooseAlignment(TabEntry& entry, PageLine& first, int lastIndex) {
    pollInAnalysis();
    fillCursors(entry, first, lastIndex);
    const auto scoreAs = [&](int alignment) {
        entry.alignment = alignment;
        return Fa_AlignmentScore(first, lastIndex);
    };
    const bool fillsBlock = Fa_LinesReachBlockEnd(first, lastIndex) && touchesBlockBorder(first, lastIndex);
    const int left = fillsBlock ? rejected : scoreAs(TabAlignment::Left);
    const int right = scoreAs(TabAlignment::Right);
    const int decimal = Fa_TestDecimal(entry, first, lastIndex) ? scoreAs(TabAlignment::Decimal) : rejected;
    const int centre = Fa_TestCentred(first, entry, lastIndex) ? scoreAs(TabAlignment::Centre) : rejected;

    // Right must be better by more than 3: against a left score of 10, a right score of 7 still
    // gives Left, and 6 gives Right.
    int chosen = right + 3 >= left ? TabAlignment::Left : TabAlignment::Right;
    int score = chosen == TabAlignment::Left ? left : right;
    // The slack of 5 adds up, as each choice replaces the score to beat. From Left with 4, Centre
    // with 9 is taken, and then Decimal with 14 is taken too. The order of the two calls therefore
    // matters.
    const auto prefer = [&](int alignment, int itsScore) {
        if (itsScore > score + 5) return;
        chosen = alignment;
        score = itsScore;
    };
    prefer(TabAlignment::Centre, centre);
    prefer(TabAlignment::Decimal, decimal);
    entry.alignment = chosen;
    entry.score = score;
}

// The smaller margin is held against leastMargin, so a line that juts out of the span on one side
// has a negative one and gives None if leastMargin is positive.
LinePosition Fa_LinePositionInSpan(const PageLine& line, int left, int right, int leastMargin) {
    const int width = right - left, leftMargin = line.left - left, rightMargin = right - line.right;
    const int smaller = std::min(leftMargin, rightMargin), larger = std::max(leftMargin, rightMargin);
    if (width < 1 || Fa_ScaleToUnit(width, line.formatFont) < 80 || smaller * 100 / width < leastMargin)
        return LinePosition::None;
    const bool almostEqual = Fa_ScaleToUnit(larger - smaller, line.formatFont) < 12;
    // Margins of 100 and 120 count as centred, as 12000 / 220 is 54. With 100 and 130 the larger
    // has 56 percent, and only a difference below 12 units could still make it centred.
    if (almostEqual || larger * 100 / (leftMargin + rightMargin) < 55) return LinePosition::Centred;
    return rightMargin < leftMargin ? LinePosition::Right : LinePosition::Left;
}

bool Fa_IsCentredLine(const PageLine& line) {
    const TextBlockRecord& block = *line.block;
    const bool isHeaderOrFooter = block.layout.kind >= LayoutKind::Header && block.layout.kind <= 10;
    if (isHeaderOrFooter || block.layout.flags & LayoutFlag::Cell) return false;
    // The text frame counts from the page and the line from the block's origin, so the origin is
    // taken off first.
    const int textLeft = block.text.left - block.originX, textRight = block.text.right - block.originX;
    const LineExtent extent = lineExtent(block);
    // The frame asks for margins of 25 percent. The extent of the lines themselves is narrower or
    // more uneven evidence and is tried with 10.
    return Fa_LinePositionInSpan(line, textLeft, textRight, 25) == LinePosition::Centred ||
           Fa_LinePositionInSpan(line, extent.left, extent.right, 10) == LinePosition::Centred;
}

// The sign is kept, so a caller can tell which of the two is larger. A difference exactly at the
// limit still gives 0.
int Fa_SpacingDeviation(int a, int b, bool isVertical, const PageLine& line) {
    const int limit = isVertical ? Fa_FromQuarters(1, Fa_Font(line.formatFont).lineHeight)
                                 : Fa_QuartersToDistance(3, line.formatFont);
    return std::abs(a - b) > limit ? a - b : 0;
}

int Fa_ParagraphEdge(const PpdRef& reference, int otherwiseMode) {
    const int mode = reference.description->mode;
    const int effective = mode == ParagraphMode::Undecided ? otherwiseMode : mode;
    // Every mode but OneRightEdge takes resultB, also when otherwiseMode is itself Undecided.
    return effective == ParagraphMode::OneRightEdge ? reference.resultA : reference.resultB;
}
