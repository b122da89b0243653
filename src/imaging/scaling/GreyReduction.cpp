#include "imaging/scaling/GreyReduction.h"

#include <algorithm>
#include <array>
#include <bit>

namespace {

constexpr int white = 15;

// Every byte value times smaller / larger, rounded down through a 16-bit fraction.
std::array<int, 256> scaledBytes(int smaller, int larger) {
    int64_t factor = (int64_t(smaller) << 16) / larger;
    std::array<int, 256> table;
    for (int value = 0; value < 256; ++value) table[value] = int(value * factor >> 16);
    return table;
}

// The side is 2, 4 or 8, so a block never lies across two bytes.
int scaleGrey(const ImageRows& destination, const ImageRows& source, int side) {
    auto inkInBlock = [&](int x, int y) {
        int ink = 0, column = x * side;
        for (int row = y * side; row < std::min((y + 1) * side, source.height) && column < source.width; ++row) {
            uint8_t pixels = source.first[row * source.bytesPerRow + column / 8];
            if (source.width - column < side) pixels &= 0xFF << (8 - source.width % 8);
            ink += std::popcount(uint8_t(pixels << column % 8 & 0xFF << (8 - side)));
        }
        return ink;
    };
    for (int y = 0; y < destination.height; ++y) {
        uint8_t* row = destination.first + y * destination.bytesPerRow;
        for (int x = 0; x < destination.width; ++x) {
            int grey = white * (side * side - inkInBlock(x, y)) / (side * side);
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
    if (factorA <= 0 && factorB <= 0) return IpResult::BadArgument;
    // Only the smaller side is scaled, so that both fit into a byte.
    bool scalesA = factorA < factorB;
    std::array<int, 256> scaled = scaledBytes(std::min(factorA, factorB), std::max(factorA, factorB));
    for (int y = 0; y < destination.height; ++y) {
        const uint8_t* a = planeA.first + y * planeA.bytesPerRow;
        const uint8_t* b = planeB.first + y * planeB.bytesPerRow;
        uint8_t* row = destination.first + y * destination.bytesPerRow;
        for (int x = 0; x < destination.width; ++x) {
            bool isGreater = scalesA ? b[x] < scaled[a[x]] : scaled[b[x]] < a[x];
            if (x % 8 == 0) row[x / 8] = 0;
            row[x / 8] |= isGreater << (7 - x % 8);
        }
    }
    return IpResult::Done;
}

int Ip_ScaleGrey42(const ImageRows& destination, const ImageRows& source) { return scaleGrey(destination, source, 2); }
int Ip_ScaleGrey44(const ImageRows& destination, const ImageRows& source) { return scaleGrey(destination, source, 4); }
int Ip_ScaleGrey48(const ImageRows& destination, const ImageRows& source) { return scaleGrey(destination, source, 8); }
