#include "classify/templates/CharFeatures.h"
#include "imaging/bitmap/RasterShaping.h"

#include <algorithm>
#include <cstdlib>

namespace {

struct RowSpan {
    int ink = 0, width = 0; // width: from the first ink column to the last
    bool isSolid() const { return ink == width; }
};

std::vector<RowSpan> Cls_RowSpans(const ByteRaster& raster, int rows) {
    std::vector<RowSpan> spans(rows);
    for (int y = 0; y < rows; ++y) {
        const uint8_t* row = raster.row(y);
        int first = -1;
        for (int x = 0; x < raster.width; ++x) {
            if (!row[x]) continue;
            if (first < 0) first = x;
            ++spans[y].ink;
            spans[y].width = x - first + 1;
        }
    }
    return spans;
}

// The ink must change noticeably near the narrowest row: an even taper is no neck.
bool isMarkedNeck(const std::vector<RowSpan>& rows, int narrowest, int begin, int end) {
    int largestChange = 0;
    for (int y = std::max(begin, narrowest - 3) + 1; y < std::min(end, narrowest + 3); ++y)
        largestChange = std::max(largestChange, std::abs(rows[y].ink - rows[y - 1].ink));
    return 100 * largestChange / rows[narrowest].width >= 20;
}

// The first row below the neck, or 0.
int Cls_FindNeckRow(const std::vector<RowSpan>& rows, int begin, int end) {
    for (int y = begin; y < end; ++y)
        if (rows[y].ink == 0) return y;

    int narrowest = begin, neck = begin;
    for (int y = begin; y < end; ++y) {
        const bool isNarrow = y == begin || rows[y].width < rows[y - 1].width || rows[y].width == rows[narrowest].width;
        if (!isNarrow) continue;
        narrowest = y;
        if (y + 1 < end && rows[y + 1].width > rows[y].width) neck = y;
    }
    if (neck == begin || !isMarkedNeck(rows, narrowest, begin, end)) return 0;
    return rows[neck].isSolid() && !rows[neck - 1].isSolid() ? neck : neck + 1;
}

}

std::optional<ByteRaster> Cls_TrimCharRaster(const ByteRaster& raster) {
    const int begin = 12 * raster.height / 100, end = raster.height / 2;
    const int cut = Cls_FindNeckRow(Cls_RowSpans(raster, end), begin, end);
    if (cut == 0) return std::nullopt;

    ByteRaster top = blankRaster(raster.width, cut);
    Blob_PasteRaster(raster, top, 0, 0);
    int topRow, leftColumn;
    if (!Blob_CropRaster(top, topRow, leftColumn)) return std::nullopt;
    return top;
}
