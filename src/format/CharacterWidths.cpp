/*
 * Turns distances into counts of characters or line heights and back, so that they can be compared
 * whatever the font's size. A font's width is held in hundredths of the distance unit, which is
 * why factors of 100 and 400 appear. Most counts are in quarters, which allows fractions in whole
 * numbers.
 */
#include "format/CharacterWidths.h"

#include "format/FormatRecords.h"
#include "format/LineWalkers.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int xHeightPercent = 69;

// In tenths of a millimetre: a point is 254 / 72 of them, and 3600 rounds. 69 percent of 10 points
// gives 24.
int percentOfSize(int percent, int points) { return (percent * points * 254 + 3600) / 7200; }

bool countsLineHeights(int kind) { return kind == Measure::LineDistance || kind == Measure::ParagraphDistance; }

} // namespace

int Fa_ScaleToUnit(int distance, int font) {
    const int width = Fa_Font(font).width;
    // At a width of 2000 a character takes 20, so a distance of 50 makes 10 quarters.
    return (400 * distance + width / 2) / width;
}

int Fa_QuartersToDistance(int quarters, int font) { return ((quarters * Fa_Font(font).width + 50) / 100) >> 2; }

int quarters(int count, const PageLine& line) { return Fa_QuartersToDistance(count, line.formatFont); }

int Fa_InQuarters(int distance, int unit) { return unit < 1 ? 4 : (4 * distance + unit / 2) / unit; }

int Fa_FromQuarters(int quarters, int unit) { return (quarters * unit) >> 2; }

int Fa_TwiceRatioRounded(int a, int b) { return b < 1 ? 1 : (2 * a + b / 2) / b; }

int Fa_ItemUnits(int distance, const FuzzyAverage& item) {
    return countsLineHeights(item.kind) ? Fa_InQuarters(distance, Fa_Font(item.font).lineHeight)
                                        : Fa_ScaleToUnit(distance, item.font);
}

int Fa_GapInCharWidths(int from, int to, bool atLeastOne, int font) {
    const int characters = isUsableFont(font) && to > from ? (to - from) * 100 / Fa_Font(font).width : 0;
    return std::max(characters, int(atLeastOne));
}

int Fa_CharsInRange(const PageLine& line, int first, int last) {
    int characters = 0;
    // Needs the gaps in ascending charIndex, as the one past the range ends the walk. A gap at
    // first does not count, one at last does.
    for (const WhiteMarkup* gap = line.markup.first; gap && gap->charIndex <= last; gap = gap->next) {
        if (gap->charIndex <= first) continue;
        characters += Fa_GapInCharWidths(gap->gapLeft, gap->gapRight, true, Out_FontAtPosition(line, gap->charIndex));
    }
    return characters;
}

int Fa_LinearRamp(int x, int a, int b, int most) {
    const int low = std::min(a, b), high = std::max(a, b);
    int value;
    // These two cases also keep equal ends from dividing by zero.
    if (x <= low)
        value = 0;
    else if (x >= high)
        value = most;
    else
        value = ((x - low) * most + (high - low) / 2) / (high - low);
    // A falling ramp is the rising one mirrored: x = 3 with a = 10, b = 0 and most = 100 gives 30,
    // then 70.
    return a > b ? most - value : value;
}

int Fa_XHeightFromSize(int points) { return percentOfSize(xHeightPercent, points); }
int Fa_AscentFromSize(int points) { return percentOfSize((100 - xHeightPercent) / 2, points); }

int Fa_NextLineFitEnd(const PageLine& line) {
    const int blank = (Fa_Font(line.formatFont).width + 50) / 100;
    const PageLine* next = Fa_NextTextLine(&line);
    if (!next) return line.right + blank;
    const int wordEnd = next->markup.first ? next->markup.first->gapLeft : next->right;
    // The left of a line beside a box may have been moved to the block's edge, so its word is
    // measured from textLeft.
    return line.right + blank + wordEnd - (next->formatFlags & FormatFlag::BesideLeft ? next->textLeft : next->left);
}

bool Fa_EvenLineSpacing(const PageLine& line) {
    const PageLine *above = Fa_PrevLine(&line), *below = Fa_NextLine(&line);
    if (!above || !below) return true;
    const int difference = (below->baseline - line.baseline) - (line.baseline - above->baseline);
    // At a line height of 40 a difference of 14 rounds to 1 quarter and passes, 15 rounds to 2 and
    // does not.
    return Fa_InQuarters(std::abs(difference), Fa_Font(line.formatFont).lineHeight) < 2;
}
