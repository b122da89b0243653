/*
 * Turns ruling masks into ruling records in page pixels, and parts hatching and cross-running ink
 * from the masks. For a record, each component of a mask is looked up again on the page image,
 * where the ink of its slim pieces gives centre and thickness; the mask itself gives only the
 * ends. Recording frees the former rulings first, so each call replaces them.
 */
#include "pipeline/rulings/RulingRecording.h"

#include "engine/PageImage.h"
#include "engine/Rulings.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"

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
        // Each side is multiplied by the dpi of the other axis, so the two compare as real lengths
        // even when the resolutions differ. At equal dpi, a vertical piece 50 high counts when 9
        // wide, but not when 10 wide.
        if (isVertical ? width * leastSlimness >= height : height * leastSlimness >= width) return;
        ink += piece.pixels;
        length += isVertical ? piece.height : piece.width;
        for (const IpRun* run = piece.runs; run; run = run->next) {
            // Twice the centre, so that a run of even length needs no fraction.
            const int doubledCentre = isVertical ? run->first + run->last : 2 * run->row;
            weighted += int64_t(doubledCentre) * (run->last - run->first + 1);
        }
    }

    std::optional<Line> line() const {
        if (ink == 0) return std::nullopt;
        // Both divisions round to the nearest. One row of a vertical line with ink in columns 10
        // to 13 has ink 4 and weighted 23 * 4 = 92, so the centre is 96 / 8 = 12 and the thickness
        // 4.
        return Line{int((ink + weighted) / (2 * ink)), int((length / 2 + ink) / length)};
    }

private:
    bool isVertical;
    int64_t ink = 0, length = 0, weighted = 0;
};

std::optional<Line> lineUnder(const RunList& runs, const ReductionShifts& shifts, bool isVertical) {
    StraightInk ink(isVertical);
    // The filter serves only to visit the pieces: it measures each one and turns it down, so the
    // result of the call is not needed.
    const auto measure = [&ink](const FoundComponent& piece) {
        ink.add(piece);
        return false;
    };
    Ccr_CreateWithContext(Eng_PageImage(), runs, {shifts.x, shifts.y}, {.keepsRuns = true, .filter = measure});
    return ink.line();
}

// The middle of the last cell that the mask covers counts as the end.
int endOnPage(int lastCell, int shift) { return (lastCell << shift) + (1 << shift) / 2; }

int recordRulings(const Bitmap& mask, const ReductionShifts& shifts, bool isVertical) {
    const CcrObject parts = Ccr_CreateFromBitmap(mask, {.keepsRuns = true});
    for (const CcrComponent& part : parts.components) {
        const Box box = boxOf(part);
        const int centreOfMask = isVertical ? centreColumn(box) << shifts.x : centreRow(box) << shifts.y;
        // With no slim piece under the component, the middle of its box stands in, one pixel
        // thick.
        const Line line = lineUnder(part.runs, shifts, isVertical).value_or(Line{centreOfMask, 1});
        if (isVertical)
            Eng_AddVerticalRuling(box.top << shifts.y, endOnPage(box.bottom, shifts.y), line.centre, line.thickness);
        else if (line.thickness > 0)
            Eng_AddHorizontalRuling(box.left << shifts.x, endOnPage(box.right, shifts.x), line.centre, line.thickness);
    }
    return int(parts.components.size());
}

} // namespace

int Pg_RecordRulings(const RulingMasks& rulings, const ReductionShifts& shifts) {
    Eng_FreeRulings();
    return recordRulings(rulings.vertical, shifts, true) + recordRulings(rulings.horizontal, shifts, false);
}

// Hatching closes up. Rows of a table may be as low, but print or the sides of cells stand in them.
Bitmap takeCrossings(RulingMasks& rulings, const Bitmap& large) {
    constexpr int leastLength = 8, frame = 7;
    const Bitmap print = openedV(halved(large), 2);
    // Closed-up ground that holds print or crossing rulings is a table, so whatever connects to
    // such cells is spared. The eroded area keeps lines that merely touch the border from
    // counting.
    const auto hatching = [&](const Bitmap& close, const Bitmap& inFrame, const Bitmap& sides) {
        const Bitmap cells = common(inFrame, united(print, sides));
        return without(close, connectedTo(cells, close, FillMode::Connected8));
    };
    // Uprights a few columns apart merge into one area; what is then still narrower than
    // leastLength, such as a single ruling, drops out.
    const Bitmap upright = openedH(closedH(rulings.vertical, 4), leastLength);
    const Bitmap level = openedV(closedV(rulings.horizontal, 3), leastLength);
    Bitmap crossings =
        united(openedH(rulings.vertical, leastLength), hatching(upright, erodedV(upright, frame), rulings.horizontal));
    const Bitmap others =
        united(openedV(rulings.horizontal, leastLength), hatching(level, erodedH(level, frame), rulings.vertical));
    // Taken out only now, because each search above reads both masks whole.
    remove(rulings.vertical, crossings);
    remove(rulings.horizontal, others);
    add(crossings, others);
    return crossings;
}
