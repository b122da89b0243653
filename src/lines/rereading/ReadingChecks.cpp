#include "lines/rereading/ReadingChecks.h"

#include "classify/CharLookups.h"
#include "classify/CharTables.h"
#include "classify/SChunk.h"
#include "engine/control/EngineState.h"
#include "engine/control/Parameters.h"
#include "lines/WordChunk.h"
#include "lines/rereading/CharacterClasses.h"
#include "lines/rereading/GreekAccents.h"
#include "lines/rereading/Substitutions.h"

namespace {

bool substitute(WordChunk& word) {
    return Wd_TrySplitPairs(&word) || Wd_TryVToY(&word) || Wd_TryLookalikeStrings(&word) ||
           (!Lang_GetSubstitutes().empty() && Wd_TryReclassify(&word));
}

void Wd_WordScans(WordChunk& word) {
    for (const SChunk* chunk = word.schunks; chunk; chunk = chunk->next)
        if (!chunk->guesses) return;
    harmoniseClasses(word);
    Wd_DigitRuns(word);
    Wd_ApostropheLetters(word);
    if (Lang_CodePage() != WindowsPage::Greek) return;
    Wd_GreekAccents(word);
    Wd_GreekCapitals(word);
}

} // namespace

void Wd_ReReadChecks(WordChunk& word) {
    if (!Eng_GetParam(Param::Reread)) return;
    if (!Eng_GetState(State::HasLexicon) || !substitute(word)) Wd_WordScans(word);
}
