#include "format/CharacterWidths.h"
#include "format/LineWalkers.h"
#include "format/PageSteps.h"
#include "format/WordTokens.h"
#include "pagetext/PageModelChains.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace {

// With wide white behind it. A printed one, as the minus of a number, is read with more confidence.
bool startsWithDoubtfulDash(const PageLine& line) {
    constexpr int wide = 8 /*quarters of a character*/, sure = 500; // of 1000
    const WhiteMarkup* gap = line.markup.first;
    const Characters word = firstWord(line);
    return gap && !gap->leader[0] && gap->gapRight - gap->gapLeft > quarters(wide, line) && word.size() == 1 &&
           Fa_BulletKind(word) == 1 && word[0].confidence < sure;
}

// Other lines start there, too, when it is the mark of a list.
bool standsAlone(const PageLine& line, const std::vector<int>& lefts) {
    const int near = quarters(1, line);
    return std::ranges::count_if(lefts, [&](int left) { return std::abs(left - line.left) <= near; }) == 1;
}

void dropFirstWord(PageLine& line) {
    const WhiteMarkup& gap = *line.markup.first;
    line.firstChar = gap.charIndex;
    line.left = line.textLeft = gap.gapRight;
    line.firstWord = gap.word;
    unlink(line.markup, gap);
}

} // namespace

void Fa_CleanLines(TextBlockRecord& block) {
    if (block.zoneRecord) return;
    std::vector<int> lefts;
    for (const PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) lefts.push_back(line->left);
    std::ranges::sort(lefts);
    for (PageLine* line = Fa_NextLine(Fa_FirstLine(&block)); line; line = Fa_NextLine(line))
        if (startsWithDoubtfulDash(*line) && line->markup.first->gapLeft < lefts[lefts.size() / 4] &&
            standsAlone(*line, lefts))
            dropFirstWord(*line);
}
