#pragma once

// Where the emitter gets the words of a run.

#include "lines/flow/Supply.h"

struct WordChunk;
struct FontRecord;

struct WordSupply {
    // As Ln_NextRecognisedLine
    virtual Supply next(WordChunk*& word, int& region) = 0;
    virtual void release(WordChunk*) = 0;
    virtual void prepareFonts() = 0;                // to be read
    virtual const FontRecord* font(int number) = 0; // null: there is none
    virtual ~WordSupply() = default;
};

void emitPageRecords(WordSupply&);
