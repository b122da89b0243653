#include "classify/languages/CharTables.h"
#include "classify/languages/LanguageSets.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/rects/BoxSize.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"

namespace {

// A 3 has three strokes above each other where a 1 has its flag and its foot.
bool beginsWithThree(const Box& sign) {
    constexpr int fewestColumns = 2;
    const Bitmap& page = Eng_PageImage();
    if (!Box_Contains(wholeOf(page), sign)) return false;
    const int width = Box_Width(sign), end = sign.top + 3 * Box_Height(sign) / 5;
    const auto isLevelBar = [&](int row) { return 10 * inkInRange(page.row(row), sign.left, sign.right) > 9 * width; };
    int last = sign.top, columns = 0;
    while (last < end && !isLevelBar(last + 1)) ++last;
    for (int x = sign.left + width / 20; x <= sign.left + width / 3; ++x) {
        int strokes = 0;
        for (int y = sign.top; y <= last; ++y)
            strokes += Bm_TestPixel(page, x, y) && (y == sign.top || !Bm_TestPixel(page, x, y - 1));
        columns += strokes > 2;
    }
    return columns >= fewestColumns;
}

}

void Ln_ReadThreeQuarters(TextLine& line) {
    if (!line.firstWord || !Lang_GetZoneCharFilter(line.firstWord->region).empty()) return;
    const uint8_t quarter = Lang_CodeOf(u'¼'), threeQuarters = Lang_CodeOf(u'¾');
    for (WordChunk& word : wordsOf(line))
        for (SChunk& chunk : chunksOf(word))
            if (isReadAs(chunk, char(quarter)) || isReadAs(chunk, char(threeQuarters)))
                Lex_SetGuessCode(chunk.guesses, beginsWithThree(chunk.box) ? threeQuarters : quarter);
}
