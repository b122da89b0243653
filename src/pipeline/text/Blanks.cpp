#include "pipeline/text/Blanks.h"

#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/text/PrintLines.h"

#include <algorithm>

namespace {

// Of the wide gaps behind letters, those in broken words are narrower, and a few between columns wider.
int widthOfBlanks(const Bitmap& large, int wordHeight) {
    const Bitmap letters = dilatedV(large, wordHeight / 2);
    const int reach = 3 * wordHeight / 2;
    std::vector<int> gaps;
    for (const Box& piece : piecesOf(large)) {
        if (2 * Box_Height(piece) < wordHeight) continue;
        const int gap = distanceToInk(letters, piece.right, centreRow(piece), 1, reach) - 1;
        if (gap < reach && 3 * gap > wordHeight) gaps.push_back(gap);
    }
    std::ranges::sort(gaps);
    return gaps.empty() ? 0 : gaps[gaps.size() * 2 / 3];
}

} // namespace

Bitmap withBlanksFilledIn(const Bitmap& print, const Bitmap& large) {
    const int wordHeight = heightOfWords(large); // twice that of the print
    const auto heightOfLines = [=](int lines) { return lines * wordHeight * 5 / 6; };
    // A fifth more than the usual blank, but hardly more than the type is large
    const int widest = std::max(std::min(wordHeight * 13 / 20, widthOfBlanks(large, wordHeight) * 3 / 5), 1);
    constexpr int manyLines = 10;
    const Bitmap betweenPrint = without(closedV(closedH(print, 20 * widest), heightOfLines(2) + 1), print);
    const Bitmap gutters = Bm_DropShortRunsV(openedH(betweenPrint, 3 * widest / 5), heightOfLines(manyLines));
    return without(closedH(print, widest + 1), dilatedH(gutters, 2 * widest + 1));
}
