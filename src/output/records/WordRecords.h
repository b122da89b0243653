#pragma once

// The records of a word and its characters.

#include "text/WordChunk.h"

struct WordOptions {
    int leastConfidence; // below it a character is marked as weak
    bool marksWithheld, boxesInPixels;
};

int sentConfidence(const WordChunk&); // 1 to 998; 0 would withhold a word that was read
bool hasReading(const WordChunk&);

void sendWordBox(const WordChunk&, const WordOptions&);
void sendLeader(const WordChunk&, int itemNumber);
void sendCharacters(const WordChunk&, bool marksWeakOnes, const WordOptions&);
