#include "classify/ClassifierDecision.h"

#include "classify/DottedStem.h"
#include "classify/LookalikeChecks.h"
#include "classify/Reclassification.h"
#include "classify/languages/CharTables.h"
#include "classify/networks/CyrillicCheck.h"
#include "classify/templates/BhCheck.h"
#include "engine/EngineState.h"
#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/WordChunk.h"

namespace {

constexpr ByVisit<uint32_t> classifiedIn = {Chunk::ClassifiedFirst, Chunk::ClassifiedAgain, Chunk::ClassifiedLast};
constexpr LearntLetterCheck noneLearnt = [](SChunk&, const WordChunk&, int, Visit) { return 0; };
LearntLetterCheck learntLetters = noneLearnt;

constexpr ByVisit<int> leastStoreScore = {110, 100, 100};
constexpr ByVisit<int> goodScoreOfPoorPrint = {250, 400, 200};

// Readings that score so much are not questioned.
int goodScore(Visit visit) {
    if (!Eng_GetState(State::HasLexicon)) return 700;
    return readsPoorPrint() ? goodScoreOfPoorPrint[visit] : 400;
}

bool startsWithDigit(const SChunk& chunk) {
    return chunk.guesses && Lang_CharHasFlags(chunk.guesses->name[0], Char::Digit);
}

// `storeScore` is what the learnt letters gave.
bool needsMatcher(const SChunk& chunk, const WordChunk& word, Visit visit, int storeScore) {
    constexpr uint32_t onAnyVisit = Chunk::ClassifiedFirst | Chunk::ClassifiedAgain | Chunk::ClassifiedLast;
    if (chunk.flags & Chunk::Undecided && !(chunk.flags & onAnyVisit)) return true;
    if (chunk.flags & (Chunk::SkipStore | Chunk::Reclassify)) return true;
    if (startsWithDigit(chunk) && !(chunk.flags & classifiedIn[visit])) return true;
    if (chunk.flags & Chunk::Cleaned && storeScore == 0) return true;
    const bool capitalsAreInDoubt = chunk.flags & Chunk::LostCapital || word.passFlags & Pass::AllCapitals;
    return capitalsAreInDoubt && !readsPoorPrint() && !Eng_Page().isDottedPrint;
}

// Looks at what letters that are easily taken for each other differ in.
int settleLookAlikes(SChunk& chunk) {
    Cls_ReadDottedStem(&chunk);
    Wd_ResolveIl1Shape(chunk, !Eng_GetState(State::HasLexicon));
    if (Cls_LookalikeCheck(&chunk)) Cls_ResolveLookalikes(&chunk);
    if (Cls_DigitContextCheck(&chunk)) Cls_ResolveDigit(&chunk);
    Cls_ResolveBh(&chunk);
    Wd_DecidePointOrComma(chunk);
    if (Lang_CodePage() == WindowsPage::Cyrillic) Cls_CheckCyrillic(&chunk);
    return bestScore(chunk);
}

}

void Cls_SetLearntLetters(LearntLetterCheck check) { learntLetters = check ? check : noneLearnt; }

int Cls_ClassifySChunk(WordChunk* word, SChunk* chunk, Visit visit, ChunkReading reading) {
    Sc_EstimateStrokeWidth(chunk);
    // What learnt letters say is weighed against the templates: one that was learnt wrongly would spread.
    const bool isWeak = bestScore(*chunk) < goodScore(visit);
    const bool asksStore = !(chunk->flags & Chunk::SkipStore);
    const int storeScore = asksStore ? learntLetters(*chunk, *word, leastStoreScore[visit], visit) : 0;
    if ((reading != ChunkReading::Usual && isWeak) || needsMatcher(*chunk, *word, visit, storeScore)) {
        Cls_Reclassify(chunk, word, visit, reading == ChunkReading::Trial);
        chunk->flags |= classifiedIn[visit];
        chunk->flags &= ~uint32_t(Chunk::LostCapital | Chunk::SkipStore | Chunk::Cleaned | Chunk::JudgedInPlace);
    }
    chunk->flags &= ~uint32_t(Chunk::Undecided);

    constexpr int worthThinning = 500;
    const int best = settleLookAlikes(*chunk);
    if (best > worthThinning) Sc_DropTrailingGuesses(worthThinning, chunk);
    return best;
}
