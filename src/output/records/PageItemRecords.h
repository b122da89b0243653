#pragma once

// Records of what is no text.

#include "imaging/rects/Box.h"
#include "lines/fonts/FontRecord.h"
#include "text/WordChunk.h"

void sendFont(int number, const FontRecord&);
void sendRulings(Point pageExtent); // specks are left out

// The records that stand before the text of a page: document, page, zones and regions.
void EmitTavoHeader();
void sendPageStart();
void sendGrid(int handle); // of a table

// The records of a word and its characters.
struct WordOptions {
    int leastConfidence; // below it a character is marked as weak
    bool marksWithheld, boxesInPixels;
};

int sentConfidence(const WordChunk&); // 1 to 998; 0 would withhold a word that was read
bool hasReading(const WordChunk&);

void sendWordBox(const WordChunk&, const WordOptions&);
void sendLeader(const WordChunk&, int itemNumber);
void sendCharacters(const WordChunk&, bool marksWeakOnes, const WordOptions&);
