/*
 * Drops specks and scratches that were read as a word of their own at either end of a block's
 * lines. The edges of the lines are collected and sorted first, and each line is then tested
 * against these lists, which keep the edges as they were before anything was dropped. A word goes
 * only if a wide gap parts it from the text, it looks like dirt, it lies beyond the edge of about
 * three quarters of the lines, and no other line has an edge near it. The line then ends at the
 * other side of the gap.
 */
#include "format/CharacterWidths.h"
#include "format/LineWalkers.h"
#include "format/PageSteps.h"
#include "format/WordTokens.h"
#include "pagetext/PageModelChains.h"
#include "text/ActiveChars.h"
#include "text/CharTable.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <vector>

namespace {

bool isWide(const WhiteMarkup* gap, const PageLine& line) {
    return gap && !gap->leader[0] && gap->gapRight - gap->gapLeft > quarters(8, line);
}

// A printed one, as the minus of a number, is read with more confidence.
bool isDoubtfulDash(Characters word) {
    constexpr int sure = 500; // of 1000
    return word.size() == 1 && Fa_BulletKind(word) == 1 && word[0].confidence < sure;
}

// Specks and scratches look like these.
bool isMark(const PageChar& sign) {
    return std::string_view(".,'`^~/\\|!_").find(char(sign.code)) != std::string_view::npos;
}

bool areMarks(Characters word, int width, const PageLine& line) {
    // An empty word would pass all_of, so it is excluded first.
    return !word.empty() && std::ranges::all_of(word, isMark) && width < quarters(5, line);
}

// Signs that mean something stand where a text starts, or beside rows of a few words.
bool goesOnBelow(const PageLine& above, uint8_t nextLetter) {
    constexpr int fewWords = 4;
    return Lang_CharHasFlags(nextLetter, Char::Small) &&
           Fa_CountWordsOverlapping(above, above.left, above.right) > fewWords;
}

bool startsWithDirt(const PageLine& line) {
    const WhiteMarkup* gap = line.markup.first;
    const PageLine* above = Fa_PrevLine(&line);
    if (!above || !isWide(gap, line)) return false;
    const Characters word = firstWord(line);
    return isDoubtfulDash(word) ||
           (areMarks(word, gap->gapLeft - line.left, line) && goesOnBelow(*above, Fa_CharAt(line, gap->charIndex)));
}

bool endsWithDirt(const PageLine& line) {
    const WhiteMarkup* gap = line.markup.last;
    const PageLine* below = Fa_NextLine(&line);
    if (!below || !isWide(gap, line)) return false;
    const Characters word = charsOf(line).subspan(size_t(gap->charIndex - line.firstChar));
    return areMarks(word, line.right - gap->gapRight, line) && goesOnBelow(line, firstCharacter(*below));
}

// Other lines start or end there, too, when it is the mark of a list.
bool standsAlone(int edge, const std::vector<int>& edges, const PageLine& line) {
    const int near = quarters(1, line);
    // The line's own edge is in the list, so a count of one means that no other line has one near
    // it.
    return std::ranges::count_if(edges, [&](int other) { return std::abs(other - edge) <= near; }) == 1;
}

void dropFirstWord(PageLine& line) {
    const WhiteMarkup& gap = *line.markup.first;
    // The gap supplies the new start of the line, so it is unlinked last.
    line.firstChar = gap.charIndex;
    line.left = line.textLeft = gap.gapRight;
    line.firstWord = gap.word;
    unlink(line.markup, gap);
}

void dropLastWord(PageLine& line) {
    const WhiteMarkup& gap = *line.markup.last;
    line.lastChar = gap.charIndex - 1;
    line.right = gap.gapLeft;
    unlink(line.markup, gap);
}

} // namespace

void Fa_CleanLines(TextBlockRecord& block) {
    if (block.zoneRecord) return;
    std::vector<int> lefts, rights;
    for (const PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        lefts.push_back(line->left);
        rights.push_back(line->right);
    }
    std::ranges::sort(lefts);
    std::ranges::sort(rights);
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        // With 8 sorted left edges, lefts[2] is the limit: the mark has to end left of the third
        // smallest. At the right it is rights[6], the seventh. A block without lines never gets
        // here, so the lists have an element to index.
        if (startsWithDirt(*line) && line->markup.first->gapLeft < lefts[lefts.size() / 4] &&
            standsAlone(line->left, lefts, *line))
            dropFirstWord(*line);
        if (endsWithDirt(*line) && line->markup.last->gapRight > rights[rights.size() * 3 / 4] &&
            standsAlone(line->right, rights, *line))
            dropLastWord(*line);
    }
}
