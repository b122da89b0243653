#include "pipeline/rulings/RulingRecording.h"

#include "engine/PageImage.h"
#include "engine/Rulings.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"

#include <optional>

namespace {

constexpr int leastSlimness = 5;

struct Line {
    int centre, thickness; // across its direction
};

// The ink of the straight pieces under one component of a mask
class StraightInk {
public:
    explicit StraightInk(bool isVertical) : isVertical(isVertical) {}

    void add(const FoundComponent& piece) {
        const int64_t width = int64_t(piece.width) * Eng_Page().yDpi, height = int64_t(piece.height) * Eng_Page().xDpi;
        if (isVertical ? width * leastSlimness >= height : height * leastSlimness >= width) return;
        ink += piece.pixels;
        length += isVertical ? piece.height : piece.width;
        const BitmapMargins& margins = Eng_PageImage().margins;
        for (const IpRun* run = piece.runs; run; run = run->next) {
            const int doubledCentre =
                isVertical ? run->first + run->last - 2 * margins.left : 2 * (run->row - margins.top);
            weighted += int64_t(doubledCentre) * (run->last - run->first + 1);
        }
    }

    std::optional<Line> line() const {
        if (ink == 0) return std::nullopt;
        return Line{int((ink + weighted) / (2 * ink)), int((length / 2 + ink) / length)};
    }

private:
    bool isVertical;
    int64_t ink = 0, length = 0, weighted = 0;
};

std::optional<Line> lineUnder(const CcrComponent& part, const BitmapMargins& margins, const ReductionShifts& shifts,
                              bool isVertical) {
    StraightInk ink(isVertical);
    const auto measure = [&ink](const FoundComponent& piece) {
        ink.add(piece);
        return false;
    };
    Ccr_CreateWithContext(Eng_PageImage(), part.runs, {shifts.x, shifts.y, -margins.left, -margins.top},
                          {.keepsRuns = true, .filter = measure});
    return ink.line();
}

// The middle of the last cell that the mask covers counts as the end.
int endOnPage(int lastCell, int shift) { return (lastCell << shift) + (1 << shift) / 2; }

int recordRulings(const Bitmap& mask, const ReductionShifts& shifts, bool isVertical) {
    const CcrObject parts = Ccr_CreateFromBitmap(mask, {.keepsRuns = true});
    for (const CcrComponent& part : parts.components) {
        const int left = part.left - mask.margins.left, top = part.top - mask.margins.top;
        const int right = left + part.width - 1, bottom = top + part.height - 1;
        const int centreOfMask = isVertical ? (left + right) / 2 << shifts.x : (top + bottom) / 2 << shifts.y;
        const Line line = lineUnder(part, mask.margins, shifts, isVertical).value_or(Line{centreOfMask, 1});
        if (isVertical)
            Eng_AddVerticalRuling(top << shifts.y, endOnPage(bottom, shifts.y), line.centre, line.thickness);
        else if (line.thickness > 0)
            Eng_AddHorizontalRuling(left << shifts.x, endOnPage(right, shifts.x), line.centre, line.thickness);
    }
    return int(parts.components.size());
}

} // namespace

int Pg_RecordRulings(const RulingMasks& rulings, const ReductionShifts& shifts) {
    Eng_FreeRulings();
    return recordRulings(rulings.vertical, shifts, true) + recordRulings(rulings.horizontal, shifts, false);
}

Bitmap takeCrossings(RulingMasks& rulings) {
    constexpr int leastLength = 8;
    Bitmap crossings = openedH(closedH(rulings.vertical, 4), leastLength);
    remove(rulings.vertical, crossings);
    const Bitmap upright = openedV(closedV(rulings.horizontal, 3), leastLength);
    remove(rulings.horizontal, upright);
    add(crossings, upright);
    return crossings;
}
