/*
 * Counts, for each cell of a band, in how many of the sampled page rows it has ink, and answers
 * questions about ink and white from these counts. The constructor first counts the plain image,
 * then corrects the counts by the pieces: it takes specks off, clears upright rulings and fills
 * large letters with the white between them. The filling comes last, so no speck or ruling can
 * open it again.
 */
#include "pipeline/text/InkGrid.h"

#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>

// Letters 40 high give cells 4 wide, a look at each 6th row and bands of 96 rows. The members are
// set in the order of their declaration, each from earlier ones.
InkGrid::InkGrid(const Bitmap& page, const std::vector<Box>& pieces, int letterHeight)
    : cellWidth(std::max((letterHeight + 8) / 10, 1)), // any narrower, and blanks between words are lanes
      rowStep(std::max(3 * letterHeight / 20, 1)), bandHeight(rowStep * rowsOfBand), width(page.width / cellWidth + 1),
      height(page.height / bandHeight + 1), rowsWithInk(size_t(width) * size_t(height)) {
    for (int row = 0; row < page.height; row += rowStep) {
        // Runs that share a cell count once in a row, which keeps a count within the 16 rows of a
        // band.
        int next = 0; // cell
        forEachRun(page.row(row), page.width, [&](int first, int last) {
            for (next = std::max(next, first / cellWidth); next <= last / cellWidth; next++)
                rowsWithInk[placeOf(row / bandHeight, next)]++;
        });
    }
    enum Side : uint8_t { Before = 1, Behind = 2, Between = Before | Behind };
    std::vector<uint8_t> sides(rowsWithInk.size()); // of large letters: the white between two is wide, too
    for (const Box& piece : pieces) {
        const int across = Box_Width(piece), down = Box_Height(piece);
        const bool isUpright = down > 3 * letterHeight && 2 * across <= letterHeight;
        const bool isLarge = down > 2 * letterHeight && down <= 8 * letterHeight;
        if (3 * std::max(across, down) <= letterHeight)
            takeSpeck(piece);
        else if (isUpright)
            forEachCell(piece, [&](size_t place) { rowsWithInk[place] = 0; });
        else if (isLarge && 5 * across >= down && across <= 4 * down) {
            // Both boxes take in the letter itself, so its own cells become full, too.
            Box before = piece, behind = piece;
            before.left -= down / 2;
            behind.right += down / 2;
            forEachCell(before, [&](size_t place) { sides[place] |= Before; });
            forEachCell(behind, [&](size_t place) { sides[place] |= Behind; });
        }
    }
    for (size_t place = 0; place < sides.size(); place++)
        if (sides[place] == Between) rowsWithInk[place] = rowsOfBand;
}

int InkGrid::countInk(int band, int first, int last) const {
    int ink = 0;
    for (int cell = std::max(first, 0); cell <= std::min(last, width - 1); cell++) ink += hasInk(band, cell);
    return ink;
}

// The last cell or band may end beyond the page, as width and height are rounded up.
Box InkGrid::boxOf(int band, int first, int last) const {
    return {.left = first * cellWidth,
            .top = band * bandHeight,
            .right = (last + 1) * cellWidth - 1,
            .bottom = (band + 1) * bandHeight - 1};
}

void InkGrid::takeSpeck(const Box& speck) {
    for (int row = (speck.top + rowStep - 1) / rowStep * rowStep; row <= speck.bottom; row += rowStep)
        for (int cell = speck.left / cellWidth; cell <= speck.right / cellWidth; cell++) {
            uint8_t& rows = rowsWithInk[placeOf(row / bandHeight, cell)];
            // Two specks in one cell and row were counted once; without the test the second would
            // turn 0 into 255.
            rows -= rows > 0;
        }
}

template<class Action> void InkGrid::forEachCell(const Box& piece, const Action& act) const {
    // Boxes stretched past the sides are cut here. Bands are not, so a piece must lie within the
    // rows of the page.
    const int first = std::max(piece.left, 0) / cellWidth, last = std::min(piece.right / cellWidth, width - 1);
    for (int band = piece.top / bandHeight; band <= piece.bottom / bandHeight; band++)
        for (int cell = first; cell <= last; cell++) act(placeOf(band, cell));
}
