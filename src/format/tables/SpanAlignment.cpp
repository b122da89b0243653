/*
 * Measures how the text of a column lines up over several lines and picks left, right, centred or
 * decimal alignment. The work goes through scratch values on the lines themselves: fillCursors
 * stores where each line's text lies in the entry, and Fa_TestDecimal adds the decimal position.
 * The scoring then reads both, together with the entry's current alignment, so the cursors must be
 * filled first and the decimal and centre tests must succeed before their alignment is scored.
 * Lower scores are better.
 */
#include "format/tables/SpanAlignment.h"

#include "format/AnalysisPolls.h"
#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "pagetext/FontTable.h"
#include "text/ActiveChars.h"

#include <algorithm>
#include <cstdlib>

namespace {

// One past 100, the worst score that a measured alignment gets.
constexpr int rejected = 101;
constexpr int nearInQuarters = 6; // one and a half characters

template<class Visit> void forLinesWithText(PageLine& first, int lastIndex, Visit visit) {
    for (PageLine* line = &first; line && line->index <= lastIndex; line = Fa_NextLine(line))
        if (!isEmpty(line->spanCursor)) visit(*line);
}

// Overwrites the cursors of the column handled before, so a column has to be finished before the
// next one is begun.
void fillCursors(const TabEntry& entry, PageLine& first, int lastIndex) {
    for (PageLine* line = &first; line && line->index <= lastIndex; line = Fa_NextLine(line))
        Fa_LineSpanCursor(entry, *line, line->spanCursor);
}

int middleOf(const SpanCursor& cursor) { return (cursor.left + cursor.right) / 2; }

// The border meant is the top or bottom one: the lines include the block's first or its last.
bool touchesBlockBorder(const PageLine& first, int lastIndex) {
    return &first == Fa_FirstLine(first.block) || Fa_LastLine(first.block)->index == lastIndex;
}

// The mean is rounded: 10 and 13 give (23 + 1) / 2 = 12. It divides by the count, so callers check
// that something was added.
struct RunningMean {
    int sum = 0, count = 0;
    void add(int value) {
        sum += value;
        count++;
    }
    int value() const { return (sum + count / 2) / count; }
};

// The signed distance from the entry's reference position to the text's. It reads the alignment
// through the cursor's span, which is why setting entry.alignment is enough to score another one
// on the same cursors. An alignment not listed counts as a perfect fit.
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

// The end gap is the first gap after the start for one word, the second for two. A line without
// gaps has null for both and passes as one word.
bool holdsOneOrTwoWords(const SpanCursor& cursor) {
    const WhiteMarkup* first = cursor.startGap ? cursor.startGap->next : cursor.line->markup.first;
    return cursor.endGap == first || (first && cursor.endGap == first->next);
}

} // namespace

// Estimates where the decimal separator stands by counting characters back from the right edge.
// Numbers without a usable separator take the right edge itself, so that whole numbers line up
// with each other.
DecimalPlace Fa_DecimalPosition(const SpanCursor& cursor) {
    if (isEmpty(cursor)) return {cursor.right, true, false};
    const PageLine& line = *cursor.line;
    const uint8_t separator = decimalSeparator();
    const Characters text =
        std::span(line.block->chars).subspan(size_t(cursor.first), size_t(cursor.last - cursor.first + 1));
    const int count = int(text.size());
    int digits = 0, signs = 0, separators = 0, following = 0;
    const auto isDigit = [](const PageChar& c) { return Lang_CharHasFlags(c.code, Char::Digit); };
    const bool hasDigit = std::ranges::any_of(text, isDigit); // "follow" is no number
    for (auto c = text.rbegin(); c != text.rend(); ++c) {
        // Letters that resemble 1 and 0 count as digits in a text of five or more characters with
        // a real digit, such as "l2,50".
        const bool looksLikeDigit = hasDigit && count >= 5 && (c->code == 'l' || c->code == 'o' || c->code == 'O');
        digits += looksLikeDigit || isDigit(*c);
        signs += c->code == '(' || c->code == ')' || c->code == '-' || c->code == '+';
        // Comes before the separator is counted, so the separator itself is included: "12.50" has
        // three characters from the point on.
        following += separators == 0;
        separators += c->code == separator;
    }
    const int width = Fa_Font(line.font).width;
    // The font's width is in hundredths: three characters at a width of 600 put the position (1800
    // + 50) / 100 = 18 left of the right edge.
    const int position = separators ? cursor.right - (following * width + 50) / 100 : cursor.right;
    const bool mayBeNumeric =
        separators < 2 && !Lang_CharHasFlags(text[0].code, Char::Capital) && holdsOneOrTwoWords(cursor);
    // Signs and separators do not count against the digits. With a point as separator, "(12.5%)"
    // has 3 digits among the 4 characters that remain, and 6 >= 4.
    const bool isMostlyDigits = digits > 0 && digits * 2 >= count - signs - separators;
    const bool isNumeric = mayBeNumeric && (isMostlyDigits || (count > 1 && IsSpecialToken(text)));
    const bool isPositioned = 0 < position && position < cursor.right;
    const bool useRightEdge = (isNumeric && !isPositioned) || position < 0;
    return {useRightEdge ? cursor.right : position, isNumeric, isPositioned};
}

bool Fa_LinesReachBlockEnd(PageLine& first, int lastIndex) {
    const int end = lineExtent(*first.block).right;
    // The line that ends furthest from the block's right edge decides. Without any text the
    // distance stays 0 and the answer is true.
    int widest = 0;
    forLinesWithText(first, lastIndex,
                     [&](const PageLine& line) { widest = std::max(widest, end - line.spanCursor.right); });
    return Fa_ScaleToUnit(widest, first.formatFont) <= nearInQuarters;
}

bool Fa_TestCentred(PageLine& first, TabEntry& entry, int lastIndex) {
    entry.centre = unset;
    RunningMean centres;
    bool agree = true;
    forLinesWithText(first, lastIndex, [&](const PageLine& line) {
        const int centre = middleOf(line.spanCursor);
        const int font = Out_FontAtPosition(line, line.spanCursor.last);
        // Each middle is held against the mean of those before it, so it must be tested before it
        // is added.
        if (centres.count && Fa_ScaleToUnit(std::abs(centre - centres.value()), font) > nearInQuarters) agree = false;
        if (agree) centres.add(centre);
    });
    // A single line sets the centre, too, but does not pass: one middle proves nothing.
    if (agree && centres.count) entry.centre = centres.value();
    return agree && centres.count > 1;
}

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
            // Separators are compared from the fourth line with text on; the positions before that
            // just go into the mean.
            if (positioned.count && lines > 3 &&
                Fa_ScaleToUnit(std::abs(place.position - positioned.value()), line.font) > nearInQuarters)
                agree = false;
            positioned.add(place.position);
        }
        numeric.add(place.position);
    });
    if (!agree || !numeric.count) return false;
    // Real separators outweigh the right edges that stand in for them in whole numbers.
    const int mean = positioned.count ? positioned.value() : numeric.value();
    forLinesWithText(first, lastIndex, [&](const PageLine& line) {
        // Takes the position of an actual line, the nearest to the mean, so that at least this
        // line fits exactly.
        if (entry.decimal == unset || std::abs(line.decimalPos - mean) < std::abs(entry.decimal - mean))
            entry.decimal = line.decimalPos;
    });
    // The half is rounded down: of five lines, two numbers are enough.
    return numeric.count >= lines / 2;
}

int Fa_AlignmentScore(PageLine& first, int lastIndex) {
    constexpr int leastHalf = 24;
    RunningMean scores;
    forLinesWithText(first, lastIndex, [&](const PageLine& line) {
        const TabEntry& span = *line.spanCursor.span;
        // The scale is half the span's width but at least 24, so that small offsets in narrow
        // spans do not weigh too much: a width of 30 gives 24, one of 80 gives 40.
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
        const bool fillsBlock = Fa_LinesReachBlockEnd(first, lastIndex) && touchesBlockBorder(first, lastIndex);
        // Lines that run to the block's right edge at its top or bottom look like running text,
        // whose even left edge says nothing about a column.
        entry.score = fillsBlock ? 100 : score();
        break;
    }
    case TabAlignment::Right: entry.score = score(); break;
    case TabAlignment::Decimal: entry.score = Fa_TestDecimal(entry, first, lastIndex) ? score() : 0; break;
    default: entry.score = Fa_TestCentred(first, entry, lastIndex) ? score() : rejected;
    }
}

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
    // The test has to run first, since it sets the entry's decimal position and those of the lines
    // that the score compares.
    const int decimal = Fa_TestDecimal(entry, first, lastIndex) ? scoreAs(TabAlignment::Decimal) : rejected;
    const int centre = Fa_TestCentred(first, entry, lastIndex) ? scoreAs(TabAlignment::Centre) : rejected;

    // Left wins unless right is more than 3 better: against 10 for right, a left score of 13 still
    // holds and 14 does not.
    int chosen = right + 3 >= left ? TabAlignment::Left : TabAlignment::Right;
    int score = chosen == TabAlignment::Left ? left : right;
    const auto preferUpTo = [&](int worst, int alignment, int itsScore) {
        if (itsScore > worst) return;
        chosen = alignment;
        score = itsScore;
    };
    preferUpTo(score - 5, TabAlignment::Centre, centre); // words of like length have their middles in line, too
    // Measured against the score that stands by now, perhaps the centred one: after a 15, decimal
    // may have up to 20.
    preferUpTo(score + 5, TabAlignment::Decimal, decimal);
    // The trials left their own alignment in the entry, so the choice must be written back.
    entry.alignment = chosen;
    entry.score = score;
}
