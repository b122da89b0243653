#pragma once

// A 1-bit image with blank margins around it. A row is bytes, the leftmost pixel in the top bit, 1 is black.

#include "imaging/rects/Box.h"

#include <cstddef>
#include <cstdint>
#include <memory>

// Gives image storage back to the pool that it came from.
struct PoolDeleter {
    void operator()(uint8_t* storage) const;
};

// Left and right are multiples of 32.
struct BitmapMargins {
    int top = 32, bottom = 32, left = 32, right = 32;
};

// An image without its margins.
struct ImageRows {
    uint8_t* first;
    ptrdiff_t bytesPerRow;
    int width, height;
};

struct ImagePart {
    ImagePart(const ImageRows& whole) : image(whole), box(wholeOf(whole)) {}
    ImagePart(const ImageRows& image, const Box& part) : image(image), box(part) {}
    ImageRows image;
    Box box;
};

// A value that moves. It is false when it holds no image, as after a creator refused its arguments.
struct Bitmap {
    std::unique_ptr<uint8_t[], PoolDeleter> storage; // none in a view
    uint8_t* data = nullptr;                         // frame row 0
    int width = 0, height = 0, bytesPerRow = 0, frameRows = 0;
    BitmapMargins margins;
    Bitmap() = default;
    Bitmap(Bitmap&&) noexcept;
    Bitmap& operator=(Bitmap&&) noexcept; // leave the source empty
    explicit operator bool() const { return data; }
    uint8_t* row(int y) const { return data + ptrdiff_t(margins.top + y) * bytesPerRow + margins.left / 8; }
};
