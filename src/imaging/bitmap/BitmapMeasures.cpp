#include "imaging/bitmap/BitmapMeasures.h"

#include "imaging/ImageStatus.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/runs/RunExtraction.h"
#include "imaging/runs/VerticalRuns.h"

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
        list.rowIndex.push_back(int(list.runs.size()));
    }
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
    for (int y = 0; kept && y < source.height; y++) {
        runs.clear();
        Ip_AllRuns2(source.row(y), 0, source.width - 1, 0, runs);
        for (const ColumnSpan& run : runs)
            if (run.last - run.first >= length) Bm_SetBitRange(kept.row(y), run.first, run.last);
    }
    return kept;
}

Bitmap Bm_DropShortRunsV(const Bitmap& source, int length) {
    Bitmap kept = Bm_Clone(source, true);
    if (!kept) return kept;
    forEachVerticalRun(imageRows(source), allColumns(source.width), 0, source.height - 1, [&](const VerticalRun& run) {
        if (!run.isInk || run.lastRow - run.firstRow >= length) return;
        for (int y = run.firstRow; y <= run.lastRow; y++) kept.row(y)[run.column / 8] &= ~(0x80 >> run.column % 8);
    });
    return kept;
}
