/*
 * Decides which level strokes underline which words, and marks them. Ln_MarkUnderlinedWord tries
 * the strokes on one word in list order; isUnder tests position and overlap, and Ln_RejectRule
 * turns down cell borders and strokes that do not fit the region or the line's words. The first
 * stroke that passes goes to Ln_SetUnderline, which also marks the neighbours it reaches, so that
 * these are skipped when their own turn comes.
 */
#include "lines/punctuation/UnderStrokes.h"

#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/RuleLists.h"
#include "engine/Rulings.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/Ranges.h"

#include <algorithm>
#include <climits>

namespace {

// The words of a line that belong to one region.
struct Extent {
    int left = INT_MAX, right = INT_MIN, widths = 0;
};

Extent extentOf(const TextLine& line, int region) {
    Extent extent;
    for (const WordChunk& word : wordsOf(line)) {
        if (word.region != region) continue;
        extent.left = std::min(extent.left, word.box.left);
        extent.right = std::max(extent.right, word.box.right);
        // Gaps stay out of the sum, so it can tell a stroke under solid text from one that crosses
        // mostly white.
        extent.widths += Box_Width(word.box);
    }
    return extent;
}

bool leavesRegion(const RuleSegment& rule, const Box& box) {
    // A stroke of 400 columns may stick out by 100 on each side.
    const int quarter = (rule.x2 - rule.x1) / 4;
    return std::max(rule.y1, rule.y2) < box.top || std::min(rule.y1, rule.y2) > box.bottom ||
           box.left - rule.x1 > quarter || rule.x2 - box.right > quarter;
}

// The stroke runs from one upright ruling to another.
bool isCellBorder(const RuleSegment& rule) {
    // At 300 dpi the stroke may miss a ruling by 25 pixels, sideways as well as above or below its
    // ends.
    const int reach = Eng_Page().xDpi / 12, row = (rule.y1 + rule.y2) / 2;
    return std::ranges::count_if(Eng_GetVerticalRulings(), [=, &rule](const RulingRecord& upright) {
               return rule.x1 - reach <= upright.box.left && upright.box.left <= rule.x2 + reach &&
                      upright.box.top - reach <= row && row <= upright.box.bottom + reach;
           }) > 1;
}

// An underline runs among the descenders. A line that is ruled off has its stroke below them.
bool isUnder(const RuleSegment& rule, const WordChunk& word) {
    const Box& box = word.box;
    const int width = box.right - box.left, middle = centreColumn(box);
    // A base row that is not below the top of the box is of no use; the bottom of the box then
    // stands in.
    const int foot = word.baseRow > box.top ? std::min(word.baseRow, box.bottom) : box.bottom;
    // A word with a width of 80 needs 60 columns of overlap. With a charHeight of 40, the stroke
    // may lie up to 22 rows below the foot.
    return !(rule.flags & FragFlag::Cut) && rule.x1 < middle && middle < rule.x2 &&
           box.top < std::min(rule.y1, rule.y2) &&
           std::min(rule.x2, box.right) - std::max(rule.x1, box.left) >= width - width / 4 &&
           20 * (Ln_RuleRowAt(rule, middle) - foot) <= 11 * word.line->metrics.charHeight &&
           !Ln_RejectRule(word.region, rule, *word.line);
}

} // namespace

int Ln_RuleRowAt(const RuleSegment& rule, int x) {
    const int width = rule.x2 - rule.x1;
    if (width == 0) return rule.y1;
    // Both branches start from the lower end and subtract, so that division rounds the same way
    // for either slope: halfway between rows 0 and 5 gives 3 in both.
    if (rule.y1 <= rule.y2) return rule.y2 - (rule.x2 - x) * (rule.y2 - rule.y1) / width;
    return rule.y1 - (x - rule.x1) * (rule.y1 - rule.y2) / width;
}

int underStrokeReach(const TextLine& line) { return line.metrics.charHeight * 3 / 2; }

bool Ln_RejectRule(int region, const RuleSegment& rule, const TextLine& line) {
    if (isCellBorder(rule)) return true;
    int left = 0, right = Eng_Page().width;
    if (const RegionObject* object = Obj_At(region)) {
        const Box& box = object->outline.box;
        // Text that reaches round a box has no part in the underlines there.
        const RectList& parts = object->outline.rects;
        const auto leaves = [&](const Box& part) { return leavesRegion(rule, part); };
        if (parts.empty() ? leaves(box) : std::ranges::all_of(parts, leaves)) return true;
        left = box.left;
        right = box.right;
    }
    const Extent words = extentOf(line, region);
    const int quarter = (right - left) / 4, length = rule.x2 - rule.x1;
    const int letterWidth = line.metrics.charWidth;
    const bool spansRegion = rule.x1 < left + quarter && rule.x2 > right - quarter;
    const bool isBehindWords = rule.x1 > words.right - letterWidth;
    // A stroke of 1000 columns across the region needs words that add up to at least 600, unless
    // it begins behind them.
    if (spansRegion && !isBehindWords && words.widths * 5 < length * 3) return true;
    // Sticking out by more than a letter on one side is allowed, on both sides it is not.
    return words.left - rule.x1 > letterWidth && rule.x2 - words.right > letterWidth;
}

void underline(RuleSegment& rule, WordChunk& word) {
    word.wordFlags |= Word::Underlined;
    word.underline = &rule;
}

void Ln_SetUnderline(RuleSegment& rule, WordChunk& word) {
    rule.flags |= RuleFlag::Underline;
    underline(rule, word);
    // Each walk stops at the first word out of reach, which relies on the words being linked from
    // left to right.
    for (WordChunk* left = word.prev; left && left->box.right >= rule.x1; left = left->prev) underline(rule, *left);
    for (WordChunk* right = word.next; right && right->box.left <= rule.x2; right = right->next)
        underline(rule, *right);
}

void Ln_MarkUnderlinedWord(WordChunk& word) {
    if (word.wordFlags & Word::Underlined || word.region < 0 || word.region >= highestCallerHandle) return;
    for (RuleSegment* rule = Ln_HorizontalStrokes(); rule; rule = rule->next) {
        if (!isUnder(*rule, word)) continue;
        Ln_SetUnderline(*rule, word);
        return;
    }
}
