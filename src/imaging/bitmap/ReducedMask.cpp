/*
 * Applies a coarse mask to a bitmap without enlarging the whole mask. Each mask row is turned into
 * runs, the runs are widened into one row of bytes at the bitmap's scale, and that row is combined
 * with all the bitmap rows its block covers. Bitmap rows below the mask are not visited.
 */
#include "imaging/bitmap/ReducedMask.h"

#include "imaging/bitmap/BitRow.h"
#include "imaging/runs/RunExtraction.h"

#include <algorithm>
#include <vector>

namespace {

template<class Combine>
void combineRows(Bitmap& bitmap, int firstRow, int endRow, const std::vector<uint8_t>& bytes, Combine&& combine) {
    for (int y = firstRow; y < endRow; y++) {
        uint8_t* row = bitmap.row(y);
        for (size_t i = 0; i < bytes.size(); i++) row[i] = combine(row[i], bytes[i]);
    }
}

// Any code other than Xor and AndNot is taken as And.
void combineRows(Bitmap& bitmap, int firstRow, int endRow, const std::vector<uint8_t>& bytes, RasterCode code) {
    if (code == RasterCode::Xor)
        combineRows(bitmap, firstRow, endRow, bytes, [](uint8_t a, uint8_t b) { return a ^ b; });
    else if (code == RasterCode::AndNot)
        combineRows(bitmap, firstRow, endRow, bytes, [](uint8_t a, uint8_t b) { return a & ~b; });
    else
        combineRows(bitmap, firstRow, endRow, bytes, [](uint8_t a, uint8_t b) { return a & b; });
}

}

void Bm_CombineReducedMask(Bitmap& bitmap, const Bitmap& mask, int columnShift, int rowShift, RasterCode code) {
    const int blockWidth = 1 << columnShift, blockHeight = 1 << rowShift;
    // The product is formed in 64 bits because a wide mask with a large shift could exceed an int.
    const int width = int(std::min<int64_t>(bitmap.width, int64_t(mask.width) * blockWidth));
    std::vector<uint8_t> expanded;
    RowRuns runs;
    for (int row = 0; row < mask.height && row * blockHeight < bitmap.height; row++) {
        runs.clear();
        Ip_AllRuns2(mask.row(row), 0, (width - 1) / blockWidth, 0, runs);
        // A blank mask row changes nothing under Xor and AndNot, but And must still clear its
        // block.
        if (runs.empty() && code != RasterCode::And) continue;
        expanded.assign((bitmap.width + 7) / 8, 0);
        for (const ColumnSpan& run : runs)
            Bm_SetBitRange(expanded.data(), run.first * blockWidth, std::min((run.last + 1) * blockWidth, width) - 1);
        // Ink to the right of the mask makes And keep those pixels. Under the other codes blank
        // does the same.
        if (code == RasterCode::And) Bm_SetBitRange(expanded.data(), width, bitmap.width - 1);
        combineRows(bitmap, row * blockHeight, std::min((row + 1) * blockHeight, bitmap.height), expanded, code);
    }
}
