#include "classify/Reclassification.h"

#include "classify/CandidateMemory.h"
#include "classify/languages/CharTables.h"
#include "classify/networks/NetworkVerdict.h"
#include "classify/templates/MatchQuery.h"
#include "engine/EngineState.h"
#include "engine/Parameters.h"
#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"
#include "text/LetterHeight.h"
#include "text/SChunk.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <algorithm>

namespace {

// Whether the templates' answer is worth a second opinion.
bool needsNetwork(const SChunk& chunk, const WordChunk* word, Visit visit, int score, bool isTrial) {
    const bool lacksLexicon = word && !Eng_GetState(State::HasLexicon);
    if (readsPoorPrint() || !Eng_GetParam(Param::Reread)) return false;
    // To the templates, parts of touching letters look like other letters. They are judged in their place instead,
    // where that is possible.
    if (lacksLexicon || (isTrial && !Lang_IsLatinScript())) return true;
    constexpr ByVisit<int> goodScores = {700, 600, 500};
    const int height = Box_Height(chunk.box);
    return height < MatchQuery::smallHeight || score < goodScores[visit] ||
           height > pageLimits().largestCharacterHeight;
}

int Cls_BuildCandidates(CandidateList& list, SChunk& chunk, WordChunk* word, Visit visit, bool isTrial) {
    const int best = Tm_MatchTwice(list, &chunk, word, visit);
    if (list.candidates.empty() || !needsNetwork(chunk, word, visit, best, isTrial)) return best;
    return Cls_NetReclassify(list, chunk).value_or(best);
}

// Of a word the classifiers see only how large the letters of its line are.
ShapeVerdict candidatesFor(SChunk& chunk, WordChunk* word, Visit visit, bool isTrial) {
    const LineMetrics line = word && word->line ? word->line->metrics : LineMetrics{};
    const bool hasPieces = chunk.pieces > 1 || (chunk.combs && chunk.combs->next);
    return CandidateMemory::recall(
        chunk,
        {bool(word), line.charWidth, line.charHeight, hasPieces, int(visit), isTrial, Eng_GetState(State::HasLexicon)},
        [&] {
            ShapeVerdict found;
            found.best = Cls_BuildCandidates(found.list, chunk, word, visit, isTrial);
            return found;
        });
}

ReadingRules rulesFor(const SChunk& chunk, const WordChunk* word, bool isTrial = false) {
    return {.lowestLetter = lowestLetter(word),
            .isFirstOfWord = word && chunk.box.left == word->box.left,
            .isLattice = isTrial};
}

void clearJoinRequests(SChunk& chunk) { chunk.flags &= ~uint32_t(Chunk::WantsLeft | Chunk::WantsRight); }

}

int Cls_Reclassify(SChunk* chunk, WordChunk* word, Visit visit, bool isTrial) {
    clearJoinRequests(*chunk);
    const auto [list, best] = candidatesFor(*chunk, word, visit, isTrial);
    if (best == 0) return 0;
    ReadingRules rules = rulesFor(*chunk, word, isTrial);
    rules.leastScore = std::min(std::max(best - list.scoreMargin, 0), best / 5);
    return Cls_ApplyCandidates(*chunk, list, rules);
}

int Cls_RematchSChunk(SChunk* chunk, WordChunk* word, Visit visit, const char* allowed) {
    clearJoinRequests(*chunk);
    CandidateList list;
    Tm_ScanAllTemplates(list, chunk, word, visit, allowed);
    ReadingRules rules = rulesFor(*chunk, word);
    rules.allowed = allowed ? allowed : "";
    return Cls_ApplyCandidates(*chunk, list, rules);
}
