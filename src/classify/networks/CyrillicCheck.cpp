/*
 * Lets a small network check a chunk whose best reading is one of three similar Cyrillic letters,
 * and rescores its readings when the network disagrees. Cls_CheckCyrillic prepares the picture and
 * compares the decision with the top reading; Cls_RescoreCyrillic mixes both opinions and adds the
 * decided letter if it was missing.
 */
#include "classify/networks/CyrillicCheck.h"

#include "classify/networks/IntegerNetwork.h"
#include "classify/templates/ZoneDensities.h"
#include "text/ChunkRaster.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <span>

namespace {

constexpr uint8_t smallBit = 0x20;
constexpr int capitalsBelow = 15;

enum LetterClass { I, N, P, LatinU, LatinN, None, Classes };
// The order must follow LetterClass, as classes and positions are converted into each other.
constexpr uint8_t smallLetters[] = {232, 237, 239}; // of the first three classes

// Capitals differ by one bit: 200 and 232 both give I.
LetterClass classOf(uint8_t code) {
    const auto found = std::ranges::find(smallLetters, uint8_t(code | smallBit));
    return code < 192 || found == std::end(smallLetters) ? None : LetterClass(found - smallLetters);
}

// Outputs from -499 to 499 become 0 to 624, with a jump from 124 to 250 at zero.
int scoreOf(int output) { return output < 0 ? (output + 500) * 250 / 1000 : 250 + 750 * output / 1000; }

LetterClass strongest(std::span<const int16_t> outputs) {
    const auto best = std::max_element(outputs.begin(), outputs.begin() + None);
    // On a tie the letter wins over None.
    return *best < outputs[None] ? None : LetterClass(best - outputs.begin());
}

void Cls_RescoreCyrillic(SChunk& chunk, std::span<const int16_t> outputs, LetterClass decided) {
    bool isRead = false;
    for (Guess& reading : readingsOf(chunk)) {
        if (!Lex_IsSingleChar(&reading)) continue;
        const LetterClass own = classOf(reading.name[0]);
        isRead |= own == decided;
        // An output of 300 is worth 475, so a reading of 700 falls to 587, or 572 as a capital.
        int score = (scoreOf(outputs[own]) + reading.score) / 2;
        if (!(reading.name[0] & smallBit)) score -= capitalsBelow;
        Lex_SetGuessScore(&reading, std::max(score, 0), Evidence::Network);
    }
    Sc_SortGuesses(&chunk);
    // None has no letter to insert, and the caller keeps the Latin classes out, so decided stays
    // within smallLetters.
    if (decided == None || isRead) return;
    const CodePair pair = chunk.guesses->codePair;
    const uint8_t letter = smallLetters[decided];
    const int score = std::clamp(scoreOf(outputs[decided]), 0, 1000);
    const char small[] = {char(letter), 0}, capital[] = {char(letter & ~smallBit), 0};
    Lex_InsertGuess(&chunk, small, &pair, score, Evidence::Matcher | Evidence::Network);
    Lex_InsertGuess(&chunk, capital, &pair, std::max(score - capitalsBelow, 0), Evidence::Matcher | Evidence::Network);
}

}

int Cls_CheckCyrillic(SChunk* chunk) {
    const Guess* first = chunk->guesses;
    if (!first || !Lex_IsSingleChar(first) || classOf(first->name[0]) == None) return 0;
    // A copy, because the evaluation writes its results into the network.
    Network network = cyrillicNetwork();
    ByteRaster scratch{};
    ByteRaster letter = rasterOf(*chunk, scratch);
    Cls_Deslant(letter);
    if (const int failure = Nn_Evaluate(Cls_ZoneDensities(letter), network)) return failure;
    const LetterClass decided = strongest(network.results);
    if (decided != LatinU && decided != LatinN && decided != classOf(first->name[0]))
        Cls_RescoreCyrillic(*chunk, network.results, decided);
    return 0;
}
