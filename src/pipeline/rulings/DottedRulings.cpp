#include "engine/PageImage.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/ReducedMask.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/rulings/RulingMasks.h"
#include "pipeline/text/PrintLines.h"

#include <algorithm>

namespace {

// In pixels of the large image
constexpr int dotGap = 4, besidePrint = 3, crossing = 3, cornerGap = 8, beside = 20;

struct DottedLines {
    Bitmap level, upright;
};

// Lower than letters
int thickestLine(const PassSettings& settings) {
    const int thickest = settings.resolution.workYDpi / 25,
              letters = Eng_Page().letterHeight >> (settings.shifts.y - 1);
    return letters > 0 ? std::clamp(letters / 2, 1, std::max(thickest, 1)) : thickest;
}

class DotSearch {
public:
    DotSearch(const Bitmap& largeImage, const PassSettings& settings)
        : large(largeImage), dpi(settings.resolution.workYDpi), thickness(thickestLine(settings)) {}

    // The sides of frames and cells
    DottedLines linesAmong(const RulingMasks& rulings) const {
        const Bitmap level = levelLines(), upright = uprightLines(level);
        const Bitmap solid = doubled(united(rulings.horizontal, rulings.vertical)); // a part of the line may be solid
        Bitmap uprightSides = fromLineToLine(upright, united(level, solid));
        Bitmap levelSides = fromLineToLine(level, united(uprightSides, doubled(rulings.vertical)));
        return {std::move(levelSides), std::move(uprightSides)};
    }

private:
    // Print is closed along the lines only: across them it would grow together with the words beside it.
    Bitmap levelLines() const {
        const Bitmap joined = closedH(large, dotGap), print = dilatedH(openedV(joined, thickness + 1), besidePrint);
        return openedH(closedH(without(joined, print), dotGap), dpi / 4);
    }

    // Where they cross level ones they are whole.
    Bitmap uprightLines(const Bitmap& level) const {
        const Bitmap joined = closedV(without(large, level), dotGap),
                     print = dilatedV(openedH(joined, thickness + 1), besidePrint);
        return openedV(united(closedV(without(joined, print), dotGap), dilatedV(level, crossing)), 3 * dpi / 10);
    }

    // Rows of dots that begin or end beside words lead the eye through a list.
    Bitmap fromLineToLine(const Bitmap& lines, const Bitmap& across) const {
        Bitmap sides = copyOf(lines);
        for (const Box& line : piecesOf(lines)) {
            const bool isLevel = widthOf(line) > heightOf(line);
            Box first = line, last = line;
            (isLevel ? first.right : first.bottom) = isLevel ? line.left : line.top;
            (isLevel ? last.left : last.top) = isLevel ? line.right : line.bottom;
            const auto meets = [&](const Box& end) {
                return !Bm_IsEmpty(partOf(across, clipped(grownBy(end, cornerGap), wholeOf(across))));
            };
            if (isDotted(partOf(lines, line), partOf(large, line), isLevel) && meets(first) && meets(last)) continue;
            for (int y = line.top; y <= line.bottom; y++) Bm_ClearBitRange(sides.row(y), line.left, line.right);
        }
        return sides;
    }

    // What is left of a pale ruling has few gaps, and digits below each other are longer than dots.
    bool isDotted(const Bitmap& line, const Bitmap& print, bool isLevel) const {
        const Bitmap ink = common(print, line);
        const int64_t count = Bm_CountPixels(ink);
        return 100 * count < 85 * Bm_CountPixels(line) &&
               (isLevel || 4 * Bm_CountPixels(openedV(ink, thickness + 1)) < count);
    }

    const Bitmap& large;
    const int dpi, thickness; // at most, of lines and dots
};

} // namespace

void takeDottedFrames(RulingMasks& rulings, Bitmap& large, const PassSettings& settings) {
    const DottedLines sides = DotSearch(large, settings).linesAmong(rulings);
    if (Bm_IsEmpty(sides.level) && Bm_IsEmpty(sides.upright)) return;
    add(rulings.horizontal, halved(sides.level));
    add(rulings.vertical, halved(sides.upright));

    const ReductionShifts fromPage{settings.shifts.x - 1, settings.shifts.y - 1};
    Bm_CombineReducedMask(Eng_PageImage(), united(sides.level, sides.upright), fromPage.x, fromPage.y,
                          RasterCode::AndNot); // they would be read as leaders

    const Bitmap all = doubled(united(rulings.horizontal, rulings.vertical));
    const Bitmap linked = dilatedH(dilatedV(all, cornerGap), cornerGap);
    const Bitmap frames = common(all, connectedTo(united(sides.level, sides.upright), linked, FillMode::Connected8));
    remove(large, frames);
    // Their remains hang on them. Print in a narrow box stands free.
    const Bitmap around = dilatedH(dilatedV(frames, beside), beside),
                 touch = dilatedH(dilatedV(frames, dotGap), dotGap);
    const Bitmap joined = common(united(closedH(large, dotGap), closedV(large, dotGap)), around);
    const Bitmap words = connectedTo(erodedV(erodedH(joined, 12), 6), joined, FillMode::Connected8);
    const Bitmap remains = connectedTo(touch, without(joined, words), FillMode::Connected8);
    remove(large, without(remains, connectedTo(without(large, around), large, FillMode::Connected8)));
}
