#include "classify/templates/CharFeatures.h"
#include "classify/templates/ConcavityProfile.h"
#include "classify/templates/LetterOutlines.h"
#include "classify/templates/RasterNormaliser.h"
#include "imaging/bitmap/RasterShaping.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

constexpr int directions = 8, zonesAcross = 3;
constexpr int lengthFeature = directions * zonesAcross * zonesAcross;
constexpr int smallestSide = 3;
constexpr int noDirection = -1;

// 0 is to the right, then anticlockwise.
int directionOf(int dx, int dy) {
    static constexpr int bySigns[3][3] = {{3, 2, 1}, {4, noDirection, 0}, {5, 6, 7}};
    if (std::abs(dx) > 2 || std::abs(dy) > 2) return noDirection;
    return bySigns[(dy > 0) - (dy < 0) + 1][(dx > 0) - (dx < 0) + 1];
}

// One of the three columns or rows of zones. It follows the outline only when that moves its way, so that a stroke
// along a border counts for one zone.
class ZoneTrack {
public:
    ZoneTrack(int size, int start) : starts{0, size / 3, 2 * size / 3} {
        while (zone < 2 && start >= starts[zone + 1]) ++zone;
    }
    void follow(int position, int moved) {
        if (moved > 0 && zone < 2 && position >= starts[zone + 1]) ++zone;
        if (moved < 0 && position < starts[zone]) --zone;
    }
    int current() const { return zone; }

private:
    int starts[zonesAcross], zone = 0;
};

using DirectionCounts = std::array<int, lengthFeature>;

void countDirections(const std::vector<Point>& outline, const ByteRaster& raster, DirectionCounts& counts) {
    const size_t count = outline.size(), reach = count > 2 ? 2 : 1;
    ZoneTrack column(raster.width, outline[0].x), row(raster.height, outline[0].y);
    for (size_t i = 0; i < count; ++i) {
        const Point from = outline[i], to = outline[i + reach < count ? i + reach : i + reach - count];
        const int dx = to.x - from.x, dy = to.y - from.y, direction = directionOf(dx, dy);
        if (direction != noDirection)
            ++counts[(row.current() * zonesAcross + column.current()) * directions + direction];
        column.follow(from.x, dx);
        row.follow(from.y, dy);
    }
}

bool Cls_OutlineFeatures(const ByteRaster& raster, CharFeatureVector& features) {
    const OutlineSet set = Cls_TraceOutlines(raster);
    if (set.pointCount == 0) return false;

    DirectionCounts counts{};
    for (const std::vector<Point>& outline : set.outlines) countDirections(outline, raster, counts);
    const int highest = *std::max_element(counts.begin(), counts.end());
    const float scale = highest ? 255.0f / float(highest) : 0;
    for (int i = 0; i < lengthFeature; ++i) features[i] = uint8_t(float(counts[i]) * scale);

    const float length = float(set.pointCount) / float(2 * raster.height);
    features[lengthFeature] = length < 5 ? uint8_t(51 * length + 0.5f) : 255;
    return true;
}

ByteRaster paddedTo(int width, int height, const ByteRaster& raster) {
    ByteRaster padded = blankRaster(width, height);
    Blob_PasteRaster(raster, padded, (width - raster.width) / 2, (height - raster.height) / 2);
    return padded;
}

// Outlines need a few pixels to go round, and the profiles a shape that is not a mere line.
bool hasUsableSize(const ByteRaster& raster) {
    return std::min(raster.width, raster.height) >= smallestSide && raster.width <= 1000 * raster.height &&
           raster.height <= 10000 * raster.width;
}

ByteRaster withUsableSize(const ByteRaster& raster) {
    const int smaller = std::min(raster.width, raster.height);
    ByteRaster usable = raster;
    if (smaller < smallestSide) {
        const int factor = std::max(2, (smallestSide + smaller - 1) / smaller);
        usable = blankRaster(factor * raster.width, factor * raster.height);
        Rn_Scale(raster, usable);
    }
    if (usable.width > 1000 * usable.height) return paddedTo(usable.width, int(usable.width / 0.8), usable);
    if (usable.height > 10000 * usable.width) return paddedTo(int(0.8 * usable.height), usable.height, usable);
    return usable;
}

}

bool Cls_ComputeCharFeatures(const ByteRaster& raster, CharFeatureVector& features) {
    features.fill(0);
    if (raster.width < 1 || raster.height < 1) return false;
    ByteRaster changed;
    if (!hasUsableSize(raster)) changed = withUsableSize(raster);
    const ByteRaster& usable = hasUsableSize(raster) ? raster : changed;
    if (!Cls_OutlineFeatures(usable, features)) return false;

    const std::array<float, profileBins> depths = Cls_EdgeProfiles(usable);
    for (int i = 0; i < profileBins; ++i)
        features[lengthFeature + 1 + i] = depths[i] >= 1 ? 255 : uint8_t(depths[i] * 255 + 0.5f);
    return true;
}
