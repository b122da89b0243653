#include "bridge/PagePhotos.h"

#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxUnion.h"
#include "output/records/PixelsToTenths.h"
#include "pagetext/PageTextModel.h"
#include "pipeline/pictures/FixedPageObjects.h"

#include <algorithm>
#include <optional>
#include <vector>

using namespace hostara;

namespace {

constexpr int dotPattern = 8; // pixels after which the dots of a grey repeat
constexpr int greynessOfPhoto = 20, greynessOfPalePart = 4, greynessOfPaper = 2; // see greyness

struct Photo {
    int region; // its handle
    PixelRect onScan;
};

size_t startOfRow(const BitImage& image, int y) { return size_t(y) * size_t(image.bytesPerRow); }

bool isInk(const BitImage& scan, int x, int y) { return Bm_TestBit(&scan.rows[startOfRow(scan, y)], x); }

// A scan in black and white has its greys in dots already.
bool isDot(const BitImage& scan, int x, int y) {
    return Bm_TestBit(&(scan.dots.empty() ? scan.rows : scan.dots)[startOfRow(scan, y)], x);
}

void setPixel(uint8_t* row, int x, bool isBlack) {
    Bm_ClearBitRange(row, x, x);
    if (isBlack) Bm_SetBit(row, x);
}

int64_t areaOf(const PixelRect& part) { return int64_t(part.right - part.left) * (part.bottom - part.top); }

// How often the dots of a row turn from black to white and back, in per cent of their number. Greys do so at nearly
// every dot, print and paper hardly ever.
int64_t greyness(const BitImage& scan, const PixelRect& part) {
    int64_t changes = 0;
    for (int y = part.top; y < part.bottom; ++y)
        for (int x = part.left + 1; x < part.right; ++x) changes += isDot(scan, x, y) != isDot(scan, x - 1, y);
    return 100 * changes / std::max(areaOf(part), int64_t(1));
}

int64_t percentOfInk(const BitImage& scan, const PixelRect& part) {
    int64_t black = 0;
    for (int y = part.top; y < part.bottom; ++y)
        for (int x = part.left; x < part.right; ++x) black += isInk(scan, x, y);
    return 100 * black / std::max(areaOf(part), int64_t(1));
}

// A dark photo has white dots all over its black. Solid black has none.
bool isDarkPhoto(const BitImage& scan, const PixelRect& part) {
    int64_t black = 0, white = 0;
    for (int y = part.top; y < part.bottom; ++y)
        for (int x = part.left; x < part.right; ++x) {
            if (!isInk(scan, x, y)) continue;
            ++black;
            white += !isDot(scan, x, y);
        }
    return 50 * white > black && percentOfInk(scan, part) > 75;
}

// White paper, and black along two sides or more
bool liesOnDarkBed(const BitImage& scan) {
    const int width = scan.width, height = scan.height, rim = std::min(width, height) / 25;
    const PixelRect sides[] = {
        {0, 0, width, rim}, {0, height - rim, width, height}, {0, 0, rim, height}, {width - rim, 0, width, height}};
    return std::ranges::count_if(sides, [&](const PixelRect& side) { return percentOfInk(scan, side) > 50; }) >= 2 &&
           percentOfInk(scan, {width / 3, height / 3, 2 * width / 3, 2 * height / 3}) < 25;
}

bool reachesCorner(const PixelRect& part, const BitImage& scan) {
    const int rim = std::min(scan.width, scan.height) / 25;
    return (part.left < rim || part.right > scan.width - rim) && (part.top < rim || part.bottom > scan.height - rim);
}

// What the edges of the paper and the marks for its cutter leave in a corner of the page
bool isEmptyMargin(const PixelRect& part, const BitImage& scan) {
    return std::min(part.right - part.left, part.bottom - part.top) < scan.xDpi && percentOfInk(scan, part) < 3;
}

bool hasDots(const BitImage& scan, const PixelRect& part) {
    for (int y = part.top; y < part.bottom; ++y)
        for (int x = part.left; x < part.right; ++x)
            if (isDot(scan, x, y)) return true;
    return false;
}

// Without what is blank at its sides
template<class Test> PixelRect trimmed(PixelRect part, Test isBlank) {
    constexpr int step = dotPattern;
    auto& [left, top, right, bottom] = part;
    while (left + step < right && isBlank({left, top, left + step, bottom})) left += step;
    while (left + step < right && isBlank({right - step, top, right, bottom})) right -= step;
    while (top + step < bottom && isBlank({left, top, right, top + step})) top += step;
    while (top + step < bottom && isBlank({left, bottom - step, right, bottom})) bottom -= step;
    return part;
}

PixelRect onScan(const Box& box, const BitImage& scan, const PagePreparation& preparation) {
    const int lowered = rowsLowered((box.left + box.right) / 2, preparation);
    const auto column = [&](int x) { return std::clamp(x / preparation.across, 0, scan.width); };
    const auto row = [&](int y) { return std::clamp((y - lowered) / preparation.down, 0, scan.height); };
    return {column(box.left), row(box.top), column(box.right + 1), row(box.bottom + 1)};
}

Box onEnginePage(const PixelRect& part, const PagePreparation& preparation) {
    const int lowered = rowsLowered((part.left + part.right) / 2 * preparation.across, preparation);
    return clipped({.left = part.left * preparation.across,
                    .top = part.top * preparation.down + lowered,
                    .right = part.right * preparation.across - 1,
                    .bottom = part.bottom * preparation.down + lowered - 1},
                   wholeOf(Eng_PageImage()));
}

PixelRect withPaleParts(PixelRect photo, const BitImage& scan) {
    constexpr int step = dotPattern;
    const auto goesOn = [&](const PixelRect& next) { return greyness(scan, next) > greynessOfPalePart; };
    auto& [left, top, right, bottom] = photo;
    while (top >= step && goesOn({left, top - step, right, top})) top -= step;
    while (bottom + step <= scan.height && goesOn({left, bottom, right, bottom + step})) bottom += step;
    while (left >= step && goesOn({left - step, top, left, bottom})) left -= step;
    while (right + step <= scan.width && goesOn({right, top, right + step, bottom})) right += step;
    return photo;
}

// A caption may stand close to one side.
bool liesOnWhitePaper(const PixelRect& photo, const BitImage& scan, bool mayReachEdges) {
    const auto& [left, top, right, bottom] = photo;
    constexpr int near = dotPattern, far = 2 * dotPattern;
    const PixelRect sides[] = {{left, top - far, right, top - near},
                               {left, bottom + near, right, bottom + far},
                               {left - far, top, left - near, bottom},
                               {right + near, top, right + far, bottom}};
    return std::ranges::count_if(sides, [&](const PixelRect& side) {
               const bool isOnScan =
                   side.left >= 0 && side.top >= 0 && side.right <= scan.width && side.bottom <= scan.height;
               return isOnScan ? greyness(scan, side) < greynessOfPaper : mayReachEdges;
           }) >= 3;
}

// On grey paper drawings have greys, too, but they are mostly white in black and white.
std::optional<PixelRect> photoAt(const PixelRect& place, const BitImage& scan) {
    const PixelRect part =
        trimmed(place, [&](const PixelRect& side) { return greyness(scan, side) < greynessOfPaper; });
    if (greyness(scan, part) <= greynessOfPhoto && !isDarkPhoto(scan, part)) return {};
    const PixelRect whole = withPaleParts(part, scan);
    const bool isLittleMore = 3 * areaOf(whole) < 4 * areaOf(part); // grey paper and a scanner's bed are much more
    if (liesOnWhitePaper(whole, scan, isLittleMore)) return whole;
    return percentOfInk(scan, part) >= 30 ? std::optional(part) : std::nullopt;
}

void showOnEnginePage(const Box& box, const BitImage& scan, bool (*isBlack)(const BitImage&, int x, int y),
                      const PagePreparation& preparation) {
    const Bitmap& page = Eng_PageImage();
    for (int x = std::max(box.left, 0); x <= std::min(box.right, page.width - 1); ++x) {
        const int column = std::min(x / preparation.across, scan.width - 1), lowered = rowsLowered(x, preparation);
        for (int y = std::max(box.top, 0); y <= std::min(box.bottom, page.height - 1); ++y) {
            const int row = std::clamp((y - lowered) / preparation.down, 0, scan.height - 1);
            setPixel(page.row(y), x, isBlack(scan, column, row));
        }
    }
}

void showOnScan(const PixelRect& photo, BitImage& scan) {
    for (int y = photo.top; y < photo.bottom; ++y)
        for (int x = photo.left; x < photo.right; ++x) setPixel(&scan.rows[startOfRow(scan, y)], x, isDot(scan, x, y));
}

// Its image is to have greys again: dots of one size beat against those of a printer or a screen.
void makePhotoOf(ZoneEntry& picture, const Box& box) {
    constexpr int bitsPerGrey = 4, dotsPerGrey = 4 /*across and down*/, leastDpi = 200;
    const Outline outline{.rects = {box}};
    // Dots that passed for letters would cover parts of it.
    const AttrEntry aboveText{.id = ObjectAttribute::Stacking, .value = highestHandle};
    Obj_SetAttrs(picture.objectId, {&aboveText, 1}, &outline);
    picture.box = tenthsOf(box);
    if (Eng_Page().xDpi < leastDpi) return;
    RegionObject& region = *Obj_At(picture.objectId);
    region.imageDepth = bitsPerGrey;
    region.imageXDpi = Eng_Page().xDpi / dotsPerGrey;
}

// Also the regions go, as they would cover the pictures that lie within them.
template<class Test> void leaveOutPictures(Test isUnwanted) {
    std::erase_if(Out_PageModel().zoneEntries, [&](const ZoneEntry& picture) {
        const RegionObject* region = Obj_At(picture.objectId);
        if (!region || !isUnwanted(*region)) return false;
        Obj_DeleteOne(picture.objectId);
        return true;
    });
}

}

PixelRect placeOnScan(const ZoneEntry& picture, const BitImage& scan, const PagePreparation& preparation) {
    const RegionObject* region = Obj_At(picture.objectId);
    const auto isBlank = [&](const PixelRect& side) { return !hasDots(scan, side); };
    return region ? trimmed(onScan(region->outline.box, scan, preparation), isBlank) : PixelRect{};
}

void leaveOutScannerBed(const BitImage& scan, const PagePreparation& preparation) {
    if (Out_PageModel().zoneEntries.empty()) return;
    const bool isOnDarkBed = liesOnDarkBed(scan);
    leaveOutPictures([&](const RegionObject& region) {
        const PixelRect part = onScan(region.outline.box, scan, preparation);
        return reachesCorner(part, scan) && (isOnDarkBed || isEmptyMargin(part, scan));
    });
}

void showPhotos(BitImage& scan, const PagePreparation& preparation) {
    Obj_Delete(FixedObject::Junctions); // strokes of drawings and dots of photos pass for rulings, too
    std::vector<Photo> photos;
    const auto liesInPhoto = [&](const RegionObject& region) {
        const PixelRect part = onScan(region.outline.box, scan, preparation);
        const int x = (part.left + part.right) / 2, y = (part.top + part.bottom) / 2;
        return std::ranges::any_of(photos, [=](const Photo& photo) { return photo.onScan.contains(x, y); });
    };
    for (ZoneEntry& picture : Out_PageModel().zoneEntries) {
        const RegionObject* region = Obj_At(picture.objectId);
        if (!region || liesInPhoto(*region)) continue;
        const PixelRect part = placeOnScan(picture, scan, preparation);
        if (const std::optional<PixelRect> photo = photoAt(part, scan)) {
            photos.push_back({picture.objectId, *photo});
            makePhotoOf(picture, onEnginePage(*photo, preparation));
        } else {
            // What was mended for reading, or taken out as notes of music are, is there again.
            showOnEnginePage(region->outline.box, scan, isInk, preparation);
            picture.box = tenthsOf(onEnginePage(part, preparation));
        }
    }
    // In black and white a photo falls into its dark parts.
    leaveOutPictures([&](const RegionObject& region) {
        return !std::ranges::count(photos, region.handle, &Photo::region) && liesInPhoto(region);
    });
    for (const Photo& photo : photos) {
        showOnEnginePage(onEnginePage(photo.onScan, preparation), scan, isDot, preparation);
        showOnScan(photo.onScan, scan);
    }
}
