/*
 * Fills short blank gaps in rows and columns, and shortens or lengthens runs at their right ends.
 * With blank outside, filling is a closing with a line one pixel longer than the longest gap to
 * fill. With ink outside, or with a line too long for the row closing, rows are filled by walking
 * their runs; columns then get an opening of the inverted image.
 */
#include "imaging/runs/RunSmoothing.h"

#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/LineMorphology.h"
#include "imaging/bitmap/Morphology.h"
#include "imaging/bitmap/RasterOperations.h"
#include "imaging/bitmap/RowLines.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/runs/RunExtraction.h"

#include <algorithm>

namespace {

void fillGapsInRow(uint8_t* row, int width, int maximumGap, Outside outside) {
    int gap = 0; // its first column
    // With ink outside, the left edge acts as the end of a run, so that a gap at column 0 can be
    // filled.
    bool isBetweenInk = outside == Outside::Ink;
    const auto fillUpTo = [&](int end) {
        if (isBetweenInk && end - gap <= maximumGap) Bm_SetBitRange(row, gap, end - 1);
    };
    // With maximumGap 2 and runs 0 to 3 and 6 to 9, gap is 4 when the second run is found; 6 - 4
    // is not above 2, so columns 4 and 5 are set.
    forEachRun(row, width, [&](int first, int last) {
        fillUpTo(first);
        gap = last + 1;
        isBetweenInk = true;
    });
    if (outside == Outside::Ink) fillUpTo(width);
}

void copyUnlessSame(const Bitmap& source, Bitmap& destination) {
    if (source.data != destination.data) Bm_CopyWords(source, destination);
}

}

int Bm_FilterRunsH(const Bitmap& source, Bitmap& destination, int maximumGap, Outside outside) {
    if (outside == Outside::Blank && maximumGap < LineRow::longestLine)
        return Bm_CloseLineH(source, destination, maximumGap + 1);
    copyUnlessSame(source, destination);
    for (int y = 0; y < destination.height; ++y)
        fillGapsInRow(destination.row(y), destination.width, maximumGap, outside);
    return 0;
}

int Bm_FilterRunsV(const Bitmap& source, Bitmap& destination, int maximumGap, Outside outside) {
    // A gap cannot exceed the height, so a larger maximum changes nothing; a negative one leaves
    // an element of a single pixel.
    const Strel longerThanGap = blockElement(1, std::clamp(maximumGap, 0, source.height) + 1);
    if (outside == Outside::Blank) return Bm_Close(source, destination, longerThanGap);
    Bm_RasterOp(source, destination, RasterCode::Not); // longer white runs stay
    Bm_Open(destination, destination, longerThanGap);
    Bm_RasterOp(destination, destination, RasterCode::Not);
    return 0;
}

int Bm_ErodeRunsH(const Bitmap& source, Bitmap& destination, int k) {
    copyUnlessSame(source, destination);
    for (int y = 0; y < destination.height; ++y) {
        uint8_t* row = destination.row(y);
        forEachRun(row, destination.width, [&](int first, int last) {
            // With k = 3 the run 10 to 15 is cleared from 14 on and keeps four of its six pixels;
            // a run of exactly 3 is cleared from its first column.
            bool isLongEnough = last - first + 1 > k;
            Bm_ClearBitRange(row, isLongEnough ? last - k + 2 : first, last);
        });
    }
    return 0;
}

int Bm_DilateRunsH(const Bitmap& source, Bitmap& destination, int k) {
    int height = std::min(source.height, destination.height), lastColumn = destination.width - 1;
    RowRuns runs; // all of a row's, before one of them grows over the others
    for (int y = 0; y < height; ++y) {
        runs.clear();
        Ip_AllRuns2(source.row(y), 0, source.width - 1, 0, runs);
        for (const ColumnSpan& run : runs)
            Bm_SetBitRange(destination.row(y), run.first, std::min(run.last + k - 1, lastColumn));
    }
    return 0;
}
