#pragma once

// Cutting a line into words where its spaces are.

#include "text/TextLine.h"
#include "text/ValueCounts.h"
#include "text/WordChunk.h"

struct ScanFragment;

void Ln_CutWords(TextLine&, LinesAbove* = nullptr);

// Joins raw lines of the same region that lie beside the line, and cuts the whole again.
void Ln_JoinSideways(TextLine&);

// Measures typical letter sizes and the width of a space, in the words from first to last. Nothing is written when none
// of them has fragments. The result is the gap above which a word ends.
int Ln_ComputeMetrics(const WordChunk* first, const WordChunk* last, LineMetrics&);

// Finds the width above which a gap between letters is a space between words. Sets the gap values of the metrics, whose
// letter sizes and pitch class must be known.
void measureSpaces(const ValueCounts& gaps, LineMetrics&);

// A row of equal dots, as between a title and its page number. Its fragments carry FragFlag::InLeader.
struct LeaderRun {
    ScanFragment *first = nullptr, *last = nullptr;
    explicit operator bool() const { return first; }
};

// The first run at or after the fragment. Older marks from there to its end are taken off.
LeaderRun Wc_FindLeaderRun(ScanFragment* start);

// A dotted ruling that touches the line runs over or under its letters. Leaders have white there.
void Wc_DropDottedRulings(ScanFragment*& first);

// A raised or lowered word that stands close to its neighbour is one word with it, as in "10th" or "H2O".
void Ln_JoinShiftedNeighbours(WordChunk*& word);
