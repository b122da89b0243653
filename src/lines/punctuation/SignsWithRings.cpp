#include "classify/languages/CharTables.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/ChunkingSteps.h"
#include "lines/punctuation/FinishedChunks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "pipeline/text/PrintLines.h"
#include "text/ChunkReadings.h"

#include <algorithm>
#include <vector>

namespace {

// Where the last of its rings ends; 0: it is a %, which has one beside its foot, or a ⅝. Rings are as high as each
// other, which white that a stroke cuts off beside its ring is not.
int endOfPerMille(const Bitmap& ink) {
    std::vector<Box> rings = piecesOf(without(withoutHoles(ink), ink));
    std::erase_if(rings, [&](const Box& hole) { return 2 * centreRow(hole) <= ink.height; });
    int tallest = 3 * ink.height / 16;
    for (const Box& ring : rings) tallest = std::max(tallest, Box_Height(ring));
    std::erase_if(rings, [&](const Box& hole) { return 3 * Box_Height(hole) <= 2 * tallest; });
    if (rings.size() < 2) return 0;
    const auto [first, last] = std::ranges::minmax(rings, {}, &Box::left);
    return last.left > first.right ? last.right + ink.height / 8 : 0;
}

// Where the bar under its ring ends; 0: it is an N.
int endOfNumberSign(const Bitmap& ink) {
    const std::vector<Box> pieces = piecesOf(ink);
    for (const Box& bar : pieces) {
        const auto isRing = [&](const Box& ring) {
            return ring.left > 0 && ring.bottom < bar.top && 2 * sharedColumns(ring, bar) > Box_Width(bar) &&
                   5 * Box_Height(ring) > ink.height;
        };
        if (Box_Width(bar) > 2 * Box_Height(bar) && std::ranges::any_of(pieces, isRing)) return bar.right;
    }
    return 0;
}

// Two points in the middle of a bar. A + is one piece, or falls into narrow strokes; in "C++" it has the ends of the C
// beside it.
bool isDivision(const SChunk& chunk) {
    if (!isOneOf("+*", firstCharacter(&chunk)) || !Lang_CodeOf(u'÷')) return false;
    const std::vector<Box> pieces = piecesOf(partOf(Eng_PageImage(), chunk.box));
    const int width = Box_Width(chunk.box);
    const auto isPoint = [&](const Box& piece) {
        return isRound(piece) && 4 * std::abs(2 * centreColumn(piece) + 1 - width) < width;
    };
    return pieces.size() == 3 && std::ranges::count_if(pieces, isPoint) == 2;
}

} // namespace

void Ln_ReadSignsWithRings(WordChunk& word) {
    const Bitmap& page = Eng_PageImage();
    for (SChunk& chunk : chunksOf(word)) {
        if (isDivision(chunk)) Lex_SetGuessCode(chunk.guesses, Lang_CodeOf(u'÷'));
        const bool hasN = Lang_CodePage() == WindowsPage::Cyrillic && isReadAs(chunk, 'N');
        if (!hasN && !isReadAs(chunk, '%')) continue;
        // The last ring may belong to no chunk, or to one that is read as anything.
        const int height = Box_Height(chunk.box);
        const SChunk* behind = chunk.next;
        const bool mayBeRing = behind && (hasN || (isText(*behind) && 6 * Box_Height(behind->box) <= 5 * height));
        if (mayBeRing) behind = behind->next;
        const int limit = behind ? behind->box.left : word.next ? word.next->box.left : page.width;
        Box sign = chunk.box;
        sign.right = std::min(sign.left + 2 * height, limit) - 1;
        if (!Box_Contains(wholeOf(page), sign)) continue;
        const Bitmap ink = partOf(page, sign);
        const int end = hasN ? endOfNumberSign(ink) : endOfPerMille(ink);
        if (!end) continue;
        Lex_SetGuessCode(chunk.guesses, hasN ? Lang_CodeOf(u'№') : int(Sign::PerMille));
        while (chunk.next != behind && centreColumn(chunk.next->box) <= sign.left + end) absorbNext(chunk);
    }
}
