#pragma once

// Black and white rows as coded bytes, for documents and for hosts.

#include "imaging/runs/RunExtraction.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace ImageCoding {
enum {
    FaxRowsAtBytes = 1, // one-dimensional, every row from a new byte on, no end-of-line codes
    PlainRows,
    FaxOneDimensional,  // T.4, an end-of-line code before the first row and behind each
    FaxLineEndsAtBytes, // the same; end-of-line codes end with a byte
    FaxTwoDimensional,  // T.6; smallest
    PackBits = 8
};
}

// Strips stand alone: a reader needs no other.
class RowCoder {
public:
    virtual ~RowCoder() = default;
    virtual void startStrip() {}
    virtual void addRow(const RowRuns& ink) = 0; // within the width
    virtual void endStrip() {}
};

// Appends to `coded`. An unknown coding gives plain rows.
std::unique_ptr<RowCoder> newRowCoder(int coding, int width, std::string& coded);
std::unique_ptr<RowCoder> newFaxCoder(int coding, int width, std::string& coded);

// Appends a row in the PackBits coding of TIFF.
void packBits(std::span<const uint8_t> row, std::string& coded);
