/*
 * Changes the page image itself, by inverting it, wholly or under a mask, or by doubling its rows
 * or columns.
 */
#include "pipeline/wholepage/PageImageChanges.h"

#include "engine/ImagePools.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/ReducedMask.h"
#include "pipeline/PipelineHooks.h"

int Pg_InvertPageImage() {
    Bm_RasterOp(Eng_PageImage(), Eng_PageImage(), RasterCode::Not);
    return 0;
}

void Pg_XorMaskIntoPageImage(const Bitmap& mask, int columnShift, int rowShift) {
    Bm_CombineReducedMask(Eng_PageImage(), mask, columnShift, rowShift, RasterCode::Xor);
}

void Pg_DoubleRowsInPlace() {
    const ImageLevelScope level(ImageLevel::Engine);
    Eng_SetPageImage(doubledRows(Eng_PageImage(), 2 * Eng_PageImage().height));
    // The label map has the size and shifts of the old page, so it is made anew, which also
    // deletes the internal objects.
    Pg_InitPageDescriptor();
}

void Pg_DoubleColumnsInPlace() {
    const ImageLevelScope level(ImageLevel::Engine);
    Eng_SetPageImage(doubledColumns(Eng_PageImage(), 2 * Eng_PageImage().width));
    Pg_InitPageDescriptor();
}
