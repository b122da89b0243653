/*
 * Runs a word through an ordered table of passes and decides what becomes of it. Wd_RunPassTable
 * first asks whether the word can already be trusted; if not, runPasses takes off the flags of the
 * passes to repeat, sweeps the table and asks again. The word's passFlags steer the sweep, as each
 * record tests them before its pass runs. A pass may set the word pointer to null, so it is tested
 * before further use.
 */
#include "lines/flow/WordPassTable.h"

#include "classify/languages/LanguageSets.h"
#include "classify/languages/WordVerification.h"
#include "engine/EngineState.h"
#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "lines/chunking/WordChunking.h"
#include "lines/flow/LaterPasses.h"
#include "lines/flow/Lines.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/flow/RegionLines.h"
#include "lines/flow/TemplateStore.h"
#include "lines/flow/WordFeed.h"
#include "lines/flow/WordPasses.h"
#include "lines/heights/LineZonePass.h"
#include "text/PendingWords.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <cstdint>

namespace {

constexpr uint32_t settled = Pass::Settled;

// The order matters, and two passes stand here twice. Fresh chunking clears LexiconDone, so
// corrections then wait for their second row, after the lexicon; a word whose lexicon check still
// stands meets them at the first. Settled closes every row but the font's.
constexpr WordPassRecord passTable[] = {
    {"chunks", Sc_ChunkWord, 0, settled | Pass::Chunked, Pass::LexiconDone | Pass::ZonesDone | Pass::InLexicon},
    {"zones", Ln_ZonePass, 0, settled | Pass::ZonesDone, 0},
    {"corrections", Wd_PassWordCorrections, Pass::LexiconDone, settled | Pass::CorrectionsDone, 0},
    {"lexicon", Lex_PassWordCheck, 0, settled | Pass::LexiconDone, 0},
    {"orientation", Wd_PassOrientationVote, Pass::LexiconDone, settled | Pass::VoteDone, 0},
    {"corrections", Wd_PassWordCorrections, Pass::LexiconDone, settled | Pass::CorrectionsDone, 0},
    {"zones of a known word", Ln_ZonePass, Pass::InLexicon, settled, 0},
    {"font", Font_WordFontPass, 0, Pass::FontDone, 0},
};

constexpr int neverByLines = INT32_MAX;
constexpr int linesBeforeRevisit = 6;
constexpr uint32_t newLettersBeforeRevisit = 32;

// In percent: the share of the taken words that are finished, of the part of the page that these reach down to
void Wd_ReportProgress() {
    // With 30 of 40 taken words finished, and these reaching down to 1000 of a page height of
    // 3000, this gives 3000000 / 120000, or 25 percent. The products need 64 bits.
    int64_t done = 100 * int64_t(Eng_GetState(State::WordsFinished)), whole = Eng_GetState(State::WordsTaken);
    if (const int bottom = Wc_MaxBottomSeen()) { // else all words are taken
        done *= bottom;
        whole *= Eng_Page().height;
    }
    if (whole > 0 && done >= whole) Eng_SetState(State::Progress, int(done / whole)); // 0 would start anew
}

// A yes also counts the word as finished, so a word must not be asked about again after one. After
// a no, the callers test the pointer anew.
bool isTrusted(WordChunk*& word, Visit visit) {
    if (!word || !Wd_PassReRead(word, visit)) return false;
    Eng_Count(State::WordsFinished, 1);
    Wd_ReportProgress();
    return true;
}

// A word of a drop capital is read again only once all of it can be read; what was joined with one stays.
bool needsRevisit(const WordChunk& word) {
    if (!(word.passFlags & Pass::DropCapital)) return !(word.passFlags & Pass::JoinedToCapital);
    for (const SChunk& chunk : chunksOf(word)) {
        if (!chunk.guesses) return false;
    }
    return true;
}

// A known word of clear letters may lack a font. Cutting it anew could only harm it.
bool isSurelyRead(const WordChunk& word) {
    constexpr int clear = 450;
    if (!(word.passFlags & Pass::InLexicon)) return false;
    for (const SChunk& chunk : chunksOf(word)) {
        if (bestScore(chunk) < clear) return false;
    }
    return true;
}

// After the first visit the chunking stays and only zones, corrections and vote are redone. An
// unknown word on a revisit, or a doubtful one on its last run, loses Chunked too, and the
// chunking row then takes the lexicon and zone flags off. The answer depends on word.kind, so it
// must be asked for before runPasses resets that.
uint32_t passesToRepeat(const WordChunk& word, Visit visit) {
    if (word.kind == wordWasReadOnce) return Pass::ZonesDone | Pass::CorrectionsDone | Pass::VoteDone;
    const bool isUnknown = word.kind == revisitWord && !(word.passFlags & Pass::InLexicon);
    const bool isLastRun = visit == Visit::Last && word.kind != wordIsKept && !isSurelyRead(word);
    return isUnknown || isLastRun ? Pass::Chunked | Pass::CorrectionsDone : 0;
}

bool applies(const WordPassRecord& record, const WordChunk& word) {
    return (word.passFlags & record.needs) == record.needs && !(word.passFlags & record.skips);
}

void sweep(WordChunk*& word, Visit visit) {
    static constexpr ByVisit<const char*> visits = {"first visit", "second visit", "last visit"};
    // When a pass takes Chunked off an unsettled word, the table starts again from the top. A pass
    // has to set Chunked or Settled in the end, or the loop goes on.
    do {
        for (const WordPassRecord& record : passTable) {
            if (!applies(record, *word)) continue;
            currentRun().step({visits[visit], record.name}, word, [&] { record.pass(word, visit); });
            // The pass has ended the word, so its flags can no longer be touched.
            if (!word) return;
            word->passFlags &= ~record.clears;
        }
    } while (!(word->passFlags & (Pass::Chunked | settled)));
}

// A pass that ends or joins words can leave a line without any.
void dropEmptyLine(TextLine* line, int region) {
    if (!line || line->firstWord) return;
    unlinkFiledLine(*line, region);
    Ln_FreeLine(line);
}

int roundLimit() { return readsPoorPrint() ? 5 : 4; }

int outcomeOf(WordChunk& word, Visit visit) {
    if (visit == Visit::First && word.kind != wordIsKept) return word.kind = wordWasReadOnce;
    // At the limit a kept word retains its kind; others are marked as having reached it.
    if (word.passCount >= roundLimit()) return word.kind == wordIsKept ? word.kind : word.kind = wordReachedLimit;
    word.kind = word.kind == wordIsKept ? 0 : revisitWord;
    // The first time, the word becomes due six raw lines later, at 26 if 20 were taken. After that
    // revisitLine is no longer 0, and the count of lines won't bring it back.
    word.revisitLine = word.revisitLine == 0 ? Wc_RawLinesTaken() + linesBeforeRevisit : neverByLines;
    // A kept word has its kind reset to 0 but is reported as one to revisit, since 0 would mean
    // finished.
    return word.kind == 0 ? int(revisitWord) : word.kind;
}

int runPasses(WordChunk*& word, Visit visit) {
    if (needsRevisit(*word)) word->passFlags &= ~passesToRepeat(*word, visit);
    if (word->kind != wordIsKept) word->kind = 0;
    if (visit == Visit::Last) word->passFlags &= ~Pass::FoundWeakly;
    ++word->passCount;

    // Line and region are noted before the sweep, as the word may be gone when the empty line has
    // to be dropped.
    TextLine* line = word->line;
    const int region = word->region;
    sweep(word, visit);
    dropEmptyLine(line, region);
    if (!word) return wordIsGone;

    // The request for new chunking becomes a missing Chunked flag, after the sweep, so it takes
    // effect on a later run and not in this one.
    if (word->wordFlags & Word::ChunkAgain) {
        word->passFlags &= ~Pass::Chunked;
        word->wordFlags &= ~Word::ChunkAgain;
    }
    word->revisitStamp = Mpd_Stamp() + newLettersBeforeRevisit;
    if (isTrusted(word, visit)) return wordIsFinished;
    // On the last visit an untrusted word is reported as gone even if the pointer still holds it.
    return word && visit != Visit::Last ? outcomeOf(*word, visit) : int(wordIsGone);
}

bool wasReadAgain(const WordChunk& word) {
    for (const SChunk& chunk : chunksOf(word)) {
        if (chunk.flags & Chunk::ClassifiedAgain) return true;
    }
    return false;
}

} // namespace

int Wd_RunPassTable(WordChunk*& word, Visit visit) {
    // Trust is judged by the visit that lies behind the word: the first if it was read once, and
    // at most the second before a last run.
    const Visit lastDone = word->kind == wordWasReadOnce ? Visit::First : std::min(visit, Visit::Again);
    if (isTrusted(word, lastDone)) return wordIsFinished;
    return word ? runPasses(word, visit) : int(wordIsGone);
}

// There must be a pending word, as it is used without a test. One with chunks that were classified
// again skips the second visit and goes straight to the last.
WordChunk* runFirstPendingToEnd() {
    WordChunk* word = firstPending();
    Lang_SelectRegionCharSet(word);
    if (!wasReadAgain(*word) && Wd_RunPassTable(word, Visit::Again) == wordIsFinished) return word;
    if (word) Wd_RunPassTable(word, Visit::Last);
    return word;
}
