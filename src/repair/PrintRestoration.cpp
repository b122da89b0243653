/*
 * Redraws a page at twice its resolution: small neural networks decide, from the pixels around
 * each one, which of the four that it becomes are ink. The image is first copied into words padded
 * with blanks, so that neighbours can be read without tests at the edges. For rough print,
 * outlines are measured in tiles, and only ink in rough surroundings is redrawn; for faint print,
 * the surroundings of all ink are. Tables of ready sums replace the multiplications of a network's
 * first layer. The measure of outlines also serves alone, to tell whether enough of a page is
 * rough.
 */
#include "host/WideOperations.h"
#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitCounts.h"
#include "repair/PageRepair.h"
#include "repair/weights/FaintPrintWeights.h"
#include "repair/weights/RoughPrintWeights.h"

#include <algorithm>
#include <array>
#include <bit>
#include <optional>
#include <utility>
#include <vector>

using hostara::BitImage;

namespace {

// The farthest that a network sees.
constexpr int reach = std::max(roughPrintNetwork.reach, faintPrintNetwork.reach);

// Rows of words with a blank word at either end, and blank rows above and below.
class PaddedRows {
public:
    explicit PaddedRows(const BitImage& image)
        : words(size_t(wordsForPixels(image.width)) + 2), pixels(words * size_t(image.height + 2 * reach)) {
        for (int y = 0; y < image.height; ++y)
            loadRow(&image.rows[size_t(y) * size_t(image.bytesPerRow)], image.width, row(y));
    }
    // `y` may run from -reach to height + reach - 1. Index -1 and the one after the last word of
    // the image are the blank words.
    uint64_t* row(int y) { return &pixels[size_t(y + reach) * words + 1]; }

private:
    size_t words;
    std::vector<uint64_t> pixels;
};

// Outlines of rough print turn often, and single pixels stick out of them or, seldom seen elsewhere, lie notched in.
struct Outlines {
    int length = 0, roughness = 0;

    void operator+=(const Outlines& other) {
        length += other.length;
        roughness += other.roughness;
    }
    // An even slant in steps of one pixel has two turns for two units of length at each step, 100
    // in 100, and so stays just below the limit. Without any outline the answer is no.
    bool areRough() const { return 100 * roughness > 105 * length; }
};

// Of a word, with the words above and below it.
Outlines outlinesOf(const uint64_t* own, const uint64_t* above, const uint64_t* below) {
    constexpr int ofBurr = 2, ofNotch = 7, ofCrossing = 2;                        // a turn counts 1
    if (!(own[-1] | own[0] | own[1] | above[0] | below[0] | below[1])) return {}; // as most of a page is
    // The leftmost pixel is in the highest bit, so a shift to the right puts each pixel's left
    // neighbour in its place. Set bits mark pixels that differ from that neighbour.
    const uint64_t left = *own ^ (*own >> 1 | own[-1] << 63), right = *own ^ (*own << 1 | own[1] >> 63);
    const uint64_t up = *own ^ *above, down = *own ^ *below;
    // Set where exactly three of the four neighbours differ: both of one pair, and one of the
    // other. A lone dot differs from all four, and is no burr.
    const uint64_t threeSides = ((left & right) ^ (up & down)) & (left | right) & (up | down);
    // Looks at the four pixels that meet at the lower right corner of each: one or three with ink
    // make a turn. Two that touch only diagonally make an even number, and are counted as a
    // crossing.
    const uint64_t turns = right ^ *below ^ (*below << 1 | below[1] >> 63), crossings = right & down & ~turns;
    return {countPixels(right) + countPixels(down), countPixels(turns) + ofCrossing * countPixels(crossings) +
                                                        ofBurr * countPixels(threeSides & *own) +
                                                        ofNotch * countPixels(threeSides & ~*own)};
}

// Tells rough print by the outlines around each tile: a line may be rough, and the next one not.
class RoughTiles {
public:
    RoughTiles(PaddedRows& rows, int width, int height)
        : across(wordsForPixels(width)), down((height + tileRows - 1) / tileRows), isRough(size_t(across * down)) {
        std::vector<Outlines> tiles(isRough.size());
        hostara::inFastestForm([&] {
            for (int y = 0; y < height; ++y) {
                const uint64_t *own = rows.row(y), *above = rows.row(y - 1), *below = rows.row(y + 1);
                Outlines* tile = &tiles[at(0, y)];
                for (int word = 0; word < across; ++word)
                    tile[word] += outlinesOf(own + word, above + word, below + word);
            }
        });
        // Leaves all tiles marked as not rough, and both counts at 0. On 1000 by 1000 pixels,
        // outlines longer than 500000 are noise.
        if (isNoise(tiles, width, height)) return;
        for (int y = 0; y < down; ++y)
            for (int x = 0; x < across; ++x) {
                // Sums up to 5 by 3 tiles, which are 320 by 12 pixels, fewer at the edges of the
                // page.
                Outlines around;
                for (int row = std::max(y - 1, 0); row <= std::min(y + 1, down - 1); ++row)
                    for (int column = std::max(x - 2, 0); column <= std::min(x + 2, across - 1); ++column)
                        around += tiles[size_t(row * across + column)];
                isRough[size_t(y * across + x)] = around.areRough();
                printed += around.length > 0;
                rough += around.areRough();
            }
    }
    bool has(int word, int y) const { return isRough[at(word, y)]; }
    bool areAtLeast(int percent) const { return printed > 0 && 100 * rough >= percent * printed; }

private:
    static constexpr int tileRows = 4; // by one word
    // `y` is a row of pixels, not of tiles, and must be divided before it is multiplied.
    size_t at(int word, int y) const { return size_t(y / tileRows * across + word); }

    // Even dense grey print leaves most of the page white.
    static bool isNoise(const std::vector<Outlines>& tiles, int width, int height) {
        int64_t length = 0;
        for (const Outlines& tile : tiles) length += tile.length;
        return 2 * length > int64_t(width) * height;
    }

    int across, down;
    std::vector<uint8_t> isRough;
    int64_t printed = 0, rough = 0;
};

// The pixels of a word that are ink or lie next to it, up to a distance.
uint64_t nearInk(PaddedRows& rows, int y, int word, int distance) {
    uint64_t near = 0;
    // Shifts spread the ink sideways, and the words on both sides supply what crosses their
    // borders. `distance` must not exceed `reach`, or this would read beyond the blank rows.
    for (int row = y - distance; row <= y + distance; ++row) {
        const uint64_t* at = rows.row(row) + word;
        near |= at[0];
        for (int i = 1; i <= distance; ++i)
            near |= at[0] << i | at[1] >> (pixelsPerWord - i) | at[0] >> i | at[-1] << (pixelsPerWord - i);
    }
    return near;
}

// A row of the square around a pixel that reaches so far.
uint32_t rowAround(PaddedRows& rows, int x, int y, int reach) {
    // Near the left edge `first` is negative: for x 2 and a reach of 5 it is -3, which gives word
    // -1, the blank one, and shift 61.
    const int first = x - reach, word = first >> 6, shift = first & (pixelsPerWord - 1);
    const uint64_t* at = rows.row(y) + word;
    // Two shifts in place of one, since a shift by 64, due when `shift` is 0, is undefined. The
    // leftmost pixel ends up in the highest of the 2 * reach + 1 bits.
    return uint32_t((at[0] << shift | at[1] >> 1 >> (pixelsPerWord - 1 - shift)) >> (pixelsPerWord - 2 * reach - 1));
}

// Gives the four pixels that one becomes.
template<class Network> class Restorer {
public:
    explicit Restorer(const Network& network) : network(network) {
        for (int row = 0; row < side; ++row) {
            fill(ofLeft[size_t(row)], row * side, left);
            fill(ofRight[size_t(row)], row * side + left, right);
        }
        std::ranges::transform(network.quarterWeights, ofQuarters.begin(), filledUp);
    }

    // Upper left in bit 3, then upper right, lower left, lower right.
    int quartersOf(PaddedRows& rows, int x, int y) const {
        // The sums have 16 bits, so the weights of a network must be small enough that no pattern
        // of pixels exceeds these.
        Sums sums = hiddenBiases;
        for (int row = 0; row < side; ++row) {
            const uint32_t pixels = rowAround(rows, x, y + row - Network::reach, Network::reach);
            const Sums& ofLeftPart = ofLeft[size_t(row)][pixels >> right];
            const Sums& ofRightPart = ofRight[size_t(row)][pixels & ((1 << right) - 1)];
#pragma GCC unroll 8
            for (size_t i = 0; i < sums.size(); ++i) sums[i] += ofLeftPart[i] + ofRightPart[i];
        }
        for (Units& sum : sums) sum = sum > 0 ? sum : Units{};
        const auto hiddenUnits = std::bit_cast<Numbers>(sums);
        int result = 0;
        for (size_t quarter = 0; quarter < 4; ++quarter) {
            const Numbers& weights = ofQuarters[quarter];
            int32_t ink = network.quarterBiases[quarter];
            for (size_t i = 0; i < weights.size(); ++i) ink += hiddenUnits[i] * weights[i];
            result = 2 * result + (ink > 0);
        }
        return result;
    }

private:
    static constexpr int side = Network::side, left = side / 2, right = side - left;
    static constexpr size_t together = 16; // units that most processors add at once
    using Units = int16_t __attribute__((vector_size(together * sizeof(int16_t))));
    using Sums = std::array<Units, (size_t(Network::hidden) + together - 1) / together>;
    using Numbers = std::array<int16_t, sizeof(Sums) / sizeof(int16_t)>;

    // Zeros fill the last vector: 40 hidden units would take 48 numbers, and the last 8 add
    // nothing to any result.
    static Numbers filledUp(const typename Network::Row& row) {
        Numbers numbers{};
        std::ranges::copy(row, numbers.begin());
        return numbers;
    }

    template<class Table> void fill(Table& table, int firstPixel, int pixels) {
        // Each pattern is a smaller one, already done, plus the weights of its lowest pixel: 6 is
        // 4 plus the last pixel but one. Entry 0 keeps the zeros that the tables start with.
        for (size_t pattern = 1; pattern < table.size(); ++pattern) {
            const int lowest = std::countr_zero(pattern);
            const auto weights =
                std::bit_cast<Sums>(filledUp(network.hiddenWeights[size_t(firstPixel + pixels - 1 - lowest)]));
            for (size_t i = 0; i < weights.size(); ++i)
                table[pattern][i] = table[pattern & (pattern - 1)][i] + weights[i];
        }
    }

    // Must outlive this object, and stands before `hiddenBiases`, which is set from it.
    const Network& network;
    const Sums hiddenBiases = std::bit_cast<Sums>(filledUp(network.hiddenBiases));
    std::array<Numbers, 4> ofQuarters;
    // What each row of the square adds to the hidden sums, for all its left pixels and all the others.
    std::array<std::array<Sums, 1 << left>, size_t(side)> ofLeft{};
    std::array<std::array<Sums, 1 << right>, size_t(side)> ofRight{};
};

// How far from the ink seen more may have been.
constexpr int roughDistance = 1, faintDistance = 2;

}

BitImage restoredPrint(const BitImage& image, bool isFaint, const std::function<bool()>& goesOn) {
    BitImage large = doubled(image, true, true);
    PaddedRows rows(image);
    const auto restore = [&](const auto& restorer, int y, int word, int distance) {
        // Ink at the right edge spreads beyond it: on a page 100 wide, only the first 36 pixels of
        // the second word may be written.
        const uint64_t onPage = firstPixels(std::min(image.width - word * pixelsPerWord, pixelsPerWord));
        for (uint64_t left = nearInk(rows, y, word, distance) & onPage; left;) {
            const int bit = std::countl_zero(left), x = word * pixelsPerWord + bit;
            const int ink = restorer.quartersOf(rows, x, y);
            // Each pixel becomes two bits in each of two rows, so four share a byte: x 5 goes to
            // byte 1 with shift 4.
            const int shift = 6 - 2 * (x % 4);
            uint8_t* upper = &large.rows[size_t(2 * y) * size_t(large.bytesPerRow) + size_t(x / 4)];
            for (const auto& [byte, pair] : {std::pair(upper, ink >> 2), {upper + large.bytesPerRow, ink & 3}})
                *byte = uint8_t((*byte & ~(3 << shift)) | pair << shift);
            left &= ~(uint64_t(1) << 63 >> bit);
        }
    };
    std::optional<RoughTiles> rough;
    if (!isFaint) rough.emplace(rows, image.width, image.height);
    constexpr int rowsBetweenReports = 64;
    for (int y = 0; y < image.height; ++y) {
        // Rows that are not reached stay as `doubled` made them.
        if (y % rowsBetweenReports == 0 && !goesOn()) break;
        hostara::inFastestForm([&] {
            for (int word = 0; word < wordsForPixels(image.width); ++word)
                if (isFaint) {
                    static const Restorer ofFaint(faintPrintNetwork);
                    restore(ofFaint, y, word, faintDistance);
                } else if (rough->has(word, y)) {
                    // Filled when the first rough place turns up and kept for later pages, so
                    // pages without any don't pay for the tables.
                    static const Restorer ofRough(roughPrintNetwork);
                    restore(ofRough, y, word, roughDistance);
                }
        });
    }
    return large;
}

bool hasRoughPrint(const BitImage& image, int leastPercent) {
    PaddedRows rows(image);
    // A page without outlines, or one taken for noise, gives false even for 0 percent.
    return RoughTiles(rows, image.width, image.height).areAtLeast(leastPercent);
}
