#include "classify/networks/PlacedLetter.h"

#include "classify/languages/CharTables.h"
#include "classify/networks/IntegerNetwork.h"
#include "classify/networks/PlacedLetterWeights.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

namespace {

constexpr float blackest = 512;
constexpr float heightShown = 2.1F, aboveBase = 1.6F; // in heights of small letters

// The part of a source pixel that falls into a cell.
struct Share {
    int source, cell;
    float part;
};

// Pixels from `first` to `end - 1`, over cells of the given size that begin at `start`.
std::vector<Share> sharesOf(int first, int end, float start, float cellSize, int cells) {
    std::vector<Share> shares;
    shares.reserve(size_t(std::max(end - first, 0) + cells));
    for (int source = first; source < end; ++source) {
        const float from = std::max((float(source) - start) / cellSize, 0.0F),
                    to = std::min((float(source + 1) - start) / cellSize, float(cells));
        for (int cell = int(from); float(cell) < to; ++cell) {
            const float part = std::min(to, float(cell + 1)) - std::max(from, float(cell));
            if (part > 0) shares.push_back({source, cell, part});
        }
    }
    return shares;
}

struct Grid {
    std::vector<Share> rows, columns;
    int firstColumn; // among the features' columns
};

constexpr int featureColumns = ownColumns + 2 * columnsBeside;
using Cells = std::array<std::array<float, size_t(featureColumns)>, size_t(placedRows)>;

void paint(const ByteRaster& ink, const Grid& grid, Cells& cells) {
    if (grid.rows.empty() || grid.columns.empty()) return;
    const int first = grid.columns.front().source, width = grid.columns.back().source + 1 - first;
    // The rows first: that takes many columns at a time.
    std::vector<float> squeezed(size_t(placedRows * width));
    for (const Share& down : grid.rows) {
        const uint8_t* pixels = ink.row(down.source) + first;
        float* target = &squeezed[size_t(down.cell * width)];
        const float part = down.part;
        for (int x = 0; x < width; ++x) target[x] += pixels[x] ? part : 0;
    }
    for (const Share& across : grid.columns)
        for (int row = grid.rows.front().cell; row <= grid.rows.back().cell; ++row)
            cells[size_t(row)][size_t(grid.firstColumn + across.cell)] +=
                across.part * squeezed[size_t(row * width + across.source - first)];
}

}

PlacedFeatures placedFeaturesOf(const PlacedLetter& letter) {
    const float xHeight = float(std::max(letter.baseRow - letter.xRow + 1, 3));
    const float cell = heightShown * xHeight / placedRows, top = float(letter.baseRow + 1) - aboveBase * xHeight;
    const int right = letter.left + letter.own.width;
    const float beside = columnsBeside * cell;

    Cells cells{};
    paint(letter.own,
          {sharesOf(0, letter.own.height, top - float(letter.top), cell, placedRows),
           sharesOf(0, letter.own.width, 0, float(letter.own.width) / ownColumns, ownColumns), columnsBeside},
          cells);
    const std::vector<Share> rows = sharesOf(0, letter.word.height, top, cell, placedRows);
    const int first = std::max(int(float(letter.left) - beside), 0),
              end = std::min(right + int(beside) + 1, letter.word.width);
    paint(letter.word, {rows, sharesOf(first, letter.left, float(letter.left) - beside, cell, columnsBeside), 0},
          cells);
    paint(letter.word, {rows, sharesOf(right, end, float(right), cell, columnsBeside), columnsBeside + ownColumns},
          cells);

    PlacedFeatures features{};
    int16_t* feature = features.data();
    for (const auto& row : cells)
        for (const float ink : row) *feature++ = int16_t(std::min(ink, 1.0F) * blackest);
    int16_t* size = feature;
    size[0] = int16_t(std::min(float(letter.own.width) / xHeight / 2, 1.0F) * blackest);
    size[1] = int16_t(std::min(xHeight / 40, 1.0F) * blackest);
    size[2] = letter.isCutLeft ? int16_t(blackest) : 0;
    size[3] = letter.isCutRight ? int16_t(blackest) : 0;
    return features;
}

int placedClassOf(int code) {
    const auto found =
        std::ranges::find_if(placedClasses, [=](std::string_view one) { return one.find(char(code)) != one.npos; });
    return code <= ' ' || code >= 127 || found == std::end(placedClasses) ? -1 : int(found - placedClasses);
}

bool Cls_KnowsPlacedLetters() {
    return Lang_CodePage() != WindowsPage::Cyrillic && Lang_CodePage() != WindowsPage::Greek;
}

PlacedChances placedChances(const PlacedFeatures& features) {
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
    std::ranges::transform(network.results, chances.begin(),
                           [&](int output) { return int(1000 * weights[size_t(strongest - output)] / sum); });
    return chances;
}
