#include "classify/templates/RasterNormaliser.h"

#include "classify/templates/EightWords.h"
#include "classify/templates/PaddedInk.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <vector>

namespace {

constexpr int tallSource = 50; // rows

// The part of a target pixel, in thousandths, that must be ink, for a source that is `blackness` percent ink.
int neededCoverage(int blackness, int sourceHeight) {
    const int b = blackness;
    if (sourceHeight < tallSource) {
        if (b < 40) return (50 + 9 * b) / 2;
        if (b < 60) return 9 * b;
        return b < 71 ? 50 + 9 * b : 550 + 4 * b;
    }
    if (b < 26) return b + 5;
    if (b < 51) return 19 * b - 450;
    if (b < 71) return 5 * b + 250;
    return b < 91 ? 10 * b - 100 : 19 * b - 910;
}

// The ink that makes a target pixel black, which has as many parts as the source has pixels.
int64_t thresholdFor(int64_t ink, int width, int height) {
    const int64_t area = int64_t(width) * height;
    const int blackness = int(std::min<int64_t>((area / 2 + 100 * ink) / area, 99));
    // At least 1: a tall source with next to no ink would otherwise come out all black.
    return std::max<int64_t>((area * neededCoverage(blackness, height) + 500) / 1000, 1);
}

// Where a column of the target starts: behind so many columns of the source, and so much of the next one.
struct Border {
    int column, part;
};

// Calls take(row, length) for the rows of the source that lie in one of the target. A row of the source is as long as
// the target has rows, and a row of the target as the source has rows.
template<class Take> void overTargetRow(int targetRow, int sourceHeight, int targetHeight, Take take) {
    const int end = (targetRow + 1) * sourceHeight;
    for (int start = targetRow * sourceHeight; start < end;) {
        const int row = start / targetHeight, next = std::min((row + 1) * targetHeight, end);
        take(row, next - start);
        start = next;
    }
}

// The ink of the source's columns, as far as they lie in one row of the target.
class ColumnInk {
public:
    ColumnInk(const PaddedInk& source, int targetHeight)
        : source(source), targetHeight(targetHeight), ink(size_t(source.rowLength) / wordsAtOnce) {}

    void take(int targetRow) {
        std::ranges::fill(ink, EightWords{});
        overTargetRow(targetRow, source.height, targetHeight,
                      [&](int row, int length) { add(source.row(row), uint16_t(length)); });
    }
    const uint16_t* data() const { return reinterpret_cast<const uint16_t*>(ink.data()); }

private:
    static constexpr size_t wordsAtOnce = 8;
    const PaddedInk& source;
    const int targetHeight;
    std::vector<EightWords> ink;

    void add(const uint8_t* cells, uint16_t length) {
        for (EightWords& words : ink) {
            uint8_t __attribute__((vector_size(8))) eight;
            std::memcpy(&eight, cells, sizeof eight);
            words += __builtin_convertvector(eight, EightWords) * length;
            cells += sizeof eight;
        }
    }
};

}

bool Rn_Scale(const ByteRaster& source, ByteRaster& target) {
    const PaddedInk cells(source);
    const int64_t ink = cells.ink();
    if (ink == 0) return false;
    const int64_t threshold = thresholdFor(ink, source.width, source.height);

    std::vector<Border> borders(size_t(target.width) + 1);
    for (int x = 0; x <= target.width; ++x)
        borders[size_t(x)] = {x * source.width / target.width, x * source.width % target.width};
    ColumnInk columns(cells, target.height);
    std::vector<int> inkBefore(size_t(source.width) + 1); // each column
    target.pixels.resize(size_t(target.width) * size_t(target.height));
    const int width = target.width;
    for (int y = 0; y < target.height; ++y) {
        columns.take(y);
        const uint16_t* columnInk = columns.data();
        for (int x = 0, sum = 0; x < source.width; ++x) inkBefore[size_t(x) + 1] = sum += columnInk[x];
        int64_t before = 0;
        uint8_t* pixel = target.row(y);
        for (const Border *end = &borders.back(), *border = borders.data(); border != end; ++pixel) {
            ++border;
            const int64_t whole = inkBefore[size_t(border->column)],
                          upTo = whole * width + columnInk[border->column] * border->part;
            *pixel = upTo - before >= threshold;
            before = upTo;
        }
    }
    return true;
}

PatternOfRuns::PatternOfRuns(int width, int height)
    : width(width), height(height), before(size_t(width) + 1), rows(size_t(height)) {
    for (size_t i = 0; i < patternSide / 4; ++i) {
        FourParts parts = -width * (FourParts{0, 1, 2, 3} + 4 * int(i));
        for (Parts& ofColumn : before) {
            ofColumn[i] = parts < 0 ? 0 : parts > width ? width : parts;
            parts += patternSide;
        }
    }
}

std::optional<ShapePattern> PatternOfRuns::pattern() const {
    if (pixels == 0) return std::nullopt;
    const int threshold = int(thresholdFor(pixels, width, height));
    ByteRaster scaled{patternSide, patternSide, std::vector<uint8_t>(patternSide * patternSide)};
    uint8_t* pixel = scaled.pixels.data();
    for (int y = 0; y < patternSide; ++y) {
        Parts covered{};
        overTargetRow(y, height, patternSide, [&](int row, int length) {
            for (size_t i = 0; i < covered.size(); ++i) covered[i] += length * rows[size_t(row)][i];
        });
        for (const int parts : std::bit_cast<std::array<int, patternSide>>(covered)) *pixel++ = parts >= threshold;
    }
    return patternOf(scaled);
}
