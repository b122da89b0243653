/*
 * Compares two weighted byte planes into a bitmap, and separately shrinks bitmaps to grey images
 * of 4 bits a pixel. The comparison works a row at a time, first into a byte per pixel and then
 * packed into bits. The shrinking counts the ink in square blocks.
 */
#include "imaging/scaling/GreyReduction.h"

#include "host/WideOperations.h"

#include <algorithm>
#include <bit>
#include <vector>

namespace {

constexpr int white = 15;

// Because of __restrict, isSo must not read from marks.
void markWhere(auto isSo, uint8_t* __restrict marks, int count) {
    for (int i = 0; i < count; ++i) marks[i] = isSo(i);
}

// A pixel for each mark, which is 1 or 0
void packMarks(const std::vector<uint8_t>& marks, uint8_t* row) {
    // The number of marks must be a multiple of 8. The first of eight goes to the highest bit,
    // which is the left pixel.
    for (size_t i = 0; i < marks.size(); i += 8) {
        int pixels = 0;
        for (size_t k = 0; k < 8; ++k) pixels |= marks[i + k] << (7 - k);
        *row++ = uint8_t(pixels);
    }
}

// The side is 2, 4 or 8, so a block never lies across two bytes.
int scaleGrey(const ImageRows& destination, const ImageRows& source, int side) {
    auto inkInBlock = [&](int x, int y) {
        int ink = 0, column = x * side;
        // What lies beyond the source adds no ink and so counts as white.
        for (int row = y * side; row < std::min((y + 1) * side, source.height) && column < source.width; ++row) {
            uint8_t pixels = source.first[row * source.bytesPerRow + column / 8];
            // Bits after the image's last column must not count: with width 21, 0xFF << 3 keeps
            // the five real pixels of the last byte.
            if (source.width - column < side) pixels &= 0xFF << (8 - source.width % 8);
            // With side 4 and column 12 the byte moves left by 4 and the upper four bits are
            // counted; the cast drops what was moved out.
            ink += std::popcount(uint8_t(pixels << column % 8 & 0xFF << (8 - side)));
        }
        return ink;
    };
    for (int y = 0; y < destination.height; ++y) {
        uint8_t* row = destination.first + y * destination.bytesPerRow;
        for (int x = 0; x < destination.width; ++x) {
            // One ink pixel in a 2 x 2 block gives 15 * 3 / 4, rounded down to 11.
            int grey = white * (side * side - inkInBlock(x, y)) / (side * side);
            // The even pixel writes the whole byte and so clears old contents; the odd one must
            // follow it.
            if (x % 2 == 0)
                row[x / 2] = uint8_t(grey << 4);
            else
                row[x / 2] |= grey;
        }
    }
    return IpResult::Done;
}

}

int Ip_CompareGrey(const ByteRows& planeA, int factorA, const ByteRows& planeB, int factorB,
                   const ImageRows& destination) {
    // One positive factor is enough to keep the divisor below above 0.
    if (factorA <= 0 && factorB <= 0) return IpResult::BadArgument;
    // Only the smaller side is scaled, so that both fit into a byte.
    const bool scalesA = factorA < factorB;
    // A fraction of 65536: factors 3 and 4 give 49152, which turns a value of 200 into 150.
    const int factor = int((int64_t(std::min(factorA, factorB)) << 16) / std::max(factorA, factorB));
    const auto scaled = [factor](uint8_t value) { return value * factor >> 16; };
    // Rounded up to whole bytes of pixels; the marks past the width stay 0, so the row's spare
    // bits come out blank.
    std::vector<uint8_t> isGreater(size_t(destination.width + 7) / 8 * 8);
    hostara::inFastestForm([&] {
        for (int y = 0; y < destination.height; ++y) {
            const uint8_t* a = planeA.first + y * planeA.bytesPerRow;
            const uint8_t* b = planeB.first + y * planeB.bytesPerRow;
            if (scalesA)
                markWhere([=](int x) { return b[x] < scaled(a[x]); }, isGreater.data(), destination.width);
            else
                markWhere([=](int x) { return scaled(b[x]) < a[x]; }, isGreater.data(), destination.width);
            packMarks(isGreater, destination.first + y * destination.bytesPerRow);
        }
    });
    return IpResult::Done;
}

int Ip_ScaleGrey42(const ImageRows& destination, const ImageRows& source) { return scaleGrey(destination, source, 2); }
int Ip_ScaleGrey44(const ImageRows& destination, const ImageRows& source) { return scaleGrey(destination, source, 4); }
int Ip_ScaleGrey48(const ImageRows& destination, const ImageRows& source) { return scaleGrey(destination, source, 8); }
