/*
 * Shrinks an ink image to half its size once for each level, joining every two-by-two block into
 * one pixel. Ip_Reduce cuts the destination into bands, and reduce works down the levels of a
 * band, with a buffer for the image between one halving and the next. The innermost halve treats
 * 64 pixels of a row at a time, with the join that the level selects. All views share the caller's
 * rows; only the buffers between halvings are new.
 */
#include "imaging/scaling/ThresholdReduction.h"

#include "host/WideOperations.h"
#include "imaging/PixelWords.h"
#include "imaging/bitmap/PixelPairs.h"

#include <algorithm>

namespace {

// Joins two rows and then each pair of their columns. The result lies on the right pixel of the pair.
struct AnyOfFour {
    uint64_t operator()(uint64_t upper, uint64_t lower) const { return (upper | lower) | (upper | lower) >> 1; }
};
// Ink in both columns, whatever the rows, or a column that is ink in both rows. Together these
// cover all six ways to place two pixels.
struct TwoOfFour {
    uint64_t operator()(uint64_t upper, uint64_t lower) const {
        uint64_t any = upper | lower, both = upper & lower;
        return (any & any >> 1) | both | both >> 1;
    }
};
// Three inked pixels always fill one column and leave at least one in the other, which is what the
// two halves of the test ask for.
struct ThreeOfFour {
    uint64_t operator()(uint64_t upper, uint64_t lower) const {
        uint64_t any = upper | lower, both = upper & lower;
        return (both | both >> 1) & any & any >> 1;
    }
};
struct AllFour {
    uint64_t operator()(uint64_t upper, uint64_t lower) const { return (upper & lower) & (upper & lower) >> 1; }
};

template<class Join> void halve(IpState& state, const ImageRows& destination, const ImageRows& source, Join join) {
    int width = std::min(source.width, 2 * destination.width), wordCount = wordsForPixels(destination.width);
    IpBuffer<uint64_t> upper(state, 2 * wordCount), lower(state, 2 * wordCount), result(state, wordCount);
    // Rows past the end of the source count as blank: a source of 5 rows halved to 3 pairs row 4
    // with a blank one.
    auto load = [&](int y, IpBuffer<uint64_t>& row) {
        if (y < source.height)
            loadRow(source.first + y * source.bytesPerRow, width, row.data());
        else
            std::fill(row.begin(), row.end(), 0);
    };
    hostara::inFastestForm([&] {
        for (int y = 0; y < destination.height; ++y) {
            load(2 * y, upper);
            load(2 * y + 1, lower);
            for (int i = 0; i < wordCount; ++i) {
                // Two source words make one result word: the 32 pairs of the first go to its upper
                // half, those of the second to its lower half. What join leaves on the left pixel
                // of a pair has no meaning, so only the right pixels are gathered.
                uint64_t left = join(upper[2 * i], lower[2 * i]), right = join(upper[2 * i + 1], lower[2 * i + 1]);
                result[i] = uint64_t(rightPixels(left)) << 32 | rightPixels(right);
            }
            storeRow(result.data(), destination.width, destination.first + y * destination.bytesPerRow);
        }
    });
}

void halve(IpState& state, const ImageRows& destination, const ImageRows& source, int level) {
    switch (level) {
    case 1: return halve(state, destination, source, AnyOfFour{});
    case 2: return halve(state, destination, source, TwoOfFour{});
    case 3: return halve(state, destination, source, ThreeOfFour{});
    default: return halve(state, destination, source, AllFour{});
    }
}

// Sizes are worked out from the destination backwards. For 100 by 32 pixels and three levels the
// factor is 4, so the first halving makes 400 by 128, the next 200 by 64 and the last writes the
// destination itself.
void reduce(IpState& state, const ImageRows& destination, const ImageRows& source, std::span<const int> levels) {
    if (levels.size() == 1) return halve(state, destination, source, levels[0]);
    int factor = 1 << (levels.size() - 1), width = destination.width * factor, height = destination.height * factor;
    ptrdiff_t bytesPerRow = bytesForPixels(width);
    IpBuffer<uint8_t> rows(state, bytesPerRow * height);
    ImageRows halved{rows.data(), bytesPerRow, width, height};
    halve(state, halved, source, levels[0]);
    reduce(state, destination, halved, levels.subspan(1));
}

ImageRows rowsFrom(const ImageRows& image, int first, int count) {
    return {image.first + first * image.bytesPerRow, image.bytesPerRow, image.width, count};
}

}

// In bands, so that what lies between two halvings stays small.
int Ip_Reduce(IpState& state, const ImageRows& destination, const ImageRows& source, std::span<const int> levels) {
    if (levels.empty()) return IpResult::BadArgument;
    constexpr int bandRows = 32;
    for (int y = 0; y < destination.height; y += bandRows) {
        // With two levels the band at row 32 starts at source row 128. The limit keeps the count
        // of remaining rows from going below 0; a band that begins past the source is read as
        // blank.
        const int sourceRow = std::min(y << levels.size(), source.height);
        reduce(state, rowsFrom(destination, y, std::min(bandRows, destination.height - y)),
               rowsFrom(source, sourceRow, source.height - sourceRow), levels);
    }
    return IpResult::Done;
}
