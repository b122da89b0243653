/*
 * Checks the row coders in two ways: what they write must decode to the same rows, and for two fax
 * codings it must equal stored files byte for byte. Rows are packed bits; codedRows turns them
 * into runs of ink for the coder, and decodedRows reads the result back with the reader that fits
 * the coding. Ascii85 is checked against fixed strings.
 */
#include "output/images/RowCoder.h"

#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitRow.h"
#include "output/images/Ascii85.h"
#include "pipeline/PortionedBytes.h"
#include "pipeline/input/ImageKind.h"
#include "pipeline/input/RowReader.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <iterator>
#include <random>

namespace {

using Row = std::vector<uint8_t>;
using Rows = std::vector<Row>;

// The width seeds the generator, so a failure comes back with the same rows. Row 0 stays blank,
// about a quarter of the others do too, and half of the rest start as a copy of the row above,
// which gives two-dimensional coding something to refer to.
Rows randomRows(int width, int height) {
    std::mt19937 random{unsigned(width)};
    Rows rows(size_t(height), Row(size_t(bytesForPixels(width))));
    for (int y = 1; y < height; y++) {
        Row& row = rows[size_t(y)];
        if (random() % 4 == 0) continue; // blank
        if (random() % 2) row = rows[size_t(y) - 1];
        const int changes = int(random() % 5);
        for (int i = 0; i < changes; i++) {
            // Ending at width - 1 keeps the unused bits of the last byte zero. The test compares
            // whole bytes, so stray bits there would count as a difference.
            const int first = int(random() % unsigned(width)), last = std::min(first + int(random() % 3000), width - 1);
            random() % 2 ? Bm_SetBitRange(row.data(), first, last) : Bm_ClearBitRange(row.data(), first, last);
        }
    }
    return rows;
}

// The coder appends to the string it was given, so the result is complete only after endStrip. A
// blank row is passed on as an empty list of runs.
std::string codedRows(int coding, int width, const Rows& rows) {
    std::string coded;
    const auto coder = newRowCoder(coding, width, coded);
    coder->startStrip();
    for (const Row& row : rows) {
        RowRuns ink;
        forEachRun(row.data(), width, [&](int first, int last) { ink.push_back({first, last}); });
        coder->addRow(ink);
    }
    coder->endStrip();
    return coded;
}

Rows decodedRows(int coding, int width, size_t count, const std::string& coded) {
    const auto reader = coding == ImageCoding::PlainRows  ? plainRows(false)
                        : coding == ImageCoding::PackBits ? packBitsRows()
                                                          : Fax_Begin(coding, width, 0, false);
    PortionedBytes bytes({coded.begin(), coded.end()});
    Rows rows(count, Row(size_t(bytesForPixels(width))));
    for (Row& row : rows) {
        int bytesThere = 0;
        // The callbacks draw on one source, so each row goes on where the last one stopped. ASSERT
        // would not compile here, because it needs a function that returns void.
        EXPECT_EQ(reader->readRow(row, bytesThere, bytes.callbacks()), RowEnd::Complete);
    }
    return rows;
}

std::string fileBytes(const std::string& name) {
    std::ifstream file("../pipeline/strips/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

}

TEST(RowCoder, WritesWhatIsReadBack) {
    // At 7001 a blank row is longer than 2560, the largest make-up code of one-dimensional fax
    // coding, so it takes several codes: 2560 + 2560 + 1856 + 25.
    for (const int width : {1, 7, 64, 1203, 2560, 7001})
        for (const int coding :
             {ImageCoding::FaxRowsAtBytes, ImageCoding::PlainRows, ImageCoding::FaxOneDimensional,
              ImageCoding::FaxLineEndsAtBytes, ImageCoding::FaxTwoDimensional, ImageCoding::PackBits}) {
            const Rows rows = randomRows(width, 40);
            EXPECT_TRUE(decodedRows(coding, width, rows.size(), codedRows(coding, width, rows)) == rows)
                << "coding " << coding << ", width " << width;
        }
}

TEST(RowCoder, WritesWhatOtherProgramsWrite) {
    constexpr int width = 2700, height = 28, rowBytes = 338;
    const std::string source = fileBytes("source.pbm");
    Rows rows;
    // Counting back from the end skips the header, whatever its length. A row of 2700 pixels takes
    // 337.5 bytes, hence 338.
    for (size_t place = source.size() - rowBytes * height; place < source.size(); place += rowBytes)
        rows.emplace_back(source.begin() + ptrdiff_t(place), source.begin() + ptrdiff_t(place) + rowBytes);
    EXPECT_TRUE(codedRows(ImageCoding::FaxTwoDimensional, width, rows) == fileBytes("t6"));
    EXPECT_TRUE(codedRows(ImageCoding::FaxRowsAtBytes, width, rows) == fileBytes("t4-rows-at-bytes"));
}

TEST(Ascii85, KeepsWholeAndPartialGroups) {
    using namespace std::string_literals;
    EXPECT_EQ(ascii85("Man is d"s), "9jqo^BlbD-");
    // The suffix s keeps the zero bytes in the string. Four zeros shorten to z, but the fifth is a
    // partial group, and n bytes of such a group give n + 1 characters, here two.
    EXPECT_EQ(ascii85("\0\0\0\0\0"s), "z!!");
    EXPECT_EQ(ascii85("\xFF\xFF\xFF\xFF.."s), "s8W-!/hR");
}
