/*
 * Finds areas of solid ink, such as dark panels with light print, at the middle scale. Spots that
 * are solid in both directions serve as seeds, from which blocks grow through the ink that white
 * corridors do not cut off. What is left is then limited to dark ground and to the ink given. An
 * empty bitmap means that there are no such blocks.
 */
#include "pipeline/lightprint/DarkBlocks.h"

#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/runs/RunSmoothing.h"
#include "imaging/scaling/Scaling.h"
#include "pipeline/rulings/RulingMasks.h"
#include "pipeline/wholepage/PageReduction.h"

namespace {

// As wide as the ground beside the figures on a small disc
Bitmap solidSpots(const Bitmap& solid, int inch) { return openedV(openedH(solid, inch / 16), inch / 16); }

} // namespace

// Two halvings with Or leave a column white only if all four beneath it were white. The length
// therefore counts in steps of four large columns: 18 stands for 72. The result has half the size
// of the large image in both directions.
Bitmap whiteCorridorsH(const Bitmap& large, int length, RasterCode halving) {
    const Bitmap half = halvedColumns(large, RasterCode::Or);
    const Bitmap corridors = openedH(inverted(halvedColumns(half, RasterCode::Or)), length);
    return halvedRows(doubledColumns(corridors, half.width), halving);
}

Bitmap whiteCorridorsV(const Bitmap& large, int length, RasterCode halving) {
    const Bitmap half = halvedRows(large, RasterCode::Or);
    const Bitmap corridors = openedV(inverted(halvedRows(half, RasterCode::Or)), length);
    return halvedColumns(doubledRows(corridors, half.height), halving);
}

Bitmap solidInkLarge(const Bitmap& page, const ReductionShifts& shifts) {
    return reducedToLarge(page, shifts, {3, 3, 4});
}

Bitmap solidInkMiddle(const Bitmap& page, const ReductionShifts& shifts) {
    // With a shift of 1 the large version is halved instead of reducing the page directly.
    // Otherwise the horizontal shift alone picks the reduction.
    if (shifts.x == 1 || shifts.y == 1) return halved(solidInkLarge(page, shifts), 2);
    Bitmap solid = Pg_CreateLevelBitmap(1);
    if (shifts.x == 4)
        Bm_ThreshReduce16(page, solid, 3, 3, 2, 2);
    else if (shifts.x == 3)
        Bm_ThreshReduce8(page, solid, 3, 2, 2);
    else
        Bm_ThreshReduce4(page, solid, 2, 2);
    return solid;
}

Bitmap findDarkBlocks(const Bitmap& large, const Bitmap& ink, const Bitmap& zones, const ReductionShifts& shifts) {
    const int inchX = Eng_Page().xDpi >> shifts.x, inchY = Eng_Page().yDpi >> shifts.y;
    const Bitmap solid = solidInkMiddle(Eng_PageImage(), shifts), seeds = solidSpots(solid, inchX);
    if (Bm_IsEmpty(seeds)) return {}; // as on most pages

    // Half an inch and longer
    const Bitmap corridors =
        united(whiteCorridorsH(large, inchX / 4, RasterCode::Or), whiteCorridorsV(large, inchY / 4, RasterCode::Or));
    // White runs as close above and below low bars as between the parts of a panel.
    const Bitmap bars = chosenPieces(solid, [=](const FoundComponent& piece) { return piece.height < inchY / 4; });
    const Bitmap white = without(closed(corridors, fixedElement(FixedElement::Square4)), bars);
    // Taking the corridors out of the ink cuts blocks off from print beyond them, so that growing
    // from the seeds stops there.
    Bitmap print = without(halved(large, 2), white);
    if (zones) print = common(print, zones);
    const Bitmap blocks = connectedTo(seeds, print, FillMode::Connected8);
    if (Bm_IsEmpty(blocks)) return {};
    // Rulings that hang on a dark ground are none of it, nor is what they frame.
    const Bitmap ground = joinedH(opened(solid, fixedElement(FixedElement::Square3)), 4 * inchX);
    // Opening the ground wears off its edges. The dilation wins back a rim, and the ink keeps it
    // from spreading over white.
    return common(dilated(common(blocks, ground), fixedElement(FixedElement::Square3)), ink);
}
