// Chunks, readings and reference lines: they can be made and ended; nothing is read yet.

#include "classify/ReadingList.h"
#include "classify/ReferenceLines.h"
#include "classify/SegmentChunk.h"
#include "classify/WordChunking.h"
#include "engine/control/Memory.h"
#include "lines/TemplateStore.h"

#include <cstring>

namespace {
constexpr int pageRecord = Lifetime::Page | Lifetime::Recognition;
RecordPool<SChunk> chunks;
RecordPool<Comb> combs;
RecordPool<Guess> guesses;
RecordPool<Estimate> estimates;
RecordPool<EstEntry> entries;
}

int Sc_RegisterPools() {
    chunks.create("schunk", pageRecord, 100);
    combs.create("comb", pageRecord, 100);
    return 0;
}
SChunk* Sc_Alloc() { return chunks.take(); }
Comb* Sc_NewComb() { return combs.take(); }
void Sc_FreeComb(Comb* comb) { combs.give(comb); }
void Sc_FreeImage(SChunk* chunk) {
    if (chunk->image) Mpd_FreeTemplate(chunk->image);
    chunk->image = nullptr;
}
void Sc_Destroy(SChunk* chunk) {
    while (Comb* comb = chunk->combs) {
        chunk->combs = comb->next;
        Sc_FreeComb(comb);
    }
    while (Guess* guess = chunk->guesses) {
        chunk->guesses = guess->next;
        Lex_FreeGuess(guess);
    }
    Sc_FreeImage(chunk);
    chunks.give(chunk);
}
void Sc_DestroyChain(SChunk* chunk) {
    while (chunk) {
        SChunk* next = chunk->next;
        Sc_Destroy(chunk);
        chunk = next;
    }
}

int Lex_RegisterGuessPool() {
    guesses.create("guess", pageRecord, 100);
    return 0;
}
Guess* Lex_AllocGuess() { return guesses.take(); }
void Lex_FreeGuess(Guess* guess) { guesses.give(guess); }
Guess* Lex_InsertGuessRecord(SChunk* chunk, Guess* guess) {
    Guess** place = &chunk->guesses;
    while (*place && (*place)->score >= guess->score) place = &(*place)->next;
    guess->next = *place;
    return *place = guess;
}
Guess* Lex_InsertGuess(SChunk* chunk, const char* name, const CodePair* pair, int score, int, uint32_t bits) {
    Guess* guess = Lex_AllocGuess();
    std::strncpy(reinterpret_cast<char*>(guess->name), name, sizeof guess->name - 1);
    if (pair) guess->codePair = *pair;
    guess->score = score;
    guess->flags = bits;
    return Lex_InsertGuessRecord(chunk, guess);
}
void Sc_PromoteToFront(SChunk*, Guess*, int, uint32_t) {}
int Sc_PromoteGuess(SChunk* chunk, Guess*, Guess*, int, int) { return chunk->guesses ? chunk->guesses->score : 0; }

int Est_RegisterPools() {
    estimates.create("estimate", pageRecord, 50);
    entries.create("estentry", pageRecord, 50);
    return 0;
}
void Est_PageStartLimits() {}
Estimate* Est_New() { return estimates.take(); }
EstEntry* Est_NewEntry() { return entries.take(); }
void Est_FreeEntry(EstEntry* entry) { entries.give(entry); }
void Est_Destroy(Estimate* estimate) {
    for (EstEntry*& line : estimate->lines) {
        while (EstEntry* entry = line) {
            line = entry->next;
            Est_FreeEntry(entry);
        }
    }
    estimates.give(estimate);
}
void Est_Merge(WordChunk*, SChunk*, Estimate*) {}
void Est_AddChunkBox(WordChunk*, Estimate*) {}
void Est_AddNeighbourEntries(WordChunk*, Estimate*) {}
void Est_TallyGuessPieces(SChunk*, Guess*, PieceTally*) {}
bool Est_BuildLineEstimate(Estimate** out, WordChunk* word, int) {
    *out = Est_New();
    (*out)->box = word->box;
    return true;
}

void Sc_ChunkWord(WordChunk*& word, int) { word->passFlags |= Pass::Chunked; }
