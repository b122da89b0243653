#include "pipeline/pictures/Signatures.h"

#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/PagePieces.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <vector>

namespace {

struct Pieces {
    std::vector<Box> letters, tangles; // of strokes as thin as those of a pen, far higher than letters
};

// The rulings of a table make as many strokes as a pen, but straight ones.
bool isRuled(const Bitmap& page, const FoundComponent& piece) {
    const int length = Eng_Page().yDpi / 4;
    const Bitmap ink = partOf(page, boxOf(piece)), straight = united(openedH(ink, length), openedV(ink, length));
    return 3 * Bm_CountPixels(straight) > 2 * int64_t(piece.pixels);
}

Pieces piecesOf(const Bitmap& page) {
    const int dpi = Eng_Page().yDpi;
    Pieces found;
    const auto take = [&](const FoundComponent& piece) {
        if (piece.height < dpi / 30) return 0;
        const bool hasSizeOfName =
            std::min(piece.width, piece.height) > dpi / 4 && piece.height < 2 * dpi && piece.width < 4 * dpi;
        // Frames have two or three strokes in most rows, photos more than a pen makes.
        const int64_t strokes = piece.runCount, area = int64_t(piece.width) * piece.height;
        const bool isWriting =
            strokes > 4 * piece.height && dpi * strokes < 12 * area && 20 * piece.pixels < dpi * strokes;
        if (6 * piece.height < dpi && piece.width < 2 * piece.height)
            found.letters.push_back(boxOf(piece));
        else if (hasSizeOfName && isWriting && !isRuled(page, piece))
            found.tangles.push_back(boxOf(piece));
        return 0;
    };
    forEachPieceOnPage(imageRows(page), take);
    return found;
}

// The rows that part printed lines from the pen, above their capitals and below their descenders. Two letters beside
// the tangle that stand on one line tell of it. Without room for a signature above a line, close lines have grown
// together.
std::vector<int> edgesOfLines(const Box& tangle, const std::vector<Box>& letters) {
    const Box around = grownBy(tangle, Eng_Page().yDpi / 2);
    std::vector<int> heights, feet, edges;
    for (const Box& letter : letters) {
        if (sharedColumns(around, letter) < 0 || sharedRows(around, letter) < 0) continue;
        heights.push_back(Box_Height(letter));
        if (sharedRows(tangle, letter) > 0) feet.push_back(letter.bottom);
    }
    std::ranges::sort(heights);
    std::ranges::sort(feet);
    int above = tangle.top;
    bool hasRoom = false;
    for (size_t i = 1; i < feet.size(); i++) {
        const int capital = heights[heights.size() * 9 / 10], top = feet[i] - capital - 2;
        if (feet[i] - feet[i - 1] > capital / 6 || (!edges.empty() && top < above - capital / 3)) continue;
        hasRoom |= top - above > capital;
        above = feet[i] + capital / 3;
        edges.insert(edges.end(), {top, above});
    }
    return hasRoom ? edges : std::vector<int>();
}

} // namespace

void cutLinesFromPen(Bitmap& page) {
    const Pieces pieces = piecesOf(page);
    for (const Box& tangle : pieces.tangles)
        for (const int edge : edgesOfLines(tangle, pieces.letters))
            for (const int y : {edge, edge + 1})
                if (y > tangle.top && y < tangle.bottom) Bm_ClearBitRange(page.row(y), tangle.left, tangle.right);
}
