#pragma once

// Words that were taken from the feed but are not finished, in the order taken; and the one that is taken next.

struct WordChunk;

WordChunk* firstPending();
void appendPending(WordChunk*);
void Wd_InsertPendingAfter(WordChunk* earlier /*or null: it becomes the first*/, WordChunk*);
void forgetPendingWords(); // the run ends, and with it all of this

bool Wd_HasPending();
bool isPending(const WordChunk&);
void Wd_UnlinkPending(WordChunk*);
// Whether a word that is not finished yet starts above the row.
bool Wd_PendingHasWordBefore(int region, int row);

WordChunk*& nextToTake();
// The word is about to be destroyed: the feed goes on with its next neighbour.
void Wc_ForgetCurrent(const WordChunk*);
