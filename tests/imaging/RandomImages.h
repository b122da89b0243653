/*
 * Makes random bitmaps and runs operations on them beside a slow reference that works on one byte
 * per pixel. RandomImages varies both the contents and the memory layout, PixelGrid holds the
 * pixels free of any layout, and compareWithPixels brings them together. Seeds are fixed by
 * default, so a failure comes back with the same images on the next run.
 */
#pragma once

// Random bitmaps in every layout, and plain pixel grids to check operations against.

#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>
#include <string>

// Pixels one by one; outside is blank.
struct PixelGrid {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;

    // The vector starts with zeros, so a new grid is blank. One factor is widened to size_t before
    // multiplying, so the product is not computed in int.
    PixelGrid(int width, int height) : width(width), height(height), pixels(size_t(width) * height) {}
    explicit PixelGrid(const Bitmap& bitmap) : PixelGrid(bitmap.width, bitmap.height) {
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) pixels[size_t(y) * width + x] = Bm_TestPixel(bitmap, x, y);
    }
    bool operator()(int x, int y) const {
        return x >= 0 && y >= 0 && x < width && y < height && pixels[size_t(y) * width + x];
    }
    // Unlike reading, writing has no range check: x and y must lie inside the grid.
    void set(int x, int y, bool ink) { pixels[size_t(y) * width + x] = ink; }
    // Compares the sizes as well as the pixels.
    bool operator==(const PixelGrid&) const = default;
};

// Fills a new grid, so the function may read an older grid of the same image without seeing
// half-made results.
inline PixelGrid gridOf(int width, int height, const std::function<bool(int x, int y)>& pixel) {
    PixelGrid grid(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) grid.set(x, y, pixel(x, y));
    return grid;
}

// gtest prints grids with this when a comparison fails. Output stops after 40 rows and 200
// columns, while the first line gives the full size.
inline std::ostream& operator<<(std::ostream& out, const PixelGrid& grid) {
    out << grid.width << " x " << grid.height << '\n';
    for (int y = 0; y < grid.height && y < 40; ++y, out << '\n')
        for (int x = 0; x < grid.width && x < 200; ++x) out << (grid(x, y) ? '#' : '.');
    return out;
}

// A bitmap, or a view into a block that ends exactly where its frame ends, so that a sanitizer sees every step beyond.
struct TestBitmap {
    std::vector<uint8_t> block;
    Bitmap bitmap;
};

class RandomImages {
public:
    explicit RandomImages(unsigned seed = 1) : random(seed) {}

    // Gives 0 to largest, both included. largest must not be negative, as -1 would lead to a
    // division by zero.
    int upTo(int largest) { return int(random() % (largest + 1)); }

    TestBitmap blank(int width, int height) {
        // Half of the images have the default margins and half have none, and independently of
        // that half own their memory and half are views.
        BitmapMargins margins = upTo(1) ? BitmapMargins{} : BitmapMargins{0, 0, 0, 0};
        TestBitmap image;
        if (upTo(1)) {
            image.bitmap = Bm_Create(width, height, margins);
            return image;
        }
        // Margins count in bits here, and the width is rounded up to whole 32-bit words: 33 pixels
        // without margins take 64 bits, or 8 bytes.
        int bytesPerRow = (margins.left + (width + 31) / 32 * 32 + margins.right) / 8;
        image.block.resize(size_t(bytesPerRow) * (margins.top + height + margins.bottom));
        // The view points into block. Moving a vector keeps its buffer, so the view stays valid
        // when the image is returned, but block must live as long as the bitmap is used.
        image.bitmap = Bm_NewView(width, height, margins, image.block.data());
        return image;
    }

    // Noise of any density, or blots, in which longer runs and larger components appear.
    TestBitmap any(int width, int height) {
        TestBitmap image = blank(width, height);
        int density = upTo(4);
        if (upTo(1)) {
            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                    if (upTo(4) < density) Bm_SetBitRange(image.bitmap.row(y), x, x);
            return image;
        }
        // Rectangles of up to 13 by 7 pixels, cut at the edges and free to overlap. Their number
        // grows with the area: 200 by 20 pixels get 67.
        for (int blots = 1 + width * height / 60; blots > 0; --blots) {
            int x = upTo(width - 1), y = upTo(height - 1), right = std::min(x + upTo(12), width - 1);
            for (int bottom = std::min(y + upTo(6), height - 1); y <= bottom; ++y)
                Bm_SetBitRange(image.bitmap.row(y), x, right);
        }
        return image;
    }

private:
    std::mt19937 random;
};

// Nothing may ever appear around the image.
inline bool marginsAreBlank(const Bitmap& bitmap) {
    // Walks over the whole frame in its own coordinates. This takes in the margins and also the
    // padding bits between the width and the end of the row.
    for (int y = 0; y < bitmap.frameRows; ++y)
        for (int x = 0; x < bitmap.bytesPerRow * 8; ++x) {
            int column = x - bitmap.margins.left, row = y - bitmap.margins.top;
            bool inside = column >= 0 && column < bitmap.width && row >= 0 && row < bitmap.height;
            if (!inside && Bm_TestBitRaw(bitmap, x, y)) return false;
        }
    return true;
}

// Runs an operation with random images of widths from 1 to 200 into another image, and in place, and compares each
// result with what the reference gives.
inline void compareWithPixels(const std::string& name, const std::function<void(const Bitmap&, Bitmap&)>& operation,
                              const std::function<PixelGrid(const PixelGrid&)>& reference, bool worksInPlace = true) {
    RandomImages images;
    for (int width = 1; width <= 200; ++width) {
        int height = 1 + images.upTo(20);
        // The destination starts with ink of its own, and often in another layout than the source,
        // so an operation that leaves some pixels unwritten is noticed.
        TestBitmap source = images.any(width, height), destination = images.any(width, height);
        // The reference is worked out before the operation runs, because the second call below
        // overwrites the source.
        PixelGrid before(source.bitmap), wanted = reference(before);
        operation(source.bitmap, destination.bitmap);
        ASSERT_EQ(PixelGrid(destination.bitmap), wanted) << name << " of\n" << before;
        ASSERT_TRUE(marginsAreBlank(destination.bitmap)) << name << ", width " << width;
        // This has to hold before the source is used again, or the in-place result would be
        // compared with an answer for other pixels.
        ASSERT_EQ(PixelGrid(source.bitmap), before) << name << " changed its source, width " << width;
        if (!worksInPlace) continue;
        operation(source.bitmap, source.bitmap);
        ASSERT_EQ(PixelGrid(source.bitmap), wanted) << name << " in place, of\n" << before;
        ASSERT_TRUE(marginsAreBlank(source.bitmap)) << name << " in place, width " << width;
    }
}
