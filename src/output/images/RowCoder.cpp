#include "output/images/RowCoder.h"

#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitRow.h"

#include <algorithm>
#include <vector>

namespace {

class PackedRow {
public:
    explicit PackedRow(int width) : bytes(size_t(bytesForPixels(width))) {}

    const std::vector<uint8_t>& operator()(const RowRuns& ink) {
        std::ranges::fill(bytes, 0);
        for (const ColumnSpan& run : ink) Bm_SetBitRange(bytes.data(), run.first, run.last);
        return bytes;
    }

private:
    std::vector<uint8_t> bytes;
};

class PlainRowCoder final : public RowCoder {
public:
    PlainRowCoder(int width, std::string& coded) : packed(width), coded(coded) {}

    void addRow(const RowRuns& ink) override {
        const std::vector<uint8_t>& row = packed(ink);
        coded.append(row.begin(), row.end());
    }

private:
    PackedRow packed;
    std::string& coded;
};

class PackBitsCoder final : public RowCoder {
public:
    PackBitsCoder(int width, std::string& coded) : packed(width), coded(coded) {}

    void addRow(const RowRuns& ink) override {
        const std::vector<uint8_t>& bytes = packed(ink);
        const uint8_t *const end = bytes.data() + bytes.size(), *plain = bytes.data();
        for (const uint8_t* byte = plain; byte < end;) {
            const uint8_t* const repeatEnd = std::find_if(byte, end, [byte](uint8_t other) { return other != *byte; });
            if (repeatEnd - byte > 1) {
                addPlain(plain, byte);
                addRepeat(*byte, repeatEnd - byte);
                plain = repeatEnd;
            }
            byte = repeatEnd;
        }
        addPlain(plain, end);
    }

private:
    static constexpr ptrdiff_t longest = 128;

    void addPlain(const uint8_t* first, const uint8_t* end) {
        while (first < end) {
            const ptrdiff_t count = std::min(end - first, longest);
            coded += char(count - 1);
            coded.append(first, first + count);
            first += count;
        }
    }

    void addRepeat(uint8_t byte, ptrdiff_t rest) {
        while (rest > 0) {
            const ptrdiff_t count = std::min(rest, longest);
            coded += char(1 - count);
            coded += char(byte);
            rest -= count;
        }
    }

    PackedRow packed;
    std::string& coded;
};

}

std::unique_ptr<RowCoder> newRowCoder(int coding, int width, std::string& coded) {
    switch (coding) {
    case ImageCoding::FaxRowsAtBytes:
    case ImageCoding::FaxOneDimensional:
    case ImageCoding::FaxLineEndsAtBytes:
    case ImageCoding::FaxTwoDimensional: return newFaxCoder(coding, width, coded);
    case ImageCoding::PackBits: return std::make_unique<PackBitsCoder>(width, coded);
    default: return std::make_unique<PlainRowCoder>(width, coded);
    }
}
