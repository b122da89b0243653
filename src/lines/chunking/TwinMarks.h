#pragma once

struct Box;
struct ScanFragment;
struct SChunk;
struct WordChunk;

// Whether the chunk reads as a single quotation mark or an apostrophe.
bool isQuoteStroke(const SChunk&);

// Whether it is a sign as in "cout << x", or before what is typed into Python. The halves of angle quotes are higher
// than wide, and mostly much so.
bool isComparison(const SChunk&);

// Whether the ink is one stroke of a high double mark, and the other one is not `besides`. Such a stroke may reach over
// a comma or the foot of an A.
bool isHalfOfDoubleMark(const WordChunk&, const Box& ink, const ScanFragment& besides);

// Whether a quotation mark hangs over a stop or a comma. The upper point of a colon lies lower.
bool isMarkOverPoint(const WordChunk&, const Box&, const Box&);

// Reads the bars of straight quotation marks, which look like a short l. Of the two strokes of a double mark often only
// one is read well: the other one then reads alike.
void readHighMarks(WordChunk&);

// Strokes at the start of a word that are heavier at the foot are ‘, however small or worn they are.
void readTurnedMarks(WordChunk&);
