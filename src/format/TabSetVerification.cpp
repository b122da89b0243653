/*
 * Decides which tab sets of an array stay tables and turns the others back into text. Their lines
 * are first marked as not being text; a set that is dissolved loses the mark on its lines, so each
 * removal can change what the remaining sets find around them. Sets are judged by a score of their
 * white, raised by a matching relation and, for single lines, lowered by even text around them.
 * Sets of two columns are also tested for labels in front of a paragraph, whose lines keep the gap
 * behind the label as a tab.
 */
#include "format/TabSetVerification.h"

#include "format/BlockRelations.h"
#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LinePositions.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/SpanAlignment.h"
#include "format/TabSetWhite.h"
#include "format/TabSetsAlike.h"
#include "format/TabStyles.h"
#include "format/WordTokens.h"

#include <algorithm>

namespace {

constexpr int farApart = 24; // quarters of a character

template<class Visit> void forLines(const TabSet& set, Visit visit) {
    for (PageLine* line = set.firstLine; line && line->index <= set.lastLine->index; line = Fa_NextLine(line))
        visit(*line);
}

void markLines(const TabSetArray& array) {
    for (const TabSet* set : array.sets)
        forLines(*set, [](PageLine& line) { line.formatFlags |= FormatFlag::NotText; });
}

int lineCount(const TabSet& set) { return set.lastLine->index - set.firstLine->index + 1; }
bool isText(const PageLine* line) { return line && !(line->formatFlags & FormatFlag::NotText); }

// A line of running text: those around it are text as well, at even distances.
bool Fa_LineInEvenText(const PageLine& line) {
    const PageLine *above = Fa_PrevLine(&line), *below = Fa_NextLine(&line);
    // The upper line of a pair carries the group flag: the line above is asked here, and the line
    // itself further down, for the pair with the one below. Without the flag, even spacing has to
    // hold over two lines above, two below, or one on each side.
    if (isText(above)) {
        if (above->formatFlags & FormatFlag::InGroup) return true;
        if (Fa_EvenLineSpacing(*above)) {
            const PageLine* highest = Fa_PrevLine(above);
            if (isText(highest) && Fa_EvenLineSpacing(*highest)) return true;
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
    while (gap && Fa_ScaleToUnit(gap->gapRight - gap->gapLeft, line.formatFont) < farApart) gap = gap->next;
    // The loop ends at null when no gap reaches 24 quarters, six characters, so a line without
    // gaps passes as well.
    return !gap;
}

void dissolve(TabSetArray& array, size_t index) {
    TabSet& set = *array.sets[index];
    forLines(set, [](PageLine& line) { line.formatFlags &= ~uint32_t(FormatFlag::NotText); });
    if (ReltRecord* table = Fa_RemoveTabSetFromRelation(set)) Fa_SplitRelation(*table);
    Fa_RemoveTabSet(&array, int(index));
}

template<class Test> void dissolveWhere(TabSetArray& array, Test isNone) {
    // The index stays after a removal because the next set moves into its place; stepping on would
    // skip that one.
    for (size_t i = 0; i < array.sets.size();) {
        if (isNone(*array.sets[i]))
            dissolve(array, i);
        else
            i++;
    }
}

} // namespace

// --- tables by their white

namespace {

struct TextInColumn {
    int words, firstChar, lastChar, right;
};

// Words count by overlap, so one that crosses a border belongs to both columns, and the right edge
// may lie beyond the column. Without a word all fields are 0.
TextInColumn textIn(const TabEntry& column, const PageLine& line) {
    TextInColumn text{};
    LineWord word = firstWordOf(line);
    do {
        if (word.left >= column.right || word.right <= column.left) continue;
        if (!text.words++) text.firstChar = word.firstChar;
        text.lastChar = word.lastChar;
        text.right = word.right;
    } while (moveToNextWord(line, word));
    return text;
}

// Columns of running text that were read across: in each of them most lines are full of words.
bool isTextBesideText(const TabSet& set) {
    constexpr int fewWords = 4, most = 75; // percent
    return std::ranges::all_of(set.entries, [&](const TabEntry& column) {
        int full = 0;
        forLines(set, [&](const PageLine& line) {
            const TextInColumn text = textIn(column, line);
            // In a column from 100 to 500, a full line has four words or more and its last one
            // ends at 400 or beyond.
            full += text.words >= fewWords && (text.right - column.left) * 100 >= most * (column.right - column.left);
        });
        return full > 1 && full * 100 >= most * lineCount(set);
    });
}

bool isLoneLineOfText(const TabSet& set) {
    return set.firstLine == set.lastLine && set.entries.size() == 2 && Fa_LineInEvenText(*set.firstLine) &&
           Fa_ScaleToUnit(set.entries[1].left - set.entries[0].right, set.firstLine->formatFont) < farApart;
}

// Valid only for sets with two columns. Three lines with a score of 30 come to 50, then to 90 or
// 10, so the weight decides against the limit of 51 in isWeak.
int64_t scoreOfLabelledSet(const TabSet& set, int64_t score) {
    constexpr int weight = 40;
    score += 10 * (lineCount(set) - 1);
    if (!Fa_LineInEvenText(*set.firstLine) && !Fa_LineInEvenText(*set.lastLine)) return score + weight;
    const TabEntry& text = set.entries[1];
    const bool isTabbed = text.left <= set.left + (set.right - set.left) / 4 && text.gapFlags & GapFlag::Tab;
    return isTabbed ? score + weight : score - weight;
}

bool isWeak(TabSet& set) {
    constexpr int leastScore = 51, manyColumns = 9;
    if (set.isConfirmed) return false;
    if (isLoneLineOfText(set) || isTextBesideText(set)) return true;
    const int lines = lineCount(set);
    const bool isRelated = Fa_MatchRelation(set) != nullptr;
    if (lines == 1 && set.entries.size() >= manyColumns && !isRelated) return true;
    const TabSetWhite white = Fa_TabSetWhiteScore(set);
    // A score of 45 with a relation and three columns becomes 65 and survives both losses below.
    // With two columns it becomes 55 and falls to 45 if both apply, unless the set is scored as a
    // labelled paragraph.
    int64_t score = white.score;
    if (isRelated) score += set.entries.size() > 2 ? 20 : 10;
    if (Fa_CountBoundaryWhite(set) < lines / 2) score -= 5;
    if (white.mostLines < std::min(lines, 5)) score -= 5;
    if (Fa_TestTwoColumnSet(set) == TwoColumns::LabelledParagraph) score = scoreOfLabelledSet(set, score);
    return score < leastScore;
}

bool isHeadingOrSum(const TabSet& line) {
    const std::vector<TabSet*>& sets = line.firstLine->block->tabSets->sets;
    // The set passed in is a single line, so it can't match itself among the sets of more lines.
    // It may stand directly above the table or directly below it, hence both directions.
    return std::ranges::any_of(sets, [&line](const TabSet* other) {
        return other->firstLine != other->lastLine && (continuesTable(line, *other) || continuesTable(*other, line));
    });
}

// A single line that looks like a row needs more than its own white when text is around it.
bool isUnconfirmedLine(TabSet& set) {
    constexpr int certain = 81, leastScore = 50, loss = 40;
    if (set.firstLine != set.lastLine || set.isConfirmed || isHeadingOrSum(set)) return false;
    // A score of 80 with a relation and four columns comes to 100: one of the two losses leaves 60
    // and the line stays, both leave 20 and it goes.
    int64_t score = Fa_TabSetWhiteScore(set).score;
    if (score >= certain) return false;
    if (Fa_MatchRelation(set)) score += set.entries.size() > 3 ? 20 : set.entries.size() == 3 ? 10 : 0;
    if (Fa_LineInEvenText(*set.firstLine)) score -= loss;
    if (Fa_IsCentredWithoutWideGaps(*set.firstLine)) score -= loss;
    return score < leastScore;
}

} // namespace

// --- labels and their paragraphs

namespace {

Characters charactersOf(const TextInColumn& text, const PageLine& line) {
    if (!text.words || text.lastChar < text.firstChar) return {};
    return std::span(line.block->chars).subspan(size_t(text.firstChar), size_t(text.lastChar - text.firstChar + 1));
}

Characters firstWordIn(const TabEntry& column, const PageLine& line) {
    const WordPlace word = Fa_FindWordWithin(line, column.left, column.right);
    if (!word.character) return {};
    const int first = int(word.character - line.block->chars.data());
    const int last = word.gapAfter ? word.gapAfter->charIndex - 1 : line.lastChar;
    return charactersOf({1, first, last, 0}, line);
}

// The white behind the label is no wider than that between the words that follow.
bool Fa_LabelGapIsOrdinary(const PageLine& line, int labelEnd) {
    constexpr int fewGaps = 4;
    const WhiteMarkup* gap = Fa_FirstGapEndingAfter(line, labelEnd);
    if (!gap) return false;
    const int width = gap->gapRight - gap->gapLeft;
    int count = 0, sum = 0;
    for (gap = gap->next; gap && gap->charIndex <= line.lastChar; gap = gap->next) {
        count++;
        sum += gap->gapRight - gap->gapLeft;
    }
    // The gap may be up to 1.2 times the average of the later ones: with five that add up to 50, a
    // width of 12 passes and 13 does not. With fewer than four later gaps the answer is no.
    return count >= fewGaps && width > 0 && width * 10 * count <= sum * 12;
}

// Whether the right column is aligned at its right end more than at the left one, from the second line on
bool isRightAligned(const TabSet& set) {
    PageLine* second = Fa_NextLine(set.firstLine);
    if (set.firstLine == set.lastLine || !second) return true;
    const TabEntry& column = set.entries[1];
    SpanCursor cursor{};
    Fa_LineSpanCursor(column, *second, cursor);
    TabEntry fromLeft = column;
    // The cursor of the second line gives the left edge for the trial. The cursors of the lines
    // are then laid again from it, because Fa_AlignmentScore reads them; this replaces the ones
    // the lines held.
    fromLeft.left = cursor.left;
    fromLeft.alignment = TabAlignment::Left;
    for (PageLine* line = second; line && line->index <= set.lastLine->index; line = Fa_NextLine(line))
        Fa_LineSpanCursor(fromLeft, *line, line->spanCursor);
    return Fa_AlignmentScore(*second, set.lastLine->index) >= column.score + 3;
}

// A short word or number in front of text that is as wide as text is
bool beginsWithLabel(const TabSet& set, LineExtent extent) {
    const TabEntry &labels = set.entries[0], &texts = set.entries[1];
    // For lines from 0 to 1000 the text has to reach 600 and be 500 wide. That alone is enough;
    // otherwise the label of the first line must have a token class and less than six characters
    // of white behind it.
    const int middle = (extent.left + extent.right) / 2, farRight = (3 * extent.right + 2 * extent.left) / 5;
    if (texts.right >= farRight && texts.right - texts.left >= extent.right - middle) return true;
    const PageLine& first = *set.firstLine;
    const Characters label = charactersOf(textIn(labels, first), first);
    return !label.empty() && Fa_TokenClass(label) != Token::None &&
           Fa_ScaleToUnit(texts.left - labels.right, first.formatFont) < farApart;
}

struct LinesOfSet {
    int count, labelsBehind; // lines that begin in the right column, with a label there
    bool hasTextAtLeft, hasLonelyLabel;
};

LinesOfSet lookAtLines(const TabSet& set) {
    constexpr int mostLabelWords = 3;
    const TabEntry &labels = set.entries[0], &texts = set.entries[1];
    LinesOfSet lines{};
    forLines(set, [&](const PageLine& line) {
        lines.count++;
        const int words = textIn(labels, line).words;
        if (words > mostLabelWords || (words && Fa_LabelGapIsOrdinary(line, labels.right))) lines.hasTextAtLeft = true;
        if (words) {
            if (!textIn(texts, line).words) lines.hasLonelyLabel = true;
            return;
        }
        const Characters word = firstWordIn(texts, line);
        if (!word.empty() && (Fa_TokenClass(word) != Token::None || Fa_BulletKind(word))) lines.labelsBehind++;
    });
    return lines;
}

// The lines become text again, with the gap behind their label as a tab.
void Fa_DissolveIntoLabelledLines(TabSetArray& array, size_t index) {
    const TabSet& set = *array.sets[index];
    const TabEntry &labels = set.entries[0], &texts = set.entries[1];
    Fa_AddFuzzySample(texts.left, Measure::OtherLeft, set.lastLine->formatFont);
    bool isLabelled = false;
    forLines(set, [&](PageLine& line) {
        const TextInColumn label = textIn(labels, line);
        isLabelled = isLabelled || label.words;
        // Lines above the first label are not flagged; from it on each line belongs to the
        // labelled text, even without a label of its own.
        if (!isLabelled) return;
        line.formatFlags |= FormatFlag::Labelled;
        line.formatFlags &= ~uint32_t(FormatFlag::InGroup);
        if (!label.words) return;
        line.referenceGap = Fa_FirstGapEndingAfter(line, label.right);
        if (line.referenceGap) line.referenceGap->gapFlags |= GapFlag::Tab;
    });
    // Comes last, since the set and its columns are read until here.
    dissolve(array, index);
}

void Fa_CheckTwoColumnSets(TabSetArray& array) {
    for (size_t i = 0; i < array.sets.size();) {
        switch (Fa_TestTwoColumnSet(*array.sets[i])) {
        case TwoColumns::Table: i++; break;
        case TwoColumns::NoTable: dissolve(array, i); break;
        case TwoColumns::LabelledParagraph: Fa_DissolveIntoLabelledLines(array, i);
        }
    }
}

} // namespace

TwoColumns Fa_TestTwoColumnSet(const TabSet& set) {
    if (set.entries.size() != 2) return TwoColumns::Table;
    const TabEntry &labels = set.entries[0], &texts = set.entries[1];
    // Goes on with a column aligned left, or one aligned right whose lines from the second on fit
    // the left edge nearly as well.
    if (texts.alignment != TabAlignment::Left && (texts.alignment != TabAlignment::Right || isRightAligned(set)))
        return TwoColumns::Table;
    const LineExtent extent = lineExtent(*set.firstLine->block);
    const int middle = (extent.left + extent.right) / 2;
    if (labels.right > middle || !beginsWithLabel(set, extent)) return TwoColumns::Table;
    const LinesOfSet lines = lookAtLines(set);
    if (lines.hasLonelyLabel) return TwoColumns::Table;
    // One line in five may begin with a label in the right column, as 100 <= 100; one in four is
    // too many, as 100 > 80.
    if (lines.labelsBehind * 100 <= 20 * lines.count && !lines.hasTextAtLeft) return TwoColumns::LabelledParagraph;
    constexpr int wide = 8; // characters
    const bool isWide = Fa_GapInCharWidths(labels.right, texts.left, false, set.firstLine->formatFont) >= wide;
    return texts.left >= middle && isWide ? TwoColumns::Table : TwoColumns::NoTable;
}

void Fa_VerifyTabSets(TabSetArray& array) {
    markLines(array);
    dissolveWhere(array, isWeak);
    Fa_CheckTwoColumnSets(array);
    // Sets dissolved so far have become text, so a set that passed before may now have even text
    // around it.
    dissolveWhere(array, isWeak);
    // Comes last, so that a single line is held against the larger sets that survived.
    dissolveWhere(array, isUnconfirmedLine);
}
