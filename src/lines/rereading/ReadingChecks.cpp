/*
 * Runs the repairs for a doubtful word: first the substitutions that need the lexicon's consent,
 * then, if none was accepted or there is no lexicon, the scans that need none.
 */
#include "lines/rereading/ReadingChecks.h"

#include "classify/languages/CharLookups.h"
#include "engine/EngineState.h"
#include "engine/Parameters.h"
#include "text/Ranges.h"
#include "text/SChunk.h"
#include "text/WordChunk.h"

namespace {

bool substitute(WordChunk& word) {
    // Stops at the first success, so later attempts never alter a word that was just accepted.
    return Wd_TrySplitPairs(&word) || Wd_TryTornLetters(&word) || Wd_TryVToY(&word) || Wd_TryLookalikeStrings(&word) ||
           (!Lang_GetSubstitutes().empty() && Wd_TryReclassify(&word));
}

void Wd_WordScans(WordChunk& word) {
    // One unread chunk stops all the scans.
    for (const SChunk& chunk : chunksOf(word))
        if (!chunk.guesses) return;
    harmoniseClasses(word);
    Wd_DigitRuns(word);
    Wd_ApostropheLetters(word);
    Wd_GreekAccents(word);
    Wd_GreekCapitals(word);
}

} // namespace

void Wd_ReReadChecks(WordChunk& word) {
    if (!Eng_GetParam(Param::Reread)) return;
    if (!Eng_GetState(State::HasLexicon) || !substitute(word)) Wd_WordScans(word);
}
