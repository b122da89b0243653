/*
 * Passes the readings of a word on to the estimate of its line and to the store of learnt letters.
 * Both entry points turn away words that are unfit to learn from, then go through the chunks one
 * by one. Marks on a reading record where it has gone already, so a word may come again without
 * the same reading being passed on twice.
 */
#include "lines/rereading/WordLearning.h"

#include "classify/languages/WordCategories.h"
#include "classify/referencelines/ReferenceLines.h"
#include "lines/PageLore.h"
#include "lines/flow/Lines.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <cstring>

namespace {

bool hasUnread(const Guess& reading) { return std::strchr(readingText(reading), CharCode::WordFiller); }

// At the start of a line it may be an O, as verses begin with.
bool isFirstRing(const WordChunk& word) {
    return !word.prev && word.next && word.schunks && !word.schunks->next && isReadAs(*word.schunks, "0");
}

// Words of single strokes may be anything, and capitals inside a word are probably none.
bool Wd_IsLearnable(const WordChunk& word) {
    if (isFirstRing(word)) return false;
    if (word.lexiconCategories > 0 && word.lexiconCategories & (Category::Foreign | Category::Figures)) return false;
    if (word.lexiconFlags & LexFlag::CaseFault) return false;
    int characters = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        if (!chunk.guesses) continue;
        for (const uint8_t* code = chunk.guesses->name; *code; ++code, ++characters)
            if (Lang_CharHasFlags(*code, Char::Letter | Char::Digit) && !std::strchr("ilI1", *code)) return true;
    }
    // Without a distinctive letter or digit only a lone character passes: "l" does, but "Il" and a
    // word without readings don't.
    return characters == 1;
}

// Words may start with either case, so a lexicon's word doesn't prove the case of its first letter.
bool hasUnprovenCase(const WordChunk& word, const SChunk& chunk) {
    return &chunk == word.schunks && Lang_CharHasFlags(chunk.guesses->name[0], Char::Letter);
}

void learn(WordChunk& word, SChunk& chunk, KnownBy proof) {
    Guess& reading = *chunk.guesses;
    Est_TallyGuessPieces(&chunk, &reading, word.line && word.line->estimate ? &word.line->estimate->tally : nullptr);
    Mpd_LearnChunk(chunk, reading, proof, word.lexiconSignature);
    reading.marks |= Mark::Learned;
    if (chunk.flags & Chunk::RightCutInInk) Mpd_LearnGroup(chunk, proof, word.lexiconSignature);
}

void addToEstimate(WordChunk& word, SChunk& chunk) {
    Estimate* estimate = word.line ? word.line->estimate : nullptr;
    const bool isOldFigure = pageLore().hasOldFigures() && beginsWith(&chunk, Char::Digit); // of any height
    if (estimate && !isOldFigure && !(word.passFlags & Pass::DropCapital)) {
        Est_Merge(&word, &chunk, estimate);
        if (word.wordFlags & Word::Leader) Est_AddChunkBox(&word, estimate);
    }
    // The mark is set even if nothing was added, so a reading that was passed over here isn't
    // tried again.
    chunk.guesses->marks |= Mark::InEstimate;
}

} // namespace

void Wd_ApplyCharUpdates(WordChunk& word, std::optional<KnownBy> proof, bool addsNeighbours) {
    if (!Wd_IsLearnable(word)) return;
    bool hasLearnt = false;
    for (SChunk* chunk = word.schunks; chunk; chunk = chunk->next) {
        Guess* reading = chunk->guesses;
        if (!reading || hasUnread(*reading) || reading->evidence & Evidence::Placement) continue;
        hasLearnt = true;
        if (!(reading->marks & Mark::InEstimate)) addToEstimate(word, *chunk);
        // The first letter still counts in the estimate above, but is kept out of the store;
        // without a proof no letter is stored.
        if (proof && !(reading->marks & Mark::Learned) && !hasUnprovenCase(word, *chunk)) learn(word, *chunk, *proof);
    }
    // Readings that were marked on an earlier call set hasLearnt too, so neighbours are added even
    // if no letter was new.
    if (addsNeighbours && hasLearnt && word.line && word.line->estimate && !(word.wordFlags & Word::Leader))
        Est_AddNeighbourEntries(&word, word.line->estimate, Wc_RegionHasWordBefore);
}

void Wd_LearnConfidentChunks(WordChunk& word) {
    constexpr int fairScore = 170, clearLead = 81;
    if (!Wd_IsLearnable(word)) return;
    for (SChunk& chunk : chunksOf(word)) {
        const Guess* reading = chunk.guesses;
        if (!reading || reading->marks & Mark::Learned || hasUnread(*reading) || reading->score <= fairScore) continue;
        // With a score of 250, a second reading at 169 leaves the needed lead of 81, but one at
        // 170 doesn't. The first letter is learnt here too, since the proof is the reading itself
        // and not a lexicon.
        if (!reading->next || reading->score - reading->next->score >= clearLead) learn(word, chunk, KnownBy::Reading);
    }
}
