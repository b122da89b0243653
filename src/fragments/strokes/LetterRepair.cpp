/*
 * Mends letters from which a stroke was cut, then splits the mended image into connected pieces
 * and appends those that are high enough. The image passed in is itself changed.
 */
#include "fragments/strokes/LetterRepair.h"

#include "fragments/BitmapFragments.h"
#include "fragments/FragmentMarks.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"

void Dk_RepairCharacterInk(const FragmentRecord& fragment, Bitmap& rest, int gap, int lowestPiece,
                           OCR::FragmentContainer& letters) {
    const Point corner{fragment.box.left, fragment.box.top};
    Bitmap whole = blankLike(rest);
    Bm_PaintFragment(fragment, whole, corner);
    // Closing also fills white that was never ink; what it has in common with the whole fragment
    // is only ink that was there.
    add(rest, common(closedV(rest, gap), whole));

    SpanAllocator image{imageRows(rest)};
    FragmentSource source;
    Frag_InitSource(source, image, fragment.eightConnected ? Connectivity::Eight : Connectivity::Four);
    Frag_SetScanWindow(source, wholeOf(rest), corner.x, corner.y);
    Frag_ExtractComponents(source, letters, ScanMode::WithRuns, [=](FragmentRecord& piece) {
        // Zero drops the piece.
        if (Box_Height(piece.box) < lowestPiece) return 0U;
        piece.sizeClass = SizeClass::FreedFromStroke;
        return unsigned(Extract::Keep);
    });
}
