/*
 * Keeps the unfinished words in a doubly linked list that runs through the words themselves, with
 * an index of the same words by region beside it. Inserting and unlinking update both, so a word
 * must keep its region while it is pending. The word to take next is held apart and moves along
 * `next`, not along the pending links.
 */
#include "text/PendingWords.h"

#include "text/WordChunk.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace {

struct PendingWords {
    WordChunk *first = nullptr, *last = nullptr;
    WordChunk* nextToTake = nullptr;
    std::unordered_map<int, std::vector<const WordChunk*>> ofRegion; // a page of blots has thousands of both
};
PendingWords pending;

} // namespace

WordChunk* firstPending() { return pending.first; }

void appendPending(WordChunk* word) { Wd_InsertPendingAfter(pending.last, word); }

void Wd_InsertPendingAfter(WordChunk* earlier, WordChunk* word) {
    pending.ofRegion[word->region].push_back(word);
    WordChunk* later = earlier ? earlier->nextPending : pending.first;
    word->prevPending = earlier;
    word->nextPending = later;
    (earlier ? earlier->nextPending : pending.first) = word;
    (later ? later->prevPending : pending.last) = word;
}

// The first word has no predecessor either, so the list's head tells it from a word outside.
bool isPending(const WordChunk& word) { return word.prevPending || pending.first == &word; }

void forgetPendingWords() { pending = PendingWords{}; }

bool Wd_HasPending() { return pending.first; }

void Wd_UnlinkPending(WordChunk* word) {
    if (const auto words = pending.ofRegion.find(word->region); words != pending.ofRegion.end())
        std::erase(words->second, word);
    // A word with null links that is at neither end passes through here without changing the list.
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
    const auto words = pending.ofRegion.find(region);
    return words != pending.ofRegion.end() &&
           std::ranges::any_of(words->second, [&](const WordChunk* word) { return word->box.top < row; });
}

WordChunk*& nextToTake() { return pending.nextToTake; }

void Wc_ForgetCurrent(const WordChunk* word) {
    // Both may be null and so equal; the second test keeps null from being followed.
    if (pending.nextToTake == word && word) pending.nextToTake = word->next;
}
