#include "text/Words.h"

#include "engine/Memory.h"
#include "fragments/RunScanner.h"
#include "imaging/rects/BoxUnion.h"
#include "text/PendingWords.h"
#include "text/Ranges.h"
#include "text/SegmentChunk.h"
#include "text/TextLine.h"

#include <utility>

namespace {

RecordPool<WordChunk> words;
constexpr int wordsPerBlock = 80;
constexpr int chunkCountLimit = 101;

void destroyFragments(WordChunk* word) {
    while (ScanFragment* fragment = word->fragments) {
        word->fragments = fragment->next;
        Frag_DestroyFragment(fragment);
    }
}

void destroyChunks(WordChunk* word) {
    if (word->schunks) Sc_DestroyChain(word->schunks);
    word->schunks = nullptr;
}

// Two chains by left edge become one; at equal edges the first chain's fragment leads.
ScanFragment* merged(ScanFragment* a, ScanFragment* b) {
    ScanFragment* first = nullptr;
    ScanFragment** end = &first;
    while (a && b) {
        ScanFragment*& lesser = b->box.left < a->box.left ? b : a;
        *end = lesser;
        end = &lesser->next;
        lesser = lesser->next;
    }
    *end = a ? a : b;
    return first;
}

void takeFragments(WordChunk* word, WordChunk* from) {
    word->fragments = merged(word->fragments, from->fragments);
    from->fragments = nullptr;
}

bool isReleased(const WordChunk* word) { return word->schunks && !word->fragments; }

bool standsBefore(const WordChunk* word, const WordChunk* other) {
    if (word->next == other) return true;
    if (word->prev == other) return false;
    return word->box.left <= other->box.left;
}

void appendChunks(SChunk* chain, SChunk* tail) {
    while (chain->next) chain = chain->next;
    chain->next = tail;
}

// Without a reading for one of them both are read again, unless that is no longer possible.
void joinChunks(WordChunk* word, WordChunk* neighbour) {
    const bool fixed = isReleased(word) || isReleased(neighbour);
    if (fixed) word->passFlags |= Pass::KeepChunks;
    if (!word->schunks || !neighbour->schunks) {
        if (!fixed) {
            destroyChunks(word);
            destroyChunks(neighbour);
        } else if (!word->schunks) {
            word->schunks = neighbour->schunks;
        }
    } else if (standsBefore(word, neighbour)) {
        appendChunks(word->schunks, neighbour->schunks);
    } else {
        appendChunks(neighbour->schunks, word->schunks);
        word->schunks = neighbour->schunks;
    }
    neighbour->schunks = nullptr;
}

void resetFont(WordChunk* word) {
    word->passFlags &= ~Pass::FontDone;
    word->fontNumber = 0;
}

void join(WordChunk* word, WordChunk*& neighbour) {
    joinChunks(word, neighbour);
    Box_Union(word->box, neighbour->box);
    Wc_AbsorbAll(word, &neighbour, 1);
}

} // namespace

int Wc_RegisterPool() {
    words.create("wordchunk", Lifetime::Page | Lifetime::Recognition, wordsPerBlock);
    return 0;
}

WordChunk* Wc_NewRaw() { return words.take(); }

WordChunk* Wc_New(ScanFragment* fragments) {
    WordChunk* word = Wc_NewRaw();
    word->fragments = fragments;
    word->passFlags = Pass::Fresh;
    if (fragments) word->region = fragments->region;
    return word;
}

void Wc_LeaveLine(WordChunk* word) {
    TextLine* line = word->line;
    if (word->prev)
        word->prev->next = word->next;
    else if (line && line->firstWord == word)
        line->firstWord = word->next;
    if (word->next)
        word->next->prev = word->prev;
    else if (line && line->lastWord == word)
        line->lastWord = word->prev;
    word->prev = word->next = nullptr;
}

void Wc_Destroy(WordChunk* word) {
    Wc_ForgetCurrent(word);
    Wd_UnlinkPending(word);
    Wc_LeaveLine(word);
    destroyFragments(word);
    destroyChunks(word);
    words.give(word);
}

SChunk* Wc_FirstSChunk(const WordChunk* word) { return word ? word->schunks : nullptr; }

int Wc_CountSChunks(const WordChunk* word) {
    int count = 0;
    for (const SChunk* chunk = Wc_FirstSChunk(word); chunk && count < chunkCountLimit; chunk = chunk->next) ++count;
    return count;
}

int Wc_CountFragments(const WordChunk* word) {
    int count = 0;
    for (const ScanFragment* fragment = word->fragments; fragment; fragment = fragment->next) ++count;
    return count;
}

void Wc_BoxFromSChunks(WordChunk* word) {
    Box_SetEmpty(word->box);
    for (const SChunk& chunk : chunksOf(*word)) Box_Union(word->box, chunk.box);
}

void Wc_ReleaseImages(WordChunk* word) {
    for (SChunk& chunk : chunksOf(*word)) {
        if (chunk.image) Sc_FreeImage(&chunk);
        Sc_FreeCombs(&chunk);
    }
    destroyFragments(word);
}

void Wc_Absorb(WordChunk* word, WordChunk* absorbed) {
    if (word == absorbed) return;
    Box_Union(word->box, absorbed->box);
    if (!(word->passFlags & Pass::FontDone)) absorbed->passFlags &= ~Pass::FontDone;
    word->passFlags |= absorbed->passFlags;
    word->wordFlags |= absorbed->wordFlags;
    takeFragments(word, absorbed);
    destroyChunks(word);
    Wc_Destroy(absorbed);
}

void Wc_AbsorbAll(WordChunk* word, WordChunk** absorbed, int count) {
    for (int i = 0; i < count; ++i) {
        if (!absorbed[i] || absorbed[i] == word) continue;
        takeFragments(word, absorbed[i]);
        word->wordFlags |= absorbed[i]->wordFlags;
        Wc_Destroy(absorbed[i]);
        absorbed[i] = nullptr;
    }
}

void Wc_AbsorbAllResetFont(WordChunk* word, WordChunk** absorbed, int count) {
    resetFont(word);
    Wc_AbsorbAll(word, absorbed, count);
}

void Wc_JoinTwo(WordChunk*& word, WordChunk*& neighbour) {
    if (word == neighbour) return;
    resetFont(word);
    join(word, neighbour);
}

void Wc_JoinTwoKeepFont(WordChunk*& word, WordChunk*& neighbour) {
    if (word == neighbour) return;
    const bool neighbourIsLonger = Wc_CountSChunks(word) < Wc_CountSChunks(neighbour);
    if (neighbour->fontNumber && (neighbourIsLonger || !word->fontNumber)) word->fontNumber = neighbour->fontNumber;
    join(word, neighbour);
}

WordChunk* Wc_PartAfter(WordChunk& word, SChunk& last) {
    WordChunk* rest = Wc_NewRaw();
    *rest = word;
    rest->fragments = nullptr;
    rest->nextPending = rest->prevPending = nullptr;
    rest->schunks = std::exchange(last.next, nullptr);
    rest->prev = &word;
    (word.next ? word.next->prev : word.line->lastWord) = rest;
    word.next = rest;
    Wc_BoxFromSChunks(&word);
    Wc_BoxFromSChunks(rest);
    return rest;
}
