/*
 * Turns the part of the page that belongs to a region into an image, coded strip by strip. The
 * constructor fixes the output size and the grey factor; after that each call of encodeStrip()
 * codes the next rows and moves nextRow_ on, so strips come out in order, once each. Both ways of
 * coding take their ink from inkOfRow(), which cuts the page row with the region's own runs. Black
 * and white is scaled run by run, while grey is painted into a bitmap and reduced by a whole
 * factor.
 */
#include "output/images/ZoneImage.h"

#include "engine/ImagePools.h"
#include "engine/PageGeometry.h"
#include "engine/RegionObject.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/runs/RunListOperations.h"
#include "imaging/scaling/GreyReduction.h"
#include "output/images/RowCoder.h"
#include "pipeline/PipelineHooks.h"

#include <algorithm>

namespace {

// A negative wish means the page's own resolution. The limits give way to the page: on a page of
// 30 dpi a wish of 35 stays 35, though it is below the lowest.
int outputDpi(int wanted, int ofPage) {
    constexpr int lowest = 50, highest = 600;
    if (wanted < 0) return ofPage;
    if (wanted < std::min(lowest, ofPage)) return lowest;
    return wanted > std::max(highest, ofPage) ? highest : wanted;
}

int scaledSize(int size, int percent, int dpi, int ofPage) {
    // 64 bits, since size times percent times dpi can pass the range of int. 1000 pixels at 50
    // percent and 200 dpi, from a page of 400 dpi, give 250.
    return std::max(int(int64_t(size) * percent * dpi / (int64_t(ofPage) * 100)), 1);
}

// The columns of a scaled row that show a run. Each shows one column of the source, both ends show the ends.
ColumnSpan scaledRun(ColumnSpan run, int width, int sourceWidth) {
    // Target column x shows source column x * sourceSteps / steps, rounded down; the first bound
    // is thus rounded up. From 9 columns to 5, a run 2 to 4 becomes 1 to 2, while a run 3 to 3
    // becomes 2 to 1: no target column shows it. A run at the right edge is set to the last
    // column, as the formula could pass it when enlarging.
    const int64_t steps = std::max(width - 1, 1), sourceSteps = std::max(sourceWidth - 1, 1);
    return {int((run.first * steps + sourceSteps - 1) / sourceSteps),
            run.last + 1 < sourceWidth ? int(((run.last + 1) * steps - 1) / sourceSteps) : width - 1};
}

// Parts of one stroke that touch are one run.
void appendJoined(RowRuns& runs, ColumnSpan run) {
    // scaledRun() gives such a reversed run for ink that falls between the columns shown. Runs
    // have to arrive from left to right, as only the last one is looked at.
    if (run.first > run.last) return;
    if (!runs.empty() && runs.back().last + 1 >= run.first)
        runs.back().last = run.last;
    else
        runs.push_back(run);
}

}

std::optional<ZoneImage> EncodeRegionImage(int handle, std::optional<int> coding) {
    const RegionObject* object = Obj_At(handle);
    // The label map is built before the region's runs are asked for; if that fails there is no
    // image.
    if (!object || !Eng_Page().rows.first || Pg_BuildObjectLabelMap() != 0) return std::nullopt;
    ObjectArea area = Pg_GetObjectRunSet(handle);
    if (!area.runs || area.runs->runs.empty()) return std::nullopt;
    return ZoneImage(*object, std::move(area), coding.value_or(object->imageCoding));
}

ZoneImage::ZoneImage(const RegionObject& object, ObjectArea area, int coding)
    : area_(std::move(area)), box_(object.outline.box), coding_(coding), stripRows_(std::max(object.stripRows, 1)) {
    constexpr int greyDepth = 4, leastScale = 20, mostScale = 500;
    const PageGeometry& page = Eng_Page();
    const int scale = std::clamp(object.imageScale, leastScale, mostScale);
    const int xDpi = outputDpi(object.imageXDpi, page.xDpi), yDpi = outputDpi(object.imageYDpi, page.yDpi);
    width_ = scaledSize(sourceWidth(), scale, xDpi, page.xDpi);
    height_ = scaledSize(sourceHeight(), scale, yDpi, page.yDpi);
    // Black and white is finished here and keeps a factor of 0. Grey replaces both sizes: a page
    // of 300 dpi at 75 gives factor 4, used across and down, and the object's scale has no part in
    // it.
    if (object.imageDepth != greyDepth) return;
    greyFactor_ = std::max(page.xDpi / xDpi, 1);
    width_ = std::max(sourceWidth() / greyFactor_, 1);
    height_ = std::max(sourceHeight() / greyFactor_, 1);
}

std::string ZoneImage::encodeStrip() {
    std::string coded;
    // The last strip may be shorter. Once nextRow_ has reached the height, nothing is added and
    // the empty string tells the caller to stop.
    const int end = std::min(nextRow_ + stripRows_, height_);
    if (nextRow_ < end) greyFactor_ ? addGrey(end, coded) : addBlackAndWhite(end, coded);
    nextRow_ = end;
    return coded;
}

void ZoneImage::addBlackAndWhite(int end, std::string& coded) const {
    // A new coder for each strip, so that no state of the rows before is carried over.
    const auto coder = newRowCoder(coding_, width_, coded);
    coder->startStrip();
    for (int y = nextRow_; y < end; y++) {
        const int64_t steps = std::max(height_ - 1, 1);
        // The first and last rows show those of the source. From 200 rows to 100, row 50 shows 50
        // * 199 / 99 = 100.
        RowRuns ink = inkOfRow(int(y * int64_t(sourceHeight() - 1) / steps));
        if (width_ != sourceWidth()) {
            RowRuns scaled;
            for (const ColumnSpan& run : ink) appendJoined(scaled, scaledRun(run, width_, sourceWidth()));
            ink = std::move(scaled);
        }
        coder->addRow(ink);
    }
    coder->endStrip();
}

// Other factors than those of the image library leave it white.
void ZoneImage::addGrey(int end, std::string& coded) const {
    const ImageLevelScope level(ImageLevel::Step);
    // Two samples share a byte; an odd width leaves half of the last byte over.
    const int rows = end - nextRow_, rowBytes = (width_ + 1) / 2;
    Bitmap source = Bm_Create(sourceWidth(), rows * greyFactor_);
    for (int y = 0; y < source.height; y++)
        for (const ColumnSpan& run : inkOfRow(nextRow_ * greyFactor_ + y))
            Bm_SetBitRange(source.row(y), run.first, run.last);
    std::vector<uint8_t> grey(size_t(rowBytes) * size_t(rows), 0xFF);
    const ImageRows destination{grey.data(), rowBytes, width_, rows};
    switch (greyFactor_) {
    case 2: Ip_ScaleGrey42(destination, imageRows(source)); break;
    case 4: Ip_ScaleGrey44(destination, imageRows(source)); break;
    case 8: Ip_ScaleGrey48(destination, imageRows(source)); break;
    }
    for (int y = 0; y < rows; y++) {
        const std::span row(grey.data() + y * rowBytes, size_t(rowBytes));
        // Grey knows packed and plain rows; with a fax coding chosen, the rows come out plain.
        if (coding_ == ImageCoding::PackBits)
            packBits(row, coded);
        else
            coded.append(row.begin(), row.end());
    }
}

RowRuns ZoneImage::inkOfRow(int zoneRow) const {
    RowRuns ink;
    const ImageRows& page = Eng_Page().rows;
    const int row = box_.top + zoneRow;
    // The box may reach beyond the page; such rows stay white.
    if (row < 0 || row >= page.height) return ink;
    // One row of the area's runs stands for 1 << rowShift page rows: with a shift of 2, page rows
    // 8 to 11 share row 2.
    for (const ColumnSpan& part : runsOfRow(*area_.runs, row >> area_.rowShift)) {
        RowRuns inkOfPart;
        Ip_AllRuns2(page.first + row * page.bytesPerRow, std::max({part.first, box_.left, 0}),
                    std::min({part.last, box_.right, page.width - 1}), -box_.left, inkOfPart);
        // Ink that crosses from one part into a touching one was cut in two above and is joined
        // again.
        for (const ColumnSpan& run : inkOfPart) appendJoined(ink, run);
    }
    return ink;
}
