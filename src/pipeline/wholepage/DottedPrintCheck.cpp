/*
 * Tells dotted print by counting the pieces in a few dark tiles before and after small gaps are
 * closed. One tile that looks like ordinary print, or holds a large piece, ends the check with
 * false. Otherwise more than half of the tiles must be dotted. Only a check that gets through all
 * its tiles sets the page's isDottedPrint; the early returns leave it as it was.
 */
#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/PageTests.h"
#include "pipeline/wholepage/PageLevels.h"
#include "pipeline/wholepage/PageTiles.h"

#include <algorithm>
#include <vector>

namespace {

const Strel& gapBetweenDots() {
    const int dpi = std::min(Eng_Page().xDpi, Eng_Page().yDpi);
    using enum FixedElement;
    return fixedElement(dpi > 350 ? Square6 : dpi > 250 ? Square5 : dpi > 150 ? Square3 : Square2);
}

// Large pieces are rulings, logos and pictures.
bool hasLargePieces(const CcrObject& pieces) {
    return std::ranges::any_of(pieces.components, [](const CcrComponent& piece) {
        return 4 * piece.width > Eng_Page().xDpi || 4 * piece.height > Eng_Page().yDpi;
    });
}

// What closing the gaps between letters gives
int countWords(const CcrObject& pieces) {
    const auto isWord = [](const CcrComponent& piece) {
        // At least a thirtieth of an inch high, a quarter filled, and 2.4 times as wide as high.
        // The resolutions are multiplied in crosswise so that the shape is right where they
        // differ.
        return 30 * piece.height >= Eng_Page().yDpi && 4 * piece.pixels >= int64_t(piece.width) * piece.height &&
               5 * int64_t(piece.width) * Eng_Page().yDpi >= 12 * int64_t(piece.height) * Eng_Page().xDpi;
    };
    return int(std::ranges::count_if(pieces.components, isWord));
}

} // namespace

// Closing small gaps joins the dots of a letter, so that few pieces are left. Ordinary letters stay apart, or join into
// words.
bool Pg_ComponentStatistics(const Bitmap& pictures) {
    constexpr size_t most = 10;
    const std::vector<Box> tiles = tilesOfPage(64);
    if (tiles.size() < 2 || !Bm_IsEmpty(partOf(pictures, Pg_BoxAtLevel(boxAround(tiles), 1)))) return false;
    std::vector<PageTile> darkest = printedTiles(tiles);
    if (darkest.empty() || 5 * darkest.front().ink > rectArea(tiles.front())) return false;
    darkest.resize(std::min(darkest.size(), most));
    size_t dotted = 0, allPieces = 0;
    int allWords = 0;
    for (const PageTile& tile : darkest) {
        const Bitmap print = partOf(Eng_PageImage(), tile.box);
        const CcrObject pieces = Ccr_CreateFromBitmap(print, {}),
                        joined = Ccr_CreateFromBitmap(closed(print, gapBetweenDots()), {});
        const size_t before = pieces.components.size(), after = joined.components.size();
        const int words = countWords(joined);
        allPieces += after;
        allWords += words;
        // Of 100 pieces, fewer than 60 left means dotted, and more than 80 left means ordinary
        // letters. From 60 to 80 the tile counts as not dotted but does not end the check.
        const bool isDotted = 5 * after < 3 * before, joinsFew = 8 * before < 10 * after;
        // The totals run over the tiles so far, so their order matters: with one word found, at
        // least nine pieces must be left by then.
        if (hasLargePieces(pieces) || (!isDotted && joinsFew) || words > 1 || allPieces <= size_t(8 * allWords))
            return false;
        dotted += isDotted;
    }
    Eng_EditPage().isDottedPrint = 2 * dotted > darkest.size();
    return Eng_Page().isDottedPrint;
}
