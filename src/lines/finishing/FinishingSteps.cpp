/*
 * Settles the last readings of a word and then of its line by running fixed tables of named steps,
 * each handed to the current run together with its name. runFinishingSteps takes one word through
 * wordSteps and passes over a step that is not meant for its kind of word. The two line passes go
 * through tables of their own, where ofEachWord lifts a word function to a whole line. Words and
 * the page's lore are changed in place, so a step sees what the ones before it have left, and
 * moving a row can change the result.
 */
#include "lines/finishing/FinishingSteps.h"

#include "classify/languages/CharTables.h"
#include "classify/languages/LanguageSets.h"
#include "engine/EngineState.h"
#include "engine/Parameters.h"
#include "lines/PageLore.h"
#include "lines/chunking/TwinMarks.h"
#include "lines/confidence/WordConfidence.h"
#include "lines/finishing/ReadingDecisions.h"
#include "lines/flow/LaterPasses.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/proofreading/Proofreading.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "lines/rereading/ReadingChecks.h"
#include "lines/rereading/WordLearning.h"
#include "lines/search/LetterPictures.h"
#include "lines/search/WordSearch.h"
#include "text/Ranges.h"
#include "text/TextLine.h"

#include <span>

namespace {

// Words in Latin script are left alone. Elsewhere the case form is worked out only if neither form
// flag is set yet, and then applied. A word in the lexicon skips both while State::HasLexicon is
// set, but it is still kept to one alphabet.
void readInOneAlphabet(WordChunk& word) {
    if (Lang_IsLatinScript()) return;
    if (!(word.passFlags & Pass::InLexicon && Eng_GetState(State::HasLexicon))) {
        if (!(word.passFlags & (Pass::NativeForm | Pass::ForeignForm))) Wd_CaseForm(&word);
        Wd_ApplyCaseForm(&word);
    }
    Wd_KeepOneAlphabet(word);
}

void readByPictures(WordChunk& word) {
    // Within one run of the steps this comes before searchWord, so a word is compared with
    // pictures learnt earlier, not with its own.
    if (word.baseRow > 0) Wd_ReadByPictures(word, pageLore().letterPictures);
}

// Proofreading mends printed words as well. But it has seen less of typewriters, and not the host's list. For a lone
// letter there is no other word.
bool paysToSearch(const WordChunk& word) {
    if (!word.schunks || !word.schunks->next) return false;
    return !isProofread() || Wd_HasSearchPartner() || (word.line && word.line->metrics.grid);
}

// A word that was read surely needs no other, even when nobody knows it.
void searchWord(WordChunk& word) {
    if (!Eng_GetParam(Param::WordSearch) || Eng_GetState(State::ObjectAlone)) return;
    LetterPictures& pictures = pageLore().letterPictures;
    // The conditions run from left to right: the confidence is scored only if a search pays, and
    // the search starts only if that score is not zero. Pictures are learnt in the other branch
    // alone, so a word that the search has just changed does not teach its letters, even if it is
    // in the lexicon.
    if (paysToSearch(word) && Wd_ScoreWordConfidence(word) && Wd_SearchWord(word, pictures))
        Wd_ApplyCharUpdates(word, KnownBy::Search);
    else if (word.passFlags & (Pass::InLexicon | Pass::Numeric))
        pictures.learn(word);
    // Comes after the updates, so the page learns the word as the search has left it. The early
    // return above skips this, too.
    pageLore().pageWords.learn(word);
}

enum class Words { All, Known, Unknown };

struct WordStep {
    const char* name;
    void (*run)(WordChunk&);
    Words words; // that it may change
};

constexpr WordStep wordSteps[] = {
    {"one alphabet", readInOneAlphabet, Words::All},
    {"case inside known words", readInsideKnown, Words::Known},
    {"as elsewhere on the page", readByPictures, Words::All},
    {"Roman numbers", readRomanNumber, Words::All},
    {"I at the start", readStart, Words::All},
    {"bare strokes marked", markBareStrokes, Words::All},
    {"bare strokes", readBareStrokes, Words::All},
    {"lone O", readLoneRing, Words::All},
    {"measures", readMeasures, Words::All},
    {"a letter as heading", readHeadingLetter, Words::All},
    {"letters behind figures", readLettersBehindFigures, Words::All},
    {"angle quotes", readAngleQuotes, Words::All},
    {"turned marks", readTurnedMarks, Words::All},
    {"pairs of brackets", pairBrackets, Words::All},
    {"word search", searchWord, Words::All},
    {"sizes of letters", [](WordChunk& word) { pageLore().letterSizes.learn(word); }, Words::All},
};

// Asked anew before each step, by the flags as they are then: if a step sets or clears
// Pass::InLexicon, the rows after it go by the new value.
bool mayChange(const WordStep& step, const WordChunk& word) {
    const Words kind = word.passFlags & Pass::InLexicon ? Words::Known : Words::Unknown;
    return step.words == Words::All || step.words == kind;
}

struct LineStep {
    const char* name;
    void (*run)(TextLine&);
};

// The word function is a template argument, not a captured value, so each use is a plain function
// whose address fits LineStep::run and can stand in a constexpr table.
template<void (*step)(WordChunk&)> void ofEachWord(TextLine& line) {
    for (WordChunk& word : wordsOf(line)) step(word);
}

void joinGreekAccents(WordChunk& word) {
    if (Lang_CodePage() == WindowsPage::Greek) Wd_GreekAccents(word);
}

constexpr LineStep punctuationSteps[] = {
    {"words parted", Ln_PartFinishedWords},
    {"spaced letters", Ln_JoinSpacedLetters},
    {"stops of typewriters", Ln_SettleTypewrittenStops},
    {"commas", ofEachWord<Ln_FindCommas>},
    {"percent signs", ofEachWord<Ln_MakePercentSigns>},
    {"slanted colons", ofEachWord<Ln_MakeSlantedColons>},
    {"Greek accents", ofEachWord<joinGreekAccents>}, // that would pass for quotation marks
    {"quotation marks", ofEachWord<Ln_NormaliseQuotes>},
    {"dashes", ofEachWord<Ln_MergeDashes>},
    {"underlines", ofEachWord<Ln_MarkUnderlinedWord>},
    {"hyphen at the end", Ln_SoftenLineEndHyphen},
    {"underscores", Ln_MakeUnderscoreWords},
    {"marks before drop capitals", Ln_LeadingSymbolRunFont},
};

// Bare strokes and measures had their turn in wordSteps already. They come again behind
// Ln_ProofreadLine and so work on the words as it leaves them.
constexpr LineStep proofreadingSteps[] = {
    {"old-style figures", ofEachWord<readLowFigures>}, // what is settled stays
    {"proofreading", Ln_ProofreadLine},
    {"old-style figures", ofEachWord<readLowFigures>}, // of the words that it has read anew
    {"capitals alone in their line", readLoneWord},
    {"bare strokes", ofEachWord<readBareStrokes>},
    {"rings", ofEachWord<readRings>},
    {"quarters", ofEachWord<readQuarter>},
    {"measures", ofEachWord<readMeasures>},
    {"commas of numbers", Ln_SettleNumberCommas},
    {"torn words joined", Ln_JoinTornWords}, // typed numbers, too, whose commas stand far from what follows
    {"hooked letters", ofEachWord<Ln_JoinHooks>},
    {"signs with rings", ofEachWord<Ln_ReadSignsWithRings>},
    {"marks of thousands", ofEachWord<Ln_ReadMarksOfThousands>},
    {"Cyrillic capitals", Ln_ReadCyrillicCapitals},
    {"Cyrillic threes", Ln_ReadCyrillicThrees},
    {"shared letters", Ln_SettleSharedLetters},
    {"Greek capitals", ofEachWord<Wd_GreekCapitals>},
    {"powers", Ln_ReadPowers},
    {"ordinals", Ln_ReadOrdinals},
    {"fractions", Ln_ReadFractions},
};

void runSteps(std::span<const LineStep> steps, TextLine& line) {
    // The first word is fetched from the line for each step, so that a step which puts another
    // word in front does not leave the next one with the old start.
    for (const LineStep& step : steps)
        currentRun().step({"finished line", step.name}, line.firstWord, [&] { step.run(line); });
}

} // namespace

void runFinishingSteps(WordChunk& word) {
    WordChunk* finished = &word;
    for (const WordStep& step : wordSteps)
        if (mayChange(step, word)) currentRun().step({"finished word", step.name}, finished, [&] { step.run(word); });
}

void Ln_PunctuationPass(TextLine& line) {
    // Done once and before the first step, since joinGreekAccents asks for the code page. The
    // proofreading pass selects nothing itself.
    Lang_SelectRegionCharSet(line.firstWord);
    runSteps(punctuationSteps, line);
}

void Ln_ProofreadingPass(TextLine& line) { runSteps(proofreadingSteps, line); }
