#include "classify/languages/WordCategories.h"
#include "classify/languages/WordVerification.h"
#include "imaging/rects/BoxSize.h"
#include "lines/corrections/CorrectionSteps.h"
#include "lines/corrections/JoiningSteps.h"
#include "lines/corrections/WordSplits.h"
#include "lines/flow/LaterPasses.h"
#include "lines/flow/Lines.h"
#include "text/ChunkReadings.h"

namespace {

bool mayBeSeveral(const WordChunk& word) {
    constexpr int standsAlone = Category::WithMark | Category::Whole;
    constexpr uint32_t settled = Pass::InLexicon | Pass::DropCapital | Pass::JoinedToCapital;
    const int result = word.lexiconCategories;
    if (!(word.passFlags & settled) && !(result > 0 && result & standsAlone)) return true;
    return word.passFlags & Pass::FoundWeakly && result == Category::Odd && word.lexiconFlags == LexFlag::OddLetter;
}

void joinNeighbours(WordChunk& word, Visit visit) {
    const JoinSides sides = Wd_JoinSides(word);
    const JoinLimits limits = Wd_JoinGapLimits(word);
    if (sides.right) Wd_JoinRightwards(word, limits, visit);
    if (sides.left) Wd_JoinLeftwards(word, limits, visit);
}

// "A long", but not "I t"
bool areTwoWords(const WordChunk& capital, const WordChunk& rest, Visit visit) {
    const auto isWord = [visit](const WordChunk& word) { return Lex_CheckWordCopy(&word, visit) & Pass::InLexicon; };
    return rest.box.left - capital.box.right > capital.line->metrics.wordSpace && rest.schunks->next &&
           isWord(capital) && isWord(rest);
}

} // namespace

void Wd_ClassifyLineSpacing(const WordChunk& word) {
    const auto isWideBeside = [&](const WordChunk* pair, const WordChunk* neighbour) {
        return !neighbour || 2 * Box_Width(pair->box) >= 3 * Box_Width(neighbour->box);
    };
    bool& isLetterSpaced = word.line->metrics.isLetterSpaced;
    isLetterSpaced = false;
    for (const WordChunk* other = word.line->firstWord; other; other = other->next) {
        const int chunks = Wc_CountSChunks(other);
        if (chunks == 0 || chunks > 2) return;
        if (chunks == 2 && isWideBeside(other, other->prev) && isWideBeside(other, other->next)) return;
    }
    isLetterSpaced = true;
}

void Wd_CheckSplitWordJoin(WordChunk& word, Visit visit) {
    WordChunk* rest = word.next;
    if ((word.prev && word.prev->passFlags & Pass::DropCapital) || !rest || rest->passFlags & Pass::DropCapital ||
        !rest->schunks)
        return;
    if (areTwoWords(word, *rest, visit)) return;
    SChunk* capital = lastChunk(word);
    capital->next = rest->schunks;
    WordChunk whole = word;
    whole.next = rest->next;
    if (Lex_CheckWordCopy(&whole, visit) & Pass::InLexicon) {
        WordChunk* checked = &whole;
        Lex_PassWordCheck(checked, visit);
        word.passFlags |= Pass::Chunked | Pass::InLexicon | Pass::DropCapital | Pass::JoinedToCapital;
        rest->passFlags |= Pass::Chunked | Pass::InLexicon | Pass::JoinedToCapital;
        for (WordChunk* part : {&word, rest}) {
            part->lexiconFlags = 0;
            part->lexiconCategories = whole.lexiconCategories;
            part->lexiconSignature = whole.lexiconSignature;
        }
    } else if (visit != Visit::Last && !(rest->passFlags & Pass::InLexicon)) {
        word.passFlags &= ~Pass::CorrectionsDone;
    }
    capital->next = nullptr;
}

void Wd_PassWordCorrections(WordChunk*& word, Visit visit) {
    if (!word->line || !word->line->estimate) Ln_EnsureLineData(word, ReferenceNeed::Any);
    if (!word || !word->schunks || !word->line || word->line->lastWord->passFlags & Pass::Fresh) return;
    word->passFlags |= Pass::CorrectionsDone;
    if (word->wordFlags & Word::Leader) return;

    const bool wasSplit = Wd_SplitAtBrackets(*word, visit) || (mayBeSeveral(*word) && Wd_SplitLongWord(*word, visit));
    if (visit >= Visit::Again && !word->prev) Wd_ClassifyLineSpacing(*word);
    const bool mayJoin = !(word->passFlags & (Pass::DropCapital | Pass::JoinedToCapital)) &&
                         (!(word->passFlags & Pass::InLexicon) || word->passFlags & Pass::Numeric);
    if (!wasSplit && !(word->wordFlags & Word::Split) && mayJoin) joinNeighbours(*word, visit);
    if (!word->schunks) return;

    if (word->passFlags & Pass::MaybeNumeric && !(word->passFlags & Pass::InLexicon)) Wd_DecideNumeric(*word);
    if (word->passFlags & Pass::DropCapital) Wd_CheckSplitWordJoin(*word, visit);
    if (!(word->passFlags & (Pass::DropCapital | Pass::JoinedToCapital))) Wd_JoinHyphenatedWord(*word, visit);
    constexpr uint32_t isText = Pass::InLexicon | Pass::FirstReading | Pass::DropCapital | Pass::JoinedToCapital;
    if (!(word->passFlags & isText) && !word->line->groupStats.isRowOfSigns && Wd_IsNoiseWord(*word, visit))
        Wd_MarkNoiseWord(*word);
}
