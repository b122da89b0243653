// Rows that come as bytes, plain or as runs of equal bytes.

#include "pipeline/input/RowReader.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

// Reads to the end of the part; less when the stream has no more.
int readInto(std::span<uint8_t> part, const IoCallbacks& io) {
    return int(io.read(part.data(), 1, part.size(), io.context));
}

class PlainRows final : public RowReader {
public:
    explicit PlainRows(bool lowBitFirst) : lowBitFirst(lowBitFirst) {}

    RowEnd readRow(std::span<uint8_t> row, int& bytesThere, const IoCallbacks& io) override {
        const auto missing = row.subspan(bytesThere);
        const int got = readInto(missing, io);
        if (lowBitFirst) std::transform(missing.begin(), missing.begin() + got, missing.begin(), reversedBits);
        bytesThere += got;
        return got < int(missing.size()) ? RowEnd::Waiting : RowEnd::Complete;
    }

private:
    bool lowBitFirst;
};

// A control byte from 0 on announces so many bytes and one more, one below 0 repeats the next byte.
class PackBitsRows final : public RowReader {
public:
    RowEnd readRow(std::span<uint8_t> row, int& bytesThere, const IoCallbacks& io) override {
        while (bytesThere < int(row.size())) {
            const auto missing = row.subspan(bytesThere);
            if (literals == 0 && repeats == 0 && !readControl(io)) return RowEnd::Waiting;
            if (std::max(literals, repeats) > int(missing.size())) return RowEnd::Bad;
            if (repeats > 0) {
                uint8_t value;
                if (readInto({&value, 1}, io) == 0) return RowEnd::Waiting;
                std::fill_n(missing.begin(), repeats, value);
                bytesThere += std::exchange(repeats, 0);
            } else if (literals > 0) {
                const int got = readInto(missing.first(literals), io);
                bytesThere += got;
                literals -= got;
                if (literals > 0) return RowEnd::Waiting;
            }
        }
        return RowEnd::Complete;
    }

private:
    bool readControl(const IoCallbacks& io) {
        constexpr int nothing = -128;
        uint8_t byte;
        if (readInto({&byte, 1}, io) == 0) return false;
        const int control = int8_t(byte);
        if (control >= 0)
            literals = control + 1;
        else if (control != nothing)
            repeats = 1 - control;
        return true;
    }

    int literals = 0, repeats = 0; // still to come
};

// Two set top bits make a byte the length of a run, which may go on in the next row.
class PcxRows final : public RowReader {
public:
    RowEnd readRow(std::span<uint8_t> row, int& bytesThere, const IoCallbacks& io) override {
        while (bytesThere < int(row.size())) {
            if (!readRun(io)) return RowEnd::Waiting;
            const int count = std::min(runLeft, int(row.size()) - bytesThere);
            std::fill_n(row.begin() + bytesThere, count, *value);
            bytesThere += count;
            runLeft -= count;
        }
        return RowEnd::Complete;
    }

private:
    bool readRun(const IoCallbacks& io) {
        while (runLeft == 0 || !value) {
            const int byte = io.getChar(io.context);
            if (byte < 0) return false;
            const bool isLength = value && (byte & 0xC0) == 0xC0;
            if (value) runLeft = isLength ? byte & 0x3F : 1;
            value = isLength ? std::nullopt : std::optional(uint8_t(~byte));
        }
        return true;
    }

    int runLeft = 0;
    std::optional<uint8_t> value = 0; // none: it has not come yet
};

}

std::unique_ptr<RowReader> plainRows(bool lowBitFirst) { return std::make_unique<PlainRows>(lowBitFirst); }
std::unique_ptr<RowReader> packBitsRows() { return std::make_unique<PackBitsRows>(); }
std::unique_ptr<RowReader> pcxRows() { return std::make_unique<PcxRows>(); }
