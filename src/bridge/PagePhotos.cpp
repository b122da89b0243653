#include "bridge/PagePhotos.h"

#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitRow.h"
#include "pagetext/PageTextModel.h"

#include <algorithm>

using namespace hostara;

namespace {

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

// How often the dots of a row turn from black to white and back, in per cent of their number. Greys do so at nearly
// every dot, print and paper hardly ever.
int64_t greyness(const BitImage& scan, const PixelRect& part) {
    int64_t changes = 0;
    for (int y = part.top; y < part.bottom; ++y)
        for (int x = part.left + 1; x < part.right; ++x) changes += isDot(scan, x, y) != isDot(scan, x - 1, y);
    return 100 * changes / std::max(int64_t(part.right - part.left) * (part.bottom - part.top), int64_t(1));
}

int64_t percentOfInk(const BitImage& scan, const PixelRect& part) {
    int64_t black = 0;
    for (int y = part.top; y < part.bottom; ++y)
        for (int x = part.left; x < part.right; ++x) black += isInk(scan, x, y);
    return 100 * black / std::max(int64_t(part.right - part.left) * (part.bottom - part.top), int64_t(1));
}

// Drawings are mostly white.
bool isPhoto(const BitImage& scan, const PixelRect& part) {
    return percentOfInk(scan, part) >= 30 && greyness(scan, part) > 20;
}

// White paper, and black along two sides or more
bool liesOnDarkBed(const BitImage& scan) {
    const int width = scan.width, height = scan.height, rim = std::min(width, height) / 25;
    const PixelRect sides[] = {
        {0, 0, width, rim}, {0, height - rim, width, height}, {0, 0, rim, height}, {width - rim, 0, width, height}};
    return std::ranges::count_if(sides, [&](const PixelRect& side) { return percentOfInk(scan, side) > 50; }) >= 2 &&
           percentOfInk(scan, {width / 3, height / 3, 2 * width / 3, 2 * height / 3}) < 25;
}

bool reachesTwoEdges(const PixelRect& part, const BitImage& scan) {
    const int rim = std::min(scan.width, scan.height) / 25;
    return (part.left < rim) + (part.top < rim) + (part.right > scan.width - rim) + (part.bottom > scan.height - rim) >=
           2;
}

PixelRect onScan(const Box& box, const BitImage& scan, const PagePreparation& preparation) {
    const int lowered = rowsLowered((box.left + box.right) / 2, preparation);
    const auto column = [&](int x) { return std::clamp(x / preparation.across, 0, scan.width); };
    const auto row = [&](int y) { return std::clamp((y - lowered) / preparation.down, 0, scan.height); };
    return {column(box.left), row(box.top), column(box.right + 1), row(box.bottom + 1)};
}

PixelRect withPaleParts(PixelRect photo, const BitImage& scan) {
    constexpr int step = 8; // as high as the pattern of the dots
    const auto goesOn = [&](const PixelRect& next) { return greyness(scan, next) > 10; };
    auto& [left, top, right, bottom] = photo;
    while (top >= step && goesOn({left, top - step, right, top})) top -= step;
    while (bottom + step <= scan.height && goesOn({left, bottom, right, bottom + step})) bottom += step;
    while (left >= step && goesOn({left - step, top, left, bottom})) left -= step;
    while (right + step <= scan.width && goesOn({right, top, right + step, bottom})) right += step;
    return photo;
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

}

void leaveOutScannerBed(const BitImage& scan, const PagePreparation& preparation) {
    std::deque<ZoneEntry>& pictures = Out_PageModel().zoneEntries;
    if (pictures.empty() || !liesOnDarkBed(scan)) return;
    std::erase_if(pictures, [&](const ZoneEntry& picture) {
        const RegionObject* region = Obj_At(picture.objectId);
        return region && reachesTwoEdges(onScan(region->outline.box, scan, preparation), scan);
    });
}

std::vector<Photo> showPhotos(BitImage& scan, const PagePreparation& preparation) {
    std::vector<Photo> photos;
    for (const int handle : Obj_Handles(Select::Picture)) {
        const Box& box = Obj_At(handle)->outline.box;
        const PixelRect part = onScan(box, scan, preparation);
        const bool isDrawing = Obj_At(handle)->type == ObjectType::Drawing;
        if (isDrawing) showOnEnginePage(box, scan, isInk, preparation); // the engine took notes of music out of it
        if (isDrawing || !isPhoto(scan, part)) continue;
        photos.push_back({{box.left, box.top, box.right + 1, box.bottom + 1}, withPaleParts(part, scan)});
        showOnEnginePage(box, scan, isDot, preparation);
    }
    for (const auto& [found, whole] : photos)
        for (int y = whole.top; y < whole.bottom; ++y)
            for (int x = whole.left; x < whole.right; ++x)
                setPixel(&scan.rows[startOfRow(scan, y)], x, isDot(scan, x, y));
    return photos;
}
