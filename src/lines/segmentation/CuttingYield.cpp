#include "lines/flow/RecognitionRun.h"
#include "lines/segmentation/SegmentationSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

namespace {

constexpr int readsAsLetter = 500;   // noise seldom does
constexpr int leastShare = 30;       // percent of letters and digits; the worst print has 36, blots at most 24
constexpr int characterWindow = 800; // characters that are judged together; older ones fade
constexpr int passedOverAtOnce = 15; // words

}

bool Wc_CuttingPays() {
    CuttingYield& yield = currentRun().cutting;
    const bool pays = yield.characters < characterWindow || 100 * yield.letters >= leastShare * yield.characters;
    if (pays || yield.passedOver == passedOverAtOnce) return true;
    ++yield.passedOver;
    return false;
}

void Wc_NoteCutWord(const WordChunk& word) {
    CuttingYield& yield = currentRun().cutting;
    const int weight = 1 + yield.passedOver; // it stands for those passed over, too
    yield.passedOver = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        const bool isLetter = bestScore(chunk) >= readsAsLetter && beginsWith(&chunk, Char::Letter | Char::Digit);
        yield.letters += weight * isLetter;
        yield.characters += weight;
    }
    if (yield.characters < 2 * characterWindow) return;
    yield.letters /= 2;
    yield.characters /= 2;
}
