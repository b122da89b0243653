// Letters of a line that hang on a slanting or wavy stroke: its rows have no run as long as that of a level one.

#include "fragments/BitmapFragments.h"
#include "fragments/DKDecomposer.h"
#include "fragments/GroupMetrics.h"
#include "fragments/strokes/LetterRepair.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>

namespace {

// Works on one line, whose body height must be known already. Wide fragments are taken apart into
// strokes, which go to the line's strokes, and letters, which return to its main list.
class LineStrokes {
public:
    LineStrokes(FragmentGroupRecord& textLine, int x, int y)
        : line(textLine), xDpi(x), yDpi(y), height(line.stats.bodyHeight), letterWidth(height * xDpi / yDpi),
          shortest(std::max(5 * letterWidth, xDpi)) {}

    void Dk_SplitWideInLine() {
        // Kept apart until the loop ends, so that new pieces are not split in their turn.
        OCR::FragmentList pieces;
        for (auto place = line.main.begin(); place != line.main.end();)
            place = isWide((*place)->box) && Dk_SplitWideFragment(**place, pieces) ? line.main.erase(place)
                                                                                   : std::next(place);
        if (pieces.empty()) return;
        line.main.splice(line.main.end(), pieces);
        // The pieces were appended at the end, out of their order from left to right.
        Frag_SortListByLeft(line.main);
    }

private:
    bool isWide(const Box& box) const {
        constexpr int64_t mostPixels = 2000000;
        const int64_t width = Box_Width(box), boxHeight = Box_Height(box);
        // Over four times as wide as high at equal resolutions. The limit on pixels bounds the
        // bitmaps that are made of the box.
        return width > shortest && width * yDpi > 4 * boxHeight * xDpi && width * boxHeight < mostPixels;
    }

    // The strokes lie below the middle of the letters. False: there are none.
    bool Dk_SplitWideFragment(const FragmentRecord& fragment, OCR::FragmentList& pieces) {
        OCR::FragmentVector strokes;
        // The base row is deskewed, the fragment's box is not; the offset leads back to the rows
        // of the page.
        const int base = deskewedBaseRow(line) - fragment.rowOffset;
        Frag_ExtractRowBand(fragment, strokes, base - height / 3, fragment.box.bottom, letterWidth / 3);
        std::erase_if(strokes, [this](const auto& stroke) { return !isStroke(stroke->box); });
        if (strokes.empty()) return false;

        double thickness = 0;
        Bitmap rest = Bm_CreateForBox(fragment.box), ofStrokes = blankLike(rest);
        const Point corner{fragment.box.left, fragment.box.top};
        Bm_PaintFragment(fragment, rest, corner);
        for (const auto& stroke : strokes) {
            // Ink over width is the mean thickness of one stroke; the sum gives the average of
            // all.
            thickness += double(stroke->ink) / Box_Width(stroke->box) / double(strokes.size());
            Bm_PaintFragment(*stroke, ofStrokes, corner);
            line.strokes.push_back(stroke);
        }
        remove(rest, ofStrokes);
        // With strokes 3 rows thick the gap is 5, enough to bridge the cut. In letters 30 rows
        // high, pieces lower than min(5, 4) = 4 rows are then dropped.
        const int gap = int(thickness + 2);
        Dk_RepairCharacterInk(fragment, rest, gap, std::min(height / 6, gap - 1), pieces);
        return true;
    }

    bool isStroke(const Box& box) const {
        // At equal resolutions, at least twenty times as long as high.
        return Box_Width(box) >= shortest && Box_Width(box) * yDpi >= 20 * Box_Height(box) * xDpi;
    }

    FragmentGroupRecord& line;
    // The constructor fills these in the order of declaration: letterWidth needs height, and
    // shortest needs letterWidth.
    int xDpi, yDpi, height, letterWidth, shortest;
};

}

void DKDecomposer::SplitWideFragments() {
    for (FragmentGroupRecord& line : groups.records) LineStrokes(line, xDpi, yDpi).Dk_SplitWideInLine();
}
