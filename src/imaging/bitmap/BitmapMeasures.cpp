/*
 * Lists and measures the ink runs of whole bitmaps, and makes copies without the short ones.
 * Across, runs are extracted row by row and the long ones drawn into a blank clone; down, an
 * opening with an element one column wide does the same.
 */
#include "imaging/bitmap/BitmapMeasures.h"

#include "imaging/ImageStatus.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/Morphology.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/runs/RunExtraction.h"

namespace {

using RunHistogramFunction = int(const ImagePart&, std::span<uint32_t>, const RunHistogramOptions&);

int wholeHistogram(RunHistogramFunction* measure, const Bitmap& bitmap, std::span<uint32_t> histogram,
                   const RunHistogramOptions& options) {
    const int result = measure(imageRows(bitmap), histogram, options);
    return result == IpResult::Done ? 0 : int(ImageStatus::Refused);
}

}

int Bm_ToRunList(const Bitmap& bitmap, RunList& list) {
    list = {bitmap.height, 0, {}, {0}};
    list.rowIndex.reserve(bitmap.height + 1);
    for (int y = 0; y < bitmap.height; y++) {
        Ip_AllRuns2(bitmap.row(y), 0, bitmap.width - 1, 0, list.runs);
        // Noting the total after each row makes the runs of row y those from rowIndex[y] up to,
        // but not including, rowIndex[y + 1].
        list.rowIndex.push_back(int(list.runs.size()));
    }
    // Without ink the height and row index set above are dropped too.
    if (list.runs.empty()) list = {};
    return 0;
}

int Bm_RunHistogram(const Bitmap& bitmap, std::span<uint32_t> histogram, const RunHistogramOptions& options) {
    return wholeHistogram(Ip_RunHistogram, bitmap, histogram, options);
}

int Bm_RunHistogram2(const Bitmap& bitmap, std::span<uint32_t> histogram, const RunHistogramOptions& options) {
    return wholeHistogram(Ip_RunHistogram2, bitmap, histogram, options);
}

Bitmap Bm_DropShortRunsH(const Bitmap& source, int length) {
    Bitmap kept = Bm_Clone(source, false);
    RowRuns runs;
    // No run is longer than the width, so from that length on the clone stays blank.
    for (int y = 0; length < source.width && y < kept.height; y++) {
        runs.clear();
        Ip_AllRuns2(source.row(y), 0, source.width - 1, 0, runs);
        // The difference is one less than the run's pixels: with length 3, columns 5 to 8 stay and
        // 5 to 7 go.
        for (const ColumnSpan& run : runs)
            if (run.last - run.first >= length) Bm_SetBitRange(kept.row(y), run.first, run.last);
    }
    return kept;
}

Bitmap Bm_DropShortRunsV(const Bitmap& source, int length) {
    Bitmap kept = Bm_Clone(source, false);
    // The element is one pixel longer than length, so runs of exactly that length vanish here too.
    if (length < source.height) Bm_Open(source, kept, blockElement(1, length + 1));
    return kept;
}
