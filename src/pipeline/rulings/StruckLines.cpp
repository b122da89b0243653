#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/ImageSteps.h"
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
        return rows > dpi / 75 && rows < dpi / 7;
    }
};

}

void takeStrokesThroughText(Bitmap& horizontal, const ReductionShifts& shifts) {
    const int piece = Eng_Page().xDpi / 5;
    const auto isStroke = [&](const FoundComponent& line) {
        const int left = line.left << shifts.x, top = line.top << shifts.y;
        const int end = std::min(left + (line.width << shifts.x), Eng_PageImage().width);
        int lead = 0;
        for (int x = left; x + piece <= end; x += piece)
            lead += PieceOfLine(x, piece).runsThroughLetters(top, top + (line.height << shifts.y) - 1) ? 1 : -1;
        return lead > 0;
    };
    remove(horizontal, chosenPieces(horizontal, isStroke));
}
