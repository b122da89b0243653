/*
 * Reduces a letter and the ink beside it to a grid of 18 rows and lets a network weigh which class
 * it belongs to. sharesOf spreads pixels over cells, and paint applies these shares first down,
 * then across. PlacedWord derives the grid from the height of small letters and keeps side
 * pictures for reuse, so the ink it points to must outlive it unchanged. featuresOf writes the
 * input for placedChances in a fixed order that the weights depend on.
 */
#include "classify/networks/PlacedLetter.h"

#include "classify/networks/IntegerNetwork.h"
#include "classify/networks/PlacedLetterWeights.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

constexpr float blackest = 512;
constexpr float heightShown = 2.1F, aboveBase = 1.6F; // in heights of small letters

using Share = PlacedWord::Share;

// Pixels from `first` to `end - 1`, over cells of the given size that begin at `start`.
std::vector<Share> sharesOf(int first, int end, float start, float cellSize, int cells) {
    std::vector<Share> shares;
    shares.reserve(size_t(std::max(end - first, 0) + cells));
    for (int source = first; source < end; ++source) {
        // Measured in cells and clipped to the grid: with cells of 2.5 pixels from 0, pixel 2
        // reaches from 0.8 to 1.2 and gives 0.2 each to cells 0 and 1.
        const float from = std::max((float(source) - start) / cellSize, 0.0F),
                    to = std::min((float(source + 1) - start) / cellSize, float(cells));
        for (int cell = int(from); float(cell) < to; ++cell) {
            const float part = std::min(to, float(cell + 1)) - std::max(from, float(cell));
            if (part > 0) shares.push_back({source, cell, part});
        }
    }
    return shares;
}

template<int columns> using Picture = std::array<std::array<int16_t, size_t(columns)>, size_t(placedRows)>;

template<int columns>
Picture<columns> paint(const ByteRaster& ink, const std::vector<Share>& down, const std::vector<Share>& across) {
    // No shares mean a blank picture, as for the ink before a letter at column 0.
    if (down.empty() || across.empty()) return {};
    // The shares come in order of their source, so the first and the last bound the columns
    // needed.
    const int first = across.front().source, width = across.back().source + 1 - first;
    // The rows first: that takes many columns at a time.
    std::vector<float> squeezed(size_t(placedRows * width));
    for (const Share& share : down) {
        const uint8_t* pixels = ink.row(share.source) + first;
        float* target = &squeezed[size_t(share.cell * width)];
        const float part = share.part;
        for (int x = 0; x < width; ++x) target[x] += pixels[x] ? part : 0;
    }
    std::array<std::array<float, placedRows>, size_t(columns)> cells{};
    for (const Share& share : across) {
        const float* source = &squeezed[size_t(share.source - first)];
        for (size_t row = 0; row < placedRows; ++row)
            cells[size_t(share.cell)][row] += share.part * source[row * size_t(width)];
    }
    Picture<columns> picture;
    // Rounding may push a full cell slightly above 1, hence the limit. A cell half full of ink
    // gives 256.
    for (size_t row = 0; row < placedRows; ++row)
        for (size_t column = 0; column < columns; ++column)
            picture[row][column] = int16_t(std::min(cells[column][row], 1.0F) * blackest);
    return picture;
}

}

// Small letters in rows 10 to 29 give an xHeight of 20, cells of 2.33 pixels and a top of -2;
// cells outside the ink stay empty. The minimum of 3 keeps the cell size positive. xHeight must be
// declared before cell and top, which are computed from it.
PlacedWord::PlacedWord(const ByteRaster& ink, int xRow, int baseRow)
    : ink(&ink), baseRow(baseRow), xHeight(float(std::max(baseRow - xRow + 1, 3))),
      cell(heightShown * xHeight / placedRows), top(float(baseRow + 1) - aboveBase * xHeight) {}

PlacedWord::InkBeside PlacedWord::paintBeside(int first, int end, float start) {
    if (rowShares.empty()) rowShares = sharesOf(0, ink->height, top, cell, placedRows);
    return paint<columnsBeside>(*ink, rowShares, sharesOf(first, end, start, cell, columnsBeside));
}

const PlacedWord::InkBeside& PlacedWord::inkBefore(int column) {
    const auto [place, isNew] = before.try_emplace(column);
    const float start = float(column) - columnsBeside * cell;
    if (isNew) place->second = paintBeside(std::max(int(start), 0), column, start);
    return place->second;
}

const PlacedWord::InkBeside& PlacedWord::inkBehind(int column) {
    const auto [place, isNew] = behind.try_emplace(column);
    // The extra pixel covers the one that the edge cuts: cells of 2.33 pixels need 11.67 columns,
    // so 12 are taken.
    const int end = std::min(column + int(columnsBeside * cell) + 1, ink->width);
    if (isNew) place->second = paintBeside(column, end, float(column));
    return place->second;
}

bool PlacedWord::isRaised(const PlacedLetter& letter) const {
    const int height = letter.own.height, bottom = letter.top + height - 1;
    // With an xHeight of 20, the letter must be higher than 10 rows and end more than 5 rows above
    // the base row.
    return float(2 * height) > xHeight && float(4 * (baseRow - bottom)) > xHeight;
}

PlacedFeatures PlacedWord::featuresOf(const PlacedLetter& letter) {
    const ByteRaster& own = letter.own;
    const InkBeside &left = inkBefore(letter.left), &right = inkBehind(letter.left + own.width);
    // The rows keep the word's grid, shifted to the letter's own top, but the width is stretched
    // to 14 columns. That loses the true width, which feature[0] supplies.
    const Picture<ownColumns> middle =
        paint<ownColumns>(own, sharesOf(0, own.height, top - float(letter.top), cell, placedRows),
                          sharesOf(0, own.width, 0, float(own.width) / ownColumns, ownColumns));
    PlacedFeatures features{};
    int16_t* feature = features.data();
    for (size_t row = 0; row < middle.size(); ++row) {
        feature = std::ranges::copy(left[row], feature).out;
        feature = std::ranges::copy(middle[row], feature).out;
        feature = std::ranges::copy(right[row], feature).out;
    }
    // After 18 rows of 24 values, four places are left. A width equal to xHeight gives 256; twice
    // that or more gives 512.
    feature[0] = int16_t(std::min(float(own.width) / xHeight / 2, 1.0F) * blackest);
    feature[1] = int16_t(std::min(xHeight / 40, 1.0F) * blackest);
    feature[2] = letter.isCutLeft ? int16_t(blackest) : 0;
    feature[3] = letter.isCutRight ? int16_t(blackest) : 0;
    return features;
}

int placedClassOf(int code) {
    static const auto classes = [] {
        std::array<int8_t, 128> ofCode;
        ofCode.fill(-1);
        for (size_t place = 0; place < std::size(placedClasses); ++place)
            for (const char one : placedClasses[place]) ofCode[size_t(one)] = int8_t(place);
        return ofCode;
    }();
    // 'l' gives 1, the place of "Il|". The range is tested before the table is indexed.
    return code < 0 || code >= int(classes.size()) ? -1 : classes[size_t(code)];
}

PlacedChances placedChances(const PlacedFeatures& features) {
    // Kept between calls, and each call overwrites its results, so calls must not overlap.
    static Network network{{layerOf(hiddenScale, bytesOf<hiddenBiases>, bytesOf<hiddenWeights>),
                            layerOf(outputScale, bytesOf<outputBiases>, bytesOf<outputWeights>)},
                           std::vector<uint16_t>(noLetter + 1),
                           std::vector<int16_t>(noLetter + 1)};
    // By how far an output stays behind the strongest one: as they competed when they were trained.
    static const auto weights = [] {
        std::array<int64_t, 2 * highestActivation + 1> result{};
        for (size_t i = 0; i < result.size(); ++i)
            result[i] = int64_t(65536 * std::exp(-8.0 * double(i) / highestActivation));
        return result;
    }();
    Nn_Evaluate(features, network);
    const int strongest = *std::ranges::max_element(network.results);
    int64_t sum = 0;
    for (const int output : network.results) sum += weights[size_t(strongest - output)];
    PlacedChances chances{};
    // The strongest output adds 65536 to the sum, which therefore cannot be 0. If one other output
    // counted, highestActivation / 8 behind, the chances would be 731 and 268: they round down and
    // may add up to less than 1000.
    std::ranges::transform(network.results, chances.begin(),
                           [&](int output) { return int(1000 * weights[size_t(strongest - output)] / sum); });
    return chances;
}
