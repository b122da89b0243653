#include "lines/segmentation/ReadingInPlace.h"

#include "classify/languages/CharTables.h"
#include "fragments/ScanFragment.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/heights/LineZonePass.h"
#include "text/ChunkRaster.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>

namespace {

using BestScores = std::array<int, noLetter>; // by class

// The class of the character, or of the letter under its accent; -1: none.
int classOf(const Guess& guess) {
    if (!isOneCharacter(guess)) return -1;
    const int code = guess.name[0];
    return placedClassOf(code < 128 ? code : Lang_CharLookAlikeKey(code));
}

// An old-style figure, an ø, ß or «, or a clear ~ or brace: the network would take it for what is most like it.
bool isStrange(const SChunk& chunk) {
    constexpr int clear = 500;
    const Guess* best = chunk.guesses;
    const bool isCut = chunk.flags & (Chunk::LeftCutInInk | Chunk::RightCutInInk);
    if (!isCut && pageLore().hasOldFigures() && beginsWith(&chunk, Char::Digit)) return true;
    return best && isOneCharacter(*best) && classOf(*best) < 0 && (best->name[0] >= 128 || best->score >= clear);
}

BestScores bestScores(const SChunk& chunk) {
    BestScores best{};
    for (const Guess* guess = chunk.guesses; guess; guess = guess->next)
        if (const int place = classOf(*guess); place >= 0)
            best[size_t(place)] = std::max(best[size_t(place)], guess->score);
    return best;
}

// What never looks right in its place keeps this part of its score, in thousandths; what surely does scores at least so
// much.
constexpr int keptPart = 500, sureScore = 700;

int weighed(int score, int chance) {
    return std::max(score * (keptPart + (1000 - keptPart) * chance / 1000) / 1000, sureScore * chance / 1000);
}

void addReadings(SChunk& chunk, int place, int score) {
    for (const char one : placedClasses[place]) {
        const char name[] = {one, 0};
        Lex_InsertGuess(&chunk, name, nullptr, score, Evidence::Network);
    }
}

struct LetterRows {
    int xRow, baseRow; // of the page
};

// The row on which most of the word's pieces stand that are as high as small letters.
int usualBottom(const WordChunk& word, int xHeight) {
    std::vector<int> bottoms;
    for (const ScanFragment* piece = word.fragments; piece; piece = piece->next)
        if (5 * Box_Height(piece->box) >= 4 * xHeight) bottoms.push_back(piece->box.bottom);
    if (bottoms.empty()) return word.box.bottom;
    return medianOf(bottoms);
}

// Where the line doesn't tell its heights, those of earlier print are taken.
std::optional<LetterRows> letterRows(const WordChunk& word, const LineZones& zones) {
    constexpr int sure = 3;
    const LineZone &xLine = zones.xLine, &baseline = zones.baseline;
    int& xHeight = pageLore().xHeight;
    if (xLine.count && baseline.count && baseline.value > xLine.value) {
        if (std::min(xLine.count, baseline.count) >= sure) xHeight = baseline.value - xLine.value + 1;
        return LetterRows{xLine.value, baseline.value};
    }
    const int height = Box_Height(word.box);
    if (!xHeight || 5 * height < 4 * xHeight || height > 3 * xHeight) return std::nullopt;
    const int base = baseline.count ? baseline.value : usualBottom(word, xHeight);
    return LetterRows{base - xHeight + 1, base};
}

// Nothing where the height of letters is not known or the network doesn't know the script.
std::optional<PlacedWord> placedWord(const WordChunk& word, const ByteRaster& ink, const LineZones& zones) {
    if (!Lang_IsLatinScript()) return std::nullopt;
    const std::optional<LetterRows> rows = letterRows(word, zones);
    if (!rows) return std::nullopt;
    return PlacedWord(ink, rows->xRow - word.box.top, rows->baseRow - word.box.top);
}

std::optional<PlacedChances> judge(PlacedWord& place, const Box& word, SChunk& chunk, bool isCutLeft, bool isCutRight) {
    ByteRaster scratch;
    const PlacedLetter letter{.own = rasterOf(chunk, scratch),
                              .left = chunk.box.left - word.left,
                              .top = chunk.box.top - word.top,
                              .isCutLeft = isCutLeft,
                              .isCutRight = isCutRight};
    if (place.isRaised(letter)) return std::nullopt;
    return Wc_JudgeInPlace(place.featuresOf(letter), chunk.box);
}

}

void Wc_PlaceLetters(Lattice& lattice) { lattice.place = placedWord(lattice.word, lattice.labels, lattice.zones); }

std::optional<PlacedChances> Wc_JudgeCandidate(Lattice& lattice, const Candidate& candidate) {
    if (!lattice.place) return std::nullopt;
    return judge(*lattice.place, lattice.word.box, *candidate.chunk, candidate.start->crossesInk(),
                 candidate.end->crossesInk());
}

int Wc_ChanceOf(const PlacedChances& chances, const Guess& reading) {
    const int place = classOf(reading);
    return place < 0 ? 0 : chances[size_t(place)];
}

void Wc_WeighInPlace(const PlacedChances& chances, SChunk& chunk) {
    if (chunk.flags & Chunk::JudgedInPlace || isStrange(chunk)) return;
    chunk.flags |= Chunk::JudgedInPlace;
    const BestScores before = bestScores(chunk);
    for (Guess* guess = chunk.guesses; guess; guess = guess->next) {
        const int place = classOf(*guess), best = place < 0 ? 0 : before[size_t(place)];
        if (best < 1) continue;
        // Readings of one class keep their proportions.
        guess->score = std::max(weighed(best, chances[size_t(place)]) * guess->score / best, 1);
    }
    constexpr int likely = 800, scoreOfAdded = 600;
    const int first = int(std::ranges::max_element(chances) - chances.begin()), chance = chances[size_t(first)];
    if (first != noLetter && chance > likely && !before[size_t(first)])
        addReadings(chunk, first, scoreOfAdded * chance / 1000);
    Sc_SortGuesses(&chunk);
}

void Wc_JudgeUncutLetters(WordChunk& word) {
    const auto isDoubtful = [](const SChunk& chunk) {
        const int score = bestScore(chunk);
        return score > 0 && score < readsWell && (chunk.combs || chunk.raster);
    };
    if (std::ranges::none_of(chunksOf(word), isDoubtful)) return;
    LineZones zones;
    Ln_EstimateZonesFor(&word, zones, nullptr);
    ByteRaster ink;
    std::optional<PlacedWord> place = placedWord(word, ink, zones);
    // A few letters that stand alone don't tell how high they are.
    if (!place || !pageLore().xHeight) return;
    Blob_RenderItems(word.box, word.fragments, ink);
    for (SChunk& chunk : chunksOf(word)) {
        if (!isDoubtful(chunk)) continue;
        const std::optional<PlacedChances> chances =
            judge(*place, word.box, chunk, chunk.flags & Chunk::LeftCutInInk, chunk.flags & Chunk::RightCutInInk);
        if (chances) Wc_WeighInPlace(*chances, chunk);
    }
}
