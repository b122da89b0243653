/*
 * Ties bitmaps to the extraction of connected components and to the painting of runs. The
 * extracting functions wrap the rows of the bitmap, set up a source with a window or a mask and
 * let Frag_ExtractComponents append what it finds.
 */
#include "fragments/BitmapFragments.h"

#include "fragments/FragmentMeasures.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/runs/RunPainting.h"

void Bm_ExtractAllFragments(const Bitmap& bitmap, OCR::FragmentContainer& fragments, int connectivity, ScanMode mode,
                            const FragmentFilter& filter) {
    const Box all = wholeOf(bitmap);
    // A bitmap without columns adds no fragments.
    if (bitmap.width > 0) Bm_ExtractFragmentsInBox(bitmap, all, fragments, connectivity, mode, filter);
}

void Bm_ExtractFragmentsInBox(const Bitmap& bitmap, const Box& box, OCR::FragmentContainer& fragments, int connectivity,
                              ScanMode mode, const FragmentFilter& filter) {
    // The source keeps a pointer to this object, so it has to live until the extraction is over.
    SpanAllocator image{imageRows(bitmap)};
    FragmentSource source;
    Frag_InitSource(source, image, connectivity);
    Frag_SetScanWindow(source, box, 0, 0);
    Frag_ExtractComponents(source, fragments, mode, filter);
}

void Bm_ExtractFragments(const Bitmap& bitmap, const RunList& mask, const MaskPlacement& placement,
                         OCR::FragmentContainer& fragments, int connectivity, ScanMode mode,
                         const FragmentFilter& filter) {
    SpanAllocator image{imageRows(bitmap)};
    FragmentSource source;
    Frag_InitSource(source, image, connectivity);
    // Shares ownership with an empty pointer, so it points to the mask but never deletes it. The
    // mask must outlive the source, which ends with this function.
    const std::shared_ptr<const RunList> borrowed(std::shared_ptr<const RunList>{}, &mask);
    Frag_SetSourceBitmap(source, borrowed, placement.columnShift, placement.rowShift, placement.columnOffset,
                         placement.rowOffset);
    Frag_ExtractComponents(source, fragments, mode, filter);
}

int Bm_PaintFragment(const FragmentRecord& fragment, Bitmap& bitmap, Point origin) {
    return Pg_PaintObjectRuns(Frag_GetRuns(fragment), bitmap, origin.x, origin.y, 0, 0);
}
