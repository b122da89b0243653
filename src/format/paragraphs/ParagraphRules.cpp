/*
 * Judges whether a paragraph ends with a given line and stores two votes, one for text with one
 * right edge and one for ragged text. Each rule looks at the line, its neighbours and the averages
 * of its paragraph or block, and returns 0 for no opinion, a positive number for an end, or a
 * veto. VoteBlockRules goes through the table in order and adds up the weighted opinions until the
 * votes it needs are sure. A veto counts only while there are no points yet, so the place of a
 * rule in the table is part of its meaning. Rules also call one another, so a changed range in one
 * can shift several.
 */
#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "format/paragraphs/ParagraphSteps.h"
#include "pagetext/FontTable.h"
#include "text/ActiveChars.h"
#include "text/Signs.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace {

// An opinion of all with a weight of 500 percent gives 500 points, which is sure at once.
// Fa_RuleSentenceEnd can go above all, up to 150.
constexpr int all = 100, veto = -1;

// Callers pass a b below a where a smaller x speaks for an end, as Fa_RuleSingleWord does with 2
// and 1.
int ramp(int x, int a, int b) { return Fa_LinearRamp(x, a, b, all); }
int heightOf(const PageLine& line) { return Fa_Font(line.largestFont).lineHeight; }
int distance(const PageLine& line, const PageLine& below) { return below.baseline - line.baseline; }
// In percent of the line's own height, so that distances in type of different sizes can be
// compared.
int inHeights(int distance, const PageLine& line) { return distance * 100 / heightOf(line); }

bool isOneOf(std::string_view set, uint8_t code) { return code && set.find(char(code)) != set.npos; }

const FuzzyAverage* slotOf(const PpdRef& reference, int slot) { return reference.description->slots[size_t(slot)]; }
bool isFirstLine(const PpdRef& reference) { return reference.entry->line == reference.line; }

// The next line's first word has no room in this one.
bool isFull(const PageLine& line) { return Fa_NextLineFitEnd(line) > lineExtent(*line.block).right; }

int Fa_RuleNextNonText(const PpdRef& reference) {
    const PageLine* next = Fa_NextLine(reference.line);
    return next && next->formatFlags & FormatFlag::NotText ? all : 0;
}

int Fa_RuleNextStartsMarker(const PpdRef& reference) {
    constexpr int wideGap = 24;
    const PageLine* next = Fa_NextLine(reference.line);
    if (!next) return 0;
    const Characters word = firstWord(*next), start = firstWord(*reference.entry->line);
    const int bullet = Fa_BulletKind(word), token = Fa_TokenClass(word);
    const bool isBullet = bullet != 0;
    if (!isBullet && token == Token::None) return 0;
    // Two starts without a bullet are alike if their token class agrees, so a list is recognised
    // by the paragraph's own first word.
    const bool startsAlike = token == Fa_TokenClass(start) && bullet == Fa_BulletKind(start);
    const LineWord first = firstWordOf(*next);
    // "on June / 13." is no label, nor is the dash of "said / -and"
    if ((!isBullet || word.size() > 1) && !startsAlike && endsInsideSentence(*reference.line)) return 0;
    // A bullet, a label like the paragraph's own or a word that fills its line is clear enough.
    // Otherwise the white behind the word has to speak for a label, and it counts half if no
    // capital follows.
    if (isBullet || startsAlike || !first.gapAfter) return all;
    const int width = ramp(first.gapAfter->gapRight - first.gapAfter->gapLeft, 0, wideGap);
    return Lang_CharHasFlags(Fa_CharAt(*next, first.gapAfter->charIndex), Char::Capital) ? width : width / 2;
}

int shareOfSmallLetters(const PageLine& line) {
    const int count = line.lastChar - line.firstChar + 1;
    // An empty line gives 50, which is neither below 10 nor above 80, so Fa_RuleStyleBreak sees no
    // change of case in it.
    return count < 1 ? 50 : Fa_CountCharsWithFlag(line, Char::Small) * 100 / count;
}

bool isRowOfSigns(const PageLine& line) {
    constexpr int fewest = 10;
    const auto signs = std::ranges::count_if(charsOf(line), [](const PageChar& c) { return isOneOf("-_=*", c.code); });
    // Three quarters of the characters have to be signs: 12 signs among 16 characters are enough
    // (48 >= 48), among 17 they are not (48 < 51).
    return signs >= fewest && 4 * signs >= 3 * std::ssize(charsOf(line));
}

int Fa_RuleStyleBreak(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line);
    if (!next) return 0;
    const int kind = line.block->layout.kind;
    // The kinds are compared as a range, so this relies on the order of the LayoutKind values from
    // Header to LastFooter.
    if (next->lineBox || (kind >= LayoutKind::Header && kind <= LayoutKind::LastFooter)) return all;
    if (line.block->state & BlockState::NumberEnds || isRowOfSigns(line) || isRowOfSigns(*next)) return all;
    const int ofLine = shareOfSmallLetters(line), ofNext = shareOfSmallLetters(*next);
    // Capitals above small letters end a paragraph even if the line seems to break off inside a
    // sentence. In the other direction an open sentence prevents it, since a few words in capitals
    // may fill the next line.
    if ((ofLine < 10 && ofNext > 80) || (ofNext < 10 && ofLine > 80 && !endsInsideSentence(line))) return all;
    // Both happen in the middle of a sentence, too.
    if (Lang_CharHasFlags(firstCharacter(line), Char::Numeric) &&
        Lang_CharHasFlags(firstCharacter(*next), Char::Numeric))
        return Fa_RuleSentenceEnd(reference) ? all : all / 2;
    // A colon gives 25 here, that is 125 points, and Fa_RuleSentenceEnd adds 100 for it. Together
    // they make 225, which is a doubt but not a sure end.
    return lastCharacter(line) == ':' ? all / 4 : 0;
}

int Fa_RuleFontChange(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line);
    if (!next) return 0;
    const FontTableEntry &font = Fa_Font(line.formatFont), &nextFont = Fa_Font(next->formatFont);
    if (line.singleFont && next->singleFont) {
        if (font.fontClass != nextFont.fontClass) return all;
        // A change between upright and italic alone is no break; one of the two styles has to be
        // bold.
        if (font.style != nextFont.style && (font.isBold() || nextFont.isBold())) return all;
    }
    // A difference of 1 in pointSize only reaches the start of the ramp at 2, and a difference of
    // 2 reaches its top at 4. With a weight of 400, even a full change of font needs support from
    // another rule.
    return ramp(2 * std::abs(font.pointSize - nextFont.pointSize), 2, 4);
}

// A short line amid others that stand in no group
bool Fa_IsShortLine(const PageLine& line) {
    const TextBlockRecord& block = *line.block;
    const LineExtent extent = lineExtent(block);
    const bool isNarrow = line.right - line.left < 2 * (extent.right - extent.left) / 3;
    const int lastIndex = block.lines.last->index;
    if (!isNarrow || (Fa_LineStartsWithMarker(line) && !startsWithInitial(line))) return false;
    // A line with another above it needs a last index above 1 in the block. The first line of a
    // block counts only if the last index is 1 and the next line stands more than one line height
    // below.
    if (line.prev) return !(line.prev->formatFlags & FormatFlag::InGroup) && lastIndex > 1;
    const PageLine* next = Fa_NextLine(&line);
    return next && lastIndex == 1 && distance(line, *next) > heightOf(line);
}

// An item of a list that is too long for its line
bool goesOnBelow(const PageLine& line, const PageLine* next) {
    return next &&
           ((isFull(line) && Lang_CharHasFlags(firstCharacter(*next), Char::Small)) || endsInsideSentence(line));
}

// A line in a group that is kept alone ends its paragraph, unless its text visibly runs on. Before
// a group, only a next line that is kept alone makes an end. Where neither applies, the line is
// judged by its length.
int Fa_RuleGroupFlags(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextLine(&line);
    const uint32_t flags = line.formatFlags, nextFlags = next ? next->formatFlags : 0;
    const auto inGroup = [](uint32_t ofLine) { return ofLine & FormatFlag::InGroup; };
    const auto isKept = [](uint32_t ofLine) { return ofLine & FormatFlag::KeptAlone; };
    if (inGroup(flags) && isKept(flags)) return goesOnBelow(line, next) ? 0 : all;
    if (inGroup(nextFlags)) return !inGroup(flags) && isKept(nextFlags) ? all : 0;
    return Fa_IsShortLine(line) ? all : 0;
}

bool dividesWord(const PageLine& line) {
    const uint8_t last = lastCharacter(line);
    // Here the last character is itself a small letter, although the line is reported as
    // hyphenated. The code below handles a hyphen that is still among the characters.
    if (Fa_LineEndsHyphenated(line) && Lang_CharHasFlags(last, Char::Small)) return true;
    const bool isHyphen = last == '-' || Sign::isDash(last) || last == Sign::SoftHyphen;
    // A last gap directly before the hyphen means that the hyphen stands alone and divides no
    // word.
    const bool hasWord = !line.markup.last || line.markup.last->charIndex < line.lastChar;
    return isHyphen && hasWord && Lang_CharHasFlags(Fa_CharAt(line, line.lastChar - 1), Char::Small);
}

// Of the paragraph's lines. Where it has one so far, white above the line may be that between paragraphs: then the rest
// of the block tells, unless the sentence goes on in double spacing.
int usualDistance(const PpdRef& reference, const PageLine& before) {
    const PageLine& line = *reference.line;
    const FuzzyAverage* usual = slotOf(reference, Measure::LineDistance);
    if (!usual && !isWrappedInsideSentence(line)) usual = line.block->spacingAverage;
    return usual ? Fa_RoundedMean(*usual) : distance(before, line);
}

int Fa_RuleExtraSpacing(const PpdRef& reference) {
    constexpr int least = 8;
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line), *before = Fa_PrevTextLine(&line);
    if (!next || !before) return 0;
    const int extra = distance(line, *next) - usualDistance(reference, *before);
    const int much = Fa_FromQuarters(2, heightOf(line));
    // In small type much can fall below least, which would turn the ramp round, so the rule stays
    // silent.
    return much < least ? 0 : ramp(extra, least, much);
}

// Compares the white on both sides of the next line: one that stands closer to the text below than
// to this line begins something new. The weight of 900 makes an opinion of 56 sure, at 504 points,
// while 55 gives only 495.
int Fa_RuleGapAboveNext(const PpdRef& reference) {
    constexpr int least = 8;
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line), *behind = Fa_NextTextLine(next);
    if (!behind) return 0;
    const int above = distance(line, *next), below = distance(*next, *behind);
    const int much = Fa_FromQuarters(3, heightOf(*next));
    return much < least || below < much || above < much ? 0 : ramp(above - below, least, much);
}

// Counts the unbroken run of grouped lines that starts with the given one; null or a line outside
// a group gives 0.
int countGroupedLines(const PageLine* line) {
    int count = 0;
    for (; line && line->formatFlags & FormatFlag::InGroup; line = Fa_NextLine(line)) count++;
    return count;
}

// The first line and the next are both indented: perhaps they are paragraphs of one line.
int indentedPair(const PpdRef& reference, const PageLine& next) {
    if (Lang_CharHasFlags(firstCharacter(next), Char::Small) && !Fa_RuleSentenceEnd(reference)) return 0;
    const FuzzyAverage *margin = reference.line->block->leftMarginAverage,
                       *first = slotOf(reference, Measure::FirstLeft);
    if (!margin || !first) return 0;
    const int edge = Fa_RoundedMean(*margin);
    // Both lines have to stand clearly right of the block's margin, or there is no pair of indents
    // to speak of.
    if (Fa_NearRange(next.left, *margin) || next.left <= edge || AreItemsFontCompatible(first, margin) ||
        Fa_RoundedMean(*first) <= edge)
        return 0;
    // The longer the run of grouped lines below, the smaller the doubt. At most 2 * 25 = 50 comes
    // out, or 250 points, so this never decides alone.
    const int doubt = Fa_LinearRamp(countGroupedLines(&next), 5, 0, 25);
    return Fa_NearRange(next.left, *first) ? 2 * doubt : doubt;
}

// Text behind a label that stands apart never goes on left of the label.
bool beginsLeftOfLabel(const PageLine& next, const PageLine& line) {
    const WhiteMarkup* gap = line.referenceGap;
    // The gap has to be wide and the step to the left clear, so that slight shifts of the next
    // line don't count.
    return gap && gap->gapRight - gap->gapLeft > quarters(12, line) && line.left - next.left > quarters(3, line);
}

// A page opens with the last line of a paragraph, above an indented one. Below the first line of an entry that hangs
// out, more lines are indented.
bool endsAboveIndent(const PpdRef& reference, const PageLine& next) {
    const PageLine *third = Fa_NextTextLine(&next), *fourth = third ? Fa_NextTextLine(third) : nullptr;
    return !Fa_PrevTextLine(reference.line) && fourth && standsOut(*reference.line) && !standsOut(next) &&
           standsOut(*third) && standsOut(*fourth) && Fa_RuleSentenceEnd(reference) &&
           !Lang_CharHasFlags(firstCharacter(next), Char::Small);
}

int Fa_RuleNextIndent(const PpdRef& reference) {
    constexpr int least = 12;
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line);
    if (!next) return 0;
    if (beginsLeftOfLabel(*next, line)) return all;
    // With only its first line so far, the paragraph has no other lines to measure the next one
    // against, so the block's margin and the lines below have to serve.
    if (isFirstLine(reference)) return endsAboveIndent(reference, *next) ? all : indentedPair(reference, *next);
    const FuzzyAverage* others = slotOf(reference, Measure::OtherLeft);
    if (!others) return 0;
    // Kept at least as large as least, so that the ramps below never run backwards.
    const int much = std::max(quarters(8, line), least);
    // The ramps start outside the range seen so far. If the other lines began between 100 and 104,
    // the next line has to begin beyond 116 or before 88 to count.
    return next->left >= Fa_RoundedMean(*others) ? ramp(next->left, others->max + least, others->max + much)
                                                 : ramp(next->left, others->min - least, others->min - much);
}

int Fa_RuleNextRightOfCentre(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line);
    // Measured against the width of the next line. Below a line from 0 to 400, a next line from
    // 300 to 400 begins 100 right of the centre, which is its whole width and the top of the ramp.
    return next ? ramp(next->left - (line.left + line.right) / 2, 0, next->right - next->left) : 0;
}

int Fa_RuleIndentedLine(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line);
    const int width = line.right - line.left;
    // A line from 300 to 500 above one that begins at 100 is set in by 200, its full width. Less
    // than half of the width counts for nothing.
    return next ? ramp(line.left - next->left, width / 2, width) : 0;
}

int Fa_RuleNextAtFirstIndent(const PpdRef& reference) {
    const FuzzyAverage *first = slotOf(reference, Measure::FirstLeft), *others = slotOf(reference, Measure::OtherLeft);
    const PageLine* next = Fa_NextLine(reference.line);
    // Both slots may point to one average; then the paragraph has no indent of its own, and the
    // next line can't stand at it.
    return first && others && first != others && next && Fa_NearRange(next->left, *first) &&
                   !Fa_NearRange(next->left, *others)
               ? all
               : 0;
}

// Whether white or other type parts the line from the next one.
bool isSetApart(const PpdRef& reference) {
    for (const auto rule : {Fa_RuleExtraSpacing, Fa_RuleGapAboveNext, Fa_RuleFontChange})
        if (rule(reference) > 50) return true;
    return false;
}

// Where paragraphs hang, a line that stands out to the left begins one.
int Fa_RuleHangingIndent(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line);
    if (!next || !(line.block->state & BlockState::Hangs)) return 0;
    // A full line without a sentence end may still run on into a line that stands out, so that
    // case is left to later rules.
    if (standsOut(*next)) return !isFull(line) || Fa_RuleSentenceEnd(reference) ? all : 0;
    // The veto needs a full line without extra white below. After a short line the later rules
    // decide.
    return isFull(line) && !Fa_RuleExtraSpacing(reference) ? veto : 0;
}

int Fa_RuleVetoDashEnd(const PpdRef& reference) {
    const PageLine& line = *reference.line;
    // A comma at the end holds an item together only in such lists. As this rule comes before
    // Fa_RuleStyleBreak, which ends every line of a NumberEnds block, an item there can still run
    // over several lines.
    const bool isListed = (line.formatFlags & FormatFlag::InGroup && !(line.formatFlags & FormatFlag::KeptAlone)) ||
                          line.block->state & BlockState::NumberEnds;
    const uint8_t last = lastCharacter(line);
    const bool goesOn = Sign::isDash(last) || endsInsideWord(line) || (isListed && last == ',');
    return goesOn && !isSetApart(reference) ? veto : 0; // "- 2 -" and "Dear Sir," are set apart
}

// The word goes on in the next line. Only the page itself may say that this is no paragraph all the same.
int Fa_RuleVetoHyphen(const PpdRef& reference) {
    if (!dividesWord(*reference.line)) return 0;
    // An opinion has to exceed 50 to lift the veto, so the doubt from indentedPair, which is 50 at
    // most, is not enough.
    for (const auto rule : {Fa_RuleExtraSpacing, Fa_RuleGapAboveNext, Fa_RuleNextIndent, Fa_RuleIndentedLine,
                            Fa_RuleNextRightOfCentre, Fa_RuleNextAtFirstIndent, Fa_RuleFirstLineOffCentre})
        if (rule(reference) > 50) return 0;
    return veto;
}

int Fa_RuleNextBeyondEnd(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line);
    if (!next) return 0;
    const FuzzyAverage* gutter = slotOf(reference, Measure::RightGutter);
    // A next line that begins where this one could no longer hold text can't continue it. The
    // lower of the gutter's two values is taken here, the higher one below.
    if (next->left >= (gutter ? std::min(gutter->extra, gutter->min) : line.right)) return all;
    if (line.formatFlags & FormatFlag::BesideRight) return 0;
    const int end = gutter ? std::max(gutter->extra, gutter->max) : Fa_NextLineFitEnd(line);
    // This is where the last word of the next line begins. If it lies beyond the end of this
    // paragraph's lines, that word would have been wrapped, so the next line belongs to wider
    // text.
    const int lastWord = next->markup.last ? next->markup.last->gapRight : next->left;
    return lastWord > end ? ramp(lastWord - end, 0, quarters(12, line)) : 0;
}

int Fa_RuleNextRightBeyond(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line);
    const auto isBeside = [](const PageLine& other) { return other.formatFlags & FormatFlag::BesideRight; };
    if (!next || isBeside(line) || (line.prev && isBeside(*line.prev)) || endsInsideSentence(line)) return 0;
    const FuzzyAverage* edge = slotOf(reference, Measure::RightEdge);
    const int far = (edge ? Fa_RoundedMean(*edge) : line.right) + quarters(10, line);
    // The ramp starts at the farthest right end seen so far, but no later than far, so that it
    // never runs backwards.
    return ramp(next->right, std::min(edge ? edge->max : line.right, far), far);
}

int Fa_RuleSpacingChange(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line), *before = Fa_PrevTextLine(&line);
    if (isFirstLine(reference) || !next || !before) return 0;
    // Each distance is measured in the height of its lower line, so larger type with matching
    // spacing is no change. Distances of 24 and 39 in lines of height 20 give 120 and 195, and the
    // difference of 75 is a full opinion.
    return ramp(std::abs(inHeights(distance(*before, line), line) - inHeights(distance(line, *next), *next)), 0, 75);
}

int Fa_RuleWideGap(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line);
    // Needs no average, so it also works for a first line that has nothing to be compared with.
    const int much = Fa_FromQuarters(12, heightOf(line));
    return next ? ramp(distance(line, *next), much, 2 * much) : 0;
}

int Fa_RuleFirstLineSpacing(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line);
    const FuzzyAverage* usual = line.block->spacingAverage;
    if (!isFirstLine(reference) || !next || !usual) return 0;
    return distance(line, *next) - Fa_RoundedMean(*usual) >= heightOf(line) ? all : 0;
}

bool isUnderlinedAtStart(const PageLine& line) {
    bool isOn = false;
    // Each U marker switches underlining over, so an odd number up to the first character means
    // that it is on. The loop stops at the first marker behind it and so needs them in order of
    // charIndex.
    for (const PageMarker* marker = line.markers.first; marker && marker->charIndex <= line.firstChar;
         marker = marker->next)
        isOn ^= marker->letter == 'U';
    return isOn;
}

int Fa_RuleFirstLineStyle(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextLine(&line);
    if (!isFirstLine(reference) || !next) return 0;
    // A next line in several fonts is judged by the font it begins with.
    const int nextFont = next->singleFont ? next->formatFont : Out_FontAtPosition(*next, next->firstChar);
    const int style = Fa_Font(nextFont).style,
              points = isFull(line) ? all / 2 : all; // some stories open with such a line
    const bool isItalic = line.formatFlags & FormatFlag::Italic;
    if (line.formatFlags & FormatFlag::Bold) {
        // Bold text that goes on in the same style falls through to the test for underlining,
        // which may still find a change.
        if (style != (isItalic ? FontStyle::BoldItalic : FontStyle::Bold)) return points;
    } else if (isItalic && style != FontStyle::Italic) {
        return points;
    }
    return line.formatFlags & FormatFlag::Underlined && !isUnderlinedAtStart(*next) ? points : 0;
}

int Fa_RuleSingleWord(const PpdRef& reference) {
    const PageLine& line = *reference.line;
    return ramp(Fa_CountWordsOverlapping(line, line.left, line.right), 2, 1);
}

int Fa_RuleVerse(const PpdRef& reference) { return reference.line->formatFlags & FormatFlag::EndsVerse ? all : 0; }

// In a form, the line for an answer may be as long as the text below.
int Fa_RuleLineToWriteOn(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextLine(&line);
    if (!next || lastCharacter(line) != '_') return 0;
    return Lang_CharHasFlags(firstCharacter(*next), Char::Capital) ? all : 0;
}

// The first line has no right edge of its paragraph to be held against yet, but the next sentence had room in it.
int Fa_RuleRoomForSentence(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextTextLine(&line);
    if (!isFirstLine(reference) || !next || line.formatFlags & FormatFlag::BesideRight) return 0;
    // Fa_RuleSentenceEnd is used as a yes or no here, so an opening quote in the next line is
    // enough.
    if (!Fa_RuleSentenceEnd(reference) || Lang_CharHasFlags(firstCharacter(*next), Char::Small)) return 0;
    // What would be left in this line after the next line's first word had been added to it.
    const int room = lineExtent(*line.block).right - Fa_NextLineFitEnd(line);
    return ramp(room, quarters(16, line), quarters(40, line));
}

// Only white, other type, a label or the indent of a paragraph parts a sentence that goes on.
int Fa_RuleVetoOpenSentence(const PpdRef& reference) {
    const PageLine &line = *reference.line, *next = Fa_NextLine(&line);
    // A next line that begins far to the right of this one is not taken as its continuation, so
    // the veto is not given.
    if (!isWrappedInsideSentence(line) || next->left > line.left + quarters(16, line)) return 0;
    return isSetApart(reference) || Fa_RuleNextAtFirstIndent(reference) ? 0 : veto;
}

struct Rule {
    int (*speaksForEnd)(const PpdRef&);
    int weight; // in percent
    bool countsForOneRightEdge = true, countsForRagged = true;
};
// The order matters. The first veto that finds no points ends the vote, while points from an
// earlier rule make it void; a rule moved above a veto can therefore overrule it. The flags keep
// Fa_RuleNextWordFits and Fa_RuleNextBeyondEnd to the ragged vote, and Fa_RuleShortLine and
// Fa_RuleNextRightBeyond to the other one.
constexpr Rule rules[] = {
    {Fa_RuleNextNonText, 500},
    {Fa_RuleHangingIndent, 500},
    {Fa_RuleVerse, 500},
    {Fa_RuleLineToWriteOn, 500},
    {Fa_RuleVetoOpenSentence, 500},
    {Fa_RuleNextStartsMarker, 500},
    {Fa_RuleVetoDashEnd, 500},
    {Fa_RuleStyleBreak, 500},
    {Fa_RuleFontChange, 400},
    {Fa_RuleSentenceEnd, 200},
    {Fa_RuleGroupFlags, 500},
    {Fa_RuleVetoHyphen, 500},
    {Fa_RuleNextWordFits, 500, false, true},
    {Fa_RuleNextBeyondEnd, 500, false, true},
    {Fa_RuleRoomForSentence, 400},
    {Fa_RuleShortLine, 500, true, false},
    {Fa_RuleNextRightBeyond, 500, true, false},
    {Fa_RuleSpacingChange, 500},
    {Fa_RuleExtraSpacing, 500},
    {Fa_RuleGapAboveNext, 900},
    {Fa_RuleNextIndent, 500},
    {Fa_RuleWideGap, 500},
    {Fa_RuleLastLineShort, 500},
    {Fa_RuleFirstLineOffCentre, 200},
    {Fa_RuleFirstLineSpacing, 300},
    {Fa_RuleFirstLineStyle, 500},
    {Fa_RuleNextAtFirstIndent, 300},
    {Fa_RuleSingleWord, 400},
    {Fa_RuleIndentedLine, 400},
    {Fa_RuleNextRightOfCentre, 400},
};

// Sums from 200 to 499 are stored as they are, so later steps can weigh the doubt; below that the
// paragraph goes on, and from 500 it ends.
constexpr int leastDoubt = 200, surePoints = 500;

int resultOf(int points) {
    if (points >= surePoints) return ParagraphVote::Ends;
    return points < leastDoubt ? int(ParagraphVote::GoesOn) : points;
}

} // namespace

bool endsInsideSentence(const PageLine& line) {
    constexpr int many = 8;
    const uint8_t last = lastCharacter(line);
    // The number of words keeps headings and other short pieces out, and a full line shows that
    // the break came from lack of room.
    return isFull(line) && Fa_CountWordsOverlapping(line, line.left, line.right) >= many &&
           !Lang_CharHasFlags(last, Char::EndsSentence) && !isOneOf(":;", last);
}

int Fa_RuleSentenceEnd(const PpdRef& reference) {
    constexpr uint8_t openingGuillemet = 171, closingGuillemet = 187;
    const PageLine &line = *reference.line, *next = Fa_NextLine(&line);
    const uint8_t last = lastCharacter(line), first = next ? firstCharacter(*next) : uint8_t(0);
    const bool closesQuote = last == Sign::RightQuote || last == Sign::RightDoubleQuote || last == closingGuillemet;
    const bool opensQuote = first == Sign::LeftQuote || first == Sign::LeftDoubleQuote || first == openingGuillemet;
    const bool endsSentence = Lang_CharHasFlags(last, Char::EndsSentence) || isOneOf(":)]}", last) || closesQuote;
    // A sentence end alone gives 50, or 100 points after weighting, which is no doubt yet. A full
    // stop before an opening quote gives 100, or 200 points, and a closing quote before an opening
    // one gives 150, or 300 points. An opening quote alone also gives 50, so callers that test for
    // nonzero take it as an end.
    return 50 * endsSentence + (opensQuote ? (closesQuote ? 100 : 50) : 0);
}

// Among paragraphs with one right edge some may be ragged: a line is short there where the next word is long.
int Fa_RuleShortLine(const PpdRef& reference) {
    constexpr int least = 12;
    const PageLine &line = *reference.line, *before = Fa_PrevTextLine(&line);
    if (!before || !slotOf(reference, Measure::RightEdge) || line.formatFlags & FormatFlag::BesideRight) return 0;
    if (endsInsideSentence(line)) return 0;
    // Measured against the line directly above, not the average edge; the average only has to
    // exist.
    const int missing = before->right - line.right, much = quarters(6, line);
    // In small type much can be less than least, and the smaller of the two then keeps the ramp
    // from running backwards.
    return missing > least ? ramp(missing, std::min(least, much), much) : 0;
}

int Fa_RuleNextWordFits(const PpdRef& reference) {
    const PageLine& line = *reference.line;
    const FuzzyAverage* gutter = slotOf(reference, Measure::RightGutter);
    if (!Fa_PrevTextLine(&line) || !Fa_NextTextLine(&line) || !gutter || line.formatFlags & FormatFlag::BesideRight)
        return 0;
    const int end = Fa_NextLineFitEnd(line);
    // The rule is silent if the line already reaches the gutter, or if the next line's first word
    // would have run past it: then the break is natural.
    if (line.right >= gutter->min || end >= gutter->max) return 0;
    // The ramp falls from the gutter to the left: the sooner the added word would have ended, the
    // stranger it is that the line was broken before it.
    return ramp(end, gutter->max, gutter->max - Fa_QuartersToDistance(28, gutter->font));
}

int Fa_RuleLastLineShort(const PpdRef& reference) {
    const PageLine &line = *reference.line, *before = Fa_PrevTextLine(&line);
    // Speaks only for the last text line, where the rules that need a next line have nothing to
    // compare.
    if (Fa_NextTextLine(&line) || !before) return 0;
    return ramp(before->right - line.right, quarters(4, line), quarters(48, line));
}

int Fa_RuleFirstLineOffCentre(const PpdRef& reference) {
    const PageLine& line = *reference.line;
    const LineExtent extent = lineExtent(*line.block);
    if (!isFirstLine(reference)) return 0;
    return ramp((extent.right - extent.left) / 2 - (line.left + line.right) / 2, quarters(40, line),
                quarters(160, line));
}

void VoteBlockRules(PpdRef& reference) {
    const int mode = reference.description->mode;
    // An undecided paragraph asks for both votes. With a fixed mode, rules that count only for the
    // other mode are skipped, so that other vote is stored but may be incomplete.
    const bool asksOneRightEdge = mode != ParagraphMode::Ragged, asksRagged = mode != ParagraphMode::OneRightEdge;
    int oneRightEdge = 0, ragged = 0;
    for (const Rule& rule : rules) {
        const bool isAsked = (asksOneRightEdge && rule.countsForOneRightEdge) || (asksRagged && rule.countsForRagged);
        if (!isAsked) continue;
        const int opinion = rule.speaksForEnd(reference);
        if (opinion == veto) {
            // With no points so far, the veto leaves both sums at 0, and both votes become GoesOn.
            // Otherwise only this rule is passed over and the vote continues.
            if (!oneRightEdge && !ragged) break;
            continue;
        }
        const int points = (opinion * rule.weight + 50) / 100;
        oneRightEdge += rule.countsForOneRightEdge * points;
        ragged += rule.countsForRagged * points;
        // Stops when each vote that is asked for is sure. The rules left out could only add points
        // or give a veto that no longer counts.
        if ((!asksOneRightEdge || oneRightEdge >= surePoints) && (!asksRagged || ragged >= surePoints)) break;
    }
    reference.voteOfOneRightEdge = resultOf(oneRightEdge);
    reference.voteOfRagged = resultOf(ragged);
}
