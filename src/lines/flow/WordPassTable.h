#pragma once

// Running one word through the table of passes.

#include "text/WordChunk.h"

// What became of a word; above 0 its kind.
enum WordOutcome {
    wordIsGone = -1, // or was on its last run
    wordIsFinished = 0,
    revisitWord = 1,
    wordWasReadOnce = 2,
    wordReachedLimit = 3,
    wordIsKept = 4
};

int Wd_RunPassTable(WordChunk*& word, Visit);

// The last run of the word that waits longest. Null: it is gone.
WordChunk* runFirstPendingToEnd();
