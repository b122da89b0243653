#pragma once

// Takes the rows of a page image out of a byte stream.

#include "engine/IoCallbacks.h"
#include "imaging/bitmap/Bitmap.h"

#include <memory>

struct PageImageFormat {
    int kind;         // ImageKind
    int rowBytes;     // of a row in the stream; what exceeds the image's width is dropped
    int rowsPerStrip; // 0: no strips
    bool lowBitFirst;
};

struct PageImageCarry; // what a reader remembers between two calls

// How far an image is read. A new image starts with {}.
struct PageImageProgress {
    int rowsStored = 0, bytesOfRow = 0; // bytesOfRow: of the row that is not complete yet
    int rowsLeftInStrip = 0;            // at 0 the reader stops; the caller sets it for the next strip
    std::shared_ptr<PageImageCarry> carry;
};

// Stores rows until the strip or the image is full, or the stream gives nothing more. 0, or Result::BadImageData.
int Pg_ReadPageImage(Bitmap& page, const PageImageFormat&, PageImageProgress&, const IoCallbacks&);
