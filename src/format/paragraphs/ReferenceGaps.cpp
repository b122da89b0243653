/*
 * Looks in the first line of each paragraph for the white between a label and its text. A gap
 * comes into question as a tab, behind a known kind of token, or where the lines below begin under
 * the word behind it. The best of them is noted on the line, and its right edge becomes a sample
 * for AfterLabel. Entries must already have their references, as these tell where a paragraph
 * ends.
 */
#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LinePositions.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "format/paragraphs/ParagraphSteps.h"

#include <algorithm>

namespace {

bool standAlike(int a, int b, const PageLine& line) { return Fa_SpacingDeviation(a, b, false, line) == 0; }

// The other lines begin below the word behind it.
bool isWhereTheParagraphHangs(const WhiteMarkup& gap, const PageLine& line, const PpdRef& reference) {
    const PageLine* next = Fa_NextTextLine(&line);
    // A paragraph of one line cannot hang, nor one whose next line begins no further right.
    if (&line == reference.line || !next || next->left <= line.left || standAlike(line.left, next->left, line))
        return false;
    // Only the left half counts: in a line from 100 to 500 the gap must end before 300.
    return gap.gapRight < (line.left + line.right) / 2 && standAlike(gap.gapRight, next->left, line);
}

bool isBehindToken(const WhiteMarkup& gap, const PageLine& line) {
    // White at the very start of the markup needs less width to pass than a later gap, which could
    // be mere space between words.
    const int leastWidth = &gap == line.markup.first ? 2 : 8;
    const Characters label = charsOf(line).first(size_t(std::max(gap.charIndex - line.firstChar, 0)));
    return Fa_ScaleToUnit(gap.gapRight - gap.gapLeft, line.formatFont) > leastWidth &&
           Fa_TokenClass(label) != Token::None;
}

// The text before goes on in it: "more than / 3.5 million" has no label.
bool beginsInsideSentence(const TextBlockRecord& block) {
    // Blocks are searched from the first on. The first one has none before it, and one that is not
    // text gives no line to go on from.
    const TextBlockRecord* before = Out_PageModel().blocks.first;
    while (before && before->next != &block) before = before->next;
    const PageLine* last = before && before->layout.kind == LayoutKind::Text ? Fa_LastTextLine(before) : nullptr;
    return last && endsInsideSentence(*last);
}

} // namespace

WhiteMarkup* Fa_FindReferenceGap(const PageLine& line, const PpdRef& reference) {
    WhiteMarkup* found = nullptr;
    int64_t best = 0;
    for (WhiteMarkup* gap = line.markup.first; gap && gap->charIndex <= line.lastChar; gap = gap->next) {
        if (!(gap->gapFlags & GapFlag::Tab) && !isBehindToken(*gap, line) &&
            !isWhereTheParagraphHangs(*gap, line, reference))
            continue;
        // Wide gaps far to the left win. In a line ending at 500, a gap of 20 that ends at 140
        // scores 7200, one of 30 that ends at 400 only 3000. On a tie the left one stays.
        const int64_t score = int64_t(gap->gapRight - gap->gapLeft) * (line.right - gap->gapRight);
        if (score <= best) continue;
        best = score;
        found = gap;
    }
    return found;
}

void Fa_SampleReferenceGaps(TextBlockRecord& block) {
    for (const BlockEntry* entry = block.paragraphs; entry; entry = entry->next) {
        const PpdRef& reference = *entry->references;
        PpdRecord& paragraph = *reference.description;
        PageLine& line = *entry->line;
        // A single line that ends with an underscore is a form to fill in, so the white in it
        // marks no label.
        const bool isBlankToFill = &line == reference.line && Fa_CharAt(line, line.lastChar) == '_';
        if (paragraph.type != ParagraphType::LeftAligned || isBlankToFill) continue;
        if (entry == block.paragraphs && beginsInsideSentence(block)) continue;
        // A gap that the line already has is not searched again, but its position is still
        // sampled.
        if (!line.referenceGap) line.referenceGap = Fa_FindReferenceGap(line, reference);
        if (line.referenceGap) Fa_AddDescriptionSample(line.referenceGap->gapRight, paragraph, Measure::AfterLabel);
    }
}
