#pragma once

// Words that were taken but are not finished, in the order taken.

struct WordChunk;

WordChunk* firstPending();
void appendPending(WordChunk*);
void Wd_InsertPendingAfter(WordChunk* earlier /*or null: it becomes the first*/, WordChunk*);
void clearPending();
