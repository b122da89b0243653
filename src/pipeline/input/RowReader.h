#pragma once

// Takes single rows out of an image stream. There is a reader for every coding.

#include "engine/IoCallbacks.h"

#include <cstdint>
#include <memory>
#include <span>

enum class RowEnd {
    Complete,
    Waiting, // the stream gave too little; the next call goes on
    Bad
};

struct RowReader {
    virtual ~RowReader() = default;
    // The row's first bytes are there already, as many as the last call said.
    virtual RowEnd readRow(std::span<uint8_t> row, int& bytesThere, const IoCallbacks&) = 0;
    virtual void startStrip() {}
};

std::unique_ptr<RowReader> plainRows(bool lowBitFirst);
std::unique_ptr<RowReader> packBitsRows();
std::unique_ptr<RowReader> pcxRows(); // every data byte is inverted

// Of one of the fax kinds. Where end-of-line codes allow it, a damaged row is replaced by the one above it, as often as
// mostBadRows.
std::unique_ptr<RowReader> Fax_Begin(int kind, int width, int mostBadRows, bool lowBitFirst);

constexpr uint8_t reversedBits(uint8_t bits) {
    bits = uint8_t((bits & 0x0F) << 4 | bits >> 4);
    bits = uint8_t((bits & 0x33) << 2 | (bits >> 2 & 0x33));
    return uint8_t((bits & 0x55) << 1 | (bits >> 1 & 0x55));
}
