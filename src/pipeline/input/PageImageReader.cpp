/*
 * Moves rows from a coding-specific reader into the page bitmap, one strip at a time. The first
 * call makes the reader and a row buffer, which progress carries to later calls together with the
 * counts. When the stream runs short, the call returns Ok with the counts unchanged, and the next
 * one resumes that row.
 */
#include "pipeline/input/PageImageReader.h"

#include "engine/EngineResult.h"
#include "imaging/PixelWords.h"
#include "pipeline/input/ImageKind.h"
#include "pipeline/input/RowReader.h"

#include <algorithm>
#include <vector>

struct PageImageCarry {
    std::unique_ptr<RowReader> reader;
    std::vector<uint8_t> row; // the one that is being read
};

namespace {

std::unique_ptr<RowReader> readerOf(const PageImageFormat& format, const Bitmap& page) {
    switch (format.kind) {
    case ImageKind::FaxRowsAtBytes:
    case ImageKind::FaxTagged:
    case ImageKind::FaxOneDimensional:
    case ImageKind::FaxOneDimensional2:
    // Up to half of the page's rows may be damaged.
    case ImageKind::FaxTwoDimensional: return Fax_Begin(format.kind, page.width, page.height / 2, format.lowBitFirst);
    case ImageKind::PlainRows:
    case ImageKind::PlainRows2:
    case ImageKind::RowsUpwards: return plainRows(format.lowBitFirst);
    case ImageKind::PackBits: return packBitsRows();
    case ImageKind::Pcx: return pcxRows();
    default: return nullptr;
    }
}

void storeRow(const std::vector<uint8_t>& row, Bitmap& page, int y) {
    const int bytes = std::min(int(row.size()), bytesForPixels(page.width));
    std::copy_n(row.begin(), bytes, page.row(y));
    // Clears the bits beyond the width. For 10 pixels, 0xFF00 >> 2 ends in 0xC0, which keeps two
    // bits of the second byte. A shorter stream row does not reach that byte.
    if (page.width % 8 && bytes == bytesForPixels(page.width)) page.row(y)[bytes - 1] &= 0xFF00 >> page.width % 8;
}

} // namespace

int Pg_ReadPageImage(Bitmap& page, const PageImageFormat& format, PageImageProgress& progress, const IoCallbacks& io) {
    if (!progress.carry) {
        const bool isFax = format.kind <= ImageKind::FaxTwoDimensional;
        const int rowBytes = isFax ? bytesForPixels(page.width) : format.rowBytes;
        progress.carry = std::make_shared<PageImageCarry>(readerOf(format, page), std::vector<uint8_t>(rowBytes));
    }
    PageImageCarry& carry = *progress.carry;
    // An unknown kind leaves an empty reader in the carry, so later calls fail too.
    if (!carry.reader) return Result::BadImageData;
    while (progress.rowsStored < page.height && progress.rowsLeftInStrip > 0) {
        const RowEnd end = carry.reader->readRow(carry.row, progress.bytesOfRow, io);
        if (end == RowEnd::Bad) return Result::BadImageData;
        if (end == RowEnd::Waiting) return Result::Ok;
        storeRow(carry.row, page,
                 format.kind == ImageKind::RowsUpwards ? page.height - 1 - progress.rowsStored : progress.rowsStored);
        progress.rowsStored++;
        progress.rowsLeftInStrip--;
        progress.bytesOfRow = 0;
    }
    // Reached only between rows, never while one is waiting.
    if (progress.rowsLeftInStrip == 0) carry.reader->startStrip();
    return Result::Ok;
}
