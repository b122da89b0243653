/*
 * Lays out, allocates and copies bitmaps, and makes views of memory that belongs to others.
 * frameFor works out the geometry, allocate takes the frame from the single imageStorage, and
 * PoolDeleter gives it back there. New images go through Bm_Create, which clears the whole frame;
 * only the cloning of an owned bitmap skips that, because it overwrites every byte. A view has
 * data but no storage, so destroying it frees nothing.
 */
#include "imaging/bitmap/BitmapCreation.h"

#include "imaging/ImageStorage.h"
#include "imaging/PixelWords.h"

#include <algorithm>
#include <utility>

ImageStorage& imageStorage() {
    // Being constinit, the storage is ready before any constructor of a static object runs, so
    // such an object can already create bitmaps.
    static constinit ImageStorage storage{[](size_t size) { return ::operator new(size); },
                                          [](void* block) { ::operator delete(block); }};
    return storage;
}

void PoolDeleter::operator()(uint8_t* storage) const { imageStorage().giveBack(storage); }

Bitmap::Bitmap(Bitmap&& other) noexcept { *this = std::move(other); }

Bitmap& Bitmap::operator=(Bitmap&& other) noexcept {
    if (this == &other) return *this;
    // If this bitmap owned a frame, the assignment gives it back through PoolDeleter.
    storage = std::move(other.storage);
    data = std::exchange(other.data, nullptr);
    width = std::exchange(other.width, 0);
    height = std::exchange(other.height, 0);
    bytesPerRow = std::exchange(other.bytesPerRow, 0);
    frameRows = std::exchange(other.frameRows, 0);
    margins = std::exchange(other.margins, {});
    return *this;
}

namespace {

// The geometry alone; no frame for refused arguments.
Bitmap frameFor(int width, int height, const BitmapMargins& margins, int widthStep) {
    Bitmap bitmap;
    // The empty bitmap returned here has 0 bytes per row, which Bm_Create and Bm_NewView take as a
    // refusal.
    if (margins.left % 32 != 0 || margins.right % 32 != 0) return bitmap;
    bitmap.width = width;
    bitmap.height = height;
    bitmap.margins = margins;
    // The step rounds the width alone, not the margins. Width 70 with margins of 32 gives 32 + 128
    // + 32 bits, or 24 bytes, at step 64, but 32 + 96 + 32 bits, or 20 bytes, at step 32.
    bitmap.bytesPerRow = (margins.left + (width + widthStep - 1) / widthStep * widthStep + margins.right) / 8;
    bitmap.frameRows = margins.top + height + margins.bottom;
    return bitmap;
}

size_t sizeOf(const Bitmap& frame) { return size_t(frame.frameRows) * frame.bytesPerRow; }

void allocate(Bitmap& frame) {
    frame.storage.reset(static_cast<uint8_t*>(imageStorage().take(sizeOf(frame))));
    frame.data = frame.storage.get();
}

void copyRows(const uint8_t* from, ptrdiff_t fromBytes, Bitmap& to, int height) {
    for (int y = 0; y < height; ++y) {
        uint8_t* row = to.row(y);
        std::memcpy(row, from + y * fromBytes, bytesForPixels(to.width));
        // The source's last byte may hold other pixels after the width. For width 10 the mask is
        // 0xC0, which keeps columns 8 and 9.
        if (to.width % 8 != 0) row[to.width / 8] &= 0xFF << (8 - to.width % 8);
    }
}

}

Bitmap Bm_Create(int width, int height, const BitmapMargins& margins) {
    Bitmap bitmap = frameFor(width, height, margins, pixelsPerWord);
    // Negative sizes need their own test, since the margins can hide them: width -10 with the
    // default margins still gives 8 bytes per row.
    if (width < 0 || height < 0 || bitmap.bytesPerRow <= 0 || bitmap.frameRows <= 0) return {};
    allocate(bitmap);
    std::memset(bitmap.data, 0, sizeOf(bitmap));
    return bitmap;
}

Bitmap Bm_CreateForBox(const Box& box) {
    if (box.bottom < box.top || box.right < box.left) return Bm_Create(0, 0);
    return Bm_Create(box.right - box.left + 1, box.bottom - box.top + 1);
}

Bitmap Bm_Clone(const Bitmap& source, bool copy) {
    if (!source) return {};
    if (!copy) return Bm_Create(source.width, source.height, source.margins);
    if (!source.storage) // it may lie among other pixels
        return Bm_NewFromRows(source.width, source.height, source.margins, source.row(0), source.bytesPerRow);
    // A bitmap with storage was itself laid out at step 64, so both frames have equal rows and one
    // copy takes the margins along.
    Bitmap clone = frameFor(source.width, source.height, source.margins, pixelsPerWord);
    allocate(clone);
    std::memcpy(clone.data, source.data, sizeOf(clone));
    return clone;
}

Bitmap Bm_NewFromRows(int width, int height, const BitmapMargins& margins, const uint8_t* rows, ptrdiff_t rowBytes) {
    Bitmap bitmap = Bm_Create(width, height, margins);
    if (bitmap) copyRows(rows, rowBytes, bitmap, height);
    return bitmap;
}

Bitmap Bm_NewFromRegion(const Bitmap& source, int x, int y, int w, int h, const BitmapMargins& margins) {
    if (!source || x < 0 || y < 0 || w <= 0 || h <= 0) return {};
    // Column x of the source ends up at column x % 8 of the region. With x 10 and w 10, bytes 1
    // and 2 are taken, and the region is 16 wide.
    int firstByte = x / 8, lastByte = (x + w - 1) / 8;
    Bitmap region = Bm_Create((lastByte - firstByte + 1) * 8, h, margins);
    // Stops at the source's last byte. For a region that starts beyond it the count is 0 or less,
    // and the region stays blank.
    int byteCount = std::min(lastByte + 1, bytesForPixels(source.width)) - firstByte;
    if (!region || byteCount <= 0) return region;
    for (int row = 0; row < h && y + row < source.height; ++row)
        std::memcpy(region.row(row), source.row(y + row) + firstByte, byteCount);
    return region;
}

Bitmap Bm_NewView(int width, int height, const BitmapMargins& margins, uint8_t* frame) {
    Bitmap view = frameFor(width, height, margins, 32);
    if (width < 0 || height < 0 || view.bytesPerRow <= 0 || view.frameRows <= 0 || !frame) return {};
    view.data = frame;
    return view;
}

Bitmap Bm_NewBandView(const Bitmap& parent, int firstFrameRow, int rowCount) {
    if (!parent || firstFrameRow < 0 || rowCount <= 0 || firstFrameRow + rowCount > parent.frameRows) return {};
    Bitmap band;
    band.data = parent.data + ptrdiff_t(firstFrameRow) * parent.bytesPerRow;
    band.width = parent.width;
    band.bytesPerRow = parent.bytesPerRow;
    band.frameRows = rowCount;
    band.margins = parent.margins;
    // How many rows of the band lie in the parent's top margin; negative when the band starts
    // below it, hence the clamp. With a top margin of 32, a band from frame row 20 has 12 such
    // rows, which round down to 0 and count as image.
    int above = parent.margins.top - firstFrameRow;
    int below = firstFrameRow + rowCount - parent.margins.top - parent.height;
    band.margins.top = std::clamp(above, 0, rowCount) / 32 * 32;
    band.margins.bottom = std::clamp(below, 0, rowCount) / 32 * 32;
    band.height = rowCount - band.margins.top - band.margins.bottom;
    return band;
}
