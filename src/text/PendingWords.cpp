#include "text/PendingWords.h"

#include "text/WordChunk.h"

namespace {

struct PendingWords {
    WordChunk *first = nullptr, *last = nullptr;
    WordChunk* nextToTake = nullptr;
};
PendingWords pending;

} // namespace

WordChunk* firstPending() { return pending.first; }

void appendPending(WordChunk* word) { Wd_InsertPendingAfter(pending.last, word); }

void Wd_InsertPendingAfter(WordChunk* earlier, WordChunk* word) {
    WordChunk* later = earlier ? earlier->nextPending : pending.first;
    word->prevPending = earlier;
    word->nextPending = later;
    (earlier ? earlier->nextPending : pending.first) = word;
    (later ? later->prevPending : pending.last) = word;
}

void forgetPendingWords() { pending = PendingWords{}; }

bool Wd_HasPending() { return pending.first; }

void Wd_UnlinkPending(WordChunk* word) {
    if (word->prevPending)
        word->prevPending->nextPending = word->nextPending;
    else if (pending.first == word)
        pending.first = word->nextPending;
    if (word->nextPending)
        word->nextPending->prevPending = word->prevPending;
    else if (pending.last == word)
        pending.last = word->prevPending;
    word->nextPending = word->prevPending = nullptr;
}

bool Wd_PendingHasWordBefore(int region, int row) {
    for (const WordChunk* word = pending.first; word; word = word->nextPending) {
        if (word->region == region && word->box.top < row) return true;
    }
    return false;
}

WordChunk*& nextToTake() { return pending.nextToTake; }

void Wc_ForgetCurrent(const WordChunk* word) {
    if (pending.nextToTake == word && word) pending.nextToTake = word->next;
}
