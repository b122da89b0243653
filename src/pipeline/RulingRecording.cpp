/*
 * Turns the ruling masks into the engine's records of rulings. Each component of a mask is paired
 * with the page's ink under it; the mask gives the ends of the ruling, and the straight pieces of
 * ink give its centre and thickness at full resolution.
 */
#include "pipeline/RulingRecording.h"

#include "engine/control/PageImage.h"
#include "engine/control/Rulings.h"
#include "imaging/ComponentRecords.h"
#include "imaging/ImageSteps.h"

namespace {

struct LineMeasure {
    int centre, thickness;
};

// Where the ink of straight pieces lies across their direction
class StraightInk {
public:
    void add(int length, int firstAcross, int lastAcross, int64_t pixels) {
        ink += pixels;
        lengths += length;
        // First and last are added but not halved, which keeps half pixels exact until measure()
        // divides by twice the ink.
        weighted += int64_t(firstAcross + lastAcross) * pixels;
    }
    LineMeasure measure(int centreOfMask) const {
        if (ink == 0 || lengths == 0) return {centreOfMask, 1};
        // Both quotients are rounded. A piece 100 long on rows 10 to 13 with 400 pixels gives
        // centre (400 + 9200) / 800 = 12 and thickness (50 + 400) / 100 = 4. Ink of less than half
        // the length gives thickness 0.
        return {int((ink + weighted) / (2 * ink)), int((lengths / 2 + ink) / lengths)};
    }

private:
    int64_t ink = 0, lengths = 0, weighted = 0;
};

// A component of the mask and the page's ink under it, turned so that its ruling runs from start to end
struct MaskPart {
    Rect box;      // in the mask
    CcrObject ink; // in the page image's frame
};

std::vector<MaskPart> partsOf(const Bitmap& mask, const ReductionShifts& shifts) {
    std::vector<MaskPart> parts;
    if (!mask) return parts;
    const BitmapMargins& margins = mask.margins;
    for (const CcrComponent& part : Ccr_CreateFromBitmap(mask, {.keepsRuns = true}).components) {
        const int left = part.left - margins.left, top = part.top - margins.top;
        // The mask's margins are taken off the runs, as they are off the box, so that both refer
        // to the same place on the page.
        const RegionPlacement place{shifts.x, shifts.y, -margins.left, -margins.top};
        parts.push_back({{left, top, left + part.width - 1, top + part.height - 1},
                         Ccr_CreateWithContext(Eng_PageImage(), part.runs, place, {})});
    }
    return parts;
}

constexpr int leastSlimness = 5;

void recordVertical(const MaskPart& part, const ReductionShifts& shifts) {
    const PageGeometry& page = Eng_Page();
    StraightInk ink;
    for (const CcrComponent& piece : part.ink.components) {
        const int left = piece.left - Eng_PageImage().margins.left;
        // Multiplying by the other direction's resolution compares true lengths. At 200 dpi across
        // and 100 down, a piece 10 wide must be more than 25 high. Others, such as letters
        // touching the line, do not count.
        if (piece.width * page.yDpi * leastSlimness < piece.height * page.xDpi)
            ink.add(piece.height, left, left + piece.width - 1, piece.pixels);
    }
    const LineMeasure line = ink.measure((part.box.left + part.box.right) / 2 << shifts.x);
    // The ruling ends in the middle of the last mask row: with a shift of 2, row 30 gives 120 + 2
    // = 122.
    const int bottom = (part.box.bottom << shifts.y) + (1 << shifts.y) / 2;
    Eng_AddVerticalRuling(part.box.top << shifts.y, bottom, line.centre, line.thickness);
}

void recordHorizontal(const MaskPart& part, const ReductionShifts& shifts) {
    const PageGeometry& page = Eng_Page();
    StraightInk ink;
    for (const CcrComponent& piece : part.ink.components) {
        const int top = piece.top - Eng_PageImage().margins.top;
        if (piece.height * page.xDpi * leastSlimness < piece.width * page.yDpi)
            ink.add(piece.width, top, top + piece.height - 1, piece.pixels);
    }
    const LineMeasure line = ink.measure((part.box.top + part.box.bottom) / 2 << shifts.y);
    const int right = (part.box.right << shifts.x) + (1 << shifts.x) / 2;
    // Ink too sparse for a thickness of 1 makes no horizontal ruling.
    if (line.thickness) Eng_AddHorizontalRuling(part.box.left << shifts.x, right, line.centre, line.thickness);
}

} // namespace

// Replaces all earlier rulings. The result counts components of the masks, including horizontal
// ones that were too thin to be recorded.
int Pg_RecordRulings(const RulingMasks& rulings, const ReductionShifts& shifts) {
    Eng_FreeRulings();
    const std::vector<MaskPart> vertical = partsOf(rulings.vertical, shifts);
    const std::vector<MaskPart> horizontal = partsOf(rulings.horizontal, shifts);
    for (const MaskPart& part : vertical) recordVertical(part, shifts);
    for (const MaskPart& part : horizontal) recordHorizontal(part, shifts);
    return int(vertical.size() + horizontal.size());
}

Bitmap takeCrossings(RulingMasks& rulings) {
    constexpr int leastLength = 8;
    // In the mask of vertical rulings, a run across of 8 pixels or more, with gaps of up to 3
    // closed, is a crossing and no part of an upright line. The horizontal mask is treated
    // likewise, turned by a quarter, with gaps of up to 2.
    Bitmap crossings = openedH(closedH(rulings.vertical, 4), leastLength);
    remove(rulings.vertical, crossings);
    const Bitmap upright = openedV(closedV(rulings.horizontal, 3), leastLength);
    remove(rulings.horizontal, upright);
    add(crossings, upright);
    return crossings;
}
