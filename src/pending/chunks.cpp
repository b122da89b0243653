// Reference lines can be made and ended; nothing is read yet.

#include "classify/ReferenceLines.h"
#include "classify/WordChunking.h"
#include "engine/control/Memory.h"

namespace {
constexpr int pageRecord = Lifetime::Page | Lifetime::Recognition;
RecordPool<Estimate> estimates;
RecordPool<EstEntry> entries;
}

// Has to run before Est_New and Est_NewEntry, which take from these pools.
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
        // The head moves on before the entry is given back, so next is never read from a returned
        // record. The estimate itself goes last, as it holds the heads.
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
// Only the box is filled in; the estimate has no entries from here.
bool Est_BuildLineEstimate(Estimate** out, WordChunk* word, int) {
    *out = Est_New();
    (*out)->box = word->box;
    return true;
}

// Leaves the word undivided but sets the bit, without which Wd_PassReRead would not count it as
// done.
void Sc_ChunkWord(WordChunk*& word, int) { word->passFlags |= Pass::Chunked; }
