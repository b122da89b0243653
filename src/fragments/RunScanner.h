#pragma once

// Joins runs of ink that arrive row by row into fragments, without any image.

#include "fragments/ScanFragment.h"
#include "fragments/SpanCell.h"

#include <cstdint>
#include <memory>
#include <vector>

// How a supply of runs ends, or a scan.
namespace ScanEnd {
enum {
    BatchEnd = -1, // open fragments stay open
    AskAgain = -2,
    RegionChange = -4,
    Stopped = -6,
    UsedUp = -7,
    NothingNow = -8 // open fragments stay open
};
}

struct SpanSupply {
    virtual int next(SpanCell*& cell, int& region) = 0; // 0, or a ScanEnd. Runs come row by row, from left to right

protected:
    ~SpanSupply() = default;
};

struct OpenFragment;

// A run that ink of the next row may join.
struct FrontRun {
    int first, last;
    int gapTop; // first row of the gap to the run on the left
    std::shared_ptr<OpenFragment> owner;
};

struct FragmentScanState {
    ScanFragment *firstFinished, *lastFinished;
    int64_t openInk;                   // of the runs received and not yet handed over
    int longestIsolatedRun;            // a run that touches nothing above it is dropped up to this length
    int smallestHeight, smallestWidth; // what is lower and narrower is dropped
    int row, region;
    bool eightConnected;
    bool marksUnfinished;                 // with FragFlag::Unfinished, what is open at its end
    std::vector<FrontRun> above, current; // the runs of the row before, and of this one so far
    size_t next;                          // the first run above that later runs may touch
    int gapTop;                           // of the gap after the latest run
};

void Frag_CreatePools();
void Frag_SetJoinGap(int rows); // a fragment that grows taller is cut
void Frag_SetFetchRetries(int count);

void Frag_InitScanState(FragmentScanState&, int connectivity);
void Frag_SetScanPair(int smallestWidth, int smallestHeight, FragmentScanState&);

// The next finished fragment, which then belongs to the caller, and 0; or null and a ScanEnd.
int Frag_ScanNext(ScanFragment*&, FragmentScanState&, SpanSupply&);

int Frag_MinPosInGroup(const FragmentScanState&); // rows above it are finished; -1: nothing is open
void Frag_DestroyFragment(ScanFragment*);         // gives its cells back; null is ignored
void Frag_FreeFrontList(FragmentScanState&);      // drops what is open
