#pragma once

struct SChunk;
struct WordChunk;

// Whether the chunk reads as a single quotation mark or an apostrophe.
bool isQuoteStroke(const SChunk&);

// Of the two strokes of a double mark often only one is read well. The other one then reads alike.
void readTwinMarks(WordChunk&);
