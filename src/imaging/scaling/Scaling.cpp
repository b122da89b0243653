/*
 * Changes the size of bitmaps by powers of two. The halving and doubling of columns or rows is
 * done here, row by row, through buffers of 64-bit words with the leftmost pixel in the highest
 * bit. The threshold reductions and block expansions only wrap Ip_Reduce and Ip_Expand and hand
 * their results on unchanged.
 */
#include "imaging/scaling/Scaling.h"

#include "imaging/ImageStatus.h"
#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/PixelPairs.h"
#include "imaging/scaling/PixelReplication.h"
#include "imaging/scaling/ThresholdReduction.h"

#include <algorithm>
#include <initializer_list>

namespace {

bool isReducingCode(RasterCode code) { return code == RasterCode::Or || code == RasterCode::And; }
// Widths are compared by 32-pixel words, so that small differences pass: 33 and 64 pixels both
// take 2 words, 65 take 3.
int rowWords(const Bitmap& bitmap) { return (bitmap.width + 31) / 32; }

int reduce(const Bitmap& source, Bitmap& destination, std::initializer_list<int> levels) {
    // Passes a view of the list, not a copy; the list's array lives until the caller's return
    // statement is done.
    return Ip_Reduce(Ip_State(), imageRows(destination), imageRows(source), {levels.begin(), levels.size()});
}

int expand(const Bitmap& source, Bitmap& destination, int factor) {
    // For a source without rows Ip_Expand would write a blank destination and report success.
    if (source.width < 1 || source.height < 1) return ImageStatus::Refused;
    return Ip_Expand(Ip_State(), imageRows(destination), imageRows(source), factor);
}

// A row as words; blank where the image has none.
void loadRowOrBlank(const Bitmap& bitmap, int y, IpBuffer<uint64_t>& words) {
    // The buffers are used again for each row, so the clearing also removes the row before.
    std::fill(words.begin(), words.end(), 0);
    if (y < bitmap.height) loadRow(bitmap.row(y), bitmap.width, words.data());
}

}

int Bm_ReduceColumns2(const Bitmap& source, Bitmap& destination, RasterCode code) {
    if (!isReducingCode(code)) return ImageStatus::Refused;
    if (source.height != destination.height) return ImageStatus::SizesDiffer;
    // Source columns beyond twice the destination's width are cut off; only the heights have to
    // agree.
    int width = std::min(source.width, 2 * destination.width), wordCount = wordsForPixels(destination.width);
    IpBuffer<uint64_t> pairs(Ip_State(), 2 * wordCount), result(Ip_State(), wordCount);
    auto joined = [code](uint64_t pixels) {
        // Brings the left pixel of each pair onto the place of the right one, where the two are
        // combined. The pair 10 gives 1 by Or and 0 by And.
        uint64_t left = pixels >> 1;
        return uint64_t(rightPixels(code == RasterCode::Or ? pixels | left : pixels & left));
    };
    for (int y = 0; y < source.height; ++y) {
        loadRow(source.row(y), width, pairs.data());
        for (int i = 0; i < wordCount; ++i) result[i] = joined(pairs[2 * i]) << 32 | joined(pairs[2 * i + 1]);
        storeRow(result.data(), destination.width, destination.row(y));
    }
    return 0;
}

int Bm_ReduceRows2(const Bitmap& source, Bitmap& destination, RasterCode code) {
    if (!isReducingCode(code)) return ImageStatus::Refused;
    if (rowWords(source) != rowWords(destination)) return ImageStatus::SizesDiffer;
    IpBuffer<uint64_t> upper(Ip_State(), wordsForPixels(source.width) + 1), lower(Ip_State(), upper.size());
    for (int y = 0; y < destination.height; ++y) {
        // A source of 5 rows gives its last row a blank partner: Or keeps that row, And wipes it
        // out.
        loadRowOrBlank(source, 2 * y, upper);
        loadRowOrBlank(source, 2 * y + 1, lower);
        for (size_t i = 0; i < upper.size(); ++i)
            upper[i] = code == RasterCode::Or ? upper[i] | lower[i] : upper[i] & lower[i];
        storeRow(upper.data(), destination.width, destination.row(y));
    }
    return 0;
}

int Bm_ExpandColumns2(const Bitmap& source, Bitmap& destination) {
    if (source.height != destination.height) return ImageStatus::SizesDiffer;
    int width = std::min(source.width, (destination.width + 1) / 2), wordCount = wordsForPixels(destination.width);
    // Each source word fills two result words, so an odd count needs one to spare: 3 destination
    // words take 2 source words, which write 4.
    IpBuffer<uint64_t> pixels(Ip_State(), (wordCount + 1) / 2), result(Ip_State(), wordCount + 1);
    for (int y = 0; y < source.height; ++y) {
        loadRow(source.row(y), width, pixels.data());
        for (size_t i = 0; i < pixels.size(); ++i) {
            // The high half holds the left 32 pixels and therefore goes first.
            result[2 * i] = doubledPixels(uint32_t(pixels[i] >> 32));
            result[2 * i + 1] = doubledPixels(uint32_t(pixels[i]));
        }
        storeRow(result.data(), destination.width, destination.row(y));
    }
    return 0;
}

int Bm_ExpandRows2(const Bitmap& source, Bitmap& destination) {
    if (rowWords(source) != rowWords(destination)) return ImageStatus::SizesDiffer;
    IpBuffer<uint64_t> row(Ip_State(), wordsForPixels(source.width) + 1);
    for (int y = 0; y < destination.height; ++y) {
        // Destination rows 2 and 3 both read source row 1; an odd last row gets a single copy.
        loadRowOrBlank(source, y / 2, row);
        storeRow(row.data(), destination.width, destination.row(y));
    }
    return 0;
}

void Bm_SpreadBits2(const uint8_t* source, uint8_t* destination, int count) {
    for (int i = 0; i < count; ++i) {
        // The 16 bits are stored high byte first to keep the pixels in order: 0xA0 becomes 0xCC,
        // 0x00. The source must not share memory with the destination, as writing runs ahead of
        // reading.
        uint64_t doubled = doubledPixels(source[i]);
        destination[2 * i] = uint8_t(doubled >> 8);
        destination[2 * i + 1] = uint8_t(doubled);
    }
}

int Bm_ThreshReduce2(const Bitmap& source, Bitmap& destination, int level) {
    return reduce(source, destination, {level});
}

// The number of levels sets the scale: two halvings give a quarter of the width and height, three
// an eighth, four a sixteenth.
int Bm_ThreshReduce4(const Bitmap& source, Bitmap& destination, int level1, int level2) {
    return reduce(source, destination, {level1, level2});
}

int Bm_ThreshReduce8(const Bitmap& source, Bitmap& destination, int level1, int level2, int level3) {
    return reduce(source, destination, {level1, level2, level3});
}

int Bm_ThreshReduce16(const Bitmap& source, Bitmap& destination, int level1, int level2, int level3, int level4) {
    return reduce(source, destination, {level1, level2, level3, level4});
}

// These four factors are ones that Ip_Expand accepts, so its check of the factor cannot fail here.
int Bm_Expand2(const Bitmap& source, Bitmap& destination) { return expand(source, destination, 2); }
int Bm_Expand4(const Bitmap& source, Bitmap& destination) { return expand(source, destination, 4); }
int Bm_Expand8(const Bitmap& source, Bitmap& destination) { return expand(source, destination, 8); }
int Bm_Expand16(const Bitmap& source, Bitmap& destination) { return expand(source, destination, 16); }
