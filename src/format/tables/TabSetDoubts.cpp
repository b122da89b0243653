/*
 * Decides whether a set of columns is more likely running text whose gaps line up by chance. Both
 * public tests spare confirmed sets; then they take the score of the set's white, raise it when a
 * relation matches, lower it for signs of text, and compare it with a threshold. isWeak first asks
 * for shapes of text that condemn a set whatever its score. isUnconfirmedLine judges sets of one
 * line and first looks among the other sets of the block for a table that the line continues.
 */
#include "format/CharacterWidths.h"
#include "format/LinePositions.h"
#include "format/tables/RelationTables.h"
#include "format/tables/TabSetLines.h"
#include "format/tables/TabSetVerification.h"
#include "format/tables/TabSetsAlike.h"

#include <algorithm>
#include <cstdlib>

namespace {

int lineCount(const TabSet& set) { return set.lastLine->index - set.firstLine->index + 1; }
// A missing neighbour is not text, so callers may pass what they get at either end of the lines.
bool isText(const PageLine* line) { return line && !(line->formatFlags & FormatFlag::NotText); }

// A line of running text: those around it are text as well, at even distances.
bool Fa_LineInEvenText(const PageLine& line) {
    // Two text lines are needed besides this one: two above, one on each side, or two below.
    // Membership in a group stands in for the second line and for the spacing.
    const PageLine *above = Fa_PrevLine(&line), *below = Fa_NextLine(&line);
    if (isText(above)) {
        if (above->formatFlags & FormatFlag::InGroup) return true;
        if (Fa_EvenLineSpacing(*above)) {
            const PageLine* highest = Fa_PrevLine(above);
            if (isText(highest) && Fa_EvenLineSpacing(*highest)) return true;
            // The remaining ways all need a line below.
            if (!below) return false;
            if (isText(below) && Fa_EvenLineSpacing(line) && Fa_EvenLineSpacing(*below)) return true;
        }
    }
    if (!isText(below)) return false;
    if (line.formatFlags & FormatFlag::InGroup) return true;
    const PageLine* lowest = Fa_NextLine(below);
    return Fa_EvenLineSpacing(*below) && isText(lowest) && Fa_EvenLineSpacing(*lowest);
}

bool Fa_IsCentredWithoutWideGaps(const PageLine& line) {
    if (!Fa_IsCentredLine(line)) return false;
    const WhiteMarkup* gap = line.markup.first;
    while (gap && Fa_ScaleToUnit(gap->gapRight - gap->gapLeft, line.formatFont) < wideGap) gap = gap->next;
    return !gap;
}

// Columns of running text that were read across: in each of them most lines are full of words.
bool isTextBesideText(const TabSet& set) {
    // A line fills a column with four words or more that reach 75% of its width. Two such lines
    // are the minimum, so a single line never passes. Of four lines three are enough (300 >= 300),
    // but of three lines two are not (200 < 225).
    constexpr int fewWords = 4, most = 75; // percent
    return std::ranges::all_of(set.entries, [&](const TabEntry& column) {
        int full = 0;
        forLinesOf(set, [&](const PageLine& line) {
            const TextInColumn text = textIn(column, line);
            full += text.words >= fewWords && (text.right - column.left) * 100 >= most * (column.right - column.left);
        });
        return full > 1 && full * 100 >= most * lineCount(set);
    });
}

bool isLoneLineOfText(const TabSet& set) {
    return set.firstLine == set.lastLine && set.entries.size() == 2 && Fa_LineInEvenText(*set.firstLine) &&
           Fa_ScaleToUnit(set.entries[1].left - set.entries[0].right, set.firstLine->formatFont) < wideGap;
}

bool haveSameMargins(const PageLine& line, const PageLine* other, int indent = 0) { // or a smaller one
    // Depth is how far the line starts to the right of the other one. The indent widens the
    // tolerance on that side alone: with 4, the line may start up to five characters further in,
    // but still just one further out.
    const int character = Fa_QuartersToDistance(4, line.formatFont), depth = other ? line.left - other->left : 0;
    return other && -character <= depth && depth <= (indent + 1) * character &&
           std::abs(line.right - other->right) <= character;
}

// Its words stand equally far apart, from one margin of the text around it to the other.
bool isStretched(const PageLine& line) {
    constexpr int widestIndent = 4; // of a paragraph
    // The first line of a paragraph is indented against the line below it, so an indent is allowed
    // there and not against the line above.
    if (!haveSameMargins(line, Fa_PrevLine(&line)) && !haveSameMargins(line, Fa_NextLine(&line), widestIndent))
        return false;
    // Starting from the whole width lets the first gap set the minimum. A line without gaps
    // passes, since widest stays 0.
    int narrowest = line.right - line.left, widest = 0;
    for (const WhiteMarkup* gap = line.markup.first; gap; gap = gap->next) {
        narrowest = std::min(narrowest, gap->gapRight - gap->gapLeft);
        widest = std::max(widest, gap->gapRight - gap->gapLeft);
    }
    return widest - narrowest <= Fa_QuartersToDistance(4, line.formatFont);
}

// Two gaps make three words; a number beside one of the gaps rules the line out.
bool areThreeWords(const PageLine& line) {
    int gaps = 0;
    for (const WhiteMarkup* gap = line.markup.first; gap; gap = gap->next, gaps++)
        if (gap->gapFlags & (GapFlag::NumberBefore | GapFlag::NumberAfter)) return false;
    return gaps > 1;
}

// In tables, few rows have that by chance. Numbers of a column are as wide as each other.
bool areStretchedLines(const TabSet& set) {
    constexpr int few = 2;
    // Sets of one or two lines may rely on the text around them. For longer ones areInText is
    // false from the start, so each line must consist of three words or more without numbers at
    // the gaps.
    bool areAll = true, areInText = lineCount(set) <= few, areWords = true;
    forLinesOf(set, [&](const PageLine& line) {
        areAll = areAll && isStretched(line);
        areInText = areInText && Fa_LineInEvenText(line);
        areWords = areWords && areThreeWords(line);
    });
    return areAll && (areInText || areWords);
}

int64_t scoreOfLabelledSet(const TabSet& set, int64_t score) {
    // The weight outdoes most of what the lines add: a score of 45 with three lines becomes 65,
    // and then 105 or 25. Text at either end of the set turns it downwards, unless a tab leads to
    // a second column that starts in the left quarter of the set.
    constexpr int weight = 40;
    score += 10 * (lineCount(set) - 1);
    if (!Fa_LineInEvenText(*set.firstLine) && !Fa_LineInEvenText(*set.lastLine)) return score + weight;
    const TabEntry& text = set.entries[1];
    const bool isTabbed = text.left <= set.left + (set.right - set.left) / 4 && text.gapFlags & GapFlag::Tab;
    return isTabbed ? score + weight : score - weight;
}

bool isHeadingOrSum(const TabSet& line) {
    const std::vector<TabSet*>& sets = line.firstLine->block->tabSets->sets;
    // The other set must have several lines, so a single line is not matched with itself or with
    // another lone line. Both orders are tried, as the line may stand above the table or below it.
    return std::ranges::any_of(sets, [&line](const TabSet* other) {
        return other->firstLine != other->lastLine && (continuesTable(line, *other) || continuesTable(*other, line));
    });
}

} // namespace

bool isWeak(TabSet& set) {
    constexpr int leastScore = 51, manyColumns = 9;
    if (set.isConfirmed) return false;
    // These shapes count as text even if the white scores well, so they come before the score.
    if (isLoneLineOfText(set) || isTextBesideText(set) || areStretchedLines(set)) return true;
    const int lines = lineCount(set);
    const bool isRelated = Fa_MatchRelation(set) != nullptr;
    if (lines == 1 && set.entries.size() >= manyColumns && !isRelated) return true;
    const TabSetWhite white = Fa_TabSetWhiteScore(set);
    int64_t score = white.score;
    if (isRelated) score += set.entries.size() > 2 ? 20 : 10;
    // For a single line half the count is 0, so it loses nothing here without boundary white.
    if (Fa_CountBoundaryWhite(set) < lines / 2) score -= 5;
    if (white.mostLines < std::min(lines, 5)) score -= 5;
    if (Fa_TestTwoColumnSet(set) == TwoColumns::LabelledParagraph) score = scoreOfLabelledSet(set, score);
    // A two-column set with 48 is weak by itself, passes with a relation (58), and is weak again
    // if both deductions apply (48).
    return score < leastScore;
}

bool isUnconfirmedLine(TabSet& set) {
    constexpr int certain = 81, leastScore = 50, loss = 40;
    if (set.firstLine != set.lastLine || set.isConfirmed || isHeadingOrSum(set)) return false;
    int64_t score = Fa_TabSetWhiteScore(set).score;
    // This comes before the deductions, so text around the line cannot bring down a score of 81 or
    // more. At 80 in even text, a related line of three columns ends at 50 and passes, while one
    // of two columns ends at 40.
    if (score >= certain) return false;
    if (Fa_MatchRelation(set)) score += set.entries.size() > 3 ? 20 : set.entries.size() == 3 ? 10 : 0;
    if (Fa_LineInEvenText(*set.firstLine)) score -= loss;
    if (Fa_IsCentredWithoutWideGaps(*set.firstLine)) score -= loss;
    return score < leastScore;
}
