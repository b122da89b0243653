#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/components/ComponentRecords.h"
#include "pipeline/PageTests.h"

#include <algorithm>
#include <vector>

namespace {

// The middle of the page in tiles of about an inch
struct Tiles {
    int width, height, left, top, across, down;
};

struct Extent {
    int tile, first, count;
};

Extent tilesAlong(int length, int dpi) {
    const int tile = (dpi + 63) / 64 * 64, border = 3 * tile < length ? tile : 64;
    return {tile, border, (length - 2 * border) / tile};
}

Tiles tilesOfPage() {
    const Extent x = tilesAlong(Eng_Page().width, Eng_Page().xDpi), y = tilesAlong(Eng_Page().height, Eng_Page().yDpi);
    return {x.tile, y.tile, x.first, y.first, x.count, y.count};
}

struct Tile {
    Bitmap image;
    int64_t ink;
};

std::vector<Tile> darkestTiles(const Tiles& tiles) {
    constexpr size_t most = 10;
    std::vector<Tile> found;
    for (int row = 0; row < tiles.down; ++row)
        for (int column = 0; column < tiles.across; ++column) {
            Bitmap image = Bm_NewFromRegion(Eng_PageImage(), tiles.left + column * tiles.width,
                                            tiles.top + row * tiles.height, tiles.width, tiles.height, {});
            const int64_t ink = Bm_CountPixels(image);
            if (ink) found.push_back({std::move(image), ink});
        }
    std::ranges::stable_sort(found, std::greater(), &Tile::ink);
    if (found.size() > most) found.resize(most);
    return found;
}

bool hasPictures(const Bitmap& pictures, const Tiles& tiles) {
    const auto [x, y] = Pg_GetReductionShifts();
    return !Bm_IsEmpty(Bm_NewFromRegion(pictures, tiles.left >> x, tiles.top >> y, tiles.across * tiles.width >> x,
                                        tiles.down * tiles.height >> y, {}));
}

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
        return 30 * piece.height >= Eng_Page().yDpi && 4 * piece.pixels >= int64_t(piece.width) * piece.height &&
               5 * int64_t(piece.width) * Eng_Page().yDpi >= 12 * int64_t(piece.height) * Eng_Page().xDpi;
    };
    return int(std::ranges::count_if(pieces.components, isWord));
}

} // namespace

// Closing small gaps joins the dots of a letter, so that few pieces are left. Ordinary letters stay apart, or join into
// words.
bool Pg_ComponentStatistics(const Bitmap& pictures) {
    const Tiles tiles = tilesOfPage();
    if (tiles.across < 1 || tiles.down < 1 || tiles.across * tiles.down < 2) return false;
    if (hasPictures(pictures, tiles)) return false;
    const std::vector<Tile> darkest = darkestTiles(tiles);
    if (darkest.empty() || 5 * darkest.front().ink > int64_t(tiles.width) * tiles.height) return false;
    size_t dotted = 0, allPieces = 0;
    int allWords = 0;
    for (const Tile& tile : darkest) {
        const CcrObject pieces = Ccr_CreateFromBitmap(tile.image, {}),
                        joined = Ccr_CreateFromBitmap(closed(tile.image, gapBetweenDots()), {});
        const size_t before = pieces.components.size(), after = joined.components.size();
        const int words = countWords(joined);
        allPieces += after;
        allWords += words;
        const bool isDotted = 5 * after < 3 * before, joinsFew = 8 * before < 10 * after;
        if (hasLargePieces(pieces) || (!isDotted && joinsFew) || words > 1 || allPieces <= size_t(8 * allWords))
            return false;
        dotted += isDotted;
    }
    Eng_EditPage().isDottedPrint = 2 * dotted > darkest.size();
    return Eng_Page().isDottedPrint;
}
