#pragma once

struct WordChunk;

// Of the two strokes of a quotation mark often only one is read. The other one reads alike.
void readTwinMarks(WordChunk&);
