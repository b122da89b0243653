/*
 * Picks the coder for an image coding. The four fax codings go to the fax coder; the others go to
 * a class that paints the runs of a row into a byte buffer and appends that buffer, packed or as
 * it is.
 */
#include "output/images/RowCoder.h"

#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitRow.h"

#include <algorithm>
#include <vector>

namespace {

// Rows of whole bytes, as they are or in PackBits.
class ByteRowCoder final : public RowCoder {
public:
    ByteRowCoder(bool packs, int width, std::string& coded)
        : packs(packs), row(size_t(bytesForPixels(width))), coded(coded) {}

    void addRow(const RowRuns& ink) override {
        // The buffer is used again for each row, so the ink of the one before has to be wiped
        // first.
        std::ranges::fill(row, 0);
        for (const ColumnSpan& run : ink) Bm_SetBitRange(row.data(), run.first, run.last);
        if (packs)
            packBits(row, coded);
        else
            coded.append(row.begin(), row.end());
    }

private:
    const bool packs;
    std::vector<uint8_t> row;
    // A reference, so the caller's string must outlive the coder.
    std::string& coded;
};

}

std::unique_ptr<RowCoder> newRowCoder(int coding, int width, std::string& coded) {
    switch (coding) {
    case ImageCoding::FaxRowsAtBytes:
    case ImageCoding::FaxOneDimensional:
    case ImageCoding::FaxLineEndsAtBytes:
    case ImageCoding::FaxTwoDimensional: return newFaxCoder(coding, width, coded);
    default: return std::make_unique<ByteRowCoder>(coding == ImageCoding::PackBits, width, coded);
    }
}
