#include "lines/segmentation/ReadingInPlace.h"

#include "imaging/rects/BoxSize.h"
#include "text/ChunkRaster.h"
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

// An ø, ß or «: the network would take it for what is most like it.
bool isStrange(const SChunk& chunk) {
    const Guess* best = chunk.guesses;
    return best && best->name[0] >= 128 && isOneCharacter(*best) && classOf(*best) < 0;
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

// The mark of a footnote: all letters that the network knows stand on the line.
bool isRaised(const Box& box, int xRow, int baseRow) {
    const int xHeight = baseRow - xRow + 1;
    return 2 * Box_Height(box) > xHeight && 4 * (baseRow - box.bottom) > xHeight;
}

void addReadings(SChunk& chunk, int place, int score) {
    for (const char one : placedClasses[place]) {
        const char name[] = {one, 0};
        Lex_InsertGuess(&chunk, name, nullptr, score, Evidence::Network);
    }
}

}

std::optional<PlacedFeatures> Wc_PlacedFeatures(const Lattice& lattice, const Candidate& candidate) {
    const LineZone &xLine = lattice.zones.xLine, &baseline = lattice.zones.baseline;
    if (!Cls_KnowsPlacedLetters() || !xLine.count || !baseline.count || baseline.value <= xLine.value)
        return std::nullopt;
    SChunk& chunk = *candidate.chunk;
    if (isRaised(chunk.box, xLine.value, baseline.value)) return std::nullopt;
    const Box& word = lattice.word.box;
    ByteRaster scratch;
    return placedFeaturesOf({.word = lattice.labels,
                             .own = rasterOf(chunk, scratch),
                             .left = chunk.box.left - word.left,
                             .top = chunk.box.top - word.top,
                             .xRow = xLine.value - word.top,
                             .baseRow = baseline.value - word.top,
                             .isCutLeft = candidate.start->crossesInk(),
                             .isCutRight = candidate.end->crossesInk()});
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
