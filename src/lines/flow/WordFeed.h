#pragma once

// From line candidates to words: candidates become raw lines, raw lines are cut into words, words are taken one by one.

#include "lines/flow/Supply.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

// Makes a raw line of the fragments of one candidate, which must stand by left edge. `whole`: never join it with a
// line beside it. Null statistics: none were measured.
// `partOf`: see TextLine.
void Ln_NewLineWithWordchunk(ScanFragment* fragments, bool whole, const GroupStats*, int partOf = 0);

// The next word of the page, or why there is none.
Supply Wc_NextWord(WordChunk*& word);

// Whether a word of the region whose top lies above the row is still to come out of the feed.
bool Wc_FeedHasWordBefore(int region, int row);

int Wc_MaxBottomSeen(); // the lowest bottom of a word that was taken; 0 once the page has ended
int Wc_RawLinesTaken();

// Raw lines wait by bottom edge, until their words are taken.
void Ln_InsertRawLine(TextLine*);
TextLine* Ln_FirstRawLine();
void Ln_UnlinkRawLine(TextLine*);
