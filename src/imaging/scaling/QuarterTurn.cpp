/*
 * Turns an image by a quarter, with one path for single-bit pixels and a slower one for deeper
 * pixels. Both take the direction from Turn, which maps source columns to destination rows and
 * source rows to destination columns. Single-bit images go through in blocks of 8 x 8 pixels, the
 * others pixel by pixel. A stop request ends either path early and leaves the destination partly
 * written.
 */
#include "imaging/scaling/QuarterTurn.h"

#include "imaging/PixelWords.h"

#include <algorithm>

namespace {

constexpr int blockSide = 8; // pixels

// An 8 x 8 block with its rows in the bytes of a word, the top row first, mirrored along its falling diagonal.
uint64_t transposed(uint64_t block) {
    auto exchange = [&block](int distance, uint64_t lowerPart) {
        uint64_t difference = (block ^ block >> distance) & lowerPart;
        block ^= difference | difference << distance;
    };
    // Swaps single pixels, then 2 x 2 groups, then 4 x 4 quarters across the diagonal. The pixel
    // in row 0, column 1 is bit 62; the first exchange moves it by 7 to bit 55, which is row 1,
    // column 0.
    exchange(7, 0x00AA00AA00AA00AA);
    exchange(14, 0x0000CCCC0000CCCC);
    exchange(28, 0x00000000F0F0F0F0);
    return block;
}

// Where the pixels of source column x and row y go.
struct Turn {
    bool isClockwise;
    int width, height; // of the source
    int row(int x) const { return isClockwise ? x : width - 1 - x; }
    int column(int y) const { return isClockwise ? height - 1 - y : y; }
};

// Eight destination columns at a time: byte b of every destination row comes from up to eight source rows.
int turnBits(IpState& state, const ImageRows& destination, const ImageRows& source, const Turn& turn) {
    int bytesAcross = bytesForPixels(source.width);
    // Blank blocks are skipped below, so their pixels have to be zero beforehand.
    for (int y = 0; y < destination.height; ++y)
        std::fill_n(destination.first + y * destination.bytesPerRow, bytesForPixels(destination.width), 0);
    for (int byte = 0; byte < bytesForPixels(source.height); ++byte) {
        if (Ip_ShouldStop(state)) return IpResult::Stopped;
        const uint8_t* rows[blockSide] = {}; // by destination column
        for (int i = 0; i < blockSide; ++i) {
            // The inverse of Turn::column. With a source 10 rows high, turned clockwise, byte 1
            // takes rows 1 and 0; its other six entries stay null and count as white.
            int column = byte * blockSide + i, y = turn.isClockwise ? source.height - 1 - column : column;
            if (column < source.height) rows[i] = source.first + y * source.bytesPerRow;
        }
        for (int across = 0; across < bytesAcross; ++across) {
            uint64_t block = 0;
            for (const uint8_t* row : rows) block = block << 8 | (row ? row[across] : 0);
            if (!block) continue; // as most of a page
            block = transposed(block);
            // The last byte may reach past the source's width, and its surplus bits would land in
            // rows outside the destination. A width of 10 leaves 2 columns for the second byte.
            int columns = std::min(blockSide, source.width - across * blockSide);
            for (int i = 0; i < columns; ++i) {
                int y = turn.row(across * blockSide + i);
                destination.first[y * destination.bytesPerRow + byte] = uint8_t(block >> (56 - 8 * i));
            }
        }
    }
    return IpResult::Done;
}

int turnPixels(IpState& state, const ImageRows& destination, const ImageRows& source, int depth, const Turn& turn) {
    int pixelMask = (1 << depth) - 1;
    // The leftmost pixel sits in the highest bits. At depth 2, pixel 5 lies in byte 1 and is
    // shifted by 8 - 2 - 2 = 4.
    auto shift = [depth](int x) { return 8 - depth - x * depth % 8; };
    for (int y = 0; y < source.height; ++y) {
        if (y % blockSide == 0 && Ip_ShouldStop(state)) return IpResult::Stopped;
        for (int x = 0; x < source.width; ++x) {
            int pixel = source.first[y * source.bytesPerRow + x * depth / 8] >> shift(x) & pixelMask;
            int column = turn.column(y);
            uint8_t& to = destination.first[turn.row(x) * destination.bytesPerRow + column * depth / 8];
            // Replaces just this pixel's bits, since its neighbours in the byte come from other
            // source rows.
            to = uint8_t((to & ~(pixelMask << shift(column))) | pixel << shift(column));
        }
    }
    return IpResult::Done;
}

int rotate(IpState& state, const ImageRows& destination, const ImageRows& source, int depth, bool isClockwise) {
    if (depth != 1 && depth != 2 && depth != 4 && depth != 8) return IpResult::BadDepth;
    Turn turn{isClockwise, source.width, source.height};
    return depth == 1 ? turnBits(state, destination, source, turn)
                      : turnPixels(state, destination, source, depth, turn);
}

}

int Ip_RotateOrtho1(IpState& state, const ImageRows& destination, const ImageRows& source, int depth) {
    return rotate(state, destination, source, depth, true);
}

int Ip_RotateOrtho2(IpState& state, const ImageRows& destination, const ImageRows& source, int depth) {
    return rotate(state, destination, source, depth, false);
}
