// The short strokes at the numbers of a chart's axis.

#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/scaling/BitmapTurning.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>
#include <span>
#include <vector>

using hostara::BitImage;

namespace {

constexpr int shortestAxis = 5; // letters

struct Tick {
    int top, bottom, length;
    int middle() const { return (top + bottom) / 2; }
};

// Those that follow a first one at a distance, with hardly a place left out. The distance may be a pixel off.
std::vector<Tick> rowOfTicks(std::span<const Tick> strokes, int distance) {
    const int tolerance = 2 + distance / 30;
    std::vector<Tick> row{strokes.front()};
    int places = 1;
    for (const Tick& next : strokes.subspan(1)) {
        const int gap = next.middle() - row.back().middle(), steps = (gap + distance / 2) / distance;
        if (steps == 0 || std::abs(gap - steps * distance) > tolerance) continue;
        row.push_back(next);
        places += steps;
    }
    return 4 * row.size() > 3 * size_t(places) ? row : std::vector<Tick>();
}

// Long and short ones may take turns where there are many.
bool areAlike(const std::vector<Tick>& ticks) {
    constexpr size_t many = 8;
    const auto [shortest, longest] = std::ranges::minmax(ticks | std::views::transform(&Tick::length));
    return ticks.size() >= many || 4 * longest <= 5 * (shortest + 1);
}

// Numbers stand at equal distances. Letters that touch a ruling do not. The curve of a chart may begin at its axis.
std::vector<Tick> ticksAmong(const std::vector<Tick>& strokes, int letterHeight) {
    constexpr size_t fewest = 3, most = 200;
    std::vector<Tick> ticks;
    if (strokes.size() > most) return ticks;
    for (size_t i = 0; i + fewest <= strokes.size(); ++i)
        for (size_t j = i + 1; j < std::min(i + 5, strokes.size()); ++j) {
            const int distance = strokes[j].middle() - strokes[i].middle();
            if (2 * distance < letterHeight) continue;
            std::vector<Tick> row = rowOfTicks(std::span(strokes).subspan(i), distance);
            if (row.size() > std::max(ticks.size(), fewest - 1) && areAlike(row)) ticks = std::move(row);
        }
    return 4 * ticks.size() >= 3 * strokes.size() ? ticks : std::vector<Tick>();
}

// One side of an upright line
class SideOfAxis {
public:
    // The lines are those of the drawing. Side: -1 left, 1 right
    SideOfAxis(Bitmap& ofDrawing, const Bitmap& ofLines, const Box& axis, int side, int heightOfLetters)
        : drawing(ofDrawing), lines(ofLines), line(axis), step(side), letterHeight(heightOfLetters) {}

    bool eraseTicks() {
        const std::vector<Tick> ticks = ticksAmong(thinStrokes(), letterHeight);
        for (const Tick& tick : ticks)
            for (int y = tick.top; y <= tick.bottom; ++y) {
                const int near = firstBeside(y), far = near + step * (lengthAt(y) - 1);
                Bm_ClearBitRange(drawing.row(y), std::min(near, far), std::max(near, far));
            }
        return !ticks.empty();
    }

private:
    // Ticks may stand out above the line's upper end, and below the lower one, by a part of their thickness.
    int firstBeside(int y) const {
        const uint8_t* row = lines.row(std::clamp(y, line.top, line.bottom));
        int x = step < 0 ? line.left : line.right;
        while (x >= line.left && x <= line.right && !Bm_TestBit(row, x)) x -= step;
        return x + step;
    }

    // How far the ink goes on; what is longer than a letter is high is no tick.
    int lengthAt(int y) const {
        int length = 0, x = firstBeside(y);
        const auto isFullByte = [&] { return x % 8 == (step < 0 ? 7 : 0) && drawing.row(y)[x / 8] == 0xFF; };
        while (length <= letterHeight && x >= 0 && Bm_TestPixel(drawing, x, y)) {
            const int pixels = isFullByte() ? 8 : 1;
            length += pixels;
            x += pixels * step;
        }
        return length;
    }

    std::vector<Tick> thinStrokes() const {
        const int shortest = std::max(letterHeight / 8, 2), thickest = letterHeight / 3 + 1;
        const int last = std::min(line.bottom + shortest, drawing.height - 1);
        std::vector<Tick> strokes;
        int length = 0;
        for (int y = std::max(line.top - shortest, 0), top = y; y <= last + 1; ++y) {
            const int here = y <= last ? lengthAt(y) : 0;
            if (here >= shortest) {
                length = std::max(length, here);
                continue;
            }
            if (length > 0 && length <= letterHeight && y - top <= thickest) strokes.push_back({top, y - 1, length});
            length = 0;
            top = y + 1;
        }
        return strokes;
    }

    Bitmap& drawing;
    const Bitmap& lines;
    const Box& line;
    int step, letterHeight;
};

// False: there are none.
bool eraseTicksOfUprightAxes(Bitmap& drawing, int letterHeight) {
    const Bitmap lines = Bm_DropShortRunsV(drawing, shortestAxis * letterHeight);
    bool areErased = false;
    const auto erase = [&](const FoundComponent& line) {
        const Box box = boxOf(line);
        if (3 * line.width <= 2 * letterHeight)
            for (const int side : {-1, 1})
                areErased |= SideOfAxis(drawing, lines, box, side, letterHeight).eraseTicks();
        return false;
    };
    Ccr_CreateFromBitmap(lines, {.connectivity = Connectivity::Eight, .filter = erase});
    return areErased;
}

// Empty: it has none.
Bitmap withoutTicks(const Bitmap& drawing, int letterHeight) {
    Bitmap turned = Bm_RotateOrtho1(drawing);
    const bool wereAtLevelAxes = eraseTicksOfUprightAxes(turned, letterHeight);
    Bitmap result = wereAtLevelAxes ? Bm_RotateOrtho2(turned) : copyOf(drawing);
    return eraseTicksOfUprightAxes(result, letterHeight) || wereAtLevelAxes ? std::move(result) : Bitmap();
}

} // namespace

std::optional<BitImage> withoutTicks(const BitImage& image, const PrintedLetters& letters) {
    const int height = usualHeight(letters), least = shortestAxis * height;
    if (height == 0 || std::ranges::none_of(letters.tall, [&](const Box& piece) { return Box_Height(piece) >= least; }))
        return std::nullopt;
    return withPiecesChanged(image, letters, 1, least,
                             [&](const CcrComponent& found) { return withoutTicks(pieceOf(found), height); });
}
