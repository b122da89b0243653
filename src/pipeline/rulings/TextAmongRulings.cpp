/*
 * Removes from the level mask the components that the page image shows to be text. The box of each
 * component is scaled up to page pixels and clipped, then tested twice: first for a stroke with
 * letters above and below it, piece by piece, then for being made up of letter-shaped pieces. One
 * positive test is enough, and only the mask changes, not the page.
 */
#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/rulings/RulingMasks.h"

#include <algorithm>

namespace {

// A short piece of a level line on the page, with what stands above and below it.
class PieceOfLine {
public:
    PieceOfLine(int left, int width) : left(left), width(width) {}

    // The stroke lies between these rows.
    bool runsThroughLetters(int top, int bottom) const {
        while (top <= bottom && !isStroke(top)) ++top;
        while (top <= bottom && !isStroke(bottom)) --bottom;
        // At 300 dpi the stroke may be at most 7 rows thick.
        return top <= bottom && bottom - top < dpi / 40 && hasLettersFrom(top, -1) && hasLettersFrom(bottom, 1);
    }

private:
    const Bitmap& page = Eng_PageImage();
    const int dpi = Eng_Page().yDpi, left, width;

    int inkOf(int row) const {
        return row < 0 || row >= page.height ? 0 : inkInRange(page.row(row), left, left + width - 1);
    }
    bool isStroke(int row) const { return 20 * inkOf(row) >= 19 * width; }

    // They hang on the stroke and end soon, which a dotted ground does not.
    bool hasLettersFrom(int edge, int step) const {
        int rows = 0;
        while (rows < dpi / 7 && 10 * inkOf(edge + step * (rows + 1)) > width) ++rows;
        // At 300 dpi, 5 to 41 rows pass. Fewer are a rough edge, and a count that reaches the
        // limit of 42 has found no end. Rows off the page hold no ink and so end the count.
        return rows > dpi / 75 && rows < dpi / 7;
    }
};

bool isStruckOut(const Box& line) {
    // At least 1, or the loop below would not advance.
    const int piece = std::max(Eng_Page().xDpi / 5, 1);
    int lead = 0;
    // Pieces vote, and a rest shorter than a piece has no say. A line shorter than one piece
    // therefore leaves the lead at 0 and is not struck out, as is a tie.
    for (int x = line.left; x + piece <= line.right + 1; x += piece)
        lead += PieceOfLine(x, piece).runsThroughLetters(line.top, line.bottom) ? 1 : -1;
    return lead > 0;
}

// Small letters that stand close run together where the page is reduced.
bool consistsOfLetters(const Box& line) {
    const int lowest = Eng_Page().yDpi / 40;
    int width = 0;
    const auto measure = [&](const FoundComponent& piece) {
        // Long flat pieces are parts of a ruling and add nothing; the others must fill more than
        // half of the line's width.
        if (piece.width < 3 * piece.height) width += piece.width;
        return false;
    };
    Ccr_CreateFromBitmap(partOf(Eng_PageImage(), line),
                         {.connectivity = Connectivity::Eight, .filter = measure, .minHeight = lowest});
    return 2 * width > Box_Width(line);
}

}

void takeTextOffRulings(Bitmap& horizontal, const ReductionShifts& shifts) {
    const auto isText = [&](const FoundComponent& line) {
        // Right and bottom are inclusive: cells 10 to 12 at a shift of 2 cover pixels 40 to 51.
        const Box box{.left = line.left << shifts.x,
                      .top = line.top << shifts.y,
                      .right = ((line.left + line.width) << shifts.x) - 1,
                      .bottom = ((line.top + line.height) << shifts.y) - 1};
        // The last cell may reach past the edge of the page.
        const Box onPage = clipped(box, wholeOf(Eng_PageImage()));
        return isStruckOut(onPage) || consistsOfLetters(onPage);
    };
    remove(horizontal, chosenPieces(horizontal, isText));
}
