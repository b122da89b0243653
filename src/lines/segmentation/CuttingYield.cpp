#include "engine/EngineState.h"
#include "lines/PageLore.h"
#include "lines/segmentation/SegmentationSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>

namespace {

constexpr int readsAsLetter = 500;    // noise seldom does
constexpr int leastShare = 30;        // percent of letters and digits; the worst print has 36, blots at most 24
constexpr int characterWindow = 800;  // characters that are judged together; older ones fade
constexpr int enoughForATrial = 30;   // of a region that is read only to see whether it holds text
constexpr int passedOverAtOnce = 15;  // words
constexpr int triesForCharacter = 10; // of worn print; a word that takes more counts as a longer one

}

bool Wc_CuttingPays() {
    CuttingYield& yield = pageLore().cutting;
    const int enough = Eng_GetState(State::ObjectAlone) ? enoughForATrial : characterWindow;
    const bool pays = yield.characters < enough || 100 * yield.letters >= leastShare * yield.characters;
    if (pays || yield.passedOver == passedOverAtOnce) return true;
    ++yield.passedOver;
    return false;
}

void Wc_NoteCutWord(const Lattice& lattice) {
    CuttingYield& yield = pageLore().cutting;
    const int weight = 1 + yield.passedOver; // it stands for those passed over, too
    yield.passedOver = 0;
    int characters = 0;
    for (const SChunk& chunk : chunksOf(lattice.word)) {
        const bool isLetter = bestScore(chunk) >= readsAsLetter && beginsWith(&chunk, Char::Letter | Char::Digit);
        yield.letters += weight * isLetter;
        ++characters;
    }
    const int tries = int(std::ranges::count_if(lattice.candidates, &Candidate::isClassified));
    yield.characters += weight * std::max(characters, tries / triesForCharacter);
    if (yield.characters < 2 * characterWindow) return;
    yield.letters /= 2;
    yield.characters /= 2;
}
