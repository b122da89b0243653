/*
 * Finds solid cores in the dense image and grows them into areas through the printed one.
 * Pg_SegmentPageMasks first drops thin lines, so that they do not lead from a core into other
 * print, then picks the pieces of print that the cores touch: from an opened print if the settings
 * are strong, else from compactPrint. Gaps are closed after that, and the result is doubled in
 * size.
 */
#include "pipeline/pictures/PictureMask.h"

#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/DirectionalFill.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"

#include <algorithm>

namespace {

// The parts of long lines that are one pixel thin
Bitmap thinLines(const Bitmap& print, const PassSettings& settings) {
    const Bitmap lines = united(openedH(print, settings.across(10)), openedV(print, settings.down(10)));
    return without(lines, opened(print, fixedElement(FixedElement::Square2)));
}

// The print without what stands alone and without the white between columns and paragraphs
Bitmap compactPrint(const Bitmap& print, const PassSettings& settings) {
    // At least 2, as an opening by 1 would remove nothing.
    const int shortestLine = std::max(settings.across(2), 2);
    Bitmap lines = openedH(print, shortestLine);
    Bitmap blocks = connectedTo(openedV(lines, settings.down(3)), lines, FillMode::Connected8);
    add(blocks, Bm_DropShortRunsV(print, settings.down(10)));
    // A quarter of the image caps both lengths, so that white can still part the blocks of a small
    // one.
    const Bitmap white = longRuns(inverted(blocks), std::min(settings.across(40), print.width / 4),
                                  std::min(settings.down(30), print.height / 4));
    return without(closed(blocks, fixedElement(FixedElement::Square3)), white);
}

Bitmap withFilledCorners(const Bitmap& areas) {
    Bitmap filled = blankLike(areas);
    Bm_DirectionalFill(areas, filled, 3, 2, FillSteps::All, 1);
    return filled;
}

} // namespace

Bitmap Pg_SegmentPageMasks(const Bitmap& dense, const Bitmap& printed, const PassSettings& settings,
                           bool fillsCorners) {
    const Bitmap cores = erodedV(erodedH(dense, settings.across(5)), settings.down(5));
    if (Bm_IsEmpty(cores)) return {};
    const Bitmap print = without(printed, thinLines(printed, settings));
    const Bitmap areas = settings.isStrong
                             ? connectedTo(cores, opened(print, *settings.smallestPrint), FillMode::Connected4)
                             : connectedTo(cores, compactPrint(print, settings), FillMode::Connected8);
    // Corridors are measured before the closing and cut out after it, for the closing could bridge
    // them.
    const Bitmap corridors = longRuns(inverted(areas), areas.width / 2, areas.height / 2);
    const Bitmap whole = without(closedByBlock(areas, settings.across(5), settings.down(5)), corridors);
    return fillsCorners ? doubled(withFilledCorners(whole)) : doubled(whole);
}
