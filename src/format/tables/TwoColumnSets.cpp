/*
 * Judges whether two columns are a table, labels with their paragraphs, or neither.
 * Fa_TestTwoColumnSet first lets sets pass as tables whose alignment or widths do not suit
 * labelled text. What remains is examined line by line in lookAtLines, and the counts gathered
 * there decide. Sets with any other number of columns pass as tables unseen.
 */
#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "format/WordTokens.h"
#include "format/tables/SpanAlignment.h"
#include "format/tables/TabSetLines.h"
#include "format/tables/TabSetVerification.h"

namespace {

// Both ends are included, so 3..5 gives three characters. No words, or an end before the start,
// gives an empty span.
Characters charactersOf(const TextInColumn& text, const PageLine& line) {
    if (!text.words || text.lastChar < text.firstChar) return {};
    return std::span(line.block->chars).subspan(size_t(text.firstChar), size_t(text.lastChar - text.firstChar + 1));
}

Characters firstWordIn(const TabEntry& column, const PageLine& line) {
    const WordPlace word = Fa_FindWordWithin(line, column.left, column.right);
    if (!word.character) return {};
    const int first = int(word.character - line.block->chars.data());
    // The word ends just before the gap that follows it, or with the line if there is none.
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
    // The gap may be up to 1.2 times the average, reckoned without division: four gaps of 40 in
    // all average 10, so 12 passes (480 <= 480) and 13 does not. With fewer than four gaps the
    // average says too little.
    return count >= fewGaps && width > 0 && width * 10 * count <= sum * 12;
}

// Whether the right column is aligned at its right end more than at the left one, from the second line on
bool isRightAligned(const TabSet& set) {
    PageLine* second = Fa_NextLine(set.firstLine);
    // A single line gives nothing to compare and counts as right aligned, which makes the set a
    // table.
    if (set.firstLine == set.lastLine || !second) return true;
    const TabEntry& column = set.entries[1];
    SpanCursor cursor{};
    Fa_LineSpanCursor(column, *second, cursor);
    TabEntry fromLeft = column;
    // The trial column starts where the text of the second line does, so the score tells how well
    // the lines below keep to that place.
    fromLeft.left = cursor.left;
    fromLeft.alignment = TabAlignment::Left;
    for (PageLine* line = second; line && line->index <= set.lastLine->index; line = Fa_NextLine(line))
        Fa_LineSpanCursor(fromLeft, *line, line->spanCursor);
    // Lower scores are better: with 4 for the right alignment, the left one must reach 7 to count
    // as clearly worse.
    return Fa_AlignmentScore(*second, set.lastLine->index) >= column.score + 3;
}

// A short word or number in front of text that is as wide as text is
bool beginsWithLabel(const TabSet& set, LineExtent extent) {
    const TabEntry &labels = set.entries[0], &texts = set.entries[1];
    const int middle = (extent.left + extent.right) / 2, farRight = (3 * extent.right + 2 * extent.left) / 5;
    // In a block from 0 to 100, text must reach 60 and be at least 50 wide; 45..95 passes without
    // a look at the label.
    if (texts.right >= farRight && texts.right - texts.left >= extent.right - middle) return true;
    const PageLine& first = *set.firstLine;
    const Characters label = charactersOf(textIn(labels, first), first);
    // Narrower text needs a first label that is a known token, less than six characters away.
    return !label.empty() && Fa_TokenClass(label) != Token::None &&
           Fa_ScaleToUnit(texts.left - labels.right, first.formatFont) < wideGap;
}

struct LinesOfSet {
    int count, labelsBehind; // lines that begin in the right column, with a label there
    int fieldNames;          // "Date:"
    bool hasTextAtLeft, hasLonelyLabel;
};

LinesOfSet lookAtLines(const TabSet& set) {
    constexpr int mostLabelWords = 3;
    const TabEntry &labels = set.entries[0], &texts = set.entries[1];
    LinesOfSet lines{};
    forLinesOf(set, [&](const PageLine& line) {
        lines.count++;
        const int words = textIn(labels, line).words;
        // More than three words, or a gap like those between words, means that the left column
        // holds running text.
        if (words > mostLabelWords || (words && Fa_LabelGapIsOrdinary(line, labels.right))) lines.hasTextAtLeft = true;
        if (words) {
            lines.fieldNames += charactersOf(textIn(labels, line), line).back().code == ':';
            if (!textIn(texts, line).words) lines.hasLonelyLabel = true;
            // Only lines with an empty left column go on, so labelsBehind counts labels that stand
            // in the right column.
            return;
        }
        const Characters word = firstWordIn(texts, line);
        if (!word.empty() && (Fa_TokenClass(word) != Token::None || Fa_BulletKind(word))) lines.labelsBehind++;
    });
    return lines;
}

} // namespace

TwoColumns Fa_TestTwoColumnSet(const TabSet& set) {
    if (set.entries.size() != 2) return TwoColumns::Table;
    const TabEntry &labels = set.entries[0], &texts = set.entries[1];
    // Goes on for left aligned text, and for right aligned text whose left ends line up nearly as
    // well.
    if (texts.alignment != TabAlignment::Left && (texts.alignment != TabAlignment::Right || isRightAligned(set)))
        return TwoColumns::Table;
    const LineExtent extent = lineExtent(*set.firstLine->block);
    const int middle = (extent.left + extent.right) / 2;
    // Labels that reach past the middle of the block are a column of their own.
    if (labels.right > middle || !beginsWithLabel(set, extent)) return TwoColumns::Table;
    const LinesOfSet lines = lookAtLines(set);
    // A form has several lines, and all of them begin with a name that ends in a colon.
    const bool isForm = lines.count > 1 && lines.fieldNames == lines.count;
    if (lines.hasLonelyLabel || isForm) return TwoColumns::Table;
    // At most one line in five may have its label in the right column: one of five passes (100 <=
    // 100), one of four does not (100 > 80).
    if (lines.labelsBehind * 100 <= 20 * lines.count && !lines.hasTextAtLeft) return TwoColumns::LabelledParagraph;
    constexpr int wide = 8; // characters
    const bool isWide = Fa_GapInCharWidths(labels.right, texts.left, false, set.firstLine->formatFont) >= wide;
    // Neither form fits, so only a wide gap with the text in the right half still makes a table.
    return texts.left >= middle && isWide ? TwoColumns::Table : TwoColumns::NoTable;
}
