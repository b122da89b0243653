#pragma once

struct Box;
struct SChunk;
struct WordChunk;

// Whether the chunk reads as a single quotation mark or an apostrophe.
bool isQuoteStroke(const SChunk&);

// Whether of two pieces of the word, one above the other, the upper one is half of a double mark that reaches over a
// comma or the foot of an A.
bool reachesOverNeighbour(const WordChunk&, const Box&, const Box&);

// Of the two strokes of a double mark often only one is read well. The other one then reads alike.
void readTwinMarks(WordChunk&);
