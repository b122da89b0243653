// Decides whether a word is finished, and learns from those that are read well.

#include "classify/languages/WordCategories.h"
#include "engine/EngineState.h"
#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"
#include "lines/corrections/WordSplits.h"
#include "lines/flow/LaterPasses.h"
#include "lines/flow/Segmentation.h"
#include "lines/rereading/ReadingChecks.h"
#include "lines/rereading/WordLearning.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <cstring>

namespace {

// Either flag is enough where this is tested with a plain &, while has() asks for all the flags it
// is given.
constexpr uint32_t accepted = Pass::InLexicon | Pass::Numeric;
constexpr uint32_t allPasses =
    Pass::Chunked | Pass::LexiconDone | Pass::ZonesDone | Pass::FontDone | Pass::CorrectionsDone;
// FontDone is left out, so a settled word still has to get it before isReadyFor lets it through.
constexpr uint32_t skippedPasses =
    Pass::Chunked | Pass::LexiconDone | Pass::ZonesDone | Pass::CorrectionsDone | Pass::InLexicon;

bool has(const WordChunk& word, uint32_t flags) { return (word.passFlags & flags) == flags; }

bool isAllUnread(const WordChunk& word) {
    for (const SChunk& chunk : chunksOf(word))
        if (!chunk.guesses || chunk.guesses->name[0] != CharCode::WordFiller) return false;
    return true;
}

// The rest of such a word stands in the next line.
bool Wd_EndsInLineHyphen(const WordChunk& word) {
    // Only a word wider than one and a half times the smallest rule counts: with a rule of 40, it
    // must be wider than 60.
    if (2 * Box_Width(word.box) <= 3 * pageLimits().smallestRuleWidth) return false;
    const SChunk* last = word.schunks;
    while (last && last->next) last = last->next;
    // A last chunk without a reading might be a hyphen, so it counts as one.
    if (!last || !last->guesses) return true;
    const uint8_t* name = last->guesses->name;
    const size_t length = std::strlen(readingText(*last->guesses));
    return length > 0 && Lang_CharHasFlags(name[length - 1], Char::Hyphen);
}

// False: some chunk of the word is weak.
bool judgeReadings(WordChunk& word, Visit visit) {
    const bool allUnread = isAllUnread(word), isSettled = word.passFlags & Pass::Settled;
    // A settled word skips the search for weak chunks, unless nothing in it was read.
    if (isSettled && !allUnread) {
        word.passFlags |= skippedPasses;
        return true;
    }
    const bool isGood = Wd_MarkWeakChunks(word, allUnread, visit);
    if (isGood && isSettled) word.passFlags |= skippedPasses;
    return isGood;
}

KnownBy proofOf(const WordChunk& word) { return word.lexiconSignature ? KnownBy::LexiconWord : KnownBy::Reading; }

bool isLastResort(const WordChunk& word) {
    return word.lexiconCategories > 0 && word.lexiconCategories & Category::LastResort;
}

// Whether the word may be judged already; before that, it only adds to its line.
bool isReadyFor(WordChunk& word, Visit visit) {
    // Even on the last visit a false answer is possible: for a word that isn't chunked, lacks a
    // pass, or is known to the lexicon but has no font number yet.
    const bool isAccepted = word.passFlags & accepted;
    if (!(word.passFlags & Pass::Chunked)) return false;
    Wd_ApplyCharUpdates(word, {});
    if (visit != Visit::Last && isAccepted && Wd_DropUnsureReadings(word)) return false;
    if (!word.next) {
        Wd_ApplyCharUpdates(word, {}, false);
        // Only a word with none behind it can be broken at the line's end; it waits for a later
        // visit.
        if (visit != Visit::Last && Wd_EndsInLineHyphen(word)) return false;
    }
    if (visit == Visit::First) {
        if (!word.line || !word.line->estimate || Wd_HidesSpaceAtBracket(word)) return false;
        // On the first visit a numeric word passes on its characters but is never finished.
        if (word.passFlags & Pass::Numeric) {
            Wd_ApplyCharUpdates(word, KnownBy::Reading);
            return false;
        }
        if (!has(word, allPasses | Pass::InLexicon)) return false;
    }
    // The word teaches its characters now and waits for its font. Settled words are exempt.
    if (word.passFlags & Pass::InLexicon && !(word.passFlags & Pass::Settled) && !word.fontNumber) {
        Wd_ApplyCharUpdates(word, proofOf(word));
        return false;
    }
    return has(word, allPasses);
}

void learnFrom(WordChunk& word, Visit visit) {
    const bool hasLexicon = Eng_GetState(State::HasLexicon);
    if (has(word, allPasses | Pass::InLexicon) || word.wordFlags & Word::Leader)
        Wd_ApplyCharUpdates(word, proofOf(word));
    else if (visit == Visit::Last ? isLastResort(word) : !hasLexicon)
        Wd_LearnConfidentChunks(word);
}

// Weak letters don't matter in a word that the lexicon knows.
bool isGoodEnough(WordChunk& word, bool isGood, Visit visit) {
    if (isGood) return true;
    if (!(word.passFlags & Pass::InLexicon)) return isLastResort(word);
    // The call comes first because it also clears marks, which has to happen with or without a
    // lexicon.
    if (Wd_ClearTrustedWeakChunks(word, visit) || !Eng_GetState(State::HasLexicon)) return true;
    return visit != Visit::Last && word.passFlags & Pass::FirstReading;
}

// The order matters: readings are judged, doubtful acceptance is withdrawn, and only then is
// readiness tested. True means that the word is finished; false leaves it for another visit,
// though its flags, readings and what was learnt from it may have changed.
bool Wd_ReReadWord(WordChunk& word, Visit visit) {
    if (!word.schunks) return false;
    if (visit != Visit::Last && !(word.passFlags & Pass::Segmented) && mayBeCutWrongly(word)) {
        word.passFlags &= ~uint32_t(Pass::Chunked); // the next visit cuts them
        return false;
    }
    const bool isGood = judgeReadings(word, visit);
    // Has to follow judgeReadings, which may just have set InLexicon.
    if (word.lexiconFlags & LexFlag::Ambiguous && visit != Visit::Last) word.passFlags &= ~accepted;
    // On the last visit the other readings are tried before readiness is tested, so that what they
    // change still counts. isGood isn't worked out again.
    if (!(word.passFlags & accepted) && visit == Visit::Last) Wd_ReReadChecks(word);
    if (!isReadyFor(word, visit)) return false;

    learnFrom(word, visit);
    // Such a word is refused only after learnFrom has had it.
    if (word.passFlags & Pass::FoundWeakly) return false;
    if (word.wordFlags & Word::Leader) return true;
    if (!isGoodEnough(word, isGood, visit)) return false;
    if (!(word.passFlags & Pass::InLexicon) && word.passFlags & Pass::FirstReading) return false;
    // On the last visit an unaccepted word has been through these checks above, so being unproven
    // is no reason to repeat them.
    const bool isUnproven = !(word.passFlags & accepted) && visit != Visit::Last;
    if (isUnproven || !Eng_GetState(State::HasLexicon)) Wd_ReReadChecks(word);
    return true;
}

} // namespace

bool Wd_PassReRead(WordChunk*& word, Visit visit) { return Wd_ReReadWord(*word, visit); }
