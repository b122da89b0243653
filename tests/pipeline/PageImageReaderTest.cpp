/*
 * Coded page images are fed to Pg_ReadPageImage in portions, and the stored rows are compared with
 * the source or with bytes written out by hand. Larger samples come from files, all of them
 * codings of one image; small streams of 12 x 2 pixels cover the edge cases. readImage drives most
 * tests: it releases more bytes before each call and keeps the progress between calls. The fixture
 * creates the image pools first, and bitmaps are made inside an ImageLevelScope.
 */
#include "pipeline/input/PageImageReader.h"
#include "engine/EngineResult.h"
#include "engine/ImagePools.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "pipeline/PortionedBytes.h"
#include "pipeline/input/ImageKind.h"
#include "pipeline/input/RowReader.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <random>
#include <string>

namespace {

// 2700 pixels need 337.5 bytes, so a row takes 338 and its last four bits are spare.
constexpr int width = 2700, height = 28, rowBytes = 338;

std::vector<uint8_t> fileBytes(const std::string& name) {
    // The path is relative, so the tests have to run in the directory that holds strips.
    std::ifstream file("strips/" + name, std::ios::binary);
    EXPECT_TRUE(file) << name;
    return {std::istreambuf_iterator<char>(file), {}};
}

// The image whose codings lie in the other files
std::vector<uint8_t> sourceRows() {
    std::vector<uint8_t> file = fileBytes("source.pbm");
    // Counting 338 * 28 = 9464 bytes back from the end skips the header, whatever its length.
    return {file.end() - rowBytes * height, file.end()};
}

std::vector<uint8_t> withBitsReversed(std::vector<uint8_t> bytes) {
    for (uint8_t& byte : bytes) byte = reversedBits(byte);
    return bytes;
}

std::vector<uint8_t> rowsOf(const Bitmap& page) {
    std::vector<uint8_t> rows;
    // Only the bytes that hold pixels are copied, so any padding of the bitmap's rows stays out of
    // the comparison.
    for (int y = 0; y < page.height; y++) rows.insert(rows.end(), page.row(y), page.row(y) + (page.width + 7) / 8);
    return rows;
}

struct Reading {
    Bitmap page;
    int result, rows;
};

Reading readImage(PortionedBytes stream, const PageImageFormat& format, size_t portion, int w = width, int h = height) {
    const ImageLevelScope level(ImageLevel::Engine);
    Reading reading{Bm_Create(w, h), Result::Ok, 0};
    PageImageProgress progress;
    // The whole image counts as one strip. Progress lives outside the loop because each call goes
    // on where the last one stopped.
    progress.rowsLeftInStrip = h;
    stream.given = 0;
    // Reading ends at the first failure, when all rows are stored, or when the stream runs out. A
    // shortened stream can thus end with Ok and too few rows, so callers check rows as well.
    while (reading.result == Result::Ok && progress.rowsStored < h && stream.given < stream.bytes.size()) {
        stream.given = std::min(stream.given + portion, stream.bytes.size());
        reading.result = Pg_ReadPageImage(reading.page, format, progress, stream.callbacks());
    }
    reading.rows = progress.rowsStored;
    return reading;
}

class PageImageReader : public testing::Test {
protected:
    void SetUp() override { Mem_CreateLevelPools(); }
    void TearDown() override { Mem_DestroyLevelPools(); }
};

// Two of the kinds read the same file and have to give the same image.
constexpr struct {
    int kind;
    const char* file;
} codings[] = {{ImageKind::FaxRowsAtBytes, "t4-rows-at-bytes"},
               {ImageKind::FaxTagged, "t4-tagged"},
               {ImageKind::FaxOneDimensional, "t4-one-dimensional"},
               {ImageKind::FaxOneDimensional2, "t4-one-dimensional"},
               {ImageKind::FaxTwoDimensional, "t6"},
               {ImageKind::PackBits, "packbits"}};

TEST_F(PageImageReader, DecodesWhatOtherProgramsEncode) {
    const std::vector<uint8_t> source = sourceRows();
    for (const auto& [kind, file] : codings) {
        const std::vector<uint8_t> strip = fileBytes(file);
        // Single bytes and portions of 37 break off in the middle of codes and rows, so the
        // decoder has to carry its state from call to call.
        for (size_t portion : {strip.size(), size_t(1), size_t(37)}) {
            const Reading reading = readImage(PortionedBytes(strip), {kind, rowBytes}, portion);
            EXPECT_EQ(reading.rows, height) << file << " by " << portion;
            EXPECT_TRUE(rowsOf(reading.page) == source) << file << " by " << portion;
        }
        // PackBits consists of whole control and data bytes, not of a string of bits, so the
        // reversed reading is left to the fax codings.
        if (kind == ImageKind::PackBits) continue;
        const PageImageFormat lowBitFirst{.kind = kind, .rowBytes = rowBytes, .lowBitFirst = true};
        const Reading reversed = readImage(PortionedBytes(withBitsReversed(strip)), lowBitFirst, strip.size());
        EXPECT_TRUE(rowsOf(reversed.page) == source) << file << " with reversed bits";
    }
}

TEST_F(PageImageReader, StartsAfreshWithEveryStrip) {
    const std::vector<uint8_t> source = sourceRows();
    for (const auto& [kind, file] : codings) {
        const ImageLevelScope level(ImageLevel::Engine);
        Bitmap page = Bm_Create(width, 2 * height);
        PageImageProgress progress;
        for (int strip = 0; strip < 2; strip++) {
            // Only the count for the strip is set anew. The rows already stored carry on, which
            // puts the second strip into rows 28 to 55.
            progress.rowsLeftInStrip = height;
            PortionedBytes stream(fileBytes(file));
            EXPECT_EQ(Pg_ReadPageImage(page, {kind, rowBytes, height}, progress, stream.callbacks()), Result::Ok);
        }
        const std::vector<uint8_t> rows = rowsOf(page);
        // Both halves equal the source only if nothing of the first strip, such as its last row as
        // a reference, leaks into the second.
        EXPECT_TRUE(std::equal(source.begin(), source.end(), rows.begin()) &&
                    std::equal(source.begin(), source.end(), rows.begin() + source.size()))
            << file;
    }
}

TEST_F(PageImageReader, ReplacesADamagedRowByTheOneAbove) {
    std::vector<uint8_t> strip = fileBytes("t4-one-dimensional");
    const std::vector<uint8_t> source = sourceRows();
    // Three bytes in the middle of the strip are overwritten. Rows in this coding do not depend on
    // each other, so the decoder can find its place again at the next line end.
    std::fill(strip.begin() + 700, strip.begin() + 703, 0x01);
    const Reading reading = readImage(PortionedBytes(strip), {ImageKind::FaxOneDimensional, rowBytes}, strip.size());
    ASSERT_EQ(reading.rows, height);
    const std::vector<uint8_t> rows = rowsOf(reading.page);
    int replaced = 0;
    // Row 0 has none above it and is left out.
    for (int y = 1; y < height; y++) {
        const auto row = rows.begin() + y * rowBytes;
        if (std::equal(row, row + rowBytes, source.begin() + y * rowBytes)) continue;
        EXPECT_TRUE(std::equal(row, row + rowBytes, row - rowBytes)) << y;
        replaced++;
    }
    EXPECT_EQ(replaced, 1);
}

TEST_F(PageImageReader, TakesAnyDamage) {
    std::mt19937 random(5);
    for (int round = 0; round < 300; round++) {
        for (const auto& [kind, file] : codings) {
            std::vector<uint8_t> strip = fileBytes(file);
            // The remainder is halved before it is subtracted, so at least half of the strip
            // stays.
            strip.resize(strip.size() - random() % strip.size() / 2);
            // Counting down to 0 inclusive overwrites one to six bytes.
            for (int i = random() % 6; i >= 0; i--) strip[random() % strip.size()] = uint8_t(random());
            const Reading reading = readImage(PortionedBytes(strip), {kind, rowBytes}, 1 + random() % strip.size());
            // How much of the image survives is left open. The reading only has to come to an end
            // with one of these two results.
            EXPECT_TRUE(reading.result == Result::Ok || reading.result == Result::BadImageData);
        }
    }
}

TEST_F(PageImageReader, StoresByteRows) {
    struct Case {
        const char* what;
        int kind, rowBytes;
        bool lowBitFirst;
        // Twelve pixels take two bytes, and the low four bits of the second are stored as 0: 0x81,
        // 0xFF becomes 0x81, 0xF0.
        std::vector<uint8_t> stream, rows; // of 12 x 2 pixels
        int result = Result::Ok;
    };
    // In PackBits 0x80 does nothing, 0xFF repeats the next byte twice and 0x01 copies two bytes;
    // 0xFE would repeat three times, too many for a row of two. In Pcx 0xC3 repeats 0x0F three
    // times, across the row's end, and bits are stored inverted, so 0x3F becomes 0xC0. The tagged
    // fax row breaks off after 4 white and 4 black pixels and is still stored blank, while the row
    // after it is read in full.
    const Case cases[] = {
        {"plain", ImageKind::PlainRows, 2, false, {0x81, 0xFF, 0x01, 0x10}, {0x81, 0xF0, 0x01, 0x10}},
        {"lowest bit first", ImageKind::PlainRows2, 2, true, {0x01, 0x0F, 0x02, 0x80}, {0x80, 0xF0, 0x40, 0x00}},
        {"wider rows", ImageKind::PlainRows, 4, false, {1, 0x20, 3, 4, 5, 0x60, 7, 8}, {1, 0x20, 5, 0x60}},
        {"rows without the last pixels", ImageKind::PlainRows, 1, false, {0xFF, 0xAA}, {0xFF, 0, 0xAA, 0}},
        {"bottom row first", ImageKind::RowsUpwards, 2, false, {1, 0x20, 3, 0x40}, {3, 0x40, 1, 0x20}},
        {"a control that does nothing",
         ImageKind::PackBits,
         2,
         false,
         {0x80, 0xFF, 0x10, 0x01, 5, 0x60},
         {0x10, 0x10, 5, 0x60}},
        {"a run beyond its row",
         ImageKind::PackBits,
         2,
         false,
         {0xFE, 0x10, 0xFF, 0x10},
         {0, 0, 0, 0},
         Result::BadImageData},
        {"bytes beyond their row", ImageKind::PackBits, 2, false, {2, 1, 2, 3}, {0, 0, 0, 0}, Result::BadImageData},
        {"a run over two rows", ImageKind::Pcx, 2, false, {0xC3, 0x0F, 0x3F}, {0xF0, 0xF0, 0xF0, 0xC0}},
        {"a row cut short by a line's end",
         ImageKind::FaxOneDimensional,
         2,
         false,
         {0xB0, 0x01, 0xB7, 0x60},
         {0, 0, 0x0F, 0}},
        {"the same where rows follow others",
         ImageKind::FaxTagged,
         2,
         false,
         {0x00, 0x11, 0xB6, 0x00, 0x3B, 0x76},
         {0, 0, 0x0F, 0}},
        {"no coding", 9, 2, false, {1, 2, 3, 4}, {0, 0, 0, 0}, Result::BadImageData},
    };
    for (const Case& c : cases) {
        const PageImageFormat format{.kind = c.kind, .rowBytes = c.rowBytes, .lowBitFirst = c.lowBitFirst};
        for (size_t portion : {c.stream.size(), size_t(1)}) {
            const Reading reading = readImage(PortionedBytes(c.stream), format, portion, 12, 2);
            // Result and rows are both compared, since a rejected stream also has to leave the
            // page blank.
            EXPECT_EQ(reading.result, c.result) << c.what;
            EXPECT_EQ(rowsOf(reading.page), c.rows) << c.what << " by " << portion;
        }
    }
}

} // namespace
