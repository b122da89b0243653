#include "imaging/scaling/SmallAngleRotation.h"

#include "imaging/bitmap/ShiftedRowWindow.h"
#include "imaging/scaling/FixedPointTrigonometry.h"

#include <cstdlib>
#include <vector>

namespace {

constexpr int64_t one = 65536; // of the shear factors

int rounded(int64_t scaled) { return int((scaled + one / 2) / one); }

// Where a tilted row passes on to the next source row: the column after each run. Runs are one / shear pixels long on
// average.
std::vector<int> runEnds(int64_t shear, int width) {
    constexpr int parts = 4096;
    int length = int((int64_t(1) << 28) / shear), whole = length / parts, rest = length % parts;
    std::vector<int> ends;
    for (int end = 0, error = 0; end < width;) {
        bool isLonger = error < 0;
        end += isLonger ? whole + 1 : whole;
        error += isLonger ? parts - rest : -rest;
        ends.push_back(std::min(end, width));
    }
    return ends;
}

// Adds the pixels first to end - 1 of a shifted source row.
void addRun(uint64_t* to, const uint64_t* source, int shift, int first, int end) {
    int firstWord = first / pixelsPerWord, lastWord = (end - 1) / pixelsPerWord;
    for (int i = firstWord; i <= lastWord; ++i) {
        uint64_t mask = ~uint64_t(0);
        if (i == firstWord) mask &= ~firstPixels(first % pixelsPerWord);
        if (i == lastWord) mask &= lastWordMask(end);
        int bits = shift & (pixelsPerWord - 1);
        const uint64_t* from = source + i + (shift >> 6);
        uint64_t pixels = bits == 0 ? from[0] : from[0] << bits | from[1] >> (pixelsPerWord - bits);
        to[i] |= pixels & mask;
    }
}

}

int Ip_RotateSmallAngle(IpState& state, const ImageRows& image, int angle, int xDpi, int yDpi) {
    if (std::abs(angle) > largestSmallAngle) return IpResult::BadAngle;
    bool isSquare = std::abs(xDpi - yDpi) < 2;
    if (!isSquare && (xDpi == 0 || yDpi == 0)) return IpResult::BadArgument;
    int sine;
    Ip_FxpSin(angle, sine);
    int64_t shear = 2 * std::abs(sine), vertical = isSquare ? shear : yDpi * shear / xDpi,
            horizontal = isSquare ? shear : xDpi * shear / yDpi;
    if (std::min(vertical, horizontal) < 3 || image.width < 1 || image.height < 1) return IpResult::Done;

    // Two shears: each row is put together from runs of rows further and further up, and moves sideways as a whole. The
    // other direction is the same with the image upside down.
    auto rowOf = [&](int row) { return image.first + (angle < 0 ? image.height - 1 - row : row) * image.bytesPerRow; };
    int widestShift = int(image.height * horizontal / one) + 2;
    ShiftedRowWindow source(state, image.width, image.height, widestShift);
    for (int y = 0; y < image.height; ++y) source.load(rowOf(y), y);
    std::vector<int> ends = runEnds(vertical, image.width);
    IpBuffer<uint64_t> result(state, wordsForPixels(image.width));
    int rowsAbove = rounded(image.width / 2 * vertical), shift = -rounded(image.height / 2 * horizontal);
    int64_t sideways = 0;
    for (int y = 0; y < image.height; ++y) {
        if (y % 256 == 0 && Ip_ShouldStop(state)) return IpResult::Stopped;
        std::fill(result.begin(), result.end(), 0);
        int sourceRow = y + rowsAbove, column = 0;
        for (int end : ends) {
            if (sourceRow >= 0 && sourceRow < image.height)
                addRun(result.data(), source.row(sourceRow), shift, column, end);
            column = end;
            --sourceRow;
        }
        storeRow(result.data(), image.width, rowOf(y));
        sideways += horizontal;
        shift += int(sideways / one);
        sideways %= one;
    }
    return IpResult::Done;
}
