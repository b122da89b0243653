#include "classify/CyrillicCheck.h"

#include "classify/ChunkRaster.h"
#include "classify/IntegerNetwork.h"
#include "classify/ReadingList.h"
#include "imaging/RasterShaping.h"

#include <algorithm>
#include <cstdlib>
#include <span>

namespace {

constexpr int byNetwork = 28; // reason
constexpr uint8_t smallBit = 0x20;
constexpr int capitalsBelow = 15;

enum LetterClass { I, N, P, LatinU, LatinN, None, Classes };
constexpr uint8_t smallLetters[] = {232, 237, 239}; // of the first three classes

LetterClass classOf(uint8_t code) {
    const auto found = std::ranges::find(smallLetters, uint8_t(code | smallBit));
    return code < 192 || found == std::end(smallLetters) ? None : LetterClass(found - smallLetters);
}

int scoreOf(int output) { return output < 0 ? (output + 500) * 250 / 1000 : 250 + 750 * output / 1000; }

LetterClass strongest(std::span<const int16_t> outputs) {
    const auto best = std::max_element(outputs.begin(), outputs.begin() + None);
    return *best < outputs[None] ? None : LetterClass(best - outputs.begin());
}

void Cls_RescoreCyrillic(SChunk& chunk, std::span<const int16_t> outputs, LetterClass decided) {
    bool isRead = false;
    for (Guess* reading = chunk.guesses; reading; reading = reading->next) {
        if (!Lex_IsSingleChar(reading)) continue;
        const LetterClass own = classOf(reading->name[0]);
        isRead |= own == decided;
        int score = (scoreOf(outputs[own]) + reading->score) / 2;
        if (!(reading->name[0] & smallBit)) score -= capitalsBelow;
        Lex_SetGuessScore(reading, std::max(score, 0), byNetwork, Evidence::Network);
    }
    Sc_SortGuesses(&chunk);
    if (decided == None || isRead) return;
    const CodePair pair = chunk.guesses->codePair;
    const uint8_t letter = smallLetters[decided];
    const int score = std::clamp(scoreOf(outputs[decided]), 0, 1000);
    const char small[] = {char(letter), 0}, capital[] = {char(letter & ~smallBit), 0};
    Lex_InsertGuess(&chunk, small, &pair, score, byNetwork, Evidence::Matcher | Evidence::Network);
    Lex_InsertGuess(&chunk, capital, &pair, std::max(score - capitalsBelow, 0), byNetwork,
                    Evidence::Matcher | Evidence::Network);
}

// How far the ink stands off the two edges in some rows, all rows together. Each edge is sought in its own half.
struct Margins {
    int left = 0, right = 0;
};
Margins marginsOf(const ByteRaster& letter, int firstRow, int rows) {
    Margins margins;
    for (int y = firstRow; y < firstRow + rows; ++y) {
        const uint8_t* row = letter.row(y);
        int left = 0, right = 0;
        while (left < letter.width / 2 && !row[left]) ++left;
        while (right < letter.width / 2 && !row[letter.width - 1 - right]) ++right;
        margins.left += left;
        margins.right += right;
    }
    return margins;
}

void shiftLeft(uint8_t* row, int width, int columns) {
    const int shift = std::min(columns, width);
    std::copy(row + shift, row + width, row);
    std::fill(row + width - shift, row + width, uint8_t(0));
}

}

int Cls_CheckCyrillic(SChunk* chunk) {
    const Guess* first = chunk->guesses;
    if (!first || !Lex_IsSingleChar(first) || classOf(first->name[0]) == None) return 0;
    Network network = cyrillicNetwork();
    if (network.layers.empty()) return 0;
    ByteRaster letter{};
    Blob_RenderSChunk(*chunk, letter);
    Cls_Deslant(letter);
    if (const int failure = Nn_Evaluate(Cls_ZoneDensities(letter), network)) return failure;
    const LetterClass decided = strongest(network.results);
    if (decided != LatinU && decided != LatinN && decided != classOf(first->name[0]))
        Cls_RescoreCyrillic(*chunk, network.results, decided);
    return 0;
}

void Cls_Deslant(ByteRaster& letter) {
    const int quarter = letter.height / 4;
    if (quarter < 1) return;
    const Margins top = marginsOf(letter, 0, quarter), bottom = marginsOf(letter, letter.height - quarter, quarter);
    if (top.left <= bottom.left || top.right >= bottom.right) return;
    const int leftLean = 4 * (top.left - bottom.left) / (3 * quarter);
    const int rightLean = 4 * (bottom.right - top.right) / (3 * quarter);
    const int tolerance = letter.width < 4 ? 1 : (letter.width + 4) / 8;
    if (std::min(leftLean, rightLean) < 3 || std::abs(leftLean - rightLean) > tolerance) return;

    const int rowsForEachStep = std::max(letter.height / leftLean, 1);
    for (int y = 0; y < letter.height; ++y)
        shiftLeft(letter.row(y), letter.width, std::max(leftLean - y / rowsForEachStep, 0));
    int firstRow, firstColumn;
    Blob_CropRaster(letter, firstRow, firstColumn);
}

ZoneDensities Cls_ZoneDensities(const ByteRaster& letter) {
    constexpr int cells = 9, fixedPoint = 14;
    ZoneDensities densities{};
    if (letter.width < 1 || letter.height < 1) return densities;
    const int stepX = (cells << fixedPoint) / letter.width, stepY = (cells << fixedPoint) / letter.height;
    std::array<int, cells * cells> total{}, ink{};
    for (int y = 0; y < letter.height; ++y)
        for (int x = 0; x < letter.width; ++x) {
            const size_t cell = size_t((int64_t(y) * stepY >> fixedPoint) * cells + (int64_t(x) * stepX >> fixedPoint));
            ++total[cell];
            ink[cell] += letter.row(y)[x] != 0;
        }
    constexpr int blackest = 512;
    for (size_t i = 0; i < densities.size(); ++i)
        if (total[i]) densities[i] = int16_t(int64_t(blackest) * ink[i] / total[i]);
    const int highest = *std::ranges::max_element(densities);
    for (int16_t& density : densities)
        if (density) density = int16_t(blackest * density / highest);
    return densities;
}
